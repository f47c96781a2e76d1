#include <algorithm>

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

/// The server sends this position for an alliance that isn't in the ranking.
static constexpr int32_t NoRatingPosition = -2;

void BuyingWrapper::UpdateCityBuyables() {
    if (!Features()->AllianceCitiesEnabled) return;
    UpdateCityBuyable();
    UpdateCityTechnologiesBuyable();
}

/// Returns the price and the requirements of the city's next level. Returns null if there is no city or no next level.
static Ref<const AllianceCityLevelInfo> GetNextLevelInfo(const AllianceCityWrapperReadonly& city) {
    const auto data = StaticData::Current()->AllianceCityData;
    return data && city.HasAllianceCity() && city.Level() < data->CityLevelInfos.Count()
               ? data->CityLevelInfos[city.Level()]
               : nullptr;
}

static int32_t MissingEmitters(const AllianceCityLevelInfo& next, const List<Ref<Location>>& towers) {
    const int32_t count = towers.Count([&](const auto& location) {
        const auto tower = location->GameData ? location->GameData->TowerData : nullptr;
        return tower && tower->Level >= next.RequiredEmittersMinLevel.value_or(tower->Level);
    });
    return std::max(next.RequiredEmittersCount.value_or(0) - count, 0);
}

/// Returns how many cities of enemy alliances still have to be downgraded before the next level, by level of those
/// cities. Each downgraded city counts for the highest required level that it reaches.
static Dictionary<int32_t, int32_t> MissingDowngrades(const AllianceCityLevelInfo& nextLevelInfo,
                                                      const AllianceCityWrapperReadonly& city) {
    if (city.Level() != city.HighestLevel() || nextLevelInfo.RequiredDowngrades.IsNullOrEmpty()) return nullptr;
    auto missing = Dictionary<int32_t, int32_t>::New();
    for (const auto& required : nextLevelInfo.RequiredDowngrades.OrderBy([](const auto& each) { return each.Key; }))
        missing.Add(required.Key, required.Value);
    for (const auto& downgrade : city.EnemyDowngrades()) {
        const auto reachedLevels = missing.Where([&](const auto& each) { return each.Key <= downgrade.Key; });
        if (reachedLevels.IsNullOrEmpty()) continue;
        const int32_t countedLevel = reachedLevels.Last().Key;
        missing[countedLevel] -= downgrade.Value;
        if (missing[countedLevel] < 1) missing.Remove(countedLevel);
    }
    return missing.IsNullOrEmpty() ? nullptr : missing;
}

/// Returns the first reason why the alliance can't upgrade its city now, or `CanBeBought` if it can.
static BuyableStatus GetCityBuyStatus(const AllianceWrapperReadOnly& alliance, const AllianceObjBuyable& buyable,
                                      const Ref<const AllianceCityLevelInfo>& nextLevelInfo) {
    const auto& city = alliance.City();
    // Players who can't manage the city don't see what is missing.
    if (alliance.UserIsTrial() || !city.HasCityPermissions()) return BuyableStatus::CanBeBought;
    if (!StaticData::Current()->AllianceCityData) return BuyableStatus::CannotBeBought;
    if (!nextLevelInfo) return BuyableStatus::MaximumLevelReached;
    const int32_t ratingPosition = nextLevelInfo->RequiredAllianceRank ? alliance.RatingPosition() : 0;
    if (nextLevelInfo->RequiredAllianceRank &&
        (ratingPosition == NoRatingPosition || *nextLevelInfo->RequiredAllianceRank < ratingPosition + 1))
        return BuyableStatus::AllianceRankIsTooLow;
    if (buyable.MissingDowngrades || buyable.MissingEmittersCount > 0) return BuyableStatus::RequiredObjectsMissing;
    if (city.IsAllianceCityUpgrading()) return BuyableStatus::ObjectsOfSameGroupInProgress;
    return buyable.MissingResources ? BuyableStatus::NotEnoughResources : BuyableStatus::CanBeBought;
}

