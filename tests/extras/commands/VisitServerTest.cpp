/*
 * Visits players through the local server and checks that CurrentUser() shows the visited one
 * while the player's own data stays in place. A failed visit keeps showing the last player, and a
 * visit to the player's own id leads back home.
 */
#include "extras/commands/SectorCommands.h"
#include "model/config/SceneObjectType.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/VisitedUserWrapper.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

class VisitServerTest : public GameServerFixture {
protected:
    VisitServerTest() { SignIn(); }

    // Blocks until the command has finished, so the caller can look at the model at once. Returns
    // false if the server refuses the visit.
    static bool Visit(int64_t userId) {
        WaitEvent over;
        const auto cmd = New<VisitUserCmd>(userId);
        cmd->SwitchNotifierToSyncMode()->IfFinished([&] { over.Set(); })->Execute();
        over.Wait();
        return !cmd->FaultDto;
    }
};

TEST_F(VisitServerTest, ShowsWhomThePlayerVisits) {
    // This is kept to check during the visit that the player's own game data hasn't been exchanged
    // for the visited player's.
    const auto own = AppModel::ReadUser().RawGameData();
    EXPECT_TRUE(Visit(1003));
    {
        // The block ends this read access before the next Visit(), which changes the user that is
        // shown.
        const auto user = AppModel::ReadUser();
        const auto& shown = user.CurrentUser();
        const auto building = shown.Sector().Buildings().First();
        EXPECT_EQ(shown.Id(), 1003);
        EXPECT_EQ(shown.Sector().State(), SectorState::Guest);
        EXPECT_EQ(shown.Sector().GetBuilding(building->Id), building);
        // Each sector looks up ids among its own buildings, so the player's sector must not return
        // the visited building, even if it has one with the same id.
        EXPECT_NE(user.Sector().GetBuilding(building->Id), building);
        EXPECT_EQ(shown.Sector().GetBuildingOnSlot(building->GraphicsInfo->SlotId), building);
        EXPECT_EQ(shown.Character().TypeId(), -1);
        EXPECT_TRUE(shown.Inventory().GetItemBySlot(1));
        EXPECT_EQ(user.RawGameData(), own);
    }
    EXPECT_FALSE(Visit(99999));
    EXPECT_EQ(AppModel::ReadUser().CurrentUser().Id(), 1003);

    // 1001 is the player himself, so his own sector is shown again, in its normal state.
    EXPECT_TRUE(Visit(1001));
    const auto user = AppModel::ReadUser();
    EXPECT_TRUE(user.CurrentUser().IsPlayer());
    EXPECT_EQ(user.CurrentUser().Sector().State(), SectorState::Normal);
    EXPECT_EQ(user.CurrentUser().Sector().Buildings(), user.Sector().Buildings());
}

}
}
