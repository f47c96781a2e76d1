"""Counts what the player sends to allies who have asked for help."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..game import Game
from ..records.alliance_help import AllianceHelpRequest
from ..records.enums import MarchOrderId
from ..records.player import Unit

TROOPS, RESOURCES = 2, 3  # types of requests for help
ATTACKS = 4, 5, 6  # the types of requests for help with an attack
HOSTILE = MarchOrderId.Attack, MarchOrderId.Robbery, MarchOrderId.Occupation, MarchOrderId.MissileStrike


def record_help(game: Game, unit: Unit) -> None:
    """Records that the player has answered a request of another member for help, if this unit brings what the member
    has asked for. Requested resources can arrive in several caravans. Then only the last caravan counts as the
    answer."""
    data, me = game.alliance.AllianceData, game.user.Id
    if data.HelpData is None or game.data.AllianceData.AllianceId != game.alliance.AllianceId:
        return  # Nobody has asked for help yet, or the player has left this alliance.
    for request in list(data.HelpData.Requests):
        is_own_or_answered = me in (request.UserId, *request.RespondedUserIds)
        if is_own_or_answered or not brings_help(request, unit):
            continue
        data.Revision += 1
        if request.TypeId == RESOURCES:
            needs_more = add_sent_resources(request, unit)
            if needs_more:
                continue
        request.RespondedUserIds.append(me)
        request.ResponsesCount = len(request.RespondedUserIds)


def brings_help(request: AllianceHelpRequest, unit: Unit) -> bool:
    """Returns true if the unit brings what an ally has asked for."""
    if unit.TradingPayload is not None:
        return request.TypeId == RESOURCES and request.UserId == unit.TargetUserId
    order = unit.TroopsPayload.Order
    if request.TypeId in ATTACKS:
        return order in HOSTILE and request.AttackInfo.EntityId == unit.TargetUserId
    return request.TypeId == TROOPS and order == MarchOrderId.Reinforcement and request.UserId == unit.TargetUserId


def add_sent_resources(request: AllianceHelpRequest, unit: Unit) -> bool:
    """Adds the resources of a caravan to those that an ally has received. Returns true if the ally still needs more."""
    info = request.ResourcesInfo
    wanted = amounts(info.ResourcesRequested)
    sent = amounts(unit.TradingPayload.Resources)
    confirmed = [min(one + more, most) for one, more, most in zip(amounts(info.ResourcesConfirmed), sent, wanted)]
    info.ResourcesConfirmed = resources_of(confirmed)
    return confirmed != wanted
