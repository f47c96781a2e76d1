"""How strong the player's troops are, with all that helps them, as the client shows it. Others fight as they are."""

from __future__ import annotations

from types import MappingProxyType
from typing import Mapping, NamedTuple

from ..configuration import level_info, level_of
from ..game import Game
from ..heroes.powers import (
    Effect, Tactics, Wisdom, active_generals, character, city_levels, effects, general_power, tactics, vip, wisdom)
from ..map.external_buildings import external_building_level, working
from ..notes import location_note
from ..records.belongings import UserGeneralInfo
from ..records.configuration import BuildingLevelInfo
from ..records.enums import MapObjectTypeId, TroopsGroupId, TroopsKindId
from ..records.player import SceneObject, Unit
from ..records.social import LocationNote
from ..sector.bonuses import building_levels, dragon_effect, technology_levels
from .armies import Counts, defence_power, troops_level, turrets

WORN = 0  # a kind of places for finds
ROCK, PAPER, SCISSORS = 1, 2, 3
BEATEN = {ROCK: SCISSORS, SCISSORS: PAPER, PAPER: ROCK}
WITHOUT_BONUSES = (91, 9900, 9901, 9902, 9903)
SCOUT = 3001
INFANTRY, ARMOURED, ARTILLERY, AIR, SCOUTING = 1, 2, 3, 4, 5  # skills of generals
SECOND = {TroopsGroupId.Infantry2: TroopsGroupId.Infantry, TroopsGroupId.Artillery2: TroopsGroupId.Artillery,
          TroopsGroupId.Armoured2: TroopsGroupId.Armoured, TroopsGroupId.Aerospace2: TroopsGroupId.Aerospace}
SKILLS: dict[int, int] = {
    TroopsGroupId.Infantry: INFANTRY, TroopsGroupId.Armoured: ARMOURED, TroopsGroupId.Artillery: ARTILLERY,
    TroopsGroupId.Aerospace: AIR}


class Side(NamedTuple):
    """Under which names the bonuses are found that help attackers, or defenders."""

    troops: str
    all_troops: str
    city: str
    outside: str
    worn: str
    tier: str
    achievement: str
    effect: Effect
    of_dragon: Effect
    wisdom: Wisdom
    of_group: dict[int, Wisdom]
    tactics: dict[int, Tactics]
    generals: tuple[int, ...]


ATTACK = Side(
    "TroopsAttackBonus", "TroopsAttackBonusGlobal", "TroopsAttackBonusPercent", "AttackBonus", "AttackBonus", "AttackBonus",
    "AttackBonus", Effect.Attack, Effect.DragonAttack, Wisdom.Attack,
    {TroopsGroupId.Infantry: Wisdom.InfantryAttack, TroopsGroupId.Armoured: Wisdom.ArmouredAttack,
     TroopsGroupId.Artillery: Wisdom.ArtilleryAttack, TroopsGroupId.Aerospace: Wisdom.AirAttack},
    {TroopsGroupId.Aerospace: Tactics.AirAttack, TroopsGroupId.Artillery: Tactics.ArtilleryAttack},
    (1001, 4001, 6001, 8001, 13000))
DEFENCE = Side(
    "TroopsDefBonus", "TroopsDefenceBonusGlobal", "TroopsDefenceBonusPercent", "DefenceBonus", "DefenseBonus", "DefenceBonus",
    "DefenseBonus", Effect.Defence, Effect.DragonDefence, Wisdom.Defence,
    {TroopsGroupId.Infantry: Wisdom.InfantryDefence, TroopsGroupId.Armoured: Wisdom.ArmouredDefence,
     TroopsGroupId.Artillery: Wisdom.ArtilleryDefence, TroopsGroupId.Aerospace: Wisdom.AirDefence},
    {TroopsGroupId.Aerospace: Tactics.AirDefence, TroopsGroupId.Artillery: Tactics.ArtilleryDefence},
    (2001, 5001, 7001, 9001, 14000))


