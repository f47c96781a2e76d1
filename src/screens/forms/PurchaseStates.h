#pragma once

#include <optional>

#include "base/Action.h"
#include "base/List.h"
#include "model/player/UserRef.h"
#include "viewmodel/PopupContext.h"

/// \file
/// What the popups that sell something are opened with.

namespace vantrel {

class BlackMarketItem;
class BoostState;
class Resources;
class SceneObject;

/// `PopupType::BuyAndUseItemPopup`. `BuyAndUseItemParamsBuilder` makes them for most needs.
class BuyAndUseItemState : public Implements<Object, IDeadlineState> {
public:
    String Header;
    String Description;
    String Info;
    std::optional<DateTime> ClosingTime;
    /// Those that the player has or can buy.
    List<Ref<const BlackMarketItem>> Items;
    /// Asks what speaks against one, before he uses or buys it, and goes on if he wants to all the same; may be absent.
    Action<const Ref<const BlackMarketItem>&, const Action<>&> Confirm;
    /// With one that he has now. Absent: what the item is for.
    Action<const Ref<const BlackMarketItem>&> Use;
    /// What helps without an item; may be absent.
    String OtherText;
    Action<> Other;

    std::optional<DateTime> Deadline() const override { return ClosingTime; }
};

/// `PopupType::ConstructionAvailabilityPopup`: nobody is free for what the player wants to begin.
class ConstructionAvailabilityState : public Object {
public:
    /// A building, a technology or an inventory item.
    UserRef<SceneObject> CurrentSceneObject;
    /// What runs in its place, where it is none of them.
    Ref<BoostState> Running;

    explicit ConstructionAvailabilityState(const UserRef<SceneObject>& object) : CurrentSceneObject(object) {}
    explicit ConstructionAvailabilityState(const Ref<BoostState>& running) : Running(running) {}
};

/// `PopupType::SlotsUnlockPopup` and `PopupType::ResourceSpecifiedPurchaseConfirmationPopup`: something with a price.
class PurchaseOfferState : public Object {
public:
    String Title;
    String Text;
    Ref<vantrel::Resources> Price;
    Action<> OnBuy;  // once the player can pay
};

/// `PopupType::InventoryActionConfirmationPopup`: about something that the player's hero wears.
class InventoryActionState : public Object {
public:
    int64_t ItemId;
    bool IsPowdering;  // or an upgrade
    Action<> OnActionFinished;

    InventoryActionState(int64_t itemId, bool isPowdering, Action<> onActionFinished = nullptr)
        : ItemId(itemId), IsPowdering(isPowdering), OnActionFinished(std::move(onActionFinished)) {}
};

/// `PopupType::MissingScrewsPopup`
class MissingScrewsState : public Object {
public:
    int32_t MissingScrews;
    explicit MissingScrewsState(int32_t missingScrews) : MissingScrews(missingScrews) {}
};

/// `PopupType::InsuranceLimitPopup`
class InsuranceLimitState : public Object {
public:
    double TotalPrice;  // of the healing, in gold
    explicit InsuranceLimitState(double totalPrice) : TotalPrice(totalPrice) {}
};

}
