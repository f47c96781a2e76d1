#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/map/LocationNoteManager.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(TroopsScreensTest, ThePlayerSendsTroopsAndFollowsThem) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::CommandCenter, New<CommandCenterState>(CommandCenterTab::TroopsInSector));
    player.Await([&] { return player.Shows("CommandCenter/Window/Content/HomePage/0"); });
    player.TakePicture("CommandCenterHome");

    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm, New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Await([&] { return player.Shows("TroopsSendingForm/Window/Content/Sector/0"); });
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.TakePicture("TroopsSending");
    player.Tap("TroopsSendingForm/Footer/Send");
    player.Await([&] { return player.Shows("CommandCenter/Window/Content/MarchesPage/List/0"); });
    player.TakePicture("CommandCenterMarches");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
