"""What the hero finds and wears."""

from __future__ import annotations

from typing import Any

from ..configuration import amounts, resources_of
from ..economy import add, charge
from ..errors import CANNOT_USE_ITEM, NOT_ENOUGH_DUST, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..item_boxes import held_count, receive, take
from ..records.common import Resources
from ..records.heroes import (
    InventoryItemInput, MoveInventoryItemInput, PowderInventoryItemOutput, ReorderInventoryInput,
    SwapInventoryItemsInput, UnsealInventoryItemOutput, UpgradeInventoryItemOutput)
from ..records.market import BlackMarketItem
from ..times import DAY_MS, SECOND_MS, whole_second
from .registry import action

ANY_RARENESS, ANY_TIER = -1, -1
STORAGE = 1  # a kind of slots


def owned(game: Game) -> dict[str, Any]:
    if not game.data.InventoryData:
        raise Refusal(OBJECT_NOT_FOUND, "The player has no inventory")
    return game.data.InventoryData


def find(game: Game, item_id: int) -> dict[str, Any]:
    item = owned(game)["r"].get(str(item_id))
    if item is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such item")
    return item


def at_rest(game: Game, item_id: int) -> dict[str, Any]:
    """An item that nobody works on, and that has been looked at."""
    item = find(game, item_id)
    if "s" in item["c"] or item["ri"].get("e"):
        raise Refusal(CANNOT_USE_ITEM, "Item is sealed, or in progress")
    return item


@action("MoveInventoryItemToActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemFromActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemToStorageSlot", MoveInventoryItemInput)
def move(game: Game, sent: MoveInventoryItemInput) -> None:
    item, place = find(game, sent.InventoryItemId), sent.TargetInventorySlotId
    slot = owned(game).get("a", {}).get(str(place))
    if slot is None or slot.get("u") or any(each["ri"].get("s") == place for each in owned(game)["r"].values()):
        raise Refusal(CANNOT_USE_ITEM, "Slot is locked or occupied by another item")
    item["ri"]["s"] = place


@action("SwapInventoryItems", SwapInventoryItemsInput)
def swap(game: Game, sent: SwapInventoryItemsInput) -> None:
    worn, stored = (find(game, item_id)["ri"] for item_id in (sent.ActiveItemId, sent.StorageItemId))
    worn["s"], stored["s"] = stored["s"], worn["s"]


@action("ReorderInventory", ReorderInventoryInput)
def reorder(game: Game, sent: ReorderInventoryInput) -> None:
    places = [(find(game, item_id), slot) for item_id, slot in sent.InventorySlotByItem.items()]
    for item, slot in places:
        item["ri"]["s"] = slot


@action("RemoveInventoryItem", InventoryItemInput)
def throw_away(game: Game, sent: InventoryItemInput) -> None:
    find(game, sent.InventoryItemId)
    del owned(game)["r"][str(sent.InventoryItemId)]


@action("PowderInventoryItem", InventoryItemInput)
def powder(game: Game, sent: InventoryItemInput) -> PowderInventoryItemOutput:
    """The first one takes less time."""
    item, stats = at_rest(game, sent.InventoryItemId), game.data.StatsData
    level = game.configuration.saleable_level(item["t"], item["c"].get("l", 0) + 1)
    if level is None:
        raise Refusal(CANNOT_USE_ITEM, "Nothing comes of this item")
    first = game.setting("inventory_first_powder_sec:")
    seconds = int(first) if first and not stats.PowderedInventoryItems else level.DestructionSeconds
    now = game.data.NormalizationTime
    item["c"] |= {"d": 1, "s": now, "f": whole_second(now + seconds * SECOND_MS)}
    stats.PowderedInventoryItems += 1
    return PowderInventoryItemOutput(DustAmount=owned(game).get("d", 0), FinishTime=item["c"]["f"])


@action("UpgradeInventoryItem", InventoryItemInput)
def upgrade(game: Game, sent: InventoryItemInput) -> UpgradeInventoryItemOutput:
    """One at a time, for dust. The level that it has tells how long it takes, the next one what it costs."""
    item, held = at_rest(game, sent.InventoryItemId), owned(game)
    if any("s" in each["c"] and not each["c"].get("d") for each in held["r"].values()):
        raise Refusal(CANNOT_USE_ITEM, "Another item is in progress")
    level = game.configuration.saleable_level(item["t"], item["c"].get("l", 0) + 2)
    if level is None:
        raise Refusal(CANNOT_USE_ITEM, "Item's level is maximal already")
    if held.get("d", 0) < level.DustPrice:
        raise Refusal(NOT_ENOUGH_DUST, "Not enough dust")
    held["d"] -= level.DustPrice
    now = game.data.NormalizationTime
    seconds = game.configuration.saleable_level(item["t"], item["c"].get("l", 0) + 1).ConstructionSeconds
    item["c"] |= {"s": now, "f": whole_second(now + seconds * SECOND_MS)}
    return UpgradeInventoryItemOutput(DustPrice=level.DustPrice, FinishTime=item["c"]["f"])


