#include "model/sector/TroopsPowerBuilder.h"

#include "base/text/Format.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/sector/Troops.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class TroopsPowerBuilderTest : public PlayerFixture {
protected:
    /// "0: 10 of 50, 4: 0 of 0"
    static String Describe(const Dictionary<int32_t, Ref<TroopsStats>>& stats) {
        if (!stats) return "none";
        return String::Join(", ", stats.Select([](const auto& group) {
            return Format("{0}: {1} of {2}", group.Key, group.Value->Count, group.Value->Power);
        }));
    }
};

TEST_F(TroopsPowerBuilderTest, SumsTroopsUpByGroup) {
    const char* const battle = R"("lc":[{"b":{"a":5,"d":[{"d":3},{"d":5}]}}])";
    std::string types;
    for (const char* type :
         {R"("i":1,"ti":{"g":1,"k":0,)", R"("i":13,"ti":{"g":6,"k":2,)", R"("i":76,"ti":{"g":6,"k":2,)",
          R"("i":9000,"ti":{"g":11,"k":2,)", R"("i":34,"ti":{"g":8,"k":1,)"})
        types += (types.empty() ? "{" : ",{") + std::string(type) + battle + "}}";
    Configure(R"("mpkf":1.5,"tmap":{"r":{"76":13},"g":{},"m":{}},"sot":[)" + types + "]");
    const auto troops = Troops::From(1, 10)->AddTroops(13, 100)->AddTroops(76, 10)->AddTroops(34, 1)->AddTroops(77, 1);

    const auto all = TroopsPowerBuilder::CalcTroopsPowerByGroup(*troops);
    EXPECT_EQ(Describe(all->AttackPowerByGroup), "0: 10 of 50, 4: 0 of 0, 2: 0 of 0, 6: 0 of 0, 8: 1 of 5");
    EXPECT_EQ(Describe(all->DefensivePowerByGroup), "0: 10 of 40, 4: 0 of 0, 2: 0 of 0, 6: 0 of 0, 8: 1 of 4");
    EXPECT_EQ(Describe(all->IntelligencePowerByGroup), "0: 0 of 0, 4: 0 of 0, 2: 0 of 0, 6: 110 of 3450");
    EXPECT_EQ(Describe(all->AttackingIntelligencePowerByGroup), "none");
    EXPECT_EQ(Describe(TroopsPowerBuilder::CalcTroopsPowerByGroup(*Troops::From(9000, 2))
                           ->AttackingIntelligencePowerByGroup),
              "6: 2 of 60");
}

}
}
