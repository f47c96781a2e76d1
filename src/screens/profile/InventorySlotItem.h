#pragma once

#include "base/Enum.h"
#include "viewmodel/Context.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class InventorySlotInfo;
class SceneObject;
class UserInventoryData;
class UserReadGuard;

/// What the player should know of an item at a glance.
VANTREL_ENUM(InventoryItemMark, int32_t,
    None = 0, Upgrading = 1, TurningToDust = 2, FreeToFinish = 3, NeedsLevel = 4, HasKey = 5)

/// A slot of a player's inventory, with what lies there.
class InventorySlotItem : public SimpleContext {
    VANTREL_OBJECT(InventorySlotItem)
public:
    struct State {
        Ref<const InventorySlotInfo> Slot;
        /// Whose slot it is.
        Ref<UserInventoryData> Inventory;
        bool IsOwn;
        Action<const InventorySlotItem&> OnClick;
    };
    /// What it is; in an empty slot, what can be worn there.
    StringProperty Name;
    /// Of that; "" for any other slot.
    StringProperty Picture;
    /// "3"; "" without an item, and before its first level.
    StringProperty CurrentLevel;
    /// -1 without an item.
    IntProperty Rareness;
    /// An `InventoryItemMark`.
    IntProperty Mark;
    BoolProperty Locked, Selected, ContainsItem;
    /// There is something in it, to put into it, or it can be bought.
    BoolProperty CanTap;
    /// The player wears it, and looks at one that he could wear in its place.
    BoolProperty SelectedForComparison;
    /// Until it is done, or gone.
    StringProperty Timer;

    void Set(const UserReadGuard& user, const State& state);
    void OnSelect() { _state.OnClick(*this); }

    int32_t SlotId() const;
    /// 0 in an empty slot.
    int64_t ItemId() const noexcept { return _itemId; }

    /// Marks the one with that item, and the one that it is compared with; 0 for none.
    static void Select(const ContextList<InventorySlotItem>& slots, int64_t itemId, int64_t comparedId = 0);

private:
    State _state{};
    int64_t _itemId = 0;
};

}
