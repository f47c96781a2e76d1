/*
 * Checks which of a player's effects count as active, how they are found, merged and removed, and
 * which sent troops end the shield. The fixture sets one black-market item up, and a test then
 * signs in with effects given as JSON and works on the effect wrapper of AppModel's user. Tests
 * that only query take ReadUser, while those that add, remove or send take EditUser. The powers in
 * the JSON are chosen so that a sum or a single power tells which effects were used.
 */
#include "base/text/Format.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The player has the id 5, and the time is 1000. Two effects of the black-market item 9 can be active at the same
/// time.
class EffectTest : public PlayerFixture {
protected:
    EffectTest() {
        Configure(
            R"("SceneObjectTypes":[],
               "BlackMarketData":{"Items":[{"Id":9,"EffectData":{"TypeId":8,"ParallelUsage":2}}]})");
    }

    // The effects land inside the EffectItems array, separated by commas. The second text is
    // appended behind the closed EffectData object, so it has to begin with a comma of its own.
    static void Start(const std::string& effects, const std::string& more = "") {
        SignIn((R"({"NormalizationTime":1000,"EffectData":{"EffectItems":[)" + effects + "]}" + more + "}").c_str());
    }
    static Ref<EffectItem> Effect(const char* json) { return FromNames<EffectItem>(json); }
    // A missing effect gives 0, so the tests use powers above 0 where they need to tell the two
    // apart. An effect that exists must have an ActiveState with a Power, because both are
    // dereferenced unchecked.
    static int32_t PowerOf(const Ref<EffectItem>& effect) {
        return effect ? static_cast<int32_t>(*effect->ActiveState->Power) : 0;
    }
};

// An effect is over as soon as the time reaches its Until: at 1000 the one until 1001 still runs,
// and the one until 1000 with power 100 doesn't. The last one has no power but still counts as
// active.
TEST_F(EffectTest, CountWhileTheyAreActive) {
    Start(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"ActiveState":{"Until":1001,"Power":10}},
           {"OwnerUserId":5,"TargetUserId":7,"TypeId":8,"Source":2,"ActiveState":{"Until":9000,"Power":15}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"ActiveState":{"Until":1000,"Power":100}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"ActiveState":{"Until":9000}})",
        R"(,"ConstructionData":{
               "ResourceConsumptionBonusBoosts":[
                   {"TypeId":9,"Source":1,"BoostPercentage":20,"Until":2000},
                   {"TypeId":8,"BoostPercentage":10,"Until":2000}],
               "ResourceMiningBoosts":[{"TypeId":5,"BoostPercentage":30,"Until":2000}]})");
    const auto user = AppModel::ReadUser();
    const auto& effects = user.Effect();
    // 10 + 15: the effect on player 7 adds to the sum too.
    EXPECT_EQ(effects.GetPowerEffect(EffectTypeId::UserAttackPowerBonus), 25);
    // The two consumption boosts add up, 20 + 10, although their type ids differ. With the mining
    // boost it would be 60.
    EXPECT_EQ(effects.GetPowerEffect(EffectTypeId::MoneyConsumptionReduce), 30);
    // The first and the last item. The one aimed at player 7 and the boosts in ConstructionData
    // stay out.
    EXPECT_EQ(effects.GetActiveEffectsAppliedToCurrentUser().Count(), 2);
    // Three running items and three boosts.
    EXPECT_EQ(effects.GetAllActiveEffects(true, true).Count(), 6);
    // The listed source is left out, which drops the boost with source 1, and the first argument
    // drops the effect on player 7: 6 - 2 = 4.
    EXPECT_EQ(effects.GetAllActiveEffects(false, true, {EffectSource::BlackMarketItem}).Count(), 4);
}

TEST_F(EffectTest, AreFoundBySource) {
    constexpr auto Type = EffectTypeId::UserAttackPowerBonus;
    constexpr auto Item = EffectSource::BlackMarketItem;
    Start(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"Source":2,"SourceItemId":7,
            "ActiveState":{"Until":9000,"Power":1}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"Source":1,"SourceItemId":8,
            "ActiveState":{"Until":9000,"Power":2}})");
    const auto user = AppModel::ReadUser();
    // The last argument turns the source condition round: with true, an effect from another source
    // is wanted.
    const auto find = [&](std::optional<int32_t> itemId, bool unless) {
        return PowerOf(user.Effect().GetActiveEffectForCurrentUser(Type, Item, itemId, unless));
    };
    EXPECT_EQ(PowerOf(user.Effect().GetActiveEffectForCurrentUser(Type)), 1);
    EXPECT_EQ(find({}, false), 2);
    EXPECT_EQ(find({}, true), 1);
    // Source and item id have to match in the same effect. Item 7 belongs to the effect with
    // source 2, so nothing is found.
    EXPECT_EQ(find(7, false), 0);
    EXPECT_EQ(find(8, false), 2);
}

