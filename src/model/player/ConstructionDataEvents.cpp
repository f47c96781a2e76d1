#include "model/player/ConstructionDataEvents.h"

#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/ResourceBoostTypes.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/WorkerWrapper.h"

namespace vantrel {

/// Removes a temporary worker. `dates` contains the time when each temporary worker leaves.
void NEventAdditionalExpired::Remove(UserEditGuard& user, List<DateTime> ConstructionData::* dates,
                                     BaseWorkerWrapper& workers) const {
    // `Cause().Due` is the planned time, which `dates` contains. Don't search for Time(), because it is later if the
    // event is processed late.
    ((*user.ConstructionData()).*dates).Remove(Cause().Due);
    workers.TryUpdate();
}

void NEventAdditionalWorkerExpired::PostProcess(UserEditGuard& user, DateTime) {
    Remove(user, &ConstructionData::AdditionalWorkersExpireDateTimes, user.Workers());
}

void NEventAdditionalResearcherExpired::PostProcess(UserEditGuard& user, DateTime) {
    Remove(user, &ConstructionData::AdditionalResearchersExpireDateTimes, user.Researchers());
}

void NEventAdditionalInventoryDestroyerExpired::PostProcess(UserEditGuard& user, DateTime) {
    Remove(user, &ConstructionData::AdditionalInventoryDestroyerExpireDateTimes, user.InventoryDestroyers());
}

/// Returns what the shop sells to renew the boost, or null if the boost isn't sold.
static auto SoldType(const ResourceMiningBoost& boost) {
    return StaticData::GetResourceMiningBoostType(static_cast<int32_t>(boost.TypeId), boost.BoostPercentage);
}
static auto SoldType(const ResourceConsumptionBonusBoost& boost) {
    return StaticData::GetResourceConsumptionBonusBoostType(static_cast<int32_t>(boost.TypeId), boost.BoostPercentage);
}

static bool IsRenewalOn(const ConstructionData& data, BoostTypeId typeId) {
    switch (typeId) {
    case BoostTypeId::ResourcesMoney: return data.ResourceMiningBoostAutoRenewalMoney;
    case BoostTypeId::ResourcesTitanite: return data.ResourceMiningBoostAutoRenewalTitanite;
    case BoostTypeId::ResourcesUranium: return data.ResourceMiningBoostAutoRenewalUranium;
    case BoostTypeId::ResourcesFuturePlasma: return data.ResourceMiningBoostAutoRenewalFuturePlasma;
    case BoostTypeId::ResourcesConsumptionMoney:
    case BoostTypeId::ResourcesConsumptionTitanite:
    case BoostTypeId::ResourcesConsumptionUranium: return data.ResourceConsumptionBonusBoostAutoRenewal;
    // Boosts of other types have no setting for the renewal. They are always renewed if the shop sells them and the
    // player can pay.
    default: return true;
    }
}

template <class Boost>
bool IsRenewed(const UserReadGuard& user, const Boost& boost) {
    const auto type = SoldType(boost);
    return type && IsRenewalOn(*user.ConstructionData(), boost.TypeId) && user.Resources().IsEnough(type->Price);
}
template bool IsRenewed(const UserReadGuard& user, const ResourceMiningBoost& boost);
template bool IsRenewed(const UserReadGuard& user, const ResourceConsumptionBonusBoost& boost);

/// Pays for one more period of a boost. Returns false if the boost isn't renewed.
template <class Boost>
static bool TryRenew(const UserEditGuard& user, Boost& boost) {
    if (!IsRenewed(user, boost)) return false;
    const auto type = SoldType(boost);
    boost.Until = boost.Until.AddHours(type->Period);
    user.Resources().Subtract(*type->Price);
    return true;
}

NEventBoostFinished::NEventBoostFinished(Ref<ResourceMiningBoost> boost, DateTime time) noexcept
    : NEvent(time, boost), _miningBoost(std::move(boost)) {}

/// Ends a boost for the production of a resource. If the player has chosen automatic renewal and can pay, the boost is
/// bought again instead.
void NEventBoostFinished::PostProcess(UserEditGuard& user, DateTime) {
    if (!TryRenew(user, *_miningBoost)) {
        user.ConstructionData()->ResourceMiningBoosts.Remove(_miningBoost);
        user.Construction().ResourceMiningBoostsChanged.Enqueue();
    }
    user.Effect().MarkAsDirtyAdditionalEffects();
}

NEventConsumptionBonusBoostFinished::NEventConsumptionBonusBoostFinished(Ref<ResourceConsumptionBonusBoost> boost,
                                                                         DateTime time) noexcept
    : NEvent(time, boost), _consumptionBoost(std::move(boost)) {}

/// Ends a boost that lowered the upkeep of troops. If the player has chosen automatic renewal and can pay, the boost is
/// bought again instead.
void NEventConsumptionBonusBoostFinished::PostProcess(UserEditGuard& user, DateTime) {
    auto& data = *user.ConstructionData();
    if (!TryRenew(user, *_consumptionBoost)) {
        data.ResourceConsumptionBonusBoosts.Remove(_consumptionBoost);
        // If the player couldn't pay for the renewal, switch the automatic renewal off. Only boosts from the shop can
        // be renewed. So the end of a boost from an item doesn't change this setting.
        const bool isSold = SoldType(*_consumptionBoost) != nullptr;
        if (isSold) data.ResourceConsumptionBonusBoostAutoRenewal = false;
    }
    user.Effect().MarkAsDirtyAdditionalEffects();
}

}
