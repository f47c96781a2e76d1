#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Troops;
enum class ExternalBuildingTypeId : int32_t;

/// What a battle did to an external slot.
class ExternalSlotResult : public Object {
    VANTREL_OBJECT(ExternalSlotResult)
    int32_t SlotId = 0;
    ExternalBuildingTypeId BuildingTypeId{};
    int32_t Level = 0;
    std::optional<double> ScrewsForDestruction;  // won by the attacker
    Ref<Troops> TroopsInSlot;
};

}
