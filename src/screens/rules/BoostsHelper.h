#pragma once

#include "base/Enum.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Resources;

/// How a running construction is finished earlier.
VANTREL_ENUM(BoostTypes, int32_t, BoostWithCrystals = 0, BoostWithItems = 1, FreeBoost = 2, HelpRequest = 3)

class BoostsHelper {
public:
    /// By what finishing at once costs.
    static BoostTypes GetBoostType(const Ref<const Resources>& price);
    static String GetBoostButtonText(BoostTypes type);
};

}
