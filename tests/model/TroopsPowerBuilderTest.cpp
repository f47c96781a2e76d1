/*
 * Builds a small table of troop types from text, runs an army through the power builder and
 * compares each resulting dictionary as one readable string. Describe joins the groups as they
 * come out of the dictionary, so the expected strings also fix the order of the groups.
 */
#include "model/army/TroopsPowerBuilder.h"

#include "base/text/Format.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/army/Troops.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class TroopsPowerBuilderTest : public PlayerFixture {
protected:
    /// Returns the number and the power of the troops in each group: "0: 10 of 50, 4: 0 of 0".
    static String Describe(const Dictionary<int32_t, Ref<TroopsStats>>& stats) {
        // A null dictionary has its own word, so that it can't be mistaken for groups that hold no
        // troops.
        if (!stats) return "none";
        return String::Join(", ", stats.Select([](const auto& group) {
            return Format("{0}: {1} of {2}", group.Key, group.Value->Count, group.Value->Power);
        }));
    }
};

TEST_F(TroopsPowerBuilderTest, SumsTroopsUpByGroup) {
    // The type texts below end inside an open TroopsInfo. This text supplies its levels, and the
    // braces added in the loop close TroopsInfo and then the type.
    const char* const battle =
        R"("LevelInfos":[{"BattleParameters":{"Attack":5,"Defence":[{"Defence":3},{"Defence":5}]}}])";
    std::string types;
    for (const char* type :
         {R"("Id":1,"TroopsInfo":{"GroupId":1,"KindId":0,)", R"("Id":13,"TroopsInfo":{"GroupId":6,"KindId":2,)",
          R"("Id":76,"TroopsInfo":{"GroupId":6,"KindId":2,)", R"("Id":9000,"TroopsInfo":{"GroupId":11,"KindId":2,)",
          R"("Id":34,"TroopsInfo":{"GroupId":8,"KindId":1,)"})
        types += (types.empty() ? "{" : ",{") + std::string(type) + battle + "}}";
    Configure(
        R"("MutantPowerFactor":1.5,"TroopsMap":{"ToRegular":{"76":13},"ToGold":{},"ToMutant":{}},"SceneObjectTypes":[)" +
        types + "]");
    // Type 77 is not configured, so it adds to no group.
    const auto troops = Troops::From(1, 10)->AddTroops(13, 100)->AddTroops(76, 10)->AddTroops(34, 1)->AddTroops(77, 1);

    const auto all = TroopsPowerBuilder::CalcTroopsPowerByGroup(*troops);
    // 10 troops with 5 attack give 50, and they are reported under key 0 although their GroupId is
    // 1.
    EXPECT_EQ(Describe(all->AttackPowerByGroup), "0: 10 of 50, 4: 0 of 0, 2: 0 of 0, 6: 0 of 0, 8: 1 of 5");
    // The defence of a troop is the average of its entries: (3 + 5) / 2 = 4, and 10 * 4 = 40.
    EXPECT_EQ(Describe(all->DefensivePowerByGroup), "0: 10 of 40, 4: 0 of 0, 2: 0 of 0, 6: 0 of 0, 8: 1 of 4");
    // Type 76 maps to 13 and gets the factor 1.5: 100 * 30 + 10 * 30 * 1.5 = 3450.
    EXPECT_EQ(Describe(all->IntelligencePowerByGroup), "0: 0 of 0, 4: 0 of 0, 2: 0 of 0, 6: 110 of 3450");
    EXPECT_EQ(Describe(all->AttackingIntelligencePowerByGroup), "none");
    EXPECT_EQ(Describe(TroopsPowerBuilder::CalcTroopsPowerByGroup(*Troops::From(9000, 2))
                           ->AttackingIntelligencePowerByGroup),
              "6: 2 of 60");
}

}
}
