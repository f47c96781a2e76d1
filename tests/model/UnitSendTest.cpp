/*
 * Checks what sending a unit does to the player's data, without a server. Send runs the steps of
 * the command by hand: it asks for a refusal, lets PreEdit work on the player, and gives Accept an
 * answer written by the test. The result is a short text with the soldiers at home and in each
 * unit, in the order of the unit list. The last test asks only for the refusal.
 */
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserWorldData.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The player 5 has soldiers (type 1) at home and in the bunker. The player 7 has sent further soldiers to help.
class UnitSendTest : public PlayerFixture {
protected:
    // The first State is "100 | 30 in 5 | 50 in 5 | 1 in 9". The 30 are the player's own bunker,
    // and the 50 are the helpers of player 7. Both are in the sector of player 5, so only their
    // position in the text tells them apart. LastUnitId is 10, so the answers in the tests begin
    // with the id 11.
    UnitSendTest() {
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 1));
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":1,"TroopsInfo":{"GroupId":0,"KindId":0,"LevelInfos":[{"Resources":{"Money":-1}}]}}])");
        SignIn(
            R"({"KnownUsersData":{},"TroopsData":{"Troops":{"CountByType":{"1":100}}},
                "WorldData":{
                    "LastUnitId":10,"RobberyCounter":4,
                    "Units":[
                        {"UnitId":-3,"OwnerUserId":5,"TargetUserId":5,"StateInTargetSector":{},
                         "TroopsPayload":{"Order":7,"Troops":{"CountByType":{"1":30}}}},
                        {"UnitId":-4,"OwnerUserId":7,"TargetUserId":5,"StateInTargetSector":{},
                         "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":50}}}},
                        {"UnitId":5,"OwnerUserId":5,"TargetUserId":9,"StateInTargetSector":{},
                         "TroopsPayload":{"Order":3,"Troops":{"CountByType":{"1":1}}}}]}})");
    }

    // Reads the text anew on each call. The command, PreEdit and Accept thus get separate inputs,
    // and a change to one doesn't reach the others.
    static Ref<UnitSendInput> Input(const char* json) { return FromNames<UnitSendInput>(json); }

    using Cmd = ActionSteps<UnitSendCmd>;
    /// Sends a unit and applies this answer of the server. Returns the state after that.
    static String Send(const char* input, const char* answer) {
        const auto cmd = New<Cmd>(Input(input));
        // Only inputs that pass the checks belong here. Those that are refused are covered by the
        // last test.
        EXPECT_EQ(cmd->Refusal(), "");
        {
            // The block ends the edit before State reads the data.
            auto user = AppModel::EditUser();
            // PreEdit comes before Accept, as the answer is applied to what PreEdit has left
            // behind.
            cmd->PreEdit(user, Input(input));
            cmd->Accept(user, Input(input), FromNames<Unit>(answer));
        }
        return State();
    }

    /// Returns the soldiers at home and in each unit: "100 | 30 in 5 | ...".
    static String State() {
        // Counts only the troops in a unit's own payload. Support troops inside it don't appear. A
        // unit that is neither at its target nor moving back is shown with "to", even when it is
        // waiting to depart for home.
        const auto& data = *AppModel::ReadUser().RawGameData();
        auto parts = List<String>{Format("{0}", data.TroopsData->Troops->Get(1))};
        for (const auto& unit : data.WorldData->Units)
            parts.Add(Format("{0} {1} {2}", unit->TroopsPayload->Troops->Get(1),
                             unit->StateInTargetSector ? "in" : unit->StateMovingBack ? "from" : "to",
                             unit->TargetUserId));
        return String::Join(" | ", parts);
    }
};

