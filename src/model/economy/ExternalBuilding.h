#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class ConstructionObjInfo;
class ExternalBuildingBuyable;
class ExternalBuildingLevelInfo;
class ExternalBuildingType;
class RequiredObject;
class UserPrize;
enum class ExternalBuildingTypeId : int32_t;

/// One cycle of a building's production.
class BonusConstructionInfo : public Object {
    VANTREL_OBJECT(BonusConstructionInfo)
    std::optional<DateTime> StartTime;
    std::optional<DateTime> FinishTime;
    std::optional<TimeSpan> LeftTime;  // of a cycle that stopped because the building is broken
};

class ScrewsBonusFactory : public Object {
    VANTREL_OBJECT(ScrewsBonusFactory)
    int32_t ProducedScrews = 0;  // not yet collected
    Ref<BonusConstructionInfo> ConstructionInfo;

    ScrewsBonusFactory();
    bool IsBonusEmpty() const noexcept { return ProducedScrews < 1; }
    bool LimitReached(std::optional<int32_t> limit) const noexcept { return limit && ProducedScrews >= *limit; }
};

class UserPrizeBonusFactory : public Object {
    VANTREL_OBJECT(UserPrizeBonusFactory)
    List<Ref<UserPrize>> ProducedPrizes;  // not yet collected
    Ref<BonusConstructionInfo> ConstructionInfo;

    UserPrizeBonusFactory();
    bool IsBonusEmpty() const { return ProducedPrizes.IsNullOrEmpty(); }
    bool LimitReached(std::optional<int32_t> limit) const;
};

/// A building of the player's on the world map, or in storage.
class ExternalBuilding : public Object {
    VANTREL_OBJECT(ExternalBuilding)
    int32_t Id = 0;
    std::optional<int32_t> SlotId;  // absent in storage
    ExternalBuildingTypeId TypeId{};
    Ref<ConstructionObjInfo> ConstructionInfo;  // its times are also those of a repair or placement
    std::optional<TimeSpan> ConstructionLeftTime;  // of a construction that stopped when the building was put away
    bool IsBroken = false;
    bool IsDeploying = false;
    Ref<UserPrizeBonusFactory> UserPrizeFactory;
    Ref<ScrewsBonusFactory> ScrewsFactory;

    ExternalBuilding() = default;
    ExternalBuilding(ExternalBuildingTypeId typeId, std::optional<int32_t> slotId, int32_t id);

    /// By the current configuration; absent when that lacks it.
    Ref<const ExternalBuildingType> Type() const;
    /// At its level, or at `least` before that is reached; null where there is none.
    Ref<const ExternalBuildingLevelInfo> LevelInfo(int32_t least = 0) const;
    bool IsScrewsFactory() const noexcept { return static_cast<bool>(ScrewsFactory); }
    bool IsUserPrizeFactory() const noexcept { return static_cast<bool>(UserPrizeFactory); }
    /// Only such a building produces, defends and helps troops.
    bool IsActive() const;
    Ref<vantrel::BonusConstructionInfo> BonusConstructionInfo() const;
    /// What the next level takes; absent when there is none.
    List<Ref<const RequiredObject>> RequiredObjects() const;
    /// Made on first use, and the same from then on. Kept up to date by the `BuyingWrapper`.
    ExternalBuildingBuyable& Buyable() const;
    // Of buildings with a factory only.
    bool ProducedBonusesEmpty() const;
    bool BonusProductionLimitReached() const;

private:
    mutable Ref<ExternalBuildingBuyable> _buyable;
};

}
