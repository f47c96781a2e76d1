"""Gems. Two of a kind make one of the next level, and those in the lab's places make troops stronger."""

from __future__ import annotations

import json
from collections import defaultdict
from typing import Any

from ..errors import (
    CANNOT_USE_ITEM, GEM_LAB_LEVEL, GEM_NOT_FOUND, GEM_OF_MAX_LEVEL, GEMS_OF_DIFFERENT_TYPE, WRONG_GEMS_COUNT, Refusal)
from ..game import Game
from ..item_boxes import item_type, take
from ..records.enums import ObjectTypeId
from ..records.heroes import ActivateGemInput, BreakGemInput, BuyGemSlotInput, RemoveGemInput, UpgradeGemInput
from .registry import action

KEY_FOR_SLOT = 800
MOST_SLOTS = 6


def owned(game: Game) -> dict[str, Any]:
    if not game.data.GemData:
        raise Refusal(GEM_NOT_FOUND, "User doesn't have gems")
    return game.data.GemData


def find(gems: list[dict[str, Any]], gem_id: int) -> dict[str, Any]:
    for gem in gems:
        if gem["i"] == gem_id:
            return gem
    raise Refusal(GEM_NOT_FOUND, "Gem is not found")


def level(gem: dict[str, Any]) -> int:
    return gem["c"].get("l", 0)


def lab_limit(game: Game) -> int:
    """The highest level that the lab can handle."""
    lab = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdGemsLab)
    info = game.configuration.building_level(lab) if lab else None
    if info is None:
        return 0
    return MOST_LEVELS if info.GemCraftLevelLimit is None else info.GemCraftLevelLimit


MOST_LEVELS = 100


@action("ActivateGem", ActivateGemInput)
def activate(game: Game, sent: ActivateGemInput) -> None:
    gems = owned(game)
    gem = find(gems["g"], sent.GemId)
    if len(gems["a"]) >= gems.get("s", 0) or any(
            each["ge"].get("s") == sent.SlotId or each["t"] == gem["t"] for each in gems["a"]):
        raise Refusal(CANNOT_USE_ITEM, "Can not set gem to given slot")
    if level(gem) > lab_limit(game):
        raise Refusal(GEM_LAB_LEVEL, "Gem lab is not appropriate level for crafting such gem")
    gem["ge"] = {"s": sent.SlotId}
    gems["g"].remove(gem)
    gems["a"].append(gem)


def take_out(gems: dict[str, Any], gem: dict[str, Any], keep: bool) -> None:
    gems["a"].remove(gem)
    gem.pop("ge", None)
    if keep:
        gems["g"].append(gem)


@action("RemoveGem", RemoveGemInput)
def remove(game: Game, sent: RemoveGemInput) -> None:
    """Tongs keep the gem whole."""
    gems, tongs = owned(game), item_type(game, sent.ItemId).GemRemovalData
    gem = find(gems["a"], sent.GemId)
    if not tongs or not tongs["f"] <= level(gem) <= tongs["t"]:
        raise Refusal(CANNOT_USE_ITEM, "Can not remove such gem using such item")
    take(game, sent.ItemId, 1)
    take_out(gems, gem, True)


@action("BreakGem", BreakGemInput)
def break_gem(game: Game, sent: BreakGemInput) -> None:
    """Without tongs it breaks, unless it is a small one and those are spared."""
    gems, rules = owned(game), json.loads(game.setting("us:") or "{}")
    gem = find(gems["a"], sent.GemId)
    take_out(gems, gem, bool(rules.get("h")) and level(gem) <= rules.get("lg", 0))


@action("BuyGemSlot", BuyGemSlotInput)
def buy_slot(game: Game, sent: BuyGemSlotInput) -> None:
    gems = owned(game)
    if gems.get("s", 0) >= MOST_SLOTS or sent.SlotId in gems.get("l", []):
        raise Refusal(CANNOT_USE_ITEM, "This slot already activated")
    take(game, KEY_FOR_SLOT, 1)
    gems["l"] = [*gems.get("l", []), sent.SlotId]
    gems["s"] = gems.get("s", 0) + 1


def merge(gems: dict[str, Any], first: dict[str, Any], second: dict[str, Any]) -> None:
    made = {"i": gems["n"], "t": first["t"], "c": {"l": level(first) + 1}}
    gems["n"] += 1
    gems["g"][:] = [gem for gem in gems["g"] if gem is not first and gem is not second] + [made]


@action("UpgradeGem", UpgradeGemInput)
def upgrade(game: Game, sent: UpgradeGemInput) -> dict[str, Any]:
    gems, ids = owned(game), sent.GemIds.raw
    if len(ids) != 2 or ids[0] == ids[1]:
        raise Refusal(WRONG_GEMS_COUNT, "Gems count to upgrade is incorrect")
    first, second = (find(gems["g"], gem_id) for gem_id in ids)
    if (first["t"], level(first)) != (second["t"], level(second)):
        raise Refusal(GEMS_OF_DIFFERENT_TYPE, "Gems to upgrade are of different types or levels")
    kind = game.configuration.types.get(first["t"])
    if kind and kind.GemInfo and level(first) >= len(kind.GemInfo["li"]):
        raise Refusal(GEM_OF_MAX_LEVEL, "Gem is already of max level")
    if level(first) + 1 > lab_limit(game):
        raise Refusal(GEM_LAB_LEVEL, "Gem lab is not appropriate level for crafting such gem")
    merge(gems, first, second)
    return {"g": gems["g"]}


@action("UpgradeAllGems")
def upgrade_all(game: Game) -> dict[str, Any]:
    """Pair by pair, the lowest level first, as far as the lab can."""
    gems = owned(game)
    for current in range(1, min(lab_limit(game), MOST_LEVELS)):
        by_type: dict[int, list[dict[str, Any]]] = defaultdict(list)
        for gem in gems["g"]:
            if level(gem) == current:
                by_type[gem["t"]].append(gem)
        for same in by_type.values():
            for first, second in zip(same[::2], same[1::2]):
                merge(gems, first, second)
    return {"g": gems["g"]}
