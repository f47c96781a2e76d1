"""The commands with which players join and leave alliances."""

from __future__ import annotations

from typing import Iterator

from ..alliance.alliances import (
    add_member, alliance_of, end_membership, has_room, join, make_alliance_records, make_city, own_alliance,
    require_alliance_note, require_free_names, require_rank, require_room, switch_alliance, takes_beginners,
    update_rooms)
from ..alliance.joint_attacks import leave_attacks
from ..army.armies import unit_staying_at
from ..army.journeys import end_reinforcements, start_return
from ..configuration import amounts
from ..errors import (
    ALLIANCE_NOT_FOUND, ALREADY_IN_ALLIANCE, ALREADY_INVITED, ALREADY_REQUESTED, EXTENSION_IS_BOUGHT,
    INSUFFICIENT_LEVEL, INVITATION_NOT_FOUND, NEW_MEMBERS_DISABLED, NO_MOBILIZERS, NOT_UNDER_DELETION,
    REQUEST_NOT_FOUND, Refusal)
from ..game import Game
from ..market.prices import in_gold
from ..notes import held_towers, target_id
from ..records.alliance import (
    AddAllianceMobilizerInput, AddAllianceRequestInput, Alliance, AllianceAppearanceData, AllianceExtendInput,
    AllianceGameData, AllianceInvitation, AllianceJoinAcademyInput, AllianceMember, AllianceMembershipData,
    CreateAllianceInput, RespondJoinAcademyInput)
from ..records.answers import (
    AddAllianceRequestOutput, AllianceInviteUserOutput, AllianceJoinRandomAcademyOutput, CreateAllianceOutput,
    LeaveAllianceOutput)
from ..records.enums import AllianceMemberRankId
from ..records.player import UserAllianceRequest
from ..records.social import AllianceNote
from ..sector.economy import charge_player
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS
from .alliance import alliance_action
from .registry import action, query, refreshing_action


@query("Alliance.AddRequest", AddAllianceRequestInput)
def request_membership(game: Game, sent: AddAllianceRequestInput) -> AddAllianceRequestOutput:
    """Asks an alliance to take the player. Refuses if the alliance is full or accepts no new members. The player
    becomes a member at once if the alliance has sent an invitation and the player is in no alliance. Otherwise the
    player needs the required level, and alliance_answers() lets the alliance answer a minute later."""
    own_data = game.data.AllianceData
    alliance = alliance_of(game, sent.AllianceId)
    membership = alliance.AllianceData.MembershipData
    if own_data.AllianceId == sent.AllianceId:
        raise Refusal(ALREADY_IN_ALLIANCE, "User is already in alliance")
    if not membership.NewMembersEnabled or not has_room(alliance):
        raise Refusal(NEW_MEMBERS_DISABLED, "New members are disabled")
    if own_data.Requests.find(AllianceId=sent.AllianceId):
        raise Refusal(ALREADY_REQUESTED, "User already requested")
    if own_data.AllianceId is None and own_data.Invitations.find(AllianceId=sent.AllianceId):
        member = join(game, sent.AllianceId, AllianceMemberRankId.Recruit)
        game.refresh_client()
        return AddAllianceRequestOutput(AllianceMember=member)
    if game.data.Account.Level < (require_alliance_note(game, sent.AllianceId).RequiredMemberLevel or 0):
        raise Refusal(INSUFFICIENT_LEVEL, "Insufficient user level")
    request = UserAllianceRequest(AllianceId=sent.AllianceId, Date=game.now)
    own_data.Requests.append(request)
    game.save_deed()
    return AddAllianceRequestOutput(AllianceRequest=request)


@action("Alliance.CancelRequest", int)
def withdraw_request(game: Game, alliance_id: int) -> None:
    membership = game.data.AllianceData
    membership.Requests = [request for request in membership.Requests if request.AllianceId != alliance_id]


def take_invitation(game: Game, alliance_id: int) -> None:
    membership = game.data.AllianceData
    kept = [invitation for invitation in membership.Invitations if invitation.AllianceId != alliance_id]
    if len(kept) == len(membership.Invitations):
        raise Refusal(INVITATION_NOT_FOUND, "Alliance invitation not found.")
    membership.Invitations = kept


