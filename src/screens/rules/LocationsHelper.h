#pragma once

#include <cstdint>

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class LocationNote;
class MapPos;
enum class RaidLocationTypeId : int32_t;

/// How screens tell of places on the map.
class LocationsHelper {
public:
    /// "X:12;Y:30", with "??" for an absent one.
    static String GetMapPosString(const Ref<const MapPos>& pos);
    static String GetMapPosString(const String& x, const String& y);
    /// "" for an absent one.
    static String GetLocationName(const Ref<const LocationNote>& note);
    /// The picture of a mine: "0_2".
    static String GetMineLevelTypeIndex(int32_t kind, int32_t level);
};

/// Pictures of raid locations.
class RaidLocationTypeIdExtension {
public:
    static int32_t GetSpriteId(RaidLocationTypeId id);
    static String GetRaidLocationSpriteName(RaidLocationTypeId id, bool isDestroyed, bool isStoryMission, bool isAttacking,
                                            bool isFutureLocation);
};

}
