"""The equipment that the hero finds and wears."""

from __future__ import annotations

from ..configuration import amounts, level_of, no_resources, resources_of
from ..errors import CANNOT_USE_ITEM, NOT_ENOUGH_DUST, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.finds import add_find, free_storage, is_gone, places_taken, tier_of
from ..heroes.powers import Effect, effect_bonus, use_effect
from ..market.item_boxes import add_items, owned_count, take_items
from ..records.answers import PriceOutput
from ..records.belonging_types import InventoryItemTypeInfo
from ..records.heroes import (
    InventoryItemInput, MoveInventoryItemInput, PowderInventoryItemOutput, ReorderInventoryInput,
    SwapInventoryItemsInput, UnsealInventoryItemOutput, UpgradeInventoryItemOutput)
from ..records.market import BlackMarketItem
from ..records.player import SceneObject
from ..sector.economy import add_amounts, charge_player
from ..times import SECOND_MS, whole_second
from .registry import action

ANY_RARENESS, ANY_TIER = -1, -1


def find_inventory_item(game: Game, item_id: int) -> SceneObject:
    item = game.data.InventoryData.InventoryItemsById.get(item_id)
    if item is None or is_gone(game, item):
        raise Refusal(OBJECT_NOT_FOUND, "There is no such item")
    return item


def idle_item(game: Game, item_id: int) -> SceneObject:
    """Returns an item. Refuses the request if the item is sealed or in progress."""
    item = find_inventory_item(game, item_id)
    if item.ConstructionInfo.ConstructionStartTime is not None or item.InventoryItemInfo.Sealed:
        raise Refusal(CANNOT_USE_ITEM, "Item is sealed, or in progress")
    return item


def start(game: Game, item: SceneObject, seconds: float, is_destruction: bool) -> int:
    """Starts a work on an item. Returns when it will be finished."""
    work, now = item.ConstructionInfo, game.now
    work.IsDestruction = is_destruction
    work.ConstructionStartTime = now
    work.ConstructionFinishTime = whole_second(now + int(seconds * SECOND_MS))
    return work.ConstructionFinishTime


@action("MoveInventoryItemToActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemFromActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemToStorageSlot", MoveInventoryItemInput)
def move_item(game: Game, sent: MoveInventoryItemInput) -> None:
    item = find_inventory_item(game, sent.InventoryItemId)
    place = sent.TargetInventorySlotId
    slot = game.data.InventoryData.InventorySlotsById.get(place)
    if slot is None or slot.Locked or place in places_taken(game):
        raise Refusal(CANNOT_USE_ITEM, "Slot is locked or occupied by another item")
    item.InventoryItemInfo.SlotId = place


@action("SwapInventoryItems", SwapInventoryItemsInput)
def swap(game: Game, sent: SwapInventoryItemsInput) -> None:
    worn = find_inventory_item(game, sent.ActiveItemId).InventoryItemInfo
    stored = find_inventory_item(game, sent.StorageItemId).InventoryItemInfo
    worn.SlotId, stored.SlotId = stored.SlotId, worn.SlotId


@action("ReorderInventory", ReorderInventoryInput)
def reorder(game: Game, sent: ReorderInventoryInput) -> None:
    """Moves items of the inventory to other slots. Refuses slots that are locked or hold another item."""
    places = [(find_inventory_item(game, item_id), slot) for item_id, slot in sent.InventorySlotByItem.items()]
    wanted = {slot for _, slot in places}
    slots = game.data.InventoryData.InventorySlotsById
    other_places = places_taken(game) - {item.InventoryItemInfo.SlotId for item, _ in places}
    is_locked = any(slot not in slots or slots.get(slot).Locked for slot in wanted)
    if len(wanted) < len(places) or wanted & other_places or is_locked:
        raise Refusal(CANNOT_USE_ITEM, "Slot is locked or occupied by another item")
    for item, slot in places:
        item.InventoryItemInfo.SlotId = slot


@action("RemoveInventoryItem", InventoryItemInput)
def throw_away(game: Game, sent: InventoryItemInput) -> None:
    find_inventory_item(game, sent.InventoryItemId)
    del game.data.InventoryData.InventoryItemsById[sent.InventoryItemId]


@action("PowderInventoryItem", InventoryItemInput)
def start_powdering(game: Game, sent: InventoryItemInput) -> PowderInventoryItemOutput:
    """Turns an item into dust. The first one takes less time, and some effects finish it at once."""
    item, stats = idle_item(game, sent.InventoryItemId), game.data.StatsData
    level = game.configuration.saleable_level(item.TypeId, level_of(item) + 1)
    if level is None:
        raise Refusal(CANNOT_USE_ITEM, "Nothing comes of this item")
    first = game.setting("inventory_first_powder_sec:")
    seconds = int(first) if first and not stats.PowderedInventoryItems else level.DestructionSeconds
    tier = game.configuration.types[item.TypeId].InventoryItemInfo.RequiredTier
    seconds /= 1 + game.data.ConstructionData.InventoryPowderAcceleration.get(tier, 0.0) / 100
    if stats.PowderedInventoryItems and use_effect(game, Effect.GrindsAtOnce):
        seconds = 0
    stats.PowderedInventoryItems += 1
    return PowderInventoryItemOutput(DustAmount=game.data.InventoryData.DustAmount,
                                     FinishTime=start(game, item, seconds, True))


