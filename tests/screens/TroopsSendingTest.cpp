#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserGameData.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TroopsSendingTest = PlayerFixture;

/// It is the second 1000. The player belongs to the alliance 3.
TEST_F(TroopsSendingTest, ThePlayerLearnsWhatForbidsAnAction) {
    using enum TroopsSendingHelper::Checks;
    const struct {
        const char* Membership;
        TroopsSendingHelper::Checks Check;
        const char* Reason;
    } cases[] = {
        {R"({})", UserInAlliance, "popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance"},
        {R"({"i":3,"r":10})", UserInAlliance, ""},
        {R"({"i":3,"r":10,"tf":1000001})", IsTrial, "popups-globalMapAllianceCityMenuContext-alerts-isTrial"},
        {R"({"i":3,"r":10,"tf":1000000})", IsTrial, ""},
        {R"({"i":3,"r":10,"tf":1000001})", UserInAlliance, ""},
    };
    SignIn(R"({"t":1000000,"aa":{"i":3,"r":10}})");
    auto user = AppModel::EditUser();
    user.Alliance().Initialize(JsonMain::FromJsonStr<Alliance>(R"({"i":3,"d":{}})"));
    for (const auto& [membership, check, reason] : cases) {
        user.RawGameData()->AllianceData = JsonMain::FromJsonStr<UserAllianceData>(membership);
        TroopsSendingHelper::ChecksInfo info{.CheckList = {check}, .LocalizeKey = ""};
        EXPECT_EQ(TroopsSendingHelper::TryGetAlert(user, info), *reason != 0) << membership;
        EXPECT_EQ(info.LocalizeKey, reason) << membership;
    }
}

TEST_F(TroopsSendingTest, BothLimitsOfADepositsLevelsMayAttackIt) {
    SignIn(R"({"a":{"l":10}})");
    for (const char* deposit : {R"({"i":7,"n":{"n":10,"x":12}})", R"({"i":7,"n":{"n":8,"x":10}})"}) {
        AppModel::LocationNotes().Update(JsonMain::FromJsonStr<LocationNote>(deposit));
        EXPECT_TRUE(LocationsHelper::ValidateMineAttackerLevel({}, 7)) << deposit;
    }
}

}
}
