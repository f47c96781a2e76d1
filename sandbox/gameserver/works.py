"""Timed events of skills, tiers of troops, the hero's items, effects and generals."""

from __future__ import annotations

from typing import Iterator

from .army.armies import add_to, counts_of
from .army.homecoming import send_troops_home_from_slot
from .army.limits import leave_full_bunker
from .army.robberies import most_robberies, set_next_robbery
from .configuration import level_of
from .errors import Refusal
from .game import Game
from .heroes import powers
from .heroes.belongings import select_better_abilities
from .heroes.powers import Effect
from .map.deposits import keep_mined_amounts
from .map.external_buildings import (
    all_buildings, external_slots, factory_of, max_external_slots, resume_paused_construction, store_building)
from .market.prices import item_price
from .quests import deeds
from .records.belongings import UserGeneralInfo
from .records.player import ConstructionObjInfo, EffectItemState, SceneObject, TroopsTierObjLevelInfo
from .sector.bonuses import building_sum, technology_levels, update_bonuses
from .sector.economy import charge_player
from .timed_events import TimedEvent, event_source
from .times import SECOND_MS, TICKS_PER_MS


@event_source
def skill_upgrades(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which skills reach their next level."""
    return ((skill.ConstructionInfo.ConstructionFinishTime,
             lambda game, now, skill=skill: finish_skill(game, skill.ConstructionInfo, now))
            for skill in (game.data.SkillData.Skills if game.data.SkillData else ()) if skill.ConstructionInfo)


def finish_level(work: ConstructionObjInfo) -> None:
    work.Level += 1
    work.ConstructionStartTime = work.ConstructionFinishTime = None


def finish_skill(game: Game, work: ConstructionObjInfo, now: int) -> None:
    """Raises the level of a skill. Some skills raise the number of robberies that the player can make in a day. The
    player then gets the additional robbery after some time, which set_next_robbery() sets."""
    former_limit = most_robberies(game)
    finish_level(work)
    if most_robberies(game) > former_limit:
        set_next_robbery(game)
    deeds.add_quest_points(game, deeds.Periodic.Skills, 1)
    update_bonuses(game, now)


@event_source
def tier_upgrades(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which tiers of troops reach their next level."""
    if not game.has_feature("troops_levels_enabled"):
        return iter(())
    return ((tier.ConstructionInfo.ConstructionFinishTime,
             lambda game, now, tier_id=tier_id, tier=tier: finish_tier(game, tier_id, tier))
            for tier_id, tier in game.data.TroopsData.TiersLevelInfo.items())


def finish_tier(game: Game, tier_id: int, tier: TroopsTierObjLevelInfo) -> None:
    """Raises the level of a tier, which is a group of troop types. The new level costs battle experience. It brings the
    player points, which can improve properties of these troops, such as attack or speed."""
    work = tier.ConstructionInfo
    tier.LastUpgradeTime = work.ConstructionFinishTime
    finish_level(work)
    tier_type = game.configuration.data.TroopsTiersData.TroopsTiers.find(Id=tier_id)
    if tier_type is not None and work.Level <= len(tier_type.LevelInfos):
        level_info = tier_type.LevelInfos[work.Level - 1]
        tier.UnappliedPoints += level_info.UpgradePoints
        experience = game.data.TroopsData.BattleExperienceByTroopsTierId
        experience[tier_id] = experience.get(tier_id, 0.0) - level_info.BattleExperienceRequired


@event_source
def item_works(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the hero's items are upgraded or turned into dust. If an upgrade and a destruction end
    at the same time, the upgrade happens first."""
    if not game.data.InventoryData or not game.has_feature("inventory_settings_enabled"):
        return
    # Like in the client, upgrades must happen before destructions that end at the same time. next_event() returns the
    # last one of several events with the same time, so yield the upgrades last.
    items = sorted(game.data.InventoryData.InventoryItemsById.values(),
                   key=lambda item: not item.ConstructionInfo.IsDestruction)
    for item in items:
        yield item.ConstructionInfo.ConstructionFinishTime, lambda game, now, item=item: finish_item_work(game, item)


def finish_item_work(game: Game, item: SceneObject) -> None:
    """Finishes the work on one of the hero's items. It either reaches its next level, or is destroyed and becomes
    dust."""
    work = item.ConstructionInfo
    if not work.IsDestruction:
        finish_level(work)
        # Normally an upgrade brings one level. An effect that was used at the start of the upgrade can bring additional
        # levels.
        work.Level += int(work.ConstructionBonusPowerByEffectTypeId.get(Effect.UpgradeLevels, 0))
        work.ConstructionBonusPowerByEffectTypeId = None
        return deeds.add_quest_points(game, deeds.Periodic.ItemsUpgraded, 1)
    deeds.add_quest_points(game, deeds.Periodic.ItemsGround, 1)
    inventory = game.data.InventoryData
    inventory.DustAmount += dust_from(game, item)
    del inventory.InventoryItemsById[item.Id]


def dust_from(game: Game, item: SceneObject) -> float:
    """Returns how much dust the player gets for destroying one of the hero's items. Technologies, effects and buildings
    can raise the amount. The levels of items start at 0, so `LevelInfos[level]` describes the present level."""
    kind = game.configuration.types.get(item.TypeId)
    info, level = kind and kind.InventoryItemInfo, level_of(item)
    if not info or level >= len(info.LevelInfos):
        return 0.0
    technology_bonus = 0.0
    if info.RequiredTier:
        technology_bonus = sum(technology.InventoryDustBonus.get(info.RequiredTier, 0.0) / 100
                               for _, technology in technology_levels(game))
    other_percent = powers.effect_bonus(game, Effect.Dust) + building_sum(game, "DustBonus")
    return (1 + technology_bonus + other_percent / 100) * info.LevelInfos[level].DismantlingDustAmount


@event_source
def effect_ends(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which effects end."""
    effects = game.data.EffectData.EffectItems if game.data.EffectData else []
    return ((effect.ActiveState.Until, end_effects) for effect in effects if effect.ActiveState)


@event_source
def effect_gifts(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which effects give the player troops. A gift at the very end of an effect still counts."""
    effects = game.data.EffectData.EffectItems if game.data.EffectData else []
    for state in [effect.ActiveState for effect in effects if effect.ActiveState]:
        periodic = state.PeriodicEffectActionState
        if periodic and periodic.NextActionTime <= state.Until:
            yield periodic.NextActionTime, lambda game, now, state=state: bring_troops(game, state, now)


def bring_troops(game: Game, state: EffectItemState, now: int) -> None:
    """Gives the player the troops of an effect, and sets the time of its next gift."""
    periodic = state.PeriodicEffectActionState
    add_to(game.data.TroopsData.Troops, counts_of(periodic.ActionInfo.TroopsAction.Troops))
    # In the client, a new unit brings these troops home, and uses up the next unit id. The server must skip this id
    # too, so that both give the next march the same id.
    game.data.WorldData.LastUnitId += 1
    periodic.NextActionTime = now + periodic.ActionInfo.Period // TICKS_PER_MS


def end_effects(game: Game, now: int) -> None:
    """Ends the effects whose time is over. This can also end what the effects gave the player: the skin of the base,
    bonuses, room in the bunker, and places for buildings on the map. The player's own effects stay in the list as
    finished ones, but effects from other players are removed."""
    effects = game.data.EffectData.EffectItems
    with keep_mined_amounts(game):
        for effect in effects:  # The loop runs over a copy, so it can remove effects.
            if not effect.ActiveState or effect.ActiveState.Until > now:
                continue
            if effect.OwnerUserId == game.user.Id:
                effect.FinishedState = effect.ActiveState
                effect.ActiveState = None
            else:
                effects.remove(effect)
    end_skin(game, now)
    update_bonuses(game, now)
    select_better_abilities(game)
    leave_full_bunker(game)
    store_excess_buildings(game)


def store_excess_buildings(game: Game) -> None:
    """Puts buildings from the map into storage if the player has fewer places for them than before, for example because
    an effect has ended. Begins with the buildings of the lowest level. Factories lose their finished products if the
    player puts them into storage, but here they keep them."""
    buildings_on_map = [building for building in all_buildings(game) if building.SlotId is not None]
    excess = len(external_slots(game).Slots) - max_external_slots(game) if buildings_on_map else 0
    lowest_first = sorted(buildings_on_map, key=lambda each: (each.ConstructionInfo.Level, each.SlotId))
    for building in lowest_first[:max(excess, 0)]:
        had_troops = send_troops_home_from_slot(game, building.SlotId)
        if had_troops or factory_of(building):
            game.refresh_client()  # The client itself would leave the troops on the map and lose the products.
        store_building(game, building, keeps_products=True)
    if excess > 0:
        resume_paused_construction(game)


def end_skin(game: Game, now: int) -> None:
    """Ends a temporary skin of the base when its time is over. The skin that the base had before returns, unless the
    player has chosen another one in the meantime."""
    skins = game.data.CitySkinsData
    temporary = skins.TemporarySectorSkinData if skins else None
    skin = temporary and temporary.CurrentActiveSkin
    if skin and now - temporary.LastActivationTime >= skin.SkinEffectInfo.TimeSeconds * SECOND_MS:
        temporary.CurrentActiveSkin = None
        has_chosen_other = skins.CurrentSkinTypeId >= 0  # It is negative while the base shows a temporary skin.
        if not has_chosen_other:
            skins.CurrentSkinTypeId = temporary.PreviousActiveOrdinarySkinId


@event_source
def general_revivals(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which dead generals are revived."""
    if not game.data.GeneralsData or not game.has_feature("generals_enabled"):
        return iter(())
    return ((general.DeadUntil, lambda game, now, general=general: clear_death(general))
            for general in game.data.GeneralsData.GeneralCollection)


def clear_death(general: UserGeneralInfo) -> None:
    """Marks a general as alive."""
    general.OriginalDeadFrom = general.DeadFrom = general.DeadUntil = None


@event_source
def vip_end(game: Game) -> Iterator[TimedEvent]:
    """Yields the end of the VIP time."""
    state = game.data.VipData.ActiveState if game.data.VipData and game.has_feature("vip") else None
    return iter([(state.EndTime, end_vip)] if state else [])


def end_vip(game: Game, now: int) -> None:
    """Ends the VIP time, or prolongs it if the player wants that and can pay."""
    state = game.data.VipData.ActiveState
    item = game.configuration.data.BlackMarketData.Items.find(Id=state.ActivatorId)
    if state.Continue and item is not None and item.Price is not None:
        try:
            charge_player(game, item_price(item))
            state.StartTime = state.EndTime
            state.EndTime += int(item.VipActivatorData.DurationSeconds * SECOND_MS)
            return
        except Refusal:
            pass  # The player can't pay.
    game.data.VipData.ActiveState = None
    set_next_robbery(game)  # The VIP level may have allowed more robberies in a day.
    update_bonuses(game, now)
