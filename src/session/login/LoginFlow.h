#pragma once

#include <memory>

#include "base/Exception.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/ErrorManager.h"
#include "session/login/ComplexCmd.h"

namespace vantrel {

class FaultDto;
class ManifestCache;
class ManifestDto;
class SignInCmd;
class SignInResultDto2;
class StaticDataCache;

/// Why a step of the login ended: the fault, and what the client was doing.
class LoginException : public Exception {
public:
    LoginException(const Ref<FaultDto>& fault, ErrorSource source);
    VANTREL_EXCEPTION("Assets.Core.Model.Login.LoginException")

    const Ref<FaultDto> Fault;
    const ErrorSource Source;
};

/// The steps from nothing to a running model: which content there is, who the player is, and the sign-in to the game
/// server. They show nothing: whoever runs them tells the player of failures and asks him to try again. Made and run on
/// the main thread.
class LoginFlow : public Object {
public:
    using Callback = ComplexCmd::Callback;

    explicit LoginFlow(Ref<LoginParams> params);
    ~LoginFlow() override;

    /// All of the steps, one after the other.
    static Ref<ComplexCmd> MakeCmd(const Ref<LoginParams>& params);

    /// Set by a step that ended because the player has to be asked first: how the next login does that.
    Ref<LoginParams> Interaction;

    /// Before anything else: which accounts the device has.
    static void Start();
    /// Before the first game on this device: whether who has it uses the messenger. Never fails.
    void CheckViber(const Callback& done);
    void LoadManifest(const Callback& done);
    void Authenticate(const Callback& done);
    /// The game was opened with a link for the world that the player is in: it is served now.
    void ChoosePreferredServer(const Callback& done);
    void SignIn(const Callback& done);
    void PrepareToFinishLogin(const Callback& done);

private:
    void SignInWithCmd(const Ref<SignInCmd>& cmd, const Callback& done);
    void Apply(const ManifestDto& answer);
    void Apply(const SignInResultDto2& answer);
    /// What the device has is damaged, and forgotten now: the server will send it anew.
    bool MayAskAgain(const ExceptionRef& damage);

    const Ref<LoginParams> _params;
    const std::unique_ptr<ManifestCache> _manifestCache;
    const std::unique_ptr<StaticDataCache> _staticDataCache;
    int32_t _redirections = 0;  // of the sign-in
    int32_t _damages = 0;       // to what the device had
    String _socialInviterId;
    SocialInvitationNetworkId _socialInvitationNetworkId = SocialInvitationNetworkId::Unknown;
};

}
