/*
 * Plays the part of the device's classes and checks the code that talks to them. A test typically
 * registers a class with AddClass, sets the answers of its methods, and then sends messages back
 * through Answer, which also runs a frame. The recorded calls show what the device was asked, and
 * the callbacks show what reached the game. Some of the objects involved are shared by the whole
 * process, so the tests that fill them reset them at the end.
 */
#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "json/JsonMain.h"
#include "platform/DeviceFixture.h"
#include "platform/achievements/AchievementsPlugin.h"
#include "platform/dialogs/NativeDialogsManager.h"
#include "platform/keyboard/AndroidInputListener.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "session/login/ClientInfo.h"
#include "session/messenger/ViberPlugin.h"
#include "session/social/SocialManager.h"

namespace vantrel {
namespace {

using DevicePluginsTest = DeviceFixture;

TEST_F(DevicePluginsTest, TheAdvertisingIdIsReportedAsSoonAsItIsKnown) {
    AddClass("com.orvandi.deviceinfo.DeviceInfo");
    answers = {{"GetLocale", Value::Of("pt_BR")}, {"GetXDPI", Value::Of(1.f)}, {"GetYDPI", Value::Of(2.f)}};
    String reported;
    const auto provider = DeviceManager::DataProvider();
    provider->Initialize([&](const String& url, const String& id) { reported = url + " " + id; }, nullptr);
    // Only the language is kept of "pt_BR".
    EXPECT_EQ(provider->DeviceData()->DeviceLocale, "pt");
    // The sign-in comes before the id is known, so nothing can be reported yet. The report follows
    // when the message with the id arrives.
    provider->TrackUserSignIn();
    EXPECT_TRUE(reported.IsNull());
    Answer("DeviceNotificationsReceiver", "OnAdvertisingInfoReceived", R"({"Id":"ab-cd-ef","isLAT":false})");
    // The address gets the id in capitals without hyphens and the second argument gets it in
    // capitals with them, while the device data keeps it as received.
    EXPECT_EQ(reported, "AID=ABCDEF AB-CD-EF");
    EXPECT_EQ(provider->DeviceData()->AdvertiserIdentifier, "ab-cd-ef");
}

TEST_F(DevicePluginsTest, TheGameServerIsToldOfTheDevice) {
    AddClass("com.orvandi.deviceinfo.DeviceInfo");
    answers = {{"GetLocale", Value::Of("pt_BR")}, {"GetXDPI", Value::Of(1.f)}, {"GetYDPI", Value::Of(2.f)},
               {"GetUserAgent", Value::Of("agent")}, {"GetNotificationStatus", Value::Of(true)}};
    const auto device = New<DeviceData>();
    device->DeviceLocale = "en";
    // The device says that notifications are allowed, but without a token the game server is told
    // that they are off. Both are needed.
    EXPECT_FALSE(New<ClientInfo>(device, "")->NotificationTurnedOn);
    device->PushNotificationsToken = "token";
    const auto info = New<ClientInfo>(device, "");
    EXPECT_TRUE(info->NotificationTurnedOn);
    // The locale comes from the device's answer and not from the "en" in the data that was passed
    // in.
    EXPECT_EQ(info->DeviceLocale, "pt");
    EXPECT_EQ(info->UserAgent, "agent");
    EXPECT_EQ(info->DPIY, 2);
    EXPECT_GT(info->CoresCount, 0);
    AppModel::Reset();
}

// No class is registered here, so each wrapper has to give a result of its own: -1 for the network
// state, false for what is not available.
TEST_F(DevicePluginsTest, WithoutPluginsTheGameGoesOn) {
    EXPECT_EQ(DeviceManager::DataProvider()->GetNetworkState(), -1);
    NativeDialogsManager dialogs;
    dialogs.Initialize();
    dialogs.ShowMessageBox("Login", "text", {"Ok"}, true, nullptr);
    EXPECT_FALSE(AchievementPluginWrapper().Plugin()->IsAvailable());
    EXPECT_FALSE(New<ViberPlugin>()->IsInstalled());
    String error;
    // The callback has to run even without a plugin, and before GetFriends returns, since the
    // error is read right after it.
    New<FacebookPluginWrapper>()->GetFriends([&](const FbGraphResult& result) { error = result.Error; });
    EXPECT_FALSE(String::IsNullOrEmpty(error));
}

TEST_F(DevicePluginsTest, TheGamesServiceGetsTheScoresOfWhoIsIn) {
    AddClass("com.orvandi.achievments.GooglePlayGamesService");
    Locator::Initialize();
    AchievmentsPluginConfig::Instance()->LeaderboardsAndroid = {"a", "d", "r", "l", "x"};
    AppModel::Social().Init();
    const auto report = [](int64_t score) { ReportScores({{static_cast<int32_t>(Boards::Experience), score}}); };
    // This score is reported before the login. Clearing the calls after the login leaves only what
    // the next two reports cause.
    report(7);
    Answer("GooglePlayGamesServicePluginReceiver", "OnLoginSuccess", "");
    calls.clear();
    report(0);
    report(90);
    Frame();
    // The score 0 causes no call. The 90 goes to the board "x", the last of the five in the
    // configuration.
    EXPECT_EQ(calls, std::vector<std::string>{"reportRaiting x 90"});
    AchievmentsPluginConfig::ResetInstance();
    AppModel::Reset();
    Locator::Reset();
}

TEST_F(DevicePluginsTest, AMessageBoxIsAnsweredOnce) {
    AddClass("com.orvandi.nativedialogs.NativeDialogsHelper");
    // The constructor answers with the registered class itself, so calls on the new object are
    // recorded in the same list.
    answers.Set("new", Value::OfObject(device->GetClass("com.orvandi.nativedialogs.NativeDialogsHelper")));
    answers.Set("messageBox", Value::Of(7));
    const auto dialogs = New<NativeDialogsManager>();
    dialogs->Initialize();
    int clicks = 0;
    dialogs->ShowMessageBox("a", "b", {"OK"}, true, [&](const String& button) { clicks += button == "OK"; });
    dialogs->ShowMessageBox("a", "b", {"1", "2", "3", "4"}, true, nullptr);
    // The lines are the kind of dialog, its number and the button. The 7 is what messageBox
    // returned, which links the answer to its callback. This message has no button and is ignored.
    Answer("NativeDialogsPluginReceiver", "MessageBoxButtonClicked", "MessageBox\n7");
    Answer("NativeDialogsPluginReceiver", "MessageBoxButtonClicked", "MessageBox\n7\nOK");
    // The callback was used up by the message before, so the same answer again does not count as a
    // click.
    Answer("NativeDialogsPluginReceiver", "MessageBoxButtonClicked", "MessageBox\n7\nOK");
    EXPECT_EQ(clicks, 1);
    // One call creates the helper and one shows the first box. The box with four buttons never
    // reaches the device.
    EXPECT_EQ(calls.size(), 2u);
}

TEST_F(DevicePluginsTest, ADialogGivesWhatWasEntered) {
    constexpr char ClassName[] = "com.orvandi.nativedialogs.InputDialogsHelper";
    AddClass(ClassName);
    answers = {{"new", Value::OfObject(device->GetClass(ClassName))}, {"loginPasswordMessageBox", Value::Of(3)}};
    const auto dialogs = New<NativeDialogsManager>();
    dialogs->Initialize();
    String entered;
    dialogs->ShowLoginPasswordMessageBox("a", "b", "me", "", {"OK"}, true,
                                         [&](const List<String>& answer) { entered = String::Join("|", answer); });
    // The password is missing. Such an answer is ignored, and the dialog goes on waiting for a
    // complete one.
    Answer("NativeDialogsPluginReceiver", "MessageBoxButtonClicked", "LoginPasswordMessageBox\n3\nOK\nyou");
    EXPECT_TRUE(entered.IsNull());
    Answer("NativeDialogsPluginReceiver", "MessageBoxButtonClicked", "LoginPasswordMessageBox\n3\nOK\nyou\nsecret");
    EXPECT_EQ(entered, "OK|you|secret");
}

TEST_F(DevicePluginsTest, OnlyAnAuthorisationOfThePlayerBindsTheMessenger) {
    AddClass("com.orvandi.viber.ViberPlugin");
    answers = {{"IsAvailable", Value::Of(true)}, {"IsResumedFromActivity", Value::Of(true)}};
    const auto plugin = New<ViberPlugin>();
    std::vector<std::string> tokens;
    // A null token means that the login failed. It is noted as "none", because a string cannot be
    // made from a null view.
    const auto note = [&](const String& token) { tokens.emplace_back(token.IsNull() ? "none" : token.View()); };
    // Nobody has asked for a login yet, so this token must not be accepted.
    plugin->OnLoginFinished("vb1://x?authorized=1&token=stranger");
    plugin->Login(ViberPermissions::All, note);
    // Of these three, only the second counts: the first lacks the authorisation, and by the third
    // the login is already over. Resuming afterwards adds nothing either.
    plugin->OnLoginFinished("vb1://x?token=abc");
    plugin->OnLoginFinished("vb1://x?authorized=1&token=abc");
    plugin->OnLoginFinished("vb1://x?authorized=1&token=stranger");
    plugin->OnResumed();
    EXPECT_EQ(tokens, std::vector<std::string>{"abc"});

    // Now the player comes back without an answer. The login ends with a null token, and only
    // once, although the game resumes twice.
    answers.Set("IsResumedFromActivity", Value::Of(false));
    plugin->Login(ViberPermissions::All, note);
    plugin->OnResumed();
    plugin->OnResumed();
    EXPECT_EQ(tokens, (std::vector<std::string>{"abc", "none"}));
}

TEST_F(DevicePluginsTest, AchievementsAreSentOncePerLogin) {
    AddClass("com.orvandi.achievments.GooglePlayGamesService");
    const auto plugin = AchievementPluginWrapper().Plugin();
    plugin->Init();
    // Returns how many calls one report caused. Clearing the list first keeps earlier calls out of
    // the count.
    const auto report = [&](int32_t progress) {
        calls.clear();
        plugin->ReportAchievement({New<AchievementEventData>("first", progress)});
        return calls.size();
    };
    EXPECT_EQ(report(40), 0u);
    plugin->Login(true);
    // Login(true) involves a question for permission, and the device's login is the latest call
    // once that is granted.
    Answer("GooglePlayGamesServicePluginReceiver", "OnConfirmPermissions", R"({"granted":true})");
    EXPECT_EQ(calls.back(), "login True");
    Answer("GooglePlayGamesServicePluginReceiver", "OnLoginSuccess", "");
    EXPECT_EQ(report(40), 1u);
    // The progress 40 has been sent, so it is not sent again, but the change to 60 is. Clear
    // forgets what was sent, and 60 goes out a second time.
    EXPECT_EQ(report(40), 0u);
    EXPECT_EQ(report(60), 1u);
    plugin->Clear();
    EXPECT_EQ(report(60), 1u);
}

TEST_F(DevicePluginsTest, TheInputBoxServesTheFieldThatOpenedLast) {
    class Field : public Implements<Object, IAndroidInputListener> {
    public:
        void OnReceive(AndroidInputButton, const String& entered) override { text = entered; }
        void OnKeyboardSizeChange(int32_t height) override { size = height; }
        String text;
        int32_t size = 0;
    };
    constexpr char ClassName[] = "com.orvandi.androidnativekeyboard.AndroidNativeKeyboardHelper";
    AddClass(ClassName);
    answers.Set("InitInstance", Value::OfObject(device->GetClass(ClassName)));
    const auto listener = New<AndroidInputListener>();
    // Answer finds its receiver by this name, so the listener must be registered before the
    // messages below.
    DeviceReceivers::Add("AndroidInputListener", listener);
    listener->SetScreenHeight(1920);
    const auto first = New<Field>(), second = New<Field>();
    listener->Open(first, "", AndroidInputButton::Ok, AndroidInputType::MultiLine);
    // The second field takes over from the first, which gets no message from here on.
    listener->Open(second, "", AndroidInputButton::Ok, AndroidInputType::MultiLine);
    Answer("AndroidInputListener", "OnSizeChange", "1200");
    Answer("AndroidInputListener", "AndroidInputSendOk", "hello");
    // The input ended with "hello", so this text reaches no field.
    Answer("AndroidInputListener", "AndroidInputSendOk", "late");
    EXPECT_TRUE(first->text.IsNull());
    EXPECT_EQ(second->text, "hello");
    // The message tells the height that is left above the keyboard: 1920 - 1200 = 720.
    EXPECT_EQ(second->size, 720);
}

}
}
