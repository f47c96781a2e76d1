#pragma once

#include <cstdint>
#include <string_view>

#include "base/String.h"

namespace vantrel {

/// The render layers: a node is on one of 32, and a camera draws some of them. Known by name; numbers are given in the
/// order in which the names come up.
class Layers {
public:
    /// Number 0.
    static constexpr std::string_view Default = "Default";

    /// Throws once all 32 are taken.
    static int32_t Number(std::string_view name);
    /// Absent for a number that has none.
    static String Name(int32_t number);
    /// The bit of this layer, for masks.
    static uint32_t Mask(std::string_view name) { return 1u << Number(name); }
};

}
