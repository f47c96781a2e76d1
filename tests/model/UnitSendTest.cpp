#include "base/text/Format.h"
#include "model/map/TradingPayload.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/UnitSendCmd.h"
#include "model/map/UnitStates.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/sector/Troops.h"
#include "model/sector/UserTroopsData.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The player 5 has soldiers (type 1) at home and in his bunker; 7 helps him with some.
class UnitSendTest : public PlayerFixture {
protected:
    UnitSendTest() {
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 1));
        Configure(R"("sot":[{"i":1,"ti":{"g":0,"k":0,"lc":[{"r":{"m":-1}}]}}])");
        SignIn(R"({"ku":{},"td":{"r":{"t":{"1":100}}},"wd":{"i":10,"r":4,"u":[
            {"i":-3,"o":5,"t":5,"ss":{},"pt":{"o":7,"t":{"t":{"1":30}}}},
            {"i":-4,"o":7,"t":5,"ss":{},"pt":{"o":5,"t":{"t":{"1":50}}}},
            {"i":5,"o":5,"t":9,"ss":{},"pt":{"o":3,"t":{"t":{"1":1}}}}]}})");
    }

    static Ref<UnitSendInput> Input(const char* json) { return JsonMain::FromJsonStr<UnitSendInput>(json); }

    using Cmd = ActionSteps<UnitSendCmd>;
    /// As if the server had given that answer.
    static String Send(const char* input, const char* answer) {
        const auto cmd = New<Cmd>(Input(input));
        EXPECT_EQ(cmd->Refusal(), "");
        {
            auto user = AppModel::EditUser();
            cmd->PreEdit(user, Input(input));
            cmd->Edit(user, Input(input), JsonMain::FromJsonStr<Unit>(answer));
        }
        return State();
    }

    /// "100 | 30 in 5 | ..."
    static String State() {
        const auto& data = *AppModel::ReadUserOrUseCurrent().RawGameData();
        auto parts = List<String>{Format("{0}", data.TroopsData->Troops->Get(1))};
        for (const auto& unit : data.WorldData->Units)
            parts.Add(Format("{0} {1} {2}", unit->TroopsPayload->Troops->Get(1),
                             unit->StateInTargetSector ? "in" : unit->StateMovingBack ? "from" : "to",
                             unit->TargetUserId));
        return String::Join(" | ", parts);
    }
};

TEST_F(UnitSendTest, TakesTroopsFromWhereTheyAre) {
    EXPECT_EQ(Send(R"({"o":5,"t":9,"u":0,"ti":{"o":1,"t":{"t":{"1":40}}},"bt":{"t":{"1":30}}})",
                   R"({"i":11,"o":5,"t":9,"sf":{},"pt":{"o":1,"t":{"t":{"1":40}}}})"),
              "90 | 50 in 5 | 1 in 9 | 40 to 9");
    // Guests go home, and leave the player's own troops alone.
    EXPECT_EQ(Send(R"({"o":7,"t":5,"u":0,"ti":{"o":9,"t":{"t":{"1":20}}}})",
                   R"({"i":12,"o":7,"t":5,"sb":{},"pt":{"o":9,"t":{"t":{"1":20}}}})"),
              "90 | 30 in 5 | 1 in 9 | 40 to 9 | 20 from 5");
    EXPECT_EQ(Send(R"({"o":7,"t":5,"u":0,"ti":{"o":9,"t":{"t":{"1":30}}}})",
                   R"({"i":13,"o":7,"t":5,"sb":{},"pt":{"o":9,"t":{"t":{"1":30}}}})"),
              "90 | 1 in 9 | 40 to 9 | 20 from 5 | 30 from 5");
}

TEST_F(UnitSendTest, TroopsThatAreThereAtOnceHaveLeftHomeAsWell) {
    EXPECT_EQ(Send(R"({"o":5,"t":8,"ti":{"o":5,"t":{"t":{"1":40}}}})",
                   R"({"i":11,"o":5,"t":8,"ss":{},"pt":{"o":5,"t":{"t":{"1":40}}}})"),
              "60 | 30 in 5 | 50 in 5 | 1 in 9 | 40 in 8");
    EXPECT_EQ(Send(R"({"o":5,"t":7,"ti":{"o":1,"t":{"t":{"1":10}}}})",
                   R"({"i":12,"o":5,"t":7,"sb":{},"pt":{"o":1,"t":{"t":{"1":10}}}})"),
              "50 | 30 in 5 | 50 in 5 | 1 in 9 | 40 in 8 | 10 from 7");
}

