"""The city of the future, which is the second layer of the player's base, and its workers."""

from __future__ import annotations

from ..configuration import amounts, level_of
from ..errors import (
    FUNCTIONALITY_IS_DISABLED, FUTURE_CITY_DISABLED, FUTURE_CITY_IS_OPEN, FUTURE_CITY_LOW_LEVEL,
    FUTURE_CITY_LOW_RAID_LEVEL, FUTURE_CITY_NEEDS_TECHNOLOGY, WORKERS_LIMIT_REACHED, Refusal)
from ..game import Game
from ..map import raids
from ..quests.rewards import give_prize
from ..records.common import Resources
from ..records.configuration import UserPrize
from ..records.enums import SceneLayer, SlotKindId
from ..records.envelope import OpenFutureCityOutput, WorkerOutput
from ..records.player import BuildingObjInfo, ConstructionObjInfo, GraphicsObjInfo, SceneObject, UserFutureCityData
from ..records.settings import FutureCitySettings
from ..sector.economy import charge_player
from .buildings import NEW_OBJECT_ID, add_new_object
from .quests import open_next_quest
from .registry import action, refreshing_action

# The first buildings in the city of the future: type of the building -> type of the slot on which it stands.
FIRST_BUILDINGS = {811: SlotKindId.FutureStandard, 814: SlotKindId.FutureGate}


def future_city_settings(game: Game) -> FutureCitySettings:
    return game.settings("fcs:", FutureCitySettings)


@refreshing_action("FutureCity.Open")
def open_city(game: Game) -> OpenFutureCityOutput:
    """Opens the city of the future, a further part of the base, with its first buildings. The player also gets a prize,
    new raid locations and new quests. Refuses the request until the player has met all requirements."""
    data, rules = game.data, game.configuration.data
    require_city_of_future(game)
    data.FutureCityData = UserFutureCityData(FutureCityAvailable=True)
    for type_id, slot_kind in FIRST_BUILDINGS.items():
        slot = next(each for each in rules.SlotData.Slots if each.KindId == slot_kind)
        add_new_object(game, game.configuration.types[type_id], SceneObject(
            Id=NEW_OBJECT_ID, TypeId=type_id, BuildingInfo=BuildingObjInfo(Broken=False),
            ConstructionInfo=ConstructionObjInfo(Level=1),
            GraphicsInfo=GraphicsObjInfo(X=0, Y=0, SlotId=slot.Id, Layer=SceneLayer.Future)))
    data.ConstructionData.UpgradedConstructionWorkersCount = 1  # Only an upgraded worker can build in this city.
    prize = UserPrize.parse(game.world["FutureCity"]["Prize"], 0)
    give_prize(game, prize)
    raids.open_next_locations(game)
    open_next_quest(game, closed=None)
    return OpenFutureCityOutput(UserPrize=prize)


def require_city_of_future(game: Game) -> None:
    """Refuses the request if the player can't open the city of the future. The player needs a level, a won raid and
    some technologies for it."""
    settings, data = future_city_settings(game), game.data
    if not settings.Enabled:
        raise Refusal(FUTURE_CITY_DISABLED, "Future city is disabled")
    if data.FutureCityData:
        raise Refusal(FUTURE_CITY_IS_OPEN, "Future city is already available")
    if data.Account.Level < settings.RequiredUserLevel:
        raise Refusal(FUTURE_CITY_LOW_LEVEL, "User has not reached required minimal level")
    if data.RaidData.MaxWonLevel < settings.RequiredRaidLocationMaxWonLevel:
        raise Refusal(FUTURE_CITY_LOW_RAID_LEVEL, "User has not reached required minimal max won level")
    researched = {each.TypeId for each in data.TechnologyCenter.ResearchedTechnologies if level_of(each) > 0}
    if not researched.issuperset(game.configuration.data.FutureCityRequiredTechnologies):
        raise Refusal(FUTURE_CITY_NEEDS_TECHNOLOGY, "User has not researched required technologies")


@action("UpgradeConstructionWorker")
def upgrade_worker(game: Game) -> WorkerOutput:
    """Upgrades one of the player's construction workers, who can then also build in the city of the future. Each
    upgrade costs more than the one before."""
    if not future_city_settings(game).Enabled:
        raise Refusal(FUNCTIONALITY_IS_DISABLED, "Additional construction workers are disabled")
    construction = game.data.ConstructionData
    upgraded = construction.UpgradedConstructionWorkersCount
    prices = game.configuration.data.ConstructionData.UpgradeWorkerPrices
    if upgraded >= min(construction.ConstructionWorkersCount, len(prices) + 1):
        raise Refusal(WORKERS_LIMIT_REACHED, "Construction workers upgrade count limit reached")
    cost = prices[upgraded - 1] if upgraded else Resources()  # The first upgrade is free.
    charge_player(game, amounts(cost))
    construction.UpgradedConstructionWorkersCount = upgraded + 1
    return WorkerOutput(Price=cost)
