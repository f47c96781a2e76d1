#include <gtest/gtest.h>

#include "view/shell/TooltipPopup.h"

namespace vantrel {
namespace {

TEST(TooltipTest, TheBubbleStaysInTheRoomAndAboveItsArrow) {
    struct {
        float arrow, bubble, middle;
    } const cases[] = {
        {500, 300, 500},  // just in the middle
        {560, 300, 500},  // still covered from there
        {640, 300, 500},  // up to its very edge
        {641, 300, 641},
        {100, 300, 150},  // at the left end
        {150, 300, 150},
        {950, 300, 850},  // at the right end
    };
    for (const auto& each : cases)
        EXPECT_EQ(TooltipPopup::PlaceBubble(each.arrow, 20, each.bubble, 1000), each.middle) << each.arrow;
}

}
}
