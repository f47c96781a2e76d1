/*
 * Checks the bounds of drawn numbers and that equal seeds give equal draws.
 */
#include "system/Random.h"

#include "base/Exception.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(Random, StaysInItsRangeAndReachesAllOfIt) {
    const auto random = SeededRandom(1);
    std::set<int32_t> seen;
    // The upper bound is excluded, so 3 never appears.
    for (int i = 0; i < 200; ++i) seen.insert(random->Next(-2, 3));
    EXPECT_THAT(seen, testing::ElementsAre(-2, -1, 0, 1, 2));
    EXPECT_EQ(random->Next(7, 7), 7);
    EXPECT_THROW(random->Next(1, 0), ArgumentOutOfRangeException);
    bool low = false, high = false;
    // This range is wider than an int32_t can count.
    for (int i = 0; i < 100; ++i) (random->Next(INT32_MIN, INT32_MAX) < 0 ? low : high) = true;
    EXPECT_TRUE(low && high);
}

TEST(Random, RepeatsItselfForATest) {
    const auto draw = [](uint64_t seed) {
        // Replaces the system's generator until the lambda returns.
        const Using random(SeededRandom(seed));
        return System::Random().Next(1'000'000);
    };
    EXPECT_EQ(draw(5), draw(5));
    EXPECT_NE(draw(5), draw(6));
    EXPECT_NE(System::Random().NextBits(), System::Random().NextBits());
}

}
}
