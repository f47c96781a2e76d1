#pragma once

#include "screens/boosts/JobContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class BlackMarketItem;
class SceneObject;

/// What the item is that the player has tapped, and what he can do with it.
class InventoryItemInfoContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryItemInfoContext)
public:
    BoolProperty IsVisible;
    StringProperty Name, Picture, Description, Bonuses;
    /// Of what he wears in its place, to compare.
    StringProperty WornName, WornBonuses;
    BoolProperty IsSelectedItemBetter;
    /// Why he can't wear it yet.
    StringProperty LowLevelText;
    BoolProperty ShowUseButton, ShowTakeOffButton, ShowUpgradeButton, ShowDestroyButton, ShowMoveButton;
    /// Of an upgrade, or of turning it to dust.
    Child<JobContext> Job;

    /// 0 for none.
    void Set(int64_t itemId);
    int64_t ItemId() const noexcept { return _itemId; }
    /// What he wears in its place; 0 for nothing.
    int64_t WornId() const noexcept { return _wornId; }

    void OnUse();
    void OnTakeOff();
    void OnUpgrade() { OpenAction(false); }
    void OnDestroy() { OpenAction(true); }
    void OnMoveToStore();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowWorn(const UserReadGuard& user, const SceneObject& item);
    void OpenAction(bool isPowdering);

    int64_t _itemId = 0, _wornId = 0;
};

/// How many keys of a kind the player has.
class InventoryKeyItemContext : public SimpleContext {
    VANTREL_OBJECT(InventoryKeyItemContext)
    StringProperty Name;
    IntProperty Quantity;

    void Set(const UserReadGuard& user, const Ref<const BlackMarketItem>& key);
};

/// A chest that the player has tapped: what may be in it, and the keys that open it.
class InventoryChestInfoContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryChestInfoContext)
public:
    BoolProperty IsVisible;
    StringProperty Name, Description, DropRateInformation;
    Child<ContextList<InventoryKeyItemContext>> Keys;
    BoolProperty ShowOpenButton, ShowBuyKeyButton, ShowMoveButton;

    /// 0 for none.
    void Set(int64_t itemId);

    void OnOpen();
    void OnBuyKey();
    void OnMoveToStore();
    void OnDestroy();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int64_t _itemId = 0;
};

/// All keys that there are for chests, and how many of them the player has.
class InventoryKeysContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryKeysContext)
    Child<ContextList<InventoryKeyItemContext>> Keys;
    IntProperty Quantity;
    BoolProperty ShowKeys;

    void OnOpenKeysInfo() { ShowKeys.Set(!ShowKeys); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
