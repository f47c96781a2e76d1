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
static Ref<const AllianceCityLevelInfo> GetNextLevelInfo(const AllianceCityWrapper& city) {
    const auto data = StaticData::Current()->AllianceCityData;
    if (!data || !city.HasAllianceCity()) return nullptr;
    // The list begins with level 1, so the current level is the index of the next level.
    const int32_t nextLevelIndex = city.Level();
    return nextLevelIndex < data->CityLevelInfos.Count() ? data->CityLevelInfos[nextLevelIndex] : nullptr;
}

/// Returns how many more towers the alliance must own before it can upgrade its city. Only towers that have the
/// required level are counted.
static int32_t CountMissingTowers(const AllianceCityLevelInfo& nextLevelInfo, const List<Ref<Location>>& ownTowers) {
    const auto& minLevel = nextLevelInfo.RequiredTowersMinLevel;
    const int32_t countedTowers = ownTowers.Count([&](const auto& location) {
        const auto tower = location->GameData ? location->GameData->TowerData : nullptr;
        return tower && (!minLevel || tower->Level >= *minLevel);
    });
    return std::max(nextLevelInfo.RequiredTowersCount.value_or(0) - countedTowers, 0);
}

/// Some upgrades of the alliance's city require that the alliance has defeated cities of enemies. A defeated city loses
/// a level, which is called a downgrade. Returns how many downgrades are still missing, or null if none are. For
/// example, {5: 2} means that two more cities must be downgraded to level 5 or a higher level.
static Dictionary<int32_t, int32_t> GetMissingDowngrades(const AllianceCityLevelInfo& nextLevelInfo,
                                                         const AllianceCityWrapper& city) {
    // A city that has lost levels can regain them without new downgrades.
    const bool isRegainingLevel = city.Level() != city.HighestLevel();
    if (isRegainingLevel || nextLevelInfo.RequiredDowngrades.IsNullOrEmpty()) return nullptr;
    auto missingByLevel = Dictionary<int32_t, int32_t>::New();
    for (const auto& required : nextLevelInfo.RequiredDowngrades.OrderBy([](const auto& each) { return each.Key; }))
        missingByLevel.Add(required.Key, required.Value);
    for (const auto& [enemyLevel, count] : city.EnemyDowngrades()) {
        const auto candidates = missingByLevel.Where([&](const auto& missing) { return missing.Key <= enemyLevel; });
        if (candidates.IsNullOrEmpty()) continue;
        // The alliance has downgraded `count` cities to `enemyLevel`. All of them count for a single requirement: the
        // one with the highest level that isn't above `enemyLevel`. Example: 3 downgrades to level 8 and 2 to level 5
        // are required. After 5 downgrades to level 10, the 2 to level 5 are still missing.
        const int32_t highestLevel = candidates.Last().Key;
        missingByLevel[highestLevel] -= count;
        if (missingByLevel[highestLevel] < 1) missingByLevel.Remove(highestLevel);
    }
    return missingByLevel.IsNullOrEmpty() ? nullptr : missingByLevel;
}

/// Returns the first reason why the alliance can't upgrade its city now, or `CanBeBought` if it can. Set the `Missing`
/// members of `buyable` before the call. `nextLevelInfo` is null if the city has its highest level.
static BuyableStatus GetCityBuyStatus(const AllianceWrapper& alliance, const AllianceObjBuyable& buyable,
                                      const Ref<const AllianceCityLevelInfo>& nextLevelInfo) {
    const auto& city = alliance.City();
    // Members on trial and members without the permission to manage the city can't upgrade it. They get `CanBeBought`,
    // so that the screen doesn't list what the upgrade still needs.
    if (alliance.UserIsTrial() || !city.HasCityPermissions()) return BuyableStatus::CanBeBought;
    if (!StaticData::Current()->AllianceCityData) return BuyableStatus::CannotBeBought;
    if (!nextLevelInfo) return BuyableStatus::MaximumLevelReached;
    if (const auto& requiredRank = nextLevelInfo->RequiredAllianceRank) {
        const int32_t ratingPosition = alliance.RatingPosition();  // 0 for the best alliance
        const int32_t rank = ratingPosition + 1;                   // 1 for the best alliance
        if (ratingPosition == NoRatingPosition || rank > *requiredRank)
            return BuyableStatus::AllianceRankIsTooLow;
    }
    if (buyable.MissingDowngrades || buyable.MissingTowersCount > 0) return BuyableStatus::RequiredObjectsMissing;
    if (city.IsAllianceCityUpgrading()) return BuyableStatus::ObjectsOfSameGroupInProgress;
    return buyable.MissingResources ? BuyableStatus::NotEnoughResources : BuyableStatus::CanBeBought;
}

/// Sets the status, and notifies the screens if it has changed.
static void SetStatus(AllianceObjBuyable& buyable, BuyableStatus status) {
    if (buyable.Status == status) return;
    buyable.Status = status;
    buyable.OnChanged.Enqueue();
}

