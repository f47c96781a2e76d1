#include "model/player/ConstructionData.h"

#include <tuple>

#include "base/Register.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/ConstructionDataEvents.h"
#include "model/player/FindNextDue.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(ConstructionData, Object,
    FIELD(TroopsAcceleration, "t"),
    FIELD(TroopsMoveToBunkerPercentage, "tm"),
    FIELD(BuildingAcceleration, "b"),
    FIELD(ResearchAcceleration, "r"),
    FIELD(InventoryDismantlingAcceleration, "z"),
    FIELD(TroopsQueueHoursLimit, "j"),
    FIELD(TroopsQueueCountLimit, "n"),
    FIELD(TroopsPriceIncrease, "pi"),
    FIELD(CaravanQuantity, "q"),
    FIELD(CaravanCapacity, "c"),
    FIELD(CaravanCapacityPercent, "p"),
    FIELD(CaravanCapacityPercentBoost, "pb"),
    FIELD(CaravanSpeed, "s"),
    FIELD(CaravanSpeedPercent, "x"),
    FIELD(NumberOfAllies, "a"),
    FIELD(ResourceMiningBoosts, "m"),
    FIELD(ResourceConsumptionBonusBoosts, "rc"),
    FIELD(ResourceMiningBoostAutoRenewal, "mr"),
    FIELD(ResourceMiningBoostAutoRenewalMoney, "cr"),
    FIELD(ResourceMiningBoostAutoRenewalTitanite, "tr"),
    FIELD(ResourceMiningBoostAutoRenewalUranium, "ur"),
    FIELD(ResourceMiningBoostAutoRenewalFuturePlasma, "fp"),
    FIELD(ResourceConsumptionBonusBoostAutoRenewal, "br"),
    FIELD(BuildTrooperFaster, "f"),
    FIELD(BuildTrooperFasterCount, "fc"),
    FIELD(BuildDogFaster, "d"),
    FIELD(BuildReconFaster, "e"),
    FIELD(BuildRobotWithDiscount, "i"),
    FIELD(ConstructionWorkersCount, "w"),
    FIELD(UpgradedConstructionWorkersCount, "uw"),
    FIELD(RegularResearchersCount, "rr"),
    FIELD(InventoryDestroyersCount, "id"),
    FIELD(ActiveRepairingRobotsCount, "y"),
    FIELD(ConsumptionBonusPercent, "k"),
    FIELD(ConsumptionBonusPercents, "kp"),
    FIELD(FreeTechnologiesResearched, "u"),
    FIELD(AdditionalWorkersExpireDateTimes, "aw"),
    FIELD(AdditionalResearchersExpireDateTimes, "ar"),
    FIELD(AdditionalInventoryDestroyerExpireDateTimes, "ad"),
    FIELD(TroopsConsumptionBonuses, "tcb"),
    FIELD(BonusResources, "abr"),
    FIELD(DailyQuestsBonusFactor, "dq"),
    FIELD(DailyQuestsGemDropRateBonus, "dg"),
    FIELD(AllianceBonusWindowShownToday, "ah"))

/// Replaces the data by a newer version from the server. Some members keep their values, because the client updates
/// them itself. For example, it stores the player's choice whether a boost is renewed automatically.
void ConstructionData::Update(UserEditGuard& user, const Ref<ConstructionData>& other) {
    // Returns references to the members that CopyMembers() must not change.
    const auto getClientMembers = [](ConstructionData& data) {
        return std::tie(data.ResourceMiningBoostAutoRenewalMoney, data.ResourceMiningBoostAutoRenewalTitanite,
                        data.ResourceMiningBoostAutoRenewalUranium, data.ResourceMiningBoostAutoRenewalFuturePlasma,
                        data.BuildRobotWithDiscount, data.TroopsConsumptionBonuses);
    };
    const std::tuple<bool, bool, bool, bool, bool, Dictionary<int32_t, double>> oldValues = getClientMembers(*this);
    UpdatableUtils::CopyMembers(*this, *other);
    getClientMembers(*this) = oldValues;
    // The server may also have sent new technologies. They can lower the upkeep of troops, so compute these bonuses
    // again.
    if (const auto bonuses = GetTroopsConsumptionBonuses(user); bonuses.Count() > 0) TroopsConsumptionBonuses = bonuses;

    user.Construction().ResourceMiningBoostsChanged.Enqueue();
    user.Effect().MarkAsDirtyAdditionalEffects();
}

/// Returns the next event: the end of a boost, or the departure of a temporary worker. Returns null if none is due by
/// `time`.
Ref<INEvent> ConstructionData::GetNextEvent(UserEditGuard& user, DateTime time) {
    // Search five lists for the boost or worker that ends first. Each search ignores what ends after `time`. If it
    // finds an earlier end, it sets `time` to this end, so the next search must find an even earlier one.
    const auto findBoost = [&](const auto& boosts) {
        return FindNextDueAndTime(user, boosts, [](const auto& boost) { return boost.Until; }, time);
    };
    // Finds the first date in the list that is earlier than `time`. The list isn't sorted, so an even earlier date can
    // follow. The next call of GetNextEvent() finds that date, and its event is then processed a little late.
    const auto findDate = [&](const List<DateTime>& dates) {
        const int32_t index = dates ? dates.FindIndex([&](DateTime date) { return date < time; }) : -1;
        if (index >= 0) time = dates[index];
        return index >= 0;
    };
    const auto miningBoost = findBoost(ResourceMiningBoosts);
    const auto consumptionBoost = findBoost(ResourceConsumptionBonusBoosts);
    const bool isWorkerDue = findDate(AdditionalWorkersExpireDateTimes);
    const bool isResearcherDue = findDate(AdditionalResearchersExpireDateTimes);
    const bool isDestroyerDue = findDate(AdditionalInventoryDestroyerExpireDateTimes);

    // The last successful search has found the earliest end, so check the results in reverse order.
    if (isDestroyerDue)
        return New<NEventAdditionalInventoryDestroyerExpired>(time,
                                                              AdditionalInventoryDestroyerExpireDateTimes.Count());
    if (isResearcherDue)
        return New<NEventAdditionalResearcherExpired>(time, AdditionalResearchersExpireDateTimes.Count());
    if (isWorkerDue) return New<NEventAdditionalWorkerExpired>(time, AdditionalWorkersExpireDateTimes.Count());
    if (consumptionBoost) return New<NEventConsumptionBonusBoostFinished>(consumptionBoost, time);
    if (miningBoost) return New<NEventBoostFinished>(miningBoost, time);
    return nullptr;
}

}
