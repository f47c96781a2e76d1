"""Help among the members of an alliance. The others answer after a minute. Their help makes construction and research
faster, or brings troops and resources."""

from __future__ import annotations

from typing import Any, Iterator

from ..alliance.alliances import ANSWER_MS, own_alliance, record_activity, require_rank
from ..alliance.joint_attacks import alliance_attacks, plan_joint_attack
from ..configuration import amounts, resources_of
from ..errors import (
    HELP_ATTACKS_LIMIT, HELP_NOT_COMPLETED, HELP_NOT_FOUND, HELP_RESPONSES_LIMIT, HELP_TYPE_NOT_FOUND, NOT_CONSTRUCTING,
    WRONG_HELP_DURATION, Refusal)
from ..game import Game
from ..mail.chat_rooms import add_chat_message
from ..notes import is_player, location_note, user_note
from ..players.neighbours import allies, ally_with_news, send_goods, send_troops
from ..players.sayings import NO_HELP_LEFT
from ..records.alliance import (
    AddAllianceHelpRequestInput, Alliance, RemoveRequestAllianceHelpInput, RespondAllAllianceHelpInput,
    RespondAllianceHelpInput)
from ..records.alliance_help import (
    AllianceHelpObjAttackInfo, AllianceHelpObjResourcesInfo, AllianceHelpObjUpgradableObjectInfo, AllianceHelpRequest,
    AllianceHelpRequestType, AllianceHelpTypeCountInfo, AllianceHelpUpgradableObjectInfo, UserAllianceHelpData,
    UserAllianceHelpRequest)
from ..records.common import Resources
from ..records.configuration import BuildingLevelInfo
from ..records.enums import ObjectTypeId
from ..records.player import ConstructionObjInfo
from ..records.social import UserNote
from ..sector.economy import add_amounts
from ..timed_events import TimedEvent, event_source
from ..times import DAY_MS, HOUR_MS, MINUTE_MS, SECOND_MS
from .alliance import alliance_action
from .registry import action, refreshing_action

# The types of requests for help. DISMANTLING turns one of the hero's items into dust, and UPGRADES improves one.
# ABILITIES are those of the dragon.
BUILDINGS, TROOPS, RESOURCES, TECHNOLOGIES, DISMANTLING, UPGRADES, ABILITIES = 1, 2, 3, 7, 8, 9, 11
ATTACKS = (4, 5, 6)  # on a player, a tower or the city of an alliance
ANY_ATTACK = -1  # All requests for help with attacks are counted together under this type.
# Requests for help with a construction, research or upgrade. The values are the `KindId` by which the client knows what
# is being worked on: 0 is a building, 1 a technology, 5 an item of the hero, and 7 an ability of the dragon.
KINDS_OF_WORKS = {BUILDINGS: 0, TECHNOLOGIES: 1, DISMANTLING: 5, UPGRADES: 5, ABILITIES: 7}
APPROVED, COMPLETED = 5, 9  # states of a request
MOST_HELPERS = 2  # the number of answers to a request for troops, resources or an attack
GOODS_PER_LEVEL = 100.0  # An ally sends at most so much of each resource for each of their levels.
KINDS_OF_GOODS = 3  # Players can ask for credits, uranium and titanite.
FIRST_HELPERS_UNIT_ID = 1_000_000  # the first unit id of marches that help


def own_help(game: Game) -> UserAllianceHelpData:
    """Returns the player's requests for help and answers to others. If there are none yet, returns a new record that
    isn't stored in the player's state."""
    return game.data.AllianceData.AllianceHelpData or UserAllianceHelpData(Requests=[])


def find_work(game: Game, request_type: int, object_id: int | None) -> tuple[int, ConstructionObjInfo]:
    """Returns the type of an object and the progress of its construction, research or upgrade. `request_type` is the
    type of a request for help, which decides where to look. Refuses the request if nothing is in progress."""
    data = game.data
    thing: Any
    if request_type == BUILDINGS:
        thing = data.Sector.SectorScene.SceneObjects.find(Id=object_id)
    elif request_type == TECHNOLOGIES:
        thing = data.TechnologyCenter.ResearchedTechnologies.find(TypeId=object_id)
    elif request_type == ABILITIES:
        thing = data.DragonData.Abilities.find(TypeId=object_id)
    else:  # The hero's item is being upgraded or turned into dust.
        thing = data.InventoryData.InventoryItemsById.get(object_id)
    if thing is None or thing.ConstructionInfo.ConstructionFinishTime is None:
        raise Refusal(NOT_CONSTRUCTING, "Object is not under construction")
    return thing.TypeId, thing.ConstructionInfo


