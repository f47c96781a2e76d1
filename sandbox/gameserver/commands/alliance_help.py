"""What members ask one another for. The others answer in a minute, and make the player's work shorter."""

from __future__ import annotations

from typing import Any, Iterator

from ..alliances import ANSWER_MS, own_alliance
from ..errors import (
    HELP_NOT_COMPLETED, HELP_NOT_FOUND, HELP_RESPONSES_LIMIT, HELP_TYPE_NOT_FOUND, NOT_CONSTRUCTING, WRONG_HELP_DURATION,
    Refusal)
from ..game import Game
from ..records.alliance import (
    AddAllianceHelpRequestInput, Alliance, RemoveRequestAllianceHelpInput, RespondAllAllianceHelpInput,
    RespondAllianceHelpInput)
from ..records.enums import ObjectTypeId
from ..times import DAY_MS, HOUR_MS, SECOND_MS
from ..works import Work, source
from .alliance import alliance_action
from .registry import action, refreshing_action

BUILDINGS, RESOURCES, TECHNOLOGIES, POWDERING, UPGRADES, ABILITIES = 1, 3, 7, 8, 9, 11
ATTACKS = (4, 5, 6)
KINDS = {BUILDINGS: 0, TECHNOLOGIES: 1, POWDERING: 5, UPGRADES: 5, ABILITIES: 7}
APPROVED, COMPLETED = 5, 9
NOTHING = {name: 0 for name in ("g", "m", "u", "t", "c", "b", "i", "p", "fp")}


def requests_of(alliance: Alliance) -> list[dict[str, Any]]:
    if not alliance.AllianceData.HelpData:
        alliance.AllianceData.HelpData = {"n": 1, "r": []}
    return alliance.AllianceData.HelpData["r"]


def own_help(game: Game) -> dict[str, Any]:
    if not game.data.AllianceData.AllianceHelpData:
        game.data.AllianceData.AllianceHelpData = {"n": 0, "r": [], "c": 0}
    held = game.data.AllianceData.AllianceHelpData
    held.setdefault("r", [])
    return held


def find_work(game: Game, type_id: int, object_id: int | None) -> dict[str, Any]:
    """What is built, researched or made of the kind that the request is about."""
    data = game.data
    things: dict[int, Any] = {
        BUILDINGS: lambda: data.Sector.SectorScene.SceneObjects.find(Id=object_id),
        TECHNOLOGIES: lambda: data.TechnologyCenter.ReasearchedTechnologies.find(TypeId=object_id),
        ABILITIES: lambda: next((each for each in (data.DragonData or {}).get("a", []) if each["t"] == object_id), None)}
    thing = things.get(type_id, lambda: data.InventoryData.InventoryItemsById.get(object_id))()
    found = thing if isinstance(thing, dict) or thing is None else thing.data
    if found is None or "f" not in found["c"]:
        raise Refusal(NOT_CONSTRUCTING, "Object is not under construction")
    return found


@refreshing_action("AllianceHelp.AddRequest", AddAllianceHelpRequestInput)
def ask(game: Game, sent: AddAllianceHelpRequestInput) -> None:
    """Stands in the player's own record, and in that of the alliance for the others."""
    alliance, now = own_alliance(game), game.data.NormalizationTime
    kind = next((each for each in game.configuration.data.AllianceData.AllianceHelpRequestTypes
                 if each["t"] == sent.TypeId), None)
    if kind is None:
        raise Refusal(HELP_TYPE_NOT_FOUND, "Request type is not found")
    about: dict[str, Any] = {}
    own = own_help(game)
    if sent.TypeId in KINDS:
        thing = find_work(game, sent.TypeId, sent.UpgradableObjectId)
        until, level = thing["c"]["f"], thing["c"].get("l", 0)
        about["b"] = {"b": sent.UpgradableObjectId, "y": KINDS[sent.TypeId], "t": thing["t"], "l": level}
        if sent.TypeId == POWDERING:
            about["b"]["d"] = 1
        asked = {"i": sent.UpgradableObjectId, "k": KINDS[sent.TypeId]}
        own["b"] = [each for each in own.get("b", []) if (each["i"], each["k"]) != (asked["i"], asked["k"])]
        own["b"].append(asked | {"l": level} | ({"d": 1} if sent.TypeId == POWDERING else {}))
    else:
        hours = kind.get("d") or []
        if sent.DurationIndex is None or not 0 <= sent.DurationIndex < len(hours):
            raise Refusal(WRONG_HELP_DURATION, "Wrong duration index passed")
        until = now + int(hours[sent.DurationIndex] * HOUR_MS)
    if sent.TypeId == RESOURCES and sent.ResourcesRequested is not None:
        about["r"] = {"r": sent.ResourcesRequested.data, "u": NOTHING, "c": NOTHING}
    if sent.TypeId in ATTACKS:
        about["a"] = {"i": sent.AttackEntityId}
    shared = requests_of(alliance)
    request_id, personal_id = alliance.AllianceData.HelpData["n"], own.get("n", 0)
    both = {"i": request_id, "t": sent.TypeId, "m": int(sent.Important), "n": sent.Description or "", "d": now,
            "v": until, "e": [], "c": 0, **about}
    shared.append(both | {"u": game.user.Id})
    own["r"].append(both | {"l": alliance.AllianceId, "p": personal_id, "s": APPROVED, "e": []})
    alliance.AllianceData.HelpData["n"] = request_id + 1
    own["n"] = personal_id + 1
    alliance.AllianceData.Revision += 1


