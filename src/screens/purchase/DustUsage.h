#pragma once

#include <cstdint>

namespace vantrel {

/// Improves what the player's hero has. The dust for it may first have to come out of packs.
class DustUsage {
public:
    /// Offers the pack that fits best while some is missing, and begins once there is enough.
    static void UpgradeItem(int64_t itemId);
};

}
