"""Mines that the player holds."""

from __future__ import annotations

from ..army.armies import load_bonus
from ..army.marches import is_deposit
from ..errors import OBJECT_NOT_FOUND, TOO_LATE_TO_CANCEL, Refusal
from ..game import Game
from ..map.deposits import collect_from_mine, collected_at, mining_speed, resource_of
from ..notes import location_note, target_id
from ..records.social import DynamicMineData, LocationMineData, LocationNote
from ..records.units import MineInput
from ..sector.bonuses import troop_types
from ..times import HOUR_MS
from .registry import query


def mine_data(game: Game, location: LocationNote) -> LocationMineData:
    """Returns the details of a mine that only its owner sees. A mine with a limited amount of resources (a deposit) has
    more details, see `DynamicMineData`."""
    mine = location.MineInfo
    data = LocationMineData(
        TypeId=mine.TypeId, ResourceTotal=mine.ResourceTotal, ResourceTypeId=resource_of(game, mine),
        TimeFound=mine.TimeFound, TimeToLiveDays=mine.TimeToLiveDays,
        CollectedResourceLimit=mine.CollectedResourceLimit, CollectionTimeDelayHours=mine.CollectionTimeDelayHours,
        LastCollectionTime=game.state.Collected.get(str(location.Id)), AttackersMinimalLevel=mine.AttackersMinimalLevel,
        AttackersMaximalLevel=mine.AttackersMaximalLevel)
    if is_deposit(location):
        data.DynamicMineData = DynamicMineData(
            MineTypeInfoId=1, Resources=mine.Resources, MiningSpeed=mining_speed(game, location),
            FreeFrom=mine.FreeFrom)
        if bonus := load_bonus(game):  # The client expects the bonus for each type of troops.
            data.DynamicMineData.CapacityBonusByTroopsTypeId = {kind.Id: bonus for kind in troop_types(game)}
    return data


@query("CollectMineResources", MineInput)
def collect_mine_resources(game: Game, sent: MineInput) -> int:
    location, now = location_note(game, target_id(sent.LocationId)), game.clock.now()
    if not location or not location.MineInfo or is_deposit(location) or location.OccupantUserId != game.user.Id:
        raise Refusal(OBJECT_NOT_FOUND, "The player doesn't hold this mine")
    if now < collected_at(game, location) + location.MineInfo.CollectionTimeDelayHours * HOUR_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "It is too early to collect")
    game.save_deed()
    return collect_from_mine(game, location, now)
