"""The dragon: its fight against monsters and its abilities."""

from __future__ import annotations

from copy import deepcopy

from ..configuration import amounts, no_resources, resources_of
from ..errors import (
    ABILITIES_ARE_ACTIVE, ABILITY_IN_PROGRESS, CANNOT_BUY_HITS, NOT_ENOUGH_RESOURCES, NOTHING_TO_CANCEL,
    OBJECT_NOT_FOUND, OBJECT_TYPE_NOT_FOUND, REQUIRED_ABILITY_MISSING, TOO_LATE_TO_CANCEL, TOO_MANY_ABILITIES, UNKNOWN,
    Refusal)
from ..game import Game
from ..heroes.belongings import dragon_settings, new_hits
from ..heroes.powers import Effect, effect_bonus, start_effect
from ..market.prices import in_gold, learning_price
from ..records.answers import (
    ActivateAbilitiesOutput, CancelImproveAbilityOutput, DragonRefreshMonsterOutput, ImproveAbilityOutput)
from ..records.dragon import Ability, AbilityImprovementPrice, AbilityTypeLevelInfo, DragonResources, UserDragonData
from ..records.heroes import AbilityInput, ImproveAbilityInput, RenameDragonInput, SaveAbilitiesInput
from ..records.market import EffectInfo
from ..records.player import ConstructionObjInfo, Troops
from ..sector.bonuses import shortened_duration, update_bonuses, whole_second_after
from ..sector.economy import MONEY, TITANITE, URANIUM, add_resources, charge_player
from ..times import HOUR_MS, MINUTE_MS, SECOND_MS, TICKS_PER_MS
from .alliance_help import cancel_help_requests
from .effects import FROM_DRAGON
from .registry import action

VIP, VIPS_AT_ONCE = 2, 1  # the group of VIP abilities, and how many of them can be active
GEMS = tuple(DragonResources.fields)
MONSTERS = 3  # the number of monsters, which take turns
# Values of `EffectTypeId`, which says what an ability of the dragon does.
TROOPS_AT_ONCE = 16  # brings troops when the ability is activated
RESOURCE_AT_ONCE = {17: MONEY, 18: TITANITE, 19: URANIUM}  # The ability brings this resource when it is activated.
# The other abilities start an effect on the player. The keys are their `EffectTypeId`, and the values are the effects
# (`Effect`). For example, an ability with the `EffectTypeId` 2 starts effect 16, which is Effect.Research.
EFFECTS = {ability: ability + 14 for ability in range(2, 16)} | {20: 30, 21: 31, 22: 32}


def ability_level_info(game: Game, type_id: int, level: int) -> AbilityTypeLevelInfo:
    kind = game.configuration.data.DragonAbilitiesData.AbilityTypes.find(Id=type_id)
    if kind is None or not 1 <= level <= len(kind.LevelInfos):
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such level of an ability")
    return kind.LevelInfos[level - 1]


def ability_level(dragon: UserDragonData, type_id: int) -> int:
    ability = dragon.Abilities.find(TypeId=type_id)
    return ability.ConstructionInfo.Level if ability else 0


def change_dragon_resources(dragon: UserDragonData, price: AbilityImprovementPrice, sign: int) -> None:
    """Takes the dragon points and gems of a price from the dragon if the sign is -1, and gives them back if the sign is
    1."""
    dragon.DragonPoints += sign * price.DragonPoints
    for gem in GEMS if price.DragonResources else ():
        setattr(dragon.Resources, gem, getattr(dragon.Resources, gem) + sign * getattr(price.DragonResources, gem))


def pay_ability_price(game: Game, price: AbilityImprovementPrice) -> None:
    """Takes the gems, the dragon points and the resources that an ability costs. Refuses the request if the player has
    too little of one of them."""
    dragon = game.data.DragonData
    gems = price.DragonResources or DragonResources()
    has_gems = all(getattr(dragon.Resources, gem) >= getattr(gems, gem) for gem in GEMS)
    if dragon.DragonPoints < price.DragonPoints or not has_gems:
        raise Refusal(NOT_ENOUGH_RESOURCES, "The dragon has too little")
    charge_player(game, amounts(price.Resources))
    change_dragon_resources(dragon, price, sign=-1)


