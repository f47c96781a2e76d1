"""The equipment that the hero finds and wears."""

from __future__ import annotations

from ..configuration import amounts, level_of, no_resources, resources_of
from ..errors import CANNOT_USE_ITEM, NOT_ENOUGH_DUST, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.finds import add_sealed_item, free_storage_slots, is_gone, occupied_slots, tier_of
from ..heroes.powers import Effect, effect_bonus, use_effect
from ..market.item_boxes import add_items, owned_count, take_items
from ..records.answers import PriceOutput
from ..records.belonging_types import InventoryItemTypeInfo
from ..records.belongings import SealedInventoryItemData
from ..records.configuration import SaleableLevelInfo, SceneObjectType
from ..records.heroes import (
    DismantleInventoryItemOutput, InventoryItemInput, MoveInventoryItemInput, ReorderInventoryInput,
    SwapInventoryItemsInput, UnsealInventoryItemOutput, UpgradeInventoryItemOutput)
from ..records.market import BlackMarketItem
from ..records.player import SceneObject
from ..sector.economy import add_amounts, charge_player
from ..times import SECOND_MS, whole_second
from .registry import action

ANY_RARENESS, ANY_TIER = -1, -1  # A key with these values fits items of any rarity or tier.


def find_inventory_item(game: Game, item_id: int) -> SceneObject:
    item = game.data.InventoryData.InventoryItemsById.get(item_id)
    if item is None or is_gone(game, item):
        raise Refusal(OBJECT_NOT_FOUND, "There is no such item")
    return item


def level_record(game: Game, item: SceneObject, levels_above: int = 0) -> SaleableLevelInfo | None:
    """Returns the record of an item's level, or of the level that is `levels_above` higher. Returns None if there is no
    such level. The first level of an item is 0, but the records are counted from 1."""
    return game.configuration.saleable_level(item.TypeId, level_of(item) + 1 + levels_above)


def idle_item(game: Game, item_id: int) -> SceneObject:
    """Returns an item. Refuses the request if the item is sealed or in progress."""
    item = find_inventory_item(game, item_id)
    if item.ConstructionInfo.ConstructionStartTime is not None or item.InventoryItemInfo.Sealed:
        raise Refusal(CANNOT_USE_ITEM, "Item is sealed, or in progress")
    return item


def start_item_work(game: Game, item: SceneObject, seconds: float, is_destruction: bool) -> int:
    """Starts to upgrade an item or to turn it into dust. Returns when this will be finished."""
    work, now = item.ConstructionInfo, game.now
    work.IsDestruction = is_destruction
    work.ConstructionStartTime = now
    work.ConstructionFinishTime = whole_second(now + int(seconds * SECOND_MS))
    return work.ConstructionFinishTime


@action("MoveInventoryItemToActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemFromActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemToStorageSlot", MoveInventoryItemInput)
def move_item(game: Game, sent: MoveInventoryItemInput) -> None:
    """Moves an item of the hero to a slot, which must be free and unlocked. Some slots are in the storage. The hero
    wears the items in the others."""
    item = find_inventory_item(game, sent.InventoryItemId)
    slot_id = sent.TargetInventorySlotId
    slot = game.data.InventoryData.InventorySlotsById.get(slot_id)
    if slot is None or slot.Locked or slot_id in occupied_slots(game):
        raise Refusal(CANNOT_USE_ITEM, "Slot is locked or occupied by another item")
    item.InventoryItemInfo.SlotId = slot_id


@action("SwapInventoryItems", SwapInventoryItemsInput)
def swap_items(game: Game, sent: SwapInventoryItemsInput) -> None:
    worn = find_inventory_item(game, sent.ActiveItemId).InventoryItemInfo
    stored = find_inventory_item(game, sent.StorageItemId).InventoryItemInfo
    worn.SlotId, stored.SlotId = stored.SlotId, worn.SlotId


@action("ReorderInventory", ReorderInventoryInput)
def reorder_items(game: Game, sent: ReorderInventoryInput) -> None:
    """Moves several items of the hero to other slots. Refuses the request if a slot is locked or still holds another
    item."""
    moves = [(find_inventory_item(game, item_id), slot) for item_id, slot in sent.InventorySlotByItem.items()]
    wanted = {slot for _, slot in moves}
    slots = game.data.InventoryData.InventorySlotsById
    taken_by_others = occupied_slots(game) - {item.InventoryItemInfo.SlotId for item, _ in moves}
    is_locked = any(slot not in slots or slots.get(slot).Locked for slot in wanted)
    is_wanted_twice = len(wanted) < len(moves)
    if is_wanted_twice or wanted & taken_by_others or is_locked:
        raise Refusal(CANNOT_USE_ITEM, "Slot is locked or occupied by another item")
    for item, slot in moves:
        item.InventoryItemInfo.SlotId = slot


