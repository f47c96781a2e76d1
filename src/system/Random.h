#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// Random numbers for play and for spreading load, from any thread. Secrets come from `Vault`, ids from `Guid`.
class IRandom : public Interface {
public:
    virtual uint64_t NextBits() = 0;

    /// From `from` up to and without `to`. Throws when `to` is the smaller; an empty range gives `from`.
    int32_t Next(int32_t from, int32_t to);
    int32_t Next(int32_t to) { return Next(0, to); }
    /// From 0 up to and without 1.
    double NextDouble() { return static_cast<double>(NextBits() >> 11) * 0x1p-53; }
};

/// The same numbers for the same seed.
Ref<IRandom> SeededRandom(uint64_t seed);

}
