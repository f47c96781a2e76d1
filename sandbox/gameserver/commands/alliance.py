"""The player's alliance. Its requests have an envelope of their own, with its revision."""

from __future__ import annotations

from typing import Any, Callable

from ..alliances import (
    Permission, alliance_of, members_changed, note_of, note_visits, own_alliance, require_permission, require_rank,
    update_rooms)
from ..armies import Counts, attack_power, counts_of, defence_power
from ..configuration import amounts
from ..economy import charge
from ..errors import LOW_MEMBER_RANK, Refusal
from ..game import Game
from ..mailbox import add_message
from ..missions import go_on
from ..others import garrison
from ..records.alliance import (
    Alliance, AllianceAntigenRightsInput, AllianceDiplomacyRightsInput, AllianceMember, AllianceMemberStateInput,
    AllianceMessageData, AllianceMessageInput, AllianceRenameInput, AllianceRequestDto, AllianceResponseDto,
    AllianceSetPermissionsByUserIdInput, AllianceStatsRanksInput, ChangeRankInput, FindAppropriateAlliancesInput,
    SaveAlliancePermissionsInput, UpdateAllianceSettingsInput)
from ..records.enums import AllianceMemberRankId, MessageTypeId, TroopsKindId
from ..records.player import Message, MessageBody
from ..times import DAY_MS
from .joint_attacks import attacks_of_alliance
from .registry import COMMANDS, Command, action, plain, query


class AllianceCommand(Command):
    """Sends the alliance whole when the client doesn't hold its latest revision. One that did knows by itself what
    comes of its own request, and is told the next time."""

    def run(self, game: Game, sent: Any) -> Any:
        AllianceRequestDto.check(sent)
        envelope = AllianceRequestDto(sent)
        alliance = own_alliance(game, envelope.AllianceId)
        look_in(game, alliance)
        current = envelope.KnownAllianceRevision == alliance.AllianceData.Revision
        result = self._handle(game, alliance, *self._input(envelope.Value))
        answer = AllianceResponseDto(Value=plain(result))
        if not current:
            answer.Name, answer.AllianceGameData = alliance.Name, alliance.AllianceData
            answer.KnownAllianceData = alliance.AllianceData.KnownAllianceData
        return answer.data


class AllianceAction(AllianceCommand):
    """Changes the alliance, and with it sometimes the player's own record."""

    def run(self, game: Game, sent: Any) -> Any:
        answer = super().run(game, sent)
        alliance = Alliance(game.state["alliance"])
        alliance.AllianceData.Revision += 1
        if game.data.AllianceData.AllianceId is not None:
            own = game.data.AllianceData.data.copy()
            update_rooms(game)
            if game.data.AllianceData.data != own:
                game.raise_revision()
        game.changed()
        return answer


def alliance_query(method: str, expected: type | None = None) -> Callable:
    return _register(AllianceCommand, method, expected)


def alliance_action(method: str, expected: type | None = None) -> Callable:
    return _register(AllianceAction, method, expected)


def _register(kind: type[Command], method: str, expected: type | None) -> Callable:
    def add(handle: Callable) -> Callable:
        COMMANDS[method] = kind(handle, expected)
        return handle
    return add


def look_in(game: Game, alliance: Alliance) -> None:
    """The player is seen there, and sees what the others have done."""
    now = member_of(alliance, game.user.Id).LastVisitDate = game.data.NormalizationTime
    note_visits(game, now)
    go_on(game)


def member_of(alliance: Alliance, user_id: int | None) -> AllianceMember:
    member = alliance.AllianceData.MembershipData.Members.find(UserId=user_id)
    if member is None:
        raise Refusal(LOW_MEMBER_RANK, "There is no such member")
    return member


def strengths(game: Game, counts: Counts) -> dict[str, dict[str, dict[str, float]]]:
    """How many attack, defend and scout, and how strong they are, by their groups."""
    stats: dict[str, dict[str, dict[str, float]]] = {"a": {}, "d": {}, "i": {}}
    columns = {TroopsKindId.Attacking: "a", TroopsKindId.Defensive: "d", TroopsKindId.Recon: "i"}
    for kind, number in counts.items():
        info = game.configuration.types[kind].TroopsInfo
        power = defence_power if info.KindId == TroopsKindId.Defensive else attack_power
        group = stats[columns.get(info.KindId, "a")].setdefault(str(int(info.GroupId)), {"c": 0, "p": 0.0})
        group["c"] += number
        group["p"] += power(game, {kind: number})
    return stats


