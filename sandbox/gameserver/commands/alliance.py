"""The player's alliance. Its requests have an envelope of their own with the revision of the alliance."""

from __future__ import annotations

from typing import Any, Callable

from ..alliance.alliances import (
    Permission, alliance_of, own_alliance, record_activities, require_alliance_note, require_free_names,
    require_permission, require_rank, takes_beginners, update_figures, update_member_count, update_rooms, update_towers)
from ..alliance.joint_attacks import alliance_attacks, cancel_joint_attack, own_attacks, remove_participant
from ..alliance.towers import allies_at
from ..army.armies import Counts, attack_power, counts_of, defence_power, power_by_kind
from ..army.journeys import end_reinforcements
from ..configuration import amounts
from ..errors import LEADER_ON_TRIAL, LOW_MEMBER_RANK, Refusal
from ..game import Game
from ..mail.mailbox import notify_player
from ..notes import held_towers, user_note
from ..players.glory import FIRST_MONDAY_MS, WEEK_MS
from ..players.others import base_troops
from ..records.alliance import (
    Alliance, AllianceAcademyData, AllianceAntigenRightsInput, AllianceDiplomacyRightsInput, AllianceMember,
    AllianceMemberState, AllianceMemberStateInput, AllianceMessageData, AllianceMessageInput, AlliancePermissionData,
    AllianceRenameInput, AllianceRequestDto, AllianceResponseDto, AllianceSearchItem,
    AllianceSetPermissionsByUserIdInput, AllianceStatsRanksInput, AllianceTowerData, AllianceUserTroopsStats,
    ChangeRankInput, FindAppropriateAlliancesInput, FindAppropriateAlliancesOutput, GetAllianceOutput,
    SaveAlliancePermissionsInput, TroopsStats, UpdateAllianceSettingsInput, VisitAllianceMembersOutput)
from ..records.answers import SendAllianceMessageOutput
from ..records.enums import AllianceMemberRankId, MessageTypeId, TroopsGroupId, TroopsKindId
from ..sector.economy import charge_player
from .joint_attacks import attacks_of_alliance
from .registry import Command, action, plain, query, register


class AllianceCommand(Command):
    """A request about the player's alliance. The answer has the whole alliance if the client doesn't know its latest
    revision. A client that knows this revision can compute what its own request changes."""

    request, answer = AllianceRequestDto, AllianceResponseDto

    def run(self, game: Game, sent: Any) -> Any:
        """Carries out a command about the player's alliance. Each change of an alliance raises its revision. If the
        client knows only an older revision, the answer also contains the whole alliance. The client computes the
        changes by its own command itself, so they alone are no reason to send the alliance."""
        AllianceRequestDto.check(sent)
        envelope = AllianceRequestDto(sent)
        alliance = own_alliance(game, envelope.AllianceId)
        client_is_current = envelope.KnownAllianceRevision == alliance.AllianceData.Revision
        result = self.handle(game, alliance, *self._input(envelope.Value))
        answer = AllianceResponseDto(Value=plain(result))
        # A refused request doesn't count as a visit, so the visit is recorded after the command. The client can't
        # compute what visit_own_alliance() and update_towers() change in the alliance. If they change something, they
        # raise the revision, and the client gets the whole alliance.
        revision_after_command = alliance.AllianceData.Revision
        visit_own_alliance(game, alliance)
        update_towers(game, alliance)
        if not client_is_current or alliance.AllianceData.Revision != revision_after_command:
            update_figures(game, alliance)
            answer.Name = alliance.Name
            answer.AllianceGameData = alliance.AllianceData
            answer.KnownAllianceData = alliance.AllianceData.KnownAllianceData
            add_members_strength(game, alliance, answer)
        return answer.data


class AllianceAction(AllianceCommand):
    """A request that changes the alliance, and sometimes the player's own record."""

    def run(self, game: Game, sent: Any) -> Any:
        """Carries out a command that changes the alliance, and raises the alliance's revision. The client doesn't know
        the new revision, so the answer to its next request contains the whole alliance. The command can also change
        which chat rooms the player may enter, for example by a new rank. Then the client gets the player's whole
        state, which contains the list of these rooms."""
        answer = super().run(game, sent)
        alliance = game.alliance
        alliance.AllianceData.Revision += 1
        if game.data.AllianceData.AllianceId is not None:
            record_before = game.data.AllianceData.data.copy()
            update_rooms(game)
            if game.data.AllianceData.data != record_before:
                game.refresh_client()
        game.save_deed()
        return answer


