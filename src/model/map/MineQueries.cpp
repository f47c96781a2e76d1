#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MineKindId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static const LocationMineData& DataOf(const Location& mine) { return *mine.GameData->MineData; }
static DateTime ServerNow() { return AppModel::ServerTime().UtcNow(); }

DateTime LocationWrapperReadOnly::GetMineStopTime(const Location& mine) { return DataOf(mine).GetStopTime(); }
double LocationWrapperReadOnly::GetMineResourcePerHour(const Location& mine) {
    return DataOf(mine).GetResourcePerHour();
}

double LocationWrapperReadOnly::GetMineRemainingResources(const Location& mine) {
    return std::max(GetLeftMineStopTime(mine).TotalHours(), 0.0) * GetMineResourcePerHour(mine);
}

DateTime LocationWrapperReadOnly::GetMineCurrentCollectionTime(const Location& mine) {
    return std::min(ServerNow(), GetMineStopTime(mine));
}

DateTime LocationWrapperReadOnly::GetMineLastCollectionTime(const Location& mine) {
    const auto& last = DataOf(mine).LastCollectionTime;
    return last ? *last : mine.GameData->OccupationStartTime.value_or(DateTime());
}

double LocationWrapperReadOnly::GetMineHoursAfterLastCollection(const Location& mine) {
    return (GetMineCurrentCollectionTime(mine) - GetMineLastCollectionTime(mine)).TotalHours();
}

double LocationWrapperReadOnly::GetMineResourceCollected(const Location& mine) {
    const double gathered = GetMineHoursAfterLastCollection(mine) * GetMineResourcePerHour(mine);
    const double limit = DataOf(mine).CollectedResourceLimit;
    return gathered > limit ? limit : std::max(gathered, 0.0);
}

double LocationWrapperReadOnly::GetMineResourceBufferFilledPercent(const Location& mine) {
    if (const double limit = DataOf(mine).CollectedResourceLimit) return GetMineResourceCollected(mine) * 100 / limit;
    const auto last = GetMineLastCollectionTime(mine);
    return last.IsSet() ? (ServerNow() - last).TotalDays() * 100 : 0;
}

double LocationWrapperReadOnly::GetMineCollectionPeriodHours(const Location& mine) {
    const auto type = StaticData::Current()->MineData->GetMineType(DataOf(mine).TypeId);
    return type->Kind() == MineKindId::Artifact ? 24
                                                : DataOf(mine).CollectedResourceLimit / GetMineResourcePerHour(mine);
}

DateTime LocationWrapperReadOnly::GetMineNextMaxCollectionTime(const Location& mine) {
    return std::min(GetMineStopTime(mine),
                    GetMineLastCollectionTime(mine).AddHours(GetMineCollectionPeriodHours(mine)));
}

DateTime LocationWrapperReadOnly::GetMineNextCollectionTime(const Location& mine) {
    return GetMineLastCollectionTime(mine).AddHours(DataOf(mine).CollectionTimeDelayHours);
}

TimeSpan LocationWrapperReadOnly::GetLeftMineStopTime(const Location& mine) {
    return GetMineStopTime(mine) - ServerNow();
}
TimeSpan LocationWrapperReadOnly::GetMineLeftMaxCollectionTime(const Location& mine) {
    return GetMineNextMaxCollectionTime(mine) - ServerNow();
}
TimeSpan LocationWrapperReadOnly::GetMineLeftNextCollectionTime(const Location& mine) {
    return GetMineNextCollectionTime(mine) - ServerNow();
}

bool LocationWrapperReadOnly::CheckDynamicMine(const Location& location) {
    return location.IsDinamicMine() && !location.GameData->Finalized;
}
bool LocationWrapperReadOnly::CheckDynamicMine(int64_t locationId) const {
    const auto location = (*this)[locationId];
    return location && CheckDynamicMine(*location);
}
bool LocationWrapperReadOnly::CheckDynamicMine(const LocationNote& note) {
    return note.IsDynamicMine() && !note.Finalized;
}

double LocationWrapperReadOnly::GetDynamicMineSpped(const Location& mine) {
    return CheckDynamicMine(mine) ? DataOf(mine).DynamicMineData->MiningSpeed : 0;
}

Ref<Unit> LocationWrapperReadOnly::GetOccupiedDynamicMineUnit(const Location& mine) const {
    const auto& world = GameData().WorldData;
    if (!CheckDynamicMine(mine) || !mine.GameData->OccupantUserId || !world || !world->Units) return nullptr;
    return world->Units.FirstOrDefault([&](const auto& unit) {
        return unit->StateInTargetSector && unit->OwnerUserId == *mine.GameData->OccupantUserId &&
               unit->TargetLocationId() == mine.Id;
    });
}

double LocationWrapperReadOnly::GetDynamicMineMaxCollectedCapacity(const Location& mine,
                                                                   const Ref<Unit>& occupantUnit) {
    const auto payload = occupantUnit ? occupantUnit->TroopsPayload : nullptr;
    if (!payload || !payload->Troops) return 0;
    const auto& data = DataOf(mine);
    const auto& dynamic = *data.DynamicMineData;
    const double capacity = payload->Troops->GetTroopsCapacity(
        dynamic.CapacityBonusByTroopsTypeId, data.ResourceTypeId.value_or(ResourceTypeId::Money),
        Features()->DynamicMines->GetDynamicMinesResourcesCoeffs());
    return std::min(capacity, dynamic.Resources);
}

double LocationWrapperReadOnly::GetDynamicMineMaxCollectedCapacity(const Location& mine) const {
    return GetDynamicMineMaxCollectedCapacity(mine, GetOccupiedDynamicMineUnit(mine));
}

static double MiningDelayHours() { return Features()->DynamicMines->GetMiningDelayHours(); }

double LocationWrapperReadOnly::GetDynamicMineCollectedResources(const Location& mine) const {
    const auto unit = GetOccupiedDynamicMineUnit(mine);
    if (!unit) return 0;
    const double speed = GetDynamicMineSpped(mine);
    if (speed == 0) throw ClientLogicException("Mining speed is 0");
    const TimeSpan occupied = Now() - mine.GameData->OccupationStartTime.value_or(DateTime());
    const double hours = occupied.TotalHours() - MiningDelayHours();
    return hours > 0 ? RoundDown(std::min(GetDynamicMineMaxCollectedCapacity(mine, unit), speed * hours)) : 0;
}

std::optional<DateTime> LocationWrapperReadOnly::GetDynamicMineCollectionStopTime(const Location& mine,
                                                                                  Ref<Resources>& collectedResources,
                                                                                  bool& exhausted) const {
    collectedResources = nullptr;
    exhausted = false;
    if (!CheckDynamicMine(mine)) return std::nullopt;
    const auto& data = DataOf(mine);
    const auto& dynamic = *data.DynamicMineData;
    const auto unit = GetOccupiedDynamicMineUnit(mine);
    if (!unit || !unit->TroopsPayload || !unit->TroopsPayload->Troops) {
        exhausted = dynamic.Resources == 0;
        return std::nullopt;
    }
    if (dynamic.MiningSpeed == 0) throw ClientLogicException("Mining speed is zero");
    const double amount = RoundDown(GetDynamicMineMaxCollectedCapacity(mine, unit));
    collectedResources = Resources::FromType(data.ResourceTypeId.value_or(ResourceTypeId::Money), amount);
    exhausted = amount == dynamic.Resources;
    const auto& start = mine.GameData->OccupationStartTime;
    if (amount == 0) return start;
    return start.value_or(DateTime()).AddHours(amount / dynamic.MiningSpeed + MiningDelayHours());
}

}
