#include "app/Options.h"

#include <gtest/gtest.h>

#include "app/LocalServer.h"
#include "app/ModelSetUp.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "support/EndModel.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

TEST(OptionsTest, RequestsToOtherMachinesAreEncryptedUnlessThePlayerDecidesOtherwise) {
    const struct {
        const char *address, *url;
    } cases[] = {
        {"play.example", "https://play.example"},
        {"Play.Example:8480/Game/", "https://play.example:8480/Game"},
        {"play.example:443", "https://play.example"},
        {"play.example:80/game", "https://play.example/game"},
        {"http://play.example:80", "http://play.example"},
        {"http://play.example:443", "http://play.example:443"},
        {"https://Me:Secret@Play.Example:443", "https://Me:Secret@play.example"},
        {"localhost", "http://localhost"},
        {"127.0.0.1:8480", "http://127.0.0.1:8480"},
        {"[::1]:8480", "http://[::1]:8480"},
        {"localhost.example", "https://localhost.example"},
        {"localhost:80@play.example", "https://localhost:80@play.example"},
    };
    for (const auto& c : cases) {
        const char* const words[] = {"vantrel", "--server", c.address};
        EXPECT_EQ(Options::Parse(3, words).ServerUrl(), c.url) << c.address;
    }
}

/// Others in the network could read the key of the account.
TEST(OptionsTest, AnAccountOfAnEncryptedServerIsntSentWithoutEncryption) {
    const TestFolder folder;
    // Older versions stored the accounts of both schemes under this key.
    folder.Preferences->SetString("AuthManager.State.Local http://old.example",
                                  R"({"c": 1, "u": {"1": {"g": {"c": {"i": 7, "a": "old"}}}}})");
    const struct {
        const char *address, *account;  // without an account, a new one is stored, and its key is the address
    } cases[] = {
        {"old.example", "old"},
        {"http://old.example", "old"},
        {"https://play.example", nullptr},
        {"Play.Example:443", "https://play.example"},
        {"http://play.example", nullptr},
        {"http://Play.Example:80", "http://play.example"},
        {"play.example", "https://play.example"},
        {"play.example:8480", nullptr},
        {"play.example/other", nullptr},
    };
    for (const auto& c : cases) {
        SetUpModel({.Server = c.address});
        auto& auth = AppModel::Auth();
        const auto user = auth.GetCurrent();
        EXPECT_EQ(user ? user->Credentials->AuthKey : String(), c.account) << c.address;
        if (!user) {
            const auto created = New<DeviceUser>();
            created->Credentials = New<PrimaryCredentials>();
            created->Credentials->AuthKey = c.address;
            auth.SetDeviceUser(1, created, /*guest=*/true);
        }
        EndModel();
        Locator::Reset();
        MainThread::Reset();
    }
}

}
}