@refreshing_action("AllianceHelp.AddRequest", AddAllianceHelpRequestInput)
def ask_alliance(game: Game, sent: AddAllianceHelpRequestInput) -> None:
    """Asks the alliance for resources, troops, an attack, or help with a construction or similar work. The player's
    record gets the request, and the alliance's record gets a copy for the other members."""
    alliance = own_alliance(game)
    request_type = game.configuration.data.AllianceData.AllianceHelpRequestTypes.find(TypeId=sent.TypeId)
    if request_type is None:
        raise Refusal(HELP_TYPE_NOT_FOUND, "Request type is not found")
    own_help_data, alliance_help_data = own_help(game), alliance.AllianceData.HelpData
    request = AllianceHelpRequest(Id=alliance_help_data.NextRequestId, TypeId=sent.TypeId, Important=sent.Important,
                                  Description=sent.Description or "", RequestTime=game.now, RespondedUserIds=[],
                                  ResponsesCount=0)
    add_wanted_help(game, sent, request_type, own_help_data, request)
    # The request is stored in the player's record and in the alliance's record. The two mustn't share the list of
    # helpers (`RespondedUserIds`, "e" for short), because help_player() changes only the player's record. So the
    # alliance's record gets a list of its own.
    alliance_help_data.Requests.append(AllianceHelpRequest(request.data | {"e": []}, UserId=game.user.Id))
    own_help_data.Requests.append(UserAllianceHelpRequest(
        request.data, AllianceId=alliance.AllianceId, PersonalRequestId=own_help_data.NextPersonalId, State=APPROVED))
    alliance_help_data.NextRequestId += 1
    own_help_data.NextPersonalId += 1
    game.data.AllianceData.AllianceHelpData = own_help_data
    alliance.AllianceData.Revision += 1
    ally = ally_with_news(game)
    if ally is not None and not has_help_left(game, sent.TypeId):
        add_chat_message(game, f"a.{alliance.AllianceId}", ally.Id, ally.SectorName, game.translated(NO_HELP_LEFT),
                         game.now)


def record_asked_level(own_help_data: UserAllianceHelpData, about: AllianceHelpObjUpgradableObjectInfo) -> None:
    """Records that the player has asked for help with this level. The client lets the player ask once for each
    level."""
    others = [each for each in own_help_data.LastRequestedObjectsLevels
              if (each.ObjectId, each.KindId) != (about.ObjId, about.KindId)]
    own_help_data.LastRequestedObjectsLevels = [*others, AllianceHelpUpgradableObjectInfo(
        ObjectId=about.ObjId, KindId=about.KindId, Level=about.ObjLevel,
        IsDestruction=about.IsInventoryItemDestruction)]


def add_wanted_help(game: Game, sent: AddAllianceHelpRequestInput, request_type: AllianceHelpRequestType,
                    own_help_data: UserAllianceHelpData, request: AllianceHelpRequest) -> None:
    """Adds to a new request what the player wants and how long it is open. A request for help with a construction or
    similar work ends with this work. For resources, troops and attacks, the player chooses the duration."""
    if sent.TypeId in KINDS_OF_WORKS:
        type_id, work = find_work(game, sent.TypeId, sent.UpgradableObjectId)
        request.UpgradableObjectInfo = AllianceHelpObjUpgradableObjectInfo(
            ObjId=sent.UpgradableObjectId, KindId=KINDS_OF_WORKS[sent.TypeId], TypeId=type_id, ObjLevel=work.Level,
            IsInventoryItemDestruction=sent.TypeId == DISMANTLING)
        request.ValidUntil = work.ConstructionFinishTime
        record_asked_level(own_help_data, request.UpgradableObjectInfo)  # The player can ask only once for each level.
    else:
        if sent.DurationIndex is None or not 0 <= sent.DurationIndex < len(request_type.DurationHours):
            raise Refusal(WRONG_HELP_DURATION, "Wrong duration index passed")
        request.ValidUntil = request.RequestTime + int(request_type.DurationHours[sent.DurationIndex] * HOUR_MS)
    if sent.TypeId == RESOURCES and sent.ResourcesRequested is not None:
        request.ResourcesInfo = AllianceHelpObjResourcesInfo(
            ResourcesRequested=sent.ResourcesRequested, ResourcesUnconfirmed=Resources(),
            ResourcesConfirmed=Resources())
    if sent.TypeId in ATTACKS:
        count_attack(game, own_help_data)
        request.AttackInfo = AllianceHelpObjAttackInfo(EntityId=sent.AttackEntityId)


