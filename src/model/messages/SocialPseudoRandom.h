#pragma once

#include <cstdint>

namespace vantrel {

/// The same numbers from the same seed, on every side. Not for secrets.
class SocialPseudoRandom {
public:
    /// Numbers below `max`; 0 sets no bound.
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
