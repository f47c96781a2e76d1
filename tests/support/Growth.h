#pragma once

#include <algorithm>
#include <cmath>
#include <ctime>
#include <functional>

namespace vantrel {

/// How many times as long it takes with ten times as many things: about 10 when each takes its time, and 100 when each
/// also looks at all others. `prepare` makes so many and gives the work with them; it is done a few times, and the
/// fastest counts, in processor time.
inline double TimesAsLong(int32_t count, const std::function<std::function<void()>(int32_t)>& prepare) {
    const auto secondsWith = [&](int32_t things) {
        const auto work = prepare(things);
        double least = INFINITY;
        for (int i = 0; i < 4; ++i) {
            const auto now = [] {
                timespec time;
                clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
                return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
            };
            const double start = now();
            work();
            least = std::min(least, now() - start);
        }
        return least;
    };
    return secondsWith(count * 10) / secondsWith(count);
}
/// Above it something looks at all others each time.
constexpr double MostForTen = 35;

}
