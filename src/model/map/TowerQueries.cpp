#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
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

/// Start and end of the upgrade of a tower or of a fortification. The constructors throw if no upgrade is in progress.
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

/// Returns the time up to which the client has calculated the player's state. The client regularly advances the state
/// to the current time, for example by finishing buildings.
DateTime LocationWrapper::Now() const { return GameData().NormalizationTime; }

Ref<LocationTowerData> LocationWrapper::FindTower(int64_t id) const {
    const auto location = (*this)[id];
    return location && location->GameData ? location->GameData->TowerData : nullptr;
}

/// The bonus comes from the tower's fortifications, each of which protects one group of troops. If the server has
/// switched fortifications off, the bonus depends on the tower's level.
double LocationWrapper::GetTowerDefenceBonus(const Ref<Location>& tower, const SceneObjectType& troopType) {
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

bool LocationWrapper::IsTowerInProgress(const Location& tower) const {
    const auto& data = GetTowerData(tower);
    return data.UpgradeStartTime && data.UpgradeFinishTime && *data.UpgradeFinishTime > Now();
}

double LocationWrapper::GetTowerUpgradeProgress(const Location& tower) const {
    return std::max(Upgrade(GetTowerData(tower)).ProgressAt(Now()), 0.0);
}

TimeSpan LocationWrapper::GetTowerUpgradeLeftTime(const Location& tower) const {
    return std::max(Upgrade(GetTowerData(tower)).Finish - Now(), TimeSpan());
}

Ref<TowerFortification> LocationWrapper::GetFortification(const Location& tower, TowerFortificationTypeId typeId) {
    return GetTowerData(tower).GetFortification(typeId);
}

bool LocationWrapper::IsFortificationInProgress(const TowerFortification& fortification) const {
    return fortification.StartUpgradeTime && fortification.FinishUpgradeTime &&
           *fortification.FinishUpgradeTime > Now();
}

bool LocationWrapper::IsFortificationInProgress(const Location& tower, TowerFortificationTypeId typeId) const {
    const auto fortification = GetFortification(tower, typeId);
    return fortification && IsFortificationInProgress(*fortification);
}

bool LocationWrapper::IsAnyFortificationInProgress(const Location& tower) const {
    const auto& data = GetTowerData(tower).FortificationData;
    return data && data->Fortifications && data->Fortifications.Any([&](const auto& fortification) {
        return IsFortificationInProgress(*fortification);
    });
}

double LocationWrapper::GetFortificationUpgradeProgress(const TowerFortification& fortification) const {
    const double progress = Upgrade(fortification).ProgressAt(Now());
    return progress > 0 && progress <= 1 ? progress : 0;
}

TimeSpan LocationWrapper::GetFortificationUpgradeLeftTime(const TowerFortification& fortification) const {
    return Upgrade(fortification).Finish - Now();
}

/// At the highest level, there is nothing left to pay, so all parts count as paid.
int32_t LocationWrapper::GetFortificationResourcesSendings(const Location& tower, TowerFortificationTypeId typeId) {
    const auto fortification = GetFortification(tower, typeId);
    if (!fortification) return 0;
    const int32_t sendingsPerLevel = Features()->Towers->FortificationUpdateSendingsCount;
    const auto nextLevelInfo = fortification->GetNextLevelInfo();
    if (!nextLevelInfo) return sendingsPerLevel;
    if (!fortification->Resources) return 0;
    // Every contribution consists of equal amounts of money, titanite and uranium. So it is enough to look at the
    // money.
    return ToInt32(fortification->Resources->Money / nextLevelInfo->Price->Money * sendingsPerLevel);
}

/// The next level can require a level of the tower and levels of other fortifications. Returns false if there is no
/// next level.
bool LocationWrapper::AreConditionsMet(const Location& tower, TowerFortificationTypeId typeId) {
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

/// More antigen is lost if the way is longer, or if the level of the destination is higher than that of the source.
double LocationWrapper::GetAntigenTransferPenaltyRate(double distance, int32_t sourceLevel, int32_t destLevel) {
    const auto& configuration = *StaticData::Current()->TowerData;
    const auto& rates = configuration.AntigenTransferPenaltyForDistanceSteps;
    const int32_t distanceStep = ToInt32(distance / configuration.AntigenTransferDistanceStep);
    constexpr double EverythingIsLost = 1;
    if (distanceStep >= rates.Count()) return EverythingIsLost;
    return rates[distanceStep] +
           configuration.AntigenTransferPenaltyPerTowerLevel * std::max(destLevel - sourceLevel, 0);
}

double LocationWrapper::GetAntigenTransferPenalty(double antigen, double distance, int32_t sourceLevel,
                                                  int32_t destLevel) {
    return antigen * std::min(GetAntigenTransferPenaltyRate(distance, sourceLevel, destLevel), 1.0);
}

}
