"""Bonuses in percent from wisdom, skills, effects, VIP levels and the alliance."""

from __future__ import annotations

from enum import IntEnum
from typing import Iterable, Iterator

from ..game import Game
from ..records.alliance import AllianceTacticsEffect
from ..records.belonging_types import CharacterInfo
from ..records.belongings import UserGeneralInfo
from ..records.cities import AllianceCityTechnologyLevelInfo
from ..records.enums import Effect, MapObjectTypeId, MarchOrderId
from ..records.heroes import SkillType
from ..records.market import EffectInfo
from ..records.player import EffectData, EffectItem, EffectItemState, PeriodicEffectActionState, Unit
from ..times import SECOND_MS, TICKS_PER_MS

USUAL_CHARACTER = 1  # the type of hero that players have at first
BUFF = 0  # the `ApplyingType` of tactics effects that help
ACTIVE = 100  # the state of a running effect
OF_THE_DAY = 16  # Effects from daily prizes are used up first.
ROBBERIES_WITH_MORE = 10  # the number of robberies for which an effect raises the loot


class Wisdom(IntEnum):
    Construction = 1
    Research = 2
    InfantryAttack = 3
    InfantryDefence = 4
    ArmouredAttack = 5
    ArmouredDefence = 6
    ArtilleryAttack = 7
    ArtilleryDefence = 8
    AirAttack = 9
    AirDefence = 10
    Attack = 11
    Defence = 12
    AttackAndDefence = 13
    Uranium = 14
    Titanite = 15
    Money = 16
    AllResources = 17
    Deposits = 18
    MarchSpeed = 19
    Load = 20
    Bunker = 22
    CityAttack = 23
    CityDefence = 24
    Upkeep = 25
    HospitalRoom = 26
    HealingSpeed = 27
    TowerAttack = 28
    TowerDefence = 29


class Skill(IntEnum):
    MarchSpeed = 1
    Training = 2
    Upkeep = 3
    Research = 4
    HeldDeposits = 7
    Robberies = 10


class Tactics(IntEnum):
    AirAttack = 1
    ArtilleryAttack = 2
    AirDefence = 3
    ArtilleryDefence = 4
    MarchSpeed = 5
    Influence = 8


# If the player uses another item of the same type, the running effect usually gets longer. These effects start anew
# instead, and their remaining time is lost. The client asks the player first.
ALWAYS_ANEW = (Effect.BunkerPower,)


def wisdom_bonus(game: Game, *kinds: Wisdom) -> float:
    """Returns the sum of the bonuses of these types from the player's active wisdom skills, in percent."""
    wisdom_data = game.data.WisdomSkillsData
    levels = game.configuration.data.WisdomSkillsData
    if not game.has_feature("wisdom_skills") or not wisdom_data or not levels:
        return 0
    active_ids = {skill.Id for skill in wisdom_data.ActiveWisdomSkills}
    active_skills = [skill for level in levels.WisdomSkillTree.values() for skill in level.Skills
                     if skill.Id in active_ids]
    return sum(bonus.Percents for skill in active_skills for bonus in skill.ProvidedBonuses if bonus.Type in kinds)


def vip_bonus(game: Game, bonus: str) -> float:
    """Returns a bonus of the player's VIP level, or 0 if the VIP time is over."""
    vip_data = game.data.VipData
    state = vip_data.ActiveState if vip_data else None
    if state is None or (state.EndTime or 0) <= game.now:
        return 0
    level = game.configuration.data.VipData.VipLevels.find(Level=vip_data.VipLevel)
    return getattr(level, bonus) if level else 0


def skill_levels(game: Game, kind: Skill) -> Iterator[tuple[SkillType, float]]:
    """Yields the player's skills of a kind with their values."""
    rules = game.configuration.data.SkillData
    for skill in game.data.SkillData.Skills if game.data.SkillData and rules else ():
        found = rules.SkillTypes.find(Id=skill.TypeId)
        level = skill.ConstructionInfo.Level
        if found and found.EffectTypeId == kind and level > 0:
            yield found, found.LevelInfos[level - 1].EffectValue


def skill_bonus(game: Game, kind: Skill) -> float:
    return sum(value for _, value in skill_levels(game, kind))


def is_effect_running(game: Game, effect: EffectItem) -> bool:
    return bool(effect.ActiveState) and effect.ActiveState.Until > game.now


def running_effects(game: Game, *kinds: Effect) -> list[EffectItem]:
    effect_data = game.data.EffectData
    return [effect for effect in (effect_data.EffectItems if effect_data else ())
            if effect.TypeId in kinds and is_effect_running(game, effect)]


def number_of_uses(info: EffectInfo) -> int | None:
    """Returns how many times an effect works, or None if it works until it ends."""
    return {Effect.GrindsAtOnce: int(info.Power or 0), Effect.MoreRobberies: int(info.Power or 0),
            Effect.UpgradeLevels: 1, Effect.MoreLoot: ROBBERIES_WITH_MORE}.get(info.TypeId)