/// Computes whether the alliance can upgrade its city, and which towers, downgrades of enemy cities and money are
/// missing. The screen of the city shows the result.
void BuyingWrapper::UpdateCityBuyable() const {
    const auto& alliance = Owner().Alliance();
    const auto& city = alliance.City();
    auto& buyable = *city.Buyable;
    buyable.MissingTowersCount = 0;
    buyable.MissingDowngrades = nullptr;
    buyable.MissingResources = nullptr;
    const auto nextLevelInfo = GetNextLevelInfo(city);
    if (nextLevelInfo) {
        const auto ownTowers = Owner().Locations().GetByIds(alliance.Towers().OccupiedTowerIds());
        buyable.MissingTowersCount = CountMissingTowers(*nextLevelInfo, ownTowers);
        buyable.MissingDowngrades = GetMissingDowngrades(*nextLevelInfo, city);
        const double missingCash = nextLevelInfo->UpgradePriceCash - city.Resources()->Cash;
        if (missingCash > 0) buyable.MissingResources = AllianceResources::FromCash(missingCash);
    }
    SetStatus(buyable, GetCityBuyStatus(alliance, buyable, nextLevelInfo));
}

Ref<AllianceCityTechnology> BuyingWrapper::GetBuyingCityTechnology(
    const Ref<const AllianceCityTechnologyType>& type) const {
    if (!type) return nullptr;
    auto& technology = _buyingAllianceCityTechs.GetOrAdd(type->Id);
    if (!technology) technology = SceneObjectFactory::MakeAllianceTechnology(type->Id);
    return technology;
}

/// Returns the first reason why the alliance can't research the next level of this technology now, or `CanBeBought` if
/// it can. The `Buyable` of the technology must already contain what is missing.
static BuyableStatus GetCityTechnologyBuyStatus(const AllianceWrapper& alliance,
                                                const AllianceCityTechnology& technology, bool hasNextLevel,
                                                bool isResearching) {
    const auto& city = alliance.City();
    // Members on trial and members without the permission to manage the city can't research technologies.
    if (alliance.UserIsTrial() || !city.HasCityPermissions() || !StaticData::Current()->AllianceCityData)
        return BuyableStatus::CannotBeBought;
    if (!hasNextLevel) return BuyableStatus::MaximumLevelReached;
    // A new technology has level 0. The city can't buy it if the city already owns this technology.
    if (technology.Level() == 0 && city.Technology().HasActiveTechnology(technology.TypeId, /*level=*/1))
        return BuyableStatus::ObjectsLimitReached;
    const auto& buyable = technology.Buyable();
    if (buyable.MissingTechnologies) return BuyableStatus::RequiredObjectsMissing;
    // The city can research only one technology at a time.
    if (isResearching) return BuyableStatus::ObjectsOfSameGroupInProgress;
    return buyable.MissingResources ? BuyableStatus::NotEnoughResources : BuyableStatus::CanBeBought;
}

/// For each technology of the alliance's city, computes whether its next level can be researched, and which other
/// technologies and how many technology points are missing. This includes technologies that the city doesn't own yet.
void BuyingWrapper::UpdateCityTechnologiesBuyable() {
    // Create the technologies that the city doesn't own yet, so that they are updated below too.
    const auto data = StaticData::Current()->AllianceCityData;
    if (data && data->TechnologyTypes)
        for (const auto& type : data->TechnologyTypes) GetBuyingCityTechnology(type);

    const auto& alliance = Owner().Alliance();
    const auto& city = alliance.City();
    const auto& technologies = city.Technology();
    const bool isResearching = technologies.Technologies().Any(&AllianceCityTechnology::InProgress);
    const double points = city.Resources()->TechPoints;

    const auto update = [&](const AllianceCityTechnology& technology) {
        auto& buyable = technology.Buyable();
        const auto type = technology.Type();
        // GetLevelInfo() expects an index that begins with 0. So the current level is the index of the next level.
        const auto nextLevelInfo = type ? type->GetLevelInfo(technology.Level()) : nullptr;
        buyable.MissingTechnologies = nullptr;
        if (const auto required = technology.RequiredObjects()) {
            const auto missingTechnologies = required.Where(
                [&](const auto& each) { return !technologies.HasActiveTechnology(each->TypeId, each->Level); });
            if (!missingTechnologies.IsNullOrEmpty()) buyable.MissingTechnologies = missingTechnologies;
        }
        const double missingPoints = nextLevelInfo ? nextLevelInfo->AllianceTechPointsPrice - points : 0;
        buyable.MissingResources = missingPoints > 0 ? AllianceResources::FromTechPoints(missingPoints) : nullptr;
        SetStatus(buyable, GetCityTechnologyBuyStatus(alliance, technology, nextLevelInfo != nullptr, isResearching));
    };
    for (const auto& technology : _buyingAllianceCityTechs) update(*technology.Value);  // not owned yet
    for (const auto& technology : technologies.Technologies()) update(*technology);     // owned by the city
}

}
