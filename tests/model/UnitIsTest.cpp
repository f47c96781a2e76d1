/*
 * Checks the predicates that sort units by owner, direction, place and order. The first test runs
 * a table of units through a table of named predicates and compares the names that match. The
 * second covers predicates that are made from an id or an order, their combination with logical
 * operators, and one that depends on the location notes.
 */
#include "model/army/TroopsOrderId.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/map/LocationNoteManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using UnitIsTest = PlayerFixture;

/// The player has the id 5.
TEST_F(UnitIsTest, TellsWhoseUnitsAreWhere) {
    SignIn("{}");
    // Is lists the names of the predicates that hold for the unit, separated by spaces. An empty
    // text means that none may hold, as for a march between the players 9 and 8 without a payload.
    const struct {
        const char* Unit;
        const char* Is;
    } cases[] = {
        {R"({"OwnerUserId":5,"TargetUserId":9,"StateMovingForward":{},"TroopsPayload":{"Order":1}})", "own outgoing"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"StateMovingBack":{},"TroopsPayload":{"Order":1}})", "own incoming"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"StatePendingDepartureBack":{},"TroopsPayload":{"Order":1}})",
         "own incoming"},
        {R"({"OwnerUserId":9,"TargetUserId":5,"StateMovingForward":{},"TroopsPayload":{"Order":1}})", "enemy incoming"},
        {R"({"OwnerUserId":9,"TargetUserId":5,"StateMovingForward":{},"TroopsPayload":{"Order":5}})", "ally incoming"},
        {R"({"OwnerUserId":9,"TargetUserId":8,"TradingPayload":{}})", "ally"},
        {R"({"OwnerUserId":9,"TargetUserId":8})", ""},
        // The player's troops take part in the march of somebody else.
        {R"({"OwnerUserId":9,"TargetUserId":8,"StateMovingForward":{},
            "TroopsPayload":{"Order":1,"SupportTroops":[{"OwnerUserId":5}]}})",
         "outgoing joint"},
        {R"({"OwnerUserId":5,"TargetUserId":5,"StateInTargetSector":{},"TroopsPayload":{"Order":7}})",
         "own bunker here"},
        // The unit goes to the player's own outpost, and back.
        {R"({"OwnerUserId":5,"TargetUserId":5,"TargetExternalSlotId":2,"StateMovingForward":{},
            "TroopsPayload":{"Order":10}})",
         "own outgoing"},
        {R"({"OwnerUserId":5,"TargetUserId":5,"TargetExternalSlotId":2,"StateMovingBack":{},
            "TroopsPayload":{"Order":10}})",
         "own incoming"},
        {R"({"OwnerUserId":5,"TargetUserId":5,"TargetExternalSlotId":2,"StateInTargetSector":{},
            "TroopsPayload":{"Order":10}})",
         "own here slot"},
        {R"({"OwnerUserId":5,"TargetUserId":-7,"StateInTargetSector":{},"TroopsPayload":{"Order":3}})", "own there"},
        {R"({"OwnerUserId":9,"TargetUserId":5,"CooperativeAttackId":3,"StateMovingForward":{},
            "TroopsPayload":{"Order":5}})",
         "ally incoming joint"},
    };
    // The order of this table is the order of the words in the expected texts, so a new predicate
    // in the middle can change several cases. InExternalSlot and InCooperativeAttack are called
    // without an id here and accept any slot or joint attack.
    const std::pair<const char*, UnitPredicate> tests[] = {
        {"own", UnitIs::ThisUser},          {"ally", UnitIs::Ally},
        {"enemy", UnitIs::Enemy},           {"incoming", UnitIs::Incoming},
        {"outgoing", UnitIs::Outgoing},     {"bunker", UnitIs::InBunker},
        {"here", UnitIs::InThisUserSector}, {"there", UnitIs::InOtherUserSector},
        {"slot", UnitIs::InExternalSlot()}, {"joint", UnitIs::InCooperativeAttack()}};
    for (const auto& [json, expected] : cases) {
        const auto unit = FromNames<Unit>(json);
        std::string is;
        // Each predicate is tried on each unit, so a case also fails when a predicate matches that
        // isn't in its text.
        for (const auto& [name, test] : tests)
            if (test(unit)) is += (is.empty() ? "" : " ") + std::string(name);
        EXPECT_EQ(is, expected) << json;
    }
}

TEST_F(UnitIsTest, TakesIds) {
    SignIn("{}");
    // The negative target -7 stands for the location 7, which is the id that InLocation and the
    // location note below use.
    const auto joint = FromNames<Unit>(
        R"({"OwnerUserId":5,"TargetUserId":-7,"StateInTargetSector":{},"TargetExternalSlotId":2,"CooperativeAttackId":3,
            "TroopsPayload":{
                "Order":2,"GeneralsSquad":{"GeneralIds":[11]},
                "SupportGenerals":[{"OwnerId":9,"Squad":{"GeneralIds":[12]}}]}})");
    EXPECT_TRUE(UnitIs::InCooperativeAttack(3)(joint) && !UnitIs::InCooperativeAttack(4)(joint));
    EXPECT_TRUE(UnitIs::InExternalSlot(2)(joint) && !UnitIs::InExternalSlot(3)(joint));
    EXPECT_TRUE(UnitIs::InLocation(7)(joint) && !UnitIs::InLocation(8)(joint));
    // Only the unit's own squad counts. General 12 is in the unit too, but in the support squad of
    // player 9.
    EXPECT_TRUE(UnitIs::WithGeneral(11)(joint) && !UnitIs::WithGeneral(12)(joint));
    EXPECT_TRUE(UnitIs::WithOrder(TroopsOrderId::Robbery)(joint) && !UnitIs::WithOrder(TroopsOrderId::Attack)(joint));
    // A unit without any payload still matches All.
    EXPECT_TRUE(UnitIs::WithOrder(TroopsOrderId::All)(New<Unit>()));
    // Predicates combine into new predicates. Order 2 is a robbery and the owner is the player, so
    // the first part and the second half of the other hold.
    EXPECT_TRUE((!UnitIs::Attack && (UnitIs::Enemy || UnitIs::ThisUser))(joint));

    // The unit alone doesn't tell that its target is a mine. This has to be checked before the
    // note for location 7 arrives, because the note turns the answer around.
    EXPECT_FALSE(UnitIs::TargetedToDynamicMine(joint));
    AppModel::LocationNotes().Update(FromNames<LocationNote>(R"({"Id":7,"MineInfo":{"Resources":5}})"));
    EXPECT_TRUE(UnitIs::TargetedToDynamicMine(joint));
}

}
}
