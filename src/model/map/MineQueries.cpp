/*
 * Computes how much mines have produced, how much is left, and when they stop or can be collected.
 * Ordinary mines produce at an hourly rate from the last collection until their stop time, and the
 * storage limit caps the result. Dynamic mines are emptied by the troops that occupy them, so
 * those queries first look for the occupying unit, and give zero or no time without it. The
 * methods only read the game data and compare it with the current time, so results change from
 * call to call without any update.
 */
#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MineKindId.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

// Neither pointer is checked, so callers must pass a location that has game data with mine data in
// it.
static const LocationMineData& GetMineData(const Location& mine) { return *mine.GameData->MineData; }
static DateTime ServerNow() { return AppModel::ServerTime().UtcNow(); }

DateTime LocationWrapper::GetMineStopTime(const Location& mine) { return GetMineData(mine).GetStopTime(); }
double LocationWrapper::GetMineResourcePerHour(const Location& mine) { return GetMineData(mine).GetResourcePerHour(); }

double LocationWrapper::GetMineRemainingResources(const Location& mine) {
    // After the stop time, the hours are negative and count as 0. With 2.5 hours left at 100 per
    // hour, 250 remain.
    return std::max(GetLeftMineStopTime(mine).TotalHours(), 0.0) * GetMineResourcePerHour(mine);
}

DateTime LocationWrapper::GetMineCurrentCollectionTime(const Location& mine) {
    // Production ends at the stop time, so the hours after it must not be counted.
    return std::min(ServerNow(), GetMineStopTime(mine));
}

DateTime LocationWrapper::GetMineLastCollectionTime(const Location& mine) {
    const auto& last = GetMineData(mine).LastCollectionTime;
    // Before the first collection, production counts from the start of the occupation. If that is
    // unknown too, the result is a default `DateTime`, so callers that need a real time must check
    // it with `IsSet()`.
    return last ? *last : mine.GameData->OccupationStartTime.value_or(DateTime());
}

double LocationWrapper::GetMineHoursAfterLastCollection(const Location& mine) {
    return (GetMineCurrentCollectionTime(mine) - GetMineLastCollectionTime(mine)).TotalHours();
}

double LocationWrapper::GetMineResourceCollected(const Location& mine) {
    const double producedAmount = GetMineHoursAfterLastCollection(mine) * GetMineResourcePerHour(mine);
    const double limit = GetMineData(mine).CollectedResourceLimit;
    // At 50 per hour with a limit of 300, 4 hours give 200, and 8 hours give 300 instead of 400.
    // The amount is negative if the last collection is later than the stop time, and then becomes
    // 0.
    return producedAmount > limit ? limit : std::max(producedAmount, 0.0);
}

double LocationWrapper::GetMineResourceBufferFilledPercent(const Location& mine) {
    if (const double limit = GetMineData(mine).CollectedResourceLimit)
        return GetMineResourceCollected(mine) * 100 / limit;
    // The storage of this mine has no limit, so it is never full. Return instead how much of a day has passed since the
    // last collection. After a day, this is 100 percent.
    const auto lastCollectionTime = GetMineLastCollectionTime(mine);
    // Without a collection or an occupation, there is no time to count from. The result isn't
    // capped, so 36 hours give 150.
    return lastCollectionTime.IsSet() ? (ServerNow() - lastCollectionTime).TotalDays() * 100 : 0;
}

double LocationWrapper::GetMineCollectionPeriodHours(const Location& mine) {
    constexpr double ArtifactPeriodHours = 24;
    const auto type = StaticData::Current()->MineData->GetMineType(GetMineData(mine).TypeId);
    // Artifact mines have a fixed period. For other kinds, the period is the time until the
    // storage is full: a limit of 300 at 50 per hour takes 6 hours.
    if (type->Kind() == MineKindId::Artifact) return ArtifactPeriodHours;
    return GetMineData(mine).CollectedResourceLimit / GetMineResourcePerHour(mine);
}

DateTime LocationWrapper::GetMineNextMaxCollectionTime(const Location& mine) {
    // Waiting longer than this yields nothing more, because either the storage is full or the mine
    // has stopped. If the storage fills in 6 hours but the mine stops in 4, the stop time counts.
    return std::min(GetMineStopTime(mine),
                    GetMineLastCollectionTime(mine).AddHours(GetMineCollectionPeriodHours(mine)));
}

DateTime LocationWrapper::GetMineNextCollectionTime(const Location& mine) {
    // This adds the mine's own delay and ignores the stop time, so the result can be later than
    // the end of production.
    return GetMineLastCollectionTime(mine).AddHours(GetMineData(mine).CollectionTimeDelayHours);
}

TimeSpan LocationWrapper::GetLeftMineStopTime(const Location& mine) { return GetMineStopTime(mine) - ServerNow(); }
TimeSpan LocationWrapper::GetMineLeftMaxCollectionTime(const Location& mine) {
    return GetMineNextMaxCollectionTime(mine) - ServerNow();
}
TimeSpan LocationWrapper::GetMineLeftNextCollectionTime(const Location& mine) {
    return GetMineNextCollectionTime(mine) - ServerNow();
}

bool LocationWrapper::CheckDynamicMine(const Location& location) {
    // A finalized mine no longer counts as dynamic, so its speed is 0, and it has no occupying
    // unit and no collection stop time.
    return location.IsDynamicMine() && !location.GameData->Finalized;
}
bool LocationWrapper::CheckDynamicMine(int64_t locationId) const {
    const auto location = (*this)[locationId];
    return location && CheckDynamicMine(*location);
}
bool LocationWrapper::CheckDynamicMine(const LocationNote& note) { return note.IsDynamicMine() && !note.Finalized; }

