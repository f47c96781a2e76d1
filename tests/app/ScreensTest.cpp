#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "core/Locator.h"
#include "core/StaticEvent.h"
#include "engine/application/EngineApplication.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/BuiltIn.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "net/CmdErrorMessage.h"
#include "screens/scene/MainSceneManager.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/CmdErrorEvents.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(ScreensTest, ANewPlayerGetsIntoTheGame) {
    ScreenPlayer player;
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);
    player.Await("Intro/Buttons/NewGame");
    player.TakePicture("Intro");
    player.Tap("Intro/Buttons/NewGame");
    player.AwaitScene(SceneId::Main);
    EXPECT_NE(player.server.Get("log").find("base.linux.zip"), std::string::npos);  // the game needs this bundle
    player.Await("Slot1/b_110");
    player.TakePicture("Sector");

    player.Tap("ActionPanel/Buttons/BuildButton");
    player.TakePicture("ActionPanel");
    player.Tap("ActionPanel/Buttons/BuildButton");

    // The store is finished in two minutes. Finishing it at once is free.
    player.Tap("Slot5/b_108/Boost");
    player.Await("Slot5/b_108/Grown");

    player.Tap("Slot10/Marker");
    player.Await("BuildingShopForm");
    player.TakePicture("BuildingShop");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Await("BuildingInfoForm");
    player.TakePicture("BuildingInfo");
    player.Tap("Construction/Buttons/Action");
    player.Await("Construction/Running/Bar/Left");
    player.TakePicture("Building");
    player.AwaitGone("TopNotificationPopup");  // The notification covers the header.
    player.Tap("BuildingInfoForm/Header/Close");
    player.Await("Slot10/b_100");  // The building may already be finished.

    // After a pause, the client goes on asking the server for news.
    for (const bool isPaused : {true, false}) EngineApplication::Paused().Dispatch(isPaused);
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    const double before = gold();
    player.server.Post("give", R"({"GoldMoney": 7})");
    player.Await([&] { return gold() == before + 7; });
}

/// Phones have little memory, and the pictures of the current screen can't be freed.
TEST(ScreensTest, TheVisiblePicturesTakeLittleMemory) {
    constexpr size_t Most = 32 << 20;
    ScreenPlayer player;
    player.Enter();
    Screen::SetSize(1080, 1920);
    int32_t screens = 0;
    for (const auto& file : BuiltIn::Store()->Folder()->FilesIn("Templates/Forms")) {
        const auto name = file.Substring(0, file.LastIndexOf("."));
        AppViewModel::Forms()->Open(ParseEnum<FormType>(name.View()));
        ScreenPlayer::PlayFrames(3);
        // Some screens need a state, so they don't open here.
        if (!ScreenPlayer::Shows(name.View())) continue;
        EXPECT_LE(Texture::FreeUnusedPixels(0), Most) << name.View();
        ++screens;
    }
    EXPECT_GT(screens, 50);
    player.TakeErrors();
}

TEST(ScreensTest, ThePlayerLooksAroundOnTheWorldMap) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::ClickersBlocked);
    EXPECT_FALSE(AppViewModel::WaitingView()->Active) << "Only actions that block the screen show the cover";
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    player.Await("Cover/Sign");
    player.TakePicture("Waiting");
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
    player.Tap("Buttons/Map");
    EXPECT_FALSE(player.Shows("Cover"));
    player.Await("Locations/Location/Upright");
    player.TakePicture("MapTitle");
    // The menus of another player's base and of a mine open.
    player.TapAt(player.Scaled({90, 715}));
    player.Await("GlobalMapSectorMenuPopup/Box/Buttons/Intelligence");
    player.TakePicture("BaseMenu");
    // A question stays open until the player answers it. The popup below it also stays open. The player can answer even
    // if the text is very long.
    std::string question;
    for (int i = 0; i < 500; ++i) question += "Really? ";
    const auto box = New<AlertPopupContextState>();
    box->Message = question;
    box->Buttons = DialogResult::Ok;
    AppViewModel::Alerts()->OpenSync(PopupType::AlertPopup, box);
    player.PressBack();
    Engine::Frame();
    EXPECT_TRUE(AppViewModel::Alerts()->IsOpened(PopupType::AlertPopup));
    EXPECT_TRUE(player.Shows("GlobalMapSectorMenuPopup"));
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AlertPopup");
    player.TapAt(player.Scaled({20, 900}));
    player.AwaitGone("GlobalMapSectorMenuPopup");
    auto& map = *Service<MainSceneManager>()->Context()->GlobalMap;
    // This is the position of the other player's base.
    player.Await([&] { return map.CurrentPosition.Value() == MapPosStruct(118, 84); });
    map.OnGoHomeClick();
    player.TapAt(player.Scaled({452, 640}));
    player.Await("GlobalMapLocationMenuPopup/Box/Buttons/Occupy");
    player.TakePicture("MineMenu");
    player.TapAt(player.Scaled({20, 900}));
    player.AwaitGone("GlobalMapLocationMenuPopup");

    // The player's troops march to a wreck.
    map.OnGoHomeClick();
    player.TapAt(player.Scaled({185, 800}));
    player.Tap("GlobalMapRaidLocationMenuPopup/Box/Buttons/Attack");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.AwaitGone("TroopsSendingForm");
    player.Await("TrackingButton/Time");
    player.PlayOn(160);
    player.TakePicture("Map");

    player.PressBack();
    player.Await("Slot1/b_110");
    player.PressBack();
    player.Await("AlertPopup");
    player.TakePicture("Leaving");
    player.TapAt(player.Scaled({270, 60}));  // This tap is beside the question.
    player.AwaitGone("AlertPopup");
}

