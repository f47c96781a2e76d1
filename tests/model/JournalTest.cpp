/*
 * Feeds journal records to the client as if a refresh had delivered them and checks what they do
 * to the player's requests for help. Receive hands over the records, Known asks which record id
 * the next refresh would report, and Help reads the resulting state. A test has to set the last
 * journal id before records take effect. The id then moves on as records are handled, even if one
 * of them fails.
 */
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/commands/RequestDto.h"
#include "model/commands/RequestResponseManager.h"
#include "model/messages/JournalManager.h"
#include "model/messages/JournalRecord.h"
#include "model/messages/NotificationWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "services/settings/SettingsManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

class JournalTest : public PlayerFixture {
protected:
    JournalTest() {
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(0));
        SignInResultDto result;
        result.SignInParameters = {"alliance_help_enabled"};
        AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
        // The state has revision 50, which decides which records are already contained in it.
        // Request 9 has 30 of its 100 money, so 70 more complete it. Request 1 has no
        // alliance-wide Id yet.
        SignIn(
            R"({"Revision":50,"MessageData":{},"KnownUsersData":{},
                "AllianceData":{
                    "AllianceId":3,
                    "AllianceHelpData":{"Requests":[
                        {"PersonalRequestId":1,"State":1},
                        {"PersonalRequestId":2,"Id":9,"State":5,
                         "ResourcesInfo":{"ResourcesRequested":{"Money":100},"ResourcesConfirmed":{"Money":30}}}]}}})");
        const auto alliance = New<Alliance>();
        alliance->GameData = New<AllianceGameData>();
        AppModel::EditUser().Alliance().Initialize(alliance);
    }
    static void Receive(const char* records) {
        const auto output = New<JournalRefreshOutput>();
        output->Records = FromNames<List<Ref<JournalRecord>>>(records);
        AppModel::Journal().AutorefreshSucceeded(output);
    }
    // Starting a refresh gives no input as long as no last journal id is known.
    static std::string Known() {
        const auto input = AppModel::Journal().AutorefreshStarting();
        return input ? std::to_string(input->LastKnownClientJournalRecordId) : "nothing";
    }
    static Ref<UserAllianceHelpData> Help() { return AppModel::ReadUser().Alliance().Help().UserHelpData(); }
};

TEST_F(JournalTest, AppliesNewRecordsInTheirOrder) {
    // No last id is set, so the record is dropped and the number stays 0.
    Receive(R"([{"ClientId":1,"UpdateResponsesGiven":{"Change":5}}])");
    EXPECT_EQ(Known(), "nothing");
    EXPECT_EQ(Help()->ResponsesGivenCount, 0);

    // Records up to 10 now count as known. Of the next three, 11 gives 0 - 9, which stops at 0,
    // and then 12 gives 3. In the order of delivery the result would be 0.
    AppModel::Journal().SetLastJournalId(10);
    // The oldest record comes first. It reduces the number to 0, and the next record increases it to 3.
    Receive(
        R"([{"ClientId":12,"UpdateResponsesGiven":{"Change":3}},{"ClientId":11,"UpdateResponsesGiven":{"Change":-9}},
            {"ClientId":9,"UpdateResponsesGiven":{"Change":5}}])");
    EXPECT_EQ(Help()->ResponsesGivenCount, 3);
    EXPECT_EQ(Known(), "12");
    // The state already contains this change.
    Receive(R"([{"ClientId":13,"Revision":49,"UpdateResponsesGiven":{"Change":1}}])");
    EXPECT_EQ(Known(), "12");
    // Revision 50 equals that of the state and is still applied; only lower ones are left out.
    // Record 15 changes nothing but still moves the id.
    Receive(R"([{"ClientId":14,"Revision":50,"UpdateResponsesGiven":{"Change":1}},{"ClientId":15}])");
    EXPECT_EQ(Help()->ResponsesGivenCount, 4);
    EXPECT_EQ(Known(), "15");
}

TEST_F(JournalTest, AFailedRecordBringsTheWholeState) {
    AppModel::Journal().SetLastJournalId(0);
    Receive(R"([{"ClientId":1,"ConfirmResources":{"RequestId":9,"AllianceId":3}}])");  // This delivery has no caravan.
    RequestDto next;
    // The failure shows up in the next request, which asks for the full state. The id moves to 1
    // all the same, so the failed record isn't asked for again.
    AppModel::ServerRequestResponse().InitRequestDto(next);
    EXPECT_TRUE(next.IsForceRefresh);
    EXPECT_EQ(Known(), "1");
}

TEST_F(JournalTest, FollowsTheRequestsForHelp) {
    AppModel::Journal().SetLastJournalId(0);
    // The approval gives request 1 the Id 8, by which the second record finds it, so their order
    // matters. The delivery raises request 9 to 30 + 40 = 70 of 100, and both requests remain.
    Receive(
        R"([{"ClientId":1,"ApproveUserRequest":{"PersonalRequestId":1,"AllianceRequest":{"Id":8}}},
            {"ClientId":2,"RespondAttackTarget":{"RequestId":8}},
            {"ClientId":3,
             "ConfirmResources":{
                 "RequestId":9,"AllianceId":3,"Unit":{"TradingPayload":{"Resources":{"Money":40}}}}}])");
    EXPECT_EQ(Help()->Requests[0]->State, AllianceHelpRequestState::Approved);
    EXPECT_EQ(Help()->Requests[0]->ResponsesCount, 1);
    EXPECT_EQ(Help()->Requests.Count(), 2);
    // Another 30 completes the 100 and removes request 9. The last record removes request 8.
    Receive(
        R"([{"ClientId":4,
             "ConfirmResources":{"RequestId":9,"AllianceId":3,"Unit":{"TradingPayload":{"Resources":{"Money":30}}}}},
            {"ClientId":5,"RemoveUserRequest":{"RequestId":8,"TowerOccupied":true}}])");
    EXPECT_EQ(Help()->Requests.Count(), 0);
    auto user = AppModel::EditUser();
    // Emptying the queue leaves the newest notification in this variable.
    Ref<BaseNotification> last;
    while (const auto next = user.Notifications().Dequeue()) last = next;
    EXPECT_TRUE(last.Is<AllianceHelpTowerRequestRejectedNotification>());
}

}
}
