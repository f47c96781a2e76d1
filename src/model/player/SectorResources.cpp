// Computes the production and consumption of resources.

#include "model/player/SectorResources.h"

#include <algorithm>
#include <limits>

#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UserOccupationData.h"
#include "model/map/UserWorldData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/UserTroopsData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

namespace {

constexpr double Unlimited = std::numeric_limits<double>::max();

/// Converts bonuses from percent to fractions and adds them to `sum`.
void AddMiningBoost(Resources& sum, const Resources& percent) { sum.Add(*Resources::Scale(percent, 0.01)); }

/// Returns the increase of all production by boosts, technologies, effects and the alliance, as fractions.
Ref<Resources> GetAdditionalAcceleration(const UserReadGuard& user, const FeatureSettings& features) {
    const auto& data = user.ConstructionData();
    auto total = data ? data->GetResourceMiningBoost() : New<Resources>();
    if (const auto vip = user.Vip().GetResourcesMiningBonus()) AddMiningBoost(*total, *vip);

    double allResources = user.Effect().GetPowerEffect(EffectTypeId::AllResourcesProductionAcceleration);
    double money = user.Effect().GetPowerEffect(EffectTypeId::MoneyProduction);
    double titanite = user.Effect().GetPowerEffect(EffectTypeId::TitaniteProduction);
    double uranium = user.Effect().GetPowerEffect(EffectTypeId::UraniumProduction);
    if (features.WisdomSkills->Enabled) {
        allResources += user.Wisdom().GetBonus(WisdomSkillBonusType::AllResourcesProduction);
        money += user.Wisdom().GetBonus(WisdomSkillBonusType::MoneyProduction);
        titanite += user.Wisdom().GetBonus(WisdomSkillBonusType::TitanitProduction);
        uranium += user.Wisdom().GetBonus(WisdomSkillBonusType::UraniumProduction);
    }
    if (allResources > 0 || uranium > 0 || titanite > 0 || money > 0)
        AddMiningBoost(*total,
                       *Resources::FromTUM(titanite + allResources, uranium + allResources, money + allResources));

    if (features.AllianceCitiesEnabled)
        if (const auto tactics = user.Alliance().Tactics().GetResourcesProductionBonus())
            AddMiningBoost(*total, *tactics);
    return total;
}

/// Returns a factor for the production of mines. It drops when the player hasn't signed in for 3 days.
double GetMiningDegradationKoeff(const UserReadGuard& user, DateTime time) {
    if (!user.RawGameData()->CommonData) return 1;
    const int64_t days = (time.Date() - user.Stats().LastSignInTime().Date()).Ticks() / TimeSpan::TicksPerDay;
    if (days < 3) return 1;
    return days == 3 ? 0.75 : days == 4 ? 0.5 : 0.25;
}

/// Returns which part of the production remains while another player occupies the base, and the resource to which this
/// applies.
std::pair<double, ResourceTypeId> GetMiningCoefficient(const UserReadGuard& user, const FeatureSettings& features) {
    const auto& data = user.RawGameData()->OccupationData;
    const auto own = features.Occupation->Enabled && data ? data->OwnOccupationInfo : nullptr;
    if (!own || own->State != OccupationState::Collecting) return {1, ResourceTypeId::Titanite};
    return {features.Occupation->OccupiedUserMiningCoeff, own->ResourceTypeId};
}

/// Returns the positive part of a production. Future plasma is only included if `withFuturePlasma` is true.
Ref<Resources> GetMiningParts(const Resources& all, bool withFuturePlasma) {
    auto parts = Resources::FromTUM(std::max(all.Titanite, 0.0), std::max(all.Uranium, 0.0), std::max(all.Money, 0.0));
    if (withFuturePlasma) parts->FuturePlasma = all.FuturePlasma;
    return parts;
}

Ref<const BuildingLevelInfo> LevelOf(const SceneObject& object) {
    const auto type = object.Type();
    return type && type->BuildingInfo ? type->BuildingInfo->GetLevelInfo(object.ConstructionInfo->Level) : nullptr;
}

/// Limits the production of a player who has been away for 3 days or more. There is a minimum, and after 5 days also a
/// maximum.
void LimitDegraded(double& mining, double& real, double activityFactor) {
    const auto configuration = StaticData::Current();
    const auto minMining = static_cast<double>(configuration->MinDegradationMiningValue);
    const auto maxMining = static_cast<double>(configuration->MaxDegradationMiningValue);
    if (mining < minMining && minMining <= mining / activityFactor) {
        real += minMining - mining;
        mining = minMining;
    }
    constexpr double LowestFactor = 0.25;  // the factor after 5 days
    if (activityFactor == LowestFactor && mining > maxMining) {
        real -= mining - maxMining;
        mining = maxMining;
    }
}

}

