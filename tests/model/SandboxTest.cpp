/*
 * Reads the configuration and the player's state as the client does, writes them again and lets
 * the server compare the result with its own data. A member that gets lost on the way appears in
 * the list of differences, so an empty list is expected. The second test also merges a fresh copy
 * into the state, for which the global objects have to be set up first.
 */
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/settings/SettingsManager.h"
#include "support/SandboxServer.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserWrapper.h"

namespace vantrel {
namespace {

/// The client and the server list all members separately. This test finds members that differ.
TEST(Sandbox, ConfigurationIsReadAndWrittenInFull) {
    const SandboxServer server;
    const auto configuration = JsonMain::FromJsonStr<StaticData>(server.Get("configuration.wire"));
    EXPECT_EQ(server.Post("compare/configuration", std::string(JsonMain::ToJsonStr(configuration))), "[]\n");
}

TEST(Sandbox, TheStateIsReadMergedAndWrittenInFull) {
    Locator::Initialize();
    const SandboxServer server({"--rate", "0", "--big"});
    const auto read = [&] { return JsonMain::FromJsonStr<User>(server.Get("state.wire")); };
    const auto differences = [&](const Ref<User>& user) {
        return server.Post("compare/state", std::string(JsonMain::ToJsonStr(user)));
    };
    StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(server.Get("configuration.wire")), {});
    const auto user = read();
    EXPECT_EQ(differences(user), "[]\n");

    // Nothing gets lost either when another copy is merged into it.
    SignInResultDto settings;
    settings.SignInParameters = List<String>::New();
    AppModel::Settings().SetFeatures(New<FeatureSettings>(settings));
    const auto wrapper = New<UserWrapper>(user, List<int64_t>::New());
    // The state is read anew, since merging an object into itself couldn't show a lost member.
    UserEditGuard(wrapper).UpdateOnFullUserRefresh(read()->GameData);
    EXPECT_EQ(differences(user), "[]\n");
    // The model, the configuration and the locator are global, so they are reset for the tests
    // that run later in this process.
    AppModel::Reset();
    StaticData::SetCurrent(nullptr, {});
    Locator::Reset();
}

}
}