@refreshing_action("Alliance.AcceptInvitation", int)
def accept_invitation(game: Game, alliance_id: int) -> None:
    if game.data.AllianceData.AllianceId is not None:
        raise Refusal(ALREADY_IN_ALLIANCE, "User already in alliance")
    require_room(alliance_of(game, alliance_id))
    take_invitation(game, alliance_id)
    join(game, alliance_id, AllianceMemberRankId.Recruit)


@action("Alliance.DeclineInvitation", int)
def decline_invitation(game: Game, alliance_id: int) -> None:
    take_invitation(game, alliance_id)


@query("Alliance.JoinAcademy", AllianceJoinAcademyInput)
def join_academy(game: Game, sent: AllianceJoinAcademyInput) -> None:
    """Makes the player a trainee of an alliance that takes beginners."""
    if not takes_beginners(require_alliance_note(game, sent.AllianceId)):
        raise Refusal(NEW_MEMBERS_DISABLED, "Academy disabled")
    join(game, sent.AllianceId, AllianceMemberRankId.Trainee)
    game.data.CommonData.JoinAcademyCompleted = True
    game.refresh_client()
    game.save_deed()


@refreshing_action("Alliance.JoinRandomAcademy")
def join_random_academy(game: Game) -> AllianceJoinRandomAcademyOutput:
    """Makes the player a trainee of the first alliance that takes beginners. The alliance that the player left last is
    chosen only if no other alliance takes beginners."""
    alliance_ids = sorted((alliance.Id for alliance in game.alliances if takes_beginners(alliance)),
                          key=lambda alliance_id: alliance_id == game.data.AllianceData.LastAllianceId)
    if not alliance_ids:
        raise Refusal(ALLIANCE_NOT_FOUND, "Appropriate alliance is not found")
    join(game, alliance_ids[0], AllianceMemberRankId.Trainee)
    game.data.CommonData.JoinAcademyCompleted = True
    return AllianceJoinRandomAcademyOutput(AllianceId=alliance_ids[0])


@query("Alliance.RespondJoinAcademy", RespondJoinAcademyInput)
def respond_join_academy(game: Game, sent: RespondJoinAcademyInput) -> None:
    """Records that the player doesn't want to join an academy now, so the client doesn't ask again for a while."""
    game.data.CommonData.LastJoinAcademyAskTime = game.clock.now()
    game.save_deed()


@query("LeaveAlliance", int)
def leave_alliance(game: Game, alliance_id: int) -> LeaveAllianceOutput:
    """Removes the player from the alliance. If the player leads the alliance, the player stays, and the alliance is
    dissolved a day later. Until then, the player can cancel the deletion."""
    alliance = own_alliance(game, alliance_id).AllianceData
    game.save_deed()
    if game.data.AllianceData.RankId == AllianceMemberRankId.Leader:
        alliance.DeletionInProgress, alliance.DeletionTime = True, game.clock.now() + DAY_MS
        return LeaveAllianceOutput(DeletionTime=alliance.DeletionTime)
    recall_alliance_troops(game, alliance_id, game.now)
    end_membership(game)
    return LeaveAllianceOutput()


def recall_alliance_troops(game: Game, alliance_id: int, time: int) -> None:
    """Ends the military help between the player and an alliance. The player's troops return from members, towers, the
    city and joint attacks, and the members' troops leave the player's base."""
    leave_attacks(game)
    for member in game.players:
        if member.Id != game.user.Id and member.AllianceId == alliance_id:
            end_reinforcements(game, member.Id, time)
    for location in game.locations:
        # Troops at mines stay there, because a mine belongs to a player and not to the alliance.
        if not location.MineInfo and location.OccupantAllianceId == alliance_id:
            while stationed := unit_staying_at(game, target_id(location.Id)):
                start_return(game, stationed, time)


@background_event_source
def alliance_dissolution(game: Game) -> Iterator[TimedEvent]:
    alliance = game.alliance
    if alliance.AllianceData.DeletionInProgress and game.data.AllianceData.AllianceId == alliance.AllianceId:
        yield alliance.AllianceData.DeletionTime, lambda game, now: dissolve(game, alliance.AllianceId, now)