@query("GetAlliance", int)
def get_alliance(game: Game, alliance_id: int) -> dict[str, Any]:
    alliance = own_alliance(game, alliance_id)
    look_in(game, alliance)
    members = {member.UserId for member in alliance.AllianceData.MembershipData.Members}
    notes = [note for note in game.state["userNotes"] if note["i"] in members]
    armies = {note["i"]: garrison(note) for note in notes} | {game.user.Id: counts_of(game.data.TroopsData.Troops)}
    return {**alliance.data, "cd": attacks_of_alliance(game), "u": notes,
            "m": {str(member): strengths(game, armies[member]) for member in members & armies.keys()}}


@query("VisitAlliance", int)
def visit_alliance(game: Game, alliance_id: int) -> Alliance:
    return alliance_of(game, alliance_id)


@query("VisitAllianceMembers", int)
def visit_members(game: Game, alliance_id: int) -> list[dict[str, Any]]:
    """Where they live."""
    places = {note["i"]: note.get("m") for note in game.state["userNotes"]}
    return [{"i": member.UserId, "m": places[member.UserId]}
            for member in alliance_of(game, alliance_id).AllianceData.MembershipData.Members if member.UserId in places]


@query("Alliance.FindAppropriateAlliances", FindAppropriateAlliancesInput)
def find_appropriate_alliances(game: Game, sent: FindAppropriateAlliancesInput) -> dict[str, list]:
    notes = [note for note in game.state["allianceNotes"] if note["i"] != game.data.AllianceData.AllianceId]
    found = notes[sent.FromPosition:sent.FromPosition + sent.Count]
    items = []
    for place, note in enumerate(found, sent.FromPosition + 1):
        academy = note.get("y") or {}
        items.append({"i": note["i"], "s": note.get("g", 0), "f": note["l"] - note["m"], "n": 1,
                      "e": academy.get("e", 0), "v": academy.get("u", 0), "l": academy.get("l"),
                      "a": note.get("n", 0), "r": place, "g": note.get("r")})
    return {"a": [{key: value for key, value in item.items() if value is not None} for item in items], "n": found}


@alliance_query("Alliance.Refresh")
def refresh(game: Game, alliance: Alliance) -> None:
    """The envelope brings what has changed."""


@alliance_query("Alliance.SendMessage", AllianceMessageInput)
def send_message(game: Game, alliance: Alliance, sent: AllianceMessageInput) -> dict[str, int]:
    """Only the leader and the deputies may write to everybody; each has a daily limit. Who writes gets the letter,
    too."""
    rules = game.configuration.data.AllianceData
    counters = alliance.AllianceData.MessageData or AllianceMessageData(
        LeaderDailyMessagesSent=0, DeputiesDailyMessagesSent=0)
    rank = game.data.AllianceData.RankId
    if rank == AllianceMemberRankId.Leader:
        member, limit = "LeaderDailyMessagesSent", rules.LeaderMessagesDailyLimit
    elif rank == AllianceMemberRankId.Deputy:
        member, limit = "DeputiesDailyMessagesSent", rules.DeputyMessagesDailyLimit
    else:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    today = game.clock.now() // DAY_MS
    if (counters.MessageSentDate or 0) // DAY_MS != today:
        counters.LeaderDailyMessagesSent = counters.DeputiesDailyMessagesSent = 0
    if getattr(counters, member) >= limit:
        raise Refusal(LOW_MEMBER_RANK, "No more messages today")
    setattr(counters, member, getattr(counters, member) + 1)
    counters.MessageSentDate = game.clock.now()
    alliance.AllianceData.MessageData = counters
    add_message(game, Message(Body=MessageBody(
        TypeId=MessageTypeId.AllianceGlobalMessage, Time=game.data.NormalizationTime, UserIdFrom=game.user.Id,
        UserIdTo=game.user.Id, Text=sent.Text)))
    game.raise_revision()
    return {"l": counters.LeaderDailyMessagesSent, "d": counters.DeputiesDailyMessagesSent}


@action("Alliance.Rename", AllianceRenameInput)
def rename(game: Game, sent: AllianceRenameInput) -> None:
    alliance = own_alliance(game, sent.AllianceId)
    require_rank(game, AllianceMemberRankId.Leader)
    charge(game, amounts(game.configuration.data.AllianceData.RenamingPrice))
    note = note_of(game, alliance.AllianceId)
    if sent.NewName is not None:
        alliance.Name = note.Name = sent.NewName
    if sent.NewShortName is not None:
        alliance.AllianceData.AppearanceData.ShortName = note.ShortName = sent.NewShortName
    alliance.AllianceData.LastRenameTime = game.clock.now()
    alliance.AllianceData.Revision += 1


