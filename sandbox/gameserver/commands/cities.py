"""The alliance's city on the map: what it holds, and how it grows."""

from __future__ import annotations

from typing import Any

from ..alliances import Permission, require_permission
from ..configuration import amounts, resources_of
from ..economy import charge
from ..errors import (
    ITEM_NOT_HELD, LOW_MEMBER_RANK, NOT_ENOUGH_RESOURCES, NOT_CONSTRUCTING, OBJECT_NOT_FOUND, PLACE_IS_TAKEN, Refusal)
from ..fields import Flag, Int, Long, Part, Record, String
from ..game import Game
from ..item_boxes import take
from ..map_pattern import is_for_cities, taken
from ..marches import change_note, location_note
from ..prices import gold, wait_price
from ..records.alliance import Alliance
from ..records.common import MapPos, Resources
from ..records.enums import AllianceMemberRankId
from ..times import HOUR_MS, SECOND_MS
from .alliance import alliance_action
from .registry import action, query

MOVING = 13000
CASH, POINTS = "c", "p"
LONGEST_NAME = 40


class PlaceInput(Record):
    needed = ("Pos",)

    Pos = Part("p", "MapPos")


class CityTechnologyInput(Record):
    always = ("AllianceCityId", "TechnologyId")

    AllianceCityId = Long("c")
    TechnologyId = Int("t")


class CityPermissionInput(Record):
    always = ("AllianceId", "UserId", "CanPerformCityOperations")

    AllianceId = Long("a")
    UserId = Long("u")
    CanPerformCityOperations = Flag("p")


class TechnologyTypeInput(Record):
    always = ("TechnologyTypeId",)

    TechnologyTypeId = Int("t")


class BuyCashInput(Record):
    always = ("UpgradeCity",)

    UpgradeCity = Flag("u")


class BuyPointsInput(Record):
    always = ("TypeId", "UpgradeTechnology")

    TypeId = Int("t")
    UpgradeTechnology = Flag("b")


class ResourcePackInput(Record):
    always = ("Type",)
    needed = ("Price",)

    Price = Part("r", "Resources")
    Type = Int("t")


class CityNameInput(Record):
    Name = String("n")


class CityOfAllianceInput(Record):
    always = ("AllianceId", "KnownRevision")

    AllianceId = Long("c")
    KnownRevision = Long("r")


class CitySearchInput(Record):
    always = ("CityLevel", "SearchLevel", "OrderTypeId", "Desc", "StartIndex", "Count")

    CityLevel = Int("k")
    SearchLevel = Int("l")
    OrderTypeId = Int("o")
    Desc = Flag("d")
    StartIndex = Int("s")
    Count = Int("e")


def own_data(alliance: Alliance) -> dict[str, Any]:
    """What the alliance keeps for its city: money, points, and who may decide."""
    if alliance.AllianceData.AllianceCityData is None:
        alliance.AllianceData.AllianceCityData = {"s": {CASH: 0, POINTS: 0}}
    return alliance.AllianceData.AllianceCityData


def city_of(game: Game, alliance: Alliance) -> tuple[dict[str, Any], dict[str, Any]]:
    """What all see of it, and what only its alliance knows. Work ends when somebody looks."""
    note = location_note(game, -(own_data(alliance).get("i") or 0))
    if note is None:
        raise Refusal(OBJECT_NOT_FOUND, "Alliance has no city")
    city, now = game.state["city"], game.data.NormalizationTime
    if city.get("uf", now + 1) <= now:
        raise_level(note, city)
    for technology in city["td"]["t"]:
        if technology["c"].get("f", now + 1) <= now:
            learn(technology)
    return note, city


def raise_level(note: dict[str, Any], city: dict[str, Any]) -> None:
    city["l"] += 1
    city["e"] = max(city["e"], city["l"])
    for time in ("us", "uf"):
        city.pop(time, None)
    change_note(note, l=note["l"] | {"l": city["l"]})


def learn(technology: dict[str, Any]) -> None:
    technology["c"] = {"l": technology["c"]["l"] + 1, "d": 0}


def own_alliance(game: Game) -> Alliance:
    if game.data.AllianceData.AllianceId is None:
        raise Refusal(OBJECT_NOT_FOUND, "User not in alliance")
    return Alliance(game.state["alliance"])


def check_rank(game: Game, alliance: Alliance) -> None:
    if game.user.Id not in (own_data(alliance).get("u") or []):
        require_permission(game, alliance, Permission.City)


def pay(alliance: Alliance, kind: str, price: float) -> None:
    held = own_data(alliance)["s"]
    if held[kind] < price:
        raise Refusal(NOT_ENOUGH_RESOURCES, "Not enough resources")
    held[kind] -= price
    alliance.AllianceData.Revision += 1


def check_place(game: Game, place: MapPos) -> tuple[int, int]:
    wanted = place.X, place.Y
    if wanted in taken(game) or not is_for_cities(*wanted):
        raise Refusal(PLACE_IS_TAKEN, "Position taken")
    return wanted


