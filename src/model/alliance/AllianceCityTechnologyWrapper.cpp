#include "model/alliance/AllianceCityTechnologyWrapper.h"

#include <algorithm>

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/Location.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

Ref<LocationCityData> AllianceCityTechnologyWrapperReadonly::CityData() const {
    const auto allianceData = Alliance() ? Alliance()->GameData->AllianceCityData : nullptr;
    const bool hasCity = allianceData && allianceData->AllianceCityId && _city && _city->IsAllianceCity();
    return hasCity ? _city->GameData->AllianceCityData : nullptr;
}

List<Ref<AllianceCityTechnology>> AllianceCityTechnologyWrapperReadonly::Technologies() const {
    const auto city = CityData();
    const auto data = city ? city->TechnologyData : nullptr;
    return data && data->Technologies ? data->Technologies : List<Ref<AllianceCityTechnology>>::New();
}

List<Ref<AllianceCityTechnology>> AllianceCityTechnologyWrapperReadonly::ResearchingTechnologies() const {
    return Technologies().Where(&AllianceCityTechnology::InProgress);
}

Ref<AllianceCityTechnology> AllianceCityTechnologyWrapperReadonly::operator[](int32_t typeId) const {
    if (!CityData()) return nullptr;
    if (auto technology = Technologies().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; }))
        return technology;
    return Owner().Buying().GetBuyingCityTechnology(StaticData::Current()->AllianceCityData->GetTechnologyType(typeId));
}

bool AllianceCityTechnologyWrapperReadonly::HasActiveTechnology(int32_t typeId, int32_t level) const {
    const auto technology = Technologies().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    return technology ? technology->Level() >= level : level <= 0;
}

/// Returns the data of each technology's level. A downgraded city can have a lower level than its technologies. They
/// count only with the level of the city then.
List<Ref<const AllianceCityTechnologyLevelInfo>> AllianceCityTechnologyWrapperReadonly::GetLevelInfos() const {
    auto levels = List<Ref<const AllianceCityTechnologyLevelInfo>>::New();
    const auto city = CityData();
    if (!city) return levels;
    for (const auto& technology : Technologies()) {
        const auto type = technology->Type();
        auto level = type ? type->GetLevelInfo(std::min(technology->Level(), city->Level) - 1) : nullptr;
        if (level) levels.Add(std::move(level));
    }
    return levels;
}

/// Returns the sum of a bonus for these troops over all technologies of the city. `bonus` selects the kind of bonus,
/// for example attack or speed.
double AllianceCityTechnologyWrapperReadonly::GetTroopsBonus(const SceneObjectType& troopsType,
                                                             double AllianceCityTechnologyLevelInfo::*bonus) const {
    if (!troopsType.IsTroop() || !CityData() || Owner().Alliance().UserIsTrial()) return 0;
    const auto groupId = static_cast<int32_t>(troopsType.TroopsInfo->GroupId);
    return GetLevelInfos().Sum([&](const auto& level) {
        const auto& groups = level->AffectedTroopsGroupIds;
        return groups && groups.Contains(groupId) ? (*level).*bonus : 0;
    });
}

double AllianceCityTechnologyWrapperReadonly::GetAttackBonuses(const SceneObjectType& troopsType) const {
    return GetTroopsBonus(troopsType, &AllianceCityTechnologyLevelInfo::TroopsAttackBonusPercent);
}

double AllianceCityTechnologyWrapperReadonly::GetDefenceBonus(const SceneObjectType& troopsType) const {
    return GetTroopsBonus(troopsType, &AllianceCityTechnologyLevelInfo::TroopsDefenceBonusPercent);
}

double AllianceCityTechnologyWrapperReadonly::GetSpeedBonusPercent() const {
    if (!CityData() || Owner().Alliance().UserIsTrial()) return 0;
    return GetLevelInfos().Sum([](const auto& level) { return std::max(level->TroopsMovementSpeedBonusPercent, 0.0); });
}

double AllianceCityTechnologyWrapperReadonly::GetTechnInfluencePercents() const {
    return GetLevelInfos().Sum(&AllianceCityTechnologyLevelInfo::InfluenceBonus);
}

/// Returns by how many percent the upkeep of troops is reduced. Uses the technology levels at the time up to which the
/// player's state has been advanced, because the current levels can be newer.
double AllianceCityTechnologyWrapperReadonly::GetResourcesConsumptionBonusPercent() const {
    const auto& alliance = Owner().Alliance();
    if (!_levelsHistory || !CityData() || !alliance.IsActive() || alliance.UserIsTrial()) return 0;
    const auto processedDate = GameData().AllianceData->LastHistoryProcessedDate;
    if (!processedDate) return 0;
    const auto currentLevels =
        _levelsHistory.FirstOrDefault([&](const auto& each) { return each->Date >= *processedDate; });
    return currentLevels ? currentLevels->GetConsumptionBonus() : 0;
}

/// Replaces the city whose technologies are shown. Pass null if the alliance has no city any more.
void AllianceCityTechnologyWrapper::SetCity(const Ref<Location>& city) {
    const bool isReplaced = _city && (!city || city->Id != _city->Id);
    _city = city;
    const auto data =
        city && city->IsAllianceCity() ? city->GameData->AllianceCityData->TechnologyData : Ref<CityTechnologyData>();
    auto history = data ? data->EffectiveTechnologyLevelsHistory : nullptr;
    // Keep the history from the sign-in if the city has none. Drop it if it belongs to a previous city.
    if (history || isReplaced) _levelsHistory = std::move(history);
    OnChanged.Enqueue();
}

/// Returns the data about the research of this technology. Creates the technology if the city doesn't have it yet.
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
    if (!_levelsHistory) _levelsHistory = List<Ref<EffectiveTechnologyLevelHistoryItem>>::New();
    _levelsHistory.Add(levels);
}

}
