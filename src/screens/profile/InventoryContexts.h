#pragma once

#include "net/QuietRequest.h"
#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/profile/InventoryItemContexts.h"
#include "screens/profile/InventorySlotItem.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class GetUserGameDataCmd;
class UserGameDataOutput;
class UserInventoryData;

/// The bonus that all items of a hero together give to one group of troops, such as the infantry.
class InventoryBonusContext : public Context {
    VANTREL_OBJECT(InventoryBonusContext)
    struct State {
        String Name;
        double Attack, Defence;
    };
    StringProperty Name;
    DoubleProperty Attack, Defence;

    void Set(const State& state);
};

/// The part of the inventory screen for hiring a destroyer, also called breaker. Destroyers are the workers who turn
/// items into dust. The player can hire an additional one for a limited time.
class InventoryBreakerContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryBreakerContext)
    /// The time until the temporary destroyer leaves, or "" if the player hasn't hired one.
    StringProperty BreakerTime;
    /// True if the player can hire a temporary destroyer now.
    BoolProperty CanHire;
    /// False hides this part of the screen, because the player has no temporary destroyer and can't hire one.
    BoolProperty IsThere;
    /// The label of the button for hiring.
    StringProperty BreakerInfo;

    void BreakerClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The tab with the player's own items: those that the hero wears, and the stored ones.
class CharacterInventoryContext : public RefreshableContext {
    VANTREL_OBJECT(CharacterInventoryContext)
public:
    Child<ContextList<InventorySlotItem>> ActiveSlots, MainStore, TemporaryStore;
    /// The number of items in the main store and in the temporary store. Items in the temporary store expire.
    IntProperty StoreItemQuantity, TemporaryItemQuantity;
    Child<ContextList<InventoryBonusContext>> InventoryBonuses;
    Child<InventoryItemInfoContext> ItemInfoContext;
    Child<InventoryChestInfoContext> ChestInfoContext;
    Child<InventoryKeysContext> KeysContext;
    Child<InventoryBreakerContext> Breaker;
    IntProperty DustQuantity;
    Child<vantrel::UserNoteContext> UserNote;
    IntProperty CharacterId;
    Child<UserLevelControlContext> HeroLevel;
    Child<AllianceEmblemContext> AllianceEmblem;
    BoolProperty HasAnAlliance;
    /// True if the black market sells artefacts, which are chests with items for the hero.
    BoolProperty CanBuyHeroItems;
    /// True if the player has tapped an empty slot. The screen then explains where to find items.
    BoolProperty ShowEmptySlotInfo;
    /// True if the player has tapped an item or an empty slot.
    BoolProperty HasSelection;

    void OnCloseInfoView();
    void OnSort();
    void OnChangeCharacter();
    void OnChangeName();
    void GoToBlackMarket();
    void OnRadarClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { Refresh(user); }

private:
    void ShowSlots(const UserReadGuard& user);
    void Select(int64_t itemId, bool isEmptySlot);
    void OnSlotClick(const InventorySlotItem& slot);
    void OfferSlots();
};

/// The tab with the items that another player's hero wears.
class VisitedInventoryContext : public RefreshableContext {
    VANTREL_OBJECT(VisitedInventoryContext)
public:
    Child<vantrel::UserNoteContext> UserNote;
    Child<ContextList<InventorySlotItem>> ActiveSlots;
    Child<ContextList<InventoryBonusContext>> InventoryBonuses;
    /// True until the server has sent the other player's items.
    BoolProperty IsLoading;
    // Information about the selected item. "" if none is selected.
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
    /// The other player's data. Null until the server has sent it, and always null if this is the current player.
    Ref<UserGameDataOutput> _loadedData;
    const Ref<QuietRequest> _request = New<QuietRequest>();
};

}