@alliance_action("CreateCity", PlaceInput)
def create_city(game: Game, alliance: Alliance, sent: PlaceInput) -> None:
    check_rank(game, alliance)
    own = own_data(alliance)
    if own.get("i"):
        raise Refusal(PLACE_IS_TAKEN, "Alliance has a city")
    x, y = check_place(game, sent.Pos)
    rules, now = game.configuration.data.AllianceCityData, game.data.NormalizationTime
    number = 1 + max(note["i"] for note in game.state["locationNotes"])
    game.state["locationNotes"].append({
        "i": number, "g": 0, "v": 1, "m": {"x": x, "y": y}, "a": alliance.Name, "c": alliance.AllianceId,
        "l": {"i": alliance.AllianceId, "c": now, "l": rules["dl"]}})
    technologies = [{"i": each["i"], "c": {"l": 0, "d": 0}} for each in rules["t"]]
    game.state["city"] = {"l": rules["dl"], "e": rules["dl"], "a": alliance.AllianceId, "c": now,
                          "td": {"t": technologies}}
    own["i"] = number
    alliance.AllianceData.Revision += 1
    game.changed()


@query("GetAllianceCity", CityOfAllianceInput)
def get_city(game: Game, sent: CityOfAllianceInput) -> dict[str, Any] | None:
    alliance = Alliance(game.state["alliance"])
    if sent.AllianceId != alliance.AllianceId or not own_data(alliance).get("i"):
        return None
    note, city = city_of(game, alliance)
    return {"i": note["i"], "g": {"r": note["v"], "m": note["m"], "n": note["a"], "c": alliance.AllianceId, "cd": city,
                                  "wd": {"u": []}}}


def start_upgrade(game: Game, alliance: Alliance) -> float:
    """Gives what it costs the alliance."""
    _, city = city_of(game, alliance)
    levels = game.configuration.data.AllianceCityData["c"]
    if city["l"] >= len(levels) or "uf" in city:
        raise Refusal(NOT_CONSTRUCTING, "City can't grow now")
    level = levels[city["l"]]
    pay(alliance, CASH, level["c"])
    now = game.data.NormalizationTime
    city |= {"us": now, "uf": now + int(level.get("t", 0) * HOUR_MS)}
    return level["c"]


@alliance_action("UpgradeCity")
def upgrade_city(game: Game, alliance: Alliance) -> dict[str, float]:
    check_rank(game, alliance)
    return {CASH: start_upgrade(game, alliance), POINTS: 0}


def technology_of(game: Game, alliance: Alliance, type_id: int) -> tuple[dict[str, Any], dict[str, Any]]:
    """The alliance's own, and what its next level takes."""
    _, city = city_of(game, alliance)
    held = next((each for each in city["td"]["t"] if each["i"] == type_id), None)
    kind = next((each for each in game.configuration.data.AllianceCityData["t"] if each["i"] == type_id), None)
    if held is None or kind is None or held["c"]["l"] >= len(kind["c"]):
        raise Refusal(OBJECT_NOT_FOUND, "Technology not found!")
    return held, kind["c"][held["c"]["l"]]


def is_learning(game: Game) -> bool:
    return any("f" in each["c"] for each in game.state["city"]["td"]["t"])


def start_technology(game: Game, alliance: Alliance, type_id: int) -> None:
    held, level = technology_of(game, alliance, type_id)
    if is_learning(game):
        raise Refusal(NOT_CONSTRUCTING, "One at a time")
    pay(alliance, POINTS, level["t"])
    now = game.data.NormalizationTime
    held["c"] |= {"s": now, "f": now + int(level["u"] * SECOND_MS)}


@alliance_action("AllianceCity.UpgradeTechnology", CityTechnologyInput)
def upgrade_technology(game: Game, alliance: Alliance, sent: CityTechnologyInput) -> None:
    check_rank(game, alliance)
    start_technology(game, alliance, sent.TechnologyId)


@alliance_action("Alliance.UpdateCityPermissions", CityPermissionInput)
def permit(game: Game, alliance: Alliance, sent: CityPermissionInput) -> None:
    if game.data.AllianceData.RankId > AllianceMemberRankId.Deputy:
        raise Refusal(LOW_MEMBER_RANK, "The player's rank is too low")
    own = own_data(alliance)
    others = [user for user in own.get("u", []) if user != sent.UserId]
    own["u"] = others + [sent.UserId] * sent.CanPerformCityOperations
    alliance.AllianceData.Revision += 1


@action("BoostCityUpgrade")
def finish_city(game: Game) -> Resources:
    note, city = city_of(game, own_alliance(game))
    if "uf" not in city:
        raise Refusal(NOT_CONSTRUCTING, "City is not upgrading")
    cost = wait_price(game, city["uf"])
    charge(game, cost)
    raise_level(note, city)
    return resources_of(cost)


