"""Alliances: that of the player, and others as far as somebody has asked for them."""

from __future__ import annotations

import math
from copy import deepcopy
from enum import IntFlag
from typing import Iterator

from ..errors import (
    ALLIANCE_IS_FULL, ALLIANCE_NAME_IS_TAKEN, ALLIANCE_NOT_FOUND, ALREADY_IN_ALLIANCE, LOW_MEMBER_RANK,
    NOT_ALLIANCE_MEMBER, Refusal)
from ..game import Game
from ..heroes.powers import Tactics, in_force
from ..notes import alliance_note, user_note
from ..quests.deeds import Periodic, collect_points
from ..records.alliance import (
    Alliance, AllianceActivityData, AllianceActivityDayHistory, AllianceAppearanceData, AllianceGameData,
    AllianceInvitation, AllianceMember, AllianceMembershipData, AllianceMissionData, AlliancePermissionData,
    AllianceTacticsData, AllianceTowerData, KnownAllianceData)
from ..records.alliance_help import AllianceHelpData
from ..records.cities import (
    AllianceCityData, AllianceCityTechnology, AllianceCityTournamentData, AllianceResources, CityTechnologyData,
    LocationCityData)
from ..records.configuration import AlianceAchievementBonusInfo
from ..records.enums import AllianceMemberRankId, MessageTypeId
from ..records.player import ConstructionObjInfo, UserAllianceInvitation, UserAllianceRequest
from ..records.social import AllianceNote
from ..timed_events import Work, aside, source
from ..times import DAY_MS, HOUR_MS, SECOND_MS
from .flags import tell_places
from .missions import begin_mission, count_only_from_now, show_achievements
from .news import send_alliance_news

ANSWER_MS, PROBATION_MS = 60 * SECOND_MS, 30 * SECOND_MS
POINTS_OF_ACHIEVEMENTS = 45  # influence for each of an achievement's `InfluencePoints`, as the client shows it


class Permission(IntFlag):
    Statistics = 2
    Antigen = 4
    Board = 8
    Chat = 16
    City = 32
    JointAttacks = 128
    RemoveMembers = 512
    SetPermissions = 1024


def require_alliance_note(game: Game, alliance_id: int) -> AllianceNote:
    note = alliance_note(game, alliance_id)
    if note is None:
        raise Refusal(ALLIANCE_NOT_FOUND, "There is no such alliance")
    return note


def require_free_names(game: Game, *names: str | None, alliance_id: int | None = None) -> None:
    """Whether long or short, each alliance has its own."""
    taken = {name.lower() for note in game.alliances if note.Id != alliance_id
             for name in (note.Name, note.ShortName) if name}
    if any(name is not None and name.lower() in taken for name in names):
        raise Refusal(ALLIANCE_NAME_IS_TAKEN, "The name is taken")


def influence(game: Game) -> dict[int, int]:
    """Returns the influence of each alliance. It comes from the territory, the achievements and the city, and alliances
    can lower it for others."""
    points, levels = territory(game), game.configuration.data.AllianceCityData.CityLevelInfos
    for note in game.alliances:
        bonuses = achievement_bonuses(game, note)
        points[note.Id] += round(points[note.Id] * sum(bonus.BonusAllianceRatingK for bonus in bonuses))
        points[note.Id] += sum(round(bonus.InfluencePoints * POINTS_OF_ACHIEVEMENTS) for bonus in bonuses)
    for place in game.places:
        if place.CityInfo and place.CityInfo.AllianceId in points:
            points[place.CityInfo.AllianceId] += levels[place.CityInfo.Level - 1].StaticInfluenceBonus
    return {note.Id: round(points[note.Id] * (1 + in_force(game, note.ActiveTacticsEffects, Tactics.Influence) / 100))
            for note in game.alliances}