def use_effect(game: Game, kind: Effect) -> float:
    """Uses an effect that works a limited number of times. Returns its power, or 0 if the player has no such effect."""
    effect = min((each for each in running_effects(game, kind) if (each.ActiveState.UsageLeft or 0) > 0),
                 key=lambda each: -1 if each.Source == OF_THE_DAY else each.Source or 0, default=None)
    if effect is None:
        return 0
    effect.ActiveState.UsageLeft -= 1
    return effect.ActiveState.Power or 0


def give_use_back(game: Game, kind: Effect) -> None:
    """Gives back one use of an effect that was used for nothing."""
    for effect in running_effects(game, kind):
        state = effect.ActiveState
        if state.UsageLeft is not None and state.UsageLeft < (state.UsageTotal or 0):
            state.UsageLeft += 1
            return


def next_periodic_gift(effect: EffectItem, info: EffectInfo, now: int,
                       prolongs: bool) -> PeriodicEffectActionState | None:
    """Some effects give the player troops at regular intervals. Returns the record with the time of the next troops, or
    None for other effects. If a running effect is prolonged, this time stays the same."""
    running_gift = effect.ActiveState.PeriodicEffectActionState if prolongs else None
    if running_gift is not None or not info.PeriodicAction:
        return running_gift
    first_time = now + info.PeriodicAction.Period // TICKS_PER_MS
    return PeriodicEffectActionState(ActionInfo=info.PeriodicAction, NextActionTime=first_time)


def start_effect(game: Game, info: EffectInfo, seconds: float, source: int, item_id: int = 0) -> EffectItem:
    """Starts an effect for `seconds`, and returns its record. Only a limited number of effects of one type can run at
    once, usually one. If the limit is reached, the new effect takes the place of a running one. If both come from the
    same type of item, the remaining time of the running effect is added. Otherwise this time is lost. It is always lost
    for the effects in ALWAYS_ANEW. `source` says where the effect comes from, such as a prize. `item_id` is the type of
    the item, or 0 if the effect doesn't come from an item."""
    effect = record_for_effect(game, info, source)
    data, now = game.data.EffectData, game.now
    effect.FinishedState = None
    is_running = is_effect_running(game, effect)
    is_same_item = is_running and effect.ActiveState.BlackMarketItemTypeId == item_id
    prolongs = is_same_item and info.TypeId not in ALWAYS_ANEW
    start = effect.ActiveState.Until if prolongs else now
    end = start + int(seconds * SECOND_MS)
    # Some effects can be used only a number of times. Uses that are left from the running effect are added, even if the
    # new effect comes from another item.
    uses = number_of_uses(info)
    if uses and is_running:
        uses += effect.ActiveState.UsageLeft or 0
    next_gift = next_periodic_gift(effect, info, now, prolongs)
    effect.ActiveState = EffectItemState(
        StateOrderId=ACTIVE, Id=data.NextObjectId, Until=end, Power=info.Power, BlackMarketItemTypeId=item_id,
        LifeTime=(end - now) * TICKS_PER_MS, UsageLeft=uses, UsageTotal=uses, PeriodicEffectActionState=next_gift)
    data.NextObjectId += 1
    return effect


def record_for_effect(game: Game, info: EffectInfo, source: int) -> EffectItem:
    """Returns the record in which start_effect() can store a new effect. Only `ParallelUsage` effects of the same type
    and source can run at once. If so many are running, returns the record of one of them. Otherwise returns the record
    of an effect that has ended. If there is none, adds a new record."""
    if game.data.EffectData is None:
        game.data.EffectData = EffectData(NextObjectId=1)
    effects = game.data.EffectData.EffectItems
    same_type = [each for each in effects
                 if each.TypeId == info.TypeId and each.Source == source and each.TargetUserId == game.user.Id]
    running = [each for each in same_type if is_effect_running(game, each)]
    most_at_once = info.ParallelUsage or 1
    if len(running) >= most_at_once:
        return running[most_at_once - 1]
    ended = next((each for each in same_type if not is_effect_running(game, each)), None)
    if ended is not None:
        return ended
    effect = EffectItem(OwnerUserId=game.user.Id, TargetUserId=game.user.Id, TypeId=info.TypeId, Source=source)
    effects.append(effect)
    return effect


def drop_shield(game: Game, unit: Unit) -> None:
    """Ends the player's own shield if the player attacks others. If the player only sends scouts (`Intelligence`), the
    shield stays, but the protection against other players' scouts ends."""
    order = unit.TroopsPayload.Order
    fights = order in (MarchOrderId.Attack, MarchOrderId.Robbery, MarchOrderId.Occupation)
    is_hostile = fights or order in (MarchOrderId.MissileStrike, MarchOrderId.Intelligence)
    ended_effect = Effect.CoverFromScouts if order == MarchOrderId.Intelligence else Effect.Shield
    is_against_others = unit.TargetTypeId == MapObjectTypeId.UserOrLocation
    if not is_hostile or not is_against_others or not running_effects(game, ended_effect):
        return
    game.data.EffectData.EffectItems = [each for each in game.data.EffectData.EffectItems
                                        if each.TypeId != ended_effect or not each.ActiveState]
    if not fights:
        game.refresh_client()  # The client ends the shield itself only if troops fight.