def count_attack(game: Game, own_help_data: UserAllianceHelpData) -> None:
    """Counts a request for help with an attack towards the daily limit, which all types of attacks share. Refuses the
    request if the limit is reached."""
    most = game.configuration.data.AllianceData.AllianceHelpMaxAttackRequestsPerUserPerDayCount
    if counted_today(own_help_data, ANY_ATTACK) >= most:
        raise Refusal(HELP_ATTACKS_LIMIT, "Maximum attack requests count for today reached")
    add_to_count(game, own_help_data, ANY_ATTACK, 1)


def counted_today(own_help_data: UserAllianceHelpData, request_type: int) -> int:
    counted = own_help_data.RequestsCountByTypeByDate.find(TypeId=request_type)
    return counted.Count if counted else 0


def add_to_count(game: Game, own_help_data: UserAllianceHelpData, request_type: int, amount: int) -> None:
    """Adds `amount` to today's count for a type of request. The daily limit for help of this type applies to this
    count. It is the number of requests for attacks, the number of marches with troops, or the amount of resources.
    reset_daily_limits() deletes the counts at midnight."""
    counted = own_help_data.RequestsCountByTypeByDate.find(TypeId=request_type)
    if counted is None:
        counted = AllianceHelpTypeCountInfo(TypeId=request_type)
        own_help_data.RequestsCountByTypeByDate.append(counted)
    counted.Count, counted.ActualDate = counted.Count + amount, today_of(game)


def has_help_left(game: Game, request_type: int) -> bool:
    """Returns true if the allies can send the player more help of this type today. The daily limit is what MOST_HELPERS
    allies can send for one request. Without a limit, players could get any amount of troops and resources by asking
    again. Other types of requests have no limit here."""
    most_by_type = {TROOPS: MOST_HELPERS,
                    RESOURCES: sum(KINDS_OF_GOODS * GOODS_PER_LEVEL * ally.Level for ally in allies(game)[:MOST_HELPERS])}
    return request_type not in most_by_type or counted_today(own_help(game), request_type) < most_by_type[request_type]


def today_of(game: Game) -> int:
    return game.now // DAY_MS * DAY_MS


@action("AllianceHelp.CloseRequest", int)
def close_help_request(game: Game, request_id: int) -> None:
    """Removes a completed request for help from the player's list."""
    own_help_data = own_help(game)
    request = own_help_data.Requests.find(Id=request_id)
    if request is None:
        raise Refusal(HELP_NOT_FOUND, "Request specified doesn't exist")
    if request.State < COMPLETED:
        raise Refusal(HELP_NOT_COMPLETED, "Request is not completed yet")
    own_help_data.Requests.remove(request)


@alliance_action("AllianceHelp.RemoveAllianceRequest", RemoveRequestAllianceHelpInput)
def remove_help_request(game: Game, alliance: Alliance, sent: RemoveRequestAllianceHelpInput) -> None:
    """Removes a request for help. Only the leader and the deputies can remove those of other members."""
    alliance_requests = alliance.AllianceData.HelpData.Requests
    request = alliance_requests.find(Id=sent.RequestId)
    if request is None:
        raise Refusal(HELP_NOT_FOUND, "Request specified doesn't exist")
    if request.UserId != game.user.Id:
        require_rank(game)
    alliance_requests.remove(request)
    own_help(game).Requests = [each for each in own_requests(game) if each.Id != sent.RequestId]
    game.refresh_client()


def responses_left(game: Game) -> int:
    most = game.configuration.data.AllianceData.AllianceHelpMaxResponsesPerUserPerDayCount
    return most - own_help(game).ResponsesGivenCount


