#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "core/CachedList.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class RaidLocation;
class RaidLocationStoryType;
class UserRaidStoryData;
struct MapRectStruct;

/// The player's raid locations. Without raid data there is nothing, and all counts are 0.
class RaidWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> LocationsChanged{"Raids.LocationsChanged"};
    const UserEvent<Ref<RaidLocation>> LocationChanged{"Raids.LocationChanged"};

    /// Null when there is none.
    Ref<RaidLocation> Get(int64_t raidLocationId) const;
    CachedList<RaidLocation, int64_t> Locations() const;
    Ref<UserRaidStoryData> StoryData() const;
    int32_t MaxWonLevel() const;
    int32_t FutureMaxWonLevel() const;
    // Bought with items.
    int32_t TodayBonusRefreshesCount() const;
    int32_t TodayFutureBonusRefreshesCount() const;
    std::optional<DateTime> FutureLastLocationsRefreshTime() const;

    /// No new ones are added today.
    bool IsLocationsLimitExceeded() const;
    // Those that can be attacked and belong to no story.
    int32_t GetActiveRaidLocationsCount() const { return CountActive(false); }
    int32_t GetActiveFutureInfestationsCount() const { return CountActive(true); }
    /// Those to show there; absent without any at all.
    List<Ref<RaidLocation>> FilterLocations(const MapRectStruct& rect) const;

    int32_t GetCompletedStep(int32_t storyId) const;
    using StoryFilter = Func<bool(const RaidLocationStoryType&)>;
    /// The first one whose next step the player can play and hasn't on the map; null when there is none.
    Ref<const RaidLocationStoryType> GetCurrentStory(const StoryFilter& filter = nullptr) const;

private:
    int32_t CountActive(bool isFuture) const;
};

class RaidWrapper : public RaidWrapperReadOnly {
public:
    using RaidWrapperReadOnly::RaidWrapperReadOnly;
};

}
