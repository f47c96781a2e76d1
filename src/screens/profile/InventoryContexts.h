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

/// A helper who takes items apart beside the usual one, for a while.
class InventoryBreakerContext : public RefreshableContext {
    VANTREL_OBJECT(InventoryBreakerContext)
    /// Until he leaves; "" while there is none.
    StringProperty BreakerTime;
    /// There is a way to get one.
    BoolProperty CanHire;
    /// Either.
    BoolProperty IsThere;
    StringProperty BreakerInfo;

    void BreakerClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// What the player's hero wears, and what he could.
class CharacterInventoryContext : public RefreshableContext {
    VANTREL_OBJECT(CharacterInventoryContext)
public:
    Child<ContextList<InventorySlotItem>> ActiveSlots, MainStore, TemporaryStore;
    /// How many items they hold.
    IntProperty StoreItemQuantity, TemporaryItemQuantity;
    Child<ContextList<InventoryBonusContext>> InventoryBonuses;
    Child<InventoryItemInfoContext> ItemInfoContext;
    Child<InventoryChestInfoContext> ChestInfoContext;
    Child<InventoryKeysContext> KeysContext;
    Child<InventoryBreakerContext> Breaker;
    IntProperty DustQuantity;
    // Who he is.
    Child<vantrel::UserNoteContext> UserNote;
    IntProperty CharacterId;
    Child<UserLevelControlContext> HeroLevel;
    Child<AllianceEmblemContext> AllianceEmblem;
    BoolProperty HasAnAlliance;
    /// The black market has some.
    BoolProperty CanBuyArtefacts;
    /// Where to find something for an empty slot that he has tapped.
    BoolProperty ShowEmptySlotInfo;
    /// He has tapped that, or something in a slot.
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
    void Select(int64_t itemId, bool isEmptySlot);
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