def dissolve(game: Game, alliance_id: int, time: int) -> None:
    """Dissolves the player's alliance. All members leave it, its towers become free, and its city disappears."""
    recall_alliance_troops(game, alliance_id, time)
    end_membership(game)
    for player in game.players:
        if player.AllianceId == alliance_id:
            player.AllianceId = player.AllianceRankId = None
            player.Revision += 1
    for tower in held_towers(game, alliance_id):
        tower.OccupantAllianceId = None
        tower.Revision += 1
    game.state.LocationNotes = [location.data for location in game.locations
                                if not location.CityInfo or location.OccupantAllianceId != alliance_id]
    # `game.alliance` is still the dissolved alliance until the player joins another one. Other functions expect that it
    # has records of its city. So the records of the lost city are replaced by empty ones.
    game.alliance.AllianceData.AllianceCityData = None
    make_alliance_records(game.alliance)
    game.state.City = make_city(game, game.alliance)
    game.state.AllianceNotes = [alliance.data for alliance in game.alliances if alliance.Id != alliance_id]


@query("CancelDeleteAlliance", int)
def cancel_deletion(game: Game, alliance_id: int) -> None:
    """Keeps an alliance that its leader has decided to delete."""
    alliance = own_alliance(game, alliance_id).AllianceData
    require_rank(game, AllianceMemberRankId.Leader)
    if not alliance.DeletionInProgress:
        raise Refusal(NOT_UNDER_DELETION, "Alliance is not under deletion")
    alliance.DeletionInProgress = False
    alliance.DeletionTime = None
    alliance.Revision += 1
    game.save_deed()


@action("CreateAlliance", CreateAllianceInput)
def create_alliance(game: Game, sent: CreateAllianceInput) -> CreateAllianceOutput:
    """Creates an alliance for gold. The player becomes its leader and only member."""
    own_data, rules = game.data.AllianceData, game.configuration.data.AllianceData
    if own_data.AllianceId is not None:
        raise Refusal(ALREADY_IN_ALLIANCE, "The player is in an alliance")
    require_free_names(game, sent.Name, sent.ShortName)
    charge_player(game, in_gold(rules.AllianceCreationGoldMoneyPrice))
    now = game.clock.now()
    # The id must be new. Dissolved alliances aren't in `game.alliances`. But `game.alliance` is the player's last
    # alliance, and `OtherAlliances` has the earlier ones.
    own_data.AllianceId = 1 + max(game.alliance.AllianceId, *(alliance.Id for alliance in game.alliances),
                                  *map(int, game.state.OtherAlliances))
    own_data.RankId = AllianceMemberRankId.Leader
    own_data.JoinDate = now
    public_data = AllianceNote(
        Id=own_data.AllianceId, SegmentId=0, Revision=1, OwnerUserId=game.user.Id, Name=sent.Name,
        ShortName=sent.ShortName, Logo=sent.Flag, MembersCount=1, MembersLimit=rules.DefaultAllianceSize)
    game.state.AllianceNotes.append(public_data.data)
    founder = AllianceMember(UserId=game.user.Id, RankId=own_data.RankId, JoinDate=now, LastVisitDate=now)
    switch_alliance(game, Alliance(
        AllianceId=public_data.Id, Name=sent.Name, AllianceData=AllianceGameData(
            Revision=1, CreationTime=now,
            AppearanceData=AllianceAppearanceData(ShortName=sent.ShortName, Logo=sent.Flag),
            MembershipData=AllianceMembershipData(
                Members=[founder], MembersLimit=public_data.MembersLimit, NewMembersEnabled=True))))
    update_rooms(game)
    return CreateAllianceOutput(AllianceId=public_data.Id, AllianceNote=public_data)


@alliance_action("Alliance.InviteUser", int)
def invite_user(game: Game, alliance: Alliance, user_id: int) -> AllianceInviteUserOutput:
    """Invites another player. A player who has already asked to join becomes a member at once."""
    require_rank(game)
    membership = alliance.AllianceData.MembershipData
    if membership.RequestsReceived.find(UserId=user_id):
        return AllianceInviteUserOutput(Member=accept_request(game, alliance, user_id))
    if membership.Members.find(UserId=user_id) or membership.InvitationsSent.find(UserId=user_id):
        raise Refusal(ALREADY_INVITED, "User already invited")
    invitation = AllianceInvitation(UserId=user_id, InviterUserId=game.user.Id, Date=game.now)
    membership.InvitationsSent.append(invitation)
    return AllianceInviteUserOutput(Invitation=invitation)


