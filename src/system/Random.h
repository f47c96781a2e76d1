#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// Returns random numbers, for example for animations, or to choose one of several servers. Can be used by any thread.
/// Don't use these numbers for secrets, because others could predict them. Use `Vault` for secrets, and `Guid` for
/// identifiers.
class IRandom : public Interface {
public:
    virtual uint64_t NextBits() = 0;

    /// Returns a number from `from` to `to` - 1. Returns `from` if `to` equals `from`. Throws if `to` is smaller.
    int32_t Next(int32_t from, int32_t to);
    int32_t Next(int32_t to) { return Next(0, to); }
    /// Returns a number from 0 to less than 1.
    double NextDouble() { return static_cast<double>(NextBits() >> 11) * 0x1p-53; }
};

/// Creates a generator that returns the same numbers for the same seed.
Ref<IRandom> SeededRandom(uint64_t seed);

}
