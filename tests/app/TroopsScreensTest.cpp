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

TEST(TroopsScreensTest, ThePlayerSeesWhatHisRadarHasFound) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::RaidLocationsForm);
    player.Await([&] { return player.Shows("RaidLocationsForm/Window/Content/Raids/List/0"); });
    player.TakePicture("RaidLocations");
    player.Tap("RaidLocationsForm/Window/Content/Raids/List/2/Buttons/Attack");
    player.Await([&] { return player.Shows("TroopsSendingForm/Window/Content/Sector/0"); });
    player.TakePicture("TroopsSendingRaid");
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Await([&] { return player.Shows("RadarForm/Pages/Raids/Content/Raids/List/0"); });
    player.Tap("RadarForm/Tabs/Mines");
    player.Await([&] { return player.Shows("RadarForm/Pages/Mines/Content/Mines/List/0"); });
    player.TakePicture("Radar");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
