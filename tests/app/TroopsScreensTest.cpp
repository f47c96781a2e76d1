#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "screens/forms/BuildingStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(TroopsScreensTest, ThePlayerSeesHisArmyInTheCommandCentre) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::CommandCenter, New<CommandCenterState>(CommandCenterTab::TroopsInSector));
    player.Await([&] { return player.Shows("CommandCenter/Window/Content/HomePage/0"); });
    player.TakePicture("CommandCenterHome");
    for (const char* tab : {"Info", "Front", "Marches", "Mines"}) {
        player.Tap((std::string("CommandCenter/Window/Content/Tabs/") + tab).c_str());
        for (int i = 0; i < 5; ++i) Engine::Frame();
        player.TakePicture((std::string("CommandCenter") + tab).c_str());
    }
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
