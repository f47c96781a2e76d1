/*
 * Plays the settings of the game and the dialogs for ratings and gift codes against a test server.
 * The tests change a setting on the screen and then check the model, the next start of the game or
 * the plan of reminders on the device. For the reminders, a simulated plugin writes into a map
 * what the game schedules and cancels. The map and the device must exist before the ScreenPlayer,
 * so that the game finds the plugin from its start.
 */
#include <map>

#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "engine/application/EngineApplication.h"
#include "engine/device/Clipboard.h"
#include "json/JsonMain.h"
#include "model/economy/BoostCommands.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotification.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/ServerTimeManager.h"
#include "platform/notifications/NativeLocalNotification.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/ClientData.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "system/Device.h"
#include "view/fx/Sounds.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Turns the music off, visits the other pages for their pictures, and finally restarts the game to
// see whether the music is still off.
TEST(SettingsScreensTest, ThePlayerTurnsTheMusicOff) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(1));
    player.Await("SettingsForm/Pages/Options/Content/Options/Music");
    ScreenPlayer::PlayFrames(10);
    // The tap below switches to the opposite state, so the music has to be on at first.
    EXPECT_TRUE(AppModel::ReadUser().GameSettings().MusicEnabled());
    player.Tap("SettingsForm/Pages/Options/Content/Options/Music");
    EXPECT_FALSE(AppModel::ReadUser().GameSettings().MusicEnabled());
    player.TakePicture("SettingsOptions");
    // "About" comes last on purpose, because the copy button that is tapped next is on that page.
    for (const char* tab : {"Help", "Account", "News", "About"}) {
        player.Tap(std::string("SettingsForm/Tabs/") + tab);
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(std::string("Settings") + tab);
    }
    player.Tap("SettingsForm/Pages/About/Content/Copy");
    EXPECT_NE(Clipboard::Text().View().find("um1001"), std::string_view::npos) << "The support needs the player's id";
    player.Await("TopNotificationPopup");
    player.TakePicture("Copied", true);
    player.Tap("SettingsForm/Tabs/Account");
    player.Tap("SettingsForm/Pages/Account/Content/Free/Bind");
    player.Await("OrvandiSignInPopup/Box/SignIn");
    player.TakePicture("AccountWays");
    player.Tap("OrvandiSignInPopup/Box/Connect");
    player.Await("LoginForm");
    // The registration must be the last form opened, because the typing below goes into its
    // fields.
    for (const auto form : {FormType::LoginForm, FormType::RegistrationForm}) {
        AppViewModel::Forms()->Open(form);
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(form == FormType::LoginForm ? "Login" : "Registration");
    }
    // The Enter key selects the next field.
    player.Type("RegistrationForm/Window/Content/Email/Input", "a@b.cd");
    Input::ReportKey(InputKey::Enter);
    // The key takes effect in this frame. Text reported before it could still end up in the field
    // for the e-mail address.
    Engine::Frame();
    Input::ReportText("abc");
    ScreenPlayer::PlayFrames(2);
    EXPECT_EQ(player.Read("RegistrationForm/Window/Content/Email/Input"), "a@b.cd\n");
    // The three letters went into the password field, which shows a star for each of them.
    EXPECT_EQ(player.Read("RegistrationForm/Window/Content/Password/Input"), "***\n");

    // Nothing turns the music off after this restart, so the silence can come only from the saved
    // setting.
    player.Quit();
    player.Start();
    Engine::Frame();
    EXPECT_LT(*SoundMixerController::Instance()->SoundMixer->GetFloat("MusicVolume"), -79)
        << "The music must stay silent";
}

TEST(SettingsScreensTest, WhoeverHidesHisProfileFindsItHiddenWhenTheGameHasStartedAnew) {
    ScreenPlayer player({"incognito_mode_enabled"});
    player.Enter();
    // Follows the whole path on each call, so that it reads the state that belongs to the game
    // after the restart.
    const auto isHidden = [] { return AppModel::Settings().SocialUser()->Data->IncognitoMode; };
    // The same switch is tapped in both passes. The first pass hides the profile and the second
    // one shows it again.
    for (const bool hides : {true, false}) {
        AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(1));
        player.Tap("SettingsForm/Pages/Options/Content/Options/Incognito/Switch");
        player.Await("AlertPopup/Box");
        player.TakePicture("HideProfile");
        player.Tap("AlertPopup/Box/Answers/First");
        // The main scene is still open at this moment. Without waiting for the loading scene
        // first, the next line would succeed at once, before the restart.
        player.AwaitScene(SceneId::Loading);
        player.AwaitScene(SceneId::Main);
        player.Await("Slot1/b_110");
        EXPECT_EQ(isHidden(), hides);
    }
}

