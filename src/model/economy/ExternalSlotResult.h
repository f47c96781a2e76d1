#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Troops;
enum class ExternalBuildingTypeId : int32_t;

/// The result of a battle at an outpost.
class ExternalSlotResult : public Object {
    VANTREL_OBJECT(ExternalSlotResult)
    int32_t SlotId = 0;
    ExternalBuildingTypeId BuildingTypeId{};
    int32_t Level = 0;
    std::optional<double> ScrewsForDestruction;  // the screws that the attacker has won
    Ref<Troops> TroopsInSlot;
};

}
