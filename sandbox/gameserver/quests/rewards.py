"""Prizes, experience and its levels, and the effects of items when the player uses them."""

from __future__ import annotations

from typing import Callable

from ..army.robberies import set_next_robbery, vip_robberies
from ..configuration import amounts, level_of
from ..errors import BOOST_LIMIT_REACHED, CANNOT_USE_ITEM, ITEM_RESEARCHERS_LIMIT, ITEM_WORKERS_LIMIT, Refusal
from ..game import Game
from ..heroes.powers import Effect, effect_bonus, has_dragon, start_effect
from ..map.external_buildings import external_slots_settings
from ..map.raids import find_open_regular_locations, search_raid_locations
from ..market.item_boxes import add_items, owned_count
from ..players.sayings import LEVEL_REACHED, praise_player
from ..records.common import NO_SKIN
from ..records.configuration import UserPrize
from ..records.dragon import DragonResources
from ..records.enums import BoostTypeId, SceneLayer
from ..records.market import BlackMarketItem, TemporarySkin
from ..records.player import (
    CitySkinsData, DrawingObjInfo, ResourceConsumptionBonusBoost, ResourceMiningBoost, SceneObject,
    TemporarySectorSkinData, TemporarySkinBox, UserSkillData, UserVipData, VipState)
from ..sector.bonuses import update_bonuses
from ..sector.economy import MONEY, PLASMA, TITANITE, URANIUM, add_blocks, add_resources
from ..times import HOUR_MS, SECOND_MS, TICKS_PER_MS
from . import daily
from .deeds import Periodic, add_quest_points, collect_screws
from .tournaments import Deed, add_score

# Each pair has a resource and the boost that raises its production. An item can start several boosts, but the answer to
# the client has only one end. This is the end of the last boost in this order, which is the order of the client.
MINING_BOOSTS = ((TITANITE, BoostTypeId.ResourcesTitanite), (URANIUM, BoostTypeId.ResourcesUranium),
                 (MONEY, BoostTypeId.ResourcesMoney), (PLASMA, BoostTypeId.ResourcesFuturePlasma))
FROM_BLACK_MARKET, FROM_PRIZE = 1, 32  # sources of boosts and effects
PROLONG = 0
FIRST_LEVEL_WITH_POINTS = 5  # the first level of the player that brings skill points
POINTS_FOR_RAID_LEVEL = 2  # skill points for each new level of raid locations that the player has won
ACADEMY = 144  # the building that opens the skills


VIP_FOR_A_DAY = 502  # the item that activates the VIP bonuses for a day


def give_prize(game: Game, prize: UserPrize | None, times: int = 1, source: int = FROM_PRIZE) -> None:
    """Gives the player all parts of a prize, `times` times. Troops from a prize don't count as trained. `source` says
    where the prize comes from. use_effect() needs it, because it uses up effects from daily prizes first. Leaves out
    things that the present content lacks. A saved offer can contain such things, because refuse_unknown_things() only
    checks what the player has."""
    if prize is None:
        return
    types, items = game.configuration.types, game.configuration.data.BlackMarketData.Items
    add_resources(game, [amount * times for amount in amounts(prize.Resources)])
    for part in prize.DrawingParts:
        if part.TypeId in types:
            add_drawing_part(game, part.TypeId, part.Part, times)
    army = game.data.TroopsData.Troops.CountByType
    for type_id, count in prize.Troops.CountByType.items() if prize.Troops else ():
        if type_id in types:
            army[type_id] = army.get(type_id, 0) + count * times
    if prize.Experience:
        add_experience(game, prize.Experience * times)
    if prize.VipPoints:
        add_vip_points(game, prize.VipPoints * times)
    for type_id, count in prize.BlackMarketItems.items():
        if item := items.find(Id=type_id):
            receive_item(game, item, count * times)
    if prize.ExternalBuildingScrews:
        collect_screws(game, prize.ExternalBuildingScrews * times)
    for skin in prize.TemporarySkins:
        add_skin(game, skin, times)
    for effect in prize.EffectInfos:
        start_effect(game, effect, effect.TimeSeconds * times, source)
    if len(prize.EffectInfos):
        update_bonuses(game, game.now)
    if prize.SkillPoints:
        add_skill_points(game, prize.SkillPoints * times)
    # `LevelUpPoints` is None until the player first uses such points, or an item that brings some. Until then, the
    # client calculates the points from the player's level, and ignores points from prizes. The server does the same, so
    # these points are lost.
    if prize.LevelUpPoints and game.data.Account.LevelUpPoints is not None:
        game.data.Account.LevelUpPoints += prize.LevelUpPoints * times
    if has_dragon(game):
        dragon = game.data.DragonData
        dragon.DragonPoints += prize.DragonPoints * times
        for gem in DragonResources.fields if prize.DragonResources else ():
            setattr(dragon.Resources, gem, getattr(dragon.Resources, gem) + getattr(prize.DragonResources, gem) * times)


