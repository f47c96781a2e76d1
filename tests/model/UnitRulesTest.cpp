#include "model/heroes/EffectData.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TradingPayload.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/sector/Troops.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using UnitRulesTest = PlayerFixture;

TEST_F(UnitRulesTest, RobberiesComeBackWithTime) {
    StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(R"({"yd":{},"sot":[],"ku":{"r":4}})"), {});
    SignIn(R"({"t":1772323200000,"wd":{}})");
    auto user = AppModel::EditUser();
    auto& units = user.Units();
    const auto hours = [&] {
        return (*units.NextAvailableRobberyDate() - user.RawGameData()->NormalizationTime).TotalHours();
    };
    EXPECT_TRUE(units.DecRobberyCounter());
    EXPECT_EQ(units.RobberyCounter(), 3);
    EXPECT_EQ(hours(), 6);
    while (units.RobberyCounter() > 0) EXPECT_TRUE(units.DecRobberyCounter());
    EXPECT_FALSE(units.DecRobberyCounter());
    EXPECT_EQ(hours(), 6);

    // An effect pays for some, and the one that ends first isn't the first to be used.
    user.RawGameData()->EffectData = JsonMain::FromJsonStr<EffectData>(R"({"s":[
        {"o":5,"z":5,"t":74,"s":1,"a":{"d":1772326800000,"u":1}},{"o":5,"z":5,"t":74,"s":16,"a":{"d":1772330400000,"u":1}},
        {"o":5,"z":5,"t":74,"a":{"d":1772323200000,"u":1}}]})");
    EXPECT_EQ(units.RobberyCounter(), 2);
    EXPECT_TRUE(units.DecRobberyCounter());
    EXPECT_EQ(user.Effect().EffectItems()[1]->ActiveState->UsageLeft, 0);
    EXPECT_TRUE(units.DecRobberyCounter());
    EXPECT_FALSE(units.DecRobberyCounter());
}

TEST_F(UnitRulesTest, ArmiesAreLimitedByTheirUpkeep) {
    Configure(
        R"("sot":[{"i":1,"ti":{"lc":[{"r":{"m":-0.5}}]}},{"i":1001,"ci":{"lc":[{"a":{"p":1000,"e":[100,200]}}]}}])");
    SignIn(R"({"hd":{"tl":[{"i":-1,"t":1001,"tci":{},"c":{"l":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto isReached = [&](int64_t count, int64_t target, const Ref<Troops>& fromBunker = nullptr) {
        TroopsPayload army;
        army.Troops = Troops::From(1, count);
        return user.Units().TroopsLimitIsReached(target, MapObjectTypeId::UserOrLocation, army, fromBunker);
    };
    EXPECT_FALSE(isReached(2001, 9));
    EXPECT_TRUE(isReached(2003, 9));
    EXPECT_TRUE(isReached(1500, 9, Troops::From(1, 503)));
    AppModel::LocationNotes().Update(JsonMain::FromJsonStr<LocationNote>(R"({"i":7,"t":{"l":2}})"));
    EXPECT_FALSE(isReached(400, -7));
    EXPECT_TRUE(isReached(403, -7));
}

TEST_F(UnitRulesTest, CaravansCarryOneResource) {
    Configure(R"("sot":[])");
    SignIn(
        R"({"ad":{"q":7,"c":5000},"rd":{"o":[{"o":{"c":2}}]},"wd":{"u":[{"o":5,"t":9,"pd":{"c":3}},{"o":9,"t":5,"pd":{"c":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto& units = user.Units();
    EXPECT_EQ(units.GetCaravanUsage(*Resources::FromUranium(12500)), 3);
    EXPECT_EQ(units.GetCaravanUsage(*New<Resources>()), 0);
    EXPECT_EQ(units.GetFreeCaravansCount(), 2);
}

TEST_F(UnitRulesTest, ResearchMakesCaravansFaster) {
    Configure(R"("sot":[{"i":1001,"ci":{"lc":[{"h":50}]}}])");
    SignIn(R"({"hd":{"tl":[{"i":-1,"t":1001,"tci":{},"c":{"l":1}}]}})");
    TradingPayload caravan;
    caravan.CaravanSpeed = 10;
    // Without this feature, the server sends a speed that contains the bonus.
    for (const auto& [feature, speed] : {std::pair{R"(us:{"nc":false})", 10.0}, {R"(us:{"nc":true})", 15.0}}) {
        SetFeatures({feature});
        EXPECT_EQ(AppModel::ReadUser().Units().GetSpeed(caravan, false), speed) << feature;
    }
}

}
}