@action("Dragon.ImproveAbility", ImproveAbilityInput)
def improve_ability(game: Game, sent: ImproveAbilityInput) -> ImproveAbilityOutput:
    """Starts to improve an ability of the dragon, or finishes the improvement at once for gold."""
    dragon = game.data.DragonData
    if sent.Instant and not dragon_settings(game).InstantImprovementEnabled:
        raise Refusal(UNKNOWN, "InstantImprovement is disabled")
    if not sent.Instant and any(each.ConstructionInfo.ConstructionStartTime is not None for each in dragon.Abilities):
        raise Refusal(ABILITY_IN_PROGRESS, "Ability improvement already in progress")
    info = ability_level_info(game, sent.AbilityTypeId, ability_level(dragon, sent.AbilityTypeId) + 1)
    ability = dragon.Abilities.find(TypeId=sent.AbilityTypeId)
    required = game.configuration.data.DragonAbilitiesData.AbilityTypes.find(Id=sent.AbilityTypeId).RequiredAbilities
    # The first level of an ability can require other abilities. Higher levels require none.
    if ability is None and any(ability_level(dragon, each.AbilityTypeId) < each.RequiredLevel for each in required):
        raise Refusal(REQUIRED_ABILITY_MISSING, "Required ability missing")
    if sent.Instant:
        charge_player(game, learning_price(game, info))
    else:
        pay_ability_price(game, info.ImprovementPrice or AbilityImprovementPrice())
    if ability is None:
        ability = Ability(TypeId=sent.AbilityTypeId, ConstructionInfo=ConstructionObjInfo())
        dragon.Abilities.append(ability)
    work, now = ability.ConstructionInfo, game.now
    work.ConstructionStartTime = now
    usual_ticks = int(info.ImprovementSeconds * SECOND_MS) * TICKS_PER_MS
    ticks = shortened_duration(game, usual_ticks, effect_bonus(game, Effect.DragonAbilities))
    work.ConstructionFinishTime = now if sent.Instant else whole_second_after(now, ticks)
    # After an instant improvement, the client raises the level itself, so the answer must contain the old level. The
    # server raises the level of `ability` before it sends the answer, so the answer needs a copy.
    return ImproveAbilityOutput(Ability=Ability(deepcopy(ability.data)))


@action("Dragon.CancelImproveAbility", AbilityInput)
def cancel_ability_improvement(game: Game, sent: AbilityInput) -> CancelImproveAbilityOutput:
    """Cancels the improvement of an ability in its first minute, and returns the price to the player."""
    dragon = game.data.DragonData
    ability = dragon.Abilities.find(TypeId=sent.AbilityTypeId)
    if ability is None or ability.ConstructionInfo.ConstructionStartTime is None:
        raise Refusal(NOTHING_TO_CANCEL, "Nothing is researched")
    work = ability.ConstructionInfo
    if game.now - work.ConstructionStartTime >= MINUTE_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "Cancellation period is over")
    price = ability_level_info(game, sent.AbilityTypeId, work.Level + 1).ImprovementPrice or AbilityImprovementPrice()
    work.ConstructionStartTime = work.ConstructionFinishTime = None
    if not work.Level:  # The first level was being learned, so the dragon doesn't have the ability yet.
        dragon.Abilities.remove(ability)
    cancel_help_requests(game, sent.AbilityTypeId, sent.AbilityTypeId)
    change_dragon_resources(dragon, price, sign=1)
    add_resources(game, amounts(price.Resources))
    return CancelImproveAbilityOutput(Compensation=price)


def require_choice(game: Game, type_ids: list[int]) -> None:
    """Refuses to select or activate these abilities if there are too many of them, or while other abilities are active.
    There is also a limit for VIP abilities."""
    dragon = game.data.DragonData
    types = game.configuration.data.DragonAbilitiesData.AbilityTypes
    vips = sum(kind.GroupId == VIP for kind in types if kind.Id in type_ids)
    if len(type_ids) > dragon.MaxActiveAbilities or vips > VIPS_AT_ONCE:
        raise Refusal(TOO_MANY_ABILITIES, "Active abilities limit reached")
    if (dragon.ActivationFinishTime or 0) > game.now:
        raise Refusal(ABILITIES_ARE_ACTIVE, "Abilities are at work")


@action("Dragon.SaveAbilities", SaveAbilitiesInput)
def select_abilities(game: Game, sent: SaveAbilitiesInput) -> None:
    dragon = game.data.DragonData
    require_choice(game, sent.AbilitiesIds.raw)
    if not all(ability_level(dragon, type_id) for type_id in sent.AbilitiesIds):
        raise Refusal(OBJECT_NOT_FOUND, "The dragon hasn't learned that")
    dragon.SelectedAbilitiesLevelById = {type_id: type_id for type_id in sent.AbilitiesIds}


@action("Dragon.ActivateAbilities")
def activate_abilities(game: Game) -> ActivateAbilitiesOutput:
    """Activates the selected abilities. Some give the player resources or troops at once. The others start an effect,
    which ends after some time. The player pays for all abilities together."""
    dragon, now = game.data.DragonData, game.now
    require_choice(game, [type_id for type_id, _ in dragon.SelectedAbilitiesLevelById.items()])
    hours = dragon_settings(game).AbilityExpirationTimeInHours
    levels = {type_id: ability_level(dragon, type_id) for type_id, _ in dragon.SelectedAbilitiesLevelById.items()}
    infos = {type_id: ability_level_info(game, type_id, level) for type_id, level in levels.items()}
    prices = [info.ActivationPrice for info in infos.values() if info.ActivationPrice]
    pay_ability_price(game, AbilityImprovementPrice(
        DragonResources=DragonResources(**{gem: sum(getattr(price, gem) for price in prices) for gem in GEMS})))
    dragon.SelectedAbilitiesLevelById = levels  # select_abilities() didn't store the levels.
    duration = int(hours * HOUR_MS)
    dragon.TodayActivationCount += 1
    dragon.ActivationFinishTime = now + duration
    return apply_abilities(game, infos, hours)


