#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserGameData.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TroopsSendingTest = PlayerFixture;

/// The time is 1000 seconds after the epoch. The player belongs to the alliance 3.
TEST_F(TroopsSendingTest, ThePlayerLearnsWhatForbidsAnAction) {
    using enum TroopsSendingHelper::Checks;
    const struct {
        const char* Membership;
        TroopsSendingHelper::Checks Check;
        const char* Reason;
    } cases[] = {
        {R"({})", UserInAlliance, "popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance"},
        {R"({})", HasAllianceCity, "popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance"},
        {R"({"AllianceId":3,"RankId":10})", HasAllianceCity,
         "popups-globalMapAllianceCityMenuContext-alerts-hasntAllianceCity"},
        {R"({"AllianceId":3,"RankId":10})", UserInAlliance, ""},
        {R"({"AllianceId":3,"RankId":10,"TrialFinishExpectedDate":1000001})", IsTrial,
         "popups-globalMapAllianceCityMenuContext-alerts-isTrial"},
        {R"({"AllianceId":3,"RankId":10,"TrialFinishExpectedDate":1000000})", IsTrial, ""},
        {R"({"AllianceId":3,"RankId":10,"TrialFinishExpectedDate":1000001})", UserInAlliance, ""},
    };
    SignIn(R"({"NormalizationTime":1000000,"AllianceData":{"AllianceId":3,"RankId":10}})");
    auto user = AppModel::EditUser();
    user.Alliance().Initialize(FromNames<Alliance>(R"({"Id":3,"GameData":{}})"));
    for (const auto& [membership, check, reason] : cases) {
        user.RawGameData()->AllianceData = FromNames<UserAllianceData>(membership);
        TroopsSendingHelper::ChecksInfo info{.CheckList = {check}, .LocalizeKey = ""};
        EXPECT_EQ(TroopsSendingHelper::TryGetAlert(user, info), *reason != 0) << membership;
        EXPECT_EQ(info.LocalizeKey, reason) << membership;
    }
}

TEST_F(TroopsSendingTest, BothLimitsOfADepositsLevelsMayAttackIt) {
    SignIn(R"({"Account":{"Level":10}})");
    for (const char* deposit : {R"({"Id":7,"MineInfo":{"AttackersMinimalLevel":10,"AttackersMaximalLevel":12}})",
                                R"({"Id":7,"MineInfo":{"AttackersMinimalLevel":8,"AttackersMaximalLevel":10}})"}) {
        AppModel::LocationNotes().Update(FromNames<LocationNote>(deposit));
        EXPECT_TRUE(LocationsHelper::ValidateMineAttackerLevel({}, 7)) << deposit;
    }
}

}
}
