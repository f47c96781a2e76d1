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

static const LocationTowerData& GetTowerData(const Location& tower) {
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

/// Returns by how many percent a tower makes the troops in it stronger. The bonus comes from its fortifications, or
/// from its level if the game has no fortifications.
double LocationWrapperReadOnly::GetTowerDefenceBonus(const Ref<Location>& tower, const SceneObjectType& troopType) {
    const auto data = tower && tower->GameData ? tower->GameData->TowerData : nullptr;
    if (!data) return 0;
    constexpr int32_t PercentByLevel = 5;
    if (!Features()->Towers->FortificationEnabled) return data->Level * PercentByLevel;
    const auto fortifications = data->FortificationData ? data->FortificationData->Fortifications : nullptr;
    if (!fortifications) return 0;
    const auto groupId = static_cast<int32_t>(troopType.TroopsInfo->GroupId);
    return fortifications.Sum([&](const auto& fortification) {
        const auto info = StaticData::Current()->TowerData->GetFortificationLevelInfo(
            static_cast<int32_t>(fortification->TypeId), fortification->Level);
        return info && info->DefenceTroopsBonusByGroupId
                   ? info->DefenceTroopsBonusByGroupId.GetValueOrDefault(groupId)
                   : 0;
    });
}

bool LocationWrapperReadOnly::IsTowerInProgress(const Location& tower) const {
    const auto& data = GetTowerData(tower);
    return data.UpgradeStartTime && data.UpgradeFinishTime && *data.UpgradeFinishTime > Now();
}

double LocationWrapperReadOnly::GetTowerUpgradeProgress(const Location& tower) const {
    return std::max(Upgrade(GetTowerData(tower)).ProgressAt(Now()), 0.0);
}

TimeSpan LocationWrapperReadOnly::GetTowerUpgradeLeftTime(const Location& tower) const {
    return std::max(Upgrade(GetTowerData(tower)).Finish - Now(), TimeSpan());
}

Ref<TowerFortification> LocationWrapperReadOnly::GetFortification(const Location& tower,
                                                                  TowerFortificationTypeId typeId) {
    return GetTowerData(tower).GetFortification(typeId);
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
    const auto& data = GetTowerData(tower).FortificationData;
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

/// Returns how many contributions to the next level of a fortification were made. The price of a level is divided into
/// equal contributions.
int32_t LocationWrapperReadOnly::GetFortificationResourcesSendings(const Location& tower,
                                                                   TowerFortificationTypeId typeId) {
    const auto fortification = GetFortification(tower, typeId);
    if (!fortification) return 0;
    const int32_t sendingsPerLevel = Features()->Towers->FortificationUpdateSendingsCount;
    const auto nextLevelInfo = fortification->GetNextLevelInfo();
    if (!nextLevelInfo) return sendingsPerLevel;
    return fortification->Resources
               ? ToInt32(fortification->Resources->Money / nextLevelInfo->Price->Money * sendingsPerLevel)
               : 0;
}

/// Returns true if the next level of a fortification can be built. It can require a level of the tower and levels of
/// other fortifications.
bool LocationWrapperReadOnly::IsImplementedRequiredConditions(const Location& tower, TowerFortificationTypeId typeId) {
    const auto& data = GetTowerData(tower);
    const auto fortification = data.GetFortification(typeId);
    const auto nextLevelInfo = StaticData::Current()->TowerData->GetFortificationLevelInfo(
        static_cast<int32_t>(typeId), fortification ? fortification->Level + 1 : 1);
    if (!nextLevelInfo || data.Level < nextLevelInfo->RequiredTowerLevel) return false;
    if (nextLevelInfo->RequiredLevelFortifications.IsNullOrEmpty()) return true;
    return nextLevelInfo->RequiredLevelFortifications.All([&](const auto& required) {
        const auto other = data.GetFortification(static_cast<TowerFortificationTypeId>(required.Key));
        return other && other->Level >= required.Value;
    });
}

/// Returns which part of the antigen is lost on the way between two towers. More is lost if the way is longer or the
/// destination has a higher level.
double LocationWrapperReadOnly::GetAntigenTransferPenaltyRate(double distance, int32_t sourceLevel, int32_t destLevel) {
    const auto& configuration = *StaticData::Current()->TowerData;
    const auto& rates = configuration.AntigenTransferPenaltyForDistanceSteps;
    const int32_t distanceStep = ToInt32(distance / configuration.AntigenTransferDistanceStep);
    if (distanceStep >= rates.Count()) return 1;
    return rates[distanceStep] +
           configuration.AntigenTransferPenaltyPerTowerLevel * std::max(destLevel - sourceLevel, 0);
}

double LocationWrapperReadOnly::GetAntigenTransferPenalty(double antigen, double distance, int32_t sourceLevel,
                                                          int32_t destLevel) {
    return antigen * std::min(GetAntigenTransferPenaltyRate(distance, sourceLevel, destLevel), 1.0);
}

}
