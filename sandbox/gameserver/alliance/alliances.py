"""Alliances: their members, ranks and influence. The server has the data of the player's alliance, and creates those of
others when the client asks for them."""

from __future__ import annotations

import math
from copy import deepcopy
from enum import IntFlag
from typing import Iterator

from ..army.marches import turn_back_attacks
from ..errors import (
    ALLIANCE_IS_FULL, ALLIANCE_NAME_IS_TAKEN, ALLIANCE_NOT_FOUND, ALREADY_IN_ALLIANCE, LOW_MEMBER_RANK,
    NOT_ALLIANCE_MEMBER, Refusal)
from ..game import Game
from ..heroes.powers import Tactics, sum_of_tactics
from ..mail.mailbox import notify_player
from ..notes import alliance_note, held_towers, user_note
from ..quests.deeds import Periodic, add_quest_points
from ..records.alliance import (
    Alliance, AllianceActivityData, AllianceActivityDayHistory, AllianceAppearanceData, AllianceGameData,
    AllianceInvitation, AllianceMember, AllianceMembershipData, AllianceMissionData, AlliancePermissionData,
    AllianceTacticsData, AllianceTowerData, KnownAllianceData, UserAllianceActivityData)
from ..records.alliance_help import AllianceHelpData
from ..records.cities import (
    AllianceCityData, AllianceCityTechnology, AllianceCityTournamentData, AllianceResources, CityTechnologyData,
    LocationCityData)
from ..records.configuration import AllianceAchievementBonusInfo
from ..records.enums import AllianceMemberRankId, MessageTypeId
from ..records.player import ConstructionObjInfo, UserAllianceInvitation, UserAllianceRequest
from ..records.social import AllianceNote
from ..timed_events import TimedEvent, background_event_source, event_source
from ..times import DAY_MS, HOUR_MS, SECOND_MS, WEEK_MS
from .flags import update_flag_places
from .missions import (
    OVER, begin_mission, show_achievements, skip_former_progress, update_achievement_levels, update_mission)
from .news import send_alliance_news

ANSWER_MS = 60 * SECOND_MS  # the time after which alliances and players answer requests and invitations
PROBATION_MS = 30 * SECOND_MS  # how long a new member is a trainee
# The player's promotions: the former rank, the time since the player joined the alliance, and the new rank.
PROMOTIONS = ((AllianceMemberRankId.Trainee, PROBATION_MS, AllianceMemberRankId.Recruit),
              (AllianceMemberRankId.Recruit, WEEK_MS, AllianceMemberRankId.Defender),
              (AllianceMemberRankId.Defender, 4 * WEEK_MS, AllianceMemberRankId.Procurator),
              (AllianceMemberRankId.Procurator, 8 * WEEK_MS, AllianceMemberRankId.Deputy))
# The influence that an alliance gets for each of an achievement's `InfluencePoints`. The client calculates with the
# same factor.
POINTS_OF_ACHIEVEMENTS = 45
# the letter of an invited player who is already in an alliance
INVITATION_DECLINED = "Thanks for the invitation, but I'm staying in my alliance."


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
    alliance = alliance_note(game, alliance_id)
    if alliance is None:
        raise Refusal(ALLIANCE_NOT_FOUND, "There is no such alliance")
    return alliance


def takes_beginners(alliance: AllianceNote) -> bool:
    return bool(alliance.AcademyData and alliance.AcademyData.AcademyEnabled)


def require_free_names(game: Game, *names: str | None, alliance_id: int | None = None) -> None:
    """Refuses the request if another alliance has one of these names. The long and the short names of all alliances
    must differ."""
    taken = {name.lower() for alliance in game.alliances if alliance.Id != alliance_id
             for name in (alliance.Name, alliance.ShortName) if name}
    if any(name is not None and name.lower() in taken for name in names):
        raise Refusal(ALLIANCE_NAME_IS_TAKEN, "The name is taken")


