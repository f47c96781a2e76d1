"""The strength of the player's troops with all bonuses, as the client shows it. Other players' troops have no
bonuses."""

from __future__ import annotations

from types import MappingProxyType
from typing import Mapping, NamedTuple

from ..configuration import level_info, level_of
from ..game import Game
from ..heroes.powers import (
    Effect, Tactics, Wisdom, active_generals, city_levels, effect_bonus, general_power, hero_type, tactics_bonus,
    vip_bonus, wisdom_bonus)
from ..map.external_buildings import external_building_level, working_buildings
from ..notes import location_note
from ..records.belongings import UserGeneralInfo
from ..records.configuration import BuildingLevelInfo
from ..records.enums import MapObjectTypeId, TroopsGroupId, TroopsKindId
from ..records.player import SceneObject, Unit
from ..records.social import LocationNote
from ..sector.bonuses import building_levels, dragon_effect, technology_levels
from .armies import Counts, defence_power, troops_level, turret_troops

WORN = 0  # the type of inventory slots whose items the hero wears
ROCK, PAPER, SCISSORS = 1, 2, 3  # the elements of generals
BEATEN = {ROCK: SCISSORS, SCISSORS: PAPER, PAPER: ROCK}  # element -> element that it beats
WITHOUT_BONUSES = (91, 9900, 9901, 9902, 9903)  # Bonuses don't make these strategy troops and missiles stronger.
SCOUT = 3001  # the type of general who makes scouts stronger
INFANTRY, ARMOURED, ARTILLERY, AIR, SCOUTING = 1, 2, 3, 4, 5  # skills of generals
# Some groups of troops have a second group, for example Infantry and Infantry2. Skills for the first group also help
# the second one. For each second group, this table has the first one.
FIRST_GROUPS = {TroopsGroupId.Infantry2: TroopsGroupId.Infantry, TroopsGroupId.Artillery2: TroopsGroupId.Artillery,
                TroopsGroupId.Armoured2: TroopsGroupId.Armoured, TroopsGroupId.Aerospace2: TroopsGroupId.Aerospace}
# Group of troops -> skill of generals that makes it stronger.
GROUP_SKILLS: dict[int, int] = {
    TroopsGroupId.Infantry: INFANTRY, TroopsGroupId.Armoured: ARMOURED, TroopsGroupId.Artillery: ARTILLERY,
    TroopsGroupId.Aerospace: AIR}


class Side(NamedTuple):
    """The bonuses for one side of a battle: attackers or defenders. The texts are the names of fields."""

    troops: str  # of the hero, technologies and buildings, for each type of troops
    all_troops: str  # of buildings, for all types
    city: str  # of the alliance's city
    bonus: str  # of worn items, the VIP level, tiers of troops, achievements, and the player's buildings on the map
    effect: Effect
    of_dragon: Effect
    wisdom: Wisdom
    of_group: dict[int, Wisdom]
    tactics: dict[int, Tactics]
    generals: tuple[int, ...]  # the types of generals who help this side


ATTACK = Side(
    troops="TroopsAttackBonus", all_troops="TroopsAttackBonusGlobal", city="TroopsAttackBonusPercent",
    bonus="AttackBonus", effect=Effect.Attack, of_dragon=Effect.DragonAttack, wisdom=Wisdom.Attack,
    of_group={TroopsGroupId.Infantry: Wisdom.InfantryAttack, TroopsGroupId.Armoured: Wisdom.ArmouredAttack,
              TroopsGroupId.Artillery: Wisdom.ArtilleryAttack, TroopsGroupId.Aerospace: Wisdom.AirAttack},
    tactics={TroopsGroupId.Aerospace: Tactics.AirAttack, TroopsGroupId.Artillery: Tactics.ArtilleryAttack},
    generals=(1001, 4001, 6001, 8001, 13000))
DEFENCE = Side(
    troops="TroopsDefBonus", all_troops="TroopsDefenceBonusGlobal", city="TroopsDefenceBonusPercent",
    bonus="DefenceBonus", effect=Effect.Defence, of_dragon=Effect.DragonDefence, wisdom=Wisdom.Defence,
    of_group={TroopsGroupId.Infantry: Wisdom.InfantryDefence, TroopsGroupId.Armoured: Wisdom.ArmouredDefence,
              TroopsGroupId.Artillery: Wisdom.ArtilleryDefence, TroopsGroupId.Aerospace: Wisdom.AirDefence},
    tactics={TroopsGroupId.Aerospace: Tactics.AirDefence, TroopsGroupId.Artillery: Tactics.ArtilleryDefence},
    generals=(2001, 5001, 7001, 9001, 14000))


