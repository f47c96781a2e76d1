// Boosts that increase the production of resources or reduce the upkeep of troops.

#include "base/Exception.h"
#include "base/text/Format.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceBoostTypes.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/Resources.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

namespace {

/// Returns the member of `Resources` that a boost increases, or null if the boost doesn't increase production.
double Resources::*GetBoostedResource(BoostTypeId id) {
    switch (id) {
    case BoostTypeId::ResourcesTitanite: return &Resources::Titanite;
    case BoostTypeId::ResourcesUranium: return &Resources::Uranium;
    case BoostTypeId::ResourcesMoney: return &Resources::Money;
    case BoostTypeId::ResourcesFuturePlasma: return &Resources::FuturePlasma;
    default: return nullptr;
    }
}

/// Extends a boost if the percentage is unchanged. Otherwise the boost starts again with the new percentage. Returns
/// the new end of the boost.
template <class Boost>
DateTime Prolong(Boost& boost, DateTime time, int32_t percentage, TimeSpan period) {
    boost.Until = (boost.BoostPercentage == percentage ? boost.Until : time) + period;
    boost.BoostPercentage = percentage;
    return boost.Until;
}

/// Creates a boost that lasts until this time, and adds it to the list.
template <class Boost>
Ref<Boost> Append(List<Ref<Boost>>& boosts, BoostTypeId id, int32_t percentage, DateTime until) {
    auto boost = New<Boost>();
    boost->TypeId = id;
    boost->BoostPercentage = percentage;
    boost->Until = until;
    if (!boosts) boosts = List<Ref<Boost>>::New();
    boosts.Add(boost);
    return boost;
}

/// Replaces the player's boosts by those that were saved before a change. Does nothing if `saved` is null.
template <class Boost>
void Restore(List<Ref<Boost>>& boosts, const List<Ref<Boost>>& saved) {
    if (!saved) return;
    if (!boosts) boosts = List<Ref<Boost>>::New();
    const auto items = saved.Clone();  // because `saved` and `boosts` can refer to one list, which is cleared now
    boosts.Clear();
    boosts.AddRange(items);
}

}

Ref<ResourceMiningBoost> ConstructionData::GetMiningBoost(BoostTypeId id) const {
    if (!ResourceMiningBoosts) return nullptr;
    return ResourceMiningBoosts.FirstOrDefault([&](const auto& boost) { return boost->TypeId == id; });
}

/// Returns true if a production boost for this resource is bought again when it ends.
bool ConstructionData::GetMiningBoostAutoRenewal(ResourceTypeId typeId) const noexcept {
    switch (typeId) {
    case ResourceTypeId::Money: return ResourceMiningBoostAutoRenewalMoney;
    case ResourceTypeId::Uranium: return ResourceMiningBoostAutoRenewalUranium;
    case ResourceTypeId::Titanite: return ResourceMiningBoostAutoRenewalTitanite;
    case ResourceTypeId::FuturePlasma: return ResourceMiningBoostAutoRenewalFuturePlasma;
    default: return false;
    }
}

Ref<ResourceConsumptionBonusBoost> ConstructionData::GetConsumptionBonusBoost(BoostTypeId id,
                                                                              std::optional<BoostSource> source) const {
    if (!ResourceConsumptionBonusBoosts) return nullptr;
    return ResourceConsumptionBonusBoosts.FirstOrDefault(
        [&](const auto& boost) { return boost->TypeId == id && boost->IsFrom(source); });
}

List<Ref<ResourceConsumptionBonusBoost>> ConstructionData::GetConsumptionBonusBoosts(BoostTypeId id) const {
    if (!ResourceConsumptionBonusBoosts) return List<Ref<ResourceConsumptionBonusBoost>>::New();
    return ResourceConsumptionBonusBoosts.Where([&](const auto& boost) { return boost->TypeId == id; });
}

List<Ref<ResourceConsumptionBonusBoost>> ConstructionData::GetActiveConsumptionBonusBoosts(
    std::optional<BoostSource> source) const {
    if (ResourceConsumptionBonusBoosts.IsNullOrEmpty()) return nullptr;
    return ResourceConsumptionBonusBoosts.Where([&](const auto& boost) { return boost->IsFrom(source); });
}

Ref<Resources> ConstructionData::GetResourceMiningBoost() const {
    return GetPureResourceMiningBoostBonus()->Add(*GetTechResourceMiningBoostBonus());
}

Ref<Resources> ConstructionData::GetPureResourceMiningBoostBonus() const {
    const auto bonus = New<Resources>();
    if (!ResourceMiningBoosts) return bonus;
    for (const auto& boost : ResourceMiningBoosts) {
        const auto resource = GetBoostedResource(boost->TypeId);
        // Ignore boosts that don't increase production. Don't throw, because an exception would stop all production.
        if (resource) (*bonus).*resource += boost->BoostPercentage / 100.0;
    }
    return bonus;
}