TEST(SettingsScreensTest, SettingsDontDisturbOneAnother) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(1));
    const std::string options = "SettingsForm/Pages/Options/Content/Options/", languages = options + "Languages/";

    // The player turns all notifications off while the settings of the groups are still being saved.
    player.SetLatency(TimeSpan::FromSeconds(5));
    // The answer of the server takes five seconds now, so this request is still under way during
    // the taps that follow.
    player.Tap(options + "Push/Save");
    player.Tap(options + "Notifications");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await([] { return !AppModel::ReadUser().Notifications().IsEnabled(); });
    player.SetLatency({});
    player.Tap("AlertPopup/Box/Answers/First");  // closes the message that the groups are saved
    player.AwaitGone("AlertPopup");

    // Picks a language other than the present one, so that the tap leads to a change: the second
    // choice if the game is in English, otherwise the first.
    const auto other = languages + (AppModel::GetCurrentLanguage() == Language::English ? "Choice/1" : "Choice/0");
    player.Tap(languages + "Chosen");
    player.Await(other);
    // Changes a setting that has nothing to do with the language while the list is open. The list
    // must not close because of it.
    AppModel::EditUser().GameSettings().SetMusicEnabled(false);
    ScreenPlayer::PlayFrames(10);
    EXPECT_TRUE(player.Shows(other));
    player.Tap(other);
    player.Await("AlertPopup/Box/Answers/First");
    // Covers the whole test, including the two requests that overlapped at its beginning.
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

/// Simulates the notifications of a device. `planned` contains the time of each planned notification in seconds. The
/// key is its id.
Ref<DeviceObject> MakePlugin(std::map<int32_t, int64_t>& planned) {
    // The function keeps a reference to the map, so the map must live longer than the plugin. The
    // tests declare it before the device, and it is therefore destroyed after it.
    return New<DeviceObject>([&](const String& method, std::span<const Value> arguments) {
        // An id that is already planned gets the new time, so a notification that is scheduled
        // twice appears once in the map.
        const auto plan = [&](const Ref<NativeLocalNotification>& each) {
            planned[each->Id] = each->FinishTimeSeconds;
        };
        // Cancelling an id that isn't planned does nothing.
        if (method == "Cancel") planned.erase(arguments[0].To<int32_t>());
        if (method == "Schedule") plan(JsonMain::FromJsonStr<NativeLocalNotification>(arguments[0].To<String>()));
        if (method == "ScheduleMultiple")
            for (const auto& each :
                 JsonMain::FromJsonStr<List<Ref<NativeLocalNotification>>>(arguments[0].To<String>()))
                plan(each);
        // Calls of other methods have no effect and get an empty answer too.
        return Value();
    });
}
// The plugin is registered under this class name. Notifications reach the map only if the game
// asks the device for the same name.
constexpr char PluginName[] = "com.orvandi.notifications.local.LocalNotificationsApi";

TEST(SettingsScreensTest, AtMidnightTheReminderOfTheRewardMovesToTheNextDay) {
    std::map<int32_t, int64_t> planned;
    const Using device(New<Device>());
    System::Device().SetClass(PluginName, MakePlugin(planned));
    ScreenPlayer player;
    player.Enter();
    // A reference and not a copy, so the wait below sees the new time as soon as the game
    // schedules the same id again. Entries of a std::map stay in place when others come or go.
    const auto& reminder = planned.at(LocalNotificationFlags::LoyaltyProgramExpired);
    const int64_t before = reminder;
    // Moves the clock to the next midnight in UTC. At 22:30, for example, this is a step of one
    // hour and a half.
    player.clock->Advance(TimeSpan::FromDays(1) - AppModel::ServerTime().UtcNow().TimeOfDay());
    player.Await([&] { return reminder != before; });
    // The reminder must move by one day, which is 86,400 seconds. Two seconds are allowed for the
    // time that passes during the test.
    EXPECT_NEAR(static_cast<double>(reminder - before), TimeSpan::FromDays(1).TotalSeconds(), 2);
}