class Scene(NamedTuple):
    """The place of a battle, and the generals who lead the troops."""

    generals: tuple[UserGeneralInfo, ...] = ()
    at_home: bool = False
    in_raid: bool = False
    at_tower: bool = False
    at_city: bool = False
    at_deposit: bool = False
    fortified: Mapping[int, int] = MappingProxyType({})  # the bonus of the tower in percent for each group of troops
    advantage: float = 1.0  # the factor by which the element of the general raises the strength


HOME = Scene(at_home=True)


def scene_of(game: Game, unit: Unit) -> Scene:
    """Returns the circumstances that change the strength of a marching unit's troops: its generals and the type of its
    target."""
    squad = unit.TroopsPayload.GeneralsSquad
    generals_data = game.data.GeneralsData
    generals: tuple[UserGeneralInfo, ...] = ()
    if squad and generals_data:
        generals = tuple(each for each in generals_data.GeneralCollection if each.Id in squad.GeneralIds)
    location = location_note(game, unit.TargetUserId) or LocationNote()
    return Scene(generals, in_raid=unit.TargetTypeId == MapObjectTypeId.RaidLocation,
                 at_tower=location.TowerInfo is not None, at_city=location.CityInfo is not None)


def leadership_strength(game: Game, counts: Counts, side: str) -> float:
    """Some types of troops are leaders, who make other types stronger. Returns the strength that all leaders in the
    army add. A leader can lead only a limited number of troops, so those that gain most from it come first. Leaders of
    different types can lead the same troops. `side` is "Attack" or "Defence"."""
    total = 0.0
    for kind, number in counts.items():
        support = game.configuration.types[kind].TroopsInfo.SupportParameters
        remaining_capacity = number * support.Capacity if support else 0
        if not remaining_capacity:
            continue
        for item in sorted(getattr(support, side), key=lambda item: -item.Bonus):
            led = min(counts.get(item.TroopsTypeId, 0), remaining_capacity)
            total += led * item.Bonus
            remaining_capacity -= led
    return total


def attack_of(game: Game, counts: Counts, scene: Scene) -> float:
    """Returns the attack of the player's troops with all bonuses. These include the strength that some troops give to
    others (leadership_strength()), and the bonus from generals (leadership_bonus())."""
    built = building_levels(game)

    def attack_of_type(kind: int, number: int) -> float:
        bonus = troop_bonus(game, kind, scene, ATTACK, built) + gem_bonus(game, kind, against=None)
        return (number * troops_level(game, kind).BattleParameters.Attack * (1 + bonus / 100)
                * (1 + leadership_bonus(game, kind, scene, ATTACK) / 100))

    return leadership_strength(game, counts, "Attack") + sum(
        attack_of_type(kind, number) for kind, number in counts.items())


def defence_of(game: Game, counts: Counts, scene: Scene) -> float:
    """Returns the defence of the player's troops with all bonuses. Troops defend themselves better against some groups
    of attackers than against others. The result uses the average over all groups."""
    total = leadership_strength(game, counts, "Defence")
    built = building_levels(game)
    for kind, number in counts.items():
        bonus_against_all = troop_bonus(game, kind, scene, DEFENCE, built)
        defences = list(troops_level(game, kind).BattleParameters.Defence)
        average = sum(each.Defence * (1 + (bonus_against_all + gem_bonus(game, kind, each.TroopsGroupId)) / 100)
                      for each in defences) / len(defences)
        total += number * average * (1 + leadership_bonus(game, kind, scene, DEFENCE) / 100)
    return total


