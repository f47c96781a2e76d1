#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"
#include "model/economy/FutureCityIds.h"

namespace vantrel {

/// A position in the base, or the distance of a building from its slot. It uses the units of the server's
/// configuration, not pixels.
struct SectorSlotPos {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    int32_t X = 0, Y = 0;

    String ToString() const;
    friend constexpr bool operator==(SectorSlotPos a, SectorSlotPos b) noexcept = default;
};

/// The information about a slot that the view needs.
class SectorSlotInfo : public Object {
    VANTREL_OBJECT(SectorSlotInfo)
    VANTREL_NESTED_ENUM(SlotKinds, int32_t, Default = 0, Decor = 1, Robots = 2, Turrets = 3, Uranium = 4, Titanite = 5,
                        Credits = 6, FutureMines = 7)

    int32_t SlotId = 0;
    String Name;
    SlotKinds SlotKind = SlotKinds::Default;
    SectorSlotPos PositionOnSector;
    int32_t Width = 0;
    int32_t Height = 0;

    SceneLayer Layer() const noexcept {
        return SlotKind == SlotKinds::FutureMines ? SceneLayer::Future : SceneLayer::Default;
    }
};

/// The state of a building, which determines how it looks.
VANTREL_ENUM(BuildingState, int32_t, None = 0, Normal = 1, Broken = 2, Upgrading = 3, Notifying = 4)

/// The information about a building that the view needs. After each change of the building's level, the context creates
/// a new object.
class SectorBuildingInfo : public Object {
    VANTREL_OBJECT(SectorBuildingInfo)
    int64_t BuildingId = 0;
    int32_t TypeId = 0;
    int32_t Level = 0;
    SceneLayer Layer{};
    String FirstLvlSpriteName;
    String SpriteName;
    bool AnimationEnabled = false;
    SectorSlotPos InitialOffset;
    BuildingState InitState = BuildingState::None;
};

}
