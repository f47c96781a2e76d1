// Computes the production and consumption of resources.

#include "model/player/SectorResources.h"

#include <algorithm>
#include <limits>

#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UserTroopsData.h"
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
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

namespace {

constexpr double Unlimited = std::numeric_limits<double>::max();
/// The part of the production that remains when the player has stayed away for 5 days or more.
constexpr double LowestActivityFactor = 0.25;

/// Converts bonuses from percent to fractions and adds them to `sum`.
void AddMiningBoost(Resources& sum, const Resources& percent) { sum.Add(*Resources::Scale(percent, 0.01)); }

/// Returns by how much boosts, technologies, effects and the alliance increase the production of each resource. 0.5
/// means 50 percent more.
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

/// Mines produce less while the player stays away. Returns the part of the production that remains: 1 for the first
/// days, and 0.25 from the fifth day on.
double GetMiningDegradationFactor(const UserReadGuard& user, DateTime time) {
    if (!user.RawGameData()->CommonData) return 1;
    const int64_t daysAway = (time.Date() - user.Stats().LastSignInTime().Date()).Ticks() / TimeSpan::TicksPerDay;
    if (daysAway < 3) return 1;
    if (daysAway == 3) return 0.75;
    return daysAway == 4 ? 0.5 : LowestActivityFactor;
}

/// Another player who occupies the base can collect one resource there. The owner then produces less of this resource.
/// Returns the factor for the owner's production, and the resource. The factor is 1 if nobody collects resources.
std::pair<double, ResourceTypeId> GetMiningFactor(const UserReadGuard& user, const FeatureSettings& features) {
    const auto& data = user.RawGameData()->OccupationData;
    const auto occupation = features.Occupation->Enabled && data ? data->OwnOccupationInfo : nullptr;
    if (!occupation || occupation->State != OccupationState::Collecting) return {1, ResourceTypeId::Titanite};
    return {features.Occupation->OccupiedUserMiningFactor, occupation->ResourceTypeId};
}

/// Returns how much titanite, uranium and money is produced. A negative amount in `all` means that the resource is used
/// up, so its production is 0. If `withFuturePlasma` is true, the result also contains the future plasma.
Ref<Resources> GetMinedResources(const Resources& all, bool withFuturePlasma) {
    auto mined = Resources::FromTUM(std::max(all.Titanite, 0.0), std::max(all.Uranium, 0.0), std::max(all.Money, 0.0));
    if (withFuturePlasma) mined->FuturePlasma = all.FuturePlasma;
    return mined;
}

Ref<const BuildingLevelInfo> LevelOf(const SceneObject& object) {
    const auto type = object.Type();
    return type && type->BuildingInfo ? type->BuildingInfo->GetLevelInfo(object.ConstructionInfo->Level) : nullptr;
}

/// The conditions that change the production of the whole base.
struct ProductionConditions {
    const FeatureSettings& Features;
    Ref<const Resources> Factors;  // The production of each resource is multiplied by its factor.
    double ActivityFactor;         // below 1 if the player has stayed away for 3 days
    double OccupationFactor;       // below 1 if another player occupies the base
    ResourceTypeId OccupiedResource;

