#include "base/text/Format.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// It is the time 1000 for the player 5. Black-market item 9 has an effect that runs twice side by side.
class EffectTest : public PlayerFixture {
protected:
    EffectTest() { Configure(R"("sot":[],"bk":{"i":[{"i":9,"ed":{"e":8,"m":2}}]})"); }

    static void Start(const std::string& effects, const std::string& more = "") {
        SignIn((R"({"t":1000,"ef":{"s":[)" + effects + "]}" + more + "}").c_str());
    }
    static Ref<EffectItem> Effect(const char* json) { return JsonMain::FromJsonStr<EffectItem>(String(json)); }
    static int32_t PowerOf(const Ref<EffectItem>& effect) {
        return effect ? static_cast<int32_t>(*effect->ActiveState->Power) : 0;
    }
};

TEST_F(EffectTest, CountWhileTheyAreActive) {
    Start(R"({"o":5,"z":5,"t":8,"a":{"d":1001,"v":10}},{"o":5,"z":7,"t":8,"s":2,"a":{"d":9000,"v":15}},
             {"o":5,"z":5,"t":8,"a":{"d":1000,"v":100}},{"o":5,"z":5,"t":8,"a":{"d":9000}})",
          R"(,"ad":{"rc":[{"t":9,"s":1,"p":20,"d":2000},{"t":8,"p":10,"d":2000}],"m":[{"t":5,"p":30,"d":2000}]})");
    const auto user = AppModel::ReadUser();
    const auto& effects = user.Effect();
    EXPECT_EQ(effects.GetPowerEffect(EffectTypeId::UserAttackPowerBonus), 25);
    EXPECT_EQ(effects.GetPowerEffect(EffectTypeId::MoneyConsumptionReduce), 30);
    EXPECT_EQ(effects.GetActiveEffectsAppliedToCurrentUser().Count(), 2);
    EXPECT_EQ(effects.GetAllActiveEffects(true, true).Count(), 6);
    EXPECT_EQ(effects.GetAllActiveEffects(false, true, {EffectSource::BlackMarketItem}).Count(), 4);
}

TEST_F(EffectTest, AreFoundBySource) {
    constexpr auto Type = EffectTypeId::UserAttackPowerBonus;
    constexpr auto Item = EffectSource::BlackMarketItem;
    Start(
        R"({"o":5,"z":5,"t":8,"s":2,"i":7,"a":{"d":9000,"v":1}},{"o":5,"z":5,"t":8,"s":1,"i":8,"a":{"d":9000,"v":2}})");
    const auto user = AppModel::ReadUser();
    const auto find = [&](std::optional<int32_t> itemId, bool unless) {
        return PowerOf(user.Effect().GetActiveEffectForCurrentUser(Type, Item, itemId, unless));
    };
    EXPECT_EQ(PowerOf(user.Effect().GetActiveEffectForCurrentUser(Type)), 1);
    EXPECT_EQ(find({}, false), 2);
    EXPECT_EQ(find({}, true), 1);
    EXPECT_EQ(find(7, false), 0);
    EXPECT_EQ(find(8, false), 2);
}

TEST_F(EffectTest, ANewOneContinuesWhatItMatches) {
    const char* const running = R"({"o":5,"z":5,"t":8,"f":{"i":3},"a":{"i":4,"d":9000,"v":1}})";
    const struct {
        const char* Added;
        std::vector<int32_t> Powers;
    } cases[] = {
        {R"({"o":5,"z":5,"t":8,"s":1,"a":{"i":5,"v":2}})", {2}},
        {R"({"o":5,"z":5,"t":8,"i":1,"a":{"i":5,"v":2}})", {1, 2}},
        {R"({"o":5,"z":7,"t":8,"a":{"i":5,"v":2}})", {1, 2}},
        {R"({"o":5,"z":5,"t":9,"a":{"i":4,"v":2}})", {2}},           // the same state
        {R"({"o":5,"z":5,"t":8,"a":{"i":5,"c":9,"v":2}})", {1, 2}},  // runs beside it
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Added);
        AppModel::Reset();
        Start(running);
        auto user = AppModel::EditUser();
        user.Effect().AddOrMergeEffect(Effect(each.Added));
        std::vector<int32_t> powers;
        for (const auto& effect : user.Effect().EffectItems()) powers.push_back(PowerOf(effect));
        EXPECT_EQ(powers, each.Powers);
        EXPECT_EQ(!user.Effect().EffectItems()[0]->FinishedState, each.Powers.size() == 1);
    }
}

TEST_F(EffectTest, ANewOneFirstTakesThePlaceOfOneThatHasEnded) {
    Start(R"({"o":5,"z":5,"t":8,"f":{"i":3}},{"o":5,"z":5,"t":8,"a":{"i":4,"d":9000,"v":1}})");
    auto user = AppModel::EditUser();
    const auto powers = [&] {
        return String::Join(" ", user.Effect().EffectItems().Select([](const auto& effect) {
            return Format("{0}", PowerOf(effect));
        }));
    };
    user.Effect().AddOrMergeEffect(Effect(R"({"o":5,"z":5,"t":8,"a":{"i":5,"c":9,"d":9000,"v":2}})"));
    EXPECT_EQ(powers(), "2 1");
    user.Effect().AddOrMergeEffect(Effect(R"({"o":5,"z":5,"t":8,"a":{"i":6,"c":9,"d":9000,"v":3}})"));
    EXPECT_EQ(powers(), "2 3");  // no more may run
}

TEST_F(EffectTest, GoWhenTheyAreOver) {
    Start(R"({"o":5,"z":5,"t":39,"s":128,"a":{"d":900}},{"o":5,"z":5,"t":39,"s":1,"a":{"d":9000}},
             {"o":5,"z":5,"t":8,"f":{"i":1}},{"o":5,"z":5,"t":9,"f":{"i":2},"n":{"i":3}})");
    auto user = AppModel::EditUser();
    user.Effect().RemoveWithSources(EffectTypeId::RobberedResourcesBonus, EffectSource::Subscription, false);
    EXPECT_EQ(user.Effect().EffectItems().Count(), 3);
    user.Effect().RemoveOutdatedStates();
    EXPECT_EQ(user.Effect().EffectItems().Count(), 2);
    EXPECT_FALSE(user.Effect().EffectItems()[1]->FinishedState);
}

TEST_F(EffectTest, TheShieldEndsWithAnAttackOnPlayers) {
    const struct {
        TroopsOrderId Order;
        MapObjectTypeId Target;
        bool IsShielded;
    } cases[] = {{TroopsOrderId::Intelligence, MapObjectTypeId::UserOrLocation, true},
                 {TroopsOrderId::Attack, MapObjectTypeId::RaidLocation, true},
                 {TroopsOrderId::Robbery, MapObjectTypeId::UserOrLocation, false}};
    for (const auto& each : cases) {
        AppModel::Reset();
        Start(R"({"o":5,"z":5,"t":1,"a":{"d":9000}})");
        Unit unit;
        unit.OwnerUserId = 5;
        unit.TargetTypeId = each.Target;
        unit.TroopsPayload = New<TroopsPayload>();
        unit.TroopsPayload->Order = each.Order;
        auto user = AppModel::EditUser();
        user.Effect().Sent(unit);
        EXPECT_EQ(user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserFullProtection), each.IsShielded);
    }
}

}
}
