#include <gtest/gtest.h>

#include "app/Differences.h"
#include "app/ScreenPlayer.h"

namespace vantrel {
namespace {

TEST(FutureCityScreensTest, ThePlayerBuildsThereAndComesHome) {
    ScreenPlayer player({R"(fcs:{"e":1,"u":5,"r":2})"});
    player.server.Post("give", R"({"GoldMoney": 1000})");
    player.Enter();
    player.TakePicture("FutureWay");
    player.Tap("Side/Ways/6");
    player.Await("FutureCityRequirementsPopup/Box/Requirements/1");
    player.Tap("FutureCityRequirementsPopup/Box/Ok");
    player.Await("FutureCityWelcomePopup/Box/Rewards/0");
    player.TakePicture("FutureWelcome");
    player.Tap("FutureCityWelcomePopup/Box/Ok");

    player.Await("Slot1/b_811/Details/Level");
    player.Await("Slot9/b_814");
    EXPECT_FALSE(player.Shows("Slot10"));
    EXPECT_FALSE(player.Shows("Harbour"));
    player.TakePicture("FutureSector");

    player.Tap("Slot3/Marker");
    player.Await("BuildingShopForm/Window/Content/Buildings/0");
    player.TakePicture("FutureShop");
    // All builders are busy. Two more are hired, and one of them is taught to build here.
    const std::string builders = "BuildingShopForm/Window/Content/Workers/";
    for (const auto* place : {"2/", "3/"}) {
        player.Tap(builders + place + "Hire");
        player.Tap("PurchaseConfirmationPopup/Box/Ok");
        player.AwaitGone("PurchaseConfirmationPopup");
    }
    player.Tap(builders + "3/Upgrade");
    player.TakePicture("FutureBuilder");
    player.Tap("PurchaseConfirmationPopup/Box/Ok");
    player.AwaitGone(builders + "3/Upgrade");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Await("BuildingInfoForm");
    player.TakePicture("FutureBuilding");
    player.Tap("BuildingInfoForm/Window/Content/Info/Construction/Upgrade/Action");
    player.Await("Slot3/b_810/Details/Level/Value", "1");
    player.TakePicture("FutureMine");

    player.TellTime();
    EXPECT_EQ(DifferencesFrom(player.server, 1), std::vector<std::string>());

    player.Tap("Side/Ways/6");
    player.Await("Slot3/b_113");
    player.Await("Harbour");
    player.TakePicture("FutureHome");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