def alliance_query(method: str, expected: type | None = None) -> Callable:
    return register(AllianceCommand, method, expected)


def alliance_action(method: str, expected: type | None = None) -> Callable:
    return register(AllianceAction, method, expected)


def visit_own_alliance(game: Game, alliance: Alliance) -> None:
    """Records the player's visit, and what the other members have done meanwhile."""
    now = member_of(alliance, game.user.Id).LastVisitDate = game.now
    record_activities(game, now)


def member_of(alliance: Alliance, user_id: int | None) -> AllianceMember:
    member = alliance.AllianceData.MembershipData.Members.find(UserId=user_id)
    if member is None:
        raise Refusal(LOW_MEMBER_RANK, "There is no such member")
    return member


def strength_by_group(game: Game, counts: Counts) -> AllianceUserTroopsStats:
    """Returns the number and the strength of the troops in `counts`. Attackers, defenders and scouts have separate
    tables, each with an entry for every group, such as infantry. All scouts are in the aerospace group, because the
    client counts its own scouts in this group, too."""
    stats = AllianceUserTroopsStats(AttackPowerByGroup={}, DefensivePowerByGroup={}, IntelligencePowerByGroup={})
    tables = {TroopsKindId.Defensive: (stats.DefensivePowerByGroup, defence_power),
              TroopsKindId.Recon: (stats.IntelligencePowerByGroup, power_by_kind)}
    for kind, number in counts.items():
        info = game.configuration.types[kind].TroopsInfo
        table, power = tables.get(info.KindId, (stats.AttackPowerByGroup, attack_power))
        group = TroopsGroupId.Aerospace if info.KindId == TroopsKindId.Recon else info.GroupId
        former = table.get(group) or TroopsStats()
        table[group] = TroopsStats(
            Count=former.Count + number, Power=former.Power + power(game, {kind: number}))
    return stats


def strengths_of_last_week(game: Game, answer: AllianceResponseDto | GetAllianceOutput) -> dict:
    """Returns the strength of all members' troops at the end of last week. Also stores their present strength from
    `answer`, which is needed next week."""
    # Each call stores the present strengths in `saved["last"]`. So at the first call in a new week, `saved["last"]`
    # still has the strengths from last week. They are kept in `saved["before"]` for the whole new week.
    saved = game.state.MemberTroops
    week = (game.now - FIRST_MONDAY_MS) // WEEK_MS
    if saved.get("week") != week:
        saved.update(week=week, before=saved.get("last", {}))
    saved["last"] = {str(member): stats.data for member, stats in answer.UserTroopsStats.items()}
    return {int(member): AllianceUserTroopsStats(stats) for member, stats in saved["before"].items()}


def add_members_strength(game: Game, alliance: Alliance, answer: AllianceResponseDto | GetAllianceOutput) -> None:
    """Adds the strength of all members' troops to an answer: the troops at their bases now, the troops at their bases
    at the end of last week, and the troops in the alliance's towers."""
    members = {member.UserId for member in alliance.AllianceData.MembershipData.Members}
    armies = {other_player.Id: base_troops(game, other_player) for other_player in game.players}
    armies[game.user.Id] = counts_of(game.data.TroopsData.Troops)
    answer.UserTroopsStats = {member: strength_by_group(game, armies[member]) for member in members & armies.keys()}
    garrisons = [(tower, allies_at(game, tower)) for tower in held_towers(game, alliance.AllianceId)]
    answer.TowerUnitsStats = {
        tower.Id: {unit.OwnerUserId: strength_by_group(game, counts_of(unit.TroopsPayload.Troops))}
        for tower, unit in garrisons if unit is not None}
    answer.UserTroopsStatsLastWeek = strengths_of_last_week(game, answer)


