#include "base/text/Format.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ErrorCode.h"
#include "support/GameServerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

/// The player is a recruit of alliance 501, with gold for one of his own.
class AllianceServerTest : public GameServerFixture {
protected:
    AllianceServerTest() {
        SignIn();
        Run(New<AllianceGetNotesCmd>(List<int64_t>{501}));
    }

    static int32_t Found(const char* name, const char* shortName) {
        const auto fault = Run(New<CreateAllianceCmd>(name, shortName, "7")->DisableErrorPopup())->Response()->FaultDto;
        return fault ? fault->Code : -1;
    }
    static double Gold() { return AppModel::ReadUser().Resources().Raw()->GoldMoney; }

    const TestFolder folder;
};

TEST_F(AllianceServerTest, APlayerLeavesAndFoundsHisOwn) {
    const auto code = [](ErrorCode error) { return static_cast<int32_t>(error); };
    AppModel::EditUser().RawGameData()->Account->Level = 30;
    EXPECT_EQ(Found("Iron Ring", "IR"), code(ErrorCode::Alliance_UserAlreadyInAlliance));
    EXPECT_FALSE(Run(New<LeaveAllianceCmd>(501))->Response()->FaultDto);
    EXPECT_FALSE(AppModel::ReadUser().Alliance().UserInAlliance());

    EXPECT_EQ(Found("  ", "IR"), code(ErrorCode::Alliance_InvalidName));
    const double before = Gold();
    EXPECT_EQ(Found("Iron Ring", "IR"), -1);
    EXPECT_EQ(Gold(), before - 100);
    const auto user = AppModel::ReadUser();
    EXPECT_TRUE(user.Alliance().IsAllianceLead());
    EXPECT_EQ(AppModel::AllianceNotes()[*user.Alliance().UserAllianceId()]->Name, "Iron Ring");
}

}
}
