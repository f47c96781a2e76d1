"""Sending units over the map. They find nobody at home, and come back with all they had."""

from __future__ import annotations

from ..configuration import amounts
from ..economy import charge
from ..errors import UNKNOWN, WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..records.envelope import UnitSendInput
from ..records.player import Unit
from ..simulation import start_way
from .registry import action


@action("SendUnit", UnitSendInput)
def send_unit(game: Game, sent: UnitSendInput) -> Unit:
    if sent.OwnerUserId != game.user.Id or sent.TargetUserId == game.user.Id:
        raise Refusal(UNKNOWN, "This server sends the player's own units to others only")
    world = game.data.WorldData
    unit = Unit(UnitId=world.LastUnitId + 1, OwnerUserId=sent.OwnerUserId,
                TargetUserId=sent.TargetUserId, TargetTypeId=sent.TargetTypeId,
                TroopsPayload=sent.TroopsPayload, TradingPayload=sent.TradingPayload,
                StateMovingForward=start_way(game.data.NormalizationTime))
    if sent.TroopsPayload is not None:
        take_troops(game, dict(sent.TroopsPayload.Troops.CountByType.items()))
    else:
        charge(game, amounts(sent.TradingPayload.Resources))
    world.LastUnitId = unit.UnitId
    world.Units.append(unit)
    return unit


def take_troops(game: Game, wanted: dict[int, int]) -> None:
    home = game.data.TroopsData.Troops.CountByType
    if any(home.get(kind) is None or home.get(kind) < number for kind, number in wanted.items()):
        raise Refusal(WRONG_TROOPS_COUNT, "There are fewer troops at home")
    for kind, number in wanted.items():
        home[kind] = home.get(kind) - number
        if home.get(kind) == 0:
            del home[kind]