@query("GetAlliance", int)
def get_alliance(game: Game, alliance_id: int) -> GetAllianceOutput:
    """Returns the player's alliance with its members and joint attacks."""
    alliance = own_alliance(game, alliance_id)
    visit_own_alliance(game, alliance)
    members = {member.UserId for member in alliance.AllianceData.MembershipData.Members}
    answer = GetAllianceOutput(update_figures(game, alliance).data.copy())
    answer.UserNotes = [other_player for other_player in game.players if other_player.Id in members]
    answer.CooperativeAttackData = attacks_of_alliance(game)
    add_members_strength(game, alliance, answer)
    return answer


@query("VisitAlliance", int)
def visit_alliance(game: Game, alliance_id: int) -> Alliance:
    return update_figures(game, alliance_of(game, alliance_id))


@query("VisitAllianceMembers", int)
def visit_members(game: Game, alliance_id: int) -> list[VisitAllianceMembersOutput]:
    """Returns the positions of the members' bases."""
    places = {other_player.Id: other_player.MapPos for other_player in game.players}
    return [VisitAllianceMembersOutput(Id=member.UserId, MapPos=places[member.UserId])
            for member in alliance_of(game, alliance_id).AllianceData.MembershipData.Members if member.UserId in places]


@query("Alliance.FindAppropriateAlliances", FindAppropriateAlliancesInput)
def find_appropriate_alliances(game: Game, sent: FindAppropriateAlliancesInput) -> FindAppropriateAlliancesOutput:
    """Returns a page of the list of alliances that the player could join. If the client searches for an academy
    (`StrictSearch`), returns only alliances that take beginners."""
    membership = game.data.AllianceData
    alliances = [alliance for alliance in game.alliances
                 if alliance.Id != membership.AllianceId and (not sent.StrictSearch or takes_beginners(alliance))]
    # The alliance that the player left last is the least useful suggestion, so it comes at the end.
    alliances.sort(key=lambda alliance: alliance.Id == membership.LastAllianceId)
    page = alliances[sent.FromPosition:sent.FromPosition + sent.Count]
    items = []
    for position, alliance in enumerate(page, sent.FromPosition + 1):  # Positions count from 1.
        academy = alliance.AcademyData or AllianceAcademyData()
        items.append(AllianceSearchItem(
            AllianceId=alliance.Id, SegmentId=alliance.SegmentId,
            VacanciesCount=alliance.MembersLimit - alliance.MembersCount,
            NewMembersEnabled=True, AcademyEnabled=academy.AcademyEnabled or False,
            AcademyVacanciesCount=academy.CurrentCapacity, AcademyMinUserLevel=academy.MinUserLevel,
            Language=alliance.Language, RatingPosition=position, RequiredMemberLevel=alliance.RequiredMemberLevel))
    return FindAppropriateAlliancesOutput(AllianceSearchItems=items, AllianceNotes=page)


@alliance_query("Alliance.Refresh")
def refresh_alliance(game: Game, alliance: Alliance) -> None:
    """Does nothing, because the envelope of the answer has all changes."""


@alliance_query("Alliance.SendMessage", AllianceMessageInput)
def send_alliance_message(game: Game, alliance: Alliance, sent: AllianceMessageInput) -> SendAllianceMessageOutput:
    """Sends a message to all members. Only the leader and the deputies can do this. The leader has a daily limit, and
    all deputies share another one. Returns how many messages were sent today under each limit. reset_daily_limits()
    resets both numbers at midnight."""
    rules = game.configuration.data.AllianceData
    counters = alliance.AllianceData.MessageData or AllianceMessageData(
        LeaderDailyMessagesSent=0, DeputiesDailyMessagesSent=0)
    rank = game.data.AllianceData.RankId
    if rank == AllianceMemberRankId.Leader:
        counter_name, limit = "LeaderDailyMessagesSent", rules.LeaderMessagesDailyLimit
    elif rank == AllianceMemberRankId.Deputy:
        counter_name, limit = "DeputiesDailyMessagesSent", rules.DeputyMessagesDailyLimit
    else:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    sent_today = getattr(counters, counter_name)
    if sent_today >= limit:
        raise Refusal(LOW_MEMBER_RANK, "No more messages today")
    setattr(counters, counter_name, sent_today + 1)
    counters.MessageSentDate = game.now
    alliance.AllianceData.MessageData = counters
    notify_player(game, MessageTypeId.AllianceGlobalMessage, game.now, UserIdFrom=game.user.Id,
                  Text=sent.Text)
    game.refresh_client()  # The player gets the message, too, and the client doesn't add it to the mail itself.
    return SendAllianceMessageOutput(LeaderDailyMessagesSent=counters.LeaderDailyMessagesSent,
                                     DeputiesDailyMessagesSent=counters.DeputiesDailyMessagesSent)


