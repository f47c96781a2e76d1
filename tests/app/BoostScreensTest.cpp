/*
 * Plays the screens on which a player shortens a construction or a training with speed-up items or
 * with help. Each test changes the starting data, enters the game, opens a form in code and then
 * taps nodes by their path, so the row numbers in the paths depend on the items that the setup
 * leaves. The times in the messages follow from the mine under construction, which has 25 minutes
 * to go at the start.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "engine/Engine.h"
#include "engine/input/Input.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/BuildingStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

/// Returns the mine that is being built when the game starts.
UserRef<SceneObject> FindMineInConstruction() {
    // The reference is resolved later with a new read guard, as in `mine.Get(user)`, so it can
    // outlive the guard taken here. Level 0 marks a building that is built for the first time
    // rather than upgraded. The type isn't checked, so a second new building would make the result
    // depend on their order.
    const auto user = AppModel::ReadUser();
    return {user, user.Sector().GetBuildingInConstructionProgress(true).FirstOrDefault(
                      [](const auto& building) { return building->Level() == 0; })};
}

TEST(BoostScreensTest, AnItemBringsABuildingForward) {
    static constexpr int32_t TenMinutes = 303, Hour = 306, HourThatExpires = 315;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.Add(Hour, New<BmiBox>());
        data.BlackMarketData->BoxesItems[Hour]->Count = 1;
        // This entry is changed, not added, so the starting data must already contain it. With a
        // count of 1, a single use brings the row down to 0.
        data.BlackMarketData->BoxesItems[TenMinutes]->Count = 1;
    });
    player.Enter();
    const auto mine = FindMineInConstruction();
    BoostsHelper::OpenBoostForm(mine);
    player.Await("BuildingBoostForm/Window/Content/Items/1");
    player.TakePicture("Boost");
    player.Tap("BuildingBoostForm/Window/Footer/More");
    player.Await("BlackMarketForm/Window/Content/Sections/2/Items/0/Details/Name", "10-minute speed-up");
    player.Tap("BlackMarketForm/Header/Back");
    // The used-up item stays in the list. Otherwise a second tap would use the next item.
    player.Tap("BuildingBoostForm/Window/Content/Items/0/Use");
    player.Await("BuildingBoostForm/Window/Content/Items/0/Stock", "Owned: 0");
    // This row adds up both kinds of one-hour items: one of 306 and two of 315. After one use, the
    // checks below find 1 and 1.
    player.Await("BuildingBoostForm/Window/Content/Items/1/Stock", "Owned: 3");
    // There are 15 minutes left, and the second item is worth an hour.
    player.Tap("BuildingBoostForm/Window/Content/Items/1/Use");
    player.Await("AlertPopup/Box/Message", "This will finish in 15m. Use your 1h speed-up anyway?");
    player.TakePicture("BoostWaste");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("BuildingBoostForm");
    UserRef<TroopsOrder> order;
    {
        const auto user = AppModel::ReadUser();
        EXPECT_EQ(mine.Get(user)->Level(), 1);
        // The item that expires is used first.
        EXPECT_EQ(user.BlackMarket().GetItemsCount(Hour), 1);
        EXPECT_EQ(user.BlackMarket().GetItemsCount(HourThatExpires), 1);
        order.Set(user, user.Troops().Factory().Orders().FirstOrDefault());
    }
    // The next item finishes the training of troops.
    BoostsHelper::OpenBoostForm(order);
    player.Tap("TroopsOrderBoostForm/Window/Content/Items/0/Use");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await([&] {
        // The troops also complete a task. The notification waits until the task's popup is closed.
        const char* ok = "PeriodicQuestCompletePopup/Box/Answers/Ok";
        if (player.Shows(ok)) player.Tap(ok);
        return player.Shows("TopNotificationPopup/Banner/Line/Text", "Training complete: Trooper × 20");
    });
}

TEST(BoostScreensTest, TheGameAsksBeforeAnItemSavesOnlyFreeMinutes) {
    static constexpr int32_t TenMinutes = 303, FourHours = 316;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // Only the two items added next remain, so Items/0 is the ten-minute one and Items/1 the
        // four-hour one.
        data.BlackMarketData->BoxesItems.Clear();
        for (const int32_t item : {TenMinutes, FourHours})
            data.BlackMarketData->BoxesItems.Set(item, FromNames<BmiBox>(R"({"Count":1})"));
        // Of these 114.5 minutes, 18 pass below. That leaves 96.5, shown as 1h 36m. The extra half
        // minute keeps the text stable while the test itself takes some time.
        for (const auto& building : data.Sector->SectorScene->SceneObjects)
            if (building->TypeId == BuildingTypeId::BuildingIdWarehouse)
                building->ConstructionInfo->ConstructionFinishTime =
                    data.NormalizationTime + TimeSpan::FromMinutes(114.5);
    });
    player.Enter();
    const auto mine = FindMineInConstruction();
    // There are 7 of 25 minutes left, and the last 5 are free.
    player.clock->Advance(TimeSpan::FromMinutes(18));
    BoostsHelper::OpenBoostForm(mine);
    player.Tap("BuildingBoostForm/Window/Content/Items/0/Use");
    player.Await("AlertPopup/Box/Message");
    // 7 minutes left minus the 5 free ones make the 2m in this text.
    EXPECT_TRUE(player.Tells("AlertPopup", "You can finish this for free in 2m. Use your 10m speed-up anyway?"))
        << player.Read("AlertPopup");
    AppViewModel::CloseAllPopups();
    // The lambda ends its read guard before the form opens, and only the reference leaves it.
    BoostsHelper::OpenBoostForm([] {
        const auto user = AppModel::ReadUser();
        return UserRef(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdWarehouse, 1));
    }());
    player.Tap("BuildingBoostForm/Window/Content/Items/1/Use");
    player.Await("AlertPopup/Box/Message", "This will finish in 1h 36m. Use your 4h speed-up anyway?");
}

TEST(BoostScreensTest, WhoAsksForHelpInAHurryIsntOfferedToPay) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { data.BlackMarketData->BoxesItems.Clear(); });
    player.Enter();
    const auto mine = FindMineInConstruction();
    AppViewModel::Forms()->Open(New<BuildingInfoState>(mine));
    const char* boost = "Construction/Buttons/Boost";
    player.Await("Construction/Buttons/Boost/Caption", "Ask for help");
    player.Tap(boost);
    // The hasty taps go to a fixed position instead of a node, because the caption under the
    // finger changes from help to payment meanwhile.
    const auto place = player.PlaceOf(boost);
    for (int tap = 0; tap < 3; ++tap) {
        // A round takes 8 frames of pause and one frame each for press and release, so the three
        // taps fit into 30 frames.
        ScreenPlayer::PlayFrames(8);
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::ReportTouch(0, phase, place);
            Engine::Frame();
        }
    }
    player.Await("Construction/Buttons/Boost/Caption", "Finish now");
    EXPECT_FALSE(player.Shows("PurchaseConfirmationPopup"));
    EXPECT_TRUE(mine.Get(AppModel::ReadUser())->InProgress());
}

TEST(BoostScreensTest, OnlyPlayersWithAConsulateAskForHelp) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.Clear();
        // The speed-ups are cleared as in the test above, so the missing consulate is the only
        // difference in the setup.
        data.Sector->SectorScene->SceneObjects.RemoveAll(
            [](const auto& building) { return building->TypeId == BuildingTypeId::BuildingIdConsulate; });
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<BuildingInfoState>(FindMineInConstruction()));
    player.Await("Construction/Buttons/Boost/Caption", "Finish now");
}

}
}
