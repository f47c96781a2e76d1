#include <gtest/gtest.h>

#include "app/Marches.h"
#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "core/Locator.h"
#include "core/settings/LocalSettings.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

class WarScreensTest : public testing::Test {
protected:
    /// Sends all troops at home to a place on the map, with this button of its menu.
    void Send(MapPosStruct place, const std::string& menuButton) {
        auto& map = *Service<MainSceneManager>()->Context()->GlobalMap;
        map.GoToPosition(place);
        player.Await([&] { return map.CurrentPosition.Value() == place && !map.CommandExecuting; });
        ScreenPlayer::PlayFrames(30);
        player.TapAt(player.Scaled({270, 480}));
        player.Await([&] { return player.Shows(menuButton.c_str()); });
        player.Tap(menuButton.c_str());
        SendAll();
    }
    /// Selects all troops on the open `TroopsSendingForm`, and sends them.
    void SendAll() {
        player.Await([&] { return player.Shows("TroopsSendingForm/Window/Content/Sector/0"); });
        player.Tap("TroopsSendingForm/Window/Content/Selection/All");
        player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
        player.Await([&] {
            if (player.Shows("AlertPopup/Box/Answers/First")) player.Tap("AlertPopup/Box/Answers/First");
            return AppModel::ReadUser().Units().Get().Any(UnitIs::MovingForward);
        });
        // In the game, a march takes longer. Right after the screen has closed, a popup about a new level would open
        // before the report.
        ScreenPlayer::PlayFrames(30);
    }
    /// Waits until all marches have arrived.
    void AwaitMarches() {
        AwaitUnits(player, [](const auto& units) { return !units.Any(UnitIs::Moving || UnitIs::PendingArrival); });
    }
    /// Waits for the report of the battle, which opens by itself. Closes other popups before it.
    void ReadReport(const char* picture) {
        player.Await([&] {
            if (player.Shows("PeriodicQuestCompletePopup/Box/Answers/Ok"))
                player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");
            return player.Shows("BattleResultForm/Window/Content/Battle/Duel/Armies/Own/Troops/List/0");
        });
        player.Await([&] { return !player.Shows("TopNotificationPopup"); });  // The notification covers the header.
        player.TakePicture(picture);
        player.Tap("BattleResultForm/Header/Close");
        player.AwaitGone("BattleResultForm");
        ScreenPlayer::PlayFrames(30);
        if (player.Shows("PeriodicQuestCompletePopup")) player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");
    }

    ScreenPlayer player{{"-resources_incoming_limit_disabled"}};
};

TEST_F(WarScreensTest, ThePlayerWinsARaidRobsAPlayerAndHoldsAMine) {
    player.Enter();
    // Switches off the question for a rating of the game.
    LocalSettings settings;
    settings.SetInt("SupportManager.DoNotShowRateMePopupAgain", 1);
    settings.SetString("SupportManager.RateMeDialogShownDate", "0");
    settings.Save();
    player.Tap("Buttons/Map");
    player.Await([&] { return player.Shows("Locations/Location/Upright"); });

    // The troops in training get ready before the battle, because the popup about them covers the map.
    player.server.Post("clock", R"({"Advance": "6m"})");
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");

    // The raid will bring a new level.
    Prepare(player, [](UserGameData& data) {
        data.Account->Experience = StaticData::Current()->UserLevelData->PointsForLevel[data.Account->Level] - 1;
    });
    Send({121, 82}, "GlobalMapRaidLocationMenuPopup/Box/Buttons/Attack");
    AwaitUnits(player, [](const auto&) { return AppModel::ReadUser().Raids().Get(1)->Closed; });
    // The player first sees how the location falls. The map doesn't show this again when a screen closes or when the
    // map opens the next time.
    player.Await("Raids/Raid/Upright/Fall");
    EXPECT_FALSE(player.Shows("BattleResultForm"));
    // The report shows the camp as it was before the battle.
    const auto camp = New<LocationAvatarContext>();
    camp->SetRaidLocation(AppModel::ReadUser(), 1);
    EXPECT_NE(camp->TextureName.Value(), "raid_location_destroyed");
    ReadReport("ReportOfARaid");
    player.Await("LevelUpPopup/Box/Ok");
    player.Tap("LevelUpPopup/Box/Ok");
    player.AwaitGone("LevelUpPopup");
    EXPECT_FALSE(player.Shows("Raids/Raid/Upright/Fall"));
    player.Tap("Buttons/Home");
    player.Tap("Buttons/Map");
    player.Await("Locations/Location/Upright");
    EXPECT_FALSE(player.Shows("Raids/Raid/Upright/Fall"));
    // Only the newest message opens by itself, so no research may end at the same time.
    player.server.Post("clock", R"({"Advance": "20m"})");

    Send({131, 77}, "GlobalMapSectorMenuPopup/Box/Buttons/Robbery");
    AwaitMarches();
    EXPECT_EQ(AppModel::ReadUser().Units().RobberyCounter(), 9);
    ReadReport("ReportOfARobbery");

    Send({125, 86}, "GlobalMapLocationMenuPopup/Box/Buttons/Occupy");
    AwaitMarches();
    EXPECT_TRUE(AppModel::ReadUser().Units().FindOccupiedLocationIds().Contains(2001));
    ReadReport("ReportOfAMine");
    // The mine produces resources.
    player.server.Post("clock", R"({"Advance": "3h"})");
    const auto collected = [] {
        return AppModel::ReadUser().Locations()[2001]->GameData->MineData->LastCollectionTime;
    };
    player.Await([&] {
        if (!player.Shows("GlobalMapLocationMenuPopup")) player.TapAt(player.Scaled({270, 480}));
        return player.Shows("GlobalMapLocationMenuPopup/Box/Buttons/Collect");
    });
    player.TakePicture("MineHeld");
    player.Tap("GlobalMapLocationMenuPopup/Box/Buttons/Collect");
    player.Await([&] { return collected().has_value(); });
    // The game asks before resources are lost because the storage is full.
    player.server.Post("clock", R"({"Advance": "13h"})");
    player.server.Post("give", R"({"Uranium": 200000})");
    player.Tap("GlobalMapLocationMenuPopup/Box/Buttons/Collect");
    player.Tap("CapacityAlertPopup/Box/Answers/Stores");
    player.Await("BuildingInfoForm/Window");
    EXPECT_FALSE(player.Shows("GlobalMapLocationMenuPopup"));
}

