/*
 * Checks that a prize reaches the player in full and can be taken back without a trace, and that
 * VIP levels follow the points and the player's level. Giving returns an undo record, which is
 * passed back together with the same prize or points to reverse it. For prizes, the tests compare
 * the whole player as text before and after, so a leftover in any written field shows up.
 */
#include "model/economy/ShopWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserPrize.h"
#include "model/settings/HeroSettings.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class PrizeTest : public PlayerFixture {
protected:
    /// Item 7 expires after an hour. Item 502 starts VIP or extends it by a day. The player gets it for each VIP level.
    /// VIP needs the player's level 3.
    PrizeTest() {
        // The player starts at level 2 with 100 experience, and 200 are needed for level 3. The
        // LifeTime of item 7 is in units of 100 nanoseconds, so 36000000000 is one hour.
        Configure(
            R"("UserLevelData":{"PointsForLevel":[0,100,200,300]},
               "VipData":{"VipLevels":[
                   {"Level":1,"PointsToGet":10},{"Level":2,"PointsToGet":20},{"Level":3,"PointsToGet":30}]},
               "BoostLimitHours":48,
               "BlackMarketData":{"Items":[
                   {"Id":7,"LifeTime":36000000000},
                   {"Id":8,"ActivateImmediately":true,
                    "ResourcesBoostData":{"Resources":{"Titanite":25},"DurationSeconds":60}},
                   {"Id":9,"ActivateImmediately":true,
                    "ResourcesBoostData":{"Resources":{"Titanite":25},"DurationSeconds":60}},
                   {"Id":502,"ActivateImmediately":true,"VipActivatorData":{"DurationSeconds":86400}}]},
               "SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":0}},{"Id":9033,"TroopsInfo":{"GroupId":20}}])");
        SetFeatures({"vip", "vip_user_required_level:3", SignInParameter<DragonSettings>("ds", R"({"Enabled":1})")});
        // Set before signing in and equal to the player's NormalizationTime, so no time has passed
        // for the new player.
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(1000000));
        SignIn(
            R"({"NormalizationTime":1000000,
                "Account":{"Level":2,"Experience":100,"Resources":{"GoldMoney":5},"LevelUpPoints":1},
                "ConstructionData":{"ResourceMiningBoosts":[]},
                "TroopsData":{"Troops":{"CountByType":{"1":10}},"MissileStorage":{"CountByType":{}}},"SkillData":{},
                "DragonData":{"Resources":{}},"BlackMarketData":{"BoxesItems":{}},"WorldData":{},
                "CitySkinsData":{"PurchasedSkinTypeIds":[],"TemporarySectorSkinData":{"SkinBoxes":{}}}})");
    }
    static String State() { return ToNames(AppModel::ReadUser().RawGameData()); }
    static const UserVipData& Vip() { return *AppModel::ReadUser().RawGameData()->VipData; }
    /// Returns how many days VIP lasts, or 0 if VIP isn't active.
    static double VipDays() {
        return Vip().ActiveState ? (Vip().ActiveState->EndTime - Vip().ActiveState->StartTime).TotalDays() : 0;
    }
};

TEST_F(PrizeTest, IsTakenBackAsItWasGiven) {
    const String before = State();
    // Has many kinds of rewards at once, including two identical skins, because each kind has to
    // be undone.
    const auto prize = FromNames<UserPrize>(
        R"({"Resources":{"GoldMoney":3},"Troops":{"CountByType":{"1":50,"9033":2}},"SkillPoints":4,"LevelUpPoints":2,
            "BlackMarketItems":{"7":3},"DragonResources":{"Jade":5},"DragonPoints":6,
            "TemporarySkins":[{"SkinTemplateId":5,"SkinTypeId":8},{"SkinTemplateId":5,"SkinTypeId":8}]})");
    auto user = AppModel::EditUser();
    const auto undo = user.Shop().GivePrize(*prize);
    // The 50 soldiers join the 10 that are there, which makes 60. The three items expire at
    // 1000000 + 3600000 = 4600000 milliseconds.
    for (const char* part :
         {R"("1":60)", R"("9033":2)", R"("Jade":5)", R"("7":{"Count":3,"ExpiryDates":[4600000,4600000,4600000]})"})
        EXPECT_THAT(std::string(State()), testing::HasSubstr(part));
    EXPECT_NE(State(), before);
    user.Shop().UndoGivePrize(*undo, *prize);
    EXPECT_EQ(State(), before);
}

/// The second boost extends the first, so they must be undone in reverse order.
TEST_F(PrizeTest, BoostsAreTakenBackLastToFirst) {
    auto user = AppModel::EditUser();
    const String before = State();
    const auto prize = FromNames<UserPrize>(R"({"BlackMarketItems":{"8":1,"9":1}})");
    const auto undo = user.Shop().GivePrize(*prize);
    // Without this check, the comparison at the end would also pass if the prize had done nothing.
    EXPECT_NE(State(), before);
    user.Shop().UndoGivePrize(*undo, *prize);
    EXPECT_EQ(State(), before);
}

TEST_F(PrizeTest, VipPointsWaitForTheRequiredLevel) {
    auto user = AppModel::EditUser();
    // 25 points are enough for VIP level 2, but the player's level 2 is below the required 3, so
    // the points are kept without effect.
    user.Vip().AddPoints(25);
    EXPECT_EQ(Vip().VipLevel, 0);

    // 100 + 150 = 250 experience lifts the player to level 3. The waiting points now count, and
    // VIP levels 1 and 2 are reached together. Each brings a day.
    const auto undo = user.Experience().AddPoints(150, false);
    EXPECT_EQ(Vip().VipLevel, 2);
    EXPECT_EQ(VipDays(), 2);

    // A further level extends VIP.
    const auto more = user.Vip().AddPoints(5);
    EXPECT_EQ(Vip().VipLevel, 3);
    EXPECT_EQ(VipDays(), 3);
    // Takes the points back from 30 to 25. The third level goes, and so does the day that came
    // with it.
    user.Vip().UndoAddPoints(*more, 5);
    EXPECT_EQ(Vip().VipLevel, 2);
    EXPECT_EQ(VipDays(), 2);
}

}
}
