#include "model/map/UserRaidData.h"

#include "base/Register.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserStoryInfo, Object,
    FIELD(CompletedStep, "s"))

VANTREL_TYPE(UserRaidStoryData, Object,
    FIELD(StoryInfoById, "s"))

VANTREL_TYPE(UserRaidData, Object,
    FIELD(NextLocationId, "i"),
    FIELD(Locations, "l"),
    FIELD(LastRefreshTime, "d"),
    FIELD(TodayAddedLocations, "a"),
    FIELD(StartAddedLocations, "f"),
    FIELD(MaxWonLevel, "m"),
    FIELD(RBonus, "t"),
    FIELD(LastWonLocationTypeId, "w"),
    FIELD(SkipLocationReports, "r"),
    FIELD(StoryData, "s"),
    FIELD(TodayRefreshesCount, "c"),
    FIELD(TodayBonusRefreshesCount, "b"),
    FIELD(TodayFutureBonusRefreshesCount, "x"),
    FIELD(FutureLastLocationsRefreshTime, "q"),
    FIELD(FutureMaxWonLevel, "k"))

/// Replaces the player's raid locations by a newer version from the server.
void UserRaidData::Update(UserEditGuard& user, const Ref<UserRaidData>& other) {
    const auto onChanged = [](UserEditGuard& user, const auto&) { user.Raids().LocationsChanged.Enqueue(); };
    // CopyMembers() would replace the locations and the story data by new objects. Keep the existing objects and only
    // update their content, so that references to them stay valid.
    auto locations = Locations;
    auto storyData = StoryData;
    UpdatableUtils::UpdateAll(user, locations, other->Locations, onChanged, onChanged);
    UpdatableUtils::Update(user, storyData, other->StoryData);
    UpdatableUtils::CopyMembers(*this, *other);
    Locations = locations;
    StoryData = storyData;
}

}
