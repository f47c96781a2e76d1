// Computes the speed, capacity and upkeep of troops, and the bonuses of strategic units.

#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

/// Returns the speed, the power and the other values of troops, or null if the type isn't a type of troops.
static Ref<const TroopsLevelInfo> GetTroopsLevelInfo(const SceneObjectType& type) {
    // Callers that also accept other object types must check for null. `GetPureSpeed` and
    // `GetPureResourcesCapacity` don't, so they may be called only with a type of troops.
    return type.TroopsInfo ? type.TroopsInfo->Stats() : nullptr;
}

double TroopsWrapper::GetPureSpeed(const SceneObjectType& type) { return GetTroopsLevelInfo(type)->Speed; }

// Recon troops have their own factor in the settings. Objects that aren't troops get 1, so their
// speed isn't scaled.
int32_t TroopsWrapper::GetSpeedFactor(const SceneObjectType& type) {
    if (!type.IsTroop()) return 1;
    const auto& settings = *Features()->Unit;
    return type.TroopsInfo->KindId == TroopsKindId::Recon ? settings.ReconMovingBoost() : settings.TroopsMovingBoost();
}

// Returns percent, not a factor. The sources are simply added, so 20 percent from technologies and
// 30 percent from VIP give 50, not 56. The effect for external slots counts only if
// `isExternalSlot` is set.
double TroopsWrapper::GetSpeedBonus(const SceneObjectType& type, bool isDynamicMine, bool isExternalSlot) const {
    return Owner().Technologies().GetTechnologiesSpeedBonus(type.Id) +
           Owner().Alliance().City().Technology().GetSpeedBonusPercent() +
           Owner().Alliance().Tactics().GetMoveSpeedBonus(type) +
           Owner().Skills().GetTroopsSpeedBonus(type.Id) +
           Owner().Vip().GetSpeedBonus(isDynamicMine) +
           Owner().Sector().GetTroopsSpeedBonus(type.Id) +
           Owner().ExternalBuildings().GetTroopsMoveSpeedBonus(type.Id) +
           Owner().Effect().GetPowerEffect(EffectTypeId::TroopsSpeedBoost) +
           Owner().Wisdom().GetBonus(WisdomSkillBonusType::TroopsSpeedBoost) +
           Owner().Character().GetSpeedBonus(type.Id) +
           (isExternalSlot ? Owner().Effect().GetPowerEffect(EffectTypeId::ExternalSlotsUnitSpeed) : 0);
}

double TroopsWrapper::GetSpeed(const SceneObjectType& type, bool includeBonuses, bool isDynamicMine,
                               bool isExternalSlot) const {
    // The factor from the settings applies even without bonuses. For example, a pure speed of 10
    // with a factor of 2 gives 20, and a bonus of 50 percent raises this to 30.
    const double speed = GetPureSpeed(type) * GetSpeedFactor(type);
    return includeBonuses ? speed * (GetSpeedBonus(type, isDynamicMine, isExternalSlot) / 100 + 1) : speed;
}

double TroopsWrapper::GetPureResourcesCapacity(const SceneObjectType& type) {
    return GetTroopsLevelInfo(type)->ResourcesCapacity;
}

// Returns percent. The bonus doesn't depend on the type of troops, which lets
// `GetTroopsResourcesCapacity` apply it once to a whole sum.
double TroopsWrapper::GetResourcesCapacityBonus() const {
    return Owner().Vip().GetCapacityBonus() + Owner().Wisdom().GetBonus(WisdomSkillBonusType::TroopsCapacityBoost);
}

double TroopsWrapper::GetResourcesCapacity(const SceneObjectType& type) const {
    // For example, a pure capacity of 20 with a bonus of 25 percent gives 25.
    return GetPureResourcesCapacity(type) * (GetResourcesCapacityBonus() / 100 + 1);
}

/// Ignores troops of other kinds in `countByType`, except if `kindId` is `All`.
double TroopsWrapper::GetTroopsResourcesCapacity(const Counts& countByType, TroopsKindId kindId) const {
    if (!countByType) return 0;
    double capacity = 0;
    for (const auto& [typeId, count] : countByType) {
        const auto type = StaticData::GetObjectType(typeId);
        // The kind of a type is read only if the caller asks for a certain kind.
        if (kindId == TroopsKindId::All || type->TroopsInfo->KindId == kindId)
            capacity += GetPureResourcesCapacity(*type) * static_cast<double>(count);
    }
    // The sum above contains pure capacities, so the bonus must be applied here exactly once.
    // Calling `GetResourcesCapacity` in the loop instead would count it twice.
    return capacity * (GetResourcesCapacityBonus() / 100 + 1);
}

