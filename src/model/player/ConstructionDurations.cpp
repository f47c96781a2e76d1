#include "base/Number.h"
#include "model/army/TroopsTypeId.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Normalizer.h"
#include "model/quests/InventoryItemTier.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

static int32_t LevelOf(INConstructible& c) { return c.Construction() ? c.Construction()->Level : 0; }

/// Returns by how many percent the player's bonuses make the work on this type of object faster. For inventory items,
/// there is only a bonus for dismantling them (`isDestruction`), and it depends on the tier of the item.
double ConstructionData::GetAcceleration(const SceneObjectType& type, bool isDestruction) const {
    if (type.IsBuilding()) return BuildingAcceleration;
    if (type.IsTroop()) return TroopsAcceleration ? TroopsAcceleration.GetValueOrDefault(type.Id) : 0;
    if (type.IsTechnology()) return ResearchAcceleration;
    const bool isItemWithTier = type.InventoryItemInfo && type.InventoryItemInfo->RequiredTier;
    if (isDestruction && isItemWithTier && InventoryDismantlingAcceleration)
        return InventoryDismantlingAcceleration.GetValueOrDefault(
            static_cast<int32_t>(*type.InventoryItemInfo->RequiredTier));
    return 0;
}

/// Many troops exist twice: in a normal type, and in a type that costs gold. Returns true if `type` is one of the two.
static bool IsEither(const SceneObjectType& type, TroopsTypeId normalId, TroopsTypeId goldId) {
    return type.Id == static_cast<int32_t>(normalId) || type.Id == static_cast<int32_t>(goldId);
}

/// A flag such as `BuildDogFaster` is true until the first troops of its type are trained.
int64_t ConstructionData::GetFastTime(const SceneObjectType& type) const {
    constexpr int64_t FastSeconds = 6;
    if (IsEither(type, TroopsTypeId::AirUnit1, TroopsTypeId::AirUnit1Gold) && BuildReconFaster) return FastSeconds;
    // If the server uses the setting `ClaimedTroopsOrders2Enabled`, the first troopers take only one second.
    if (IsEither(type, TroopsTypeId::InfantryUnit1, TroopsTypeId::InfantryUnit1Gold) && BuildTrooperFaster)
        return Features()->Shop->ClaimedTroopsOrders2Enabled ? 1 : FastSeconds;
    if (IsEither(type, TroopsTypeId::InfantryUnit2, TroopsTypeId::InfantryUnit2Gold) && BuildDogFaster)
        return FastSeconds;
    return 0;
}

int64_t ConstructionData::GetFastCount(const SceneObjectType& type) const {
    if (GetFastTime(type) == 0) return 0;
    const auto& shop = *Features()->Shop;
    // Usually only the first unit of a type is trained fast. With the setting `ClaimedTroopsOrders2Enabled`, several
    // troopers are: `FirstFastTroopsCount` minus those that are already trained.
    const bool areSeveralFast = shop.ClaimedTroopsOrders2Enabled &&
                                IsEither(type, TroopsTypeId::InfantryUnit1, TroopsTypeId::InfantryUnit1Gold);
    return areSeveralFast ? std::max(shop.FirstFastTroopsCount - BuildTrooperFasterCount, 1) : 1;
}

int64_t ConstructionData::GetConstructionTicks(INConstructible& c, int32_t buildingsCount) const {
    return GetConstructionTicks(*c.ConstructibleType(), LevelOf(c), buildingsCount);
}

/// Returns how long it takes to build, train or research the next level of this type, in ticks. Returns 0 if there is
/// no next level. `buildingsCount` is the number of the player's buildings of this type. It doesn't include a building
/// that the player is about to place. A beginner's first troops are trained within seconds. If `ignoreFastTime` is
/// true, returns the normal time for them too.
int64_t ConstructionData::GetConstructionTicks(const SceneObjectType& type, int32_t level, int32_t buildingsCount,
                                               bool ignoreFastTime) const {
    const auto nextLevelInfo = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(level + 1) : nullptr;
    if (!nextLevelInfo) return 0;
    int64_t seconds = nextLevelInfo->ConstructionSeconds;
    if (const int64_t fastSeconds = ignoreFastTime ? 0 : GetFastTime(type)) seconds = fastSeconds;
    // Once the player has two banks, it takes longer to upgrade a bank or to build another one. The same rule holds for
    // warehouses.
    const bool isBankOrWarehouse =
        type.Id == BuildingTypeId::BuildingIdWarehouse || type.Id == BuildingTypeId::BuildingIdBank;
    if (isBankOrWarehouse && buildingsCount >= 2)
        seconds *= ToInt64(StaticData::Current()->BankAndWarehousePriceAndTimeFactor);
    // The server can forbid bonuses for the research of new technologies. Upgrades of technologies still get the
    // bonuses.
    if (level == 0 && type.IsTechnology() && Features()->Technology->TechnologyResearchAccelerationDisabled)
        return seconds * TimeSpan::TicksPerSecond;
    return GetConstructionTicks2(type, seconds);  // shortens the time by the player's bonuses
}

