#pragma once

#include "model/map/UserNote.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MapStates.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class BlackMarketItem;

/// A place that is held free for another base, on the first version of the map.
class GlobalMapTeleportPopupContext : public PopupContextRefreshable<UserNote> {
    VANTREL_OBJECT(GlobalMapTeleportPopupContext)
    StringProperty Name;
    StringProperty ButtonText;
    StringProperty Coordinats;

    void Click();

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Asks whether to move the player's base.
class TeleportActionPopupContext : public PopupContextRefreshable<TeleportActionState> {
    VANTREL_OBJECT(TeleportActionPopupContext)
    StringProperty Caption;
    /// On the first version of the map: shown, and nobody moves, as long as some troops are on their way.
    StringProperty ImportantInfo;
    BoolProperty HasMarches;
    /// The buildings on the map don't come along.
    BoolProperty StoresBuildings;
    /// And lose what the player hasn't collected.
    BoolProperty LosesProducts;
    StringProperty GenaralInfo;
    StringProperty CurrentMapPos;
    /// "" when nobody can tell.
    StringProperty NewMapPos;
    Child<UserNoteContext> User;
    /// What the base looks like on the map.
    IntProperty SkinTypeId;

    void OnMove();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

/// Tells that a place is to be chosen on the map, and leads there.
class TeleportInfoPopupContext : public PopupContextBase {
    VANTREL_OBJECT(TeleportInfoPopupContext)
    void OnMove();
};

/// Why the base or the city doesn't move now: it is on its way, it must wait, or it takes an item, which can be bought
/// here.
class TeleportationUnavailablePopupContext : public PopupContextRefreshable<TeleportationUnavailableState> {
    VANTREL_OBJECT(TeleportationUnavailablePopupContext)
    StringProperty Caption;
    StringProperty InfoText;
    StringProperty ButtonText;
    /// How long to wait.
    StringProperty Timer;
    Child<ResourcesContext> Resources;
    StringProperty Name;
    /// It takes an item; the next one: which can be bought here.
    BoolProperty NeedsItem, AvailablePurchasing;

    void Click();
    void BuyAndUse();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsWaiting() const;
    /// That it takes; null when there is no such thing.
    Ref<const BlackMarketItem> GetItem() const;
};

}