def influence(game: Game) -> dict[int, int]:
    """Returns the influence points of each alliance, which decide its place in the ranking. An alliance gets points for
    the area of its towers, for its achievements and for the level of its city. Its achievements also raise the points
    for the area by a percentage. Then the active tactics effects change the sum by a percentage. An alliance can use an
    effect to raise its own influence or to lower the influence of another alliance."""
    points = territory(game)
    levels = game.configuration.data.AllianceCityData.CityLevelInfos
    for alliance in game.alliances:
        bonuses = achievement_bonuses(game, alliance)
        points[alliance.Id] += round(points[alliance.Id] * sum(bonus.BonusAllianceRatingK for bonus in bonuses))
        points[alliance.Id] += sum(round(bonus.InfluencePoints * POINTS_OF_ACHIEVEMENTS) for bonus in bonuses)
    for location in game.locations:
        if location.CityInfo and location.CityInfo.AllianceId in points:
            points[location.CityInfo.AllianceId] += levels[location.CityInfo.Level - 1].StaticInfluenceBonus
    percents = {alliance.Id: sum_of_tactics(game, alliance.ActiveTacticsEffects, Tactics.Influence)
                for alliance in game.alliances}
    return {alliance_id: round(points[alliance_id] * (1 + percent / 100)) for alliance_id, percent in percents.items()}


def achievement_bonuses(game: Game, alliance: AllianceNote) -> list[AllianceAchievementBonusInfo]:
    """Returns what the reached levels of the alliance's achievements bring."""
    kinds = {kind.TypeId: kind.LevelInfos for kind in game.configuration.data.AllianceData.AchievementTypes}
    return [kinds[type_id][level - 1].BonusInfo for type_id, level in enumerate(alliance.CompletedAchievementLevels, 1)
            if type_id in kinds and 0 < level <= len(kinds[type_id]) and kinds[type_id][level - 1].BonusInfo]


def territory(game: Game) -> dict[int, int]:
    """Returns the area that the towers of each alliance cover. The radius of a tower grows by 28 with each level."""
    areas = {alliance.Id: 0.0 for alliance in game.alliances}
    for location in game.locations:
        if location.TowerInfo and location.OccupantAllianceId in areas:
            areas[location.OccupantAllianceId] += math.pi * (28 * location.TowerInfo.Level) ** 2
    return {alliance_id: round(area) for alliance_id, area in areas.items()}


def update_figures(game: Game, alliance: Alliance) -> Alliance:
    """Updates what the members see of their alliance: its towers, its city, its achievements, its influence
    (`RatingValue`) and its place in the ranking (`RatingLevelPos`). Returns the alliance."""
    update_towers(game, alliance)
    city_data = alliance.AllianceData.AllianceCityData
    # Only for the city of the player's alliance (`game.state.City`), the server knows when an upgrade ends. For other
    # alliances, `AllianceCityUpgrading` keeps its value.
    if city_data and alliance.AllianceId == game.alliance.AllianceId:
        city_data.AllianceCityUpgrading = game.state.City.UpgradeFinishTime is not None
    show_achievements(game, alliance)
    alliance.RatingValue = influence(game).get(alliance.AllianceId, 0)
    alliance.RatingLevelPos = place_by_influence(game, alliance.AllianceId)
    return alliance


def place_by_influence(game: Game, alliance_id: int) -> int:
    """Returns the place of an alliance in the rating by influence, counted from 0. Of two equal alliances, the older
    one is ahead."""
    points = influence(game)
    return [*sorted(points, key=lambda each: -points[each]), alliance_id].index(alliance_id)


def update_towers(game: Game, alliance: Alliance) -> None:
    """Updates the list of the alliance's towers and the area that they cover. If the list or the area has changed, also
    raises the alliance's revision, so that the client gets the new data."""
    data = alliance.AllianceData
    area = float(territory(game).get(alliance.AllianceId, 0))
    tower_ids = [tower.Id for tower in held_towers(game, alliance.AllianceId)]
    if data.TowerData is None:
        data.TowerData = AllianceTowerData()
    if (list(data.TowerData.OccupiedTowerIds), data.TowerData.OccupiedTerritoryPure) != (tower_ids, area):
        data.TowerData.OccupiedTowerIds = tower_ids
        # The "pure" area is the area without bonuses. This server has no bonuses for the area, so both fields have the
        # same value.
        data.TowerData.OccupiedTerritory = data.TowerData.OccupiedTerritoryPure = area
        data.Revision += 1