// Switches the third group of reminders off and on in several ways, then minimises and closes the
// window at awkward moments, and logs out in the end. The parts build on one another: several of
// them need the News reminder to be planned when they begin.
TEST(SettingsScreensTest, RemindersFollowTheSettingsAndTheGame) {
    std::map<int32_t, int64_t> planned;
    const Using device(New<Device>());
    System::Device().SetClass(PluginName, MakePlugin(planned));
    ScreenPlayer player;
    player.Enter();
    constexpr int32_t News = LocalNotificationFlags::SecondDayNotification;  // belongs to the third group
    EXPECT_TRUE(planned.contains(News));
    const auto openSettings = [] { AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(1)); };
    const std::string reminders = "SettingsForm/Pages/Options/Content/Options/Push/";
    openSettings();
    player.Tap(reminders + "Groups/2/Off");
    player.TakePicture("Reminders");
    player.Tap(reminders + "Save");
    player.Tap("AlertPopup/Box/Answers/First");
    // The message that was just closed comes after the saving, so the plan can be checked without
    // a wait.
    EXPECT_FALSE(planned.contains(News));
    EXPECT_THAT(planned, testing::Not(testing::IsEmpty())) << "The other reminders remain";

    // The player leaves the page without a tap on "Save".
    player.Tap(reminders + "Groups/2/On");
    player.Tap("SettingsForm/Tabs/About");
    // Here no message tells when the settings are saved, so the test waits for the effect.
    player.Await([&] { return planned.contains(News); });

    // If saving fails, the settings are saved when the player leaves the page.
    player.Tap("SettingsForm/Tabs/Options");
    player.Tap(reminders + "Groups/2/Off");
    // This fault stays in force until the empty list is posted below, so the test decides when
    // saving works again.
    player.server.Post("faults",
                       R"([{"Method": "EngineNotificationManager.SaveSettings", "Refuse": true, "Count": 0}])");
    player.Tap(reminders + "Save");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    // The page shows the group as off, but since saving failed, the reminder must still be
    // planned.
    EXPECT_TRUE(planned.contains(News));
    player.server.Post("faults", "[]");
    player.Tap("SettingsForm/Tabs/About");
    player.Await([&] { return !planned.contains(News); });
    player.Tap("SettingsForm/Tabs/Options");
    // Turns the group on again, so that the next part can see it disappear.
    player.Tap(reminders + "Groups/2/On");
    player.Tap("SettingsForm/Tabs/About");
    player.Await([&] { return planned.contains(News); });

    player.Tap("SettingsForm/Tabs/Options");
    player.Tap(reminders + "Groups/2/Off");
    EngineApplication::Quit();  // closes the window
    // The game has to run on after the request to quit, because the unsaved choice is stored while
    // it closes.
    player.game->Run();
    EXPECT_FALSE(planned.contains(News));
    player.Quit();
    player.Start();
    EngineApplication::SetSeen(false);  // The window is minimised during the login.
    player.AwaitScene(SceneId::Main);
    const auto getTime = [] { return AppModel::ReadUser().RawGameData()->NormalizationTime; };
    const auto loginTime = getTime();
    ScreenPlayer::PlayFrames(90);
    // The time of the user data must stand still for the 90 frames in which the window is hidden.
    EXPECT_EQ(getTime(), loginTime);
    EngineApplication::SetSeen(true);
    player.Await("Slot1/b_110");
    EXPECT_FALSE(planned.contains(News));
    EXPECT_THAT(planned, testing::Not(testing::IsEmpty())) << "The other reminders remain";

    // Finds the first building under construction together with the id of its reminder, which
    // joins a flag with the id of the building. It is called again for each step, because a
    // finished building is no longer in the list.
    const auto getConstruction = [] {
        const auto building =
            AppModel::ReadUser().Sector().GetBuildingInConstructionProgress(/*exceptRepairs=*/true)[0];
        return std::pair(building, static_cast<int32_t>(LocalNotificationFlags::BuildingFinishedFlag | building->Id));
    };
    // The window is minimised before the server refuses to finish a construction.
    player.server.Post("faults", R"([{"Method": "BuyBoost", "Code": 1, "Message": "Not now", "DelayMs": 500}])");
    const auto [unfinished, reminder] = getConstruction();
    New<BuyBuildingBoostCmd>(UserRef(AppModel::ReadUser(), unfinished))->DisableErrorPopup()->Execute();
    EngineApplication::SetSeen(false);
    // The command counts the construction as finished before the server has answered, so the
    // reminder is gone at first. After the refusal the construction goes on, and the reminder must
    // return although the window is hidden.
    EXPECT_FALSE(planned.contains(reminder));
    // The id is copied under a name of its own, because before C++20 a lambda can't capture a name
    // from a structured binding directly.
    player.Await([&, id = reminder] { return planned.contains(id); });
    EngineApplication::SetSeen(true);

    // A construction ends just before the window is minimised, and another one just before it closes.
    for (const bool closes : {false, true}) {
        const auto [building, construction] = getConstruction();
        EXPECT_TRUE(planned.contains(construction));
        // Ends the construction right before the window goes, without a frame in between. The
        // reminder must still be removed in time.
        building->ConstructionInfo->Finish();
        if (closes) {
            EngineApplication::Quit();
            player.game->Run();
        } else {
            EngineApplication::SetSeen(false);
        }
        EXPECT_FALSE(planned.contains(construction));
        // Makes the window visible again for the next pass and for the logout below.
        EngineApplication::SetSeen(true);
    }

    openSettings();
    player.Tap("SettingsForm/Tabs/Account");
    player.Tap("SettingsForm/Pages/Account/Content/Logout");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("AuthorizationPopup");
    // After the logout, no reminder of this player may remain on the device, whatever group it
    // belongs to.
    EXPECT_THAT(planned, testing::IsEmpty());
    EXPECT_EQ(AppModel::Auth().ClientData()->LastSuccessfulLogins.Count(), 0);
}

