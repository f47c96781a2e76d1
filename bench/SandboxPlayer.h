#pragma once

#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/settings/SettingsManager.h"
#include "support/SandboxServer.h"
#include "support/TestFolder.h"

namespace vantrel {

/// Sets up the model as it is after a login to a game server of the sandbox. Provides the player's state from this
/// server.
class SandboxPlayer {
public:
    explicit SandboxPlayer(const std::vector<std::string>& serverArguments) : _server(serverArguments) {
        MainThread::InitOnMainThread();
        Locator::Initialize();
        Json = _server.Get("state.wire");
        SignInResultDto settings;
        settings.SignInParameters = JsonMain::FromJsonStr<List<String>>(_server.Get("parameters"));
        // With this address, a refresh of the state would request the texts of offers, which needs a login.
        settings.SignInParameters.RemoveAll(
            [](const String& parameter) { return parameter.StartsWith("promotion_content_url"); });
        _features = New<FeatureSettings>(settings);
        AppModel::Settings().SetFeatures(_features);
        StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(_server.Get("configuration.wire")), {});
    }
    ~SandboxPlayer() {
        AppModel::Reset();
        Locator::Reset();
        MainThread::Reset();
    }

    Ref<User> Read() const { return JsonMain::FromJsonStr<User>(Json); }
    /// Removes the player's state. You can then set another one.
    void Leave() const {
        AppModel::Reset();
        AppModel::Settings().SetFeatures(_features);
    }

    std::string Json;

private:
    const TestFolder _folder;
    const SandboxServer _server;
    Ref<FeatureSettings> _features;
};

}
