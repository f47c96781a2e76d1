/*
 * Checks the rules for asking for and giving alliance help on a client state that is built from
 * JSON. The fixture signs player 5 in and loads an alliance with eight requests, and each test
 * drives commands through ActionSteps. State() condenses the outcome into one string of four
 * parts, so that a side effect on another part shows up too. A change made through Try is gone
 * afterwards, while PreEdit and Accept leave theirs in place for the lines that follow.
 */
#include "base/text/Format.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/sector/SectorWrapper.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using Type = AllianceHelpRequestTypeId;

/// The player 5 builds house 2 and may ask for help with it. The players 7 and 8 ask for help too.
class AllianceHelpTest : public PlayerFixture {
protected:
    // The construction of house 2 starts exactly at Now and finishes 7200000 milliseconds later. A
    // request for help with it therefore lasts two hours, which State() shows as "1:2h".
    AllianceHelpTest() {
        AppModel::ServerTime().SetUtcNow(Now);
        Configure(
            R"("AllianceData":{
                   "AllianceHelpMaxResponsesPerUserPerDayCount":3,"AllianceHelpMaxAttackRequestsPerUserPerDayCount":2,
                   "AllianceHelpRequestTypes":[
                       {"TypeId":1,"MaxSimultaneousRequestsCount":1},
                       {"TypeId":5,"MaxSimultaneousRequestsCount":1,"DurationHours":[2,8]},
                       {"TypeId":11,"MaxSimultaneousRequestsCount":5}]},)"
            R"("SceneObjectTypes":[
                   {"Id":101,"BuildingInfo":{"GroupId":0,"LevelInfos":[{"AllianceHelpMaxMembersAbleToRespond":4}]}},
                   {"Id":200,"BuildingInfo":{"GroupId":0}}])");
        SetFeatures({"alliance_help_enabled"});
        SignIn(
            R"({"Account":{"Level":9,"Resources":{}},"AllianceData":{"AllianceId":3,"RankId":10},"CommonData":{},
                "ConstructionData":{},
                "Sector":{"SectorScene":{"SceneObjects":[
                    {"Id":1,"TypeId":101,"BuildingInfo":{},"ConstructionInfo":{"Level":1}},)"
            R"({"Id":2,"TypeId":200,"BuildingInfo":{},
                "ConstructionInfo":{
                    "Level":1,"ConstructionStartTime":1772359200000,"ConstructionFinishTime":1772366400000}}]}}})");
        auto user = AppModel::EditUser();
        user.Normalization().SetTime(Now);
        // Only requests 1 to 4 are open to player 5. He has answered request 5, request 6 ran out
        // before Now, request 7 is his own, and request 8 has another type. By RequestTime the
        // order from oldest to newest is 2, 3, 1, 4, which differs from the order of the ids.
        user.Alliance().Initialize(FromNames<Alliance>(R"({"Id":3,
            "GameData":{"HelpData":{"Requests":[
                {"Id":1,"UserId":7,"TypeId":1,"ValidUntil":1872366400000,"RequestTime":300},
                {"Id":2,"UserId":8,"TypeId":1,"ValidUntil":1872366400000,"RequestTime":100},
                {"Id":3,"UserId":7,"TypeId":1,"ValidUntil":1872366400000,"RequestTime":200},
                {"Id":4,"UserId":7,"TypeId":1,"ValidUntil":1872366400000,"RequestTime":400},
                {"Id":5,"UserId":7,"TypeId":1,"ValidUntil":1872366400000,"RespondedUserIds":[5]},
                {"Id":6,"UserId":7,"TypeId":1,"ValidUntil":1672366400000},
                {"Id":7,"UserId":5,"TypeId":1,"ValidUntil":1872366400000},
                {"Id":8,"UserId":8,"TypeId":5,"ValidUntil":1872366400000,"AttackInfo":{"EntityId":-42}}]}}})"));
    }

    /// Returns the player's requests, the number of requests today, and the requests that the player can still answer.
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& help = user.Alliance().Help();
        // The list starts empty because there may be no requests to convert. The player's own
        // requests are kept apart from the alliance's list, so request 7 does not appear in this
        // part.
        auto own = List<String>::New();
        if (const auto requests = help.GetUserRequests())
            own = requests.Select([](const auto& request) {
                return Format("{0}:{1}h", static_cast<int32_t>(request->TypeId),
                              (*request->ValidTill - request->RequestTime).TotalHours());
            });
        const auto open = help.GetAllianceRequestsByTypeId(Type::Buildings);
        return Format("{0} | {1} | {2} | {3}", String::Join(" ", own),
                      help.GetActualRequestsCreatedCount(Type::AttackTower),
                      String::Join(" ", open.Select([](const auto& request) { return Format("{0}", request->Id); })),
                      help.ResponsesGivenCount());
    }

    const DateTime Now{2026, 3, 1, 10};
};

