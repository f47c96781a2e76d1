/*
 * Checks that a scale finds the values at and around a key, and that scaling its prizes leaves the
 * originals alone.
 */
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/BonusScale.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

TEST(Scale, FindsTheNearestThreshold) {
    // The server can send the items in any order.
    const auto scale = FromNames<PointsScale>(R"({"Items":{"200":2,"300":3,"100":1}})");
    // The -1 is the default passed in and means that nothing was found. Key 100 is a threshold
    // itself and is both its own previous and next one, while 250 lies between 2 and 3.
    const struct {
        int64_t key;
        double previous, next, exact;
    } cases[] = {{50, -1, 1, -1}, {100, 1, 1, 1}, {250, 2, 3, -1}, {350, 3, -1, -1}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.key);
        EXPECT_EQ(scale->GetPrev(each.key, -1), each.previous);
        EXPECT_EQ(scale->GetNext(each.key, -1), each.next);
        EXPECT_EQ(scale->Get(each.key, -1), each.exact);
    }
    const auto values = scale->Values();
    EXPECT_EQ(std::vector(values.begin(), values.end()), (std::vector<double>{1, 2, 3}));
    double value = 7;
    EXPECT_FALSE(PointsScale().TryGetNext(1, value));
    // A failed search overwrites the 7 with 0.
    EXPECT_EQ(value, 0);
}

TEST(Scale, ScalesCopiesOfItsPrizes) {
    const auto prize = New<UserPrize>();
    prize->Resources = Resources::FromMoney(5);
    const auto scale = New<BonusScale>();
    scale->Add(1, {prize});
    const auto half = scale->ScaleBonuses(0.5);
    EXPECT_EQ(half->Items[1][0]->Resources->Money, 2);
    // A negative factor keeps the same prize object instead of making a scaled copy.
    EXPECT_EQ(scale->ScaleBonuses(-1)->Items[1][0], prize);
    EXPECT_EQ(scale->Items[1][0], prize);
    EXPECT_EQ(prize->Resources->Money, 5);
}

}
}
