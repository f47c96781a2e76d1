#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/BoostsHelper.h"

namespace vantrel {
namespace {

TEST(BoostScreensTest, AnItemBringsABuildingForward) {
    static constexpr int32_t Hour = 306, HourThatExpires = 315;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.Add(Hour, New<BmiBox>());
        data.BlackMarketData->BoxesItems[Hour]->Count = 1;
    });
    player.Enter();
    UserRef<SceneObject> mine;
    {
        const auto user = AppModel::ReadUser();
        mine.Set(user, user.Sector().GetBuildingInConstructionProgress(true).FirstOrDefault(
                           [](const auto& building) { return building->Level() == 0; }));
    }
    BoostsHelper::OpenBoostForm(mine);
    player.Await("BuildingBoostForm/Window/Content/Items/1");
    player.TakePicture("Boost");
    player.Tap("BuildingBoostForm/Window/Footer/More");
    player.Await("BlackMarketForm/Window/Content/Sections/2/Items/0/Details/Name", "10 minutes less");
    player.Tap("BlackMarketForm/Header/Back");
    // There are 25 minutes left, and the second item is worth an hour.
    player.Tap("BuildingBoostForm/Window/Content/Items/1/Use");
    player.AwaitGone("BuildingBoostForm");
    const auto user = AppModel::ReadUser();
    EXPECT_EQ(mine.Get(user)->Level(), 1);
    // What won't last goes first.
    EXPECT_EQ(user.BlackMarket().GetItemsCount(Hour), 1);
    EXPECT_EQ(user.BlackMarket().GetItemsCount(HourThatExpires), 1);
}

}
}