TEST_F(AllianceHelpTest, IsGivenOnceForEachLevel) {
    using Ask = ActionSteps<AddSceneObjectRequestAllianceHelpCmd>;
    const auto ask = [](int64_t id, Type type) { return New<Ask>(id, false, "", type); };
    EXPECT_EQ(ask(1, Type::Buildings)->Refusal(), "Object is not under construction");
    EXPECT_EQ(ask(9, Type::Buildings)->Refusal(), "Object is not found");
    EXPECT_EQ(ask(2, Type::Resources)->Refusal(), "Request type is not found");
    EXPECT_EQ(ask(2, Type::Buildings)->Try(State), "1:2h | 0 | 1 2 3 4 | 0");
    {
        auto user = AppModel::EditUser();
        const auto cmd = ask(2, Type::Buildings);
        // The phases are called by hand because the request must still exist when the cancellation
        // below looks for it. Try would have taken it back.
        cmd->Validate(user, cmd->Request()->Value);
        cmd->PreEdit(user, cmd->Request()->Value);
        user.Alliance().Help().ObjectBuyCancelled(2, 300, 1);  // This is another kind of object with the same number.
        EXPECT_EQ(user.Alliance().Help().GetUserRequests().Count(), 1);
        user.Alliance().Help().ObjectBuyCancelled(2, 200, 1);
    }
    EXPECT_EQ(State(), " | 0 | 1 2 3 4 | 0");
    // The cancelled request is gone, but the fact that help was asked for at this level is
    // remembered, so a second request is refused.
    EXPECT_EQ(ask(2, Type::Buildings)->Refusal(), "Can not create request for the same object level again");
    // The limit comes from the level data of building 1, which has type 101 and level 1.
    EXPECT_EQ(AppModel::ReadUser().Alliance().Help().GetMaxResponsesCount(), 4);
}

TEST_F(AllianceHelpTest, IsAskedForAgainstTowersTheOthersLeaveOut) {
    using Ask = ActionSteps<AddAttackRequestAllianceHelpCmd>;
    // DurationHours is [2,8], so index 2 is past the end, and index 1 in the next check gives 8
    // hours.
    EXPECT_EQ(New<Ask>(Type::AttackTower, -43, 2, true, "")->Refusal(), "Wrong duration index passed");
    EXPECT_EQ(New<Ask>(Type::AttackTower, -43, 1, true, "")->Try(State), "5:8h | 1 | 1 2 3 4 | 0");
    const auto user = AppModel::ReadUser();
    const auto& help = user.Alliance().Help();
    EXPECT_TRUE(help.CanCreateNewRequest(Type::AttackTower, 43));
    // Request 8 has the EntityId -42, and the check finds it by the positive number 42. One
    // member's request against a tower blocks another one against the same tower.
    EXPECT_FALSE(help.CanCreateNewRequest(Type::AttackTower, 42));
    EXPECT_FALSE(help.CanCreateNewRequest(Type::AttackSector, 43));
}

TEST_F(AllianceHelpTest, AnswersAreLimitedByTheDay) {
    using Answer = ActionSteps<RespondAllianceHelpCmd>;
    EXPECT_EQ(New<Answer>(5, 7)->Refusal(), "User can not respond to himself");
    EXPECT_EQ(New<Answer>(8, 2)->Try(State), " | 0 | 1 3 4 | 1");
    const auto all = New<ActionSteps<RespondAllAllianceHelpCmd>>(AllianceHelpWrapper::AllowedRespondAllRequestTypes());
    EXPECT_EQ(all->Refusal(), "");
    auto user = AppModel::EditUser();
    auto& help = user.Alliance().Help();
    // Three answers a day are allowed, so requests 2, 3 and 1 are taken and 4 stays open. The
    // count in State() remains 0 because these answers are still temporary.
    all->Accept(user, all->Request()->Value);
    EXPECT_EQ(State(), " | 0 | 4 | 0");  // The player has answered the three oldest requests.
    // Temporary answers survive the first call and are dropped by the second, which opens the
    // requests again.
    help.ProcessTemporaryResponses();
    EXPECT_EQ(State(), " | 0 | 4 | 0");
    help.ProcessTemporaryResponses();
    EXPECT_EQ(State(), " | 0 | 1 2 3 4 | 0");

    // The count belongs to a date. Three answers reach the limit if they were given today, but the
    // same three from yesterday do not count.
    help.SetResponsesGiven(3, Now.Date());
    EXPECT_TRUE(help.CheckResponsesGivenLimitReached());
    help.SetResponsesGiven(3, Now.Date().AddDays(-1));
    EXPECT_FALSE(help.CheckResponsesGivenLimitReached());
}

}
}
