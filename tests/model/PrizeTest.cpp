#include "model/economy/ShopWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserPrize.h"
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class PrizeTest : public PlayerFixture {
protected:
    /// Item 7 lasts an hour; 502, which VIP levels bring, opens VIP or prolongs it by a day. VIP is from level 3 on.
    PrizeTest() {
        Configure(R"("ld":{"p":[0,100,200,300]},"vd":{"l":[{"l":1,"p":10},{"l":2,"p":20},{"l":3,"p":30}]},
            "blhs":48,"bk":{"i":[{"i":7,"h":36000000000},{"i":8,"ia":true,"n":{"r":{"t":25},"d":60}},
            {"i":9,"ia":true,"n":{"r":{"t":25},"d":60}},{"i":502,"ia":true,"a":{"d":86400}}]},
            "sot":[{"i":1,"ti":{"g":0}},{"i":9033,"ti":{"g":20}}])");
        SetFeatures({"vip", "vip_user_required_level:3", R"(ds:{"e":1})"});
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(1000000));
        SignIn(
            R"({"t":1000000,"a":{"l":2,"x":100,"r":{"g":5},"v":1},"ad":{"m":[]},"td":{"r":{"t":{"1":10}},"m":{"t":{}}},
            "sa":{},"dr":{"d":{}},"bm":{"bmi":{}},"wd":{},"sk":{"p":[],"t":{"s":{}}}})");
    }
    static String State() { return JsonMain::ToJsonStr(AppModel::ReadUserOrUseCurrent().RawGameData()); }
    static const UserVipData& Vip() { return *AppModel::ReadUserOrUseCurrent().RawGameData()->VipData; }
    /// Days that VIP still lasts; 0 when it isn't active.
    static double VipDays() {
        return Vip().ActiveState ? (Vip().ActiveState->EndTime - Vip().ActiveState->StartTime).TotalDays() : 0;
    }
};

TEST_F(PrizeTest, IsTakenBackAsItWasGiven) {
    const String before = State();
    const auto prize = JsonMain::FromJsonStr<UserPrize>(R"({"r":{"g":3},"t":{"t":{"1":50,"9033":2}},"s":4,"lu":2,
        "b":{"7":3},"n":{"j":5},"p":6,"f":[{"a":5,"i":8},{"a":5,"i":8}]})");
    auto user = AppModel::EditUser();
    const auto undo = user.Shop().GivePrize(*prize);
    for (const char* part : {R"("1":60)", R"("9033":2)", R"("j":5)", R"("7":{"c":3,"e":[4600000,4600000,4600000]})"})
        EXPECT_THAT(std::string(State()), testing::HasSubstr(part));
    EXPECT_NE(State(), before);
    user.Shop().UndoGivePrize(*undo, *prize);
    EXPECT_EQ(State(), before);
}

/// The second one prolongs the first.
TEST_F(PrizeTest, BoostsAreTakenBackLastToFirst) {
    auto user = AppModel::EditUser();
    const String before = State();
    const auto prize = JsonMain::FromJsonStr<UserPrize>(R"({"b":{"8":1,"9":1}})");
    const auto undo = user.Shop().GivePrize(*prize);
    EXPECT_NE(State(), before);
    user.Shop().UndoGivePrize(*undo, *prize);
    EXPECT_EQ(State(), before);
}

TEST_F(PrizeTest, VipPointsWaitForTheRequiredLevel) {
    auto user = AppModel::EditUser();
    user.Vip().AddPoints(25);
    EXPECT_EQ(Vip().VipLevel, 0);

    const auto undo = user.Experience().AddPoints(150, false);
    EXPECT_EQ(Vip().VipLevel, 2);
    EXPECT_EQ(VipDays(), 2);

    // A further level makes it longer.
    const auto more = user.Vip().AddPoints(5);
    EXPECT_EQ(Vip().VipLevel, 3);
    EXPECT_EQ(VipDays(), 3);
    user.Vip().UndoAddPoints(*more, 5);
    EXPECT_EQ(Vip().VipLevel, 2);
    EXPECT_EQ(VipDays(), 2);
}

}
}
