#pragma once

#include <algorithm>
#include <cmath>
#include <ctime>
#include <functional>

namespace vantrel {

/// Measures how much longer some work takes if there are ten times as many items. Returns about 10 if the time grows
/// linearly, and about 100 if it grows with the square of the number. `prepare` creates this number of items and
/// returns the work to measure. Uses the processor time of the fastest of four runs.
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
/// If `TimesAsLong` returns more than this, the time doesn't grow linearly.
constexpr double MostForTen = 35;

}
