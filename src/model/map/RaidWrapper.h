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

/// The player's raid locations, which are targets that only this player can see and attack. If the player has no raid
/// data, lists are null and numbers are 0.
class RaidWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> LocationsChanged{"Raids.LocationsChanged"};
    const UserEvent<Ref<RaidLocation>> LocationChanged{"Raids.LocationChanged"};

    /// Returns the raid location with this id, or null if there is none.
    Ref<RaidLocation> Get(int64_t raidLocationId) const;
    CachedList<RaidLocation, int64_t> Locations() const;
    Ref<UserRaidStoryData> StoryData() const;
    int32_t MaxWonLevel() const;
    int32_t FutureMaxWonLevel() const;
    // An item can give the player new raid locations. Return how often the player has used such an item today. The
    // second function is for raid locations of the city of the future, which is a second part of the player's base.
    int32_t TodayBonusRefreshesCount() const;
    int32_t TodayFutureBonusRefreshesCount() const;
    std::optional<DateTime> FutureLastLocationsRefreshTime() const;

    /// Returns true if the player gets no new raid locations today, because the daily limit is reached.
    bool IsLocationsLimitExceeded() const;
    // Return how many raid locations the player can attack, except those of a story. The first function counts ordinary
    // locations, and the second counts those that belong to the city of the future.
    int32_t GetActiveRaidLocationsCount() const { return CountActive(/*isFuture=*/false); }
    int32_t GetActiveFutureInfestationsCount() const { return CountActive(/*isFuture=*/true); }
    /// Returns the raid locations that the map shows in a rectangle. Returns null if the player has no raid locations
    /// at all.
    List<Ref<RaidLocation>> FilterLocations(const MapRectStruct& rect) const;

    int32_t GetCompletedStep(int32_t storyId) const;
    using StoryFilter = Func<bool(const RaidLocationStoryType&)>;
    /// Returns the first story whose next raid location can appear on the map now, or null if there is none. The player
    /// must have won against a raid location of a high enough level, and the next raid location of the story must not
    /// be on the map yet. `filter` selects the stories to search, and may be null.
    Ref<const RaidLocationStoryType> GetCurrentStory(const StoryFilter& filter = nullptr) const;

private:
    int32_t CountActive(bool isFuture) const;
};

}