def key_for(game: Game, info: dict[str, Any]) -> BlackMarketItem:
    """Of the keys that the player has, the first one that fits."""
    for item in sorted(game.configuration.data.BlackMarketData.Items, key=lambda each: each.Id):
        key = item.InventoryKeyData
        if key and key["r"] in (info["r"], ANY_RARENESS) and key.get("t", ANY_TIER) in (info.get("rs"), ANY_TIER) and (
                held_count(game, item.Id)):
            return item
    raise Refusal(CANNOT_USE_ITEM, "The player has no key")


@action("UnsealInventoryItem", InventoryItemInput)
def unseal(game: Game, sent: InventoryItemInput) -> UnsealInventoryItemOutput:
    """Only now it turns out what it is: here, always the first of its rareness."""
    item, held = find(game, sent.InventoryItemId), owned(game)
    sealed = held.get("s", {}).get(str(sent.InventoryItemId))
    kind = next((kind for kind in game.configuration.types.values()
                 if sealed and kind.InventoryItemInfo and kind.InventoryItemInfo["r"] == sealed.get("r", 0)), None)
    if not item["ri"].get("e") or kind is None:
        raise Refusal(CANNOT_USE_ITEM, "Item is not sealed or not in storage")
    take(game, key_for(game, kind.InventoryItemInfo).Id, 1)
    attack = float(kind.InventoryItemInfo.get("mx", 3))
    item["t"] = int(kind.Id)
    item["ri"] |= {"e": 0, "a": attack}
    return UnsealInventoryItemOutput(TypeId=item["t"], BaseAttackBonus=attack, BaseDefenseBonus=0.0)


def free_places(game: Game, pack: BlackMarketItem, count: int) -> list[int]:
    """For what is in packs of finds."""
    held, wanted = owned(game), pack.InventoryItemData["c"] * count
    taken = {each["ri"].get("s") for each in held["r"].values()}
    free = [slot["i"] for slot in (game.configuration.data.InventoryData or {}).get("is", [])
            if slot.get("k") == STORAGE and slot["i"] not in taken and not held["a"][str(slot["i"])].get("u")]
    if len(free) < wanted:
        raise Refusal(CANNOT_USE_ITEM, "No available storage slots for inventory item")
    return free[:wanted]


def give_finds(game: Game, pack: BlackMarketItem, places: list[int], count: int) -> None:
    """They come sealed, with keys."""
    held, kind, keys, now = owned(game), pack.InventoryItemData, pack.InventoryKeyData, game.data.NormalizationTime
    receive(game, next(item for item in game.configuration.data.BlackMarketData.Items
                       if item.InventoryKeyData and not item.IsComplex
                       and all(item.InventoryKeyData.get(part) == keys.get(part) for part in "tr")), keys["c"] * count)
    groups = [group for each in game.configuration.types.values()
              if each.InventoryItemInfo and each.InventoryItemInfo.get("rs") == kind["t"]
              for group in each.InventoryItemInfo.get("f", [])]
    if held.get("t", 0) // DAY_MS != now // DAY_MS:
        held["g"] = 0
    for place in places:
        held["r"][str(held["n"])] = {
            "i": held["n"], "c": {}, "ri": {"i": now, "s": place, "e": 1, "m": game.data.Account.Level}}
        held.setdefault("s", {})[str(held["n"])] = {"r": kind["r"], "g": list(dict.fromkeys(groups))}
        held.update({"n": held["n"] + 1, "c": held.get("c", 0) + 1, "g": held["g"] + 1, "t": now})


@action("BuyInventoryStorageSlots")
def buy_slots(game: Game) -> dict[str, Any]:
    """The next ones that are locked."""
    held, count = owned(game), int(game.setting("inventory_purchase_storage_slot_count:") or 0)
    prices = {slot["i"]: slot.get("p", {}) for slot in (game.configuration.data.InventoryData or {}).get("is", [])}
    following = [held["l"] + 1 + number for number in range(count)]
    if not count or any(not held["a"].get(str(slot), {}).get("u") or slot not in prices for slot in following):
        raise Refusal(CANNOT_USE_ITEM, "Invalid slot data")
    cost = [0.0] * 9
    for slot in following:
        cost = add(cost, amounts(Resources(prices[slot])))
    charge(game, cost)
    for slot in following:
        held["a"][str(slot)]["u"] = 0
    held["l"] += count
    return {"p": resources_of(cost).data}