def receive_item(game: Game, item: BlackMarketItem, count: int) -> None:
    """Gives the player an item. Some items are used at once. The player gets no permanent slot for outposts beyond the
    limit, because it couldn't be used."""
    if item.AdditionalExternalSlotsData:
        slots_count = game.data.ExternalSlotsData.AdditionalSlotsCount + owned_count(game, item.Id)
        if slots_count >= external_slots_settings(game).AdditionalSlotsCountLimit:
            return
    if item.ActivateImmediately:
        for _ in range(count):
            use_item_now(game, item, 1)
    else:
        add_items(game, item, count)


def add_experience(game: Game, points: int) -> None:
    """Gives the player experience, and a prize for each new level. An effect can raise the experience. The player also
    gets wisdom points."""
    account = game.data.Account
    gained = int(points * (effect_bonus(game, Effect.Experience) / 100 + 1))
    account.Experience += gained
    add_quest_points(game, Periodic.Experience, gained)
    add_score(game, Deed.Experience, gained)
    levels = game.configuration.data.UserLevelData
    thresholds = levels.PointsForLevel.raw
    level_before = account.Level
    while account.Level < len(thresholds) and account.Experience >= thresholds[account.Level]:
        account.Level += 1
    praise_player(game, LEVEL_REACHED, level_before, account.Level)
    # The prize of a level can contain experience. Then give_prize() calls add_experience() again, and the player may
    # reach further levels. That call gives the prizes of these further levels, and this loop only those up to the
    # present level.
    for level in range(level_before + 1, account.Level + 1):
        give_prize(game, prize_of_level(game, level))
    add_wisdom(game, points)


def prize_of_level(game: Game, level: int) -> UserPrize | None:
    """Returns the prize for reaching a level, or None. If the player has no record of skills yet, the skill points are
    left out of the prize. When this record is created, the player gets the skill points for all reached levels."""
    prize = game.configuration.data.UserLevelData.PrizesForLevel.get(level)
    if prize is None or game.data.SkillData is not None:
        return prize
    prize_without_points = UserPrize(dict(prize.data))
    prize_without_points.SkillPoints = 0
    return prize_without_points


def add_wisdom(game: Game, points: int) -> None:
    """Gives the player wisdom points, which can raise the level of wisdom. An effect can raise the number of points."""
    wisdom_data = game.data.WisdomSkillsData
    levels = game.configuration.data.WisdomSkillsData
    if not game.has_feature("wisdom_skills") or not wisdom_data or not levels:
        return
    wisdom_data.WisdomPoints += int(points * (1 + effect_bonus(game, Effect.WisdomPoints) / 100))
    next_level = levels.WisdomSkillTree.get(wisdom_data.CurrentWisdomLevel + 1)
    while next_level and wisdom_data.WisdomPoints >= next_level.WisdomPointsToAchieve:
        wisdom_data.CurrentWisdomLevel += 1
        next_level = levels.WisdomSkillTree.get(wisdom_data.CurrentWisdomLevel + 1)


def add_drawing_part(game: Game, type_id: int, part: int, count: int) -> None:
    """Gives the player copies of one part of a drawing. The player can research the drawn technology when they have all
    parts."""
    drawings = game.data.DrawingArchive.Drawings
    drawing = drawings.find(TypeId=type_id)
    if drawing is None:
        info = game.configuration.types[type_id].DrawingInfo
        parts = [0] * (info.PartsCount if info else 1)
        drawing = SceneObject(Id=0, TypeId=type_id, DrawingInfo=DrawingObjInfo(DrawingParts=parts))
        drawings.append(drawing)
    drawing.DrawingInfo.DrawingParts.raw[part] += count


def points_of_the_past(game: Game) -> int:
    """Returns the skill points for all levels and raids before the player had skills."""
    rules = game.configuration.data.SkillData
    by_level = sorted(rules.SkillPointsPerLevel.items()) if rules else []
    earned = sum(next(points for up_to, points in by_level if up_to >= level)
                 for level in range(FIRST_LEVEL_WITH_POINTS, game.data.Account.Level + 1)) if by_level else 0
    return earned + POINTS_FOR_RAID_LEVEL * (game.data.RaidData.MaxWonLevel if game.data.RaidData else 0)


