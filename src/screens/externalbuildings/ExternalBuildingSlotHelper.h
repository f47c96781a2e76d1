#pragma once

#include "base/Action.h"

namespace vantrel {

/// Each external building that stands on the map takes a slot.
class ExternalBuildingSlotHelper {
public:
    /// Runs `validated` once there is a free one: now, or after the player has got another with an item. Otherwise he is told
    /// what he needs.
    static void ValidateSlotsAndExecute(const Action<>& validated);
};

}