def troop_bonus(game: Game, kind: int, scene: Scene, side: Side,
                built: list[tuple[SceneObject, BuildingLevelInfo]]) -> float:
    """Returns the bonus in percent for one type of troops, without gems and generals. `side` is ATTACK or DEFENCE, and
    names the fields that contain the bonuses for this side, for example "TroopsAttackBonus". `built` has the buildings
    of the base. There can be hundreds of them, so the caller finds them once for all types of troops."""
    if kind in WITHOUT_BONUSES:
        return 0.0
    own_group = game.configuration.types[kind].TroopsInfo.GroupId
    # For the troops of Infantry2, for example, `own_group` is Infantry2, and `main_group` is Infantry. Wisdom skills
    # for Infantry help both groups.
    main_group = troops_group(game, kind)
    total = getattr(hero_type(game), side.troops).get(kind, 0.0)
    for _, level in technology_levels(game):
        total += getattr(level, side.troops).get(kind, 0) + level.TroopsBonus.get(kind, 0)
    for _, building_level in built:
        total += getattr(building_level, side.troops).get(kind, 0) + getattr(building_level, side.all_troops)
    for building in working_buildings(game):
        outside = external_building_level(game, building).TroopsBonus
        total += getattr(outside, side.bonus).get(kind, 0) if outside else 0
    total += sum(getattr(level, side.city) for level in city_levels(game) if own_group in level.AffectedTroopsGroupIds)
    total += tactics_bonus(game, side.tactics[own_group]) if own_group in side.tactics else 0
    total += bonus_for_all_troops(game, side) + equipment_bonus(game, kind, side) + tier_bonus(game, kind, side)
    total += wisdom_bonus(game, side.of_group[main_group]) if main_group in side.of_group else 0
    # The place of the battle, such as a tower, can bring further bonuses.
    if side is DEFENCE:
        total += fortified_for(game, kind, scene)
        total += vip_bonus(game, "DefenceBonusOnDynamicMines") if scene.at_deposit else 0
        total += wisdom_bonus(game, Wisdom.TowerDefence) if scene.at_tower else 0
        total += wisdom_bonus(game, Wisdom.CityDefence) if scene.at_city else 0
        return total + (vip_bonus(game, "DefenceBonusOnSector") if scene.at_home else 0)
    if scene.at_tower:
        total += vip_bonus(game, "AttackBonusOnTowers") + wisdom_bonus(game, Wisdom.TowerAttack)
    if scene.at_city:
        total += vip_bonus(game, "AttackBonusOnCities") + wisdom_bonus(game, Wisdom.CityAttack)
    return total


def fortified_for(game: Game, kind: int, scene: Scene) -> int:
    return scene.fortified.get(game.configuration.types[kind].TroopsInfo.GroupId, 0)


def bonus_for_all_troops(game: Game, side: Side) -> float:
    """Returns the bonus in percent for all types of troops."""
    return (effect_bonus(game, side.effect, Effect.AttackAndDefence) + dragon_effect(game, side.of_dragon)
            + vip_bonus(game, side.bonus) + wisdom_bonus(game, Wisdom.AttackAndDefence, side.wisdom)
            + achievement_bonus(game, side))


def achievement_bonus(game: Game, side: Side) -> float:
    """Returns the bonus in percent from achievements of the alliances that the player was in."""
    kinds = {kind.TypeId: kind.LevelInfos for kind in game.configuration.data.AllianceData.AchievementTypes}
    reached = [kinds[each.TypeId][each.ActiveLevel - 1] for each in game.data.StatsData.AllianceAchievementsExtended
               if each.ActiveLevel and each.ActiveLevel <= len(kinds.get(each.TypeId, ()))]
    return sum(getattr(level.BonusInfo, side.bonus) for level in reached if level.BonusInfo)


def tier_bonus(game: Game, kind: int, side: Side) -> int:
    """Returns the bonus in percent that the player has chosen for the tier of these troops."""
    rules = game.configuration.data.TroopsTiersData
    tier_levels = game.data.TroopsData.TiersLevelInfo
    found = next((tier_levels.get(each.Id) for each in rules.TroopsTiers if kind in each.AffectedTroopsTypeIds), None)
    return getattr(found, side.bonus) if found else 0