Ref<const Resources> ConstructionData::GetTechResourceMiningBoostBonus() const {
    const auto config = FreeTechnologiesResearched ? StaticData::Current() : nullptr;
    return config && config->FreeTechnologiesResearchedMiningBonusPercent
               ? config->FreeTechnologiesResearchedMiningBonusPercent
               : Resources::Empty();
}

Ref<ResourceMiningBoost> ConstructionData::AddMiningBoost(DateTime time, const ResourceMiningBoostType& type,
                                                          bool autoRenewal) {
    if (GetMiningBoost(type.BoostTypeId))
        throw ClientLogicException(ErrorCode::Boost_ResourceMiningBoostAlreadyActive, "Boost is already added");
    ResourceMiningBoostAutoRenewal = autoRenewal;
    return Append(ResourceMiningBoosts, type.BoostTypeId, type.Percentage, time.AddHours(type.Period));
}

/// If the player already has a boost of this type with an equal percentage, that boost is extended. If the percentages
/// differ, the new boost replaces the old one. With `BoostBehaviourType::Add`, the player keeps the old boost and gets
/// the new one too.
DateTime ConstructionData::AddOrProlongBoost(DateTime time, BoostTypeId boostTypeId, int32_t percentage,
                                             TimeSpan period, std::optional<BoostSource> source,
                                             std::optional<BoostBehaviourType> behaviourType) {
    const bool isAlwaysNew = behaviourType == BoostBehaviourType::Add;
    const bool raisesProduction = GetBoostedResource(boostTypeId) != nullptr;
    if (raisesProduction) {
        if (const auto oldBoost = isAlwaysNew ? nullptr : GetMiningBoost(boostTypeId))
            return Prolong(*oldBoost, time, percentage, period);
        return Append(ResourceMiningBoosts, boostTypeId, percentage, time + period)->Until;
    }
    if (boostTypeId != BoostTypeId::ResourcesConsumptionMoney)
        throw ClientLogicException(Format("Invalid boost type {0}", boostTypeId));
    if (const auto oldBoost = isAlwaysNew ? nullptr : GetConsumptionBonusBoost(boostTypeId, source))
        return Prolong(*oldBoost, time, percentage, period);
    const auto boost = Append(ResourceConsumptionBonusBoosts, boostTypeId, percentage, time + period);
    boost->Source = source;
    boost->BehaviourType = isAlwaysNew ? BoostBehaviourType::Add : BoostBehaviourType::Prolong;
    return boost->Until;
}

bool ConstructionData::ValidateBoostActivation(DateTime time, BoostTypeId boostTypeId, int32_t percentage,
                                               TimeSpan period, std::optional<BoostSource> source,
                                               BoostBehaviourType behaviourType) const {
    const bool raisesProduction = GetBoostedResource(boostTypeId) != nullptr;
    if (raisesProduction) {
        const auto oldBoost = GetMiningBoost(boostTypeId);
        const bool isExtended = oldBoost && oldBoost->BoostPercentage == percentage;
        return ValidateBoostTime(time, isExtended ? std::optional(oldBoost->Until) : std::nullopt, period);
    }
    // Boosts for the production were handled above. The only other boost that items can activate is the one that lowers
    // the upkeep of troops.
    if (boostTypeId != BoostTypeId::ResourcesConsumptionMoney) return false;
    const bool isAlwaysNew = behaviourType == BoostBehaviourType::Add;
    const auto oldBoost = isAlwaysNew ? nullptr : GetConsumptionBonusBoost(boostTypeId, source);
    return ValidateConsumptionBoostActivation(time, oldBoost, percentage, period);
}

bool ConstructionData::ValidateConsumptionBoostActivation(DateTime time,
                                                          const Ref<ResourceConsumptionBonusBoost>& boost,
                                                          int32_t percentage, TimeSpan period) {
    const bool isExtended = boost && boost->BoostPercentage == percentage;
    return ValidateBoostTime(time, isExtended ? std::optional(boost->Until) : std::nullopt, period);
}

bool ConstructionData::ValidateBoostTime(DateTime time, std::optional<DateTime> until, TimeSpan period) {
    const double hours = period.TotalHours() + (until ? (*until - time).TotalHours() : 0);
    return StaticData::Current()->BoostLimitHours >= hours;
}

void ConstructionData::UpdateResourceMiningBoosts(const List<Ref<ResourceMiningBoost>>& boosts) {
    Restore(ResourceMiningBoosts, boosts);
}

void ConstructionData::UpdateResourceConsumptionBoosts(const List<Ref<ResourceConsumptionBonusBoost>>& boosts) {
    Restore(ResourceConsumptionBonusBoosts, boosts);
}

}
