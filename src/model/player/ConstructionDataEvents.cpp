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
    Remove(user, &ConstructionData::AdditionalInvenoryDestroyerExpireDateTimes, user.InventoryDestroyers());
}

/// Pays for one more period of a boost. Returns false if the boost is no longer sold or the player can't pay.
template <class Boost, class Type>
static bool TryRenew(const UserEditGuard& user, Boost& boost, const Ref<const Type>& type) {
    if (!type || !user.Resources().IsEnough(type->Price)) return false;
    boost.Until = boost.Until.AddHours(type->Period);
    user.Resources().Substract(*type->Price);
    return true;
}

NEventBoostFinished::NEventBoostFinished(Ref<ResourceMiningBoost> boost, DateTime time) noexcept
    : NEvent(time, boost), _miningBoost(std::move(boost)) {}

/// Ends a boost for the production of a resource. If the player has chosen automatic renewal and can pay, the boost is
/// bought again instead.
void NEventBoostFinished::PostProcess(UserEditGuard& user, DateTime) {
    auto& data = *user.ConstructionData();
    const auto type = StaticData::GetResourceMiningBoostType(static_cast<int32_t>(_miningBoost->TypeId),
                                                             _miningBoost->BoostPercentage);
    const bool isAutoRenewed = [&] {
        switch (_miningBoost->TypeId) {
        case BoostTypeId::ResourcesMoney: return data.ResourceMiningBoostAutoRenewalMoney;
        case BoostTypeId::ResourcesTitanite: return data.ResourceMiningBoostAutoRenewalTitanite;
        case BoostTypeId::ResourcesUranium: return data.ResourceMiningBoostAutoRenewalUranium;
        case BoostTypeId::ResourcesFuturePlasma: return data.ResourceMiningBoostAutoRenewalFuturePlasma;
        // Boosts of other types have no setting for the renewal. They are always renewed if the shop sells them and the
        // player can pay.
        default: return true;
        }
    }();
    if (!isAutoRenewed || !TryRenew(user, *_miningBoost, type)) {
        data.ResourceMiningBoosts.Remove(_miningBoost);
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
    const auto type = StaticData::GetResourceConsumptionBonusBoostType(
        static_cast<int32_t>(_consumptionBoost->TypeId), _consumptionBoost->BoostPercentage);
    if (!data.ResourceConsumptionBonusBoostAutoRenewal || !TryRenew(user, *_consumptionBoost, type)) {
        data.ResourceConsumptionBonusBoosts.Remove(_consumptionBoost);
        // If the player couldn't pay for the renewal, switch the automatic renewal off. Only boosts from the shop can
        // be renewed. So the end of a boost from an item doesn't change this setting.
        const bool isSold = type != nullptr;
        if (isSold) data.ResourceConsumptionBonusBoostAutoRenewal = false;
    }
    user.Effect().MarkAsDirtyAdditionalEffects();
}

}
