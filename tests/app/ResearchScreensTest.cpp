#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"

namespace vantrel {
namespace {

TEST(ResearchScreensTest, ThePlayerImprovesATechnology) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Research");
    player.Await("Battle/Content/Tree/Rows/0");
    player.TakePicture("TechTree");
    player.Tap("Tabs/Info");
    player.Await("Pages/Info/Content/Building/Construction");
    player.TakePicture("ScientificCenter");

    player.Tap("Tabs/Economy");
    player.Await("Economy/Content/Tree/Rows/0");
    player.TakePicture("TechTreeEconomy");
    player.Tap("Economy/Content/Tree/Rows/0/1/Box");
    player.Await("TechInfoForm");
    player.TakePicture("TechResearched");
    player.Tap("TechInfoForm/Header/Back");
    player.Tap("Tabs/Battle");
    player.Tap("Battle/Content/Tree/Rows/0/0/Box");
    player.Await("TechInfoForm");
    player.TakePicture("TechInfo");
    player.Tap("TechInfoForm/Window/Content/Levels");
    player.Await("TechLevelsInfoForm");
    player.TakePicture("TechLevels");
    player.Tap("TechLevelsInfoForm/Header/Back");
    player.Tap("TechInfoForm/Actions/Research/Instant/Buy");
    player.Await("ScientificCenterForm");
    player.TakePicture("TechTreeAfter");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