// `bonuses` maps type ids to the percentage by which the upkeep of that type falls. It may be
// null, and types without an entry pay the full upkeep. The result is never null: without troops,
// it is a new `Resources` object to which nothing was added.
Ref<Resources> TroopsWrapper::CalculateTroopsConsumption(const Troops& troops,
                                                         const Dictionary<int32_t, double>& bonuses) const {
    auto total = New<Resources>();
    if (!troops.CountByType) return total;
    for (const auto& [typeId, count] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        // An unknown type id stops the whole calculation, because skipping it would make the
        // upkeep look too low.
        if (!type) throw Exception(Format("Could not find troops type {0}", typeId));
        const auto levelInfo = GetTroopsLevelInfo(*type);
        // Troops without level info or without resources add nothing to the upkeep.
        if (!levelInfo || !levelInfo->Resources) continue;
        const auto consumption = Resources::Scale(*levelInfo->Resources, static_cast<double>(count));
        // A bonus of 25 leaves 75 percent of the upkeep: -200 money becomes -150. A bonus of 100
        // removes the upkeep entirely.
        if (bonuses && bonuses.ContainsKey(typeId)) consumption->Scale(1 - bonuses[typeId] / 100);
        total->Add(*consumption);
    }
    return total;
}

// Null entries in the list are skipped.
Ref<Resources> TroopsWrapper::GetPureTroopsConsumption(const List<Ref<Troops>>& troopsList) const {
    auto total = New<Resources>();
    for (const auto& troops : troopsList)
        if (troops) total->Add(*GetPureTroopsConsumption(*troops));
    return total;
}

// Counts the player's troops together with those in units, except units that are pending departure
// back, and then keeps only the requested group.
Ref<Resources> TroopsWrapper::GetPureTroopsConsumption(TroopsGroupId group) const {
    // `AddTroops` changes the object it is called on, so the units are added to a new object and
    // not to the one that `Get` returns.
    const auto allTroops = New<Troops>(*Get());
    allTroops->AddTroops(*Owner().Units().ToTroops(Owner().Units().Get().Where(!UnitIs::PendingDepartureBack)));
    return GetPureTroopsConsumption(*allTroops->GetTroopsOfGroup(TroopsTypeIdExtensions::ToRegular(group)));
}

// Returns the upkeep in money as a positive number, because the static data stores a cost as
// negative money. For example, -3 money for 10 soldiers gives 30. The result is negative for
// troops that bring in money, and 0 for types without resources. `typeId` must be a known type.
double TroopsWrapper::GetPureTroopsConsumption(int32_t typeId, int64_t count) {
    const auto level = GetTroopsLevelInfo(*StaticData::GetObjectType(typeId));
    return level && level->Resources ? -level->Resources->Money * static_cast<double>(count) : 0;
}

/// Each bonus reduces only the upkeep that the previous bonuses have left. For example, two bonuses of 50 percent save
/// 75 percent together. Only the first two bonuses, from skills and buildings, are simply added.
double TroopsWrapper::GetAggregateConsumptionBonus() const {
    const auto& data = *GameData().ConstructionData;
    double bonus = Owner().Experience().GetResourcesConsumptionBonus() + data.ConsumptionBonusPercent;
    // Takes the percentage from what is still left to pay. For example, if skills give 10 and
    // buildings give 20, `bonus` starts at 30, and a boost of 50 percent then adds half of the
    // remaining 70, which makes 65. The order of these calls doesn't matter, apart from rounding,
    // but the starting sum must come first.
    const auto addBonus = [&](double percent) { bonus += (100 - bonus) * percent / 100; };
    if (Features()->ConsumptionBoostsEnabled)
        if (const auto boosts = data.GetActiveConsumptionBonusBoosts(BoostSource::All))
            for (const auto& boost : boosts)
                if (boost->TypeId == BoostTypeId::ResourcesConsumptionMoney) addBonus(boost->BoostPercentage);
    addBonus(Owner().Alliance().City().Technology().GetResourcesConsumptionBonusPercent());
    addBonus(Owner().Wisdom().GetBonus(WisdomSkillBonusType::TroopsConsumptionBonus));
    // Each entry reduces the rest separately. The keys aren't used.
    if (data.ConsumptionBonusPercents)
        for (const auto& [_, percent] : data.ConsumptionBonusPercents) addBonus(percent);
    return bonus;
}

