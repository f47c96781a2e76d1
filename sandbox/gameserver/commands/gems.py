"""Gems. Two gems of a type become one of the next level. Gems in the slots of the lab make troops stronger."""

from __future__ import annotations

from collections import defaultdict

from ..army.marches import unit_settings
from ..configuration import level_of
from ..errors import (
    CANNOT_USE_ITEM, GEM_LAB_LEVEL, GEM_NOT_FOUND, GEM_OF_MAX_LEVEL, GEMS_OF_DIFFERENT_TYPE, WRONG_GEMS_COUNT, Refusal)
from ..fields import Items
from ..game import Game
from ..market.item_boxes import item_type, take_items
from ..records.answers import UpgradeGemOutput
from ..records.enums import ObjectTypeId
from ..records.heroes import ActivateGemInput, BreakGemInput, BuyGemSlotInput, RemoveGemInput, UpgradeGemInput
from ..records.player import ConstructionObjInfo, GemObjInfo, SceneObject
from .registry import action

KEY_FOR_SLOT = 800  # the item that opens another slot for gems
MOST_SLOTS = 3  # the number of slots for gems
MOST_LEVELS = 100  # used if the level of the lab has no limit for gems


def find_gem(gems: Items, gem_id: int) -> SceneObject:
    gem = gems.find(Id=gem_id)
    if gem is None:
        raise Refusal(GEM_NOT_FOUND, "Gem is not found")
    return gem


def lab_limit(game: Game) -> int:
    """Returns the highest level of gems that the lab can handle."""
    lab = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdGemsLab)
    info = game.configuration.building_level(lab) if lab else None
    if info is None:
        return 0
    return MOST_LEVELS if info.GemCraftLevelLimit is None else info.GemCraftLevelLimit


def add_gem(game: Game, type_id: int, level: int) -> SceneObject:
    gems = game.data.GemData
    gem = SceneObject(Id=gems.NextObjectId, TypeId=type_id, ConstructionInfo=ConstructionObjInfo(Level=level))
    gems.NextObjectId += 1
    gems.Gems.append(gem)
    return gem


@action("ActivateGem", ActivateGemInput)
def activate_gem(game: Game, sent: ActivateGemInput) -> None:
    """Puts a gem into a slot, where it gives the player its bonus. The slot must be free and open, and only one gem of
    each type can be active. `ActiveGemsCount` is the number of open slots. The level of the gem lab limits the level of
    the gem."""
    gems = game.data.GemData
    gem = find_gem(gems.Gems, sent.GemId)
    is_in_conflict = any(each.GemInfo.SlotId == sent.SlotId or each.TypeId == gem.TypeId for each in gems.ActiveGems)
    if is_in_conflict or len(gems.ActiveGems) >= gems.ActiveGemsCount:
        raise Refusal(CANNOT_USE_ITEM, "Can not set gem to given slot")
    if level_of(gem) > lab_limit(game):
        raise Refusal(GEM_LAB_LEVEL, "Gem lab is not appropriate level for crafting such gem")
    gem.GemInfo = GemObjInfo(SlotId=sent.SlotId)
    gems.Gems.remove(gem)
    gems.ActiveGems.append(gem)


def take_out(game: Game, gem: SceneObject, keep: bool) -> None:
    game.data.GemData.ActiveGems.remove(gem)
    gem.GemInfo = None
    if keep:
        game.data.GemData.Gems.append(gem)


@action("RemoveGem", RemoveGemInput)
def remove_gem(game: Game, sent: RemoveGemInput) -> None:
    """Takes a gem out of its slot. This uses up an item, but the player keeps the gem. Each type of item works only for
    some levels of gems."""
    removal = item_type(game, sent.ItemId).GemRemovalData
    gem = find_gem(game.data.GemData.ActiveGems, sent.GemId)
    if not removal or not removal.GemLevelFrom <= level_of(gem) <= removal.GemLevelTo:
        raise Refusal(CANNOT_USE_ITEM, "Can not remove such gem using such item")
    take_items(game, sent.ItemId, 1)
    take_out(game, gem, keep=True)


@action("BreakGem", BreakGemInput)
def break_gem(game: Game, sent: BreakGemInput) -> None:
    """Removes a gem from its slot without an item. The gem is lost, unless its level is so low that the rules spare
    it."""
    rules = unit_settings(game)
    gem = find_gem(game.data.GemData.ActiveGems, sent.GemId)
    take_out(game, gem, bool(rules.LowLevelGemsExtractEnabled) and level_of(gem) <= rules.LowGemsExtractLevel)


@action("BuyGemSlot", BuyGemSlotInput)
def buy_gem_slot(game: Game, sent: BuyGemSlotInput) -> None:
    gems = game.data.GemData
    if gems.ActiveGemsCount >= MOST_SLOTS or sent.SlotId in gems.ActivatedSlots:
        raise Refusal(CANNOT_USE_ITEM, "This slot already activated")
    take_items(game, KEY_FOR_SLOT, 1)
    gems.ActivatedSlots.append(sent.SlotId)
    gems.ActiveGemsCount += 1


def is_of_top_level(game: Game, gem: SceneObject) -> bool:
    kind = game.configuration.types.get(gem.TypeId)
    return bool(kind and kind.GemInfo) and level_of(gem) >= len(kind.GemInfo.LevelInfos)


def combine_gems(game: Game, first: SceneObject, second: SceneObject) -> None:
    for gem in (first, second):
        game.data.GemData.Gems.remove(gem)
    add_gem(game, first.TypeId, level_of(first) + 1)


@action("UpgradeGem", UpgradeGemInput)
def upgrade_gem(game: Game, sent: UpgradeGemInput) -> UpgradeGemOutput:
    """Combines two gems of the same type and level into one of the next level. The level of the gem lab limits the
    level of the new gem."""
    gems, ids = game.data.GemData.Gems, sent.GemIds.raw
    if len(ids) != 2 or ids[0] == ids[1]:
        raise Refusal(WRONG_GEMS_COUNT, "Gems count to upgrade is incorrect")
    first, second = (find_gem(gems, gem_id) for gem_id in ids)
    if (first.TypeId, level_of(first)) != (second.TypeId, level_of(second)):
        raise Refusal(GEMS_OF_DIFFERENT_TYPE, "Gems to upgrade are of different types or levels")
    if is_of_top_level(game, first):
        raise Refusal(GEM_OF_MAX_LEVEL, "Gem is already of max level")
    if level_of(first) + 1 > lab_limit(game):
        raise Refusal(GEM_LAB_LEVEL, "Gem lab is not appropriate level for crafting such gem")
    combine_gems(game, first, second)
    return UpgradeGemOutput(Gems=gems)


@action("UpgradeAllGems")
def upgrade_all_gems(game: Game) -> UpgradeGemOutput:
    """Combines all pairs of gems of the same type and level, starting with the lowest level. The new gems can be
    combined again, up to the level that the gem lab allows."""
    gems = game.data.GemData.Gems
    for level in range(1, min(lab_limit(game), MOST_LEVELS)):
        by_type: dict[int, list[SceneObject]] = defaultdict(list)
        for gem in gems:
            if level_of(gem) == level and not is_of_top_level(game, gem):
                by_type[gem.TypeId].append(gem)
        for equal_gems in by_type.values():
            # Combines the gems in pairs. If their number is odd, one gem stays.
            for first, second in zip(equal_gems[::2], equal_gems[1::2]):
                combine_gems(game, first, second)
    return UpgradeGemOutput(Gems=gems)
