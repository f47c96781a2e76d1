/*
 * Describes an event in an alliance by its type, a payload and a time. One payload class serves
 * all types of events, so its ids, times and level are optional and must be checked before use.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AllianceResources;
class MapPos;

// The numbers are explicit and leave gaps between the groups, for example 1 to 10 for cities and
// 300 to 311 for towers, so a new entry doesn't shift the others.
VANTREL_ENUM(AllianceNotificationType, int32_t, CityRefreshEffectiveLevels = 1, CityTechnologyUpgradeStarted = 2,
             CityTechnologyUpgradeFinished = 3, CityUpgradeStarted = 4, CityUpgradeFinished = 5, CityUnitsChanged = 6,
             CityCreated = 7, CityTeleported = 8, CityDowngraded = 9, CityUpgradeInterrupted = 10,
             AllianceResourcesChanged = 100, AllianceEnemyCityDowngraded = 101, AllianceCityFlagsUpdated = 200,
             TowerUpgradeStarted = 300, TowerUpgradeFinished = 301, TowerFortificationUpgradeStarted = 310,
             TowerFortificationUpgradeFinished = 311, CooperativeAttacksUpdated = 350)

class AllianceNotificationData : public Object {
    VANTREL_OBJECT(AllianceNotificationData)
    std::optional<int64_t> CityId;
    std::optional<int64_t> EnemyCityId;
    std::optional<int32_t> TechId;
    std::optional<DateTime> StartTime;
    std::optional<DateTime> FinishTime;
    Ref<MapPos> Position;
    std::optional<DateTime> TeleportationTime;
    // The type is qualified because the member has the same name and hides it inside the class.
    Ref<vantrel::AllianceResources> AllianceResources;
    std::optional<int32_t> Level;
    std::optional<DateTime> DowngradeTime;
    String Name;
};

/// An event in the alliance, as reported by the server.
class AllianceNotification : public Object {
    VANTREL_OBJECT(AllianceNotification)
    AllianceNotificationType Type{};
    Ref<AllianceNotificationData> Data;
    // Registered as hidden and without a key, unlike Type and Data.
    DateTime Time;
};

}