// The data has a percentage for each type, but the result has one for each group. If several types
// of a group have a bonus, the first one found is kept and the others are ignored. Ids that are
// unknown or don't belong to troops are skipped.
Dictionary<TroopsGroupId, double> TroopsWrapper::GetConsumptionBonusByGroups() const {
    auto bonuses = Dictionary<TroopsGroupId, double>::New();
    if (const auto& byType = GameData().ConstructionData->TroopsConsumptionBonuses)
        for (const auto& [typeId, percent] : byType)
            if (const auto type = StaticData::GetObjectType(typeId); type && type->IsTroop())
                bonuses.TryAdd(type->TroopsInfo->GroupId, percent);
    return bonuses;
}

Dictionary<TroopsGroupId, double> TroopsWrapper::GetConsumptionBonus() const {
    auto bonuses = GetConsumptionBonusByGroups();
    const double totalBonus = GetAggregateConsumptionBonus();
    for (auto& bonus : bonuses) bonus.Value *= totalBonus;
    return bonuses;
}

/// Troops cost money every hour. If new troops would reduce the player's income per hour to this value or less, the
/// client asks for a confirmation.
static constexpr double MinimumMoneyPerHour = 10;

static double MoneyConsumption(const TroopsWrapper::Counts& countByType) {
    double money = 0;
    for (const auto& [typeId, count] : countByType) money += TroopsWrapper::GetPureTroopsConsumption(typeId, count);
    return money;
}

bool TroopsWrapper::IsOperationSafe(int32_t sotId, int64_t count) const {
    // Troops without upkeep are accepted here whatever the income is. The check of the whole
    // dictionary would refuse them if the income were already too low.
    return GetPureTroopsConsumption(sotId, count) <= 0 || IsOperationSafe(Counts{{sotId, count}});
}

bool TroopsWrapper::IsOperationSafe(const Counts& countByType) const {
    const double income = Owner().Resources().ResourcesPerHour->Money;
    // With an income of 100, an upkeep of 89 leaves 11 and passes, but 90 leaves exactly 10 and
    // fails. The first condition matters for troops that bring in money: an income of 5 fails even
    // if they would raise it above the limit.
    return income >= MinimumMoneyPerHour && income - MoneyConsumption(countByType) > MinimumMoneyPerHour;
}

bool TroopsWrapper::IsOperationSafeForBoost(const Counts& countByType) const {
    const auto minimumIncome = static_cast<double>(StaticData::Current()->MinimalMoneyBalance);
    // A minimum of 0 in the static data turns this check off, so even a negative income is
    // accepted then.
    if (minimumIncome == 0) return true;
    double income = Owner().Resources().ResourcesPerHour->Money - MoneyConsumption(countByType);
    // Troops that are still pending in orders will cost upkeep too. For example, an income of 500
    // with 100 for the new troops and 150 for the orders leaves 250, which must be above the
    // minimum.
    for (const auto& order : Factory().Orders()) income -= GetPureTroopsConsumption(order->TypeId, order->PendingCount);
    return income > minimumIncome;
}

double TroopsWrapper::TroopsToAntigenWithBonuses(int32_t typeId, int64_t count) const {
    // The two percentages are added before they reduce the result: 10 and 5 give a factor of 0.85.
    // Rounding happens once for all soldiers, not for each one. With 7 antigen for each of 3
    // soldiers, 17.85 becomes 17, while rounding for each soldier would give only 15.
    const double costFactor = 1 - Owner().Stats().GetAllianceAchievementAntigenBonus() * 0.01 -
                              Owner().Experience().GetMutationCostBonus() * 0.01;
    return RoundDown(costFactor * GetTroopsLevelInfo(*StaticData::GetObjectType(typeId))->Antigen *
                     static_cast<double>(count));
}

static Ref<const SupportParameters> GetSupportParameters(const SceneObjectType& type) {
    return type.TroopsInfo ? type.TroopsInfo->SupportParameters : nullptr;
}

// The support parameters alone decide whether a unit is strategic. Its kind only selects which
// list of bonuses applies.
bool TroopsWrapper::IsStrategy(const SceneObjectType& type) { return GetSupportParameters(type) != nullptr; }

// Returns how many soldiers one unit can support, or 0 if the unit isn't strategic.
int32_t TroopsWrapper::GetStrategySupportItemsCount(const SceneObjectType& type) {
    const auto support = GetSupportParameters(type);
    return support ? support->Capacity : 0;
}

