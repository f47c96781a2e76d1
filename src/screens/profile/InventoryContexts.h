#pragma once

#include "model/player/UserRef.h"
#include "net/QuietRequest.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class GetUserGameDataCmd;
class InventorySlotInfo;
class SceneObject;
class UserGameDataOutput;
class UserInventoryData;
enum class InventoryItemRareness : int32_t;

/// A slot of a player's inventory, with what lies there.
class InventorySlotItem : public SimpleContext {
    VANTREL_OBJECT(InventorySlotItem)
public:
    struct State {
        Ref<const InventorySlotInfo> Slot;
        /// Whose slot it is.
        Ref<UserInventoryData> Inventory;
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
    BoolProperty Locked, Selected, ContainsItem;
    /// Until it is done, or gone.
    StringProperty Timer;

    void Set(const UserReadGuard& user, const State& state);
    void OnSelect() { _state.OnClick(*this); }

    int32_t SlotId() const;
    /// 0 in an empty slot.
    int64_t ItemId() const noexcept { return _itemId; }

private:
    State _state;
    int64_t _itemId = 0;
};

/// What the item is that the player has tapped, and what he can do with it.
class InventoryItemInfoContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryItemInfoContext)
public:
    BoolProperty IsVisible;
    StringProperty Name, Description, Bonuses;
    /// Of what he wears in its place, to compare.
    StringProperty WornName, WornBonuses;
    /// Why he can't wear it yet.
    StringProperty LowLevelText;
    BoolProperty ShowUseButton, ShowTakeOffButton, ShowUpgradeButton, ShowDestroyButton, ShowBoostButton,
        ShowMoveButton;
    // Of a sealed one.
    BoolProperty ShowOpenButton, ShowRemoveButton;
    IntProperty KeysQuantity;

    /// 0 for none.
    void Set(int64_t itemId);
    int64_t ItemId() const noexcept { return _itemId; }

    void OnUse();
    void OnTakeOff();
    void OnUpgrade() { OpenAction(false); }
    void OnDestroy() { OpenAction(true); }
    void OnBoost();
    void OnMoveToStore();
    void OnOpen();
    void OnRemove();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowSealed(const UserReadGuard& user, const SceneObject& item);
    void ShowItem(const UserReadGuard& user, const SceneObject& item);
    void OpenAction(bool isPowdering);
    /// Absent when the store is full, of which the player is told.
    static std::optional<int32_t> FindFreeSlot();

    int64_t _itemId = 0;
};

/// What all that the player wears does for a kind of troops.
class InventoryBonusContext : public SimpleContext {
    VANTREL_OBJECT(InventoryBonusContext)
    struct State {
        const char* Name;
        double Attack, Defence;
    };
    StringProperty Name;
    DoubleProperty Attack, Defence;

    void Set(const State& state);
};

/// What the player's hero wears, and what he could.
class CharacterInventoryContext : public RefreshableContext {
    VANTREL_OBJECT(CharacterInventoryContext)
public:
    Child<ContextList<InventorySlotItem>> ActiveSlots, MainStore, TemporaryStore;
    BoolProperty HasTemporaryItems;
    Child<ContextList<InventoryBonusContext>> InventoryBonuses;
    Child<InventoryItemInfoContext> ItemInfoContext;
    IntProperty DustQuantity;

    void OnSort();
    void OnChangeCharacter();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }

private:
    void OnSlotClick(const InventorySlotItem& slot);
    static void OfferSlots();
};

/// What a player's hero wears, for others to look at.
class VisitedInventoryContext : public RefreshableContext {
    VANTREL_OBJECT(VisitedInventoryContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    Child<ContextList<InventorySlotItem>> ActiveSlots;
    Child<ContextList<InventoryBonusContext>> InventoryBonuses;
    /// Until his server has told.
    BoolProperty IsLoading;
    // Of the item that was tapped; "" without one.
    StringProperty ItemName, ItemDescription, ItemBonuses;

    void Set(int64_t userId);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void Load();
    void OnLoaded(const Ref<GetUserGameDataCmd>& cmd);
    void ShowItem(const Ref<UserInventoryData>& inventory);
    void OnSlotClick(const InventorySlotItem& slot);

    int64_t _userId = 0;
    int64_t _itemId = 0;
    /// Null until it is there, and for the player himself.
    Ref<UserGameDataOutput> _answer;
    const Ref<QuietRequest> _request = New<QuietRequest>();
};

}