def achievement_bonuses(game: Game, note: AllianceNote) -> list[AlianceAchievementBonusInfo]:
    """Returns what the reached levels of the alliance's achievements bring."""
    kinds = {kind.TypeId: kind.LevelInfos for kind in game.configuration.data.AllianceData.AchievementTypes}
    return [kinds[type_id][level - 1].BonusInfo for type_id, level in enumerate(note.CompletedAchievementLevels, 1)
            if type_id in kinds and 0 < level <= len(kinds[type_id]) and kinds[type_id][level - 1].BonusInfo]


def territory(game: Game) -> dict[int, int]:
    """Of each alliance: as far as the signals of its towers reach, which go 28 further with each level."""
    areas = {note.Id: 0.0 for note in game.alliances}
    for note in game.places:
        if note.TowerInfo and note.OccupantAllianceId in areas:
            areas[note.OccupantAllianceId] += math.pi * (28 * note.TowerInfo.Level) ** 2
    return {alliance_id: round(area) for alliance_id, area in areas.items()}


def with_figures(game: Game, alliance: Alliance) -> Alliance:
    """As it is sent: with its place among all, and what it holds on the map."""
    count_towers(game, alliance)
    show_achievements(game, alliance)
    alliance.RatingValue = influence(game).get(alliance.AllianceId, 0)
    alliance.RatingLevelPos = place_by_influence(game, alliance.AllianceId)
    return alliance


def place_by_influence(game: Game, alliance_id: int) -> int:
    """By influence, from 0. Of equal ones the older is ahead, as in the ratings."""
    points = influence(game)
    return [*sorted(points, key=lambda each: -points[each]), alliance_id].index(alliance_id)


def count_towers(game: Game, alliance: Alliance) -> None:
    data, area = alliance.AllianceData, float(territory(game).get(alliance.AllianceId, 0))
    held = [note.Id for note in game.places if note.TowerInfo and note.OccupantAllianceId == alliance.AllianceId]
    if data.TowerData is None:
        data.TowerData = AllianceTowerData()
    if (list(data.TowerData.OccupiedTowerIds), data.TowerData.OccupiedTeritoryPure) != (held, area):
        data.TowerData.OccupiedTowerIds = held
        data.TowerData.OccupiedTeritory = data.TowerData.OccupiedTeritoryPure = area
        data.Revision += 1


def alliance_of(game: Game, alliance_id: int) -> Alliance:
    """Returns the record of an alliance. The server has saved it if the player is or was a member. Otherwise the record
    is made up from what everybody knows of the alliance and its members."""
    if game.alliance.AllianceId == alliance_id:
        return game.alliance
    former = game.state.OtherAlliances.get(str(alliance_id))
    if former is not None:
        return Alliance(former)
    note = require_alliance_note(game, alliance_id)
    members = [AllianceMember(UserId=each.Id, RankId=each.AllianceRankId or AllianceMemberRankId.Recruit)
               for each in game.players if each.AllianceId == alliance_id]
    return Alliance(
        AllianceId=note.Id, Name=note.Name, AllianceData=AllianceGameData(
            Revision=1, AppearanceData=AllianceAppearanceData(ShortName=note.ShortName, Logo=note.Logo),
            MembershipData=AllianceMembershipData(
                Members=members, MembersLimit=note.MembersLimit, NewMembersEnabled=True,
                RequiredMemberLevel=note.RequiredMemberLevel),
            AllianceCityData=AllianceCityData(
                AllianceCityId=note.AllianceCityId, Resources=AllianceResources(Cash=0, TechPoints=0))))


def own_alliance(game: Game, alliance_id: int | None = None) -> Alliance:
    own = game.data.AllianceData.AllianceId
    if own is None or alliance_id not in (None, own):
        raise Refusal(NOT_ALLIANCE_MEMBER, "The player is not in this alliance")
    return alliance_of(game, own)


def require_rank(game: Game, lowest: AllianceMemberRankId = AllianceMemberRankId.Deputy) -> None:
    """The lower the number, the higher the rank."""
    if (game.data.AllianceData.RankId or AllianceMemberRankId.Invited) > lowest:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")


