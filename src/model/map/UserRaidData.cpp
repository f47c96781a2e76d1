#include "model/map/UserRaidData.h"

#include "base/Register.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"

namespace vantrel {

VANTREL_TYPE(UserStoryInfo, Object, "Assets.Core.Model.Gameplay.Maps.UserStoryInfo",
    FIELD(CompletedStep, "s"))

VANTREL_TYPE(UserRaidStoryData, Object, "Assets.Core.Model.Gameplay.Maps.UserRaidStoryData",
    FIELD(StoryInfoById, "s"))

VANTREL_TYPE(UserRaidData, Object, "Assets.Core.Model.Gameplay.Maps.UserRaidData",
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

}
