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
        SignIn(
            R"({"r":50,"md":{},"ku":{},"aa":{"i":3,"ah":{"r":[{"p":1,"s":1},{"p":2,"i":9,"s":5,"r":{"r":{"m":100},"c":{"m":30}}}]}}})");
        const auto alliance = New<Alliance>();
        alliance->GameData = New<AllianceGameData>();
        AppModel::EditUser().Alliance().Initialize(alliance);
    }
    static void Receive(const char* records) {
        const auto output = New<JournalRefreshOutput>();
        output->Records = JsonMain::FromJsonStr<List<Ref<JournalRecord>>>(records);
        AppModel::Journal().AutorefreshSucceed(output);
    }
    static std::string Known() {
        const auto input = AppModel::Journal().AutorefreshStarting();
        return input ? std::to_string(input->LastKnownClientJournalRecordId) : "nothing";
    }
    static Ref<UserAllianceHelpData> Help() { return AppModel::ReadUser().Alliance().Help().UserHelpData(); }
};

TEST_F(JournalTest, AppliesNewRecordsInTheirOrder) {
    Receive(R"([{"c":1,"e10":{"c":5}}])");
    EXPECT_EQ(Known(), "nothing");
    EXPECT_EQ(Help()->ResponsesGivenCount, 0);

    AppModel::Journal().SetLastJournalId(10);
    // Down to 0 and up again, not the other way round.
    Receive(R"([{"c":12,"e10":{"c":3}},{"c":11,"e10":{"c":-9}},{"c":9,"e10":{"c":5}}])");
    EXPECT_EQ(Help()->ResponsesGivenCount, 3);
    EXPECT_EQ(Known(), "12");
    Receive(R"([{"c":13,"r":49,"e10":{"c":1}}])");  // the state has it already
    EXPECT_EQ(Known(), "12");
    Receive(R"([{"c":14,"r":50,"e10":{"c":1}},{"c":15}])");
    EXPECT_EQ(Help()->ResponsesGivenCount, 4);
    EXPECT_EQ(Known(), "15");
}

TEST_F(JournalTest, AFailedRecordBringsTheWholeState) {
    AppModel::Journal().SetLastJournalId(0);
    Receive(R"([{"c":1,"e9":{"r":9,"a":3}}])");  // a delivery without a caravan
    RequestDto next;
    AppModel::ServerRequestResponse().InitRequestDto(next);
    EXPECT_TRUE(next.IsForceRefresh);
    EXPECT_EQ(Known(), "1");
}

TEST_F(JournalTest, FollowsTheRequestsForHelp) {
    AppModel::Journal().SetLastJournalId(0);
    Receive(
        R"([{"c":1,"e3":{"p":1,"r":{"i":8}}},{"c":2,"e6":{"r":8}},{"c":3,"e9":{"r":9,"a":3,"n":{"pd":{"r":{"m":40}}}}}])");
    EXPECT_EQ(Help()->Requests[0]->State, AllianceHelpRequestState::Approved);
    EXPECT_EQ(Help()->Requests[0]->ResponsesCount, 1);
    EXPECT_EQ(Help()->Requests.Count(), 2);
    Receive(R"([{"c":4,"e9":{"r":9,"a":3,"n":{"pd":{"r":{"m":30}}}}},{"c":5,"e5":{"r":8,"w":true}}])");
    EXPECT_EQ(Help()->Requests.Count(), 0);
    auto user = AppModel::EditUser();
    Ref<BaseNotification> last;
    while (const auto next = user.Notifications().Dequeue()) last = next;
    EXPECT_TRUE(last.Is<AllianceHelpTowerRequestRejectedNotification>());
}

}
}
