/*
 * Tests comparisons with tolerance, rounding to a number of digits, angles and vector helpers. The
 * functions are called directly with fixed numbers and share no state, so the tests can run in any
 * order.
 */
#include "core/MathHelper.h"

namespace vantrel {
namespace {

TEST(MathHelper, ComparesWithZero) {
    // The smallest positive double is the whole tolerance: one such step still counts as zero, two
    // don't.
    constexpr double Smallest = std::numeric_limits<double>::denorm_min();
    EXPECT_TRUE(MathHelper::IsZero(-Smallest));
    EXPECT_FALSE(MathHelper::IsZero(2 * Smallest));
    EXPECT_FALSE(MathHelper::IsGreaterThanZero(Smallest));
    EXPECT_TRUE(MathHelper::IsGreaterThanZero(2 * Smallest));
    EXPECT_TRUE(MathHelper::IsZeroOrLess(0));
    EXPECT_FALSE(MathHelper::IsZeroOrLess(1e-300));
    EXPECT_TRUE(MathHelper::IsEquals(0.1f, 0.1f));
    EXPECT_FALSE(MathHelper::IsEquals(0.1f, std::nextafter(0.1f, 1.0f)));
}

TEST(MathHelper, Rounds) {
    EXPECT_DOUBLE_EQ(MathHelper::RoundToLower(2.567, 2), 2.56);
    EXPECT_DOUBLE_EQ(MathHelper::RoundToHigher(2.561, 2), 2.57);
    EXPECT_DOUBLE_EQ(MathHelper::RoundToLower(-2.5, 0), -3);
    // Negative digits round places before the point: 1234 becomes 12.34, then 13, then 1300.
    EXPECT_DOUBLE_EQ(MathHelper::RoundToHigher(1234.0, -2), 1300);
    EXPECT_EQ(MathHelper::RoundToLower(2.567f, 2), 256.0f / 100.0f);
}

TEST(MathHelper, ClampAngle) {
    // The result is the nearest end of the range and may lie beyond 360. For example, -30 is 330,
    // which is nearer to 0 than to 90, so it becomes 360. The range from 300 to 60 passes through
    // zero, so 45 stays as it is.
    const struct {
        float value, min, max, result;
    } cases[] = {
        {-30, 0, 90, 360}, {45, 300, 60, 45}, {180, 300, 60, 60}, {725, 0, 10, 5}, {350, 10, 20, 370}, {100, 0, 90, 90},
    };
    for (const auto& c : cases) EXPECT_FLOAT_EQ(MathHelper::ClampAngle(c.value, c.min, c.max), c.result) << c.value;
}

TEST(MathHelper, Vectors) {
    // The first vector is too short to normalize and becomes zero. The second has length 5, so x
    // becomes 3 / 5.
    Vector3 small = {0, 0, 0.000001f}, long5 = {3, 0, 4}, cross;
    MathHelper::NormalizeFast(small);
    MathHelper::NormalizeFast(long5);
    EXPECT_EQ(small, Vector3());
    EXPECT_FLOAT_EQ(long5.x, 0.6f);
    MathHelper::CrossFast({1, 0, 0}, {0, 1, 0}, cross);
    EXPECT_EQ(cross, (Vector3{0, 0, 1}));

    const Vector3 a = {0, 0, 0}, b = {10, 0, 0};
    EXPECT_EQ(MathHelper::GetHeightPoint({-1, 5, 0}, a, b), a);
    EXPECT_EQ(MathHelper::GetHeightPoint({11, 5, 0}, a, b), b);
    EXPECT_EQ(MathHelper::GetHeightPoint({4, 5, 0}, a, b), (Vector3{4, 0, 0}));
    // Both ends are the same point, so there is no direction to project on and the result is that
    // point.
    EXPECT_EQ(MathHelper::GetHeightPoint({4, 5, 0}, a, a), a);
}

}
}
