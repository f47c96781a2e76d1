#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"

namespace vantrel {
namespace {

TEST(UnitsScreensTest, ThePlayerTrainsTroops) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Training");
    player.Await([&] { return player.Shows("Infantry/Content/0/Name"); });
    player.TakePicture("UnitShop");
    player.Tap("Infantry/Content/0/Info");
    player.Await([&] { return player.Shows("UnitInfoForm/Window/Content/Buying/Training/Train"); });
    player.TakePicture("UnitInfo");
    player.Tap("UnitInfoForm/Header/Back");
    player.Await([&] { return player.Shows("Infantry/Content/0/Name"); });
    player.Tap("Infantry/Content/0/Name");
    player.Await([&] { return player.Shows("UnitShopForm/Buying/Training/Train"); });
    player.TakePicture("UnitShopSelected");
    player.Tap("UnitShopForm/Buying/Training/Train");
    player.Await([&] { return player.Shows("Pages/Queue/Content/Queues/0/Bar"); });
    player.TakePicture("UnitShopQueue");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