def reward_raid_levels(game: Game, number: int) -> None:
    if game.data.SkillData is not None:
        add_skill_points(game, POINTS_FOR_RAID_LEVEL * number)


def open_skills(game: Game) -> None:
    """Creates the record of skills when the academy is built."""
    built = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ACADEMY)
    if built and level_of(built) and game.data.SkillData is None:
        create_skills_if_missing(game)
        game.refresh_client()


def create_skills_if_missing(game: Game) -> None:
    if game.data.SkillData is None:
        game.data.SkillData = UserSkillData(SkillPoints=points_of_the_past(game))


def add_skill_points(game: Game, points: int) -> None:
    create_skills_if_missing(game)
    game.data.SkillData.SkillPoints += points


def record_vip_activation(game: Game) -> None:
    """Records that the player has just started or prolonged the VIP time. It can allow more robberies, so this also
    sets when the player gets the next one."""
    if vip_robberies(game):
        set_next_robbery(game)
    if game.data.WorldData is not None:
        game.data.WorldData.LastTimeVipActivatorUsed = game.now


def add_vip_points(game: Game, points: int) -> None:
    """Gives the player VIP points, which can raise the VIP level. For each new level, the player gets an item that
    activates the bonuses of the level for a day. If no bonuses are active, the first of these items is used at once."""
    if game.data.VipData is None:
        game.data.VipData = UserVipData(VipPoints=0, VipLevel=0)
    vip = game.data.VipData
    vip.VipPoints += points
    levels = game.configuration.data.VipData
    reached_levels = [0]
    if levels:
        reached_levels = [level.Level for level in levels.VipLevels if level.PointsToGet <= vip.VipPoints]
    unused_items = max(reached_levels) - vip.VipLevel  # an item for each new level
    vip.VipLevel = max(max(reached_levels), vip.VipLevel)
    item = game.configuration.data.BlackMarketData.Items.find(Id=VIP_FOR_A_DAY)
    if item is None or unused_items <= 0:
        return
    if vip.ActiveState is None:
        use_vip_time(game, item, 1)
        unused_items -= 1
    if unused_items:
        receive_item(game, item, unused_items)
    record_vip_activation(game)  # The new level can allow more robberies.


def add_skin(game: Game, skin: TemporarySkin, count: int) -> None:
    """Gives the player copies of a temporary skin, which changes the look of the base for some time. Creates the
    records that a player without skins lacks."""
    if game.data.CitySkinsData is None:
        game.data.CitySkinsData = CitySkinsData(PurchasedSkinTypeIds=[], CurrentSkinTypeId=NO_SKIN)
    skins = game.data.CitySkinsData
    if skins.TemporarySectorSkinData is None:
        skins.TemporarySectorSkinData = TemporarySectorSkinData()
    boxes = skins.TemporarySectorSkinData.SkinBoxes
    box = boxes.get(skin.SkinTemplateId)
    boxes[skin.SkinTemplateId] = TemporarySkinBox(Skin=skin, Count=count + (box.Count if box else 0))


def use_item_now(game: Game, item: BlackMarketItem, count: int) -> int | None:
    """Uses an item. Returns the end of the boost if the item starts one. If the request is refused, nothing has
    changed."""
    for member, effect in EFFECTS.items():
        if type(item).fields[member].wire in item.data:
            return effect(game, item, count)
    raise Refusal(CANNOT_USE_ITEM, "Cannot activate item")


def use_resources(game: Game, item: BlackMarketItem, count: int) -> None:
    add_resources(game, [amount * count for amount in amounts(item.ResourcesData.Resources)])


def use_mining_boost(game: Game, item: BlackMarketItem, count: int) -> int:
    """Starts or prolongs the boosts of an item, which raise the production of one or more resources. `count` is
    ignored, so several copies of the item last no longer than one. Returns the end of the last boost in the order of
    MINING_BOOSTS. If one of the boosts would last too long, the request is refused, and all boosts stay as they are."""
    data = item.ResourcesBoostData
    boosts = game.data.ConstructionData.ResourceMiningBoosts
    percents = amounts(data.Resources)
    wanted = [(kind, int(percents[resource])) for resource, kind in MINING_BOOSTS
              if percents[resource] > 0]
    ends = [boost_end(game, boosts.find(TypeId=kind), percent, data.DurationSeconds)
            for kind, percent in wanted]
    for (kind, percent), until in zip(wanted, ends):
        boost = boosts.find(TypeId=kind)
        if boost is None:
            boosts.append(ResourceMiningBoost(TypeId=kind, BoostPercentage=percent, Until=until))
        else:
            boost.BoostPercentage = percent
            boost.Until = until
    return ends[-1]