TEST_F(WarScreensTest, ScoutsTellWhoHoldsAMine) {
    constexpr int64_t MarketTown = -2003;
    player.Enter();
    const auto settings =
        TroopsFilterSettings::ThisUserOnSectorOrLocation(MarketTown, {}, TroopsOrderId::Intelligence);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(settings, TroopsFilterCategories::ThisUserAll));
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await([] { return AppModel::ReadUser().Units().Get().Any(UnitIs::MovingForward); });
    AwaitMarches();
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    player.Tap("MailForm/Pages/Battles/Content/Common/List/0");
    player.Await("BattleResultForm/Window/Content/Battle/Recon/Troops/List/0");
    player.TakePicture("ScoutedMine");
}

TEST_F(WarScreensTest, ThePlayerAttacksAnAllianceCityFromTheConsulate) {
    player.Enter();
    player.Tap("Buttons/Alliance");
    player.Tap("EmbassyForm/Tabs/Alliances");
    player.Tap("Pages/Alliances/Tabs/Cities");
    player.Await("Pages/Cities/Content/List/0/City/Name", "Ironhold · Level 3");
    // The client may load the city of the player's own alliance only now. The attack needs this city.
    player.Tap("Pages/Cities/Content/List/0/Buttons/Attack");
    SendAll();
    player.Tap("CommandCenter/Header/Close");
    AwaitMarches();
    ReadReport("ReportOfACity");

    // The page of the other alliance shows its city too.
    player.Tap("Buttons/Alliance");
    player.Tap("EmbassyForm/Tabs/Alliances");
    player.Tap("Pages/Rating/Content/Alliances/List/1");
    player.Await("City/City/Name", "Ironhold · Level 2");
    player.Tap("City/Menu");
    player.Tap("City/Actions/Attack");
    player.Await("CooloffAlertPopup/Box");  // The player's alliance has captured a flag, so it must wait.
}

TEST_F(WarScreensTest, OthersScoutAndFireMissiles) {
    static constexpr int64_t Varga = 1003, Dog = 2, Missile = 9900;
    Prepare(player, [](UserGameData& data) {
        for (const auto& [order, type] :
             {std::pair(TroopsOrderId::MissileStrike, Missile), {TroopsOrderId::Intelligence, Dog},
              {TroopsOrderId::MissileStrike, Missile}}) {
            const auto unit = New<Unit>();
            unit->UnitId = 900 + data.WorldData->Units.Count();
            unit->OwnerUserId = Varga;
            unit->TargetUserId = 1001;
            unit->TroopsPayload = New<TroopsPayload>();
            unit->TroopsPayload->Order = order;
            unit->TroopsPayload->Troops = New<Troops>(static_cast<int32_t>(type), 20);
            unit->MoveForward(data.NormalizationTime, TimeSpan::FromMinutes(static_cast<double>(unit->UnitId - 899)));
            data.WorldData->Units.Add(unit);
        }
    });
    player.Enter();
    // While a screen is open, the player only gets a notification.
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    player.server.Post("clock", R"({"Advance": "1m"})");
    player.Await([&] { return ScreenPlayer::Tells("", "Enemies fired missiles at you. Read the report."); });
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(player.Shows("BattleResultForm"));
    player.Tap("QuestsForm/Header/Close");
    player.server.Post("clock", R"({"Advance": "3m"})");
    ReadReport("MissileReport");
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    player.Tap("MailForm/Pages/Battles/Content/Common/List/1");
    player.Await("BattleResultForm/Window/Content/Battle/Recon/Troops/List/0");
    player.TakePicture("ScoutedReport");
}

}
}
