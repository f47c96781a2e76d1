"""Sealed items that the hero finds or buys."""

from __future__ import annotations

from ..game import Game
from ..mail.mailbox import notify_player
from ..market.item_boxes import add_items, item_type
from ..quests.events import SCROLLS_IN_RAIDS, is_event_running
from ..records.belongings import SealedInventoryItemData
from ..records.enums import MessageTypeId
from ..records.player import ConstructionObjInfo, InventoryItemObjInfo, MessageInventoryItemData, SceneObject
from ..records.raids import RaidLocation
from ..times import SECOND_MS
from .belongings import STORAGE, TEMPORARY

UNCOMMON, RARE, EPIC, TIERS = 1, 2, 3, (1058, 1062, 1065, 1070)  # rarities and tiers for which there are keys
RAID_RARITIES = EPIC, RARE, UNCOMMON, RARE, UNCOMMON, RARE  # the rarities in raids, in turn
LEVELS_FOR_A_TIER = 3  # Every so many levels, raid locations have items of the next tier.
LOCATIONS_FOR_A_FIND = 3  # One of so many raid locations has an item.
SCROLL, SCROLL_FOUND = 17000, "Our troops found a general scroll on their raid, Commander."
STORAGE_FULL = "Your hero's storage is full, Commander. Make room, or you'll lose chests."


def occupied_slots(game: Game) -> set[int | None]:
    return {item.InventoryItemInfo.SlotId for item in game.data.InventoryData.InventoryItemsById.values()}


def free_storage_slots(game: Game) -> list[int]:
    taken, slots = occupied_slots(game), game.data.InventoryData.InventorySlotsById
    return [slot.Id for slot in game.configuration.data.InventoryData.InventorySlots
            if slot.Kind == STORAGE and slot.Id not in taken and not slots.get(slot.Id).Locked]


def tier_of(chest: SealedInventoryItemData) -> int:
    """Returns the tier of a sealed item. It rises with the number of troop groups that the item helps."""
    return TIERS[min(max(len(chest.AffectedTroopsGroups), 1), len(TIERS)) - 1]


def add_sealed_item(game: Game, slot_id: int, rareness: int, tier: int) -> None:
    """Puts a sealed item of the hero into a slot. The item's type is chosen only when the player opens the item. Until
    then, the record contains its rarity, and the groups of troops that items of this tier can help, such as infantry.
    tier_of() finds out the tier from the number of these groups."""
    inventory, now = game.data.InventoryData, game.now
    item_infos = [kind.InventoryItemInfo for kind in game.configuration.types.values() if kind.InventoryItemInfo]
    groups = [group for info in item_infos if info.RequiredTier == tier for group in info.AffectedTroopsGroups]
    item_id = inventory.NextInventoryItemId
    inventory.InventoryItemsById[item_id] = SceneObject(
        Id=item_id, ConstructionInfo=ConstructionObjInfo(),
        InventoryItemInfo=InventoryItemObjInfo(IssueTime=now, SlotId=slot_id, Sealed=True,
                                               MinUserLevel=game.data.Account.Level))
    inventory.SealedItemDataById[item_id] = SealedInventoryItemData(
        Rareness=rareness, AffectedTroopsGroups=dict.fromkeys(groups))
    inventory.NextInventoryItemId += 1
    inventory.GivenItemCount += 1
    inventory.GivenItemCountToday += 1
    inventory.LastGivenItemTime = now


def is_gone(game: Game, item: SceneObject) -> bool:
    """Returns true for an item that has waited too long for a free slot."""
    info = item.InventoryItemInfo
    kept = int(game.setting("inventory_keep_dropped_item_sec:") or 0) * SECOND_MS
    return info.SlotId in temporary_slots(game) and info.IssueTime + kept <= game.now


def temporary_slots(game: Game) -> list[int]:
    return [slot.Id for slot in game.configuration.data.InventoryData.InventorySlots if slot.Kind == TEMPORARY]


def free_temporary_slots(game: Game) -> list[int]:
    """Returns the free temporary slots, for items that don't fit into the storage. Removes items that have waited too
    long."""
    items = game.data.InventoryData.InventoryItemsById
    for item_id in [item_id for item_id, item in items.items() if is_gone(game, item)]:
        del items[item_id]
    taken = occupied_slots(game)
    return [slot_id for slot_id in temporary_slots(game) if slot_id not in taken]


def find_in_raid(game: Game, location: RaidLocation, time: int) -> list[MessageInventoryItemData]:
    """Gives the player a sealed item from a won raid location, and returns it for the report. Only every third location
    has such an item. If the storage is full, the item goes into a temporary slot for some time, and the player gets a
    message, unless the last one is still unread. If these slots are full too, the player gets no item."""
    has_find = location.Id % LOCATIONS_FOR_A_FIND == 0
    if not game.data.InventoryData or not has_find:
        return []
    free_slots = free_storage_slots(game)
    if not free_slots:
        text = game.translated(STORAGE_FULL)
        if not any(each.Body.Text == text and not each.Header.IsRead for each in game.data.MessageData.Messages):
            notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=0, Text=text)
        free_slots = free_temporary_slots(game)
    if not free_slots:
        return []
    tier = TIERS[min((location.Level - 1) // LEVELS_FOR_A_TIER, len(TIERS) - 1)]
    rareness = RAID_RARITIES[location.Id // LOCATIONS_FOR_A_FIND % len(RAID_RARITIES)]
    add_sealed_item(game, free_slots[0], rareness, tier)
    game.refresh_client()
    return [MessageInventoryItemData(Rareness=rareness, Tier=tier)]


def find_scroll(game: Game, location: RaidLocation, time: int) -> None:
    """Gives the player a scroll from a raid location during the event for scrolls."""
    if is_event_running(game, SCROLLS_IN_RAIDS) and location.Id % LOCATIONS_FOR_A_FIND == 1:
        add_items(game, item_type(game, SCROLL), 1)
        notify_player(game, MessageTypeId.UserMessage, time, UserIdFrom=0,
                      Text=game.translated(SCROLL_FOUND))
        game.refresh_client()