def use_consumption_boost(game: Game, item: BlackMarketItem, count: int) -> None:
    """Starts or prolongs a boost that lowers the upkeep of the player's troops, which is paid in money. `count` is
    ignored, so several copies of the item last no longer than one."""
    data = item.ResourceConsumptionData
    boosts = game.data.ConstructionData.ResourceConsumptionBonusBoosts
    percent = int(data.Resources.Money)
    boost = boosts.find(TypeId=BoostTypeId.ResourcesConsumptionMoney, Source=FROM_BLACK_MARKET)
    until = boost_end(game, boost, percent, data.DurationSeconds)
    if boost is None:
        boosts.append(ResourceConsumptionBonusBoost(
            TypeId=BoostTypeId.ResourcesConsumptionMoney, Source=FROM_BLACK_MARKET,
            BehaviourType=PROLONG, BoostPercentage=percent, Until=until))
    else:
        boost.BoostPercentage = percent
        boost.Until = until


def boost_end(game: Game, running: ResourceMiningBoost | ResourceConsumptionBonusBoost | None,
              percent: int, seconds: float) -> int:
    """Returns when a new boost ends. If a boost with the same percentage is running, the new one prolongs it. Otherwise
    the new boost begins now, and replaces a running one. Refuses the request if the new boost would end too late."""
    now = game.now
    start = running.Until if running and running.BoostPercentage == percent else now
    until = start + int(seconds * SECOND_MS)
    if (until - now) / HOUR_MS > game.configuration.data.BoostLimitHours:
        raise Refusal(BOOST_LIMIT_REACHED, "Resource boost limit reached")
    return until


def use_worker(game: Game, item: BlackMarketItem, count: int) -> None:
    """Hires an additional construction worker for some time. Refuses the request if the player already has as many as
    possible."""
    construction = game.data.ConstructionData
    rules = game.configuration.data.ConstructionData
    hired = construction.AdditionalWorkersExpireDateTimes
    # `limit` is how many workers the player can hire. If this feature is enabled, hired workers have their own limit.
    # Otherwise hired and permanent workers have a common limit: one worker who is free, and one for each price in
    # `ExtraWorkerPrices`.
    limit = (rules.MaxAdditionalWorkersCount if game.has_feature("separated_construction_workers")
             else len(rules.ExtraWorkerPrices) + 1 - construction.ConstructionWorkersCount)
    if len(hired) >= limit:
        raise Refusal(ITEM_WORKERS_LIMIT, "Construction workers count limit reached")
    hired.append(hired_until(game, item.ConstructionWorkersData.Duration * count))


def use_researcher(game: Game, item: BlackMarketItem, count: int) -> None:
    hired = game.data.ConstructionData.AdditionalResearchersExpireDateTimes
    if len(hired) >= game.configuration.data.ConstructionData.MaxAdditionalResearchersCount:
        raise Refusal(ITEM_RESEARCHERS_LIMIT, "Researchers count limit reached")
    hired.append(hired_until(game, item.ResearcherData.Duration * count))


def hired_until(game: Game, ticks: int) -> int:
    return game.now + ticks // TICKS_PER_MS


def use_destroyer(game: Game, item: BlackMarketItem, count: int) -> None:
    game.data.ConstructionData.AdditionalInventoryDestroyerExpireDateTimes.append(
        hired_until(game, item.InventoryItemDestroyerData.Duration))


def use_blocks(game: Game, item: BlackMarketItem, count: int) -> None:
    add_blocks(game, item.ConstructionPointsData.ConstructionPoints * count)


def use_pack(game: Game, item: BlackMarketItem, count: int) -> None:
    prize = game.configuration.data.BlackMarketData.StaticBonusPacks.get(item.Id)
    if prize is None:
        raise Refusal(CANNOT_USE_ITEM, "No such fixed bonus pack")
    give_prize(game, prize, count)


def use_chest(game: Game, item: BlackMarketItem, count: int) -> None:
    give_prize(game, item.BluelightBonusData.Prize, count)


def use_vip_time(game: Game, item: BlackMarketItem, count: int) -> None:
    """Activates the bonuses of the player's VIP level for some time, or prolongs them. `count` is ignored, because
    the client also counts several copies of the item as one. Refuses the request if the player has no VIP level yet."""
    vip = game.data.VipData
    duration = int(item.VipActivatorData.DurationSeconds * SECOND_MS)
    if vip is None or not vip.VipLevel:
        raise Refusal(CANNOT_USE_ITEM, "Cannot activate item")
    if vip.ActiveState is not None:
        vip.ActiveState.EndTime += duration
    else:
        now = game.now
        vip.ActiveState = VipState(StartTime=now, EndTime=now + duration, ActivatorId=item.Id, Continue=False)
        update_bonuses(game, now)
    record_vip_activation(game)