@action("RemoveInventoryItem", InventoryItemInput)
def throw_item_away(game: Game, sent: InventoryItemInput) -> None:
    find_inventory_item(game, sent.InventoryItemId)
    del game.data.InventoryData.InventoryItemsById[sent.InventoryItemId]


@action("PowderInventoryItem", InventoryItemInput)
def start_dismantling(game: Game, sent: InventoryItemInput) -> DismantleInventoryItemOutput:
    """Starts to dismantle an item of the hero, which turns it into dust. The level of the item decides how long this
    takes, but the player's first item can have a fixed time. Bonuses make the work faster. For all items except the
    first, the effect GrindsAtOnce finishes the work at once."""
    item, stats = idle_item(game, sent.InventoryItemId), game.data.StatsData
    level = level_record(game, item)
    if level is None:
        raise Refusal(CANNOT_USE_ITEM, "Nothing comes of this item")
    is_first = not stats.DismantledInventoryItems
    seconds_for_first = game.setting("inventory_first_powder_sec:")
    seconds = int(seconds_for_first) if seconds_for_first and is_first else level.DestructionSeconds
    tier = game.configuration.types[item.TypeId].InventoryItemInfo.RequiredTier
    seconds /= 1 + game.data.ConstructionData.InventoryDismantlingAcceleration.get(tier, 0.0) / 100
    if not is_first and use_effect(game, Effect.GrindsAtOnce):
        seconds = 0
    stats.DismantledInventoryItems += 1
    return DismantleInventoryItemOutput(DustAmount=game.data.InventoryData.DustAmount,
                                        FinishTime=start_item_work(game, item, seconds, is_destruction=True))


@action("UpgradeInventoryItem", InventoryItemInput)
def upgrade_item(game: Game, sent: InventoryItemInput) -> UpgradeInventoryItemOutput:
    """Starts to upgrade an item of the hero, which costs dust. Only one item can be upgraded at a time. An effect can
    raise the item by additional levels."""
    item, inventory = idle_item(game, sent.InventoryItemId), game.data.InventoryData
    works = [each.ConstructionInfo for each in inventory.InventoryItemsById.values()]
    if any(work.ConstructionStartTime is not None and not work.IsDestruction for work in works):
        raise Refusal(CANNOT_USE_ITEM, "Another item is in progress")
    next_level = level_record(game, item, 1)
    if next_level is None:
        raise Refusal(CANNOT_USE_ITEM, "Item's level is maximal already")
    if inventory.DustAmount < next_level.DustPrice:
        raise Refusal(NOT_ENOUGH_DUST, "Not enough dust")
    inventory.DustAmount -= next_level.DustPrice
    # The effect UpgradeLevels brings additional levels when the upgrade is finished. Use it up only if the item has
    # that many levels, so that no level is lost.
    extra_levels = int(effect_bonus(game, Effect.UpgradeLevels))
    if extra_levels and level_record(game, item, 1 + extra_levels) and use_effect(game, Effect.UpgradeLevels):
        item.ConstructionInfo.ConstructionBonusPowerByEffectTypeId = {Effect.UpgradeLevels: float(extra_levels)}
        game.refresh_client()  # The answer doesn't contain the additional levels.
    seconds = level_record(game, item).ConstructionSeconds  # The present level decides how long the upgrade takes.
    return UpgradeInventoryItemOutput(DustPrice=next_level.DustPrice,
                                      FinishTime=start_item_work(game, item, seconds, is_destruction=False))


def key_for(game: Game, info: InventoryItemTypeInfo) -> BlackMarketItem:
    """Returns the type of the first key that the player has and that fits a sealed item of this rareness and tier. Some
    keys fit every rareness or every tier. Refuses the request if the player has no such key."""
    for item in sorted(game.configuration.data.BlackMarketData.Items, key=lambda each: each.Id):
        key = item.InventoryKeyData
        fits = (key is not None and key.Rareness in (info.Rareness, ANY_RARENESS)
                and key.RequiredTechnology in (info.RequiredTier, ANY_TIER))
        if fits and owned_count(game, item.Id):
            return item
    raise Refusal(CANNOT_USE_ITEM, "The player has no key")