    bool HasFuturePlasma() const { return Features.FutureCity->Enabled; }
};

/// The resources that a base can produce.
constexpr double Resources::*ProducedResources[] = {&Resources::Titanite,     &Resources::Uranium,
                                                    &Resources::Money,        &Resources::FuturePlasma,
                                                    &Resources::Topazes,      &Resources::ConstructionItems};

/// Returns the factors by which the production of each resource is multiplied. A factor is the product of two parts: 1
/// plus the bonuses of buildings, and 1 plus all other bonuses, such as boosts and technologies. For example, bonuses
/// of 50 and 20 percent give 1.5 * 1.2 = 1.8.
Ref<Resources> GetProductionFactors(const UserReadGuard& user, const FeatureSettings& features,
                                    const List<Ref<SceneObject>>& buildings) {
    const auto factors = New<Resources>();
    for (const auto resource : ProducedResources) (*factors).*resource = 1;
    for (const auto& building : buildings) {
        if (building->BuildingInfo && building->BuildingInfo->Broken) continue;
        const auto level = LevelOf(*building);
        if (level && level->MiningAcceleration) factors->Add(*level->MiningAcceleration);
    }
    const auto bonus = GetAdditionalAcceleration(user, features);
    const auto bonusFactors = New<Resources>();
    for (const auto resource : ProducedResources) (*bonusFactors).*resource = 1 + (*bonus).*resource;
    return factors->Accelerate(*bonusFactors);
}

/// Adds a production per hour that doesn't come from a building in the base, but from technologies or outposts. The
/// player receives all of it directly, because no building stores a part of it.
void AddProduction(SectorResources& sums, const Resources& production, bool withFuturePlasma) {
    sums.RealPerHourWithoutStorage->Add(production);
    sums.RealPerHour->Add(production);
    sums.MiningPerHour->Add(*GetMinedResources(production, withFuturePlasma));
}

/// Adds the production and the storage space that the player gets from the skills of the active generals.
void AddGenerals(SectorResources& sums, const GeneralsWrapper& generals, const Resources& factors) {
    for (const int64_t id : generals.ActiveGenerals()) {
        using enum GeneralSkillTypeId;
        const auto general = generals.Get(id);
        if (!general) continue;
        const auto power = [&](GeneralSkillTypeId skill) { return generals.GetGeneralPower(*general, skill); };
        const auto production =
            Resources::FromTUM(power(TitaniumProduction), power(UraniumProduction), power(MoneyProduction))
                ->Accelerate(factors);
        // Only buildings can store a part of their production. The player gets the whole production of a general, so
        // add it to all three sums.
        sums.RealPerHourWithoutStorage->Add(*production);
        sums.MiningPerHour->Add(*production);
        sums.RealPerHour->Add(*production);
        sums.Limit->Add(*Resources::FromTUM(power(TitaniumCapacity), power(UraniumCapacity), power(MoneyCapacity)));
    }
}

/// Adds the production of a building to `sums`. Some buildings store a part of their production until the player
/// collects it. This part is added to `sums.LocalStorageBuildings`, and only the rest goes to the player's account. If
/// that list is null, the whole production goes to the account.
void AddBuilding(SectorResources& sums, const Ref<SceneObject>& building, const ProductionConditions& conditions) {
    const auto level = LevelOf(*building);
    if (!level || !level->Resources) return;
    const auto production = Resources::Accelerate(*level->Resources, *conditions.Factors);
    // The base produces less uranium and titanite while another player occupies it, or if its owner has been away for a
    // long time. This doesn't apply to buildings that use up resources, because they would then use up less.
    if (!production->IsNegative()) {
        if (conditions.OccupiedResource == ResourceTypeId::Titanite)
            production->Titanite *= conditions.OccupationFactor;
        if (conditions.OccupiedResource == ResourceTypeId::Uranium) production->Uranium *= conditions.OccupationFactor;
        production->Uranium *= conditions.ActivityFactor;
        production->Titanite *= conditions.ActivityFactor;
    }
    const auto mined = GetMinedResources(*production, conditions.HasFuturePlasma());
    sums.RealPerHourWithoutStorage->Add(*production);
    if (sums.LocalStorageBuildings && level->LocalStorageLimit) {
        const double storedFraction = conditions.Features.LocalStorage->LocalStorageFactor;
        const auto stored = New<LocalStorageBuilding>();
        stored->Building = building;
        stored->MiningPerHour = Resources::Scale(*mined, storedFraction);
        stored->Limit = level->LocalStorageLimit;
        sums.LocalStorageBuildings.Add(stored);
        mined->Scale(1 - storedFraction);
        // `mined` is now the part that isn't stored in the building. Reduce `production` to this part. Its negative
        // amounts stay unchanged, because ThresholdMax() takes the smaller one of two amounts.
        production->ThresholdMax(*mined);
    }
    sums.MiningPerHour->Add(*mined);
    sums.RealPerHour->Add(*production);
}

/// While the owner of a base is away, the production of a resource is multiplied by `activityFactor`. `mining` is the
/// result. This function raises `mining` to the configured minimum. After 5 days, it also reduces `mining` to the
/// configured maximum. `real` is `mining` minus what buildings use up, so both change by the same amount.
void LimitDegraded(double& mining, double& real, double activityFactor) {
    const auto configuration = StaticData::Current();
    const auto minMining = static_cast<double>(configuration->MinDegradationMiningValue);
    const auto maxMining = static_cast<double>(configuration->MaxDegradationMiningValue);
    const double fullMining = mining / activityFactor;
    // A small base produces less than the minimum even while its owner plays. Don't raise its production, because it
    // would then produce more than usual.
    if (mining < minMining && minMining <= fullMining) {
        real += minMining - mining;
        mining = minMining;
    }
    if (activityFactor == LowestActivityFactor && mining > maxMining) {
        real -= mining - maxMining;
        mining = maxMining;
    }
}

/// `limit` contains how much the player's storage buildings can hold. Without such buildings, the player can store 1000
/// units of a resource. Each player can also store the `AdditionalStorage` of the configuration. Gold and some other
/// resources have no limit.
void AddBasicStorage(Resources& limit) {
    constexpr double LimitWithoutBuildings = 1000;
    for (auto* amount : {&limit.Uranium, &limit.Titanite, &limit.Money, &limit.Biochips}) {
        if (*amount == 0) *amount = LimitWithoutBuildings;
        *amount += StaticData::Current()->AdditionalStorage;
    }
    limit.GoldMoney = limit.BlackCrystals = limit.ConstructionItems = limit.Topazes = Unlimited;
}

}

