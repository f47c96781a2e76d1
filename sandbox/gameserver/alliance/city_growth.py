"""The growth of an alliance's city."""

from __future__ import annotations

from typing import Any, Iterator

from ..errors import CITY_IS_RESEARCHING, NOT_CONSTRUCTING, NOT_ENOUGH_RESOURCES, OBJECT_NOT_FOUND, Refusal
from ..fields import Entries, Record
from ..game import Game
from ..mail.mailbox import notify_player
from ..notes import held_towers, location_note, target_id
from ..records.alliance import Alliance
from ..records.cities import (
    AllianceCityLevelInfo, AllianceCityTechnology, AllianceCityTechnologyLevelInfo, AllianceResources,
    CityTechnologyUpgradeItem, CityUpgradeItem, LocationCityData, RequiredCityTechnology, ResourcesBuyItem)
from ..records.common import MapPos
from ..records.enums import MessageTypeId
from ..records.player import AllianceCityMessageInfo, ConstructionObjInfo
from ..records.social import LocationNote, LocationNoteCityData
from ..timed_events import TimedEvent, background_event_source, event_source
from ..times import HOUR_MS, SECOND_MS
from .alliances import Permission, make_city, place_by_influence, require_alliance_note, require_permission
from .money import change_resources

# The ids of founded cities begin here. The ids of the locations in the world file must be lower.
FIRST_CITY_ID = 10_000
CASH, POINTS = "Cash", "TechPoints"
OTHERS_BUILD_TO = 3  # the level that the cities of other alliances reach


def require_city_permission(game: Game, alliance: Alliance) -> None:
    """Refuses the request if the player may not build in the alliance's city. Some members may build without the usual
    rank."""
    if game.user.Id not in alliance.AllianceData.AllianceCityData.PermittedUserIds:
        require_permission(game, alliance, Permission.City)


def city_of(game: Game, alliance: Alliance) -> tuple[LocationNote, LocationCityData]:
    """Returns the city as everybody sees it, and as its alliance sees it."""
    location = location_note(game, target_id(alliance.AllianceData.AllianceCityData.AllianceCityId or 0))
    if location is None:
        raise Refusal(OBJECT_NOT_FOUND, "Alliance has no city")
    return location, game.state.City


def found_city(game: Game, alliance: Alliance, position: MapPos) -> None:
    """Founds the city of the player's alliance at a free position on the map."""
    city_data = alliance.AllianceData.AllianceCityData
    city_data.AllianceCityId = max(FIRST_CITY_ID, *(1 + location.Id for location in game.locations))
    game.state.LocationNotes.append(LocationNote(
        Id=city_data.AllianceCityId, SegmentId=0, Revision=1, MapPos=position, Name=alliance.Name,
        OccupantAllianceId=alliance.AllianceId,
        CityInfo=LocationNoteCityData(AllianceId=alliance.AllianceId, TimeCreated=game.now,
                                      Level=game.configuration.data.AllianceCityData.DefaultCityLevel)).data)
    game.state.City = make_city(game, alliance)
    require_alliance_note(game, alliance.AllianceId).AllianceCityId = city_data.AllianceCityId
    alliance.AllianceData.Revision += 1


