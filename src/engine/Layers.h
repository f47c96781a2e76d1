#pragma once

#include <cstdint>
#include <string_view>

#include "base/String.h"

namespace vantrel {

/// The 32 layers for drawing. Each node is on one layer, and each camera draws some of the layers. Layers have names. A
/// name gets the next free number when it is first used.
class Layers {
public:
    /// The layer with number 0.
    static constexpr std::string_view Default = "Default";

    /// Returns the number of the layer with this name. Throws if the name is new and all 32 numbers are in use.
    static int32_t Number(std::string_view name);
    /// Returns the name of the layer with this number. Returns null if the number has no name.
    static String Name(int32_t number);
    /// Returns a mask in which only the bit of this layer is set.
    static uint32_t Mask(std::string_view name) { return 1u << Number(name); }
};

}