def may(game: Game, alliance: Alliance, wanted: Permission, user_id: int, rank: int | None) -> bool:
    """Without ranks of its own an alliance has the usual ones."""
    held = alliance.AllianceData.PermissionData or AlliancePermissionData()
    by_rank = held.PermissionByRank or game.configuration.data.AllianceData.PermissionByRank
    granted = by_rank.get(rank or 0, 0) | held.PermissionsByUserId.get(user_id, 0)
    return rank == AllianceMemberRankId.Leader or bool(granted & wanted)


def require_permission(game: Game, alliance: Alliance, wanted: Permission) -> None:
    if not may(game, alliance, wanted, game.user.Id, game.data.AllianceData.RankId):
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")


def has_room(alliance: Alliance) -> bool:
    """Trainees take no place."""
    membership = alliance.AllianceData.MembershipData
    return sum(member.RankId < AllianceMemberRankId.Trainee for member in membership.Members) < membership.MembersLimit


def require_room(alliance: Alliance) -> None:
    if not has_room(alliance):
        raise Refusal(ALLIANCE_IS_FULL, "The alliance is full")


def members_changed(game: Game, alliance: Alliance) -> None:
    """Nobody is asked to help who has gone."""
    members = {member.UserId for member in alliance.AllianceData.MembershipData.Members}
    require_alliance_note(game, alliance.AllianceId).MembersCount = len(members)
    if help_data := alliance.AllianceData.HelpData:
        help_data.Requests = [request for request in help_data.Requests if request.UserId in members]
    alliance.AllianceData.Revision += 1


def join(game: Game, alliance_id: int, rank: AllianceMemberRankId) -> AllianceMember:
    own, now = game.data.AllianceData, game.data.NormalizationTime
    if own.AllianceId is not None:
        raise Refusal(ALREADY_IN_ALLIANCE, "User is already in alliance")
    alliance = alliance_of(game, alliance_id)
    make_own(game, alliance)
    member = AllianceMember(UserId=game.user.Id, RankId=rank, JoinDate=now, LastVisitDate=now)
    alliance.AllianceData.MembershipData.Members.append(member)
    members_changed(game, alliance)
    own.AllianceId, own.RankId, own.JoinDate = alliance_id, rank, now
    own.TrialFinishExpectedDate = now + PROBATION_MS if rank == AllianceMemberRankId.Trainee else None
    own.Requests = own.Invitations = None
    update_rooms(game)
    collect_points(game, Periodic.AllianceJoined, 1)
    return member


def note_visit(game: Game, user_id: int, time: int) -> None:
    """Another player has just done something."""
    if game.data.AllianceData.AllianceId is not None:
        member = own_alliance(game).AllianceData.MembershipData.Members.find(UserId=user_id)
        if member is not None:
            member.LastVisitDate = max(member.LastVisitDate or 0, time)