Ref<SectorResources> NEventBase::CalculateSectorResources(const UserReadGuard& user, DateTime time,
                                                          bool excludeLocalStorage) {
    const auto features = Features();
    const bool futureCity = features->FutureCity->Enabled;
    const auto additional = GetAdditionalAcceleration(user, *features);
    const double koeff = GetMiningDegradationKoeff(user, time);
    const auto [coeff, occupiedType] = GetMiningCoefficient(user, *features);

    const auto result = New<SectorResources>();
    auto& limit = *(result->Limit = New<Resources>());
    auto& mining = *(result->MiningPerHour = New<Resources>());
    auto& real = *(result->RealPerHour = New<Resources>());
    auto& shown = *(result->RealPerHourWithoutStorage = New<Resources>());
    if (excludeLocalStorage) result->LocalStorageBuildings = List<Ref<LocalStorageBuilding>>::New();

    const auto buildings = user.Sector().GetActiveBuildings();
    const auto factors = Resources::FromTUMPTzI(1, 1, 1, 1, 1, 1);
    for (const auto& building : buildings) {
        if (building->BuildingInfo && building->BuildingInfo->Broken) continue;
        const auto level = LevelOf(*building);
        if (level && level->MiningAcceleration) factors->Add(*level->MiningAcceleration);
        if (level && level->StorageLimit) limit.Add(*level->StorageLimit);
    }
    factors->Accelerate(*Resources::FromTUMPTzI(1 + additional->Titanite, 1 + additional->Uranium,
                                                1 + additional->Money, 1 + additional->FuturePlasma,
                                                1 + additional->Topazes, 1 + additional->ConstructionItems));

    const auto add = [&](const Resources& production) {
        shown.Add(production);
        real.Add(production);
        mining.Add(*GetMiningParts(production, futureCity));
    };
    const auto& data = user.ConstructionData();
    if (data && data->BonusResources && data->BonusResources->GetAny() > 0) {
        const auto bonus = Resources::Accelerate(*data->BonusResources, *factors);
        bonus->Uranium *= koeff;
        bonus->Titanite *= koeff;
        add(*bonus);
    }
    if (features->ExternalSlots->BuildingsEnabled())
        if (const auto mines = user.ExternalBuildings().GetMineResources()) add(*mines->Accelerate(*factors));

    const auto& generals = user.Generals();
    for (const int64_t id : generals.ActiveGenerals()) {
        using enum GeneralSkillTypeId;
        const auto general = generals.Get(id);
        if (!general) continue;
        const auto power = [&](GeneralSkillTypeId skill) { return generals.GetGeneralPower(*general, skill); };
        const auto production =
            Resources::FromTUM(power(TitaniumProduction), power(UraniumProduction), power(MoneyProduction))
                ->Accelerate(*factors);
        shown.Add(*production);
        mining.Add(*production);
        real.Add(*production);
        limit.Add(*Resources::FromTUM(power(TitaniumCapacity), power(UraniumCapacity), power(MoneyCapacity)));
    }

    const double storedPart = features->LocalStorage->LocalStorageFactor;
    for (const auto& building : buildings) {
        const auto level = LevelOf(*building);
        if (!level || !level->Resources) continue;
        const auto production = Resources::Accelerate(*level->Resources, *factors);
        if (!production->IsNegative()) {
            if (occupiedType == ResourceTypeId::Titanite) production->Titanite *= coeff;
            if (occupiedType == ResourceTypeId::Uranium) production->Uranium *= coeff;
            production->Uranium *= koeff;
            production->Titanite *= koeff;
        }
        const auto parts = GetMiningParts(*production, futureCity);
        shown.Add(*production);
        if (excludeLocalStorage && level->LocalStorageLimit) {
            const auto stored = New<LocalStorageBuilding>();
            stored->Building = building;
            stored->MiningPerHour = Resources::Scale(*parts, storedPart);
            stored->Limit = level->LocalStorageLimit;
            result->LocalStorageBuildings.Add(stored);
            parts->Scale(1 - storedPart);
            production->ThresholdMax(*parts);
        }
        mining.Add(*parts);
        real.Add(*production);
    }

    if (koeff < 1) {
        LimitDegraded(mining.Uranium, real.Uranium, koeff);
        LimitDegraded(mining.Titanite, real.Titanite, koeff);
    }

    for (auto* amount : {&limit.Uranium, &limit.Titanite, &limit.Money, &limit.Biochips}) {
        if (*amount == 0) *amount = 1000;
        *amount += StaticData::Current()->AdditionalStorage;
    }
    limit.GoldMoney = limit.BlackCrystals = limit.ConstructionItems = limit.Topazes = Unlimited;
    return result;
}

