#include "base/Number.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Normalizer.h"
#include "model/quests/InventoryItemTier.h"
#include "model/sector/TroopsTypeId.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

static int32_t LevelOf(INConstructible& c) { return c.Construction() ? c.Construction()->Level : 0; }

/// Returns by how many percent the player's bonuses make this kind of work faster.
double ConstructionData::GetAcceleration(const SceneObjectType& type, bool isDestruction) const {
    if (type.IsBuilding()) return BuildingAcceleration;
    if (type.IsTroop()) return TroopsAcceleration ? TroopsAcceleration.GetValueOrDefault(type.Id) : 0;
    if (type.IsTechnology()) return ResearchAcceleration;
    if (isDestruction && type.InventoryItemInfo && type.InventoryItemInfo->RequiredTier && InventoryPowderAcceleration)
        return InventoryPowderAcceleration.GetValueOrDefault(
            static_cast<int32_t>(*type.InventoryItemInfo->RequiredTier));
    return 0;
}

/// Returns the shortened training time in seconds, or 0 if there is none. The first troops of a beginner are trained
/// within seconds.
int64_t ConstructionData::GetFastTime(const SceneObjectType& type) const {
    const auto isType = [&](TroopsTypeId id, TroopsTypeId goldId) {
        return type.Id == static_cast<int32_t>(id) || type.Id == static_cast<int32_t>(goldId);
    };
    constexpr int64_t FastSeconds = 6;
    if (BuildReconFaster && isType(TroopsTypeId::AirUnit1, TroopsTypeId::AirUnit1Gold)) return FastSeconds;
    if (BuildTrooperFaster && isType(TroopsTypeId::InfantryUnit1, TroopsTypeId::InfantryUnit1Gold))
        return Features()->Shop->ClaimedTroopsOrders2Enabled ? 1 : FastSeconds;
    return BuildDogFaster && isType(TroopsTypeId::InfantryUnit2, TroopsTypeId::InfantryUnit2Gold) ? FastSeconds : 0;
}

/// Returns how many of the next troops of this type are trained in the shortened time.
int64_t ConstructionData::GetFastCount(const SceneObjectType& type) const {
    if (GetFastTime(type) == 0) return 0;
    const auto& shop = *Features()->Shop;
    const bool isCounted = shop.ClaimedTroopsOrders2Enabled &&
                           (type.Id == static_cast<int32_t>(TroopsTypeId::InfantryUnit1) ||
                            type.Id == static_cast<int32_t>(TroopsTypeId::InfantryUnit1Gold));
    return isCounted ? std::max(shop.FirstFastTroopsCount - BuildTrooperFasterCount, 1) : 1;
}

int64_t ConstructionData::GetConstructionTicks(INConstructible& c, int32_t buildingsCount, bool ignoreFastTime) const {
    return GetConstructionTicks(*c.ConstructibleType(), LevelOf(c), buildingsCount, ignoreFastTime);
}

/// Returns how long the next level of an object takes. The time comes from the configuration, and gets shorter by the
/// player's bonuses. Further warehouses and banks take longer.
int64_t ConstructionData::GetConstructionTicks(const SceneObjectType& type, int32_t level, int32_t buildingsCount,
                                               bool ignoreFastTime) const {
    const auto nextLevelInfo = type.SaleableInfo ? type.SaleableInfo->GetLevelInfo(level + 1) : nullptr;
    if (!nextLevelInfo) return 0;
    int64_t seconds = nextLevelInfo->ConstructionSeconds;
    if (const int64_t fastSeconds = ignoreFastTime ? 0 : GetFastTime(type)) seconds = fastSeconds;
    if ((type.Id == BuildingTypeId::BuildingIdWarehouse || type.Id == BuildingTypeId::BuildingIdBank) &&
        buildingsCount >= 2)
        seconds *= ToInt64(StaticData::Current()->BankAndWarehousePriceAndTimeCoef);
    if (level == 0 && type.IsTechnology() && Features()->Technology->TechnologyResearchAccelerationDisabled)
        return seconds * TimeSpan::TicksPerSecond;
    return GetConstructionTicks2(type, seconds);
}

int64_t ConstructionData::GetConstructionTicks2(const SceneObjectType& type, int64_t constructionSeconds) const {
    return GetConstructionTicks3(constructionSeconds * TimeSpan::TicksPerSecond, GetAcceleration(type, false));
}

int64_t ConstructionData::GetConstructionTicks3(int64_t ticks, double acceleration) {
    const double time = static_cast<double>(ticks);
    return ToInt64(StaticData::Current()->BonusReducesTime ? (100 - acceleration) / 100 * time
                                                           : time / (acceleration / 100 + 1));
}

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
    return Normalizer::NormalizeTime(startTime + TimeSpan(GetConstructionTicks(c, buildingsCount, false)));
}

void ConstructionData::SetDestructionPeriod(INConstructible& c, DateTime startTime,
                                            std::optional<int64_t> fixedSeconds) const {
    auto& construction = c.Construction();
    if (!construction) construction = New<ConstructionObjInfo>();
    construction->ConstructionStartTime = startTime;
    construction->ConstructionFinishTime = GetDestructionFinishedTime(c, fixedSeconds);
}

std::optional<DateTime> ConstructionData::GetDestructionFinishedTime(INConstructible& c,
                                                                     std::optional<int64_t> fixedSeconds) const {
    const auto& construction = c.Construction();
    if (!construction || !construction->ConstructionStartTime) return {};
    return Normalizer::NormalizeTime(*construction->ConstructionStartTime +
                                     TimeSpan(GetDestructionTicks(c, fixedSeconds)));
}

int64_t ConstructionData::GetDestructionTicks(INConstructible& c, std::optional<int64_t> fixedSeconds) const {
    const auto type = c.ConstructibleType();
    const int64_t seconds =
        fixedSeconds ? *fixedSeconds : type->SaleableInfo->GetLevelInfo(LevelOf(c) + 1)->DestructionSeconds;
    return GetConstructionTicks3(seconds * TimeSpan::TicksPerSecond, GetAcceleration(*type, true));
}

}