class Scene(NamedTuple):
    """Where they fight, and who leads them there."""

    generals: tuple[UserGeneralInfo, ...] = ()
    at_home: bool = False
    in_raid: bool = False
    at_tower: bool = False
    at_city: bool = False
    at_deposit: bool = False
    fortified: Mapping[int, int] = MappingProxyType({})  # by how many percent the tower helps each group
    advantage: float = 1.0  # of the generals, by their element


HOME = Scene(at_home=True)


def scene_of(game: Game, unit: Unit) -> Scene:
    squad, held = unit.TroopsPayload.GeneralsSquad, game.data.GeneralsData
    generals = tuple(each for each in held.GeneralCollection if each.Id in squad.GeneralIds) if squad and held else ()
    note = (location_note(game, unit.TargetUserId) if unit.TargetUserId < 0 else None) or LocationNote()
    return Scene(generals, in_raid=unit.TargetTypeId == MapObjectTypeId.RaidLocation,
                 at_tower=note.TowerInfo is not None, at_city=note.CityInfo is not None)


def led(game: Game, counts: Counts, side: str) -> float:
    """What troops gain by those who lead them, who begin with the ones that gain most."""
    total = 0.0
    for kind, number in counts.items():
        support = game.configuration.types[kind].TroopsInfo.SupportParameters
        room = number * support.Capacity if support else 0
        for item in sorted(getattr(support, side), key=lambda item: -item.Bonus) if room else ():
            taken = min(counts.get(item.TroopsTypeId, 0), room)
            total, room = total + taken * item.Bonus, room - taken
    return total


def attack_of(game: Game, counts: Counts, scene: Scene) -> float:
    built = building_levels(game)
    return led(game, counts, "Attack") + sum(number * troops_level(game, kind).BattleParameters.Attack
               * (1 + (bonus(game, kind, scene, ATTACK, built) + gems(game, kind, None)) / 100)
               * (1 + lead(game, kind, scene, ATTACK) / 100) for kind, number in counts.items())


def defence_of(game: Game, counts: Counts, scene: Scene) -> float:
    """Against attackers of all groups alike."""
    total, built = led(game, counts, "Defense"), building_levels(game)
    for kind, number in counts.items():
        common = bonus(game, kind, scene, DEFENCE, built)
        items = list(troops_level(game, kind).BattleParameters.Defense)
        average = sum(item.Defense * (1 + (common + gems(game, kind, item.TroopsGroupId)) / 100)
                      for item in items) / len(items)
        total += number * average * (1 + lead(game, kind, scene, DEFENCE) / 100)
    return total


def bonus(game: Game, kind: int, scene: Scene, side: Side, built: list[tuple[SceneObject, BuildingLevelInfo]]) -> float:
    """Returns the bonus in percent for one type of troops, without gems and generals. `built` has the buildings of the
    base. A base has hundreds of them, so the caller finds them once for all types."""
    if kind in WITHOUT_BONUSES:
        return 0.0
    own, group = game.configuration.types[kind].TroopsInfo.GroupId, troops_group(game, kind)
    total = getattr(character(game), side.troops).get(kind, 0.0)
    for _, level in technology_levels(game):
        total += getattr(level, side.troops).get(kind, 0) + level.TroopsBonus.get(kind, 0)
    for _, building_level in built:
        total += getattr(building_level, side.troops).get(kind, 0) + getattr(building_level, side.all_troops)
    for building in working(game):
        outside = external_building_level(game, building).TroopsBonus
        total += getattr(outside, side.outside).get(kind, 0) if outside else 0
    total += sum(getattr(level, side.city) for level in city_levels(game) if own in level.AffectedTroopsGroupIds)
    total += tactics(game, side.tactics[own]) if own in side.tactics else 0
    total += for_all(game, side) + worn(game, kind, side) + tier_level(game, kind, side)
    total += wisdom(game, side.of_group[group]) if group in side.of_group else 0
    if side is DEFENCE:
        total += fortified_for(game, kind, scene)
        total += vip(game, "DefenceBonusOnDynamicMines") if scene.at_deposit else 0
        total += wisdom(game, Wisdom.TowerDefence) if scene.at_tower else 0
        total += wisdom(game, Wisdom.CityDefence) if scene.at_city else 0
        return total + (vip(game, "DefenceBonusOnSector") if scene.at_home else 0)
    if scene.at_tower:
        total += vip(game, "AttackBonusOnTowers") + wisdom(game, Wisdom.TowerAttack)
    if scene.at_city:
        total += vip(game, "AttackBonusOnCities") + wisdom(game, Wisdom.CityAttack)
    return total