@action("Alliance.Rename", AllianceRenameInput)
def rename_alliance(game: Game, sent: AllianceRenameInput) -> None:
    """Changes the name or the short name of the alliance, or both. Only the leader can do this, and pays for it."""
    alliance = own_alliance(game, sent.AllianceId)
    require_rank(game, AllianceMemberRankId.Leader)
    require_free_names(game, sent.NewName, sent.NewShortName, alliance_id=alliance.AllianceId)
    charge_player(game, amounts(game.configuration.data.AllianceData.RenamingPrice))
    public_data = require_alliance_note(game, alliance.AllianceId)
    if sent.NewName is not None:
        alliance.Name = public_data.Name = sent.NewName
    if sent.NewShortName is not None:
        alliance.AllianceData.AppearanceData.ShortName = public_data.ShortName = sent.NewShortName
    alliance.AllianceData.LastRenameTime = game.clock.now()
    alliance.AllianceData.Revision += 1


@alliance_action("Alliance.UpdateSettings", UpdateAllianceSettingsInput)
def update_settings(game: Game, alliance: Alliance, sent: UpdateAllianceSettingsInput) -> None:
    """Changes the settings of the alliance. A setting that is null in the request stays the same. Only
    `NewMembersEnabled` is in every request."""
    require_permission(game, alliance, Permission.SetPermissions)
    data = alliance.AllianceData
    public_data = require_alliance_note(game, alliance.AllianceId)
    for name in ("Description", "ExtendedDescription"):
        if getattr(sent, name) is not None:
            setattr(data.AppearanceData, name, getattr(sent, name))
    # Players outside the alliance see the required level and the language, too. So they are also in the public data.
    for name in ("RequiredMemberLevel", "Language"):
        if getattr(sent, name) is not None:
            setattr(data.MembershipData, name, getattr(sent, name))
            setattr(public_data, name, getattr(sent, name))
    if sent.AcademyData is not None:
        data.AcademyData = public_data.AcademyData = sent.AcademyData
    data.MembershipData.NewMembersEnabled = sent.NewMembersEnabled


def make_permissions(alliance: Alliance) -> AlliancePermissionData:
    """Returns the permissions of an alliance. Creates their record if the alliance has only the usual permissions."""
    if alliance.AllianceData.PermissionData is None:
        alliance.AllianceData.PermissionData = AlliancePermissionData()
    return alliance.AllianceData.PermissionData


@alliance_action("Alliance.SavePermissions", SaveAlliancePermissionsInput)
def save_permissions(game: Game, alliance: Alliance, sent: SaveAlliancePermissionsInput) -> None:
    require_permission(game, alliance, Permission.SetPermissions)
    make_permissions(alliance).PermissionByRank = sent.PermissionByRank


@alliance_action("Alliance.SetPermissionsByUserId", AllianceSetPermissionsByUserIdInput)
def set_permissions_of_members(game: Game, alliance: Alliance, sent: AllianceSetPermissionsByUserIdInput) -> None:
    require_permission(game, alliance, Permission.SetPermissions)
    make_permissions(alliance).PermissionsByUserId = sent.PermissionByUserId


