#pragma once

#include <optional>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MapPos;
enum class MapStateId : int32_t;
enum class MapV2StateId : int32_t;

/// Where the player's base stands, and whether it may move.
class MapWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnMapPosChanged{"Units.OnMapPosChanged"};
    const UserEvent<> OnChangingToMapPos{"MapWrapper.OnChangingToMapPos"};

    /// Where it is moving to; absent while it stays, or where chance takes it.
    const Ref<MapPos>& ChangingToMapPos() const;
    MapStateId StateId() const;
    /// The same on the second version of the map.
    MapV2StateId V2State() const;
    // On the version of the map that is in use.
    bool IsActiveOnMap() const;
    bool IsActiveMovingOnMap() const;

    // Absent before the first time.
    std::optional<DateTime> LastTeleportationTime() const;
    std::optional<DateTime> LastRandomTeleportationTime() const;
    /// Below 0 once the player may.
    std::optional<TimeSpan> TimeToNextDirectTeleportation() const;
    std::optional<TimeSpan> TimeToNextRandomTeleportation() const;
    /// Whether the last teleportation of that kind is too short ago.
    bool IsTeleportationDelayed(bool isRandom) const;
};

class MapWrapper : public MapWrapperReadOnly {
public:
    using MapWrapperReadOnly::MapWrapperReadOnly;

    void SetChangingToMapPos(const Ref<MapPos>& pos);
    void SetStateId(MapStateId state);
    void SetV2State(MapV2StateId state);
};

}