TEST_F(UnitSendTest, WhoeverAwaitsAJointAttackStaysWhenHelpersAreCalledHome) {
    for (const auto* unit : {R"({"i":6,"o":5,"t":8,"a":1,"ss":{},"pt":{"o":5,"t":{"t":{"1":20}}}})",
                             R"({"i":7,"o":5,"t":8,"ss":{},"pt":{"o":5,"t":{"t":{"1":10}}}})"})
        AppModel::EditUser().Units().Add(JsonMain::FromJsonStr<Unit>(unit));
    EXPECT_EQ(Send(R"({"o":5,"t":8,"ti":{"o":9,"t":{"t":{"1":10}}}})",
                   R"({"i":11,"o":5,"t":8,"sr":{},"pt":{"o":9,"t":{"t":{"1":10}}}})"),
              "100 | 30 in 5 | 50 in 5 | 1 in 9 | 20 in 8 | 10 to 8");
}

TEST_F(UnitSendTest, WithoutAUnitInTheAnswerNothingHappened) {
    const auto before = State();
    EXPECT_EQ(Send(R"({"o":5,"t":9,"ti":{"o":1,"t":{"t":{"1":40}}}})", "null"), before);
    EXPECT_EQ(AppModel::EditUser().Units().LastUnitId(), 10);
    EXPECT_EQ(Send(R"({"o":7,"t":5,"ti":{"o":9,"t":{"t":{"1":20}}}})", "null"), before);
}

TEST_F(UnitSendTest, RobberiesCountUnlessThePlayerIsThereAnyway) {
    const auto rob = [](const char* input, const char* answer) {
        Send(input, answer);
        return AppModel::ReadUser().Units().RobberyCounter();
    };
    EXPECT_EQ(rob(R"({"o":5,"t":9,"ti":{"o":2,"t":{"t":{"1":1}}}})",
                  R"({"i":11,"o":5,"t":9,"sf":{},"pt":{"o":2,"t":{"t":{"1":1}}}})"), 4);
    EXPECT_EQ(rob(R"({"o":5,"t":8,"ti":{"o":2,"t":{"t":{"1":1}}}})",
                  R"({"i":12,"o":5,"t":8,"sf":{},"pt":{"o":2,"t":{"t":{"1":1}}}})"), 3);
}

TEST_F(UnitSendTest, IsCheckedFirst) {
    const struct {
        const char* Input;
        const char* Message;
    } cases[] = {
        {R"({"o":5,"t":9})", "Only troops or trading payloads should be set"},
        {R"({"o":5,"t":9,"ti":{"o":1},"di":{}})", "Only troops or trading payloads should be set"},
        {R"({"o":5,"t":9,"ti":{"o":1,"t":{"t":{}}}})", "Troops should be set"},
        {R"({"o":5,"t":9,"ti":{"o":1,"gs":[{"o":7}]}})", "Troops should be set"},
        {R"({"o":5,"t":9,"ti":{"o":1,"gs":[{"o":5}]}})", ""},
        {R"({"o":6,"t":9,"ti":{"o":1,"t":{"t":{"1":1}}}})", "The user is not owner and not target user of the unit."},
        {R"({"o":6,"t":5,"ti":{"o":9,"t":{"t":{"1":1}}}})", "Unit not found"},
        {R"({"o":5,"t":9,"ti":{"o":1,"t":{"t":{"1":5}}},"bt":{"t":{"1":0}}})", "Invalid troops payload."},
        {R"({"o":5,"t":9,"ti":{"o":8,"t":{"t":{"1":5}}}})", "Invalid troops order"},
        {R"({"o":5,"t":5,"ti":{"o":7,"t":{"t":{"1":5}}},"bt":{"t":{"1":5}}})",
         "Can not send unit with order Bunker to bunker"},
        {R"({"o":5,"t":9,"ti":{"o":2,"t":{"t":{"1":5}},"p":1}})",
         "Prioritized resource cannot be set since effect isn't active."},
        {R"({"o":5,"t":9,"di":{"r":{"m":1,"u":1}}})", "Invalid trading unit send requested."},
        {R"({"o":5,"t":9,"di":{"r":{"t":-1}}})", "Invalid trading unit send requested."},
        {R"({"o":5,"t":-9,"di":{}})", "Could not send trading unit to location or raid location"},
    };
    for (const auto& [json, message] : cases) EXPECT_EQ(New<Cmd>(Input(json))->Refusal(), message) << json;
}

}
}
