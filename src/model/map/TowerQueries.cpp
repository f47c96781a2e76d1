#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

static const LocationTowerData& DataOf(const Location& tower) {
    if (!tower.GameData || !tower.GameData->TowerData) throw ArgumentNullException("tower");
    return *tower.GameData->TowerData;
}

namespace {

/// Start and end of an upgrade. The constructors throw if no upgrade is in progress.
struct Upgrade {
    DateTime Start, Finish;

    Upgrade(const std::optional<DateTime>& start, const std::optional<DateTime>& finish, const char* missing) {
        if (!start || !finish) throw InvalidOperationException(missing);
        Start = *start;
        Finish = *finish;
    }
    explicit Upgrade(const LocationTowerData& tower)
        : Upgrade(tower.UpgradeStartTime, tower.UpgradeFinishTime, "Tower is not in progress") {}
    explicit Upgrade(const TowerFortification& fortification)
        : Upgrade(fortification.StartUpgradeTime, fortification.FinishUpgradeTime, "Fortification is not in progress") {
    }

    double ProgressAt(DateTime now) const { return (now - Start).TotalSeconds() / (Finish - Start).TotalSeconds(); }
};

}

/// Returns the time up to which the client has advanced the player's state.
DateTime LocationWrapperReadOnly::Now() const { return GameData().NormalizationTime; }

Ref<LocationTowerData> LocationWrapperReadOnly::FindTower(int64_t id) const {
    const auto location = (*this)[id];
    return location && location->GameData ? location->GameData->TowerData : nullptr;
}

double LocationWrapperReadOnly::GetTowerDefenceBonus(const Ref<Location>& tower, const SceneObjectType& troopType) {
    const auto data = tower && tower->GameData ? tower->GameData->TowerData : nullptr;
    if (!data) return 0;
    constexpr int32_t PercentByLevel = 5;
    if (!Features()->Towers->FortificationEnabled) return data->Level * PercentByLevel;
    const auto all = data->FortificationData ? data->FortificationData->Fortifications : nullptr;
    if (!all) return 0;
    const auto groupId = static_cast<int32_t>(troopType.TroopsInfo->GroupId);
    return all.Sum([&](const auto& fortification) {
        const auto info = StaticData::Current()->TowerData->GetFortificationLevelInfo(
            static_cast<int32_t>(fortification->TypeId), fortification->Level);
        return info && info->DefenceTroopsBonusByGroupId
                   ? info->DefenceTroopsBonusByGroupId.GetValueOrDefault(groupId)
                   : 0;
    });
}

bool LocationWrapperReadOnly::IsTowerInProgress(const Location& tower) const {
    const auto& data = DataOf(tower);
    return data.UpgradeStartTime && data.UpgradeFinishTime && *data.UpgradeFinishTime > Now();
}

double LocationWrapperReadOnly::GetTowerUpgradeProgress(const Location& tower) const {
    return std::max(Upgrade(DataOf(tower)).ProgressAt(Now()), 0.0);
}

TimeSpan LocationWrapperReadOnly::GetTowerUpgradeLeftTime(const Location& tower) const {
    return std::max(Upgrade(DataOf(tower)).Finish - Now(), TimeSpan());
}

Ref<TowerFortification> LocationWrapperReadOnly::GetFortification(const Location& tower,
                                                                  TowerFortificationTypeId typeId) {
    return DataOf(tower).GetFortification(typeId);
}

bool LocationWrapperReadOnly::IsForticationInProgress(const TowerFortification& fortification) const {
    return fortification.StartUpgradeTime && fortification.FinishUpgradeTime &&
           *fortification.FinishUpgradeTime > Now();
}

bool LocationWrapperReadOnly::IsForticationInProgress(const Location& tower, TowerFortificationTypeId typeId) const {
    const auto fortification = GetFortification(tower, typeId);
    return fortification && IsForticationInProgress(*fortification);
}

bool LocationWrapperReadOnly::IsAnyFortificationInProgress(const Location& tower) const {
    const auto& data = DataOf(tower).FortificationData;
    return data && data->Fortifications &&
           data->Fortifications.Any([&](const auto& fortification) { return IsForticationInProgress(*fortification); });
}

double LocationWrapperReadOnly::GetFortificationUpgradeProgress(const TowerFortification& fortification) const {
    const double progress = Upgrade(fortification).ProgressAt(Now());
    return progress > 0 && progress <= 1 ? progress : 0;
}

TimeSpan LocationWrapperReadOnly::GetFortificationUpgradeLeftTime(const TowerFortification& fortification) const {
    return Upgrade(fortification).Finish - Now();
}

int32_t LocationWrapperReadOnly::GetFortificationResourcesSendings(const Location& tower,
                                                                   TowerFortificationTypeId typeId) {
    const auto fortification = GetFortification(tower, typeId);
    if (!fortification) return 0;
    const int32_t all = Features()->Towers->FortificationUpdateSendingsCount;
    const auto next = fortification->GetNextLevelInfo();
    if (!next) return all;
    return fortification->Resources ? ToInt32(fortification->Resources->Money / next->Price->Money * all) : 0;
}

bool LocationWrapperReadOnly::IsImplementedRequiredConditions(const Location& tower, TowerFortificationTypeId typeId) {
    const auto& data = DataOf(tower);
    const auto fortification = data.GetFortification(typeId);
    const auto next = StaticData::Current()->TowerData->GetFortificationLevelInfo(
        static_cast<int32_t>(typeId), fortification ? fortification->Level + 1 : 1);
    if (!next || data.Level < next->RequiredTowerLevel) return false;
    if (next->RequiredLevelFortifications.IsNullOrEmpty()) return true;
    return next->RequiredLevelFortifications.All([&](const auto& required) {
        const auto other = data.GetFortification(static_cast<TowerFortificationTypeId>(required.Key));
        return other && other->Level >= required.Value;
    });
}

double LocationWrapperReadOnly::GetAntigenTransferPenaltyRate(double distance, int32_t sourceLevel, int32_t destLevel) {
    const auto& configuration = *StaticData::Current()->TowerData;
    const auto& rates = configuration.AntigenTransferPenaltyForDistanceSteps;
    const int32_t step = ToInt32(distance / configuration.AntigenTransferDistanceStep);
    if (step >= rates.Count()) return 1;
    return rates[step] + configuration.AntigenTransferPenaltyPerTowerLevel * std::max(destLevel - sourceLevel, 0);
}

double LocationWrapperReadOnly::GetAntigenTransferPenalty(double antigen, double distance, int32_t sourceLevel,
                                                          int32_t destLevel) {
    return antigen * std::min(GetAntigenTransferPenaltyRate(distance, sourceLevel, destLevel), 1.0);
}

}