@action("UpgradeInventoryItem", InventoryItemInput)
def upgrade_item(game: Game, sent: InventoryItemInput) -> UpgradeInventoryItemOutput:
    """Starts the upgrade of an item, which costs dust. The time depends on the present level, and the price on the next
    one."""
    item, inventory = idle_item(game, sent.InventoryItemId), game.data.InventoryData
    works = [each.ConstructionInfo for each in inventory.InventoryItemsById.values()]
    if any(work.ConstructionStartTime is not None and not work.IsDestruction for work in works):
        raise Refusal(CANNOT_USE_ITEM, "Another item is in progress")
    level = game.configuration.saleable_level(item.TypeId, level_of(item) + 2)
    if level is None:
        raise Refusal(CANNOT_USE_ITEM, "Item's level is maximal already")
    if inventory.DustAmount < level.DustPrice:
        raise Refusal(NOT_ENOUGH_DUST, "Not enough dust")
    inventory.DustAmount -= level.DustPrice
    more = int(effect_bonus(game, Effect.UpgradeLevels))
    if more and game.configuration.saleable_level(item.TypeId, level_of(item) + 2 + more) \
            and use_effect(game, Effect.UpgradeLevels):
        item.ConstructionInfo.ConstructionBonusPowerByEffectTypeId = {Effect.UpgradeLevels: float(more)}
        game.refresh_client()  # The answer doesn't have the change.
    seconds = game.configuration.saleable_level(item.TypeId, level_of(item) + 1).ConstructionSeconds
    return UpgradeInventoryItemOutput(DustPrice=level.DustPrice, FinishTime=start(game, item, seconds, False))


def key_for(game: Game, info: InventoryItemTypeInfo) -> BlackMarketItem:
    """Returns the first key of the player that fits a sealed item."""
    for item in sorted(game.configuration.data.BlackMarketData.Items, key=lambda each: each.Id):
        key = item.InventoryKeyData
        fits = (key is not None and key.Rareness in (info.Rareness, ANY_RARENESS)
                and key.RequiredTechnology in (info.RequiredTier, ANY_TIER))
        if fits and owned_count(game, item.Id):
            return item
    raise Refusal(CANNOT_USE_ITEM, "The player has no key")


@action("UnsealInventoryItem", InventoryItemInput)
def unseal(game: Game, sent: InventoryItemInput) -> UnsealInventoryItemOutput:
    """Opens a sealed item. Draws its type only now: the type of this rareness and tier that the player has fewest
    of."""
    item = find_inventory_item(game, sent.InventoryItemId)
    inventory = game.data.InventoryData
    sealed = inventory.SealedItemDataById.get(sent.InventoryItemId)
    owned = [each.TypeId for each in inventory.InventoryItemsById.values()]
    kinds = [kind for kind in game.configuration.types.values()
             if sealed and (info := kind.InventoryItemInfo)
             and (info.Rareness, info.RequiredTier) == (sealed.Rareness, tier_of(sealed))]
    if not item.InventoryItemInfo.Sealed or not kinds:
        raise Refusal(CANNOT_USE_ITEM, "Item is not sealed or not in storage")
    kind = min(kinds, key=lambda each: owned.count(each.Id))
    info, found = kind.InventoryItemInfo, item.InventoryItemInfo
    take_items(game, key_for(game, info).Id, 1)
    item.TypeId = kind.Id
    del inventory.SealedItemDataById[sent.InventoryItemId]
    found.Sealed = False
    found.BaseAttackBonus = info.MaxBaseAttackBonus or 0.0
    found.BaseDefenseBonus = info.MaxBaseDefenseBonus or 0.0
    return UnsealInventoryItemOutput(TypeId=kind.Id, BaseAttackBonus=found.BaseAttackBonus,
                                     BaseDefenseBonus=found.BaseDefenseBonus)


def free_places(game: Game, pack: BlackMarketItem, count: int) -> list[int]:
    """Returns free slots for the items in packs. Refuses the request if there aren't enough."""
    free, wanted = free_storage(game), pack.InventoryItemData.Count * count
    if len(free) < wanted:
        raise Refusal(CANNOT_USE_ITEM, "No available storage slots for inventory item")
    return free[:wanted]


def give_finds(game: Game, pack: BlackMarketItem, places: list[int], count: int) -> None:
    """Gives the player the sealed items of a pack, with keys for them."""
    kind, keys = pack.InventoryItemData, pack.InventoryKeyData
    add_items(game, next(item for item in game.configuration.data.BlackMarketData.Items
                         if item.InventoryKeyData and not item.IsComplex
                         and (item.InventoryKeyData.RequiredTechnology, item.InventoryKeyData.Rareness)
                         == (keys.RequiredTechnology, keys.Rareness)), keys.Count * count)
    for place in places:
        add_find(game, place, kind.Rareness, kind.RequiredTechnology)


@action("BuyInventoryStorageSlots")
def buy_storage_slots(game: Game) -> PriceOutput:
    """Buys the next locked slots."""
    inventory = game.data.InventoryData
    count = int(game.setting("inventory_purchase_storage_slot_count:") or 0)
    prices = {slot.Id: slot.Price for slot in game.configuration.data.InventoryData.InventorySlots}
    following = [inventory.InventorySlotsById.get(inventory.LastUnlockedSlotId + 1 + number) for number in range(count)]
    if not count or any(slot is None or not slot.Locked for slot in following):
        raise Refusal(CANNOT_USE_ITEM, "Invalid slot data")
    cost = no_resources()
    for slot in following:
        cost = add_amounts(cost, amounts(prices[slot.Id]))
    charge_player(game, cost)
    for slot in following:
        slot.Locked = False
    inventory.LastUnlockedSlotId += count
    return PriceOutput(Price=resources_of(cost))
