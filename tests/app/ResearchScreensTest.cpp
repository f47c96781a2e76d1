#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"

namespace vantrel {
namespace {

TEST(ResearchScreensTest, ThePlayerImprovesATechnology) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Research");
    player.Await([&] { return player.Shows("Battle/Content/Tree/Rows/0"); });
    player.TakePicture("TechTree");
    player.Tap("Tabs/Info");
    player.Await([&] { return player.Shows("Pages/Info/Content/Building/Construction"); });
    player.TakePicture("ScientificCenter");

    player.Tap("Tabs/Economy");
    player.Await([&] { return player.Shows("Economy/Content/Tree/Rows/0"); });
    player.TakePicture("TechTreeEconomy");
    player.Tap("Economy/Content/Tree/Rows/0/1/Box");
    player.Await([&] { return player.Shows("TechInfoForm"); });
    player.TakePicture("TechResearched");
    player.Tap("TechInfoForm/Header/Back");
    player.Await([&] { return player.Shows("Tabs/Battle"); });
    player.Tap("Tabs/Battle");
    player.Await([&] { return player.Shows("Battle/Content/Tree/Rows/0/0/Box"); });
    player.Tap("Battle/Content/Tree/Rows/0/0/Box");
    player.Await([&] { return player.Shows("TechInfoForm"); });
    player.TakePicture("TechInfo");
    player.Tap("TechInfoForm/Window/Content/Levels");
    player.Await([&] { return player.Shows("TechLevelsInfoForm"); });
    player.TakePicture("TechLevels");
    player.Tap("TechLevelsInfoForm/Header/Back");
    player.Await([&] { return player.Shows("TechInfoForm/Window/Content/Research/Instant/Buy"); });
    player.Tap("TechInfoForm/Window/Content/Research/Instant/Buy");
    player.Await([&] { return player.Shows("ScientificCenterForm"); });
    player.TakePicture("TechTreeAfter");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