double LocationWrapper::GetDynamicMineSpeed(const Location& mine) {
    return CheckDynamicMine(mine) ? GetMineData(mine).DynamicMineData->MiningSpeed : 0;
}

Ref<Unit> LocationWrapper::GetOccupiedDynamicMineUnit(const Location& mine) const {
    const auto& world = GameData().WorldData;
    if (!CheckDynamicMine(mine) || !mine.GameData->OccupantUserId || !world || !world->Units) return nullptr;
    return world->Units.FirstOrDefault([&](const auto& unit) {
        // All three conditions are needed. Without the first, a unit that is still on its way to
        // the mine would be taken for the one that is collecting there.
        return unit->StateInTargetSector && unit->OwnerUserId == *mine.GameData->OccupantUserId &&
               unit->TargetLocationId() == mine.Id;
    });
}

/// Returns the resource that the mine contains. A mine without a type contains money.
static ResourceTypeId GetResourceType(const LocationMineData& mine) {
    return mine.ResourceTypeId.value_or(ResourceTypeId::Money);
}

double LocationWrapper::GetDynamicMineMaxCollectedCapacity(const Location& mine, const Ref<Unit>& occupantUnit) {
    const auto payload = occupantUnit ? occupantUnit->TroopsPayload : nullptr;
    if (!payload || !payload->Troops) return 0;
    const auto& data = GetMineData(mine);
    const auto& dynamicData = *data.DynamicMineData;
    const double capacity = payload->Troops->GetTroopsCapacity(
        dynamicData.CapacityBonusByTroopsTypeId, GetResourceType(data),
        Features()->DynamicMines->GetDynamicMinesResourcesFactors());
    // The troops can't take more than they can carry or more than the mine holds. A capacity of
    // 500 in a mine with 300 left gives 300.
    return std::min(capacity, dynamicData.Resources);
}

double LocationWrapper::GetDynamicMineMaxCollectedCapacity(const Location& mine) const {
    return GetDynamicMineMaxCollectedCapacity(mine, GetOccupiedDynamicMineUnit(mine));
}

static double MiningDelayHours() { return Features()->DynamicMines->GetMiningDelayHours(); }

/// Returns how much the troops in a dynamic mine have collected until now. The troops don't begin to collect at once,
/// but some time after they have occupied the mine.
double LocationWrapper::GetDynamicMineCollectedResources(const Location& mine) const {
    const auto occupantUnit = GetOccupiedDynamicMineUnit(mine);
    if (!occupantUnit) return 0;
    const double resourcesPerHour = GetDynamicMineSpeed(mine);
    if (resourcesPerHour == 0) throw ClientLogicException("Mining speed is 0");
    const TimeSpan occupationTime = Now() - mine.GameData->OccupationStartTime.value_or(DateTime());
    // If the occupation began 3 hours ago and the delay is 0.5 hours, the troops have worked for
    // 2.5 hours. At 100 per hour, that is 250, unless the capacity or the contents of the mine are
    // smaller.
    const double miningHours = occupationTime.TotalHours() - MiningDelayHours();
    if (miningHours <= 0) return 0;
    return RoundDown(std::min(GetDynamicMineMaxCollectedCapacity(mine, occupantUnit), resourcesPerHour * miningHours));
}

std::optional<DateTime> LocationWrapper::GetDynamicMineCollectionStopTime(const Location& mine,
                                                                          Ref<Resources>& collectedResources,
                                                                          bool& exhausted) const {
    // Both outputs are reset first, so that an early return doesn't leave values from an earlier
    // call in them.
    collectedResources = nullptr;
    exhausted = false;
    if (!CheckDynamicMine(mine)) return std::nullopt;
    const auto& data = GetMineData(mine);
    const auto& dynamicData = *data.DynamicMineData;
    const auto occupantUnit = GetOccupiedDynamicMineUnit(mine);
    if (!occupantUnit || !occupantUnit->TroopsPayload || !occupantUnit->TroopsPayload->Troops) {
        // Without troops, there is no amount or time to predict, but a mine that holds nothing is
        // still reported as exhausted.
        exhausted = dynamicData.Resources == 0;
        return std::nullopt;
    }
    const double resourcesPerHour = GetDynamicMineSpeed(mine);
    // The speed is the divisor in the last line, so 0 must be refused before that.
    if (resourcesPerHour == 0) throw ClientLogicException("Mining speed is zero");
    const double maxCollected = RoundDown(GetDynamicMineMaxCollectedCapacity(mine, occupantUnit));
    collectedResources = Resources::FromType(GetResourceType(data), maxCollected);
    // With 300 left in the mine, a capacity of 500 gives true, and a capacity of 200 gives false.
    exhausted = maxCollected == dynamicData.Resources;
    const auto& occupationStart = mine.GameData->OccupationStartTime;
    if (maxCollected == 0) return occupationStart;  // the troops have nothing to collect
    // The troops begin to collect `MiningDelayHours()` after they have occupied the mine, so add this time.
    return occupationStart.value_or(DateTime()).AddHours(maxCollected / resourcesPerHour + MiningDelayHours());
}

std::optional<DateTime> LocationWrapper::GetDynamicMineCollectionStopTime(const Location& mine) const {
    Ref<Resources> collectedResources;
    bool exhausted = false;
    return GetDynamicMineCollectionStopTime(mine, collectedResources, exhausted);
}

}
