#pragma once

#include <cstdint>

namespace vantrel {

/// Generates pseudo-random numbers. Client and server get the same sequence from the same seed. Don't use it for
/// secrets.
class SocialPseudoRandom {
public:
    /// Generates numbers below `max`. 0 means no limit.
    constexpr SocialPseudoRandom(uint32_t seed, uint32_t max) noexcept : _next(seed), _max(max) {}

    constexpr uint32_t Next() noexcept {
        _next = _next * 1103515245 + 12345;
        const uint32_t number = _next >> 16;
        return _max ? number % _max : number;
    }

private:
    uint32_t _next;
    const uint32_t _max;
};

}
