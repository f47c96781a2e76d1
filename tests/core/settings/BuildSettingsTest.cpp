/*
 * Tests where build settings come from: the settings file, environment variables that go before
 * it, and defaults when files are missing. `BuildSettings` keeps one loaded instance, so a test
 * sets its variables before the first reading and resets the instance to load again. The last test
 * checks the list of login servers by itself.
 */
#include "core/settings/BuildSettings.h"

#include <cstdlib>

#include "base/Exception.h"

namespace vantrel {
namespace {

class BuildSettingsTest : public testing::Test {
protected:
    BuildSettingsTest() { BuildSettings::ResetInstance(); }
    ~BuildSettingsTest() override {
        // The environment belongs to the whole process, so variables are removed before the reset.
        // The next test then loads without them.
        for (const auto& name : _set) unsetenv(name.c_str());
        BuildSettings::ResetInstance();
    }
    void SetEnvironment(const std::string& name, const std::string& value) {
        // The 1 replaces a value that is already set.
        setenv(name.c_str(), value.c_str(), 1);
        _set.push_back(name);
    }

private:
    std::vector<std::string> _set;
};

TEST_F(BuildSettingsTest, ComeFromTheirFile) {
    EXPECT_EQ(BuildSettingsConfig::ApplicationId(), 25);
    EXPECT_FALSE(String::IsNullOrEmpty(BuildSettingsConfig::ClientVersion()));
    EXPECT_EQ(BuildSettingsConfig::RequestSignaturePreSeed().Size(), 32);
    BuildSettingsConfig::SetClientVersion("77");
    EXPECT_EQ(BuildSettingsConfig::ClientVersion(), "77");
}

TEST_F(BuildSettingsTest, TheEnvironmentGoesFirst) {
    // Selects the current server by its name. `VANTREL_AUTH_URL` then goes before the address of
    // that server.
    SetEnvironment("VANTREL_LOGIN_SERVER", "Production");
    SetEnvironment("VANTREL_AUTH_URL", "http://localhost:1/auth");
    SetEnvironment("VANTREL_CLIENT_VERSION", "9");
    SetEnvironment("VANTREL_APPLICATION_ID", "36");
    // Selects which tracker address counts: "Production" leads to the variable that ends in
    // `_PRODUCTION`.
    SetEnvironment("VANTREL_TRACKER_ENVIRONMENT", "Production");
    SetEnvironment("VANTREL_TRACKER_URL_PRODUCTION", "http://tracker");
    SetEnvironment("VANTREL_RESPONSE_SIGNATURE_PRE_SEED", "seed");
    EXPECT_EQ(BuildSettingsConfig::LoginServers()->Name(), "Production");
    EXPECT_EQ(BuildSettingsConfig::LoginServers()->AuthUrl(), "http://localhost:1/auth");
    EXPECT_EQ(BuildSettingsConfig::ClientVersion(), "9");
    EXPECT_EQ(BuildSettingsConfig::ApplicationId(), 36);
    EXPECT_EQ(BuildSettingsConfig::TrackerUrl(), "http://tracker");
    EXPECT_EQ(BuildSettingsConfig::ResponseSignaturePreSeed(), "seed");
}

TEST_F(BuildSettingsTest, MissingAndBrokenFiles) {
    SetEnvironment("VANTREL_DATA", "/nowhere");
    // Without files there is still a login server, but no config. Reading a value of the config
    // then throws instead of giving a default.
    EXPECT_EQ(BuildSettingsConfig::LoginServers()->Name(), "Production");
    EXPECT_EQ(BuildSettingsConfig::CurrentConfig(), nullptr);
    EXPECT_THROW(BuildSettingsConfig::ApplicationId(), NullReferenceException);

    // The instance from above would otherwise be used again and the new variable would have no
    // effect.
    BuildSettings::ResetInstance();
    // No server has this name, so there is no instance at all, not one with another server.
    SetEnvironment("VANTREL_LOGIN_SERVER", "Nowhere");
    EXPECT_EQ(BuildSettings::Instance(), nullptr);
    EXPECT_EQ(BuildSettingsConfig::CurrentConfig(), nullptr);
}

TEST(LoginServers, AreAddedAndRemoved) {
    const auto servers = New<LoginServers>();
    // False keeps the current server. Without a name the new one is called after its index, here
    // 1.
    servers->AddServer(false);
    EXPECT_EQ(servers->Name(), "Production");
    EXPECT_EQ(servers->ServerNames[1], "Server 1");
    servers->AddServer(true, "Mine");
    EXPECT_EQ(servers->Name(), "Mine");
    EXPECT_EQ(servers->AuthUrl(), "");
    // The servers are now "Production", "Server 1" and "Mine". After index 1 is removed, "Mine"
    // moves from 2 to 1 and so becomes the current one.
    servers->CurrentIndex = 1;
    servers->Remove(1);
    EXPECT_EQ(servers->Name(), "Mine");
    // An index outside the list changes nothing.
    servers->Remove(-1);
    EXPECT_EQ(servers->ServersCount(), 2);
}

}
}
