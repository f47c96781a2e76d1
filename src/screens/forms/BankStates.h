#pragma once

#include <optional>

#include "base/Action.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"

/// \file
/// What the bank's screens are opened with.

namespace vantrel {

/// `FormType::BankForm`. Its tabs are those of `BankTabType`.
class BankState : public Object {
public:
    /// The bank opens on its tab, and shows it first.
    UserRef<UserPromotionOffer> TargetOffer;
    /// Absent: the bank is closed.
    Action<> CloseReplaceAction;
    /// Whether the server hears what the player does with the offers.
    bool OffersCanBeMarkedAsRead = true;
    FormType SourceForm = FormType::BankForm;
    vantrel::SubscriptionTypeId SubscriptionType = vantrel::SubscriptionTypeId::Silver;

    BankState() = default;
    explicit BankState(const UserRef<UserPromotionOffer>& offer, Action<> closeReplaceAction = nullptr)
        : TargetOffer(offer), CloseReplaceAction(std::move(closeReplaceAction)) {}
    /// For the subscriptions' tab.
    BankState(FormType source, vantrel::SubscriptionTypeId subscription)
        : SourceForm(source), SubscriptionType(subscription) {}
};

/// `FormType::PromotionPackForm`: all that an offer has.
class PromotionPackState : public Object {
public:
    UserRef<UserPromotionOffer> PromotionOffer;
    int32_t ColorIndex;

    explicit PromotionPackState(const UserRef<UserPromotionOffer>& offer, int32_t colorIndex = 0)
        : PromotionOffer(offer), ColorIndex(colorIndex) {}
};

/// `FormType::RetentionPackageForm`: a pack that gives a prize each day.
class RetentionPackState : public Object {
public:
    UserRef<UserPromotionOffer> Offer;
    /// From 0; absent for the next one to take.
    std::optional<int32_t> CurrentDayIndex;
    int32_t ColorIndex = 0;

    RetentionPackState() = default;
    explicit RetentionPackState(const UserRef<UserPromotionOffer>& offer, std::optional<int32_t> dayIndex = {},
                                int32_t colorIndex = 0)
        : Offer(offer), CurrentDayIndex(dayIndex), ColorIndex(colorIndex) {}
};

}
