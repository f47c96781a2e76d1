#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"
#include "model/map/MapId.h"

namespace vantrel {

class MapPos;
enum class ExternalBuildingTypeId : int32_t;
enum class ExternalSlotKindId : int32_t;

class ExternalBuildingInfo : public Object {
    VANTREL_OBJECT(ExternalBuildingInfo)
    bool IsBroken = false;
    bool IsDeploying = false;
    ExternalBuildingTypeId BuildingTypeId{};
    int32_t Level = 0;

    ExternalBuildingInfo() = default;
    ExternalBuildingInfo(ExternalBuildingTypeId typeId, int32_t level, bool isBroken, bool isDeploying) noexcept
        : IsBroken(isBroken), IsDeploying(isDeploying), BuildingTypeId(typeId), Level(level) {}
    bool IsActive() const noexcept { return !IsBroken && !IsDeploying; }
    bool IsRobot() const noexcept;
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// A slot on the map with a player's outpost. It contains only the data that other players can see.
class ExternalSlotNote : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(ExternalSlotNote)
    int32_t SlotId = 0;
    Ref<vantrel::MapPos> MapPos;
    ExternalSlotKindId KindId{};
    Ref<ExternalBuildingInfo> BuildingInfo;
    int64_t UserId = 0;  // the owner, set by the `UserNote` that contains this object

    MapId GetMapId() const override { return MapId(UserId, SlotId); }
    /// Compares all data that the server sends. So it ignores `UserId`, which only the client sets.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