// Returns the bonuses for each supported type of troops. The result is null if the unit isn't
// strategic or is of a kind without such a list, so callers must check it.
List<Ref<const SupportItem>> TroopsWrapper::GetStrategySupportItems(const SceneObjectType& type) {
    const auto support = GetSupportParameters(type);
    if (!support) return nullptr;
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Attacking: return support->Attack;
    case TroopsKindId::Defensive: return support->Defence;
    case TroopsKindId::Recon: return support->Intelligence;
    default: return nullptr;
    }
}

// Supported types that the static data doesn't know are left out, so the result can be shorter
// than the list of support items.
List<Ref<const SceneObjectType>> TroopsWrapper::GetStrategySupportTypes(const SceneObjectType& type) {
    const auto items = GetStrategySupportItems(type);
    if (!items) return nullptr;
    return items
        .Select([](const auto& item) { return StaticData::GetObjectType(static_cast<int32_t>(item->TroopsTypeId)); })
        .Where([](const auto& supported) { return supported != nullptr; });
}

double TroopsWrapper::GetStrategySupportBonus(const SceneObjectType& type, int32_t troopsTypeId) {
    const auto items = GetStrategySupportItems(type);
    if (!items) return 0;
    return items
        .SingleOrDefault([&](const auto& item) { return static_cast<int32_t>(item->TroopsTypeId) == troopsTypeId; })
        ->Bonus;
}

/// Returns the most power that `count` strategic units can add to other troops, or 0 if `type` isn't a strategic unit.
/// A strategic unit supports a limited number of soldiers, and the bonus for each soldier depends on the soldier's
/// type. The result assumes that all supported soldiers have the type with the highest bonus.
double TroopsWrapper::GetStrategyMaxBonus(const SceneObjectType& type, int64_t count) {
    const auto support = GetSupportParameters(type);
    if (!support) return 0;
    const auto strategicUnitCount = static_cast<double>(count);
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Attacking: return support->MaxAttack() * strategicUnitCount;
    case TroopsKindId::Defensive: return support->MaxDefence() * strategicUnitCount;
    case TroopsKindId::Recon: return support->MaxIntelligence() * strategicUnitCount;
    default: return 0;
    }
}

// For example, 5 units that support 100 soldiers each give 500. The result is 0 if the type isn't
// strategic.
int64_t TroopsWrapper::GetStrategyMaxCapacity(const SceneObjectType& type, int64_t count) {
    return count * GetStrategySupportItemsCount(type);
}

// Doesn't check the capacity, so `existingSupportGroup` should already be limited, as the result
// of `GetStrategyExistingSupportGroup` is. For example, 150 soldiers with a bonus of 3 and 50 with
// a bonus of 2 give 550. Types missing from the group count as 0.
double TroopsWrapper::GetStrategyCurrentBonus(const SceneObjectType& type, const Counts& existingSupportGroup) {
    const auto items = GetStrategySupportItems(type);
    if (!items || !existingSupportGroup) return 0;
    return items.Sum([&](const auto& item) {
        const int64_t count = existingSupportGroup.GetValueOrDefault(static_cast<int32_t>(item->TroopsTypeId));
        return item->Bonus * static_cast<double>(count);
    });
}

// Chooses which of the selected soldiers the strategic units support. Every soldier takes one
// place, so filling the places in order of falling bonus gives the highest total. The result is
// null if there is nothing to support or nothing is selected, and empty if no selected type is
// supported.
TroopsWrapper::Counts TroopsWrapper::GetStrategyExistingSupportGroup(const SceneObjectType& type,
                                                                     const Counts& selectedTroops,
                                                                     int64_t strategyCount) {
    const auto items = GetStrategySupportItems(type);
    if (items.IsNullOrEmpty() || selectedTroops.IsNullOrEmpty()) return nullptr;
    auto group = Counts::New();
    int64_t remainingCapacity = GetStrategyMaxCapacity(type, strategyCount);
    // For example, with 200 places and 150, 120 and 80 selected soldiers of three types, from the
    // highest bonus to the lowest, the group gets 150 and 50. The third type isn't added.
    for (const auto& item : items.OrderByDescending(&SupportItem::Bonus)) {
        const auto typeId = static_cast<int32_t>(item->TroopsTypeId);
        if (!selectedTroops.ContainsKey(typeId)) continue;
        const int64_t supportedCount = std::min(selectedTroops[typeId], remainingCapacity);
        group.Add(typeId, supportedCount);
        remainingCapacity -= supportedCount;
        // This check comes after the type is added. If `strategyCount` is 0, the group therefore
        // contains the first matching type with a count of 0.
        if (remainingCapacity == 0) break;
    }
    return group;
}

}
