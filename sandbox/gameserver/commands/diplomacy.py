"""The relations of the player's alliance to other alliances. The others accept every proposal after a while."""

from __future__ import annotations

from typing import Any, Iterator

from ..alliance.alliances import ANSWER_MS, own_alliance, require_alliance_note
from ..errors import LOW_MEMBER_RANK, RELATION_NOT_FOUND, Refusal
from ..game import Game
from ..mail.chat_rooms import News, announce
from ..records.alliance import (
    AddAllianceKnownProposalInput, Alliance, AllianceDiplomacyData, DiplomaticStatus, InitiateAllianceRelationshipInput,
    KnownAlliance, KnownAllianceData, KnownAllianceProposal, KnownAllianceStateActive, KnownAllianceStateInitiating,
    KnownAllianceStateTerminating)
from ..records.answers import (
    AllianceEvent, AlliancesPublicEventInfo, GetAllianceEventsOutput, GetAllianceProposalsOutput)
from ..records.enums import AllianceMemberRankId
from ..timed_events import TimedEvent, event_source
from ..times import DAY_MS
from .alliance import alliance_action, member_of
from .registry import query

WAR = 1


def require_diplomat(game: Game, alliance: Alliance) -> KnownAllianceData:
    member = member_of(alliance, game.user.Id)
    is_below_deputy = member.RankId > AllianceMemberRankId.Deputy  # A higher number is a lower rank.
    if is_below_deputy and not member.CanMakeDiplomaticDecision:
        raise Refusal(LOW_MEMBER_RANK, "The player can't make diplomatic decisions")
    return alliance.AllianceData.KnownAllianceData


def relation_to(relations: KnownAllianceData, alliance_id: int) -> KnownAlliance:
    relation = relations.KnownAlliances.find(AllianceId=alliance_id)
    if relation is None:
        raise Refusal(RELATION_NOT_FOUND, "Cannot find alliance relation")
    return relation


@alliance_action("Alliance.InitiateRelationship", InitiateAllianceRelationshipInput)
def initiate_relationship(game: Game, alliance: Alliance, sent: InitiateAllianceRelationshipInput) -> None:
    """Proposes a relationship, such as peace, to another alliance. A new proposal replaces the former one."""
    relations = require_diplomat(game, alliance)
    require_alliance_note(game, sent.AllianceId)
    relation = relations.KnownAlliances.find(AllianceId=sent.AllianceId)
    if relation is None:
        relation = KnownAlliance(AllianceId=sent.AllianceId)
        relations.KnownAlliances.append(relation)
    relation.InitiatingState = KnownAllianceStateInitiating(
        Type=sent.Type, InitiatedDate=game.now, Cancelling=False)


@alliance_action("Alliance.AcceptRelationship", int)
def accept_relationship(game: Game, alliance: Alliance, alliance_id: int) -> None:
    """Accepts the relationship that another alliance has proposed. It replaces the present relationship with this
    alliance."""
    relations = require_diplomat(game, alliance)
    proposal = relations.KnownAllianceRequests.find(FromAllianceId=alliance_id)
    if proposal is None:
        raise Refusal(RELATION_NOT_FOUND, "Cannot find alliance relation")
    relations.KnownAllianceRequests.remove(proposal)
    active = KnownAllianceStateActive(Type=proposal.Type, ActivatedDate=game.now)
    relations.KnownAlliances = [*(each for each in relations.KnownAlliances if each.AllianceId != alliance_id),
                                KnownAlliance(AllianceId=alliance_id, ActiveState=active)]


@alliance_action("Alliance.CancelRelationship", int)
def cancel_relationship(game: Game, alliance: Alliance, alliance_id: int) -> None:
    """Declines the proposal of another alliance, and withdraws the player's own proposal to it. Despite the name of the
    command, an active relationship stays. "Alliance.TerminateRelationship" ends it."""
    relations = require_diplomat(game, alliance)
    relations.KnownAllianceRequests = [
        request for request in relations.KnownAllianceRequests if request.FromAllianceId != alliance_id]
    for relation in relations.KnownAlliances:
        if relation.AllianceId == alliance_id:
            relation.InitiatingState = None
    # An alliance with neither a relationship nor a proposal leaves the list.
    relations.KnownAlliances = [each for each in relations.KnownAlliances if each.ActiveState or each.InitiatingState]


@alliance_action("Alliance.TerminateRelationship", int)
def terminate_relationship(game: Game, alliance: Alliance, alliance_id: int) -> int:
    """Cancels a relationship with another alliance. The relationship ends a day later. Returns the time of its end."""
    relation = relation_to(require_diplomat(game, alliance), alliance_id)
    end = game.now + DAY_MS
    relation.TerminatingState = KnownAllianceStateTerminating(
        TerminationDate=end, TerminatorAllianceId=alliance.AllianceId, Confirmed=False, Cancelling=False)
    return end