TEST_F(UnitSendTest, TakesTroopsFromWhereTheyAre) {
    // 30 of the 40 soldiers come from the bunker, so only 10 leave home and 90 remain. The bunker
    // is empty then, and its unit disappears from the list.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":5,"TargetUserId":9,"TargetTypeId":0,
                "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":40}}},
                "BunkerTroops":{"CountByType":{"1":30}}})",
            R"({"UnitId":11,"OwnerUserId":5,"TargetUserId":9,"StateMovingForward":{},
                "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":40}}}})"),
        "90 | 50 in 5 | 1 in 9 | 40 to 9");
    // Guests return home. The player's own troops stay.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":7,"TargetUserId":5,"TargetTypeId":0,
                "TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":20}}}})",
            R"({"UnitId":12,"OwnerUserId":7,"TargetUserId":5,"StateMovingBack":{},
                "TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":20}}}})"),
        "90 | 30 in 5 | 1 in 9 | 40 to 9 | 20 from 5");
    // The first return took 20 of the 50 guests. This one takes the remaining 30, so the guests'
    // unit disappears as well. The 90 soldiers at home belong to the player and stay.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":7,"TargetUserId":5,"TargetTypeId":0,
                "TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":30}}}})",
            R"({"UnitId":13,"OwnerUserId":7,"TargetUserId":5,"StateMovingBack":{},
                "TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":30}}}})"),
        "90 | 1 in 9 | 40 to 9 | 20 from 5 | 30 from 5");
}

TEST_F(UnitSendTest, TroopsThatAreThereAtOnceHaveLeftHomeAsWell) {
    // The answer shows the unit at its target already, without any march. The 40 soldiers must
    // still be taken from home, which leaves 60.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":5,"TargetUserId":8,"TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":40}}}})",
            R"({"UnitId":11,"OwnerUserId":5,"TargetUserId":8,"StateInTargetSector":{},
                "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":40}}}})"),
        "60 | 30 in 5 | 50 in 5 | 1 in 9 | 40 in 8");
    // Here the unit is on its way back in the very first answer. Its 10 soldiers aren't home yet,
    // so 50 remain there.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":5,"TargetUserId":7,"TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":10}}}})",
            R"({"UnitId":12,"OwnerUserId":5,"TargetUserId":7,"StateMovingBack":{},
                "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":10}}}})"),
        "50 | 30 in 5 | 50 in 5 | 1 in 9 | 40 in 8 | 10 from 7");
}

TEST_F(UnitSendTest, WhoeverAwaitsAJointAttackStaysWhenHelpersAreCalledHome) {
    // Both units stand at player 8, and the one for the joint attack comes first. A search that
    // looked only at owner and target would find the wrong one.
    for (
        const auto* unit :
        {R"({"UnitId":6,"OwnerUserId":5,"TargetUserId":8,"CooperativeAttackId":1,"StateInTargetSector":{},
            "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":20}}}})",
         R"({"UnitId":7,"OwnerUserId":5,"TargetUserId":8,"StateInTargetSector":{},
             "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":10}}}})"})
        AppModel::EditUser().Units().Add(FromNames<Unit>(unit));
    // The 10 soldiers come from unit 7, which is used up and disappears. The 20 that wait for the
    // joint attack stay, and so do the 100 at home. The new unit is shown as "10 to 8" because it
    // is still waiting to depart.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":5,"TargetUserId":8,"TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":10}}}})",
            R"({"UnitId":11,"OwnerUserId":5,"TargetUserId":8,"StatePendingDepartureBack":{},
                "TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":10}}}})"),
        "100 | 30 in 5 | 50 in 5 | 1 in 9 | 20 in 8 | 10 to 8");
}

TEST_F(UnitSendTest, OnlyGuestsGoWithThePlayersTroops) {
    // The player 7 also has troops here that wait for a joint attack.
    AppModel::EditUser().RawGameData()->WorldData->Units.Insert(
        0, FromNames<Unit>(R"({"UnitId":-5,"OwnerUserId":7,"TargetUserId":5,"CooperativeAttackId":1,
                               "StateInTargetSector":{},"TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":60}}}})"));
    // The request names only the player's 10 soldiers. That 20 of player 7 go along is known from
    // the answer alone. They are taken from the 50 guests, which leaves the second "30 in 5"; the
    // first is the bunker. The 60 stand first in the list and stay untouched because they belong
    // to a joint attack.
    EXPECT_EQ(
        Send(
            R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":10}}}})",
            R"({"UnitId":11,"OwnerUserId":5,"TargetUserId":9,"StateMovingForward":{},
                "TroopsPayload":{
                    "Order":1,"Troops":{"CountByType":{"1":10}},
                    "SupportTroops":[{"OwnerUserId":7,"Troops":{"CountByType":{"1":20}}}]}})"),
        "90 | 60 in 5 | 30 in 5 | 30 in 5 | 1 in 9 | 10 to 9");
}

