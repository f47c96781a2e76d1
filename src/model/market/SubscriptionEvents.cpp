#include <algorithm>
#include <cmath>

#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

namespace {

/// Happens when the player's subscription ends.
class NEventSubscriptionExpired : public NEventOf<Subscription> {
public:
    NEventSubscriptionExpired(const Ref<Subscription>& subscription, DateTime time,
                              SubscriptionSuspensionReason reason)
        : NEventOf(subscription, time), _reason(reason) {}

protected:
    /// Ends the subscription. Takes away the items that it has given and that the player hasn't used. Also removes its
    /// effects, which improve the player's robberies.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& subscriptions = user.Subscriptions();
        if (Subject->IsActive) subscriptions.OnStatusChanged.Enqueue();
        Subject->IsActive = false;
        if (!Subject->SuspensionReason) Subject->SuspensionReason = _reason;
        subscriptions.WithdrawPrizeFor(*Subject);
        for (const auto effect : {EffectTypeId::RobberedResourcesBonus, EffectTypeId::PriotirisedRobberyResource})
            user.Effect().RemoveWithSources(effect, EffectSource::Subscription, /*activeEffectsOnly=*/false);
        subscriptions.OnChanged.Enqueue();
    }

private:
    const SubscriptionSuspensionReason _reason;
};

/// Returns true if another bonus period follows. If the period length isn't configured, there are no periods.
static bool HasAnotherPeriod(const Subscription& subscription) {
    return subscription.IsActive && Features()->Subscriptions->PeriodInDays > 0;
}

/// Happens when a bonus period of the subscription ends. In each period, the player gets items and an insurance for
/// lost troops.
class NEventSubscriptionBonusesExpired : public NEventOf<Subscription> {
public:
    using NEventOf::NEventOf;

protected:
    /// Takes the unused items of the period away, and spends the rest of the insurance on bringing back lost troops. If
    /// another period follows, gives the player new items and a new insurance.
    void PostProcess(UserEditGuard& user, DateTime fromTime) override {
        auto& subscriptions = user.Subscriptions();
        subscriptions.WithdrawPrizeFor(*Subject);
        Resurrect(user, fromTime);
        if (HasAnotherPeriod(*Subject)) {
            subscriptions.GivePrizeFor(*Subject);
            Subject->InsuranceUsed = 0;
            // The next period doesn't begin at the end of the old one, but at `fromTime`. This is the time up to which
            // the player's state was computed before this event.
            Subject->BonusesExpirationTime = fromTime.AddDays(Features()->Subscriptions->PeriodInDays);
        } else {
            Subject->InsuranceLimit = 0;
        }
        subscriptions.OnChanged.Enqueue();
    }

private:
    struct Loss {
        int32_t TypeId;
        int64_t Count;
        bool IsStrategy;
        double Price;  // price for one unit, without the discount of the insurance
    };

    /// Brings back troops that the player has lost in fights against other players, until the insurance is used up.
    /// Troops that strengthen others (`IsStrategy`) come first, and then the most expensive ones.
    void Resurrect(UserEditGuard& user, DateTime time) {
        auto losses = List<Loss>::New();
        for (const auto& kit : user.Hospital().Kits()) {
            // The insurance covers only losses in fights between players. It doesn't cover troops that the hospital can
            // still heal (`Free`). It also doesn't cover losses in the tower tournament (`Massacre`), which can be
            // bought back only while that tournament runs.
            const bool isCovered =
                kit->IsPvP && kit->LossesType != LossesType::Free && kit->LossesType != LossesType::Massacre;
            if (!isCovered || kit->ExpirationDate <= time) continue;
            for (const auto& [typeId, count] : kit->Losses->CountByType) {
                const auto type = StaticData::GetObjectType(typeId);
                if (!type || !user.Shop().ContainsResurrectionPrice(typeId)) continue;
                losses.Add({typeId, count, type->TroopsInfo->IsStrategy(),
                            user.Shop().GetPureResurrectionPrice(typeId)->GoldMoney});
            }
        }
        const auto troops = New<Troops>();
        for (const auto& loss : losses.Where(&Loss::IsStrategy)) Buy(user, loss, *troops);
        const auto others = losses.Where([](const Loss& loss) { return !loss.IsStrategy; });
        for (const auto& loss : others.OrderByDescending(&Loss::Price)) Buy(user, loss, *troops);
        if (troops->IsEmpty()) return;
        user.Hospital().RemoveInsuranceLosses(*troops);
        user.Hospital().OnLossesChanged.Enqueue();
        user.Troops().AddSectorTroops(*troops);
    }

    /// Adds as many of the lost troops to `bought` as the rest of the insurance can pay for, and subtracts their price
    /// from the insurance. The insurance has a discount, so it pays less for the troops than the player would.
    void Buy(const UserReadGuard& user, const Loss& loss, Troops& bought) {
        const auto features = Features();
        const double paidPart = std::max(1 - features->Hospital->InsuranceStaticDiscountPercent / 100, 0.0);
        constexpr int64_t OneUnit = 1;
        const double price =
            features->BlackMarket->CeilingPriceRoundingEnabled
                ? user.Shop().GetCeilingRoundedResurrectionPriceByTroops(loss.TypeId, OneUnit, paidPart)
                : loss.Price * paidPart;
        const double remainingInsurance = Subject->InsuranceLimit - Subject->InsuranceUsed;
        if (remainingInsurance <= 0 || remainingInsurance < price) return;
        const bool isFree = price <= 0;
        const auto lostCount = static_cast<double>(loss.Count);
        const double count = isFree ? lostCount : std::min(std::floor(remainingInsurance / price), lostCount);
        bought.AddTroops(loss.TypeId, static_cast<int64_t>(count));
        Subject->InsuranceUsed += count * price;
    }
};

}

/// In each bonus period, the player gets items and an insurance, which pays for bringing back lost troops.
Ref<INEvent> SubscriptionWrapper::GetNextEvent(UserEditGuard& user, DateTime time) {
    const auto current = Current();
    if (!current) return nullptr;
    using Reason = SubscriptionSuspensionReason;
    const bool isPeriodOver = current->BonusesExpirationTime <= time;
    // The time for which the player has paid is over, and the store hasn't extended the subscription yet.
    if (current->IsActive && current->ExpirationDate <= time)
        return New<NEventSubscriptionExpired>(current, current->ExpirationDate, Reason::WaitingForExtend);
    // Return the end of each period only once. The event itself ensures this: if another period follows, it moves
    // `BonusesExpirationTime` to the end of that period. After the last period, it sets `InsuranceLimit` to 0.
    const bool isEndHandled = !HasAnotherPeriod(*current) && current->InsuranceLimit <= 0;
    if (isPeriodOver && !isEndHandled)
        return New<NEventSubscriptionBonusesExpired>(current, current->BonusesExpirationTime);
    // The store has returned the player's money, so the subscription ends early. The event sets `SuspensionReason`, so
    // that it happens only once.
    const bool isRefunded = !current->IsActive && current->RefundTime && *current->RefundTime <= time;
    if (isRefunded && !current->SuspensionReason)
        return New<NEventSubscriptionExpired>(current, *current->RefundTime, Reason::Refund);
    return nullptr;
}

}