@alliance_action("Alliance.CancelTerminateRelationship", int)
def keep_relationship(game: Game, alliance: Alliance, alliance_id: int) -> None:
    relation_to(require_diplomat(game, alliance), alliance_id).TerminatingState = None


@alliance_action("Alliance.SetDiplomaticStatus", DiplomaticStatus)
def set_diplomatic_status(game: Game, alliance: Alliance, sent: DiplomaticStatus) -> None:
    """Changes the status that members see for another alliance."""
    require_diplomat(game, alliance)
    diplomacy = alliance.AllianceData.DiplomacyData or AllianceDiplomacyData()
    kept = [each for each in diplomacy.DiplomaticStatuses if each.AllianceId != sent.AllianceId]
    alliance.AllianceData.DiplomacyData = AllianceDiplomacyData(
        DiplomaticStatuses=kept + ([sent] if sent.TypeId else []))


@alliance_action("Alliance.AddKnownAllianceProposal", AddAllianceKnownProposalInput)
def propose_relationship(game: Game, alliance: Alliance, sent: AddAllianceKnownProposalInput) -> KnownAllianceProposal:
    relations = require_diplomat(game, alliance)
    relations.Proposal = KnownAllianceProposal(Type=sent.Type, Date=game.now)
    return relations.Proposal


@alliance_action("Alliance.DeleteKnownAllianceProposal")
def withdraw_proposal(game: Game, alliance: Alliance) -> None:
    require_diplomat(game, alliance).Proposal = None


@query("Alliance.GetProposalSearchItems", dict)
def find_proposals(game: Game, sent: dict[str, Any]) -> GetAllianceProposalsOutput:
    """Returns an empty list, because the other alliances propose nothing."""
    return GetAllianceProposalsOutput(Items=[])


@query("GetAllianceEvents", dict)
def get_events(game: Game, sent: dict[str, Any]) -> GetAllianceEventsOutput:
    """Returns the relationships between alliances that everybody can see. Only the player's alliance has any on this
    server."""
    own_alliance_id = game.data.AllianceData.AllianceId
    relations = own_alliance(game).AllianceData.KnownAllianceData.KnownAlliances if own_alliance_id is not None else []
    return GetAllianceEventsOutput(Events=[
        AllianceEvent(
            FirstAllianceId=own_alliance_id, SecondAllianceId=relation.AllianceId,
            PublicEventInfo=AlliancesPublicEventInfo(
                RelationsType=relation.ActiveState.Type, StartDate=relation.ActiveState.ActivatedDate))
        for relation in relations if relation.ActiveState])


@event_source
def diplomacy_answers(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which other alliances accept the proposals of the player's alliance, and at which cancelled
    relationships end. Other alliances accept each proposal a minute later."""
    own_alliance_id = game.data.AllianceData.AllianceId
    if own_alliance_id is None or game.alliance.AllianceId != own_alliance_id:
        return
    relations = game.alliance.AllianceData.KnownAllianceData or KnownAllianceData()
    for relation in relations.KnownAlliances:
        if relation.InitiatingState:
            yield (relation.InitiatingState.InitiatedDate + ANSWER_MS,
                   lambda game, now, relation=relation: accept_own_proposal(game, relation, now))
        if relation.TerminatingState:
            yield (relation.TerminatingState.TerminationDate,
                   lambda game, now, relation=relation: end_relation(game, relation))


def accept_own_proposal(game: Game, relation: KnownAlliance, now: int) -> None:
    relation.ActiveState = KnownAllianceStateActive(Type=relation.InitiatingState.Type, ActivatedDate=now)
    relation.InitiatingState = None
    alliance = own_alliance(game)
    alliance.AllianceData.Revision += 1
    if relation.ActiveState.Type == WAR:
        tell_of_war(game, News.WarBegun, relation)


def tell_of_war(game: Game, event: News, relation: KnownAlliance) -> None:
    sender, other = game.alliance, require_alliance_note(game, relation.AllianceId)
    announce(game, event, AllianceA=sender.AllianceId, AllianceB=relation.AllianceId, AllianceNameA=sender.Name,
             AllianceNameB=other and other.Name)


def end_relation(game: Game, relation: KnownAlliance) -> None:
    alliance = own_alliance(game)
    alliance.AllianceData.KnownAllianceData.KnownAlliances.remove(relation)
    alliance.AllianceData.Revision += 1
    if relation.ActiveState and relation.ActiveState.Type == WAR:
        tell_of_war(game, News.WarEnded, relation)
