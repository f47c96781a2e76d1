"""The city of the alliance on the map."""

from __future__ import annotations

from math import hypot

from ..alliance.alliances import influence, require_rank
from ..alliance.city_growth import (
    CASH, POINTS, city_of, found_city, is_researching, level_to_build, raise_city_level, raise_city_technology,
    require_city_permission, start_technology, start_upgrade, technology_of)
from ..alliance.money import change_resources
from ..alliance.towers import allies_at
from ..army.armies import unit_staying_at
from ..army.marches import base_position
from ..configuration import amounts, resources_of
from ..errors import (
    ITEM_NOT_HELD, NOT_CONSTRUCTING, NOT_ENOUGH_RESOURCES, OBJECT_NOT_FOUND, PLACE_IS_TAKEN, Refusal)
from ..fields import Flag, Int, Long, Part, Record, String
from ..game import Game
from ..map.pattern import taken_positions
from ..market.item_boxes import take_items
from ..market.prices import in_gold, wait_price
from ..notes import target_id
from ..records.alliance import Alliance
from ..records.answers import AllianceCitySearchOutput, CitySearchItem, PriceOutput, TeleportCityOutput
from ..records.cities import AllianceResources, Location, LocationGameData, LocationWorldData, ResourcesBuyItem
from ..records.common import MapPos, Resources
from ..sector.economy import charge_player
from ..times import HOUR_MS
from .alliance import alliance_action
from .registry import action, query

CITY_MOVING_ITEM = 13000
BY_INFLUENCE = 1  # the order of found cities in which the most influential alliances come first
LONGEST_CITY_NAME = 40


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


def require_alliance(game: Game) -> Alliance:
    if game.data.AllianceData.AllianceId is None:
        raise Refusal(OBJECT_NOT_FOUND, "User not in alliance")
    return game.alliance


def bought_by(game: Game) -> dict[str, Record]:
    return {"ResourcesBuy": ResourcesBuyItem(UserId=game.user.Id)}


def check_city_place(game: Game, place: MapPos) -> None:
    if (place.X, place.Y) in taken_positions(game):
        raise Refusal(PLACE_IS_TAKEN, "Position taken")


@alliance_action("CreateCity", PlaceInput)
def create_city(game: Game, alliance: Alliance, sent: PlaceInput) -> None:
    """Founds the alliance's city at a free position on the map."""
    require_city_permission(game, alliance)
    if alliance.AllianceData.AllianceCityData.AllianceCityId:
        raise Refusal(PLACE_IS_TAKEN, "Alliance has a city")
    check_city_place(game, sent.Pos)
    found_city(game, alliance, sent.Pos)
    game.save_soon()


@query("GetAllianceCity", CityOfAllianceInput)
def get_city(game: Game, sent: CityOfAllianceInput) -> Location | None:
    """Returns the city of the player's alliance with the troops that guard it. These are the player's own troops and
    those of one other member, because on this server only one other member helps. Returns None for the cities of other
    alliances, and if there is no city."""
    alliance = game.alliance
    if sent.AllianceId != alliance.AllianceId or not alliance.AllianceData.AllianceCityData.AllianceCityId:
        return None
    location, city = city_of(game, alliance)
    garrison = [unit_staying_at(game, target_id(location.Id)), allies_at(game, location)]
    return Location(Id=location.Id, GameData=LocationGameData(
        Revision=location.Revision, MapPos=location.MapPos, Name=location.Name, OccupantAllianceId=alliance.AllianceId,
        AllianceCityData=city, WorldData=LocationWorldData(Units=[unit for unit in garrison if unit is not None])))


@alliance_action("UpgradeCity")
def upgrade_city(game: Game, alliance: Alliance) -> AllianceResources:
    require_city_permission(game, alliance)
    return AllianceResources(Cash=start_upgrade(game, alliance, game.user.Id), TechPoints=0)


@alliance_action("AllianceCity.UpgradeTechnology", CityTechnologyInput)
def upgrade_technology(game: Game, alliance: Alliance, sent: CityTechnologyInput) -> None:
    require_city_permission(game, alliance)
    start_technology(game, alliance, sent.TechnologyId)


