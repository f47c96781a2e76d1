/*
 * Checks how a prize made of two parts becomes a single one. Amounts are added up, while the
 * display places are taken from the primary part first and filled up from the secondary part. The
 * result must be separate from both parts, since they are read again afterwards.
 */
#include "model/market/UnitedPrize.h"

#include "model/market/UserPrizeOrder.h"
#include "model/player/UserPrize.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

TEST(UnitedPrize, CombinesThePlacesOfBothParts) {
    const auto prize = New<UnitedPrize>();
    prize->PrimaryPrize = New<UserPrize>();
    prize->PrimaryPrize->SkillPoints = 2;
    prize->PrimaryPrize->Order =
        FromNames<UserPrizeOrder>(R"({"ResourcesGoldOrder":1,"BlackMarketItemsOrder":{"7":2}})");
    prize->SecondaryPrize = New<UserPrize>();
    prize->SecondaryPrize->SkillPoints = 3;
    const auto secondary = FromNames<UserPrizeOrder>(
        R"({"ResourcesGoldOrder":5,"SkillPointsOrder":3,"BlackMarketItemsOrder":{"7":9,"8":4},"TroopsOrder":{"1":6}})");
    prize->SecondaryPrize->Order = secondary;

    const auto sum = prize->ToUserPrize();
    EXPECT_EQ(sum->SkillPoints, 5);
    // Both parts place the gold, 1 and 5, and the primary one wins. The same holds for each item:
    // 7 keeps 2 instead of 9, while 8 comes from the secondary part.
    EXPECT_EQ(sum->Order->ResourcesGoldOrder, 1);
    EXPECT_EQ(sum->Order->SkillPointsOrder, 3);
    EXPECT_EQ(sum->Order->BlackMarketItemsOrder[7], 2);
    EXPECT_EQ(sum->Order->BlackMarketItemsOrder[8], 4);
    EXPECT_EQ(sum->Order->TroopsOrder[1], 6);

    // Filling the gaps must not write into the primary part's own order.
    EXPECT_FALSE(prize->PrimaryPrize->Order->SkillPointsOrder);
    EXPECT_FALSE(prize->PrimaryPrize->Order->BlackMarketItemsOrder.ContainsKey(8));
    prize->PrimaryPrize = nullptr;
    const auto part = prize->ToUserPrize();
    EXPECT_EQ(part->SkillPoints, 3);
    // Even with one part left, the order is a copy. Merge, in contrast, hands back the very object
    // if the other side is null.
    EXPECT_NE(part->Order, secondary);
    EXPECT_EQ(part->Order->BlackMarketItemsOrder[7], 9);
    EXPECT_EQ(UnitedPrize::Merge(nullptr, prize), prize);
}

}
}
