#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class AllianceNote;
class RatingItem;
class UserNote;

/// The ratings of players and alliances. Each tournament has its own ratings, which aren't listed here. `RatingManager`
/// calculates their values from the prototype id of the tournament's quest.
VANTREL_ENUM(RatingType, int64_t, UserAttacker = 1, UserDefender = 2, UserRobber = 3, UserOccupant = 4, UserRaids = 5,
             UserOccupantResources = 6, UserPvPAllTime = 7, UserFutureRaids = 8, AllianceLevel = 10,
             AllianceTerritory = 11, AllianceChallenges = 12, AllianceWars = 13, AllianceInfluence = 14,
             AlliancePureTerritory = 15, Tournament = 25)

VANTREL_ENUM(RatingPeriod, int32_t, AllTime = 0, ThisWeek = 1, LastWeek = 2)

/// Some consecutive rows of a rating, or the rows of selected players or alliances. The best row comes first.
class RatingTop : public Object {
    VANTREL_OBJECT(RatingTop)
    List<Ref<const RatingItem>> Items;
    int32_t StartPosition = 0;
    List<int32_t> ItemPositions;  // places of the rows, if they aren't consecutive

    RatingTop() = default;
    RatingTop(List<Ref<const RatingItem>> items, int32_t startPosition)
        : Items(std::move(items)), StartPosition(startPosition) {}
};

/// Ratings from the server, with the public data of the players and alliances in them.
class RatingOutput : public Object {
    VANTREL_OBJECT(RatingOutput)
    std::optional<DateTime> ThisWeekRatingTime;
    std::optional<DateTime> LastWeekRatingTime;
    Dictionary<RatingType, Ref<RatingTop>> Tops;
    List<Ref<UserNote>> UserNotes;
    List<Ref<AllianceNote>> UserAlliances;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<UserNote>> AllianceOwners;
};

class UserRating : public Object {
    VANTREL_OBJECT(UserRating)
    int64_t LastWeekPoints = 0;
    int32_t LastWeekPlace = 0;
    int64_t AllTimePoints = 0;
    int32_t AllTimePlace = 0;
    int64_t ThisWeekPoints = 0;
    int32_t ThisWeekPlace = 0;
};

/// A player's place and points in each rating.
class UserRatingsOutput : public Object {
    VANTREL_OBJECT(UserRatingsOutput)
    Ref<UserRating> AttackerRating;
    Ref<UserRating> DefenderRating;
    Ref<UserRating> RobberRating;
    Ref<UserRating> RaidsRating;
    Ref<UserRating> FutureRaidsRating;
};

}
