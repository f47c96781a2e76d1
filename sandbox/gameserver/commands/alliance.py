"""The player's alliance. Its requests have an envelope of their own, with its revision."""

from __future__ import annotations

from typing import Any, Callable

from ..economy import GOLD, charge
from ..errors import ALREADY_IN_ALLIANCE, LOW_MEMBER_RANK, NOT_ALLIANCE_MEMBER, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..records.alliance import (
    Alliance, AllianceAppearanceData, AllianceGameData, AllianceMember, AllianceMembershipData,
    AllianceMessageData, AllianceMessageInput, AllianceRequestDto, AllianceResponseDto,
    ChangeRankInput, CreateAllianceInput, FindAppropriateAlliancesInput, RespondAllianceHelpInput,
    RespondJoinAcademyInput, SaveAlliancePermissionsInput)
from ..records.enums import AllianceMemberRankId
from ..records.social import AllianceNote
from ..times import DAY_MS
from .registry import COMMANDS, Command, action, plain, query


class AllianceCommand(Command):
    """Sends the alliance whole when the client doesn't hold its latest revision."""

    def run(self, game: Game, sent: Any) -> Any:
        AllianceRequestDto.check(sent)
        envelope = AllianceRequestDto(sent)
        alliance = own_alliance(game, envelope.AllianceId)
        current = envelope.KnownAllianceRevision == alliance.AllianceData.Revision
        result = self._handle(game, alliance, *self._input(envelope.Value))
        answer = AllianceResponseDto(Value=plain(result))
        if not current:
            answer.Name, answer.AllianceGameData = alliance.Name, alliance.AllianceData
        return answer.data


def alliance_action(method: str, expected: type | None = None) -> Callable:
    def add(handle: Callable) -> Callable:
        COMMANDS[method] = AllianceCommand(handle, expected)
        return handle
    return add


def own_alliance(game: Game, alliance_id: int) -> Alliance:
    if alliance_id != game.data.AllianceData.AllianceId:
        raise Refusal(NOT_ALLIANCE_MEMBER, "The player is not in this alliance")
    return Alliance(game.state["alliance"])


@query("GetAlliance", int)
def get_alliance(game: Game, alliance_id: int) -> dict[str, Any]:
    alliance = own_alliance(game, alliance_id)
    members = {member.UserId for member in alliance.AllianceData.MembershipData.Members}
    return {**alliance.data, "u": [note for note in game.state["userNotes"]
                                   if note["i"] in members]}


@query("VisitAlliance", int)
def visit_alliance(game: Game, alliance_id: int) -> dict[str, Any]:
    """Of other alliances no more is kept than their notes."""
    if alliance_id == game.state["alliance"]["i"]:
        return game.state["alliance"]
    note = next((note for note in game.state["allianceNotes"] if note["i"] == alliance_id), None)
    if not note:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such alliance")
    return {"i": alliance_id, "n": note["a"], "d": AllianceGameData(Revision=1).data}


@query("Alliance.FindAppropriateAlliances", FindAppropriateAlliancesInput)
def find_appropriate_alliances(game: Game, sent: FindAppropriateAlliancesInput) -> dict[str, list]:
    notes = [note for note in game.state["allianceNotes"] if note["i"] != game.data.AllianceData.AllianceId]
    found = notes[sent.FromPosition:sent.FromPosition + sent.Count]
    return {"a": [{"i": note["i"], "v": note["l"] - note["m"]} for note in found], "n": found}


@query("Alliance.RespondJoinAcademy", RespondJoinAcademyInput)
def respond_join_academy(game: Game, sent: RespondJoinAcademyInput) -> None:
    """The player isn't asked again for a while."""
    game.data.CommonData.LastJoinAcademyAskTime = game.clock.now()


@query("LeaveAlliance", int)
def leave_alliance(game: Game, alliance_id: int) -> dict[str, int]:
    """An alliance that its leader leaves is dissolved later."""
    alliance = own_alliance(game, alliance_id)
    player = game.data.AllianceData
    if player.RankId == AllianceMemberRankId.Leader:
        alliance.AllianceData.DeletionInProgress = True
        return {"t": game.clock.now() + DAY_MS}
    player.AllianceId = player.RankId = player.JoinDate = None
    membership = alliance.AllianceData.MembershipData
    membership.Members = [member for member in membership.Members if member.UserId != game.user.Id]
    game.changed()
    return {}


