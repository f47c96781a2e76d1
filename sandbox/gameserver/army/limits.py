"""Limits on the number of marches, the size of an army, and the room in the bunker, the trap storage and the
hospital."""

from __future__ import annotations

from math import ceil, floor

from ..errors import (
    ARMY_TOO_LARGE, ATTACKS_LIMIT_REACHED, CARAVANS_LIMIT_REACHED, DEPOSITS_LIMIT_REACHED, OBJECT_LIMIT_REACHED,
    SCOUTS_LIMIT_REACHED, Refusal)
from ..game import Game
from ..heroes.powers import Effect, Skill, Wisdom, effect_bonus, skill_bonus, wisdom_bonus
from ..notes import is_location, location_note
from ..records.configuration import SceneObjectType
from ..records.enums import MapObjectTypeId, MarchOrderId, ObjectTypeId, TroopsGroupId, TroopsKindId
from ..records.envelope import UnitSendInput
from ..records.player import TroopsPayload, Unit
from ..records.settings import DynamicMinesConfiguration
from ..sector.bonuses import technology_levels
from ..times import TICKS_PER_MS
from .armies import Counts, bunker_unit, counts_of, power_by_kind, take_from, troops_of, upkeep
from .marches import is_deposit, moving_state, new_unit
from .strength import troops_group

# Caravans and marches to raid locations count towards their limits until they have come home. All other marches count
# only until they have reached their target.
BOTH_WAYS = ("CaravansCount", "RaidLocationsCount")
REFUSALS = {"CaravansCount": CARAVANS_LIMIT_REACHED, "ReconCount": SCOUTS_LIMIT_REACHED}


def limit_or_none(most: float) -> float | None:
    """Returns None if the limit is 0, which means that there is no limit."""
    return most or None


def limit_for(game: Game, unit: Unit | UnitSendInput) -> str | None:
    """Returns the name of the limit for this march. There are separate limits for caravans, for scouts, for attacks on
    monsters, for attacks on raid locations, and for all other marches. Returns None if the march has no limit, as for
    missiles, joint attacks, marches between the player's own places and marches of other players."""
    if unit.OwnerUserId != game.user.Id:
        return None
    if unit.TroopsPayload is None:
        return "CaravansCount"
    order = unit.TroopsPayload.Order
    # A target id of 0 also means the player's own base.
    is_own_place = unit.TargetTypeId == MapObjectTypeId.UserOrLocation and unit.TargetUserId in (0, game.user.Id)
    if unit.CooperativeAttackId is not None or order == MarchOrderId.MissileStrike or is_own_place:
        return None
    if unit.TargetTypeId == MapObjectTypeId.GeneralMonster:
        return "MonsterAttacksCount"
    if unit.TargetTypeId == MapObjectTypeId.RaidLocation:
        return "RaidLocationsCount"
    return "ReconCount" if order == MarchOrderId.Intelligence else "AttackCount"


def marches_under_way(game: Game, limit_name: str) -> int:
    """Returns how many marches to which this limit applies are under way."""
    return sum(limit_for(game, unit) == limit_name for unit in game.data.WorldData.Units
               if unit.StateMovingForward or limit_name in BOTH_WAYS and (
                   unit.StateMovingBack or unit.StatePendingDepartureBack))


def check_marches(game: Game, sent: Unit | UnitSendInput) -> None:
    """Refuses a march if too many marches of its kind are under way. The limits come from technologies."""
    limit_name = limit_for(game, sent)
    if limit_name is None:
        return
    limit = sum(getattr(level.UnitCountLimitBonus, limit_name) for _, level in technology_levels(game)
                if level.UnitCountLimitBonus)
    if limit_name == "MonsterAttacksCount":  # Attacks on monsters also have a basic limit.
        limit += game.configuration.data.MonsterData.UnitsMovingOnMonsterLimit
    is_limited = limit_or_none(limit) is not None
    if is_limited and marches_under_way(game, limit_name) >= limit:
        raise Refusal(REFUSALS.get(limit_name, ATTACKS_LIMIT_REACHED), "Moving limit reached")