int64_t ConstructionData::GetConstructionTicks2(const SceneObjectType& type, int64_t constructionSeconds) const {
    return GetConstructionTicks3(constructionSeconds * TimeSpan::TicksPerSecond,
                                 GetAcceleration(type, /*isDestruction=*/false));
}

/// Returns the time that work takes with a bonus of `acceleration` percent. The server decides whether 50 percent means
/// half of the time, or one and a half times the speed.
int64_t ConstructionData::GetConstructionTicks3(int64_t ticks, double acceleration) {
    const double time = static_cast<double>(ticks);
    return ToInt64(StaticData::Current()->BonusReducesTime ? (100 - acceleration) / 100 * time
                                                           : time / (acceleration / 100 + 1));
}

/// Starts the work on the next level of an object, and computes when it will be finished. If `instantly` is true, the
/// work is finished at its start. `buildingsCount` is the number of the player's buildings of this type. It makes the
/// work on some buildings longer.
void ConstructionData::SetConstructionPeriod(INConstructible& c, DateTime startTime, bool instantly,
                                             int32_t buildingsCount) const {
    auto& construction = c.Construction();
    if (!construction) construction = New<ConstructionObjInfo>();
    construction->ConstructionStartTime = startTime;
    construction->ConstructionFinishTime = instantly ? startTime : GetConstructionFinishedTime(c, buildingsCount);
}

std::optional<DateTime> ConstructionData::GetConstructionFinishedTime(INConstructible& c,
                                                                      int32_t buildingsCount) const {
    const auto& construction = c.Construction();
    if (!construction || !construction->ConstructionStartTime) return {};
    return GetConstructionFinishTime(c, *construction->ConstructionStartTime, buildingsCount);
}

std::optional<DateTime> ConstructionData::GetConstructionFinishTime(INConstructible& c, DateTime startTime,
                                                                    int32_t buildingsCount) const {
    const auto type = c.ConstructibleType();
    if (!type->SaleableInfo || LevelOf(c) >= type->SaleableInfo->LevelsCount()) return {};
    const TimeSpan duration(GetConstructionTicks(c, buildingsCount));
    return Normalizer::NormalizeTime(startTime + duration);
}

void ConstructionData::SetDestructionPeriod(INConstructible& c, DateTime startTime,
                                            std::optional<int64_t> fixedSeconds) const {
    auto& construction = c.Construction();
    if (!construction) construction = New<ConstructionObjInfo>();
    construction->ConstructionStartTime = startTime;
    construction->ConstructionFinishTime = GetDestructionFinishedTime(c, fixedSeconds);
}

/// Returns when the dismantling of the item will be finished, or null if it hasn't started.
std::optional<DateTime> ConstructionData::GetDestructionFinishedTime(INConstructible& c,
                                                                     std::optional<int64_t> fixedSeconds) const {
    const auto& construction = c.Construction();
    if (!construction || !construction->ConstructionStartTime) return {};
    return Normalizer::NormalizeTime(*construction->ConstructionStartTime +
                                     TimeSpan(GetDestructionTicks(c, fixedSeconds)));
}

int64_t ConstructionData::GetDestructionTicks(INConstructible& c, std::optional<int64_t> fixedSeconds) const {
    const auto type = c.ConstructibleType();
    // GetLevelInfo() counts levels from 1, but the levels of items start at 0. So add 1.
    const int64_t seconds =
        fixedSeconds ? *fixedSeconds : type->SaleableInfo->GetLevelInfo(LevelOf(c) + 1)->DestructionSeconds;
    return GetConstructionTicks3(seconds * TimeSpan::TicksPerSecond, GetAcceleration(*type, /*isDestruction=*/true));
}

}