@action("CreateAlliance", CreateAllianceInput)
def create_alliance(game: Game, sent: CreateAllianceInput) -> dict[str, Any]:
    """The alliance that the player was in before is forgotten."""
    player, rules = game.data.AllianceData, game.configuration.data.AllianceData
    if player.AllianceId is not None:
        raise Refusal(ALREADY_IN_ALLIANCE, "The player is in an alliance")
    price = [0.0] * 9
    price[GOLD] = rules.AllianceCreationGoldMoneyPrice
    charge(game, price)
    now, notes = game.clock.now(), game.state["allianceNotes"]
    player.AllianceId = 1 + max(note["i"] for note in notes)
    player.RankId, player.JoinDate = AllianceMemberRankId.Leader, now
    note = AllianceNote(
        Id=player.AllianceId, SegmentId=0, Revision=1, OwnerUserId=game.user.Id, Name=sent.Name,
        Logo=sent.Flag, MembersCount=1, MembersLimit=rules.DefaultAllianceSize)
    notes.append(note.data)
    founder = AllianceMember(UserId=game.user.Id, RankId=player.RankId, JoinDate=now)
    game.state["alliance"] = Alliance(
        AllianceId=note.Id, Name=sent.Name, AllianceData=AllianceGameData(
            Revision=1, CreationTime=now,
            AppearanceData=AllianceAppearanceData(ShortName=sent.ShortName, Logo=sent.Flag),
            MembershipData=AllianceMembershipData(
                Members=[founder], MembersLimit=note.MembersLimit))).data
    return {"i": note.Id, "n": note.data}


@alliance_action("Alliance.Refresh")
def refresh(game: Game, alliance: Alliance) -> None:
    """The envelope brings what has changed."""


@alliance_action("Alliance.SendMessage", AllianceMessageInput)
def send_message(game: Game, alliance: Alliance, sent: AllianceMessageInput) -> dict[str, int]:
    """Only the leader and the deputies may write to everybody; each has a daily limit."""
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
    if getattr(counters, member) >= limit:
        raise Refusal(LOW_MEMBER_RANK, "No more messages today")
    setattr(counters, member, getattr(counters, member) + 1)
    counters.MessageSentDate = game.clock.now()
    alliance.AllianceData.MessageData = counters
    game.changed()
    return {"l": counters.LeaderDailyMessagesSent, "d": counters.DeputiesDailyMessagesSent}


@action("AllianceHelp.Respond", RespondAllianceHelpInput)
def respond_to_request(game: Game, sent: RespondAllianceHelpInput) -> None:
    """The others aren't played here: nothing of theirs gets done sooner."""
    data = Alliance(game.state["alliance"]).AllianceData
    requests = (data.HelpData or {}).get("r", [])
    request = next((each for each in requests if each["i"] == sent.RequestId), None)
    if not request:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such request")
    request["e"] = [*request.get("e", []), game.user.Id]
    request["c"] = len(request["e"])
    data.Revision += 1


@alliance_action("Alliance.SavePermissions", SaveAlliancePermissionsInput)
def save_permissions(game: Game, alliance: Alliance, sent: SaveAlliancePermissionsInput) -> None:
    if game.data.AllianceData.RankId not in (AllianceMemberRankId.Leader, AllianceMemberRankId.Deputy):
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    alliance.AllianceData.PermissionData = {"p": sent.data["p"]}


@alliance_action("Alliance.ChangeRank", ChangeRankInput)
def change_rank(game: Game, alliance: Alliance, sent: ChangeRankInput) -> None:
    """Only those below the player, and to ranks below his."""
    own = game.data.AllianceData.RankId
    member = next((each for each in alliance.AllianceData.MembershipData.Members if each.UserId == sent.UserId), None)
    if not member or own > AllianceMemberRankId.Deputy or min(member.RankId, sent.RankId) <= own:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    member.RankId = sent.RankId
