#pragma once

#include <optional>

#include "base/Action.h"
#include "base/List.h"
#include "model/player/UserRef.h"
#include "viewmodel/PopupContext.h"

/// \file
/// Parameters for popups that sell something.

namespace vantrel {

class BlackMarketItem;
class BoostState;
class Resources;
class SceneObject;

/// Parameters for opening `PopupType::BuyAndUseItemPopup`. It offers items that the player can use for something, for
/// example to unlock a slot. `BuyAndUseItemParamsBuilder` creates the parameters for the common cases.
class BuyAndUseItemState : public Implements<Object, IDeadlineState> {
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
    /// Uses an item that the player already owns or has just bought. If null, the item has its normal effect.
    Action<const Ref<const BlackMarketItem>&> Use;
    /// Label of a second button for players who don't want to use an item. For example, they can take out a gem without
    /// an item, although this destroys the gem. "" hides the button.
    String OtherText;
    Action<> Other;

    std::optional<DateTime> Deadline() const override { return ClosingTime; }
};

/// Parameters for opening `PopupType::ConstructionAvailabilityPopup`. It opens when the player wants to start
/// something, but all workers are busy.
class ConstructionAvailabilityState : public Object {
public:
    /// The building, technology or inventory item for which the player needs a worker.
    UserRef<SceneObject> CurrentSceneObject;
    /// A job that needs no worker, for example the research of a dragon's ability. If set, the popup shows only this
    /// job.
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

/// Parameters for opening `PopupType::InventoryActionConfirmationPopup`. It asks the player to confirm an action with
/// an item of their hero.
class InventoryActionState : public Object {
public:
    int64_t ItemId;
    bool IsPowdering;  // true to turn the item into dust, false to upgrade it
    Action<> OnActionFinished;

    InventoryActionState(int64_t itemId, bool isPowdering, Action<> onActionFinished = nullptr)
        : ItemId(itemId), IsPowdering(isPowdering), OnActionFinished(std::move(onActionFinished)) {}
};

/// Parameters for opening `PopupType::MissingScrewsPopup`. It opens if an action needs more screws than the player has.
class MissingScrewsState : public Object {
public:
    int32_t MissingScrews;
    explicit MissingScrewsState(int32_t missingScrews) : MissingScrews(missingScrews) {}
};

/// Parameters for opening `PopupType::InsuranceLimitPopup`. It opens if the insurance of the player's subscription
/// can't pay for healing troops now.
class InsuranceLimitState : public Object {
public:
    double TotalPrice;  // price of the healing in gold
    explicit InsuranceLimitState(double totalPrice) : TotalPrice(totalPrice) {}
};

}