def respond_to(game: Game, requests: list[AllianceHelpRequest]) -> None:
    """Records that the player has helped with these requests. The number of responses in a day is limited."""
    own_help_data, remaining_responses = own_help(game), responses_left(game)
    if len(requests) > remaining_responses:
        raise Refusal(HELP_RESPONSES_LIMIT, "Responses limit per day reached")
    own_help_data.ResponsesGivenCount += len(requests)
    own_help_data.ResponsesGivenCountActualDate = today_of(game)
    game.data.AllianceData.AllianceHelpData = own_help_data
    for request in requests:
        request.RespondedUserIds.append(game.user.Id)
        request.ResponsesCount = len(request.RespondedUserIds)
    own_alliance(game).AllianceData.Revision += 1


def awaits_player(game: Game, request: AllianceHelpRequest) -> bool:
    return game.user.Id not in (request.UserId, *request.RespondedUserIds)


@action("AllianceHelp.Respond", RespondAllianceHelpInput)
def respond_to_request(game: Game, sent: RespondAllianceHelpInput) -> None:
    found = own_alliance(game).AllianceData.HelpData.Requests.find(Id=sent.RequestId)
    if found is None or not awaits_player(game, found):
        raise Refusal(HELP_NOT_FOUND, "There is no such request")
    respond_to(game, [found])


@action("AllianceHelp.RespondAllRequests", RespondAllAllianceHelpInput)
def respond_to_all(game: Game, sent: RespondAllAllianceHelpInput) -> None:
    """Answers all requests that the daily limit allows, with the oldest first."""
    waiting = [each for each in own_alliance(game).AllianceData.HelpData.Requests
               if each.TypeId in sent.RequestTypeIds and awaits_player(game, each)
               and each.ValidUntil > game.now]
    respond_to(game, sorted(waiting, key=lambda each: each.RequestTime)[:max(responses_left(game), 0)])
    game.refresh_client()  # The client doesn't count these answers itself.


def own_requests(game: Game) -> list[UserAllianceHelpRequest]:
    own_help_data = game.data.AllianceData.AllianceHelpData if game.data.AllianceData else None
    return list(own_help_data.Requests) if own_help_data else []


