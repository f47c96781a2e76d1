#pragma once

#include <optional>

#include "base/Action.h"
#include "base/List.h"
#include "model/player/UserRef.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for popups that sell something.

namespace vantrel {

class BlackMarketItem;
class BoostState;
class Resources;
class SceneObject;

/// Opens the popup that lists items that have the same purpose, for example to unlock a slot. The player selects an
/// item, buys it if necessary, and uses it immediately. `BuyAndUseItemParamsBuilder` creates the parameters for the
/// common cases.
class BuyAndUseItemState : public Implements<StateFor<PopupType::BuyAndUseItemPopup>, IDeadlineState> {
public:
    String Header;
    String Description;
    String Info;
    std::optional<DateTime> ClosingTime;
    /// Items that the player owns or can buy.
    List<Ref<const BlackMarketItem>> Items;
    /// Called before the player uses or buys an item, for example to ask whether the item may replace another one. To
    /// continue, the callback calls its second argument. If null, the player uses or buys the item without a question.
    Action<const Ref<const BlackMarketItem>&, const Action<>&> Confirm;
    /// Called to use the selected item, after the purchase if the player had to buy it. Null for items that need no
    /// further information. An item that saves a gem needs a callback, because only the caller knows the gem.
    Action<const Ref<const BlackMarketItem>&> Use;
    /// Label of the button that calls `Other`, or "" to hide the button. The button is for players who want to continue
    /// without an item. For example, they can take out a gem without an item, although this destroys the gem.
    String OtherText;
    Action<> Other;

    std::optional<DateTime> Deadline() const override { return ClosingTime; }
};

/// Opens the popup for a player who can't start a construction or research, because another one must finish first. The
/// player can speed up the running one here.
class ConstructionAvailabilityState : public StateFor<PopupType::ConstructionAvailabilityPopup> {
public:
    /// The building, technology or inventory item for which the player needs a worker. All workers are busy, so the
    /// popup lists their jobs. Not set if `Running` is set.
    UserRef<SceneObject> CurrentSceneObject;
    /// The research that must finish first. Only set for the dragon and for the alliance's city. They need no workers,
    /// but can research only one thing at a time.
    Ref<BoostState> Running;

    explicit ConstructionAvailabilityState(const UserRef<SceneObject>& object) : CurrentSceneObject(object) {}
    explicit ConstructionAvailabilityState(const Ref<BoostState>& running) : Running(running) {}
};

/// Parameters for opening `PopupType::SlotsUnlockPopup` and `PopupType::ResourceSpecifiedPurchaseConfirmationPopup`.
/// Both popups have a text and a button with the price.
class PurchaseOfferState : public Object {
public:
    String Title;
    String Text;
    Ref<vantrel::Resources> Price;
    Action<> OnBuy;  // called when the player has enough resources
};

/// Opens the popup that asks the player to confirm an action with an item of their hero.
class InventoryActionState : public StateFor<PopupType::InventoryActionConfirmationPopup> {
public:
    int64_t ItemId;
    bool IsDismantling;  // true to turn the item into dust, false to upgrade it
    Action<> OnActionFinished;

    InventoryActionState(int64_t itemId, bool isDismantling, Action<> onActionFinished = nullptr)
        : ItemId(itemId), IsDismantling(isDismantling), OnActionFinished(std::move(onActionFinished)) {}
};

/// Opens the popup for an action that needs more screws than the player has.
class MissingScrewsState : public StateFor<PopupType::MissingScrewsPopup> {
public:
    int32_t MissingScrews;
    explicit MissingScrewsState(int32_t missingScrews) : MissingScrews(missingScrews) {}
};

/// Opens the popup for troops whose healing costs more than the insurance can pay now. The insurance belongs to a
/// subscription, and pays for healing troops up to a limit.
class InsuranceLimitState : public StateFor<PopupType::InsuranceLimitPopup> {
public:
    double TotalPrice;  // price of the healing in gold
    explicit InsuranceLimitState(double totalPrice) : TotalPrice(totalPrice) {}
};

}