static void SetStatus(AllianceObjBuyable& buyable, BuyableStatus status) {
    if (buyable.Status == status) return;
    buyable.Status = status;
    buyable.OnChanged.Enqueue();
}

/// Computes what is missing for the next level of the alliance's city. The screen of the city shows this.
void BuyingWrapper::UpdateCityBuyable() const {
    const auto& alliance = Owner().Alliance();
    const auto& city = alliance.City();
    auto& buyable = *city.Buyable;
    const auto nextLevelInfo = GetNextLevelInfo(city);
    const double missingCash = nextLevelInfo ? nextLevelInfo->UpgradePriceCash - city.Resources()->Cash : 0;
    buyable.MissingEmittersCount =
        nextLevelInfo
            ? MissingEmitters(*nextLevelInfo, Owner().Locations().GetByIds(alliance.Towers().OccupiedTowerIds()))
            : 0;
    buyable.MissingDowngrades = nextLevelInfo ? MissingDowngrades(*nextLevelInfo, city) : nullptr;
    buyable.MissingResources = missingCash > 0 ? AllianceResources::FromCash(missingCash) : nullptr;
    SetStatus(buyable, GetCityBuyStatus(alliance, buyable, nextLevelInfo));
}

Ref<AllianceCityTechnology> BuyingWrapper::GetBuyingCityTechnology(const Ref<const AllianceCityTechnologyType>& type) {
    if (!type) return nullptr;
    auto& technology = _buyingAllianceCityTechs.GetOrAdd(type->Id);
    if (!technology) technology = SceneObjectFactory::MakeAllianceTechnology(type->Id);
    return technology;
}

/// Computes what is missing for the next level of each technology of the alliance's city.
void BuyingWrapper::UpdateCityTechnologiesBuyable() {
    const auto data = StaticData::Current()->AllianceCityData;
    if (data && data->TechnologyTypes)
        for (const auto& type : data->TechnologyTypes) GetBuyingCityTechnology(type);

    const auto& alliance = Owner().Alliance();
    const auto& city = alliance.City();
    const auto& technologies = city.Technology();
    // The city can research only one technology at a time.
    const bool isBusy = technologies.Technologies().Any(&AllianceCityTechnology::InProgress);
    const double points = city.Resources()->TechPoints;

    const auto update = [&](const AllianceCityTechnology& technology) {
        auto& buyable = technology.Buyable();
        const auto type = technology.Type();
        const auto nextLevelInfo = type ? type->GetLevelInfo(technology.Level()) : nullptr;
        buyable.MissingTechnologies = nullptr;
        if (const auto required = technology.RequiredObjects()) {
            const auto missingTechnologies = required.Where(
                [&](const auto& each) { return !technologies.HasActiveTechnology(each->TypeId, each->Level); });
            if (!missingTechnologies.IsNullOrEmpty()) buyable.MissingTechnologies = missingTechnologies;
        }
        const double missingPoints = nextLevelInfo ? nextLevelInfo->AllianceTechPointsPrice - points : 0;
        buyable.MissingResources = missingPoints > 0 ? AllianceResources::FromTechPoints(missingPoints) : nullptr;

        SetStatus(buyable, [&] {
            if (alliance.UserIsTrial() || !city.HasCityPermissions() || !data) return BuyableStatus::CannotBeBought;
            if (!nextLevelInfo) return BuyableStatus::MaximumLevelReached;
            if (technology.Level() == 0 && technologies.HasActiveTechnology(technology.TypeId, 1))
                return BuyableStatus::ObjectsLimitReached;
            if (buyable.MissingTechnologies) return BuyableStatus::RequiredObjectsMissing;
            if (isBusy) return BuyableStatus::ObjectsOfSameGroupInProgress;
            return buyable.MissingResources ? BuyableStatus::NotEnoughResources : BuyableStatus::CanBeBought;
        }());
    };
    for (const auto& technology : _buyingAllianceCityTechs) update(*technology.Value);
    for (const auto& technology : technologies.Technologies()) update(*technology);
}

}