@action("AllianceHelp.CloseRequest", int)
def close(game: Game, request_id: int) -> None:
    own = own_help(game)
    request = next((each for each in own["r"] if each["i"] == request_id), None)
    if request is None:
        raise Refusal(HELP_NOT_FOUND, "Request specified doesn't exist")
    if request["s"] < COMPLETED:
        raise Refusal(HELP_NOT_COMPLETED, "Request is not completed yet")
    own["r"].remove(request)


@alliance_action("AllianceHelp.RemoveAllianceRequest", RemoveRequestAllianceHelpInput)
def remove(game: Game, alliance: Alliance, sent: RemoveRequestAllianceHelpInput) -> None:
    shared, own = requests_of(alliance), own_help(game)
    request = next((each for each in shared if each["i"] == sent.RequestId and each["u"] == game.user.Id), None)
    if request is None:
        raise Refusal(HELP_NOT_FOUND, "Request specified doesn't exist")
    shared.remove(request)
    own["r"] = [each for each in own["r"] if each["i"] != sent.RequestId]
    game.raise_revision()


def respond_to(game: Game, requests: list[dict[str, Any]]) -> None:
    own, today = own_help(game), game.data.NormalizationTime // DAY_MS * DAY_MS
    given = own.get("c", 0) if own.get("a") == today else 0
    if given + len(requests) > game.configuration.data.AllianceData.AllianceHelpMaxResponsesPerUserPerDayCount:
        raise Refusal(HELP_RESPONSES_LIMIT, "Responses limit per day reached")
    own["c"], own["a"] = given + len(requests), today
    for request in requests:
        request["e"] = [*request.get("e", []), game.user.Id]
        request["c"] = len(request["e"])
    own_alliance(game).AllianceData.Revision += 1


@action("AllianceHelp.Respond", RespondAllianceHelpInput)
def respond(game: Game, sent: RespondAllianceHelpInput) -> None:
    found = [each for each in requests_of(own_alliance(game)) if each["i"] == sent.RequestId]
    if not found or game.user.Id in (found[0]["u"], *found[0].get("e", [])):
        raise Refusal(HELP_NOT_FOUND, "There is no such request")
    respond_to(game, found)


@action("AllianceHelp.RespondAllRequests", RespondAllAllianceHelpInput)
def respond_to_all(game: Game, sent: RespondAllAllianceHelpInput) -> None:
    """As many as the day allows, the oldest first."""
    own, today = own_help(game), game.data.NormalizationTime // DAY_MS * DAY_MS
    left = (game.configuration.data.AllianceData.AllianceHelpMaxResponsesPerUserPerDayCount
            - (own.get("c", 0) if own.get("a") == today else 0))
    waiting = [each for each in requests_of(own_alliance(game))
               if each["t"] in sent.RequestTypeIds.raw and game.user.Id not in (each["u"], *each.get("e", []))
               and each["v"] > game.data.NormalizationTime]
    respond_to(game, sorted(waiting, key=lambda each: each["d"])[:max(left, 0)])
    game.raise_revision()  # the client leaves it to us to count them


@source
def helpers(game: Game) -> Iterator[Work]:
    """Each other member helps once with what is built or researched, as many as the consulate has room for; other
    requests end with their time."""
    own = game.data.AllianceData
    for request in (own.AllianceHelpData or {}).get("r", []) if own.AllianceId is not None else ():
        if request["s"] >= COMPLETED:
            continue
        yield request["v"], lambda game, now, request=request: expire(game, request)
        if request["t"] in KINDS and next_helper(game, request) is not None:
            yield request["d"] + ANSWER_MS * (len(request["e"]) + 1), lambda game, now, request=request: help_player(game, request)


def expire(game: Game, request: dict[str, Any]) -> None:
    if request["t"] in ATTACKS:
        request["s"] = COMPLETED
    else:
        game.data.AllianceData.AllianceHelpData["r"].remove(request)
    shared = requests_of(own_alliance(game))
    shared[:] = [each for each in shared if each["i"] != request["i"]]


def follow_work(game: Game, object_id: int) -> None:
    """What the player asked help for will be done sooner: nobody helps longer than that."""
    own = game.data.AllianceData.AllianceHelpData if game.data.AllianceData else None
    for request in (own or {}).get("r", []):
        if request["t"] not in KINDS or request["b"]["b"] != object_id:
            continue
        try:
            work = find_work(game, request["t"], object_id)["c"]
        except Refusal:
            continue  # it is done, and something of another kind has this id, too
        if request["b"]["l"] == work.get("l", 0):
            request["v"] = work["f"]


def forget_work(game: Game, object_id: int, type_id: int) -> None:
    """It won't be done."""
    own = game.data.AllianceData.AllianceHelpData if game.data.AllianceData else None
    for request in list((own or {}).get("r", [])):
        if request["t"] in KINDS and (request["b"]["b"], request["b"]["t"]) == (object_id, type_id):
            expire(game, request)


def consulate(game: Game) -> Any:
    building = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdConsulate)
    return game.configuration.building_level(building) if building else None


def next_helper(game: Game, request: dict[str, Any]) -> int | None:
    level = consulate(game)
    if level is None or len(request["e"]) >= level.AllianceHelpMaxMembersAbleToRespond:
        return None
    members = own_alliance(game).AllianceData.MembershipData.Members
    return next((member.UserId for member in members if member.UserId not in (game.user.Id, *request["e"])), None)


def help_player(game: Game, request: dict[str, Any]) -> None:
    request["e"].append(next_helper(game, request))
    request["c"] = len(request["e"])
    try:
        work = find_work(game, request["t"], request["b"]["b"])["c"]
    except Refusal:
        return expire(game, request)
    sooner = consulate(game).AllianceHelpMaxConstructionBoostSeconds * SECOND_MS
    work["s"] -= sooner
    work["f"] -= sooner
    request["v"] = work["f"]
    game.raise_revision()