def possible_content(game: Game, sealed: SealedInventoryItemData) -> list[SceneObjectType]:
    """Returns the types of items that a sealed item can turn out to be: all types with its rarity and tier."""
    item_kinds = [kind for kind in game.configuration.types.values() if kind.InventoryItemInfo]
    return [kind for kind in item_kinds if kind.InventoryItemInfo.Rareness == sealed.Rareness
            and kind.InventoryItemInfo.RequiredTier == tier_of(sealed)]


@action("UnsealInventoryItem", InventoryItemInput)
def unseal_item(game: Game, sent: InventoryItemInput) -> UnsealInventoryItemOutput:
    """Opens a sealed item of the hero with a key, which is used up. Only now is the type of the item chosen: among all
    types with its rarity and tier, the one that the player has fewest of."""
    item = find_inventory_item(game, sent.InventoryItemId)
    inventory = game.data.InventoryData
    sealed = inventory.SealedItemDataById.get(sent.InventoryItemId)
    owned = [each.TypeId for each in inventory.InventoryItemsById.values()]
    possible_kinds = possible_content(game, sealed) if sealed else []
    if not item.InventoryItemInfo.Sealed or not possible_kinds:
        raise Refusal(CANNOT_USE_ITEM, "Item is not sealed or not in storage")
    kind = min(possible_kinds, key=lambda each: owned.count(each.Id))
    info, item_info = kind.InventoryItemInfo, item.InventoryItemInfo
    take_items(game, key_for(game, info).Id, 1)
    item.TypeId = kind.Id
    del inventory.SealedItemDataById[sent.InventoryItemId]
    item_info.Sealed = False
    item_info.BaseAttackBonus = info.MaxBaseAttackBonus or 0.0
    item_info.BaseDefenceBonus = info.MaxBaseDefenceBonus or 0.0
    return UnsealInventoryItemOutput(TypeId=kind.Id, BaseAttackBonus=item_info.BaseAttackBonus,
                                     BaseDefenceBonus=item_info.BaseDefenceBonus)


def free_places(game: Game, pack: BlackMarketItem, count: int) -> list[int]:
    """Returns free slots for the items in packs. Refuses the request if there aren't enough."""
    free, wanted = free_storage_slots(game), pack.InventoryItemData.Count * count
    if len(free) < wanted:
        raise Refusal(CANNOT_USE_ITEM, "No available storage slots for inventory item")
    return free[:wanted]


def give_sealed_items(game: Game, pack: BlackMarketItem, slot_ids: list[int], count: int) -> None:
    """Gives the player the content of `count` packs from the black market: sealed items for the hero, and keys to open
    them. The items go to the free slots `slot_ids` of the hero's storage."""
    kind, keys = pack.InventoryItemData, pack.InventoryKeyData

    def is_wanted_key(item: BlackMarketItem) -> bool:
        key = item.InventoryKeyData
        is_key_only = key is not None and not item.IsComplex  # Packs contain keys too, but they are complex.
        return is_key_only and (key.RequiredTechnology, key.Rareness) == (keys.RequiredTechnology, keys.Rareness)

    key_type = next(item for item in game.configuration.data.BlackMarketData.Items if is_wanted_key(item))
    add_items(game, key_type, keys.Count * count)
    for slot_id in slot_ids:
        add_sealed_item(game, slot_id, kind.Rareness, kind.RequiredTechnology)


@action("BuyInventoryStorageSlots")
def buy_storage_slots(game: Game) -> PriceOutput:
    """Buys the next locked slots of the hero's storage. They are sold in packs of a fixed number."""
    inventory = game.data.InventoryData
    count = int(game.setting("inventory_purchase_storage_slot_count:") or 0)
    prices = {slot.Id: slot.Price for slot in game.configuration.data.InventoryData.InventorySlots}
    first_id = inventory.LastUnlockedSlotId + 1
    next_slots = [inventory.InventorySlotsById.get(slot_id) for slot_id in range(first_id, first_id + count)]
    if not count or any(slot is None or not slot.Locked for slot in next_slots):
        raise Refusal(CANNOT_USE_ITEM, "Invalid slot data")
    cost = no_resources()
    for slot in next_slots:
        cost = add_amounts(cost, amounts(prices[slot.Id]))
    charge_player(game, cost)
    for slot in next_slots:
        slot.Locked = False
    inventory.LastUnlockedSlotId += count
    return PriceOutput(Price=resources_of(cost))
