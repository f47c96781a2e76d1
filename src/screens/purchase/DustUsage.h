#pragma once

#include <cstdint>

namespace vantrel {

/// Upgrades items of the player's hero. This costs dust.
class DustUsage {
public:
    /// Starts the upgrade if the player has enough dust. Otherwise offers a suitable pack of dust first.
    static void UpgradeItem(int64_t itemId);
};

}
