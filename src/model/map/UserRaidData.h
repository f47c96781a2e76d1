#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "core/CachedList.h"

namespace vantrel {

class RaidLocation;
class UserEditGuard;
enum class RaidLocationTypeId : int32_t;

class UserStoryInfo : public Object {
    VANTREL_OBJECT(UserStoryInfo)
    int32_t CompletedStep = 0;
};

class UserRaidStoryData : public Object {
    VANTREL_OBJECT(UserRaidStoryData)
    Dictionary<int32_t, Ref<UserStoryInfo>> StoryInfoById;
};

/// The player's raid locations. Only the server changes them.
class UserRaidData : public Object {
    VANTREL_OBJECT(UserRaidData)
    int64_t NextLocationId = 0;
    CachedList<RaidLocation, int64_t> Locations;
    DateTime LastRefreshTime;
    int32_t TodayAddedLocations = 0;  // on the day of `LastRefreshTime`
    int32_t StartAddedLocations = 0;  // since the player has started the game
    int32_t MaxWonLevel = 0;
    int64_t RBonus = 0;
    RaidLocationTypeId LastWonLocationTypeId{};
    bool SkipLocationReports = false;
    Ref<UserRaidStoryData> StoryData;
    int32_t TodayRefreshesCount = 0;
    int32_t TodayBonusRefreshesCount = 0;  // how often the player has replaced the locations today with an item
    int32_t TodayFutureBonusRefreshesCount = 0;
    std::optional<DateTime> FutureLastLocationsRefreshTime;
    int32_t FutureMaxWonLevel = 0;

    void Update(UserEditGuard& user, const Ref<UserRaidData>& other);
};

}
