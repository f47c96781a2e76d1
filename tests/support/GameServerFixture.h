#pragma once

#include "base/Dictionary.h"
#include "core/AppModel.h"
#include "core/CoreFixture.h"
#include "core/Locator.h"
#include "model/config/StaticData.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "model/player/User.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "session/login/AuthExtCmd.h"
#include "session/login/AuthenticateOutput.h"
#include "session/login/SignInCommands.h"
#include "support/EndModel.h"
#include "support/SandboxServer.h"
#include "support/TestFolder.h"
#include "system/WaitEvent.h"

namespace vantrel {

/// A test that plays against the local game server. The client has an account there, but isn't signed in yet.
class GameServerFixture : public CoreFixture {
protected:
    explicit GameServerFixture(std::vector<std::string> arguments = {"--rate", "0"}) : server(std::move(arguments)) {
        Locator::Initialize();
        Connect();
    }
    ~GameServerFixture() override {
        if (!_hasEnded) EndModel();
        Locator::Reset();
        StaticData::SetCurrent(nullptr, {});
    }

    /// Ends the model before the members of the test are destroyed, because late answers may still use them. Fails if
    /// the client has paid another price than the server.
    void TearDown() override {
        EndModel();
        _hasEnded = true;
        for (const auto& error : errors) EXPECT_FALSE(error.starts_with("The client took a wrong price")) << error;
    }

    /// Authenticates at the server. To simulate a restart of the client, call this again after `AppModel::Reset`.
    void Connect() {
        auto& settings = AppModel::Settings();
        settings.SetLogin(New<LoginSettings>(server.AuthUrl(), server.BundleServiceUrl()));
        settings.SetGameServer(New<GameServerSettings>("1", "en-US"));
        Authenticate();
    }

    /// Executes a command and waits until it is finished. Its callbacks run on the thread of the command.
    template <class TCmd>
    static Ref<TCmd> Run(const Ref<TCmd>& cmd) {
        WaitEvent over;
        cmd->SwitchNotifierToSyncMode()->IfOver([&] { over.Set(); })->Execute();
        over.Wait();
        return cmd;
    }

    /// Executes a command and returns the answer. Throws if the server refuses the request, or if the answer is
    /// invalid.
    template <class TCmd>
    static auto Answer(const Ref<TCmd>& cmd) {
        const auto response = Run(cmd)->Response();
        if (response->FaultDto) throw Exception(response->FaultDto->ToString());
        return response;
    }

    /// Signs in and loads the player's state. `moreParameters` switch on features that the server has switched off.
    static Ref<SignInResultDto> SignIn(const List<String>& moreParameters = List<String>::New()) {
        const auto answer =
            Answer(New<SignInCmd>(nullptr, SocialInvitationNetworkId::Unknown, List<String>::New()))->Output();
        const auto& result = answer->SignInResult;
        // If a parameter exists twice, the first one counts.
        auto parameters = moreParameters.Clone();
        parameters.AddRange(result->SignInParameters);
        result->SignInParameters = parameters;
        result->UpdateSettings();
        AppModel::ServerTime().SetUtcNow(result->ServerTime);
        StaticData::SetCurrent(answer->StaticData, {});
        AppModel::InitUser(result->User, result->UserFriendIds);
        return result;
    }

    static constexpr int32_t Done = -1;
    /// Executes a command. Returns the error code of the refusal, or `Done`.
    template <class TCmd>
    static int32_t Do(const Ref<TCmd>& cmd) {
        cmd->DisableErrorPopup();
        const auto fault = Run(cmd)->Response()->FaultDto;
        return fault ? fault->Code : Done;
    }

    const TestFolder folder;
    SandboxServer server;

private:
    class AuthenticateCmd : public AuthExtCmd<AuthenticateCmd, Dictionary<String, String>, AuthenticateOutput> {
    public:
        AuthenticateCmd() : AuthExtCmd("AuthenticateExtended", Dictionary<String, String>::New()) {}
    };

    static void Authenticate() {
        const auto response = Answer(New<AuthenticateCmd>());
        const auto state = New<DeviceAuthState>();
        for (const auto& action : response->Dto->Actions) {
            if (const auto& block = action->ReplaceClusterBlockParams)
                state->ClusterIdToBlock.Set(block->ClusterId, block->ClusterBlock);
            if (const auto& current = action->SetClusterParams) state->CurrentClusterId = current->ClusterId;
        }
        AppModel::Auth().SetState(state);
        const auto& success = *response->Value->Success;
        AppModel::Settings().GameServer()->Update(success.GameAuthKey, success.GameAuthSeed,
                                                  success.UseSecureConnection);
    }

    bool _hasEnded = false;
};

}