@event_source
def city_works(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the upgrade and the technologies of the alliance's city are finished. The technologies
    change the strength of troops, so they must be finished at the right time even if the player is away. An alliance
    without a city has no such works."""
    city = game.state.City
    if not game.alliance.AllianceData.AllianceCityData.AllianceCityId:
        return
    yield city.UpgradeFinishTime, lambda game, now: raise_city_level(game, *city_of(game, game.alliance))
    for technology in city.TechnologyData.Technologies:
        yield (technology.ConstructionObjInfo.ConstructionFinishTime,
               lambda game, now, technology=technology: raise_city_technology(technology))


def raise_city_level(game: Game, location: LocationNote, city: LocationCityData) -> None:
    """Finishes the upgrade of the alliance's city to its next level. For some levels, the alliance must first defeat
    cities of other alliances. `EnemyDowngrades` counts these victories. When the city reaches a level for the first
    time, the count starts again from 0. When the city only regains a lost level, the count stays."""
    city.Level += 1
    if city.Level > city.HighestLevel:
        city.HighestLevel = city.Level
        game.alliance.AllianceData.AllianceCityData.EnemyDowngrades = {}
    city.UpgradeStartTime = city.UpgradeFinishTime = None
    location.CityInfo.Level = city.Level  # Everybody sees the new level.
    location.Revision += 1


def record_city_level(game: Game, place: LocationNote) -> None:
    """Records the present level of a city before the city loses it, because the alliance rebuilds the city up to this
    level."""
    fallen = game.state.FallenCities
    fallen[str(place.Id)] = max(fallen.get(str(place.Id), 0), place.CityInfo.Level)


@background_event_source
def city_rebuildings(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the cities of other alliances reach their next level. Each city grows to the
    level OTHERS_BUILD_TO. If it had a higher level before the player attacked it, it grows back to that level.
    Otherwise all cities would soon have the lowest possible level, and attacks couldn't lower it any further."""
    levels = game.configuration.data.AllianceCityData.CityLevelInfos
    for location in game.locations:
        city = location.CityInfo
        wanted_level = max(game.state.FallenCities.get(str(location.Id), 0), OTHERS_BUILD_TO)
        if not city or city.Level >= wanted_level or location.OccupantAllianceId == game.alliance.AllianceId:
            continue
        # A city grows by one level at a time. The work on the next level starts at the latest change of the city's
        # level, which is either a loss (`LastDowngradeTime`) or a new level (`Rebuilt`). The work on a city that the
        # player has never attacked starts when the player joins an alliance.
        begin = city.LastDowngradeTime or game.data.AllianceData.JoinDate
        if begin is not None:
            begin = max(begin, game.state.Rebuilt.get(str(location.Id), 0))
            yield (begin + int(levels[city.Level].UpgradeTimeHrs * HOUR_MS),
                   lambda game, now, location=location: rebuild_city(game, location, now))


def rebuild_city(game: Game, place: LocationNote, now: int) -> None:
    """Raises the level of another alliance's city. The construction of the next level starts only now."""
    game.state.Rebuilt[str(place.Id)] = now
    place.CityInfo.Level += 1
    place.Revision += 1


def raise_city_technology(technology: AllianceCityTechnology) -> None:
    technology.ConstructionObjInfo = ConstructionObjInfo(Level=technology.ConstructionObjInfo.Level + 1)


def pay_from_alliance(game: Game, alliance: Alliance, kind: str, price: float, **reason: Record) -> None:
    if getattr(alliance.AllianceData.AllianceCityData.Resources, kind) < price:
        raise Refusal(NOT_ENOUGH_RESOURCES, "Not enough resources")
    change_resources(game, alliance, AllianceResources(**{kind: -price}), **reason)


def level_to_build(game: Game, city: LocationCityData) -> AllianceCityLevelInfo:
    """Returns the next level of the alliance's city. Refuses if the city has the highest level, if it is already being
    upgraded, or if the alliance doesn't meet the requirements of the next level. The price isn't checked."""
    levels = game.configuration.data.AllianceCityData.CityLevelInfos
    if city.Level >= len(levels) or city.UpgradeFinishTime is not None:
        raise Refusal(NOT_CONSTRUCTING, "City can't grow now")
    if not meets_requirements(game, city, levels[city.Level]):
        raise Refusal(NOT_CONSTRUCTING, "City lacks requirements")
    return levels[city.Level]


def start_upgrade(game: Game, alliance: Alliance, user_id: int) -> float:
    """Starts to upgrade the alliance's city to its next level, and returns the price, which the alliance pays. Refuses
    if level_to_build() does. `user_id` is the member who starts the upgrade."""
    _, city = city_of(game, alliance)
    level = level_to_build(game, city)
    pay_from_alliance(game, alliance, CASH, level.UpgradePriceCash,
                      CityUpgrade=CityUpgradeItem(UserId=user_id, ToLevel=city.Level + 1))
    city.UpgradeStartTime = game.now
    city.UpgradeFinishTime = city.UpgradeStartTime + int(level.UpgradeTimeHrs * HOUR_MS)
    return level.UpgradePriceCash


def technology_of(game: Game, alliance: Alliance,
                  type_id: int) -> tuple[AllianceCityTechnology, AllianceCityTechnologyLevelInfo]:
    """Returns a technology of the alliance's city, with the price and the duration of its next level. Refuses the
    request if there is no such technology or no higher level."""
    _, city = city_of(game, alliance)
    technology = city.TechnologyData.Technologies.find(TypeId=type_id)
    kind = game.configuration.data.AllianceCityData.TechnologyTypes.find(Id=type_id)
    if technology is None or kind is None or technology.ConstructionObjInfo.Level >= len(kind.LevelInfos):
        raise Refusal(OBJECT_NOT_FOUND, "Technology not found!")
    return technology, kind.LevelInfos[technology.ConstructionObjInfo.Level]


def is_researching(game: Game) -> bool:
    return any(each.ConstructionObjInfo.ConstructionFinishTime is not None
               for each in game.state.City.TechnologyData.Technologies)


def start_technology(game: Game, alliance: Alliance, type_id: int) -> None:
    """Starts to research the next level of a technology of the alliance's city, and pays for it with the alliance's
    technology points. Refuses if the city is already researching a technology."""
    technology, level = technology_of(game, alliance, type_id)
    if is_researching(game):
        raise Refusal(CITY_IS_RESEARCHING, "One at a time")
    construction = technology.ConstructionObjInfo
    pay_from_alliance(game, alliance, POINTS, level.AllianceTechPointsPrice,
                      CityTechnologyUpgrade=CityTechnologyUpgradeItem(
                          TechnologyTypeId=type_id, ToLevel=construction.Level + 1))
    start = construction.ConstructionStartTime = game.now
    construction.ConstructionFinishTime = start + int(level.ConstructionSeconds * SECOND_MS)


def has_defeated_cities(game: Game, required: Entries) -> bool:
    """Returns true if the alliance has defeated enough cities. `required` has their number for each lowest level. The
    victories over cities of one level count only for the highest of these levels that is still missing, as in the
    client."""
    missing = dict(required.items())
    for level, count in game.alliance.AllianceData.AllianceCityData.EnemyDowngrades.items():
        highest = max((least for least in missing if least <= level), default=None)
        if highest is not None:
            missing[highest] -= count
            if missing[highest] < 1:
                del missing[highest]
    return not missing


def meets_requirements(game: Game, city: LocationCityData, level: AllianceCityLevelInfo) -> bool:
    """Returns true if the alliance meets the requirements of the city's next level, except for the price. The alliance
    needs towers, a place in the ranking, and victories over other cities. If the city has lost this level before, the
    victories aren't needed again."""
    own_alliance_id = game.alliance.AllianceId
    towers = sum(tower.TowerInfo.Level >= (level.RequiredTowersMinLevel or 0)
                 for tower in held_towers(game, own_alliance_id))
    place = 1 + place_by_influence(game, own_alliance_id)
    return (towers >= (level.RequiredTowersCount or 0) and place <= (level.RequiredAllianceRank or place)
            and (city.Level < city.HighestLevel or has_defeated_cities(game, level.RequiredDowngrades)))


def lacks_technologies(city: LocationCityData, required: list[RequiredCityTechnology]) -> bool:
    levels = {each.TypeId: each.ConstructionObjInfo.Level for each in city.TechnologyData.Technologies}
    return any(levels.get(each.TypeId, 0) < each.Level for each in required)


def report_city_work(game: Game, kind: MessageTypeId, user_id: int, **what: Any) -> None:
    """Sends the player a message about what an ally has done for the city."""
    notify_player(game, kind, game.now, UserIdFrom=0,
                  AllianceCityMessageInfo=AllianceCityMessageInfo(UserInitiator=user_id, **what))


def buy_city_resources(game: Game, user_id: int, bought: AllianceResources) -> None:
    """Lets an ally buy resources for the city."""
    change_resources(game, game.alliance, bought, ResourcesBuy=ResourcesBuyItem(UserId=user_id))
    report_city_work(game, MessageTypeId.AllianceCityBuyResourcesResult, user_id, AllianceResources=bought)


def start_affordable_upgrade(game: Game, user_id: int) -> bool:
    """Lets a member start the upgrade of the alliance's city to its next level. If the alliance can't pay for it or the
    city can't be upgraded now, the member starts to research one of the city's technologies instead. Returns false if
    nothing can be started."""
    alliance, rules = game.alliance, game.configuration.data.AllianceCityData
    if not alliance.AllianceData.AllianceCityData.AllianceCityId:
        return False
    _, city = city_of(game, alliance)
    resources = alliance.AllianceData.AllianceCityData.Resources
    if city.UpgradeFinishTime is None and city.Level < len(rules.CityLevelInfos):
        level = rules.CityLevelInfos[city.Level]
        if level.UpgradePriceCash <= resources.Cash and meets_requirements(game, city, level):
            start_upgrade(game, alliance, user_id)
            report_city_work(game, MessageTypeId.AllianceCityUpgradeStart, user_id, CityLevel=city.Level + 1)
            return True
    return not is_researching(game) and start_affordable_technology(game, user_id)


def start_affordable_technology(game: Game, user_id: int) -> bool:
    """Lets a member start to research the next level of a technology of the alliance's city. Takes the first technology
    that the alliance can pay for and whose requirements the city meets. Returns false if there is none."""
    alliance = game.alliance
    _, city = city_of(game, alliance)
    resources = alliance.AllianceData.AllianceCityData.Resources
    for kind in game.configuration.data.AllianceCityData.TechnologyTypes:
        technology = city.TechnologyData.Technologies.find(TypeId=kind.Id)
        if technology is None or technology.ConstructionObjInfo.Level >= len(kind.LevelInfos):
            continue
        level = kind.LevelInfos[technology.ConstructionObjInfo.Level]
        is_affordable = level.AllianceTechPointsPrice <= resources.TechPoints
        if is_affordable and not lacks_technologies(city, level.RequiredCityTechnologies):
            start_technology(game, alliance, kind.Id)
            report_city_work(game, MessageTypeId.AllianceCityTechnologyUpgradeStart, user_id, TechnologyId=kind.Id)
            return True
    return False