Ref<SectorResources> NEventBase::CalculateSectorResources(const UserReadGuard& user, DateTime time,
                                                          bool excludeLocalStorage) {
    const auto features = Features();
    const auto buildings = user.Sector().GetActiveBuildings();
    const double activityFactor = GetMiningDegradationFactor(user, time);
    const auto [occupationFactor, occupiedResource] = GetMiningFactor(user, *features);
    const ProductionConditions conditions{*features, GetProductionFactors(user, *features, buildings), activityFactor,
                                          occupationFactor, occupiedResource};

    const auto sums = New<SectorResources>();
    sums->Limit = New<Resources>();
    sums->MiningPerHour = New<Resources>();
    sums->RealPerHour = New<Resources>();
    sums->RealPerHourWithoutStorage = New<Resources>();
    if (excludeLocalStorage) sums->LocalStorageBuildings = List<Ref<LocalStorageBuilding>>::New();

    // Add the fixed production that technologies give.
    const auto& data = user.ConstructionData();
    if (data && data->BonusResources && data->BonusResources->GetAny() > 0) {
        const auto bonus = Resources::Accelerate(*data->BonusResources, *conditions.Factors);
        bonus->Uranium *= activityFactor;
        bonus->Titanite *= activityFactor;
        AddProduction(*sums, *bonus, conditions.HasFuturePlasma());
    }
    if (features->ExternalSlots->BuildingsEnabled())
        if (const auto mines = user.ExternalBuildings().GetMineResources())
            AddProduction(*sums, *mines->Accelerate(*conditions.Factors), conditions.HasFuturePlasma());
    for (const auto& building : buildings) {
        // A broken building stores nothing, but still produces.
        const bool isBroken = building->BuildingInfo && building->BuildingInfo->Broken;
        const auto level = LevelOf(*building);
        if (!isBroken && level && level->StorageLimit) sums->Limit->Add(*level->StorageLimit);
    }
    AddGenerals(*sums, user.Generals(), *conditions.Factors);
    for (const auto& building : buildings) AddBuilding(*sums, building, conditions);

    if (activityFactor < 1) {
        LimitDegraded(sums->MiningPerHour->Uranium, sums->RealPerHour->Uranium, activityFactor);
        LimitDegraded(sums->MiningPerHour->Titanite, sums->RealPerHour->Titanite, activityFactor);
    }
    AddBasicStorage(*sums->Limit);
    return sums;
}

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
            if (!payload || !payload->Troops || payload->Troops->IsNegative()) continue;  // negative counts are invalid
            // Missiles cost no upkeep. Neither do troops that are waiting to leave their target for home.
            if (unit->StatePendingDepartureBack || payload->Order == TroopsOrderId::MissileStrike) continue;
            // In a joint attack, the unit of another player can contain troops of this player. Count only these troops.
            if (unit->OwnerUserId == user.Id())
                addTroops(payload->Troops);
            else if (const auto support = payload->GetSupportTroops(user.Id()))
                addTroops(support->Troops);
        }
    return CalculateTroopsResources(user, *allTroops);
}

/// The player's bonuses reduce the upkeep one after the other. For example, two bonuses of 50 percent leave a quarter
/// of it. Only the bonuses of skills and buildings are added first, so 10 and 20 percent reduce the upkeep by 30
/// percent.
Ref<Resources> NEventBase::CalculateTroopsResources(const UserReadGuard& user, const Troops& troops) {
    const auto& data = user.ConstructionData();
    const auto consumption =
        user.Troops().CalculateTroopsConsumption(troops, data ? data->TroopsConsumptionBonuses : nullptr);
    // IsNegative() ignores money, so check it separately.
    const bool isFree = !consumption->IsNegative() && consumption->Money >= 0;
    if (isFree) return New<Resources>();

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