def fortified_for(game: Game, kind: int, scene: Scene) -> int:
    return scene.fortified.get(game.configuration.types[kind].TroopsInfo.GroupId, 0)


def for_all(game: Game, side: Side) -> float:
    """Whatever troops they are."""
    return (effects(game, side.effect, Effect.AttackAndDefence) + dragon_effect(game, side.of_dragon)
            + vip(game, side.worn) + wisdom(game, Wisdom.AttackAndDefence, side.wisdom) + achievements(game, side))


def achievements(game: Game, side: Side) -> float:
    """Of the alliances that the player was in."""
    kinds = {kind.TypeId: kind.LevelInfos for kind in game.configuration.data.AllianceData.AchievementTypes}
    reached = [kinds[each.TypeId][each.ActiveLevel - 1] for each in game.data.StatsData.AllianceAchievementsExtended
               if each.ActiveLevel and each.ActiveLevel <= len(kinds.get(each.TypeId, ()))]
    return sum(getattr(level.BonusInfo, side.achievement) for level in reached if level.BonusInfo)


def tier_level(game: Game, kind: int, side: Side) -> int:
    """What the player has made of the rank of such troops."""
    rules, held = game.configuration.data.TroopsTiersData, game.data.TroopsData.TiersLevelInfo
    found = next((held.get(each.Id) for each in rules.TroopsTiers if kind in each.AffectedTroopsTypeIds), None)
    return getattr(found, side.tier) if found else 0


def worn(game: Game, kind: int, side: Side) -> float:
    """Of the finds that the hero wears. None helps while one of them has no place."""
    held, slots, total = game.data.InventoryData, game.configuration.data.InventoryData.InventorySlots, 0.0
    for item in held.InventoryItemsById.values() if held else ():
        found = game.configuration.types.get(item.TypeId)
        if item.InventoryItemInfo.Sealed or not found or kind not in found.InventoryItemInfo.AffectedTroopsTypeIds:
            continue
        place = item.InventoryItemInfo.SlotId
        if place is None or held.InventorySlotsById.get(place) is None:
            return 0.0
        if slots.find(Id=place, Kind=WORN) is not None:
            levels = list(found.InventoryItemInfo.LevelInfos)[:level_of(item) + 1]
            total += getattr(item.InventoryItemInfo, f"Base{side.worn}")
            total += sum(getattr(level, side.worn) for level in levels)
    return total


def gems(game: Game, kind: int, against: int | None) -> float:
    """None for attacks; in defence they help defenders, and some of them only against one group of attackers."""
    if kind in WITHOUT_BONUSES or not game.data.GemData:
        return 0.0
    if against is not None and game.configuration.types[kind].TroopsInfo.KindId != TroopsKindId.Defensive:
        return 0.0
    member = "AttackBonus" if against is None else GEM_DEFENCE.get(against)
    types = game.configuration.types
    known = [(types[gem.TypeId].GemInfo, level_of(gem)) for gem in game.data.GemData.ActiveGems if gem.TypeId in types]
    return sum(getattr(level_info(info, level).Bonus, member) for info, level in known
               if member and kind in info.AffectedTypes and level_info(info, level))


GEM_DEFENCE: dict[int, str] = {
    TroopsGroupId.Infantry: "DefenceInfantryBonus", TroopsGroupId.Artillery: "DefenceArtilleryBonus",
    TroopsGroupId.Armoured: "DefenceArmouredBonus", TroopsGroupId.Aerospace: "DefenceAerospaceBonus"}


def troops_group(game: Game, kind: int) -> int:
    group = game.configuration.types[kind].TroopsInfo.GroupId
    return SECOND.get(group, group)