def alliance_of(game: Game, alliance_id: int) -> Alliance:
    """Returns the record of an alliance. If the player is or was a member, the server has saved this record. The
    records of all other alliances are created from what everybody knows of the alliance and its members."""
    if game.alliance.AllianceId == alliance_id:
        return game.alliance
    saved = game.state.OtherAlliances.get(str(alliance_id))
    if saved is not None:
        return Alliance(saved)
    public_data = require_alliance_note(game, alliance_id)
    members = [AllianceMember(UserId=each.Id, RankId=each.AllianceRankId or AllianceMemberRankId.Recruit)
               for each in game.players if each.AllianceId == alliance_id]
    return Alliance(
        AllianceId=public_data.Id, Name=public_data.Name, AllianceData=AllianceGameData(
            Revision=1, AppearanceData=AllianceAppearanceData(ShortName=public_data.ShortName, Logo=public_data.Logo),
            MembershipData=AllianceMembershipData(
                Members=members, MembersLimit=public_data.MembersLimit, NewMembersEnabled=True,
                RequiredMemberLevel=public_data.RequiredMemberLevel),
            AllianceCityData=AllianceCityData(
                AllianceCityId=public_data.AllianceCityId, Resources=AllianceResources(Cash=0, TechPoints=0))))


def own_alliance(game: Game, alliance_id: int | None = None) -> Alliance:
    own_id = game.data.AllianceData.AllianceId
    if own_id is None or alliance_id not in (None, own_id):
        raise Refusal(NOT_ALLIANCE_MEMBER, "The player is not in this alliance")
    return alliance_of(game, own_id)


def require_rank(game: Game, lowest: AllianceMemberRankId = AllianceMemberRankId.Deputy) -> None:
    """Refuses the request if the player's rank is below `lowest`. A lower number is a higher rank."""
    if (game.data.AllianceData.RankId or AllianceMemberRankId.Invited) > lowest:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")


def has_permission(game: Game, alliance: Alliance, wanted: Permission, user_id: int, rank: int | None) -> bool:
    """Returns true if a member has a permission. An alliance that hasn't set its own permissions has the usual ones."""
    permissions = alliance.AllianceData.PermissionData or AlliancePermissionData()
    by_rank = permissions.PermissionByRank or game.configuration.data.AllianceData.PermissionByRank
    granted = by_rank.get(rank or 0, 0) | permissions.PermissionsByUserId.get(user_id, 0)
    return rank == AllianceMemberRankId.Leader or bool(granted & wanted)


def require_permission(game: Game, alliance: Alliance, wanted: Permission) -> None:
    if not has_permission(game, alliance, wanted, game.user.Id, game.data.AllianceData.RankId):
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")


def has_room(alliance: Alliance) -> bool:
    """Returns true if the alliance can take another member. Trainees don't count."""
    membership = alliance.AllianceData.MembershipData
    return sum(member.RankId < AllianceMemberRankId.Trainee for member in membership.Members) < membership.MembersLimit


def require_room(alliance: Alliance) -> None:
    if not has_room(alliance):
        raise Refusal(ALLIANCE_IS_FULL, "The alliance is full")


def update_member_count(game: Game, alliance: Alliance) -> None:
    """Updates the number of members after a player has joined or left the alliance. Removes the requests for help of
    players who have left."""
    members = {member.UserId for member in alliance.AllianceData.MembershipData.Members}
    require_alliance_note(game, alliance.AllianceId).MembersCount = len(members)
    if help_data := alliance.AllianceData.HelpData:
        help_data.Requests = [request for request in help_data.Requests if request.UserId in members]
    alliance.AllianceData.Revision += 1