@alliance_action("Alliance.UpdateCityPermissions", CityPermissionInput)
def permit_city_operations(game: Game, alliance: Alliance, sent: CityPermissionInput) -> None:
    """Allows a member to build in the alliance's city, or takes this permission away. Only the leader and the deputies
    can do this."""
    require_rank(game)
    city_data = alliance.AllianceData.AllianceCityData
    permitted = [user for user in city_data.PermittedUserIds if user != sent.UserId]
    if sent.CanPerformCityOperations:
        permitted.append(sent.UserId)
    city_data.PermittedUserIds = permitted
    alliance.AllianceData.Revision += 1


@action("BoostCityUpgrade")
def finish_city(game: Game) -> Resources:
    """Finishes the upgrade of the alliance's city at once. The player pays in gold. Returns the price."""
    location, city = city_of(game, require_alliance(game))
    if city.UpgradeFinishTime is None:
        raise Refusal(NOT_CONSTRUCTING, "City is not upgrading")
    cost = wait_price(game, city.UpgradeFinishTime)
    charge_player(game, cost)
    raise_city_level(game, location, city)
    return resources_of(cost)


@action("BoostTechnologyUpgrade", TechnologyTypeInput)
def finish_city_technology(game: Game, sent: TechnologyTypeInput) -> Resources:
    """Finishes the research of a technology of the alliance's city at once. The player pays in gold. Returns the
    price."""
    technology, _ = technology_of(game, require_alliance(game), sent.TechnologyTypeId)
    if technology.ConstructionObjInfo.ConstructionFinishTime is None:
        raise Refusal(NOT_CONSTRUCTING, "Object is not upgrading")
    cost = wait_price(game, technology.ConstructionObjInfo.ConstructionFinishTime)
    charge_player(game, cost)
    raise_city_technology(technology)
    return resources_of(cost)


def buy_missing(game: Game, alliance: Alliance, kind: str, price: float, gold_for_one: float) -> Resources:
    """Buys the resources that the alliance still lacks to pay `price`. The player pays for them in gold. `kind` is CASH
    or POINTS, and `gold_for_one` is the price of one unit. Returns the gold."""
    missing = price - getattr(alliance.AllianceData.AllianceCityData.Resources, kind)
    if missing <= 0:
        raise Refusal(NOT_ENOUGH_RESOURCES, "No need to buy more")
    cost = in_gold(missing * gold_for_one)
    charge_player(game, cost)
    change_resources(game, alliance, AllianceResources(**{kind: missing}), **bought_by(game))
    return resources_of(cost)


@action("BuyCash", BuyCashInput)
def buy_cash(game: Game, sent: BuyCashInput) -> Resources:
    """Buys the cash that the alliance lacks for the next level of its city. The player pays in gold (`Crystals`). Then
    starts the upgrade if the player wants this."""
    alliance = require_alliance(game)
    rules = game.configuration.data.AllianceCityData
    _, city = city_of(game, alliance)
    if city.Level >= len(rules.CityLevelInfos):
        raise Refusal(NOT_CONSTRUCTING, "City is already on max level")
    if sent.UpgradeCity:
        require_city_permission(game, alliance)
    starts_upgrade = sent.UpgradeCity and city.UpgradeFinishTime is None
    if starts_upgrade:
        level_to_build(game, city)  # refuses before the player pays
    cost = buy_missing(game, alliance, CASH, rules.CityLevelInfos[city.Level].UpgradePriceCash,
                       rules.AllianceCashPriceCrystals)
    if starts_upgrade:
        start_upgrade(game, alliance, game.user.Id)
    return cost


@action("BuyTechPoints", BuyPointsInput)
def buy_points(game: Game, sent: BuyPointsInput) -> Resources:
    """Buys the technology points that the alliance lacks for the next level of a technology. The player pays in gold
    (`Crystals`). Then starts the research if the player wants this. Only one technology can be researched at a time."""
    alliance = require_alliance(game)
    rules = game.configuration.data.AllianceCityData
    technology, level = technology_of(game, alliance, sent.TypeId)
    is_running = technology.ConstructionObjInfo.ConstructionFinishTime is not None
    if is_running or (sent.UpgradeTechnology and is_researching(game)):
        raise Refusal(NOT_CONSTRUCTING, "Cant buy tech points when technology is upgrading")
    if sent.UpgradeTechnology:
        require_city_permission(game, alliance)
    cost = buy_missing(game, alliance, POINTS, level.AllianceTechPointsPrice, rules.AllianceTechPointsPriceCrystals)
    if sent.UpgradeTechnology:
        start_technology(game, alliance, sent.TypeId)
    return cost


