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

/// One production cycle of an outpost (`ExternalBuilding`) that produces screws or prizes.
class BonusConstructionInfo : public Object {
    VANTREL_OBJECT(BonusConstructionInfo)
    std::optional<DateTime> StartTime;
    std::optional<DateTime> FinishTime;
    std::optional<TimeSpan> LeftTime;  // the remaining time of a cycle that was stopped because the outpost is broken
};

class ScrewsBonusFactory : public Object {
    VANTREL_OBJECT(ScrewsBonusFactory)
    int32_t ProducedScrews = 0;  // not collected yet
    Ref<BonusConstructionInfo> ConstructionInfo;

    ScrewsBonusFactory();
    bool IsBonusEmpty() const noexcept { return ProducedScrews < 1; }
    bool LimitReached(std::optional<int32_t> limit) const noexcept { return limit && ProducedScrews >= *limit; }
};

class UserPrizeBonusFactory : public Object {
    VANTREL_OBJECT(UserPrizeBonusFactory)
    List<Ref<UserPrize>> ProducedPrizes;  // not collected yet
    Ref<BonusConstructionInfo> ConstructionInfo;

    UserPrizeBonusFactory();
    bool IsBonusEmpty() const { return ProducedPrizes.IsNullOrEmpty(); }
    bool LimitReached(std::optional<int32_t> limit) const;
};

/// An outpost of the player. It is either in a slot on the world map or in storage.
class ExternalBuilding : public Object {
    VANTREL_OBJECT(ExternalBuilding)
    int32_t Id = 0;
    std::optional<int32_t> SlotId;  // null if the outpost is in storage
    ExternalBuildingTypeId TypeId{};
    Ref<ConstructionObjInfo> ConstructionInfo;  // also contains the start and end of a repair or a deployment
    // The remaining time of a construction that was paused because the outpost was put into storage.
    std::optional<TimeSpan> ConstructionLeftTime;
    bool IsBroken = false;
    bool IsDeploying = false;
    Ref<UserPrizeBonusFactory> UserPrizeFactory;
    Ref<ScrewsBonusFactory> ScrewsFactory;

    ExternalBuilding() = default;
    ExternalBuilding(ExternalBuildingTypeId typeId, std::optional<int32_t> slotId, int32_t id);

    /// Returns the configuration of this type of outpost, or null if it doesn't exist.
    Ref<const ExternalBuildingType> Type() const;
    /// Returns the data of the current level, or null if there is none. An outpost has level 0 until its first
    /// construction ends, and this level has no data. Pass 1 as `least` to get the data of level 1 in this case.
    Ref<const ExternalBuildingLevelInfo> LevelInfo(int32_t least = 0) const;
    bool IsScrewsFactory() const noexcept { return static_cast<bool>(ScrewsFactory); }
    bool IsUserPrizeFactory() const noexcept { return static_cast<bool>(UserPrizeFactory); }
    /// Returns true if the outpost is on the map and ready. Only such outposts produce resources, defend and give
    /// bonuses to troops.
    bool IsActive() const;
    Ref<vantrel::BonusConstructionInfo> BonusConstructionInfo() const;
    /// Returns what the player must own to buy the next level, for example a building or a technology. Returns null if
    /// nothing is required.
    List<Ref<const RequiredObject>> RequiredObjects() const;
    /// Says whether the outpost can be bought or upgraded. The `BuyingWrapper` keeps this object up to date.
    ExternalBuildingBuyable& Buyable() const;
    // Some outposts produce screws or prizes. Call the following functions only for these outposts.
    bool ProducedBonusesEmpty() const;
    bool BonusProductionLimitReached() const;

private:
    mutable Ref<ExternalBuildingBuyable> _buyable;
};

}