def join(game: Game, alliance_id: int, rank: AllianceMemberRankId) -> AllianceMember:
    """Makes the player a member of an alliance, and returns the record of the new member. Refuses if the player is
    already in an alliance. Deletes the player's requests to alliances and invitations from them. Also opens the
    alliance's chat rooms, and counts the membership for quests. A trainee is on probation at first. The player gets no
    rewards for what the alliance achieved before."""
    membership, now = game.data.AllianceData, game.now
    if membership.AllianceId is not None:
        raise Refusal(ALREADY_IN_ALLIANCE, "User is already in alliance")
    alliance = alliance_of(game, alliance_id)
    switch_alliance(game, alliance)
    member = AllianceMember(UserId=game.user.Id, RankId=rank, JoinDate=now, LastVisitDate=now)
    alliance.AllianceData.MembershipData.Members.append(member)
    update_member_count(game, alliance)
    membership.AllianceId = alliance_id
    membership.RankId = rank
    membership.JoinDate = now
    membership.TrialFinishExpectedDate = now + PROBATION_MS if rank == AllianceMemberRankId.Trainee else None
    membership.Requests = membership.Invitations = None
    update_rooms(game)
    yesterday = AllianceActivityDayHistory(Date=now // DAY_MS * DAY_MS - DAY_MS)
    membership.ActivityData = UserAllianceActivityData(LastActivatedBonusFromDay=yesterday)
    update_achievement_levels(game)
    update_mission(game, now, is_joining=True)
    add_quest_points(game, Periodic.AllianceJoined, 1)
    turn_back_attacks(game, {each.UserId for each in alliance.AllianceData.MembershipData.Members} - {game.user.Id})
    return member


def record_activity(game: Game, user_id: int, time: int) -> None:
    """Records that another member has just been active."""
    if game.data.AllianceData.AllianceId is not None:
        member = own_alliance(game).AllianceData.MembershipData.Members.find(UserId=user_id)
        if member is not None:
            member.LastVisitDate = max(member.LastVisitDate or 0, time)


def record_activities(game: Game, now: int) -> None:
    """Updates when the other members were last active, and the percentage of members who were active today. The server
    simulates the other members: each of them plays once a day for four days, and then misses a day."""
    alliance = own_alliance(game).AllianceData
    members = alliance.MembershipData.Members
    for member in members:
        if member.UserId != game.user.Id:
            # The member's id decides at which hour the member plays, and which days the member misses.
            usual_hour = member.UserId * 7 % 24
            last_visit = now - (now - usual_hour * HOUR_MS) % DAY_MS  # the last time that it was this hour
            misses_day = (last_visit // DAY_MS + member.UserId) % 5 == 0
            if misses_day:
                last_visit -= DAY_MS
            member.LastVisitDate = max(member.LastVisitDate or 0, last_visit)
    if alliance.ActivityData and alliance.ActivityData.Histories:
        today = alliance.ActivityData.Histories[-1]
        active_count = sum((member.LastVisitDate or 0) >= today.Date for member in members)
        percent = 100 * active_count // len(members)
        # Records the day's highest percentage of active members. So the recorded percentage doesn't fall when a member
        # joins who hasn't played today.
        if percent > today.ActivityPercent:
            today.ActivityPercent = percent
            alliance.Revision += 1


def make_alliance_records(alliance: Alliance) -> None:
    """Creates those records that every alliance of the player needs and that this one lacks: the money for its city,
    its relations and its requests for help."""
    data = alliance.AllianceData
    if data.AllianceCityData is None:
        data.AllianceCityData = AllianceCityData(Resources=AllianceResources(Cash=0, TechPoints=0))
    if data.KnownAllianceData is None:
        data.KnownAllianceData = KnownAllianceData(KnownAlliances=[], KnownAllianceRequests=[])
    if data.HelpData is None:
        data.HelpData = AllianceHelpData(NextRequestId=1, Requests=[])


def switch_alliance(game: Game, alliance: Alliance) -> None:
    """Makes `game.alliance` the alliance that the player joins. Stores the records of the former alliance, because the
    player may return to it. Creates the records that the new alliance lacks, such as its first mission."""
    former = game.alliance
    # Deletes what the player knew as a member of the former alliance, such as its planned joint attacks.
    game.state.end_membership()
    # When the player leaves an alliance, `game.alliance` stays unchanged. So if the player now rejoins the last
    # alliance, its records are still there, and nothing needs to be exchanged.
    is_other_alliance = former.data is not alliance.data
    if is_other_alliance:
        exchange_alliance(game, former, alliance)
    # While the player wasn't a member, the level and the flags of the city may have changed. Its public data has the
    # present ones, so copy them from there.
    city, public_city = game.state.City, make_city(game, alliance)
    if public_city.Level > city.Level:  # The stored upgrade has ended meanwhile.
        city.UpgradeStartTime = city.UpgradeFinishTime = None
    city.Level, city.TournamentData = public_city.Level, public_city.TournamentData
    city.HighestLevel = max(city.HighestLevel, city.Level)
    update_flag_places(game)
    make_alliance_records(alliance)
    alliance.AllianceData.TacticsData = public_tactics(require_alliance_note(game, alliance.AllianceId))
    begin_next_mission(game, alliance)
    skip_former_progress(game)  # Missions count only what the player does after joining.
    begin_activity_history(game, alliance)


def begin_next_mission(game: Game, alliance: Alliance) -> None:
    """Begins a mission if the alliance has none, or if the last one has ended while the player wasn't a member. The
    player gets no reward for that one."""
    data = alliance.AllianceData
    if data.MissionData is None:
        data.MissionData = AllianceMissionData(CurrentMissionId=1, Missions=[])
    last_mission = data.MissionData.Missions[-1] if data.MissionData.Missions else None
    if last_mission is None or last_mission.DateTo <= game.now:
        if last_mission is not None:
            last_mission.MissionState = OVER
        data.MissionData.MissionNormalizationTime = game.now
        begin_mission(game, data.MissionData, game.now)


def begin_activity_history(game: Game, alliance: Alliance) -> None:
    """Creates the history of the members' activity if the alliance has none. It begins today."""
    data = alliance.AllianceData
    if data.ActivityData is None:
        today = game.now // DAY_MS * DAY_MS
        data.ActivityData = AllianceActivityData(LastActivityDate=today, Histories=[
            AllianceActivityDayHistory(Date=today, AllianceSize=len(data.MembershipData.Members))])


def exchange_alliance(game: Game, former: Alliance, alliance: Alliance) -> None:
    """Stores the records of the alliance `former` and its city, and puts those of `alliance` in their place."""
    others, cities = game.state.OtherAlliances, game.state.OtherCities
    others[str(former.AllianceId)] = former.data
    others.pop(str(alliance.AllianceId), None)
    game.state.Alliance = alliance
    cities[str(former.AllianceId)] = game.state.City.data
    game.state.City = cities.pop(str(alliance.AllianceId), None) or make_city(game, alliance)


def public_tactics(alliance: AllianceNote) -> AllianceTacticsData | None:
    """Returns the alliance's tactics effects and bonuses as everybody sees them, or None if there are none."""
    bonuses, effects = (deepcopy(held.raw) for held in (alliance.ActiveTacticsBonuses, alliance.ActiveTacticsEffects))
    if not bonuses and not effects:
        return None
    seen = AllianceTacticsData({"b": bonuses, "e": effects})
    seen.PrototypeIds = [each.TournamentPrototypeId for each in seen.EffectsBonuses]
    return seen


def make_city(game: Game, alliance: Alliance) -> LocationCityData:
    """Creates the record of an alliance's city from what everybody sees of the city. Its technologies start without a
    level. If the alliance has no city yet, the record has no level and no flags."""
    technologies = [AllianceCityTechnology(TypeId=each.Id, ConstructionObjInfo=ConstructionObjInfo())
                    for each in game.configuration.data.AllianceCityData.TechnologyTypes]
    city = LocationCityData(
        AllianceId=alliance.AllianceId, TechnologyData=CityTechnologyData(Technologies=technologies))
    city_data = alliance.AllianceData.AllianceCityData
    public_city = next((location.CityInfo for location in game.locations
                        if city_data and location.Id == city_data.AllianceCityId), None)
    if public_city is not None:
        city.Level = city.HighestLevel = public_city.Level
        city.TimeCreated = public_city.TimeCreated
        city.TournamentData = AllianceCityTournamentData(
            TournamentFlags=public_city.TournamentFlags, TournamentIdToLeague=public_city.TournamentIdToLeague)
    return city


def end_membership(game: Game) -> None:
    """Removes the player from the alliance. `LastAllianceId` keeps the id of this alliance. When the player looks for a
    new alliance, this one is the last in the list."""
    own_data, alliance = game.data.AllianceData, own_alliance(game)
    membership = alliance.AllianceData.MembershipData
    membership.Members = [member for member in membership.Members if member.UserId != game.user.Id]
    update_member_count(game, alliance)
    own_data.LastAllianceId = own_data.AllianceId
    own_data.LeavingDate = game.now
    own_data.AllianceId = own_data.RankId = None
    own_data.JoinDate = own_data.TrialFinishExpectedDate = None
    own_data.AllianceChatRooms = None
    if own_data.AllianceHelpData:  # The limits for help stay, or players could avoid them by changing the alliance.
        own_data.AllianceHelpData.Requests = []
    update_achievement_levels(game)
    game.refresh_client()


def add_member(game: Game, alliance: Alliance, user_id: int) -> AllianceMember:
    """Makes another player a member of the player's alliance, with the rank of a recruit."""
    other_player = user_note(game, user_id)
    if other_player is not None:
        other_player.AllianceId = alliance.AllianceId
        other_player.AllianceRankId = AllianceMemberRankId.Recruit
    now = game.now
    member = AllianceMember(UserId=user_id, RankId=AllianceMemberRankId.Recruit, JoinDate=now, LastVisitDate=now)
    alliance.AllianceData.MembershipData.Members.append(member)
    update_member_count(game, alliance)
    turn_back_attacks(game, {user_id})
    return member


def update_rooms(game: Game) -> None:
    """Copies the chat rooms that the player's rank may enter to the player's own record."""
    membership = game.data.AllianceData
    chat = own_alliance(game).AllianceData.ChatData
    membership.AllianceChatRooms = {
        room_id: room.data for room_id, room in (chat.Rooms.items() if chat else ())
        if membership.RankId == AllianceMemberRankId.Leader or membership.RankId in room.AllowedRanks}


@event_source
def alliance_answers(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which alliances answer the player's requests to join, and at which other players answer the
    invitations of the player's alliance. Each answer comes a minute after the request or invitation."""
    membership = game.data.AllianceData
    yield from ((request.Date + ANSWER_MS, lambda game, now, request=request: answer_request(game, request, now))
                for request in membership.Requests)
    is_member = membership.AllianceId is not None and game.alliance.AllianceId == membership.AllianceId
    if is_member:
        yield from ((invitation.Date + ANSWER_MS,
                     lambda game, now, invitation=invitation: answer_invitation(game, invitation, now))
                    for invitation in game.alliance.AllianceData.MembershipData.InvitationsSent)


@background_event_source
def promotions(game: Game) -> Iterator[TimedEvent]:
    """Yields the time when the player gets the next rank in the alliance. Without other players, nobody promotes the
    player after the probation."""
    membership = game.data.AllianceData
    for rank, wait, next_rank in PROMOTIONS:
        is_promoted = rank == AllianceMemberRankId.Trainee or game.has_other_players
        if membership.RankId == rank and membership.JoinDate is not None and is_promoted:
            yield membership.JoinDate + wait, lambda game, now, next_rank=next_rank: promote(game, next_rank)


def promote(game: Game, rank: AllianceMemberRankId) -> None:
    """Gives the player a higher rank in the alliance. The letter about it has the present date, because older servers
    didn't promote members. In their saved games, the new rank can have been due weeks ago."""
    alliance, membership = own_alliance(game), game.data.AllianceData
    member = alliance.AllianceData.MembershipData.Members.find(UserId=game.user.Id)
    membership.RankId = member.RankId = rank
    alliance.AllianceData.Revision += 1
    update_rooms(game)
    send_alliance_news(game, alliance.AllianceId, MessageTypeId.AllianceRankChanged, game.now,
                       AllianceRankId=membership.RankId)


def answer_request(game: Game, request: UserAllianceRequest, now: int) -> None:
    """Lets an alliance accept the player's request to join. If the player is in another alliance now, the alliance
    sends an invitation instead, unless the player already has one from it."""
    membership = game.data.AllianceData
    membership.Requests.remove(request)
    if membership.AllianceId is None:
        join(game, request.AllianceId, AllianceMemberRankId.Recruit)
        send_alliance_news(game, request.AllianceId, MessageTypeId.AllianceRequestAccepted, now)
    elif not membership.Invitations.find(AllianceId=request.AllianceId):
        invite_player(game, require_alliance_note(game, request.AllianceId), now)


def invite_player(game: Game, alliance: AllianceNote, now: int) -> None:
    game.data.AllianceData.Invitations.append(
        UserAllianceInvitation(AllianceId=alliance.Id, InviterUserId=alliance.OwnerUserId, Date=now))
    send_alliance_news(game, alliance.Id, MessageTypeId.AllianceInvited, now)


def answer_invitation(game: Game, invitation: AllianceInvitation, now: int) -> None:
    """Lets another player answer an invitation to the player's alliance. The invited player accepts, unless they are
    already in an alliance or the player's alliance is full. A player who is in an alliance declines by letter."""
    alliance = own_alliance(game)
    alliance.AllianceData.MembershipData.InvitationsSent.remove(invitation)
    other_player = user_note(game, invitation.UserId)
    if other_player is not None and other_player.AllianceId is None and has_room(alliance):
        add_member(game, alliance, other_player.Id)
        send_alliance_news(game, alliance.AllianceId, MessageTypeId.AllianceMemberAdded, now,
                           ChangedUserId=other_player.Id)
    else:
        alliance.AllianceData.Revision += 1  # because the list of sent invitations has changed
        if other_player is not None and other_player.AllianceId is not None:
            notify_player(game, MessageTypeId.UserMessage, now, UserIdFrom=other_player.Id,
                          Text=game.translated(INVITATION_DECLINED))
            game.refresh_client()
