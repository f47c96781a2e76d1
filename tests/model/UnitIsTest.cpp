#include "json/JsonMain.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using UnitIsTest = PlayerFixture;

/// As the player 5 sees them.
TEST_F(UnitIsTest, TellsWhoseUnitsAreWhere) {
    SignIn("{}");
    const struct {
        const char* Unit;
        const char* Is;
    } cases[] = {
        {R"({"o":5,"t":9,"sf":{},"pt":{"o":1}})", "own outgoing"},
        {R"({"o":5,"t":9,"sb":{},"pt":{"o":1}})", "own incoming"},
        {R"({"o":5,"t":9,"sr":{},"pt":{"o":1}})", "own incoming"},
        {R"({"o":9,"t":5,"sf":{},"pt":{"o":1}})", "enemy incoming"},
        {R"({"o":9,"t":5,"sf":{},"pt":{"o":5}})", "ally incoming"},
        {R"({"o":9,"t":8,"pd":{}})", "ally"},
        {R"({"o":9,"t":8})", ""},
        // The player's troops ride along.
        {R"({"o":9,"t":8,"sf":{},"pt":{"o":1,"s":[{"o":5}]}})", "outgoing joint"},
        {R"({"o":5,"t":5,"ss":{},"pt":{"o":7}})", "own bunker here"},
        // Into an own slot, and out of it.
        {R"({"o":5,"t":5,"s":2,"sf":{},"pt":{"o":10}})", "own outgoing"},
        {R"({"o":5,"t":5,"s":2,"sb":{},"pt":{"o":10}})", "own incoming"},
        {R"({"o":5,"t":5,"s":2,"ss":{},"pt":{"o":10}})", "own here slot"},
        {R"({"o":5,"t":-7,"ss":{},"pt":{"o":3}})", "own there"},
        {R"({"o":9,"t":5,"a":3,"sf":{},"pt":{"o":5}})", "ally incoming joint"},
    };
    const std::pair<const char*, UnitPredicate> tests[] = {
        {"own", UnitIs::ThisUser},          {"ally", UnitIs::Ally},
        {"enemy", UnitIs::Enemy},           {"incoming", UnitIs::Incoming},
        {"outgoing", UnitIs::Outgoing},     {"bunker", UnitIs::InBunker},
        {"here", UnitIs::InThisUserSector}, {"there", UnitIs::InOtherUserSector},
        {"slot", UnitIs::InExternalSlot()}, {"joint", UnitIs::InCooperativeAttack()}};
    for (const auto& [json, expected] : cases) {
        const auto unit = JsonMain::FromJsonStr<Unit>(json);
        std::string is;
        for (const auto& [name, test] : tests)
            if (test(unit)) is += (is.empty() ? "" : " ") + std::string(name);
        EXPECT_EQ(is, expected) << json;
    }
}

TEST_F(UnitIsTest, TakesIds) {
    SignIn("{}");
    const auto joint = JsonMain::FromJsonStr<Unit>(
        R"({"o":5,"t":-7,"ss":{},"s":2,"a":3,"pt":{"o":2,"g":{"g":[11]},"gs":[{"o":9,"g":{"g":[12]}}]}})");
    EXPECT_TRUE(UnitIs::InCooperativeAttack(3)(joint) && !UnitIs::InCooperativeAttack(4)(joint));
    EXPECT_TRUE(UnitIs::InExternalSlot(2)(joint) && !UnitIs::InExternalSlot(3)(joint));
    EXPECT_TRUE(UnitIs::InLocation(7)(joint) && !UnitIs::InLocation(8)(joint));
    EXPECT_TRUE(UnitIs::WithGeneral(11)(joint) && !UnitIs::WithGeneral(12)(joint));
    EXPECT_TRUE(UnitIs::WithOrder(TroopsOrderId::Robbery)(joint) && !UnitIs::WithOrder(TroopsOrderId::Attack)(joint));
    EXPECT_TRUE(UnitIs::WithOrder(TroopsOrderId::All)(New<Unit>()));
    EXPECT_TRUE((!UnitIs::Attack && (UnitIs::Enemy || UnitIs::ThisUser))(joint));

    EXPECT_FALSE(UnitIs::TargetedToDynamicMine(joint));
    AppModel::LocationNotes().Update(JsonMain::FromJsonStr<LocationNote>(R"({"i":7,"n":{"dr":5}})"));
    EXPECT_TRUE(UnitIs::TargetedToDynamicMine(joint));
}

}
}
