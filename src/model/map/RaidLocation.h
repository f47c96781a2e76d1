#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/map/MapId.h"

namespace vantrel {

class MapPos;
class RaidLocationType;
class UserEditGuard;
enum class RaidLocationKindId : int32_t;
enum class RaidLocationTypeId : int32_t;

/// The story and the step to which a raid location belongs. A story is a series of raid locations.
class RaidLocationStoryInfo : public Object {
    VANTREL_OBJECT(RaidLocationStoryInfo)
    int32_t StoryId = 0;  // a value of `RaidLocationStoryId`
    int32_t StepId = 0;
};

/// A target on the map that the server creates for a single player. Other players can't see or attack it.
class RaidLocation : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(RaidLocation)
    int64_t Id = 0;  // equals the `TargetUserId` of units that are sent to this location
    RaidLocationTypeId TypeId{};
    DateTime TimeAdded;
    bool Closed = false;  // true if the location can't be attacked any more
    Ref<vantrel::MapPos> MapPos;
    int32_t Level = 0;
    int32_t Strength = 0;
    int64_t ALost = 0;
    int32_t Attacked = 0;
    Ref<RaidLocationStoryInfo> StoryInfo;  // null if the location belongs to no story

    int64_t Key() const noexcept { return Id; }
    MapId GetMapId() const override { return MapId(Id); }
    bool IsStoryLocation() const noexcept { return static_cast<bool>(StoryInfo); }
    /// Returns the configuration of this type of raid location, or null if it doesn't exist.
    Ref<const RaidLocationType> Type() const;
    RaidLocationKindId KindId() const;
    void Update(UserEditGuard& user, const Ref<RaidLocation>& other);
};

}