def use_vip_points(game: Game, item: BlackMarketItem, count: int) -> None:
    add_vip_points(game, item.VipPointsData.Points * count)


def use_raids(game: Game, item: BlackMarketItem, count: int) -> None:
    """Adds raid locations to the map. The player can do this only a few times a day. Outside the city of the future,
    the number of open locations is limited, too."""
    data = game.data.RaidData
    if not data:
        return
    bonuses = item.RaidLocationsBonusData
    future = any(bonus.Layer == SceneLayer.Future for bonus in bonuses)
    # Locations of the future have their own counter and limit.
    counter_name, limit_name = "TodayBonusRefreshesCount", "BonusRefreshesMaxCount"
    if future:
        counter_name, limit_name = "TodayFutureBonusRefreshesCount", "FutureBonusRefreshesMaxCount"
    used_today = getattr(data, counter_name)
    if used_today >= getattr(game.configuration.data, limit_name):
        raise Refusal(CANNOT_USE_ITEM, "Enough for today")
    most_open = game.configuration.data.MaxActiveLocations
    if not future and len(find_open_regular_locations(game, future=False)) >= most_open:
        raise Refusal(CANNOT_USE_ITEM, "Enough are open")
    setattr(data, counter_name, used_today + 1)
    data.LastRefreshTime = game.now
    for bonus in bonuses:
        search_raid_locations(game, bonus.KindId, bonus.Count, future)
    game.refresh_client()


def use_screws(game: Game, item: BlackMarketItem, count: int) -> None:
    collect_screws(game, item.ExternalBuildingPrizeData.Screws * count)


def use_slots(game: Game, item: BlackMarketItem, count: int) -> None:
    game.data.ExternalSlotsData.AdditionalSlotsCount += item.AdditionalExternalSlotsData.Count * count


def use_level_up_points(game: Game, item: BlackMarketItem, count: int) -> None:
    add_level_up_points(game, item.LevelUpPointsData.LevelUpPoints)


def level_up_points(game: Game) -> int:
    """Returns the player's level-up points, which are used to upgrade tiers of troops. They are stored only after the
    first change. Until then, the player has the points for all levels that the player has reached."""
    account = game.data.Account
    if account.LevelUpPoints is not None:
        return account.LevelUpPoints
    total = 0
    remaining_levels = account.Level
    # Each entry has a number of levels, and the points for each of them. For example, with {5: 1, 10: 2}, each of the
    # first 5 levels brings 1 point, and each of the next 10 levels brings 2.
    for width, points in game.configuration.data.TroopsTiersData.LevelUpPointsGivenBounds.items():
        levels = min(remaining_levels, width)
        total += points * levels
        remaining_levels -= levels
    return total


def add_level_up_points(game: Game, number: int) -> None:
    """Gives the player level-up points. A negative number takes them."""
    game.data.Account.LevelUpPoints = level_up_points(game) + number


def use_dust(game: Game, item: BlackMarketItem, count: int) -> None:
    game.data.InventoryData.DustAmount += item.DustBonusData.Amount * count


def use_skin(game: Game, item: BlackMarketItem, count: int) -> None:
    add_skin(game, item.TemporarySkinData, count)


def refill_energy(game: Game, item: BlackMarketItem, count: int) -> None:
    game.data.MonstersData.EnergyPoints = game.configuration.data.MonsterData.MaxEnergyPoints


EFFECTS: dict[str, Callable[[Game, BlackMarketItem, int], int | None]] = {
    "ConstructionWorkersData": use_worker,
    "ResourceConsumptionData": use_consumption_boost,
    "ResourcesData": use_resources,
    "ResourcesBoostData": use_mining_boost,
    "StaticBonusPackData": use_pack,
    "BluelightBonusData": use_chest,
    "ConstructionPointsData": use_blocks,
    "VipActivatorData": use_vip_time,
    "VipPointsData": use_vip_points,
    "RaidLocationsBonusData": use_raids,
    "ResearcherData": use_researcher,
    "InventoryItemDestroyerData": use_destroyer,
    "ExternalBuildingPrizeData": use_screws,
    "AdditionalExternalSlotsData": use_slots,
    "LevelUpPointsData": use_level_up_points,
    "DustBonusData": use_dust,
    "TemporarySkinData": use_skin,
    "GeneralsEnergyRefillData": refill_energy,
    "ResetDaily": daily.use_item,
}