def lead(game: Game, kind: int, scene: Scene, side: Side) -> float:
    """Of the generals who go along, and in defence of the best of those who guard the base."""
    if kind in WITHOUT_BONUSES:
        return 0.0
    total = sum(leads(game, kind, general) for general in scene.generals if general.TypeId in side.generals)
    if side is DEFENCE and (scene.at_home or scene.in_raid) and (at_home := defending_generals(game)):
        total += leads(game, kind, max(at_home, key=lambda general: all_skills(game, general)))
    return total * scene.advantage


def defending_generals(game: Game) -> list[UserGeneralInfo]:
    """Who help those that defend the base."""
    return [general for general in active_generals(game) if general.TypeId in DEFENCE.generals]


def spying(game: Game) -> float:
    """By how many percent the best general at home helps the scouts there."""
    return max((general_power(game, general, SCOUTING) for general in active_generals(game)), default=0.0)


def advantage(game: Game, general: UserGeneralInfo | None, other: UserGeneralInfo | None) -> float:
    """A general does more against one whose element his own beats, and against troops without a general."""
    beats = general and (other is None or BEATEN.get(general.Element) == other.Element)
    return game.configuration.data.GeneralsData.ElementDominationCoef if beats else 1.0


def defence_under(game: Game, counts: Counts, general: UserGeneralInfo, factor: float) -> float:
    """Of others, whom their general helps."""
    return sum(defence_power(game, {kind: number}) * (1 + leads(game, kind, general) * factor / 100)
               for kind, number in counts.items())


def leads(game: Game, kind: int, general: UserGeneralInfo) -> float:
    if game.configuration.types[kind].TroopsInfo.KindId == TroopsKindId.Recon:
        if general.TypeId in ATTACK.generals:
            return 0.0
        if general.TypeId == SCOUT:
            return general_power(game, general, SCOUTING)
    skill = SKILLS.get(troops_group(game, kind))
    return general_power(game, general, skill) if skill else 0.0


def all_skills(game: Game, general: UserGeneralInfo) -> float:
    known = game.configuration.data.GeneralsData.GeneralTypeInfos.get(general.TypeId).SkillTypes
    return sum(general_power(game, general, skill) for skill in known)


def base_defence(game: Game) -> float:
    """Of turrets, of watchtowers outside and of traps."""
    built = defence_power(game, turrets(game))
    for building in working(game):
        robot = external_building_level(game, building).RobotInfo
        if robot and robot.TroopsTypeId in game.configuration.types:
            built += int(defence_power(game, {robot.TroopsTypeId: 1}))
    return built * (1 + (for_all(game, DEFENCE) + vip(game, "DefenceBonusOnSector")) / 100) + traps(game)


def traps(game: Game) -> float:
    held, total = game.data.TroopsData.TrapsStorage, 0.0
    for kind, number in held.CountByType.items() if held else ():
        best = max(item.Defense for item in troops_level(game, kind).BattleParameters.Defense)
        helped = sum(level.TroopsBonus.get(kind, 0) for _, level in technology_levels(game))
        total += number * best * (1 + helped / 100)
    return total


def base_defence_bonus(game: Game) -> float:
    """By how many percent buildings, the look of the base and the defence centre help whoever fights there."""
    bought, by_dragon = effects(game, Effect.BaseDefence), dragon_effect(game, Effect.DragonBaseDefence)
    built = sum(level.DefenceBonusPoints for building, level in building_levels(game)
                if not building.BuildingInfo.Broken)
    skins, learned = game.data.CitySkinsData, game.data.DefenseCenterData
    lent = skins.TemporarySectorSkinData and skins.TemporarySectorSkinData.CurrentActiveSkin if skins else None
    seen = lent.SkinTypeId if lent and skins.CurrentSkinTypeId < 0 else skins.CurrentSkinTypeId if skins else None
    skin = game.configuration.data.SectorSkinTypes.find(Id=seen)
    center = sum(game.configuration.types[each.TypeId].DefenseCenterTechInfo.LevelInfos[level_of(each) - 1].SectorDefenceBonus
                 for each in (learned.Technologies if learned else ()) if level_of(each))
    extra = (skin.DefenceBonusPoints if skin else 0) + center
    return (built * (1 + (bought + by_dragon) / 100) + extra * (1 + bought / 100)) / 100