// The answer "null" gives Accept no unit. After both steps, the player must look as before,
// whether troops were to leave home or guests were to return.
TEST_F(UnitSendTest, WithoutAUnitInTheAnswerNothingHappened) {
    const auto before = State();
    EXPECT_EQ(
        Send(R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":40}}}})",
             "null"),
        before);
    // The id counter must not move either, as no unit was created.
    EXPECT_EQ(AppModel::EditUser().Units().LastUnitId(), 10);
    EXPECT_EQ(
        Send(R"({"OwnerUserId":7,"TargetUserId":5,"TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":20}}}})",
             "null"),
        before);
}

TEST_F(UnitSendTest, RobberiesCountUnlessThePlayerIsThereAnyway) {
    // Only the counter matters here, so the text that Send returns is dropped.
    const auto rob = [](const char* input, const char* answer) {
        Send(input, answer);
        return AppModel::ReadUser().Units().RobberyCounter();
    };
    // Unit 5 already stands at player 9, so this robbery is free and the counter stays at 4.
    EXPECT_EQ(
        rob(R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":1}}}})",
            R"({"UnitId":11,"OwnerUserId":5,"TargetUserId":9,"StateMovingForward":{},
                "TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":1}}}})"),
        4);
    // The player has nobody at player 8, so the counter drops to 3. Both robberies run on the same
    // data, so this number also shows that the first one took nothing.
    EXPECT_EQ(
        rob(R"({"OwnerUserId":5,"TargetUserId":8,"TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":1}}}})",
            R"({"UnitId":12,"OwnerUserId":5,"TargetUserId":8,"StateMovingForward":{},
                "TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":1}}}})"),
        3);
}

TEST_F(UnitSendTest, IsCheckedFirst) {
    // Each input breaks one rule, except for the one with an empty message. That one has no troops
    // but a support general of the player, which is enough, while the same input with a general of
    // player 7 is refused.
    const struct {
        const char* Input;
        // The exact text of the refusal, or an empty text if the unit may be sent. A caravan is
        // refused for two kinds of resources, for a negative amount and for a location as its
        // target.
        const char* Message;
    } cases[] = {
        {R"({"OwnerUserId":5,"TargetUserId":9})", "Only troops or trading payloads should be set"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1},"TradingPayload":{}})",
         "Only troops or trading payloads should be set"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1,"Troops":{"CountByType":{}}}})",
         "Troops should be set"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1,"SupportGenerals":[{"OwnerId":7}]}})",
         "Troops should be set"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1,"SupportGenerals":[{"OwnerId":5}]}})", ""},
        {R"({"OwnerUserId":6,"TargetUserId":9,"TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":1}}}})",
         "The user is not owner and not target user of the unit."},
        {R"({"OwnerUserId":6,"TargetUserId":5,"TroopsPayload":{"Order":9,"Troops":{"CountByType":{"1":1}}}})",
         "Unit not found"},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":5}}},
            "BunkerTroops":{"CountByType":{"1":0}}})",
         "Invalid troops payload."},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TroopsPayload":{"Order":8,"Troops":{"CountByType":{"1":5}}}})",
         "Invalid troops order"},
        {R"({"OwnerUserId":5,"TargetUserId":5,"TroopsPayload":{"Order":7,"Troops":{"CountByType":{"1":5}}},
            "BunkerTroops":{"CountByType":{"1":5}}})",
         "Can not send unit with order Bunker to bunker"},
        {R"({"OwnerUserId":5,"TargetUserId":9,
            "TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":5}},"PrioritizedRobberyResourceType":1}})",
         "Prioritized resource cannot be set since effect isn't active."},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TradingPayload":{"Resources":{"Money":1,"Uranium":1}}})",
         "Invalid trading unit send requested."},
        {R"({"OwnerUserId":5,"TargetUserId":9,"TradingPayload":{"Resources":{"Titanite":-1}}})",
         "Invalid trading unit send requested."},
        {R"({"OwnerUserId":5,"TargetUserId":-9,"TradingPayload":{}})",
         "Could not send trading unit to location or raid location"},
    };
    // Only Refusal is called, so no input changes the player and the order of the cases doesn't
    // matter. The input is printed with a failure, because the messages repeat.
    for (const auto& [json, message] : cases) EXPECT_EQ(New<Cmd>(Input(json))->Refusal(), message) << json;
}

}
}