TEST(SettingsScreensTest, WhoRatesTheGameIsLedToTheSupportOrTheStore) {
    setenv("BROWSER", "true", 1);  // Prevents that a browser opens.
    ScreenPlayer player;
    player.Enter();
    for (const char* stars : {"1", "4"}) {
        AppViewModel::Popups()->Open(PopupType::AppRatePopup);
        player.Await("AppRatePopup/Box/Stars/4");
        // No star is chosen yet, so the rating can't be sent.
        EXPECT_FALSE(SceneNode::Find("AppRatePopup/Box/Rate")->Get<Selectable>()->CanBeUsed());
        player.Tap(std::string("AppRatePopup/Box/Stars/") + stars);
        player.TakePicture(std::string("Rate") + stars);
        player.Tap("AppRatePopup/Box/Rate");
        player.Await("AlertPopup/Box/Answers/First");
        // Checks both directions: the low rating must lead to the question about the support, and
        // the high one must not.
        EXPECT_EQ(player.Tells("AlertPopup",
                               "We're sorry to hear that. Would you like to tell our support team what went wrong?"),
                  *stars == '1');
        player.Tap("AlertPopup/Box/Answers/First");
        player.AwaitGone("AlertPopup");
    }
    AppViewModel::Popups()->Open(PopupType::VipRatePopup);
    player.Tap("VipRatePopup/Box/Stars/2");
    player.Type("VipRatePopup/Box/Comment", "Quick help");
    player.TakePicture("RateVip");
    player.Tap("VipRatePopup/Box/Answers/Rate");
    player.AwaitGone("VipRatePopup");
    // The popup closes on the device, so the log of the server is what proves that the rating has
    // arrived there.
    player.Await([&] { return player.server.Get("log").find("VipSupport") != std::string::npos; });
}

TEST(SettingsScreensTest, ACodeBringsAGift) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::SettingsForm);
    const std::string gift = "SettingsForm/Pages/Options/Content/Options/Gift/";
    // The field is still empty, so this tap must bring the hint instead of a gift. The hint goes
    // away as soon as a code is typed.
    player.Tap(gift + "Line/Apply");
    player.Await(gift + "Empty");
    player.Type(gift + "Line/Code", "WELCOME");
    player.AwaitGone(gift + "Empty");
    player.Tap(gift + "Line/Apply");
    player.Await("GiftRewardPopup/Box/Choices/0");
    player.TakePicture("GiftOfCode");
    // The gift waits in the base until the player takes it.
    player.Tap("GiftRewardPopup/Box/Cancel");
    player.Tap(gift + "Line/Apply");  // This is the same code again.
    player.Tap("GiftRewardPopup/Box/Cancel");
    player.Tap("SettingsForm/Header/Close");
    player.TapCaption("mainScene-giftQuest");
    player.Await("GiftRewardPopup/Box/Choices/0");
    // Read just before the gift is taken. The code was applied twice, but the gold must grow by
    // exactly 50 and not by 100.
    const double before = AppModel::ReadUser().Resources().Raw()->GoldMoney;
    player.Tap("GiftRewardPopup/Box/Ok");
    player.Await([&] { return AppModel::ReadUser().Resources().Raw()->GoldMoney == before + 50; });
}

}
}
