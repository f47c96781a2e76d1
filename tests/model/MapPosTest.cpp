/*
 * Pins down the arithmetic of map positions, rectangles and blocks, above all how it rounds and
 * what happens below zero. Other map code relies on these conventions to find blocks and pack
 * their IDs.
 */
#include "base/Exception.h"
#include "model/map/MapManager.h"

namespace vantrel {
namespace {

TEST(MapPos, EqualsByValueInBothForms) {
    const auto pos = New<MapPos>(3, -4);
    EXPECT_TRUE(pos->Equals(*New<MapPos>(3, -4)));
    EXPECT_FALSE(pos->Equals(*New<MapPos>(-4, 3)));
    EXPECT_TRUE(pos == MapPosStruct(3, -4));
    EXPECT_FALSE(Ref<MapPos>() == MapPosStruct());
    EXPECT_TRUE(Ref<MapPos>() != MapPosStruct());
    EXPECT_EQ(pos->DistanceTo(MapPos()), 5);
}

TEST(MapPos, ScalingCutsTowardZero) {
    // 1.5 becomes 1 and -1.5 becomes -1; rounding down would give -2.
    EXPECT_EQ(MapPosStruct(3, -3) * 0.5f, MapPosStruct(1, -1));
    EXPECT_TRUE((MapPosStructFloat(1.5f, -1.5f) * 1).Equals({1, -1}));
    EXPECT_TRUE((MapPosStructFloat(1.5f, -1.5f) / 1).Equals({1.5f, -1.5f}));
}

TEST(MapRect, IsBuiltAroundACellAndScaled) {
    // Sizes 5 and 4 both reach 2 cells to each side.
    EXPECT_EQ(MapRectStruct(MapPosStruct(10, 10), 5, 4), MapRectStruct(8, 12, 8, 12));
    EXPECT_EQ(MapRectStruct(-3, 0, 0, 0).Center(), MapPosStruct(-1, 0));
    // Rectangles grow when rounded: 2.5 becomes 3 and -2.5 becomes -3.
    EXPECT_EQ(MapRectStruct(5, -5, 0, 4) / 2, MapRectStruct(3, -3, 0, 2));
    EXPECT_EQ(MapRectStruct(MapRect(1, 2, 3, 4)), MapRectStruct(1, 3, 2, 4));
}

TEST(MapRect, IntersectsOnlyWhatHasACornerInside) {
    const MapRectStruct rect(0, 10, 0, 10);
    EXPECT_TRUE(rect.Intersects({10, 20, 10, 20}));
    EXPECT_FALSE(rect.Intersects({-5, 15, -5, 15}));  // encloses the rectangle
    EXPECT_FALSE(rect.Intersects({-5, 15, 4, 6}));    // crosses the rectangle
}

TEST(MapManager, BlocksReachBelowZero) {
    // Blocks round down, so -1 is in block -1, not 0.
    const int32_t cells[][2] = {{19, 0}, {20, 1}, {-1, -1}, {-20, -1}, {-21, -2}};
    for (const auto& [cell, block] : cells) EXPECT_EQ(MapManager::ConvertPosToBlockPos(cell, 20), block) << cell;
    EXPECT_TRUE(MapManager::ConvertBlockToMapRect({-1, 2}, 20)->Equals(MapRect(-20, 40, -1, 59)));
    const auto blocks = MapManager::GetBlocks({-1, 0, 0, 25}, 20);
    ASSERT_EQ(blocks.Count(), 4);
    // Y runs fastest: the second block has the same X.
    EXPECT_TRUE(blocks[1] == MapPosStruct(-1, 1));
}

TEST(MapManager, BlockIdsHoldTwoNumbers) {
    // X fills the upper 16 bits: 1 * 65536 + 2. Each half is signed, so 32768 doesn't fit.
    EXPECT_EQ(MapPosBlockExtensions::GetBlockId(1, 2), 65538);
    EXPECT_EQ(MapPosBlockExtensions::GetBlockId(-1, -1), -1);
    EXPECT_TRUE(MapPosBlockExtensions::FromBlockId(-1, 20) == MapPosStruct(-20, -20));
    EXPECT_THROW(MapPosBlockExtensions::GetBlockId(32768, 0), OverflowException);
}

}
}