def equipment_bonus(game: Game, kind: int, side: Side) -> float:
    """Returns by how many percent the hero's equipment makes this type of troops stronger. Careful: if the player has a
    single item for these troops that isn't in any slot, the result is 0, even if the hero wears other items for them.
    The client calculates the bonus in this way, and the server must get the same result."""
    inventory = game.data.InventoryData
    slots = game.configuration.data.InventoryData.InventorySlots
    total = 0.0
    for item in inventory.InventoryItemsById.values() if inventory else ():
        item_type = game.configuration.types.get(item.TypeId)
        if item.InventoryItemInfo.Sealed or not item_type:
            continue
        if kind not in item_type.InventoryItemInfo.AffectedTroopsTypeIds:
            continue
        slot_id = item.InventoryItemInfo.SlotId
        if slot_id is None or inventory.InventorySlotsById.get(slot_id) is None:
            return 0.0
        if slots.find(Id=slot_id, Kind=WORN) is not None:
            levels = list(item_type.InventoryItemInfo.LevelInfos)[:level_of(item) + 1]
            total += getattr(item.InventoryItemInfo, f"Base{side.bonus}")
            total += sum(getattr(level, side.bonus) for level in levels)
    return total


def gem_bonus(game: Game, kind: int, against: int | None) -> float:
    """Returns by how many percent the player's gems make this type of troops stronger. `against` is the group of the
    attackers if the troops defend, and None if they attack. In a defence, gems help only defensive troops, and some
    gems help only against some groups."""
    if kind in WITHOUT_BONUSES or not game.data.GemData:
        return 0.0
    if against is not None and game.configuration.types[kind].TroopsInfo.KindId != TroopsKindId.Defensive:
        return 0.0
    bonus_name = "AttackBonus" if against is None else GEM_DEFENCE.get(against)
    if bonus_name is None:  # No gem helps against this group.
        return 0.0
    types = game.configuration.types
    gems = [(types[gem.TypeId].GemInfo, level_of(gem)) for gem in game.data.GemData.ActiveGems if gem.TypeId in types]
    return sum(getattr(level_info(info, level).Bonus, bonus_name) for info, level in gems
               if kind in info.AffectedTypes and level_info(info, level))


GEM_DEFENCE: dict[int, str] = {
    TroopsGroupId.Infantry: "DefenceInfantryBonus", TroopsGroupId.Artillery: "DefenceArtilleryBonus",
    TroopsGroupId.Armoured: "DefenceArmouredBonus", TroopsGroupId.Aerospace: "DefenceAerospaceBonus"}


def troops_group(game: Game, kind: int) -> int:
    """Returns the group of a type of troops, or the first group if it is a second one, such as Infantry2."""
    group = game.configuration.types[kind].TroopsInfo.GroupId
    return FIRST_GROUPS.get(group, group)


def leadership_bonus(game: Game, kind: int, scene: Scene, side: Side) -> float:
    """Returns the bonus in percent that the generals who lead an army give to its troops of this type. In the defence
    of the base or of a raid location, the best general at the base helps too. The bonus is higher if the element of the
    leading general beats that of the enemy's general."""
    if kind in WITHOUT_BONUSES:
        return 0.0
    total = sum(bonus_from_general(game, kind, general)
                for general in scene.generals if general.TypeId in side.generals)
    at_home = defending_generals(game) if side is DEFENCE and (scene.at_home or scene.in_raid) else []
    if at_home:
        total += bonus_from_general(game, kind, max(at_home, key=lambda general: sum_of_skills(game, general)))
    return total * scene.advantage


def defending_generals(game: Game) -> list[UserGeneralInfo]:
    """Returns the generals who help to defend the base."""
    return [general for general in active_generals(game) if general.TypeId in DEFENCE.generals]


def strength_of_scouts(game: Game, scouts: Counts) -> float:
    """Returns the strength of the scouts at the player's base. This is their number, raised by the bonuses for their
    types and by the best general at the base."""
    built = building_levels(game)
    strength = sum(number * (1 + (troop_bonus(game, kind, HOME, ATTACK, built)
                                  + gem_bonus(game, kind, against=None)) / 100) for kind, number in scouts.items())
    best_general = max((general_power(game, general, SCOUTING) for general in active_generals(game)), default=0.0)
    return strength * (1 + best_general / 100)


def advantage(game: Game, general: UserGeneralInfo | None, other: UserGeneralInfo | None) -> float:
    """Returns the factor by which a general helps. It is higher if the general's element beats that of the enemy's
    general, and against troops without a general."""
    beats = general and (other is None or BEATEN.get(general.Element) == other.Element)
    return game.configuration.data.GeneralsData.ElementDominationFactor if beats else 1.0


