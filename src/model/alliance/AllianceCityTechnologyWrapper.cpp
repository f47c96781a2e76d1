#include "model/alliance/AllianceCityTechnologyWrapper.h"

#include <algorithm>

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/Location.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

Ref<LocationCityData> AllianceCityTechnologyWrapper::CityData() const {
    const auto allianceData = Alliance() ? Alliance()->GameData->AllianceCityData : nullptr;
    const bool hasCity = allianceData && allianceData->AllianceCityId && _city && _city->IsAllianceCity();
    return hasCity ? _city->GameData->AllianceCityData : nullptr;
}

List<Ref<AllianceCityTechnology>> AllianceCityTechnologyWrapper::Technologies() const {
    const auto city = CityData();
    const auto data = city ? city->TechnologyData : nullptr;
    return data && data->Technologies ? data->Technologies : List<Ref<AllianceCityTechnology>>::New();
}

List<Ref<AllianceCityTechnology>> AllianceCityTechnologyWrapper::ResearchingTechnologies() const {
    return Technologies().Where(&AllianceCityTechnology::InProgress);
}

Ref<AllianceCityTechnology> AllianceCityTechnologyWrapper::operator[](int32_t typeId) const {
    if (!CityData()) return nullptr;
    if (auto technology = Technologies().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; }))
        return technology;
    return Owner().Buying().GetBuyingCityTechnology(StaticData::Current()->AllianceCityData->GetTechnologyType(typeId));
}

bool AllianceCityTechnologyWrapper::HasActiveTechnology(int32_t typeId, int32_t level) const {
    const auto technology = Technologies().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    return technology ? technology->Level() >= level : level <= 0;
}

/// Returns the configuration of each technology's current level, which contains the bonuses. After enemies have
/// downgraded the city, its level can be lower than the level of a technology. Such a technology gives only the bonuses
/// of the city's level.
List<Ref<const AllianceCityTechnologyLevelInfo>> AllianceCityTechnologyWrapper::GetLevelInfos() const {
    auto levels = List<Ref<const AllianceCityTechnologyLevelInfo>>::New();
    const auto city = CityData();
    if (!city) return levels;
    for (const auto& technology : Technologies()) {
        const auto type = technology->Type();
        if (!type) continue;
        const int32_t effectiveLevel = std::min(technology->Level(), city->Level);
        // The index of level 1 is 0. A technology with level 0 isn't researched yet, so GetLevelInfo() returns null for
        // it.
        if (auto levelInfo = type->GetLevelInfo(effectiveLevel - 1)) levels.Add(std::move(levelInfo));
    }
    return levels;
}

/// Returns the total bonus that the technologies of the city give to these troops, in percent. `bonus` selects the kind
/// of bonus, for example for attack or defence. New members get no bonus during their trial period.
double AllianceCityTechnologyWrapper::GetTroopsBonus(const SceneObjectType& troopsType,
                                                     double AllianceCityTechnologyLevelInfo::*bonus) const {
    if (!troopsType.IsTroop() || !CityData() || Owner().Alliance().UserIsTrial()) return 0;
    const auto groupId = static_cast<int32_t>(troopsType.TroopsInfo->GroupId);
    return GetLevelInfos().Sum([&](const auto& level) {
        const auto& groups = level->AffectedTroopsGroupIds;
        return groups && groups.Contains(groupId) ? (*level).*bonus : 0;
    });
}

double AllianceCityTechnologyWrapper::GetAttackBonuses(const SceneObjectType& troopsType) const {
    return GetTroopsBonus(troopsType, &AllianceCityTechnologyLevelInfo::TroopsAttackBonusPercent);
}

double AllianceCityTechnologyWrapper::GetDefenceBonus(const SceneObjectType& troopsType) const {
    return GetTroopsBonus(troopsType, &AllianceCityTechnologyLevelInfo::TroopsDefenceBonusPercent);
}

double AllianceCityTechnologyWrapper::GetSpeedBonusPercent() const {
    if (!CityData() || Owner().Alliance().UserIsTrial()) return 0;
    return GetLevelInfos().Sum([](const auto& level) { return std::max(level->TroopsMovementSpeedBonusPercent, 0.0); });
}

double AllianceCityTechnologyWrapper::GetTechnologyInfluencePercents() const {
    return GetLevelInfos().Sum(&AllianceCityTechnologyLevelInfo::InfluenceBonus);
}

double AllianceCityTechnologyWrapper::GetResourcesConsumptionBonusPercent() const {
    const auto& alliance = Owner().Alliance();
    if (!CityData() || !alliance.IsActive() || alliance.UserIsTrial()) return 0;
    // Each entry of the history contains the levels after a change. `LastHistoryProcessedDate` is the date of the last
    // entry that the computation of the resources has reached. Before the first entry, there is no bonus.
    const auto lastChange = GameData().AllianceData->LastHistoryProcessedDate;
    if (!lastChange) return 0;
    // Find the entry with this date. If the history doesn't contain it, use the next entry.
    const auto levelsAtThatTime =
        _levelsHistory.FirstOrDefault([&](const auto& levels) { return levels->Date >= *lastChange; });
    return levelsAtThatTime ? levelsAtThatTime->GetConsumptionBonus() : 0;
}

void AllianceCityTechnologyWrapper::SetCity(const Ref<Location>& city) {
    const bool hasCityChanged = _city && (!city || city->Id != _city->Id);
    _city = city;
    const auto data =
        city && city->IsAllianceCity() ? city->GameData->AllianceCityData->TechnologyData : Ref<CityTechnologyData>();
    const auto history = data ? data->EffectiveTechnologyLevelsHistory : nullptr;
    // The loaded city may come without a history of its technology levels. Then keep the history that the server has
    // sent at sign-in. But if the alliance now has another city or none, this history is wrong, so remove it.
    if (history || hasCityChanged) _levelsHistory = OrEmpty(history);
    OnChanged.Enqueue();
}

/// Returns the level of this technology and the times of its current research. Adds the technology to the city if it
/// was never researched. Returns null if there is no city.
Ref<ConstructionObjInfo> AllianceCityTechnologyWrapper::GetOrAdd(int32_t typeId) {
    const auto city = CityData();
    if (!city) return nullptr;
    auto& data = city->TechnologyData;
    if (!data) data = New<CityTechnologyData>();
    if (!data->Technologies) data->Technologies = List<Ref<AllianceCityTechnology>>::New();
    auto technology = data->Technologies.FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    if (!technology) {
        technology = SceneObjectFactory::MakeAllianceTechnology(typeId);
        data->Technologies.Add(technology);
    }
    if (!technology->ConstructionObjInfo) technology->ConstructionObjInfo = New<ConstructionObjInfo>();
    return technology->ConstructionObjInfo;
}

void AllianceCityTechnologyWrapper::UpgradeStarted(int32_t typeId, DateTime start, DateTime finish) {
    const auto construction = GetOrAdd(typeId);
    if (!construction) return;
    construction->ConstructionStartTime = start;
    construction->ConstructionFinishTime = finish;
    OnChanged.Enqueue();
}

void AllianceCityTechnologyWrapper::UpgradeFinished(int32_t typeId, int32_t level) {
    const auto construction = GetOrAdd(typeId);
    if (!construction) return;
    construction->Level = level;
    construction->ConstructionStartTime = construction->ConstructionFinishTime = std::nullopt;
    OnChanged.Enqueue();
}

void AllianceCityTechnologyWrapper::AddNewLevels(const Ref<EffectiveTechnologyLevelHistoryItem>& levels) {
    if (!levels || !_city) return;
    _levelsHistory.Add(levels);
}

}
