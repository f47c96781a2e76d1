#pragma once

#include <optional>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MapPos;
enum class MapStateId : int32_t;
enum class MapV2StateId : int32_t;

/// The state of the player's base on the world map, and the time until the player can move the base again.
class MapWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnMapPosChanged{"Units.OnMapPosChanged"};
    const UserEvent<> OnChangingToMapPos{"MapWrapper.OnChangingToMapPos"};

    /// Returns the destination while the base is moving. Returns null if the base isn't moving, or if it moves to a
    /// random place that the server hasn't reported yet.
    const Ref<MapPos>& ChangingToMapPos() const;
    MapStateId StateId() const;
    /// Returns the state of the base on the second version of the world map.
    MapV2StateId V2State() const;
    // The server uses one of two versions of the map. IsActiveOnMap() and IsActiveMovingOnMap() read the state of the
    // base on the version in use.
    bool IsActiveOnMap() const;
    bool IsActiveMovingOnMap() const;

    // Return when the base was last moved to a chosen place or to a random place. Return null if this has never
    // happened.
    std::optional<DateTime> LastTeleportationTime() const;
    std::optional<DateTime> LastRandomTeleportationTime() const;
    /// Return how long the player must wait before the next move to a chosen place or to a random place. The time is
    /// negative if the player can already move. Return null if the base has never been moved in this way.
    std::optional<TimeSpan> TimeToNextDirectTeleportation() const;
    std::optional<TimeSpan> TimeToNextRandomTeleportation() const;
    /// Returns true if the player must wait before the next move of the base to a random place (`isRandom`) or to a
    /// chosen place (otherwise).
    bool IsTeleportationDelayed(bool isRandom) const;

    void SetChangingToMapPos(const Ref<MapPos>& pos);
    void SetStateId(MapStateId state);
    void SetV2State(MapV2StateId state);
};

}