TEST_F(EffectTest, ANewOneContinuesWhatItMatches) {
    const char* const running =
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"FinishedState":{"Id":3},
            "ActiveState":{"Id":4,"Until":9000,"Power":1}})";
    // Powers lists what remains, in order. {2} means that the added effect was merged into the
    // running one, {1, 2} that it was appended. A different source alone doesn't keep them apart,
    // but a different source item or target does.
    const struct {
        const char* Added;
        std::vector<int32_t> Powers;
    } cases[] = {
        {R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"Source":1,"ActiveState":{"Id":5,"Power":2}})", {2}},
        {R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"SourceItemId":1,"ActiveState":{"Id":5,"Power":2}})", {1, 2}},
        {R"({"OwnerUserId":5,"TargetUserId":7,"TypeId":8,"ActiveState":{"Id":5,"Power":2}})", {1, 2}},
        // Both states have the id 4.
        {R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":9,"ActiveState":{"Id":4,"Power":2}})", {2}},
        {R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"ActiveState":{"Id":5,"BlackMarketItemTypeId":9,"Power":2}})",
         {1, 2}},  // Both effects are active.
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Added);
        // Signing in afresh gives each case just the running effect, without what the case before
        // added.
        AppModel::Reset();
        Start(running);
        auto user = AppModel::EditUser();
        user.Effect().AddOrMergeEffect(Effect(each.Added));
        std::vector<int32_t> powers;
        for (const auto& effect : user.Effect().EffectItems()) powers.push_back(PowerOf(effect));
        EXPECT_EQ(powers, each.Powers);
        // Merging also clears the finished state of the old effect, while an effect that was left
        // alone keeps it.
        EXPECT_EQ(!user.Effect().EffectItems()[0]->FinishedState, each.Powers.size() == 1);
    }
}

TEST_F(EffectTest, ANewOneFirstTakesThePlaceOfOneThatHasEnded) {
    Start(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"FinishedState":{"Id":3}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"ActiveState":{"Id":4,"Until":9000,"Power":1}})");
    auto user = AppModel::EditUser();
    // Call this only after the first addition. Until then the first effect has no ActiveState for
    // PowerOf to read.
    const auto powers = [&] {
        return String::Join(" ", user.Effect().EffectItems().Select([](const auto& effect) {
            return Format("{0}", PowerOf(effect));
        }));
    };
    user.Effect().AddOrMergeEffect(Effect(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,
            "ActiveState":{"Id":5,"BlackMarketItemTypeId":9,"Until":9000,"Power":2}})"));
    EXPECT_EQ(powers(), "2 1");
    user.Effect().AddOrMergeEffect(Effect(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":8,
            "ActiveState":{"Id":6,"BlackMarketItemTypeId":9,"Until":9000,"Power":3}})"));
    EXPECT_EQ(powers(), "2 3");  // At most two of them can be active.
}

// Removal by source takes just the subscription's effect of type 39. Of the other three, the one
// with nothing but a finished state then disappears, while the last one loses that state and stays
// because of its NextState.
TEST_F(EffectTest, GoWhenTheyAreOver) {
    Start(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":39,"Source":128,"ActiveState":{"Until":900}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":39,"Source":1,"ActiveState":{"Until":9000}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":8,"FinishedState":{"Id":1}},
           {"OwnerUserId":5,"TargetUserId":5,"TypeId":9,"FinishedState":{"Id":2},"NextState":{"Id":3}})");
    auto user = AppModel::EditUser();
    user.Effect().RemoveWithSources(EffectTypeId::RobberedResourcesBonus, EffectSource::Subscription, false);
    EXPECT_EQ(user.Effect().EffectItems().Count(), 3);
    user.Effect().RemoveOutdatedStates();
    EXPECT_EQ(user.Effect().EffectItems().Count(), 2);
    EXPECT_FALSE(user.Effect().EffectItems()[1]->FinishedState);
}

TEST_F(EffectTest, TheShieldEndsWithAnAttackOnPlayers) {
    // Spying on a player and attacking a raid location both leave the shield up. Robbing a player
    // ends it.
    const struct {
        TroopsOrderId Order;
        MapObjectTypeId Target;
        bool IsShielded;
    } cases[] = {{TroopsOrderId::Intelligence, MapObjectTypeId::UserOrLocation, true},
                 {TroopsOrderId::Attack, MapObjectTypeId::RaidLocation, true},
                 {TroopsOrderId::Robbery, MapObjectTypeId::UserOrLocation, false}};
    for (const auto& each : cases) {
        AppModel::Reset();
        // The shield would run until 9000, so at 1000 only the call of Sent can end it.
        Start(R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":1,"ActiveState":{"Until":9000}})");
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