@alliance_action("Alliance.CancelInvitation", int)
def cancel_invitation(game: Game, alliance: Alliance, user_id: int) -> None:
    require_rank(game)
    membership = alliance.AllianceData.MembershipData
    membership.InvitationsSent = [each for each in membership.InvitationsSent if each.UserId != user_id]


def take_request(alliance: Alliance, user_id: int) -> None:
    membership = alliance.AllianceData.MembershipData
    kept = [request for request in membership.RequestsReceived if request.UserId != user_id]
    if len(kept) == len(membership.RequestsReceived):
        raise Refusal(REQUEST_NOT_FOUND, "Request not found")
    membership.RequestsReceived = kept


@alliance_action("Alliance.AcceptRequest", int)
def accept_request(game: Game, alliance: Alliance, user_id: int) -> AllianceMember:
    require_rank(game)
    require_room(alliance)
    take_request(alliance, user_id)
    return add_member(game, alliance, user_id)


@alliance_action("Alliance.DeclineRequest", int)
def decline_request(game: Game, alliance: Alliance, user_id: int) -> None:
    require_rank(game)
    take_request(alliance, user_id)
    game.state.Refused[str(user_id)] = game.now


@alliance_action("Alliance.DeclineAllRequests")
def decline_all_requests(game: Game, alliance: Alliance) -> None:
    require_rank(game)
    membership = alliance.AllianceData.MembershipData
    game.state.Refused.update({str(request.UserId): game.now for request in membership.RequestsReceived})
    membership.RequestsReceived = []


@action("Alliance.AddMobilizer", AddAllianceMobilizerInput)
def add_mobilizers(game: Game, sent: AddAllianceMobilizerInput) -> None:
    """Gives some of the player's mobilizers to the alliance. Mobilizers make an alliance larger: a fixed number of them
    makes room for one more member."""
    alliance = own_alliance(game, sent.AllianceId)
    own_data = game.data.AllianceData
    count = sent.MobilizersCount
    if not 1 <= count <= own_data.MobilizersCount:
        raise Refusal(NO_MOBILIZERS, "User has not enough mobilizers")
    own_data.MobilizersCount -= count
    rules = game.configuration.data.AllianceData
    membership = alliance.AllianceData.MembershipData
    public_data = require_alliance_note(game, alliance.AllianceId)
    public_data.MobilizersAddedCount += count
    extra_members = public_data.MobilizersAddedCount // max(rules.MobilizersNeededForUpgrade or 1, 1)
    # `extra_members` counts the places that all mobilizers together have brought. `MembersLimit` already contains
    # `MembersAddedByMobilizersCount` of them, so only the rest is added.
    membership.MembersLimit += extra_members - membership.MembersAddedByMobilizersCount
    membership.MobilizersCount = public_data.MobilizersAddedCount
    membership.MembersAddedByMobilizersCount = public_data.MembersAddedByMobilizersCount = extra_members
    public_data.MembersLimit = membership.MembersLimit
    alliance.AllianceData.Revision += 1


@action("Alliance.Extend", AllianceExtendInput)
def extend_alliance(game: Game, sent: AllianceExtendInput) -> None:
    """Buys an extension, which raises the number of members that the alliance can have. Refuses an extension that the
    alliance has already reached."""
    alliance = own_alliance(game, sent.AllianceId)
    extension = game.configuration.data.AllianceData.AllianceExtensions.find(Id=sent.ExtensionId)
    membership = alliance.AllianceData.MembershipData
    if extension is None or membership.MembersLimit >= extension.MembersLimit:
        raise Refusal(EXTENSION_IS_BOUGHT, "The alliance is as large already")
    charge_player(game, amounts(extension.Price))
    membership.MembersLimit = require_alliance_note(game, alliance.AllianceId).MembersLimit = extension.MembersLimit
    alliance.AllianceData.Revision += 1