def apply_abilities(game: Game, infos: dict[int, AbilityTypeLevelInfo], hours: float) -> ActivateAbilitiesOutput:
    """Gives the player the resources and troops of the dragon's abilities, and starts their effects for `hours`.
    Returns the resources, troops and effects."""
    resources, effects = no_resources(), []
    troops: dict[int, int] = {}
    for type_id, info in infos.items():
        kind = game.configuration.data.DragonAbilitiesData.AbilityTypes.find(Id=type_id).EffectTypeId
        bonus = info.Bonus
        if kind in RESOURCE_AT_ONCE:
            resources[RESOURCE_AT_ONCE[kind]] += bonus.EffectValue
        elif kind == TROOPS_AT_ONCE:
            troops |= dict(bonus.Troops.CountByType.items())  # Only one ability brings troops.
        elif kind in EFFECTS:
            effects.append(start_effect(game, EffectInfo(TypeId=EFFECTS[kind], Power=bonus.EffectValue),
                                        hours * HOUR_MS / SECOND_MS, FROM_DRAGON))
    update_bonuses(game, game.now)
    add_resources(game, resources)
    home = game.data.TroopsData.Troops.CountByType
    for kind, count in troops.items():
        home[kind] = home.get(kind, 0) + count
    return ActivateAbilitiesOutput(
        Effects=effects, Troops=Troops(CountByType=troops), Resources=resources_of(resources))


@action("RenameDragon", RenameDragonInput)
def rename_dragon(game: Game, sent: RenameDragonInput) -> None:
    dragon = game.data.DragonData
    if dragon.RenameCount > 0:
        charge_player(game, in_gold(dragon_settings(game).RenamePrice))
    dragon.DragonName = sent.Name
    dragon.RenameCount += 1


@action("Dragon.BuyHits")
def buy_hits(game: Game) -> None:
    dragon = game.data.DragonData
    if dragon.HitsCount > 0:
        raise Refusal(CANNOT_BUY_HITS, "There are hits left")
    charge_player(game, in_gold(dragon_settings(game).HitsRefreshPrice))
    dragon.HitsCount = dragon_settings(game).MaxHits
    dragon.HitsRefreshTime = None


@action("Dragon.RefreshMonster")
def refresh_monster(game: Game) -> DragonRefreshMonsterOutput:
    """Gives the dragon new hits, or a new monster, if necessary. `HitsCount` is the number of hits that the dragon can
    still make. When it is 0, the dragon rests for some hours before it gets new ones. When the monster is killed, the
    next one comes. After the last fight of the day, the next monster comes on the next day. `MonsterHitsList` contains
    the hits that are needed to kill a monster. The client gets this list only for a new monster."""
    dragon = game.data.DragonData
    if dragon.HitsCount < 1:
        rest_or_wake(game)
    may_fight = dragon.TodayFightsCount < dragon_settings(game).MaxFightsPerDay
    needs_monster = may_fight and all(hit.Used for hit in dragon.MonsterHitsList)
    if needs_monster:
        replace_dragons_monster(game)
    answer = DragonRefreshMonsterOutput(MonsterId=dragon.MonsterId, HitsRefreshTime=dragon.HitsRefreshTime)
    if needs_monster:
        answer.Hits = dragon.MonsterHitsList
    return answer


def rest_or_wake(game: Game) -> None:
    """Call this while the dragon has no hits left. The first call lets the dragon rest for some hours. The first call
    after these hours gives it new hits."""
    dragon, rules, now = game.data.DragonData, dragon_settings(game), game.now
    if dragon.HitsRefreshTime is None:
        usual_ticks = int(rules.HitsRefreshTimeInHours * HOUR_MS) * TICKS_PER_MS
        ticks = shortened_duration(game, usual_ticks, effect_bonus(game, Effect.DragonRest))
        dragon.HitsRefreshTime = now + ticks // TICKS_PER_MS
    if dragon.HitsRefreshTime <= now:
        dragon.HitsCount = rules.MaxHits
        dragon.HitsRefreshTime = None


def replace_dragons_monster(game: Game) -> None:
    """Gives the dragon extra points for killing its monster, and brings the next monster. While the effect DragonPoints
    is active, the next monster is larger and brings more points."""
    dragon, rules = game.data.DragonData, dragon_settings(game)
    dragon.DragonPoints += dragon.MonsterMaxHealth * rules.MonsterLastHitPowerFactor
    size = effect_bonus(game, Effect.DragonPoints) / 100 + 1
    dragon.MonsterMaxHealth = size * rules.MonsterMaxHealth
    dragon.LastRefreshTime = game.now
    dragon.TodayFightsCount += 1
    dragon.MonsterId = dragon.MonsterId % MONSTERS + 1
    dragon.MonsterHitsList = new_hits(size)
