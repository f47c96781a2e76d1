#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/Object.h"
#include "core/CachedList.h"
#include "model/map/MapId.h"

namespace vantrel {

class ExternalBuilding;
class MapPos;
class UserEditGuard;

VANTREL_ENUM(ExternalSlotKindId, int32_t, Building = 0)

/// A slot on the world map that is occupied by an outpost of the player.
class ExternalSlot : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(ExternalSlot)
    int32_t Id = 0;
    Ref<MapPos> Pos;
    ExternalSlotKindId KindId{};
    bool IsAllocating = false;

    int32_t Key() const noexcept { return Id; }
    MapId GetMapId() const override;
};

class ExternalBuildingsData : public Object {
    VANTREL_OBJECT(ExternalBuildingsData)
    double Screws = 0;
    int32_t NextBuildingId = 0;
    List<Ref<ExternalBuilding>> Buildings;  // including those in storage
};

class ExternalSlotsData : public Object {
    VANTREL_OBJECT(ExternalSlotsData)
    int32_t NextSlotId = 0;
    CachedList<ExternalSlot, int32_t> Slots;  // the occupied slots
    Ref<ExternalBuildingsData> BuildingsData;
    int32_t AdditionalSlotsCount = 0;  // received from items
    int32_t OccupiedAdditionalSlotsCount = 0;

    void Update(UserEditGuard& user, const Ref<ExternalSlotsData>& other);
};

}
