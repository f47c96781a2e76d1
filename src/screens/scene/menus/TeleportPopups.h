#pragma once

#include "model/map/UserNote.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MapStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class BlackMarketItem;

/// The popup of a portal. On maps of the first version, the base can only move to such places.
class GlobalMapTeleportPopupContext : public PopupContextRefreshable<UserNote> {
    VANTREL_OBJECT(GlobalMapTeleportPopupContext)
    StringProperty Name;
    StringProperty ButtonText;
    StringProperty Coordinates;

    void Click();

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Asks whether to move the player's base.
class TeleportActionPopupContext : public PopupContextRefreshable<TeleportActionState> {
    VANTREL_OBJECT(TeleportActionPopupContext)
    StringProperty Caption;
    /// A warning that the base can't move while troops are on their way. Shown if `HasMarches` is true, which is only
    /// possible with the first version of the map.
    StringProperty ImportantInfo;
    BoolProperty HasMarches;
    /// True if the player has outposts that go into storage when the base moves.
    BoolProperty StoresBuildings;
    /// True if outposts lose products that the player hasn't collected, because the outposts go into storage.
    BoolProperty LosesProducts;
    StringProperty GeneralInfo;
    StringProperty CurrentMapPos;
    /// The new coordinates, or "" if they aren't known.
    StringProperty NewMapPos;
    Child<UserNoteContext> User;
    /// The id of the skin, which determines how the base looks on the map.
    IntProperty SkinTypeId;

    void OnMove();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

/// Explains that the player must select a place on the map, and then opens the map.
class TeleportInfoPopupContext : public PopupContextBase {
    VANTREL_OBJECT(TeleportInfoPopupContext)
    void OnMove();
};

/// Explains why the base or the city can't move now: it is already moving, it must wait some time after the last move,
/// or the player lacks the item for the move. The player can buy the item here.
class TeleportationUnavailablePopupContext : public PopupContextRefreshable<TeleportationUnavailableState> {
    VANTREL_OBJECT(TeleportationUnavailablePopupContext)
    StringProperty Caption;
    StringProperty InfoText;
    StringProperty ButtonText;
    /// The time until the base or the city can move again.
    StringProperty Timer;
    Child<ResourcesContext> Resources;
    StringProperty Name;
    /// `NeedsItem` is true if the move takes an item. `AvailablePurchasing` is true if the player can buy it here.
    BoolProperty NeedsItem, AvailablePurchasing;

    void Click();
    void BuyAndUse();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsWaiting() const;
    /// Returns the item that the move needs, or null if it needs none.
    Ref<const BlackMarketItem> GetItem() const;
};

}
