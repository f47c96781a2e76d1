#pragma once

#include "base/Enum.h"
#include "viewmodel/Context.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class InventorySlotInfo;
class SceneObject;
class UserInventoryData;
class UserReadGuard;

/// The most important information about an item, shown as a small icon.
VANTREL_ENUM(InventoryItemMark, int32_t,
    None = 0, Upgrading = 1, TurningToDust = 2, FreeToFinish = 3, NeedsLevel = 4, HasKey = 5)

/// A slot of an inventory with its item.
class InventorySlotItem : public Context {
    VANTREL_OBJECT(InventorySlotItem)
public:
    struct State {
        Ref<const InventorySlotInfo> Slot;
        /// The slots and items of the player whose hero the screen shows.
        Ref<UserInventoryData> Inventory;
        /// True for the current player's inventory, false for another player's.
        bool IsOwn;
        Action<const InventorySlotItem&> OnClick;
    };
    /// The name of the item. In an empty slot, the type of item that fits into the slot.
    StringProperty Name;
    /// The picture of the item or of its type. "" for empty storage slots.
    StringProperty Picture;
    /// The level of the item, or "" if the player hasn't upgraded the item yet. Also "" for chests and empty slots.
    StringProperty CurrentLevel;
    /// The rarity of the item, or -1 if the slot is empty.
    IntProperty Rareness;
    /// Contains an `InventoryItemMark`.
    IntProperty Mark;
    BoolProperty Locked, Selected, ContainsItem;
    /// True if a tap has an effect: it selects an item, explains an empty slot or offers to buy a locked slot.
    BoolProperty CanTap;
    /// True if the hero wears this item, and would take it off to wear the selected item.
    BoolProperty SelectedForComparison;
    /// The time until the item expires, is upgraded or has become dust. "" if none of this is happening.
    StringProperty Timer;

    void Set(const UserReadGuard& user, const State& state);
    void OnSelect() { _state.OnClick(*this); }

    int32_t SlotId() const;
    /// Returns the id of the item in this slot, or 0 if the slot is empty.
    int64_t ItemId() const noexcept { return _itemId; }

    /// Highlights the slot with the selected item, `itemId`. Also highlights the worn item that the selected item would
    /// replace, `comparedId`. 0 means that there is no such item.
    static void Select(const ContextList<InventorySlotItem>& slots, int64_t itemId, int64_t comparedId = 0);

private:
    State _state{};
    int64_t _itemId = 0;
};

}