@alliance_action("Alliance.ChangeRank", ChangeRankInput)
def change_rank(game: Game, alliance: Alliance, sent: ChangeRankInput) -> None:
    """Changes a member's rank. A lower number is a higher rank. The leader and the deputies can change the ranks of
    members below them, and can give only ranks below their own. The leader can also make another member the leader, and
    then becomes a deputy."""
    membership, member = game.data.AllianceData, member_of(alliance, sent.UserId)
    hands_over_leadership = membership.RankId == sent.RankId == AllianceMemberRankId.Leader
    is_deputy_or_leader = membership.RankId <= AllianceMemberRankId.Deputy
    is_permitted = is_deputy_or_leader and min(member.RankId, sent.RankId) > membership.RankId
    if not hands_over_leadership and not is_permitted:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    if hands_over_leadership:
        if member.RankId == AllianceMemberRankId.Trainee:
            raise Refusal(LEADER_ON_TRIAL, "Who is on trial can't lead")
        membership.RankId = member_of(alliance, game.user.Id).RankId = AllianceMemberRankId.Deputy
        require_alliance_note(game, alliance.AllianceId).OwnerUserId = member.UserId
    member.RankId = sent.RankId
    if sent.RankId <= AllianceMemberRankId.Deputy:
        member.CanUseAntigen = True  # The leader and the deputies may always use antigen.
    other_player = user_note(game, sent.UserId)
    if other_player is not None:
        other_player.AllianceRankId = sent.RankId


@alliance_action("Alliance.RemoveFromAlliance", int)
def remove_member(game: Game, alliance: Alliance, user_id: int) -> None:
    """Removes a member from the alliance. The member must have a lower rank than the player, which is a higher number.
    This also cancels the joint attacks that the member leads, removes the member from those of the player, and sends
    home the reinforcements between the two."""
    require_permission(game, alliance, Permission.RemoveMembers)
    member = member_of(alliance, user_id)
    if member.RankId <= game.data.AllianceData.RankId:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    alliance.AllianceData.MembershipData.Members.remove(member)
    game.state.Refused[str(user_id)] = game.now
    other_player = user_note(game, user_id)
    if other_player is not None:
        other_player.AllianceId = other_player.AllianceRankId = None
    for attack_of_member in alliance_attacks(game):
        if attack_of_member.InitiatorUserId == user_id:
            cancel_joint_attack(game, attack_of_member)
    for attack_of_player in own_attacks(game):
        remove_participant(game, attack_of_player, user_id)
    end_reinforcements(game, user_id, game.now)
    game.refresh_client()
    update_member_count(game, alliance)


@alliance_action("Alliance.AllowAntigenUsage", AllianceAntigenRightsInput)
def allow_antigen(game: Game, alliance: Alliance, sent: AllianceAntigenRightsInput) -> None:
    require_rank(game)
    member_of(alliance, sent.UserId).CanUseAntigen = sent.CanUseAntigen


@alliance_action("Alliance.AllowDiplomacyDecisions", AllianceDiplomacyRightsInput)
def allow_diplomacy(game: Game, alliance: Alliance, sent: AllianceDiplomacyRightsInput) -> None:
    require_rank(game)
    member_of(alliance, sent.UserId).CanMakeDiplomaticDecision = sent.CanMakeDiplomaticDecisions


@alliance_action("Alliance.AllowSeeTroopsStatistics", AllianceStatsRanksInput)
def allow_statistics(game: Game, alliance: Alliance, sent: AllianceStatsRanksInput) -> None:
    require_rank(game)
    alliance.AllianceData.MembershipData.AllowedToSeeTroopsStats = sent.RankIds


@alliance_action("ChangeAllianceStatus", AllianceMemberStateInput)
def change_own_status(game: Game, alliance: Alliance, sent: AllianceMemberStateInput) -> None:
    """Changes what a member tells the others, for example that they are away."""
    member_of(alliance, sent.UserId).State = AllianceMemberState(
        Date=game.clock.now(), StateId=sent.StateId, StateComment=sent.StateComment or None)


def permit_returning(list_name: str) -> Callable:
    """Returns a command that sets which members of the alliance may send the troops of others home from towers.
    `list_name` is the field of `AllianceTowerData` that contains the ids of the permitted members."""

    def permit(game: Game, alliance: Alliance, user_ids: list[int]) -> None:
        require_rank(game)
        if alliance.AllianceData.TowerData is None:
            alliance.AllianceData.TowerData = AllianceTowerData()
        setattr(alliance.AllianceData.TowerData, list_name, user_ids)
    return permit


alliance_action("SetMembersPermittedToReturnTowerTroops", list)(
    permit_returning("MembersPermittedToReturnTowerTroops"))
alliance_action("SetMembersPermittedToReturnTowerTroopsFromSlots", list)(
    permit_returning("MemberPermittedToReturnTroopsFromSlots"))
