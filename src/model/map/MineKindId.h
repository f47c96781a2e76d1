/*
 * Gives each kind of mine a fixed number.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(MineKindId, int32_t, Uranium = 0, Titanite = 1, Money = 2, GoldMoney = 3, Artifact = 4, Biochips = 5)

}
