/*
 * Takes ViberManager through login, restart and forced logout against a local web server and a
 * plugin class registered on the device fixture. A login starts with Login, goes on when the
 * plugin hands over a link, and ends after the answers about the profile and the address book. A
 * test picks those answers by flipping two flags that the server's handler reads at each request.
 * What a login leaves behind is checked through the manager and through the preferences, which
 * outlive a manager.
 */
#include <gmock/gmock.h>

#include "core/Locator.h"
#include "platform/DeviceFixture.h"
#include "services/accounts/DeviceAuthState.h"
#include "session/messenger/ViberConfig.h"
#include "session/messenger/ViberManager.h"
#include "session/messenger/ViberPlugin.h"
#include "session/social/SocialManager.h"
#include "support/EndModel.h"
#include "support/FullPreferences.h"
#include "support/WebServer.h"

namespace vantrel {
namespace {

/// A test with a device on which the messenger is installed, and with the server of the messenger.
class MessengerTest : public DeviceFixture {
protected:
    // The members are built before this body runs, so the server can already give its address to
    // the configuration.
    MessengerTest() {
        Locator::Initialize();
        const auto config = ViberConfig::Instance();
        config->IsEnabled = true;
        config->ViberAppId = "7";
        config->ViberApiUrl = web.Url("/api/");
        AddClass("com.orvandi.viber.ViberPlugin");
        answers = {{"IsAvailable", Value::Of(true)}};
    }
    ~MessengerTest() override {
        // The configuration is a singleton, so without its reset the settings of one test would
        // leak into the next.
        EndModel();
        Locator::Reset();
        ViberConfig::ResetInstance();
    }

    static ViberManager& Viber() { return *AppModel::Social().Viber; }
    /// Logs in with this link. Returns "in" if it succeeded, or "out" with the error message.
    static String LogIn(const String& link) {
        // Null means that the callback hasn't come yet. Both outcomes set a text, so even a
        // failure with an empty message ends the wait, as "out ".
        String result;
        Viber().Login([&](bool isIn, const String& error) { result = isIn ? "in" : "out " + error; }, true);
        // Login has to come first, because it registers the callback that this link completes.
        Service<ViberPlugin>()->OnLoginFinished(link);
        Await([&] { return !result.IsNull(); });
        return result;
    }

    // Both flags are declared before the server, so they exist before it can answer and are
    // destroyed after it. They are atomic so that a test can change them while the server runs.
    std::atomic<bool> knowsToken = true;
    std::atomic<bool> isAddressBookDamaged = false;
    // The order of the conditions matters: an unknown token gets status 4 on each path, and the
    // damaged address book leaves the profile intact.
    WebServer web{[this](const WebServer::Request& request, const WebServer::Connection& connection) {
        const bool isProfile = request.Path == "/api/get_profile";
        return connection.Send(WebServer::Answer(
            !knowsToken            ? R"({"status":4})"
            : isProfile            ? R"({"status":0,"Id":"v1","Name":"Ann"})"
            : isAddressBookDamaged ? R"({"status":0,"AppAddressBook":{"v2":null}})"
                                   : R"({"status":0,"AppAddressBook":{"v2":{"Name":"Bob","Has":false}}})"));
    }};
};

TEST_F(MessengerTest, RemembersWhoIsIn) {
    // The link says authorized=1 but carries no token, and that isn't enough to log in.
    EXPECT_TRUE(LogIn("vb7://x?authorized=1").StartsWith("out"));
    EXPECT_FALSE(Viber().IsLoggedIn());
    EXPECT_EQ(LogIn("vb7://x?authorized=1&token=secret"), "in");
    EXPECT_EQ(Viber().CreateCredentials()->UserId, "v1");
    EXPECT_EQ((*Viber().Notes)["v2"]->Name, "Bob");
    // The stored user data must not show the token as plain text.
    EXPECT_FALSE(folder.Preferences->GetString("ViberManager.UserDatKey").Contains("secret"));

    // A second manager stands for the next start of the game: it knows only what the first one has
    // stored.
    const auto restart = [] {
        const auto viber = New<ViberManager>();
        bool isInitialized = false;
        viber->PerformAfterInit([&] { isInitialized = true; });
        viber->Init();
        Await([&] { return isInitialized; });
        return viber;
    };
    EXPECT_EQ(restart()->AccessToken(), "secret");
    // With the messenger switched off, a restart must also wipe the stored user. Both null and an
    // empty text count as wiped.
    ViberConfig::Instance()->IsEnabled = false;
    EXPECT_FALSE(restart()->IsLoggedIn());
    EXPECT_TRUE(folder.Preferences->GetString("ViberManager.UserDatKey").IsNull() ||
                folder.Preferences->GetString("ViberManager.UserDatKey") == "");
}

// The game doesn't react to the player until the login has ended.
TEST_F(MessengerTest, TheLoginEndsAfterAFailure) {
    // The entry "v2" is null instead of an object, which makes the login fail after the profile
    // has been read.
    isAddressBookDamaged = true;
    EXPECT_EQ(LogIn("vb7://x?authorized=1&token=secret"), "out ");
    isAddressBookDamaged = false;
    const Using<IPreferences> full{New<FullPreferences>(folder.Preferences)};
    EXPECT_EQ(LogIn("vb7://x?authorized=1&token=secret"), "in");
}

TEST_F(MessengerTest, LogsOutWhoIsNoLongerRegistered) {
    EXPECT_EQ(LogIn("vb7://x?authorized=1&token=secret"), "in");
    // From here on the server answers status 4, and loading the friends is enough to log the
    // player out.
    knowsToken = false;
    Viber().LoadFriends();
    Await([] { return !Viber().IsLoggedIn(); });
    ViberConfig::Instance()->IsEnabled = false;
    // Forgets the earlier calls, so that the empty list below proves that a disabled messenger
    // never reaches the plugin.
    calls.clear();
    EXPECT_TRUE(LogIn(nullptr).StartsWith("out"));
    EXPECT_TRUE(calls.empty());
}

}
}
