#include <gtest/gtest.h>

#include "view/shell/TooltipPopup.h"

namespace vantrel {
namespace {

TEST(TooltipTest, TheBubbleStaysInTheRoomAndAboveItsArrow) {
    struct {
        float arrow, bubble, middle;
    } const cases[] = {
        {500, 300, 500},  // The arrow is in the middle of the bubble.
        {560, 300, 500},  // The bubble still touches the arrow.
        {640, 300, 500},  // Only the edge of the bubble touches the arrow.
        {641, 300, 641},
        {100, 300, 150},  // at the left edge of the screen
        {150, 300, 150},
        {950, 300, 850},  // at the right edge of the screen
    };
    for (const auto& each : cases)
        EXPECT_EQ(TooltipPopup::PlaceBubble(each.arrow, 20, each.bubble, 1000), each.middle) << each.arrow;
}

}
}
