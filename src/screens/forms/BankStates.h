#pragma once

#include <optional>

#include "base/Action.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of the shop.

namespace vantrel {

/// Opens the shop. `BankTabType` lists its tabs.
class BankState : public StateFor<FormType::BankForm> {
public:
    /// If set, the shop opens on the tab of this offer and shows the offer first.
    UserRef<UserPromotionOffer> TargetOffer;
    /// Called by the close button. If null, the button closes all open screens. Set this, for example, to return to the
    /// screen from which the player has opened the shop.
    Action<> CloseReplaceAction;
    /// If true, the screen informs the server which offers the player has seen. Currently always true.
    bool OffersCanBeMarkedAsRead = true;
    FormType SourceForm = FormType::BankForm;
    vantrel::SubscriptionTypeId SubscriptionType = vantrel::SubscriptionTypeId::Silver;

    BankState() = default;
    explicit BankState(const UserRef<UserPromotionOffer>& offer, Action<> closeReplaceAction = nullptr)
        : TargetOffer(offer), CloseReplaceAction(std::move(closeReplaceAction)) {}
    /// Opens the tab with the subscriptions.
    BankState(FormType source, vantrel::SubscriptionTypeId subscription)
        : SourceForm(source), SubscriptionType(subscription) {}
};

/// Opens the screen that shows the content of an offer.
class PromotionPackState : public StateFor<FormType::PromotionPackForm> {
public:
    UserRef<UserPromotionOffer> PromotionOffer;
    int32_t ColorIndex;

    explicit PromotionPackState(const UserRef<UserPromotionOffer>& offer, int32_t colorIndex = 0)
        : PromotionOffer(offer), ColorIndex(colorIndex) {}
};

/// Opens the screen that shows a pack that gives the player a reward each day.
class RetentionPackState : public StateFor<FormType::RetentionPackageForm> {
public:
    UserRef<UserPromotionOffer> Offer;
    /// The day to show, starting at 0. If null, the next day with a reward is shown.
    std::optional<int32_t> CurrentDayIndex;
    int32_t ColorIndex = 0;

    RetentionPackState() = default;
    explicit RetentionPackState(const UserRef<UserPromotionOffer>& offer, std::optional<int32_t> dayIndex = {},
                                int32_t colorIndex = 0)
        : Offer(offer), CurrentDayIndex(dayIndex), ColorIndex(colorIndex) {}
};

}
