#pragma once

#include "screens/boosts/JobContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class BlackMarketItem;
class SceneObject;

/// Shows the item that the player has tapped, with buttons for actions.
class InventoryItemInfoContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryItemInfoContext)
public:
    BoolProperty IsVisible;
    StringProperty Name, Picture, Description, Bonuses;
    /// The worn item that the selected item would replace. "" if there is none.
    StringProperty WornName, WornBonuses;
    BoolProperty IsSelectedItemBetter;
    /// A text that explains why the hero can't put the item on yet, or "".
    StringProperty LowLevelText;
    BoolProperty ShowUseButton, ShowTakeOffButton, ShowUpgradeButton, ShowDestroyButton, ShowMoveButton;
    /// The running upgrade, or the process that turns the item into dust.
    Child<JobContext> Job;

    /// Shows the item with this id. 0 hides the information.
    void Set(int64_t itemId);
    int64_t ItemId() const noexcept { return _itemId; }
    /// Returns the id of the worn item that the selected item would replace, or 0 if there is none.
    int64_t WornId() const noexcept { return _wornId; }

    void OnUse();
    void OnTakeOff();
    void OnUpgrade() { OpenAction(/*isDismantling=*/false); }
    void OnDestroy() { OpenAction(/*isDismantling=*/true); }
    void OnMoveToStore();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowWorn(const UserReadGuard& user, const SceneObject& item);
    void OpenAction(bool isDismantling);

    int64_t _itemId = 0, _wornId = 0;
};

/// The number of keys of one type that the player has.
class InventoryKeyItemContext : public Context {
    VANTREL_OBJECT(InventoryKeyItemContext)
    StringProperty Name;
    IntProperty Quantity;

    void Set(const UserReadGuard& user, const Ref<const BlackMarketItem>& key);
};

/// Shows the chest that the player has tapped, its possible content and suitable keys.
class InventoryChestInfoContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryChestInfoContext)
public:
    BoolProperty IsVisible;
    StringProperty Name, Description, DropRateInformation;
    Child<ContextList<InventoryKeyItemContext>> Keys;
    BoolProperty ShowOpenButton, ShowBuyKeyButton, ShowMoveButton;

    /// Shows the chest with this id. 0 hides the information.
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

/// The list of all types of keys with the number of each that the player has.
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