@action("BoostTechnologyUpgrade", TechnologyTypeInput)
def finish_technology(game: Game, sent: TechnologyTypeInput) -> Resources:
    held, _ = technology_of(game, own_alliance(game), sent.TechnologyTypeId)
    if "f" not in held["c"]:
        raise Refusal(NOT_CONSTRUCTING, "Object is not upgrading")
    cost = wait_price(game, held["c"]["f"])
    charge(game, cost)
    learn(held)
    return resources_of(cost)


def buy_missing(game: Game, alliance: Alliance, kind: str, price: float, each: float) -> Resources:
    missing = price - own_data(alliance)["s"][kind]
    if missing <= 0:
        raise Refusal(NOT_ENOUGH_RESOURCES, "No need to buy more")
    cost = gold(missing * each)
    charge(game, cost)
    own_data(alliance)["s"][kind] += missing
    alliance.AllianceData.Revision += 1
    return resources_of(cost)


@action("BuyCash", BuyCashInput)
def buy_cash(game: Game, sent: BuyCashInput) -> Resources:
    alliance, rules = own_alliance(game), game.configuration.data.AllianceCityData
    _, city = city_of(game, alliance)
    if city["l"] >= len(rules["c"]):
        raise Refusal(NOT_CONSTRUCTING, "City is already on max level")
    if sent.UpgradeCity:
        check_rank(game, alliance)
    cost = buy_missing(game, alliance, CASH, rules["c"][city["l"]]["c"], rules["s"])
    if sent.UpgradeCity and "uf" not in city:
        start_upgrade(game, alliance)
    return cost


@action("BuyTechPoints", BuyPointsInput)
def buy_points(game: Game, sent: BuyPointsInput) -> Resources:
    alliance, rules = own_alliance(game), game.configuration.data.AllianceCityData
    held, level = technology_of(game, alliance, sent.TypeId)
    if "f" in held["c"] or (sent.UpgradeTechnology and is_learning(game)):
        raise Refusal(NOT_CONSTRUCTING, "Cant buy tech points when technology is upgrading")
    if sent.UpgradeTechnology:
        check_rank(game, alliance)
    cost = buy_missing(game, alliance, POINTS, level["t"], rules["h"])
    if sent.UpgradeTechnology:
        start_technology(game, alliance, sent.TypeId)
    return cost


@action("BuyAllianceResourcePack", ResourcePackInput)
def buy_pack(game: Game, sent: ResourcePackInput) -> Resources:
    alliance = own_alliance(game)
    pack = next((each for each in game.configuration.data.AllianceCityData.get("arp", [])
                 if amounts(Resources(each["t"])) == amounts(sent.Price)), None)
    if pack is None:
        raise Refusal(OBJECT_NOT_FOUND, "Resource pack not found")
    charge(game, amounts(sent.Price))
    held = own_data(alliance)["s"]
    for kind in (CASH, POINTS):
        held[kind] += pack["a"].get(kind, 0)
    alliance.AllianceData.Revision += 1
    return sent.Price


@action("RenameCity", CityNameInput)
def rename_city(game: Game, sent: CityNameInput) -> dict[str, Any]:
    alliance, price = own_alliance(game), game.configuration.data.AllianceCityData["p"]
    note, _ = city_of(game, alliance)
    check_rank(game, alliance)
    if not sent.Name or len(sent.Name) > LONGEST_NAME:
        raise Refusal(OBJECT_NOT_FOUND, "Too long alliance city name")
    charge(game, amounts(Resources(price)))
    change_note(note, a=sent.Name)
    return {"p": price}


@action("TeleportCity", PlaceInput)
def move_city(game: Game, sent: PlaceInput) -> dict[str, int]:
    alliance, rules = own_alliance(game), game.configuration.data.AllianceCityData
    note, city = city_of(game, alliance)
    check_rank(game, alliance)
    now = game.data.NormalizationTime
    if "m" in city and now - city["m"] < rules["tp"] * HOUR_MS:
        raise Refusal(ITEM_NOT_HELD, "Cannot move city often")
    x, y = check_place(game, sent.Pos)
    take(game, MOVING, 1)
    city["m"] = now
    change_note(note, m={"x": x, "y": y})
    return {"i": MOVING}


@query("CitySearch", CitySearchInput)
def search(game: Game, sent: CitySearchInput) -> dict[str, Any]:
    """Those of other alliances, a page at a time."""
    own = game.data.AllianceData.AllianceId
    notes = [note for note in game.state["locationNotes"]
             if "l" in note and note.get("c") != own and note["l"]["l"] >= sent.SearchLevel]
    page = notes[sent.StartIndex:sent.StartIndex + sent.Count]
    owners = {note["c"] for note in page}
    return {"c": [{"i": note["i"], "a": note["c"], "m": note["m"], "l": note["l"]["l"], "z": note["v"]}
                  for note in page],
            "a": [note for note in game.state["allianceNotes"] if note["i"] in owners], "l": page,
            "m": sent.StartIndex + len(page)}