def defence_under(game: Game, counts: Counts, general: UserGeneralInfo, factor: float) -> float:
    """Returns the defence of another player's troops with the bonus of their general."""
    return sum(defence_power(game, {kind: number}) * (1 + bonus_from_general(game, kind, general) * factor / 100)
               for kind, number in counts.items())


def bonus_from_general(game: Game, kind: int, general: UserGeneralInfo) -> float:
    """Returns the bonus in percent that a general gives to this type of troops. Most bonuses come from the general's
    skill for the group of the troops. For scouts there are two exceptions: a scout general gives the bonus of the skill
    SCOUTING, and generals for attacks give none."""
    if game.configuration.types[kind].TroopsInfo.KindId == TroopsKindId.Recon:
        if general.TypeId in ATTACK.generals:
            return 0.0
        if general.TypeId == SCOUT:
            return general_power(game, general, SCOUTING)
    skill = GROUP_SKILLS.get(troops_group(game, kind))
    return general_power(game, general, skill) if skill else 0.0


def sum_of_skills(game: Game, general: UserGeneralInfo) -> float:
    skill_types = game.configuration.data.GeneralsData.GeneralTypeInfos.get(general.TypeId).SkillTypes
    return sum(general_power(game, general, skill) for skill in skill_types)


def base_defence(game: Game) -> float:
    """Returns the defence of the base without its troops: turrets, traps, and robots of the player's buildings on the
    map. The bonus in percent doesn't apply to the traps, because they have bonuses of their own."""
    total = defence_power(game, turret_troops(game))
    for building in working_buildings(game):
        robot = external_building_level(game, building).RobotInfo
        if robot and robot.TroopsTypeId in game.configuration.types:
            total += int(defence_power(game, {robot.TroopsTypeId: 1}))
    percents = bonus_for_all_troops(game, DEFENCE) + vip_bonus(game, "DefenceBonusOnSector")
    return total * (1 + percents / 100) + trap_defence(game)


def trap_defence(game: Game) -> float:
    """Returns the defence of the traps."""
    traps, total = game.data.TroopsData.TrapsStorage, 0.0
    for kind, number in traps.CountByType.items() if traps else ():
        best = max(item.Defence for item in troops_level(game, kind).BattleParameters.Defence)
        helped = sum(level.TroopsBonus.get(kind, 0) for _, level in technology_levels(game))
        total += number * best * (1 + helped / 100)
    return total


def base_defence_bonus(game: Game) -> float:
    """Returns the bonus in percent for the defence of the base. Buildings, the skin of the base and the defence centre
    give points for it, and 100 points make one percent. One effect raises all points. An effect of the dragon raises
    only the points of the buildings."""
    by_effect = effect_bonus(game, Effect.BaseDefence)
    by_dragon = dragon_effect(game, Effect.DragonBaseDefence)
    of_buildings = sum(level.DefenceBonusPoints for building, level in building_levels(game)
                       if not building.BuildingInfo.Broken)
    skin = game.configuration.data.SectorSkinTypes.find(Id=shown_skin(game))
    of_skin_and_center = (skin.DefenceBonusPoints if skin else 0) + defense_center_bonus(game)
    return (of_buildings * (1 + (by_effect + by_dragon) / 100) + of_skin_and_center * (1 + by_effect / 100)) / 100


def shown_skin(game: Game) -> int:
    """Returns the type of the skin that the base has now. The base shows a temporary skin only while no permanent skin
    is active."""
    skins = game.data.CitySkinsData
    temporary = skins.TemporarySectorSkinData and skins.TemporarySectorSkinData.CurrentActiveSkin
    return temporary.SkinTypeId if temporary and skins.CurrentSkinTypeId < 0 else skins.CurrentSkinTypeId


def defense_center_bonus(game: Game) -> float:
    """Returns the bonus in percent from technologies of the defence centre."""
    total = 0.0
    for technology in game.data.DefenseCenterData.Technologies if game.data.DefenseCenterData else ():
        if level_of(technology):
            levels = game.configuration.types[technology.TypeId].DefenseCenterTechInfo.LevelInfos
            total += levels[level_of(technology) - 1].SectorDefenceBonus
    return total
