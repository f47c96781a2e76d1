"""How the player's alliance stands to others. They agree to everything, after a while."""

from __future__ import annotations

from typing import Any, Iterator

from ..alliances import ANSWER_MS, note_of, own_alliance
from ..errors import LOW_MEMBER_RANK, RELATION_NOT_FOUND, Refusal
from ..game import Game
from ..records.alliance import (
    AddAllianceKnownProposalInput, Alliance, DiplomaticStatus, InitiateAllianceRelationshipInput)
from ..records.enums import AllianceMemberRankId
from ..times import DAY_MS
from ..works import Work, source
from .alliance import alliance_action, member_of
from .registry import query


def relations(alliance: Alliance) -> dict[str, Any]:
    if not alliance.AllianceData.KnownAllianceData:
        alliance.AllianceData.KnownAllianceData = {"k": [], "r": []}
    return alliance.AllianceData.KnownAllianceData


def require_diplomat(game: Game, alliance: Alliance) -> dict[str, Any]:
    member = member_of(alliance, game.user.Id)
    if member.RankId > AllianceMemberRankId.Deputy and not member.CanMakeDiplomaticDecision:
        raise Refusal(LOW_MEMBER_RANK, "The player can't make diplomatic decisions")
    return relations(alliance)


def relation_to(known: dict[str, Any], alliance_id: int) -> dict[str, Any]:
    for relation in known["k"]:
        if relation["a"] == alliance_id:
            return relation
    raise Refusal(RELATION_NOT_FOUND, "Cannot find alliance relation")


@alliance_action("Alliance.InitiateRelationship", InitiateAllianceRelationshipInput)
def initiate(game: Game, alliance: Alliance, sent: InitiateAllianceRelationshipInput) -> None:
    known = require_diplomat(game, alliance)
    note_of(game, sent.AllianceId)
    relation = next((each for each in known["k"] if each["a"] == sent.AllianceId), None)
    if relation is None:
        relation = {"a": sent.AllianceId}
        known["k"].append(relation)
    relation["i"] = {"t": sent.Type, "d": game.data.NormalizationTime, "c": 0}


@alliance_action("Alliance.AcceptRelationship", int)
def accept(game: Game, alliance: Alliance, alliance_id: int) -> None:
    known = require_diplomat(game, alliance)
    request = next((each for each in known.get("r", []) if each["a"] == alliance_id), None)
    if request is None:
        raise Refusal(RELATION_NOT_FOUND, "Cannot find alliance relation")
    known["r"].remove(request)
    known["k"] = [each for each in known["k"] if each["a"] != alliance_id]
    known["k"].append({"a": alliance_id, "c": {"t": request["t"], "d": game.data.NormalizationTime}})


@alliance_action("Alliance.CancelRelationship", int)
def cancel(game: Game, alliance: Alliance, alliance_id: int) -> None:
    """What the other one asked for, or what this one did."""
    known = require_diplomat(game, alliance)
    known["r"] = [each for each in known.get("r", []) if each["a"] != alliance_id]
    for relation in known["k"]:
        if relation["a"] == alliance_id:
            relation.pop("i", None)
    known["k"] = [each for each in known["k"] if "c" in each or "i" in each]


@alliance_action("Alliance.TerminateRelationship", int)
def terminate(game: Game, alliance: Alliance, alliance_id: int) -> int:
    """Ends a day later."""
    relation = relation_to(require_diplomat(game, alliance), alliance_id)
    end = game.data.NormalizationTime + DAY_MS
    relation["d"] = {"d": end, "t": alliance.AllianceId, "c": 0, "b": 0}
    return end


@alliance_action("Alliance.CancelTerminateRelationship", int)
def keep(game: Game, alliance: Alliance, alliance_id: int) -> None:
    relation_to(require_diplomat(game, alliance), alliance_id).pop("d", None)


@alliance_action("Alliance.SetDiplomaticStatus", DiplomaticStatus)
def set_status(game: Game, alliance: Alliance, sent: DiplomaticStatus) -> None:
    """What members should think of another alliance."""
    require_diplomat(game, alliance)
    held = (alliance.AllianceData.DiplomacyData or {}).get("s", [])
    kept = [each for each in held if each["i"] != sent.AllianceId]
    alliance.AllianceData.DiplomacyData = {"s": kept + ([sent.data] if sent.TypeId else [])}


@alliance_action("Alliance.AddKnownAllianceProposal", AddAllianceKnownProposalInput)
def propose(game: Game, alliance: Alliance, sent: AddAllianceKnownProposalInput) -> dict[str, Any]:
    known = require_diplomat(game, alliance)
    known["p"] = {"t": sent.Type, "d": game.data.NormalizationTime}
    return known["p"]


@alliance_action("Alliance.DeleteKnownAllianceProposal")
def take_proposal_back(game: Game, alliance: Alliance) -> None:
    require_diplomat(game, alliance).pop("p", None)


@query("Alliance.GetProposalSearchItems", dict)
def find_proposals(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    """The other alliances have proposed nothing."""
    return {"i": [], "l": 0, "h": 0, "f": 0, "b": 0}


@query("GetAllianceEvents", dict)
def get_events(game: Game, sent: dict[str, Any]) -> dict[str, Any]:
    """The relations of the player's alliance, which are all there are."""
    own = game.data.AllianceData.AllianceId
    known = relations(own_alliance(game))["k"] if own is not None else []
    return {"e": [{"f": own, "s": relation["a"], "a": 0,
                   "e": {"t": relation["c"]["t"], "s": relation["c"]["d"], "o": 0, "d": 0, "r": 0}}
                  for relation in known if "c" in relation], "m": 0, "n": 0}


@source
def decisions(game: Game) -> Iterator[Work]:
    own = game.data.AllianceData.AllianceId
    if own is None or game.state["alliance"]["i"] != own:
        return
    known = own_alliance(game).AllianceData.KnownAllianceData or {"k": []}
    for relation in known["k"]:
        if "i" in relation:
            yield relation["i"]["d"] + ANSWER_MS, lambda game, now, relation=relation: agree(game, relation, now)
        if "d" in relation:
            yield relation["d"]["d"], lambda game, now, relation=relation: part(game, relation)


def agree(game: Game, relation: dict[str, Any], now: int) -> None:
    relation["c"] = {"t": relation.pop("i")["t"], "d": now}
    own_alliance(game).AllianceData.Revision += 1


def part(game: Game, relation: dict[str, Any]) -> None:
    alliance = own_alliance(game)
    alliance.AllianceData.KnownAllianceData["k"].remove(relation)
    alliance.AllianceData.Revision += 1
