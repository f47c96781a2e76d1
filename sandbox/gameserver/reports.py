"""What players read about their battles."""

from __future__ import annotations

from typing import Any

from .abilities import Ability
from .armies import troops_of
from .game import Game
from .mailbox import add_message
from .records.enums import MarchOrderId, MessageTypeId
from .records.player import Message, MessageBody

Report = dict[str, Any]


def send_report(game: Game, report: Report) -> int:
    body = MessageBody(TypeId=MessageTypeId.BattleResult, Time=report["t"], BattleResult=report)
    return add_message(game, Message(Body=body))


def lesson(game: Game) -> Report:
    """A battle that shows what troops of the future can do. Nobody was the enemy."""
    army, enemy = {10001: 30, 10004: 10}, {1: 200}
    abilities = [{"a": int(Ability.SuddenAttack), "e": 1, "c": 0.4, "p": 0.85, "t": [10001]},
                 {"a": int(Ability.WeakerWalls), "e": 0, "c": 0.25, "p": 0.35, "t": [10004]}]
    return {"t": game.data.NormalizationTime, "s": 0, "h": 0, "a": game.user.Id, "d": 0, "w": 1,
            "o": int(MarchOrderId.Attack), "i": troops_of(army).data, "l": {}, "n": troops_of(enemy).data,
            "p": troops_of(enemy).data, "aa": abilities}