@action("BuyAllianceResourcePack", ResourcePackInput)
def buy_pack(game: Game, sent: ResourcePackInput) -> Resources:
    """Buys a pack of resources for the alliance. The client identifies the pack by its price, which the player pays."""
    alliance = require_alliance(game)
    pack = next((each for each in game.configuration.data.AllianceCityData.ResourcePacks
                 if amounts(each.Price) == amounts(sent.Price)), None)
    if pack is None:
        raise Refusal(OBJECT_NOT_FOUND, "Resource pack not found")
    charge_player(game, amounts(sent.Price))
    change_resources(game, alliance, pack.AllianceResources, **bought_by(game))
    return sent.Price


@action("RenameCity", CityNameInput)
def rename_city(game: Game, sent: CityNameInput) -> PriceOutput:
    """Renames the alliance's city. The player pays for this. Returns the price."""
    alliance = require_alliance(game)
    price = game.configuration.data.AllianceCityData.RenamePrice
    location, _ = city_of(game, alliance)
    require_city_permission(game, alliance)
    if not sent.Name or len(sent.Name) > LONGEST_CITY_NAME:
        raise Refusal(OBJECT_NOT_FOUND, "Too long alliance city name")
    charge_player(game, amounts(price))
    location.Name = sent.Name
    location.Revision += 1
    return PriceOutput(Price=price)


@action("TeleportCity", PlaceInput)
def move_city(game: Game, sent: PlaceInput) -> TeleportCityOutput:
    """Moves the alliance's city to another position on the map. This uses up an item of the player, and is possible
    again only after some time."""
    alliance = require_alliance(game)
    rules = game.configuration.data.AllianceCityData
    location, city = city_of(game, alliance)
    require_city_permission(game, alliance)
    now, last_move = game.now, city.LastTeleportationTime
    if last_move is not None and now - last_move < rules.AllianceCityTeleportationPeriodHours * HOUR_MS:
        raise Refusal(ITEM_NOT_HELD, "Cannot move city often")
    check_city_place(game, sent.Pos)
    take_items(game, CITY_MOVING_ITEM, 1)
    city.LastTeleportationTime = now
    location.MapPos = sent.Pos
    location.Revision += 1
    return TeleportCityOutput(UsedItemTypeId=CITY_MOVING_ITEM)


@query("CitySearch", CitySearchInput)
def search_cities(game: Game, sent: CitySearchInput) -> AllianceCitySearchOutput:
    """Returns a page of the cities of other alliances, which have at least the wanted level. The nearest cities or
    those of the most influential alliances come first."""
    own_alliance_id = game.data.AllianceData.AllianceId
    influence_points = influence(game)
    x, y = base_position(game)
    cities = [location for location in game.locations
              if location.CityInfo and location.OccupantAllianceId != own_alliance_id
              and location.CityInfo.Level >= sent.SearchLevel]
    if sent.OrderTypeId == BY_INFLUENCE:
        cities.sort(key=lambda city: -influence_points.get(city.OccupantAllianceId, 0))
    else:
        cities.sort(key=lambda city: hypot(city.MapPos.X - x, city.MapPos.Y - y))
    page = cities[sent.StartIndex:sent.StartIndex + sent.Count]
    owner_ids = {city.OccupantAllianceId for city in page}
    return AllianceCitySearchOutput(
        CitySearchItems=[CitySearchItem(CityId=city.Id, AllianceId=city.OccupantAllianceId, CityMapPos=city.MapPos,
                                        Level=city.CityInfo.Level,
                                        InfluencePoints=influence_points.get(city.OccupantAllianceId, 0),
                                        Revision=city.Revision) for city in page],
        AllianceNotes=[alliance for alliance in game.alliances if alliance.Id in owner_ids], LocationNotes=page,
        LastIndex=sent.StartIndex + len(page))