/// Returns the upkeep of all troops of the player per hour. Troops cost upkeep at home, on the map, and while they
/// support other players.
Ref<Resources> NEventBase::CalculateTroopsResources(const UserReadGuard& user) {
    const auto allTroops = New<Troops>();
    // Ignore troop types that aren't in the configuration, because an exception would stop all production.
    const auto addTroops = [&](const Ref<Troops>& troops) {
        if (!troops || !troops->CountByType) return;
        for (const auto& [typeId, count] : troops->CountByType)
            if (StaticData::GetObjectType(typeId)) allTroops->AddTroops(typeId, count);
    };
    const auto& data = *user.RawGameData();
    if (data.TroopsData) addTroops(data.TroopsData->Troops);
    if (data.WorldData && data.WorldData->Units)
        for (const auto& unit : data.WorldData->Units) {
            const auto& payload = unit->TroopsPayload;
            if (!payload || unit->StatePendingDepartureBack || !payload->Troops || payload->Troops->IsNegative() ||
                payload->Order == TroopsOrderId::MissileStrike)
                continue;
            if (unit->OwnerUserId == user.Id())
                addTroops(payload->Troops);
            else if (const auto support = payload->GetSupportTroops(user.Id()))
                addTroops(support->Troops);
        }
    return CalculateTroopsResources(user, *allTroops);
}

/// Returns the upkeep of these troops per hour, reduced by the player's bonuses. Each bonus reduces what remains after
/// the previous ones.
Ref<Resources> NEventBase::CalculateTroopsResources(const UserReadGuard& user, const Troops& troops) {
    const auto& data = user.ConstructionData();
    const auto consumption =
        user.Troops().CalculateTroopsConsumption(troops, data ? data->TroopsConsumptionBonuses : nullptr);
    if (!consumption->IsNegative() && consumption->Money >= 0) return New<Resources>();

    const auto reduceByPercent = [&](double percent) { consumption->Scale(1 - percent / 100); };
    reduceByPercent(user.Experience().GetResourcesConsumptionBonus() + (data ? data->ConsumptionBonusPercent : 0));
    if (data && Features()->ConsumptionBoostsEnabled)
        if (const auto boosts = data->GetActiveConsumptionBonusBoosts(BoostSource::All))
            for (const auto& boost : boosts) reduceByPercent(boost->BoostPercentage);
    reduceByPercent(user.Alliance().City().Technology().GetResourcesConsumptionBonusPercent());
    reduceByPercent(user.Wisdom().GetBonus(WisdomSkillBonusType::TroopsConsumptionBonus));
    if (data && data->ConsumptionBonusPercents)
        for (const auto& [_, percent] : data->ConsumptionBonusPercents) reduceByPercent(percent);
    return consumption;
}

}
