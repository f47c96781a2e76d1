#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

enum class ResourceTypeId : int32_t;

/// The types of mines. Values from `DynamicMinesStartingId` on are dynamic mines.
VANTREL_ENUM(MineTypeId, int32_t, UraniumSmall = 1, UraniumMedium = 2, UraniumBig = 3, UraniumTiny = 4,
             TitaniteSmall = 11, TitaniteMedium = 12, TitaniteBig = 13, TitaniteTiny = 14, MoneySmall = 21,
             MoneyMedium = 22, MoneyBig = 23, MoneyTiny = 24, GoldMoneySmall = 31, GoldMoneyMedium = 32,
             GoldMoneyBig = 33, GoldMoneyTiny = 34, ArtifactSmall = 41, ArtifactMedium = 42, ArtifactBig = 43,
             ArtifactHuge = 44, BiochipsSmall = 51, BiochipsMedium = 52, BiochipsBig = 53, RiftMoneySmall = 61,
             RiftMoneyMedium = 62, RiftMoneyBig = 63, RiftMoneyHuge = 64, DynamicMinesStartingId = 1000,
             MoneyDynamic = 1001, TitaniteDynamic = 1002, UraniumDynamic = 1003, GoldMoneyDynamic = 1004,
             BiochipsDynamic = 1005, RiftDynamic = 1006)

/// The resources in a dynamic mine. The troops that occupy the mine collect them and carry them home.
class DynamicMineData : public Object {
    VANTREL_OBJECT(DynamicMineData)
    int32_t MineTypeInfoId = 0;
    std::optional<DateTime> FreeFrom;
    double Resources = 0;  // that are left in the mine
    double MiningSpeed = 0;  // resources per hour
    Dictionary<int32_t, double> CapacityBonusByTroopsTypeId;  // in percent
};

class LocationMineData : public Object {
    VANTREL_OBJECT(LocationMineData)
    int32_t TypeId = 0;
    double ResourceTotal = 0;  // that the mine produces in its whole lifetime
    std::optional<vantrel::ResourceTypeId> ResourceTypeId;
    DateTime TimeFound;
    double TimeToLiveDays = 0;
    double CollectedResourceLimit = 0;  // the mine stops producing at this amount until the player collects
    double CollectionTimeDelayHours = 0;  // minimum time between two collections
    std::optional<DateTime> LastCollectionTime;
    std::optional<int64_t> MaxArtifactIssueCost;
    std::optional<int32_t> AttackersMinimalLevel;
    std::optional<int32_t> AttackersMaximalLevel;
    Ref<vantrel::DynamicMineData> DynamicMineData;

    // Use these functions only for mines with a fixed lifetime, not for dynamic mines.
    DateTime GetStopTime() const { return TimeFound.AddDays(TimeToLiveDays); }
    double GetResourcePerHour() const noexcept { return ResourceTotal / TimeToLiveDays / 24; }
};

}