@event_source
def alliance_helpers(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the other members, who are played by the server, answer the player's requests for help.
    Also yields the times at which the requests expire. One member answers each minute. most_helpers() limits how many
    members help with a construction or similar work. At most MOST_HELPERS members answer a request for troops,
    resources or an attack. If the daily limit for troops or resources is reached, the request waits until midnight."""
    if game.data.AllianceData.AllianceId is None:
        return
    for request in own_requests(game):
        if request.State >= COMPLETED:
            continue
        yield request.ValidTill, lambda game, now, request=request: expire_help_request(game, request)
        if request.TypeId in KINDS_OF_WORKS:
            if next_helper(game, request) is not None:
                yield (request.RequestTime + ANSWER_MS * (len(request.RespondedUserIds) + 1),
                       lambda game, now, request=request: help_player(game, request))
        elif request.ResponsesCount < min(MOST_HELPERS, len(allies(game))) and has_help_left(game, request.TypeId):
            yield (request.RequestTime + ANSWER_MS * (request.ResponsesCount + 1),
                   lambda game, now, request=request: come_to_help(game, request, now))


def expire_help_request(game: Game, request: UserAllianceHelpRequest) -> None:
    if request.TypeId in ATTACKS:
        request.State = COMPLETED
    else:
        own_help(game).Requests.remove(request)
    shared = own_alliance(game).AllianceData.HelpData
    shared.Requests = [each for each in shared.Requests if each.Id != request.Id]


def update_help_requests(game: Game, object_id: int) -> None:
    """Sets the new expiry time of the player's requests for help with an object. These requests expire when the work on
    the object ends. So call this after the work was shortened."""
    for request in own_requests(game):
        target = request.UpgradableObjectInfo
        if request.TypeId not in KINDS_OF_WORKS or target.ObjId != object_id:
            continue
        try:
            _, work = find_work(game, request.TypeId, object_id)
        except Refusal:
            continue  # The work is finished, or this request is about an object of another type with the same id.
        if target.ObjLevel == work.Level:  # Like the client, this ignores requests about an earlier level.
            request.ValidTill = work.ConstructionFinishTime


def cancel_help_requests(game: Game, object_id: int, type_id: int) -> None:
    """Removes the requests for help with a construction or research that was cancelled."""
    for request in own_requests(game):
        target = request.UpgradableObjectInfo
        if request.TypeId in KINDS_OF_WORKS and (target.ObjId, target.TypeId) == (object_id, type_id):
            expire_help_request(game, request)


def consulate(game: Game) -> BuildingLevelInfo | None:
    building = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdConsulate)
    return game.configuration.building_level(building) if building else None


def most_helpers(game: Game) -> int:
    """Returns how many members can help with one construction or similar work. The levels of the player's consulate and
    of the alliance's city decide this. Without a consulate, nobody can help."""
    level, city_level = consulate(game), game.state.City.Level
    if level is None:
        return 0
    city_levels = game.configuration.data.AllianceCityData.CityLevelInfos
    bonus = city_levels[city_level - 1].BonusHelpMembers if city_level else 0
    return level.AllianceHelpMaxMembersAbleToRespond + bonus


def next_helper(game: Game, request: UserAllianceHelpRequest) -> int | None:
    if len(request.RespondedUserIds) >= most_helpers(game):
        return None
    members = own_alliance(game).AllianceData.MembershipData.Members
    return next((member.UserId for member in members
                 if member.UserId != game.user.Id and member.UserId not in request.RespondedUserIds), None)


def help_player(game: Game, request: UserAllianceHelpRequest) -> None:
    """Lets another member answer the player's request for help with a construction or similar work. Each answer
    shortens the work. The level of the player's consulate (a building) decides by how much. The request ends a minute
    after the last possible answer, or if the work is already finished. The client needs this minute to announce the
    answer."""
    helper = next_helper(game, request)
    request.RespondedUserIds.append(helper)
    record_activity(game, helper, game.now)
    request.ResponsesCount = len(request.RespondedUserIds)
    try:
        _, work = find_work(game, request.TypeId, request.UpgradableObjectInfo.ObjId)
    except Refusal:  # The work is already finished.
        return expire_help_request(game, request)
    saved_time = consulate(game).AllianceHelpMaxConstructionBoostSeconds * SECOND_MS
    work.ConstructionStartTime -= saved_time
    work.ConstructionFinishTime -= saved_time
    request.ValidTill = work.ConstructionFinishTime
    if len(request.RespondedUserIds) >= most_helpers(game):
        request.ValidTill = game.now + MINUTE_MS
    game.refresh_client()


def come_to_help(game: Game, request: UserAllianceHelpRequest, time: int) -> None:
    """Lets another member of the alliance help the player. The member sends the troops or resources that the player has
    asked for, or attacks the requested target. A request for resources ends when all of them have been sent."""
    ally = allies(game)[request.ResponsesCount]
    unit_id = FIRST_HELPERS_UNIT_ID + MOST_HELPERS * request.Id + request.ResponsesCount  # unique for each answer
    request.ResponsesCount += 1
    if request.TypeId == TROOPS:
        send_troops(game, ally, time, unit_id=unit_id)
        add_to_count(game, own_help(game), TROOPS, 1)
    elif request.TypeId == RESOURCES:
        info = request.ResourcesInfo
        confirmed = amounts(info.ResourcesConfirmed)
        missing = [wanted - sent for wanted, sent in zip(amounts(info.ResourcesRequested), confirmed)]
        goods = [min(max(amount, 0.0), GOODS_PER_LEVEL * ally.Level) for amount in missing]
        info.ResourcesConfirmed = resources_of(add_amounts(confirmed, goods))
        send_goods(game, ally, goods, time, unit_id)
        add_to_count(game, own_help(game), RESOURCES, int(sum(goods)))
        if goods == missing:
            expire_help_request(game, request)
    else:
        carry_out_attack(game, ally, request.AttackInfo.EntityId, time)
    game.refresh_client()


def carry_out_attack(game: Game, ally: UserNote, target: int, time: int) -> None:
    """Lets an ally answer a request for an attack. The ally robs a player, or plans a joint attack on a location,
    unless another member has already planned one on it."""
    if is_player(target):
        enemy = user_note(game, target)
        enemy.LastSectorRobberyDate = time
        enemy.Revision += 1
    elif (place := location_note(game, target)) is not None and all(
            attack.TargetSectorId != target for attack in alliance_attacks(game)):
        plan_joint_attack(game, ally, place, game.configuration.data.CooperativeAttackData.AttackSchedulingIntervals[0])