def army_limit(game: Game, target: int, kind: int = MapObjectTypeId.UserOrLocation) -> float | None:
    """Returns the highest upkeep per hour that an army to this target can have, or None if there is no limit.
    Technologies raise the limit. There is one limit for raid locations and monsters, one for each level of a tower, and
    one for all other targets. Cities have the limit of the highest towers."""
    limits = [level.ArmySizeLimitBonus for _, level in technology_levels(game) if level.ArmySizeLimitBonus]
    if kind != MapObjectTypeId.UserOrLocation:
        return limit_or_none(sum(each.SinglePveLimit for each in limits))
    location = location_note(game, target)
    if location and (location.TowerInfo or location.CityInfo):
        # `TowerLimits` has a limit for each level of a tower. Cities have the limit of the highest level, which is
        # the last one in the list (-1).
        index = location.TowerInfo.Level - 1 if location.TowerInfo else -1
        return limit_or_none(sum(each.TowerLimits[index] for each in limits if index < len(each.TowerLimits)))
    return limit_or_none(sum(each.SinglePvpLimit for each in limits))


def check_deposits(game: Game, target: int) -> None:
    """Refuses the occupation of a deposit if the player's troops already hold too many deposits or are on their way to
    them. A deposit (`DynamicMine`) is a mine with a limited amount of resources."""
    rules = DynamicMinesConfiguration(game.world["Deposits"])
    limit = rules.OccupiedMinesDefaultLimit + int(skill_bonus(game, Skill.HeldDeposits))
    occupied = {unit.TargetUserId for unit in game.data.WorldData.Units
                if unit.OwnerUserId == game.user.Id and unit.StateMovingBack is None
                and unit.TroopsPayload is not None and unit.TroopsPayload.Order == MarchOrderId.Occupation}
    other_locations = [location_note(game, each) for each in occupied if is_location(each) and each != target]
    if sum(location is not None and is_deposit(location) for location in other_locations) >= limit:
        raise Refusal(DEPOSITS_LIMIT_REACHED, "Dynamic mines limit reached")


def check_army_size(game: Game, army: Counts, most: float | None) -> None:
    if most is not None and round(upkeep(game, army)) > most:
        raise Refusal(ARMY_TOO_LARGE, "Troops unit size limit reached")


def bunker_power(game: Game) -> int | None:
    """Returns the power of all troops that the bunker can hide, or None if there is no limit."""
    bunker = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdBunker)
    level = game.configuration.building_level(bunker) if bunker else None
    if level is None or not level.IsAllowHideTroops:
        return 0
    more = effect_bonus(game, Effect.BunkerPower) + wisdom_bonus(game, Wisdom.Bunker)
    return None if level.MaxHideTroopsPower is None else floor((1 + more / 100) * level.MaxHideTroopsPower)


def troops_in_bunker(game: Game) -> Counts:
    """Returns the troops in the bunker."""
    unit = bunker_unit(game)
    return counts_of(unit.TroopsPayload.Troops) if unit else {}


def check_bunker(game: Game, army: Counts) -> None:
    """Refuses the request if the bunker has no room for these troops."""
    most = bunker_power(game)
    if most is None:
        return
    hidden_power = round(power_by_kind(game, troops_in_bunker(game)))
    if ceil(round(power_by_kind(game, army))) > most - hidden_power:
        raise Refusal(ARMY_TOO_LARGE, "The bunker has no room for them")


