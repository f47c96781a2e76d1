"""What allies asked for, and the player has sent."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..game import Game
from ..records.alliance_help import AllianceHelpRequest
from ..records.enums import MarchOrderId
from ..records.player import Unit

TROOPS, RESOURCES = 2, 3
ATTACKS = 4, 5, 6
HOSTILE = MarchOrderId.Attack, MarchOrderId.Robbery, MarchOrderId.Occupation, MarchOrderId.MissileStrike


def count_help(game: Game, unit: Unit) -> None:
    """Where it has arrived. Who has helped isn't asked again, unless something is still missing."""
    data, me = game.alliance.AllianceData, game.user.Id
    if data.HelpData is None or game.data.AllianceData.AllianceId != game.alliance.AllianceId:
        return
    for request in list(data.HelpData.Requests):
        if me in (request.UserId, *request.RespondedUserIds) or not meets(request, unit):
            continue
        data.Revision += 1
        if request.TypeId == RESOURCES and is_missing_more(request, unit):
            continue
        request.RespondedUserIds.append(me)
        request.ResponsesCount = len(request.RespondedUserIds)


def meets(request: AllianceHelpRequest, unit: Unit) -> bool:
    if unit.TradingPayload is not None:
        return request.TypeId == RESOURCES and request.UserId == unit.TargetUserId
    order = unit.TroopsPayload.Order
    if request.TypeId in ATTACKS:
        return order in HOSTILE and request.AttackInfo.EntityId == unit.TargetUserId
    return request.TypeId == TROOPS and order == MarchOrderId.Reinforcement and request.UserId == unit.TargetUserId


def is_missing_more(request: AllianceHelpRequest, unit: Unit) -> bool:
    info = request.ResourcesInfo
    wanted, sent = amounts(info.ResourcesRequested), amounts(unit.TradingPayload.Resources)
    held = [min(one + more, most) for one, more, most in zip(amounts(info.ResourcesConfirmed), sent, wanted)]
    info.ResourcesConfirmed = resources_of(held)
    return held != wanted