@alliance_action("Alliance.UpdateSettings", UpdateAllianceSettingsInput)
def update_settings(game: Game, alliance: Alliance, sent: UpdateAllianceSettingsInput) -> None:
    """What isn't sent stays."""
    require_permission(game, alliance, Permission.Board)
    data, note = alliance.AllianceData, note_of(game, alliance.AllianceId)
    for name in ("Description", "ExtendedDescription"):
        if getattr(sent, name) is not None:
            setattr(data.AppearanceData, name, getattr(sent, name))
    for name in ("RequiredMemberLevel", "Language"):
        if getattr(sent, name) is not None:
            setattr(data.MembershipData, name, getattr(sent, name))
            setattr(note, name, getattr(sent, name))
    if sent.AcademyData is not None:
        data.AcademyData = note.AcademyData = sent.AcademyData
    data.MembershipData.NewMembersEnabled = sent.NewMembersEnabled


@alliance_action("Alliance.SavePermissions", SaveAlliancePermissionsInput)
def save_permissions(game: Game, alliance: Alliance, sent: SaveAlliancePermissionsInput) -> None:
    require_permission(game, alliance, Permission.SetPermissions)
    alliance.AllianceData.PermissionData = (alliance.AllianceData.PermissionData or {}) | {"p": sent.data["p"]}


@alliance_action("Alliance.SetPermissionsByUserId", AllianceSetPermissionsByUserIdInput)
def set_permissions_of_members(game: Game, alliance: Alliance, sent: AllianceSetPermissionsByUserIdInput) -> None:
    require_permission(game, alliance, Permission.SetPermissions)
    alliance.AllianceData.PermissionData = (alliance.AllianceData.PermissionData or {}) | {"l": sent.data["u"]}


@alliance_action("Alliance.ChangeRank", ChangeRankInput)
def change_rank(game: Game, alliance: Alliance, sent: ChangeRankInput) -> None:
    """Only those below the player, and to ranks below his; but a leader can give his own away."""
    own, member = game.data.AllianceData, member_of(alliance, sent.UserId)
    hands_over = own.RankId == sent.RankId == AllianceMemberRankId.Leader
    if not hands_over and (own.RankId > AllianceMemberRankId.Deputy or min(member.RankId, sent.RankId) <= own.RankId):
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    if hands_over:
        own.RankId = member_of(alliance, game.user.Id).RankId = AllianceMemberRankId.Deputy
        note_of(game, alliance.AllianceId).OwnerUserId = member.UserId
    member.RankId = sent.RankId
    if sent.RankId <= AllianceMemberRankId.Deputy:
        member.CanUseAntigen = True
    for note in game.state["userNotes"]:
        if note["i"] == sent.UserId:
            note["y"] = int(sent.RankId)


@alliance_action("Alliance.RemoveFromAlliance", int)
def remove_member(game: Game, alliance: Alliance, user_id: int) -> None:
    require_permission(game, alliance, Permission.RemoveMembers)
    member = member_of(alliance, user_id)
    if member.RankId <= game.data.AllianceData.RankId:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    alliance.AllianceData.MembershipData.Members.remove(member)
    for note in game.state["userNotes"]:
        if note["i"] == user_id:
            note.pop("x", None)
            note.pop("y", None)
    members_changed(game, alliance)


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
def change_state(game: Game, alliance: Alliance, sent: AllianceMemberStateInput) -> None:
    """What a member says of himself: that he is away, for example."""
    member_of(alliance, sent.UserId).State = {
        "d": game.clock.now(), "s": sent.StateId, **({"c": sent.StateComment} if sent.StateComment else {})}


def permit_returning(name: str) -> Callable:
    def permit(game: Game, alliance: Alliance, user_ids: list[int]) -> None:
        """Of other members' troops from towers."""
        require_rank(game)
        alliance.AllianceData.TowerData = (alliance.AllianceData.TowerData or {}) | {name: user_ids}
    return permit


alliance_action("SetMembersPermittedToReturnTowerTroops", list)(permit_returning("p"))
alliance_action("SetMembersPermittedToReturnTowerTroopsFromSlots", list)(permit_returning("ts"))