def effect_bonus(game: Game, *kinds: Effect) -> float:
    """Returns the sum of the active effects of these kinds."""
    return sum(effect.ActiveState.Power or 0 for effect in running_effects(game, *kinds))


def general_power(game: Game, general: UserGeneralInfo, skill: int) -> float:
    """Returns the power of one of a general's skills, or 0 if the general doesn't have this skill. The power depends on
    the general's rarity, rank and level. Awakening the general and sharpening the skill raise it by a percentage."""
    rules = game.configuration.data.GeneralsData
    skill_types = rules.GeneralTypeInfos.get(general.TypeId).SkillTypes.raw
    if skill not in skill_types:
        return 0.0
    group = rules.GeneralsTypesGroups.get(general.TypeId)
    level = rules.Power.get(group).get(general.Rarity).get(general.Rank).get(general.Level)
    awakening = rules.AwakeningBonusByLevel.get(general.AwakeningLevel)
    sharpening = rules.SkillsSharpeningByLevel.get(general.SkillLevels.get(skill, 0))
    return level.SkillPowers[skill_types.index(skill)] * (awakening + 100) / 100 * (sharpening + 100) / 100


def active_generals(game: Game) -> list[UserGeneralInfo]:
    """Returns the generals who help the base."""
    generals_data = game.data.GeneralsData
    if not generals_data:
        return []
    found = [generals_data.GeneralCollection.find(Id=general_id) for general_id in generals_data.CurrentActiveGenerals]
    return [general for general in found if general is not None]


def is_full_member(game: Game) -> bool:
    """Returns true if the player is in the alliance and not on trial. Only then the alliance helps the player's
    troops."""
    membership = game.data.AllianceData
    is_member = membership.AllianceId == game.alliance.AllianceId
    return is_member and (membership.TrialFinishExpectedDate or 0) <= game.now


def city_levels(game: Game) -> list[AllianceCityTechnologyLevelInfo]:
    """Returns the present level of each technology in the alliance's city, with its bonuses. The city can lose levels
    in attacks, but its technologies keep theirs. A technology then only works up to the level of the city. Members on
    trial get no bonuses, so the list is empty for them."""
    city_data = game.alliance.AllianceData.AllianceCityData
    if not is_full_member(game) or not city_data or not city_data.AllianceCityId:
        return []
    city = game.state.City
    kinds = game.configuration.data.AllianceCityData.TechnologyTypes
    kinds_and_levels = [(kinds.find(Id=each.TypeId), min(each.ConstructionObjInfo.Level, city.Level))
                        for each in city.TechnologyData.Technologies]
    return [kind.LevelInfos[level - 1] for kind, level in kinds_and_levels
            if kind and 1 <= level <= len(kind.LevelInfos)]


def tactics_bonus(game: Game, bonus: Tactics) -> float:
    """Returns the sum of the tactics effects on the player's alliance, good and bad."""
    tactics_data = game.alliance.AllianceData.TacticsData
    return sum_of_tactics(game, tactics_data.ActiveEffects, bonus) if tactics_data and is_full_member(game) else 0.0


def active_tactics(game: Game, given: Iterable[AllianceTacticsEffect]) -> list[AllianceTacticsEffect]:
    """Returns the tactics effects that are active now."""
    return [effect for effect in given if effect.FromTime <= game.now < effect.ToTime]


def sum_of_tactics(game: Game, given: Iterable[AllianceTacticsEffect], bonus: Tactics) -> float:
    """Returns the sum of the active tactics effects of a kind."""
    rules, total = game.configuration.data.AllianceData.TacticsData, 0.0
    for effect in active_tactics(game, given) if rules else ():
        kind = rules.AllianceEffectTypes.find(Id=effect.TypeId)
        if kind is not None and kind.BonusType == bonus:
            total += kind.Value if kind.ApplyingType == BUFF else -kind.Value
    return total


def has_dragon(game: Game) -> bool:
    """Returns true if the player has a dragon. The sign-in parameter "ds:" switches this feature on."""
    return game.data.DragonData is not None and bool(game.setting("ds:"))


def hero_type(game: Game) -> CharacterInfo:
    """Returns the type of the player's hero, with the bonuses for some troops."""
    character_data = game.data.CharacterData
    characters = game.configuration.data.CharacterData.Characters
    return characters.find(Id=character_data.TypeId if character_data else USUAL_CHARACTER) or CharacterInfo()