def leave_full_bunker(game: Game) -> None:
    """Sends troops from the bunker to the base if the bunker now has less room than its troops need, for example
    because an effect has ended."""
    leaving = excess_in_bunker(game)
    if not leaving:
        return
    # The order `Bunker` means here that the troops come from the bunker. At the base, they join the army. Without this
    # order, the effect HideTroops would send them back to the bunker at once.
    moving = TroopsPayload(Order=MarchOrderId.Bunker, RobResources=False, Troops=troops_of(leaving))
    bunker = bunker_unit(game)
    duration = game.configuration.data.BunkerUnitTime // TICKS_PER_MS
    new_unit(game, game.user.Id, game.user.Id, TroopsPayload=moving,
             StateMovingBack=moving_state(game.now, duration))
    take_from(bunker.TroopsPayload.Troops, counts_of(moving.Troops))
    if not counts_of(bunker.TroopsPayload.Troops):
        game.data.WorldData.Units.remove(bunker)


def excess_in_bunker(game: Game) -> Counts:
    """Returns the troops that have to leave the bunker because it is too full, or an empty dictionary. The order in
    which they leave depends on their type, see RANKS."""
    room, counts = bunker_power(game), troops_in_bunker(game)
    power = {kind: power_by_kind(game, {kind: 1}) for kind in counts}  # the room that one soldier of each type needs
    excess = 0 if room is None else sum(power[kind] * number for kind, number in counts.items()) - room
    if excess <= 0:
        return {}
    leaving: Counts = {}
    for kind in sorted(counts, key=lambda kind: (return_order(game, kind), kind)):
        if excess > 0:
            leaving[kind] = min(ceil(excess / power[kind]), counts[kind]) if power[kind] else counts[kind]
            excess -= power[kind] * leaving[kind]
    # If the leaving troops free more room than necessary, `excess` is negative now, and some of them can stay.
    keep_some(game, leaving, power, free_room=-excess)
    return leaving


def keep_some(game: Game, leaving: Counts, power: dict[int, float], free_room: float) -> None:
    """Removes as many troops from `leaving` as still fit into the free room of the bunker. Troops of the highest rank
    stay first. `power` is how much room one soldier of each type needs."""
    for kind in sorted(leaving, key=lambda kind: (-return_order(game, kind), power[kind], kind)):
        if free_room > 0 and power[kind] > 0:
            stays = min(floor(free_room / power[kind]), leaving[kind])
            leaving[kind] -= stays
            free_room -= power[kind] * stays


# If the bunker is too full, troops with a lower rank leave it first. Each group has two ranks. The second one is for
# leaders, who make other troops stronger (`SupportParameters`), and the first one for all others.
RANKS: dict[int, tuple[int, int]] = {
    TroopsGroupId.Infantry: (1, 20), TroopsGroupId.Armoured: (5, 25), TroopsGroupId.Artillery: (10, 30),
    TroopsGroupId.Aerospace: (15, 35)}
SCOUTS, OTHERS = (17, 18), (100, 100)


def return_order(game: Game, kind: int) -> int:
    """Returns a sort key: troops with a lower number leave a full bunker first."""
    info = game.configuration.types[kind].TroopsInfo
    ranks = SCOUTS if info.KindId == TroopsKindId.Recon else RANKS.get(troops_group(game, kind), OTHERS)
    return ranks[info.SupportParameters is not None]


def check_traps(game: Game, kind: SceneObjectType, number: int) -> None:
    """Refuses to order more traps than the player can have. This limit includes traps that are still in production."""
    limit, troops_data = kind.SaleableInfo.Limit, game.data.TroopsData
    if limit is None or kind.TroopsInfo.GroupId != TroopsGroupId.Traps:
        return
    limit += sum(level.TroopsMaxCountBonus.get(kind.Id, 0) for _, level in technology_levels(game))
    stored = counts_of(troops_data.TrapsStorage).get(kind.Id, 0)
    ordered = sum(order.PendingCount for order in troops_data.TroopsFactory.Orders if order.TypeId == kind.Id)
    if stored + ordered + number > limit:
        raise Refusal(OBJECT_LIMIT_REACHED, "Object limit reached")