TEST(ScreensTest, ADoubleTapOnTheWayOutMeetsNothingBelow) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::MyItemsForm);
    player.Await("MyItemsForm/Header/Close");
    const auto at = player.PlaceOf("MyItemsForm/Header/Close");
    player.TapAt(at);
    for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
        Input::ReportTouch(0, phase, at);
        Engine::Frame();
    }
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(player.Shows("MyItemsForm"));
    EXPECT_FALSE(player.Shows("BankForm"));
    // A late tap only shows the other resources. The button for buying gold isn't below.
    player.TapAt(at);
    player.Await("Navigation/Resources/More");
    EXPECT_FALSE(player.Shows("BankForm"));
}

TEST(ScreensTest, ANewSignInMayBeginOnTheWorldMap) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await([&] { return player.Shows("Locations/Location/Upright"); });
    StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::Default()});
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    player.Await([&] { return player.Shows("Slot1/b_110"); });
    // The handlers for popups still work after the restart.
    AppViewModel::Popups()->Open(PopupType::ForceLoginPopup);
    player.Await([&] { return AppViewModel::Popups()->OpenedPopupType().has_value(); });
}

/// The client must neither forget the account nor create a new one.
TEST(ScreensTest, AnAccountThatCantBeReadIsAskedForAgain) {
    ScreenPlayer player;
    player.Enter();
    const auto id = AppModel::UserId();
    player.Quit();
    const std::filesystem::path key((player.folder.Files->DataFolder() + "/accounts.key").CStr());
    const auto away = key.parent_path() / "away";
    std::filesystem::rename(key, away);
    std::filesystem::create_symlink(key, key);
    player.Start();
    player.Await([&] { return player.Shows("Box/Buttons/0"); });
    player.AwaitError("Unable to read accounts.key");
    player.TakePicture("AccountUnreadable");
    std::filesystem::rename(away, key);
    player.Tap("Box/Buttons/0");
    player.AwaitScene(SceneId::Main);
    EXPECT_EQ(AppModel::UserId(), id);
}

TEST(ScreensTest, WithoutTheNetworkThePlayerCanTryAgainToLoadTheGame) {
    ScreenPlayer player;
    // Each failure is reported, not only the first one of a step.
    player.server.Post("faults", R"([{"Method": "bundles.*", "Refuse": true, "Count": 0}])");
    int failures = 0;
    EventSubscriber subscriber;
    subscriber.Subscribe<GlobalEventHttpCmdError>("Test", [&](const auto&) { ++failures; });
    player.Start();
    for (int i = 1; i <= 3; ++i) {
        player.Await([&] { return failures == i && player.Shows("Box/Buttons/0"); });
        if (i == 3) player.server.Post("faults", "[]");
        player.Tap("Box/Buttons/0");
    }
    player.Await("Intro/Buttons/NewGame");
    // The missing files may have been replaced, so the client loads the list of files again each time.
    int lists = 0;
    const std::string log = player.server.Get("log"), method = "\"GetBundlesManifest\"";
    for (size_t at = log.find(method); at != log.npos; at = log.find(method, at + 1)) ++lists;
    EXPECT_EQ(lists, 4);

    // A restart doesn't wait until the player has answered the question.
    player.server.Post("faults", R"([{"Method": "*Manifest*", "Code": 5}])");
    StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::Default()});
    player.Await([&] { return failures == 4 && player.Shows("Box/Buttons/0"); });
    StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::Default()});
    player.AwaitGone("Box/Buttons/0");
    player.Await("Intro/Buttons/NewGame");

    // The system has no message boxes, so the client shows its own.
    GlobalEventHttpCmdError error;
    error.Message = New<CmdErrorMessage>();
    error.Message->MainMessage = "The server is away";
    error.Buttons = ErrorDialogResult::Retry;
    error.NativePopup = true;
    StaticEvent::DispatchEnqueue(error);
    player.Await("Box/Buttons/0");
    player.TakeErrors();  // The log contains an error for each file.
}

}
}
