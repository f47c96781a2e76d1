"""Mines that the player holds."""

from __future__ import annotations

from typing import Any

from ..economy import MINED, give
from ..deposits import speed
from ..errors import OBJECT_NOT_FOUND, TOO_LATE_TO_CANCEL, Refusal
from ..game import Game
from ..mailbox import add_message
from ..marches import is_deposit, location_note
from ..configuration import resources_of
from ..records.enums import MessageTypeId
from ..records.player import Message, MessageBody
from ..records.units import MineInput
from ..times import DAY_MS, HOUR_MS
from .registry import query


def resource_of(game: Game, note: dict[str, Any]) -> int:
    return next(kind["r"] for kind in game.configuration.data.MineData["t"] if kind["i"] == note["n"]["t"])


def mine_data(game: Game, note: dict[str, Any]) -> dict[str, Any]:
    """What only the one who holds it knows."""
    data = {name: note["n"][name] for name in ("t", "r", "f", "l", "b", "d") if name in note["n"]}
    collected = game.state.setdefault("collected", {}).get(str(note["i"]))
    if is_deposit(note):
        data["e"] = {"t": 1, "r": note["n"]["dr"], "s": speed(game, note)} | ({"f": note["n"]["df"]} if "df" in note["n"] else {})
    return data | {"h": resource_of(game, note)} | ({} if collected is None else {"s": collected})


@query("CollectMineResources", MineInput)
def collect(game: Game, sent: MineInput) -> int:
    """What the mine has brought since the last time, as far as there was room for it."""
    note, now = location_note(game, -sent.LocationId), game.clock.now()
    if note is None or "n" not in note or is_deposit(note) or note.get("o") != game.user.Id:
        raise Refusal(OBJECT_NOT_FOUND, "The player doesn't hold this mine")
    mine, collected = note["n"], game.state.setdefault("collected", {})
    since = collected.get(str(note["i"]), note["d"])
    if now < since + mine["d"] * HOUR_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "It is too early to collect")
    hours = (min(now, mine["f"] + int(mine["l"] * DAY_MS)) - since) / HOUR_MS
    brought = [0.0] * 9
    brought[MINED[resource_of(game, note)]] = float(int(
        min(max(hours, 0.0) * mine["r"] / mine["l"] / 24, mine["b"])))
    collected[str(note["i"])] = now
    give(game, brought)
    body = MessageBody(TypeId=MessageTypeId.ResourcesArrived, Time=now, UserIdFrom=-note["i"], UserIdTo=game.user.Id,
                       Resources=resources_of(brought))
    add_message(game, Message(Body=body))
    game.raise_revision()
    return int(sum(brought))