def note_visits(game: Game, now: int) -> None:
    """The others look in once a day, each at an hour of his own, and now and then not at all."""
    alliance = own_alliance(game).AllianceData
    members = alliance.MembershipData.Members
    for member in members:
        if member.UserId != game.user.Id:
            visit = now - (now - member.UserId * 7 % 24 * HOUR_MS) % DAY_MS
            visit -= DAY_MS * ((visit // DAY_MS + member.UserId) % 5 == 0)
            member.LastVisitDate = max(member.LastVisitDate or 0, visit)
    if alliance.ActivityData and alliance.ActivityData.Histories:
        today = alliance.ActivityData.Histories[-1]
        share = 100 * sum((member.LastVisitDate or 0) >= today.Date for member in members) // len(members)
        if share > today.ActivityPercent:
            today.ActivityPercent = share
            alliance.Revision += 1


def make_alliance_records(alliance: Alliance) -> None:
    """Creates the records of its city's money, its relations and its requests for help, as far as an alliance lacks
    them."""
    data = alliance.AllianceData
    if data.AllianceCityData is None:
        data.AllianceCityData = AllianceCityData(Resources=AllianceResources(Cash=0, TechPoints=0))
    if data.KnownAllianceData is None:
        data.KnownAllianceData = KnownAllianceData(KnownAlliances=[], KnownAllianceRequests=[])
    if data.HelpData is None:
        data.HelpData = AllianceHelpData(NextRequestId=1, Requests=[])


def make_own(game: Game, alliance: Alliance) -> None:
    """The one that the player was in before is one of the others from now on. Nobody has counted yet what this one
    does."""
    former = game.alliance
    game.state.end_membership()
    if former.data is not alliance.data:
        others = game.state.OtherAlliances
        others[str(former.AllianceId)] = former.data
        others.pop(str(alliance.AllianceId), None)
        game.state.Alliance = alliance
        cities = game.state.OtherCities
        cities[str(former.AllianceId)] = game.state.City.data
        game.state.City = cities.pop(str(alliance.AllianceId), None) or make_city(game, alliance)
    game.state.City.TournamentData = make_city(game, alliance).TournamentData
    tell_places(game)
    make_alliance_records(alliance)
    data, now = alliance.AllianceData, game.data.NormalizationTime
    data.TacticsData = known_effects(require_alliance_note(game, alliance.AllianceId))
    if data.MissionData is None:
        data.MissionData = AllianceMissionData(CurrentMisssionId=1, MissionNormalizationTime=now, Missions=[])
        begin_mission(game, data.MissionData, now)
    count_only_from_now(game)
    if data.ActivityData is None:
        today = now // DAY_MS * DAY_MS
        data.ActivityData = AllianceActivityData(LastActivityDate=today, Histories=[
            AllianceActivityDayHistory(Date=today, AllianceSize=len(data.MembershipData.Members))])


def known_effects(note: AllianceNote) -> AllianceTacticsData | None:
    """What everybody sees of them."""
    bonuses, effects = (deepcopy(held.raw) for held in (note.ActiveTacticsBonuses, note.ActiveTacticsEffects))
    if not bonuses and not effects:
        return None
    seen = AllianceTacticsData({"b": bonuses, "e": effects})
    seen.PrototypeIds = [each.TournamentPrototypeId for each in seen.EffectsBonuses]
    return seen


def make_city(game: Game, alliance: Alliance) -> LocationCityData:
    """From what everybody sees of it. Nobody has researched anything there."""
    technologies = [AllianceCityTechnology(TypeId=each.Id, ConstructionObjInfo=ConstructionObjInfo())
                    for each in game.configuration.data.AllianceCityData.TechnologyTypes]
    made = LocationCityData(AllianceId=alliance.AllianceId, TechnologyData=CityTechnologyData(Technologies=technologies))
    own = alliance.AllianceData.AllianceCityData
    seen = next((note.CityInfo for note in game.places if own and note.Id == own.AllianceCityId), None)
    if seen is not None:
        made.Level = made.HighestLevel = seen.Level
        made.TimeCreated = seen.TimeCreated
        made.TournamentData = AllianceCityTournamentData(
            TournamentFlags=seen.TournamentFlags, TournamentIdToLeague=seen.TournamentIdToLeague)
    return made


def end_membership(game: Game) -> None:
    own, alliance = game.data.AllianceData, own_alliance(game)
    membership = alliance.AllianceData.MembershipData
    membership.Members = [member for member in membership.Members if member.UserId != game.user.Id]
    members_changed(game, alliance)
    own.LastAllianceId, own.LeavingDate = own.AllianceId, game.data.NormalizationTime
    own.AllianceId = own.RankId = own.JoinDate = own.TrialFinishExpectedDate = None
    own.AllianceChatRooms = own.AllianceHelpData = None
    game.raise_revision()


def add_member(game: Game, alliance: Alliance, user_id: int) -> AllianceMember:
    """Another player."""
    note = user_note(game, user_id)
    if note is not None:
        note.AllianceId, note.AllianceRankId = alliance.AllianceId, AllianceMemberRankId.Recruit
    now = game.data.NormalizationTime
    member = AllianceMember(UserId=user_id, RankId=AllianceMemberRankId.Recruit, JoinDate=now, LastVisitDate=now)
    alliance.AllianceData.MembershipData.Members.append(member)
    members_changed(game, alliance)
    return member


def update_rooms(game: Game) -> None:
    """The player's own record has the rooms that his rank may enter."""
    own = game.data.AllianceData
    chat = own_alliance(game).AllianceData.ChatData
    own.AllianceChatRooms = {
        room_id: room.data for room_id, room in (chat.Rooms.items() if chat else ())
        if own.RankId == AllianceMemberRankId.Leader or own.RankId in room.AllowedRanks}


@source
def alliance_answers(game: Game) -> Iterator[Work]:
    """Whoever is asked thinks it over: alliances that the player wants to join, and players whom his invites."""
    own = game.data.AllianceData
    yield from ((request.Date + ANSWER_MS, lambda game, now, request=request: answer_request(game, request, now))
                for request in own.Requests)
    if own.AllianceId is not None and game.alliance.AllianceId == own.AllianceId:
        yield from ((invitation.Date + ANSWER_MS,
                     lambda game, now, invitation=invitation: answer_invitation(game, invitation, now))
                    for invitation in game.alliance.AllianceData.MembershipData.InvitationsSent)


@aside
def probation_end(game: Game) -> Iterator[Work]:
    """A trainee who stays becomes one of them."""
    own = game.data.AllianceData
    if own.RankId == AllianceMemberRankId.Trainee and own.JoinDate is not None:
        yield own.JoinDate + PROBATION_MS, end_probation


def end_probation(game: Game, now: int) -> None:
    alliance, own = own_alliance(game), game.data.AllianceData
    own.RankId = alliance.AllianceData.MembershipData.Members.find(UserId=game.user.Id).RankId = AllianceMemberRankId.Recruit
    alliance.AllianceData.Revision += 1
    update_rooms(game)
    send_alliance_news(game, alliance.AllianceId, MessageTypeId.AllianceRankChanged, now, AllianceRankId=own.RankId)


def answer_request(game: Game, request: UserAllianceRequest, now: int) -> None:
    """Who is in another alliance is invited: it is up to him to leave that."""
    own = game.data.AllianceData
    own.Requests.remove(request)
    if own.AllianceId is None:
        join(game, request.AllianceId, AllianceMemberRankId.Recruit)
        send_alliance_news(game, request.AllianceId, MessageTypeId.AllianceRequestAccepted, now)
    elif not own.Invitations.find(AllianceId=request.AllianceId):
        invite_player(game, require_alliance_note(game, request.AllianceId), now)


def invite_player(game: Game, note: AllianceNote, now: int) -> None:
    game.data.AllianceData.Invitations.append(
        UserAllianceInvitation(AllianceId=note.Id, InviterUserId=note.OwnerUserId, Date=now))
    send_alliance_news(game, note.Id, MessageTypeId.AllianceInvited, now)


def answer_invitation(game: Game, invitation: AllianceInvitation, now: int) -> None:
    """Who is in an alliance already stays there."""
    alliance = own_alliance(game)
    alliance.AllianceData.MembershipData.InvitationsSent.remove(invitation)
    note = user_note(game, invitation.UserId)
    if note is not None and note.AllianceId is None and has_room(alliance):
        add_member(game, alliance, note.Id)
        send_alliance_news(game, alliance.AllianceId, MessageTypeId.AllianceMemberAdded, now, ChangedUserId=note.Id)
    else:
        alliance.AllianceData.Revision += 1
