#include "model/alliance/AllianceCityTechnologyWrapper.h"

#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/Location.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

List<Ref<AllianceCityTechnology>> AllianceCityTechnologyWrapperReadonly::Technologies() const {
    const auto data =
        Alliance() && _city && _city->IsAllianceCity() ? _city->GameData->AllianceCityData->TechnologyData : nullptr;
    return data && data->Technologies ? data->Technologies : List<Ref<AllianceCityTechnology>>::New();
}

bool AllianceCityTechnologyWrapperReadonly::HasActiveTechnology(int32_t typeId, int32_t level) const {
    const auto technology = Technologies().FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    return technology ? technology->Level() >= level : level <= 0;
}

double AllianceCityTechnologyWrapperReadonly::GetResourcesConsumptionBonusPercent() const {
    const auto& alliance = *Owner().Alliance;
    if (!_levelsHistory || !_city || !alliance.IsActive() || alliance.UserIsTrial()) return 0;
    const auto processed = GameData().AllianceData->LastHistoryProcessedDate;
    if (!processed) return 0;
    const auto levels = _levelsHistory.FirstOrDefault([&](const auto& each) { return each->Date >= *processed; });
    return levels ? levels->GetConsumptionBonus() : 0;
}

void AllianceCityTechnologyWrapper::SetCity(const Ref<Location>& city) {
    _city = city;
    const auto data =
        city && city->IsAllianceCity() ? city->GameData->AllianceCityData->TechnologyData : Ref<CityTechnologyData>();
    if (data && data->EffectiveTechnologyLevelsHistory) _levelsHistory = data->EffectiveTechnologyLevelsHistory;
    OnChanged.Enqueue();
}

Ref<ConstructionObjInfo> AllianceCityTechnologyWrapper::GetOrAdd(int32_t typeId) {
    if (!Alliance() || !_city || !_city->IsAllianceCity()) return nullptr;
    auto& data = _city->GameData->AllianceCityData->TechnologyData;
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
