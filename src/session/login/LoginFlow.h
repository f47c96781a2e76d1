#pragma once

#include <memory>

#include "base/Exception.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/ErrorManager.h"
#include "session/login/ComplexCmd.h"

namespace vantrel {

class AuthenticateCmd;
class FaultDto;
class ManifestCache;
class ManifestDto;
class SignInCmd;
class SignInResultDto2;
class StaticDataCache;

/// The error that has ended a step of the login, and the activity during which it has occurred.
class LoginException : public Exception {
public:
    LoginException(const Ref<FaultDto>& fault, ErrorSource source);
    VANTREL_EXCEPTION("Assets.Core.Model.Login.LoginException")

    const Ref<FaultDto> Fault;
    const ErrorSource Source;
};

/// The steps of the login: load the manifest of the content, authenticate the player and sign in to the game server. At
/// the end, the player's data is loaded and the game can start. The steps show nothing; the caller reports errors and
/// lets the player try again. Create and run them on the main thread.
class LoginFlow : public Object {
public:
    using Callback = ComplexCmd::Callback;
    using Step = ComplexCmd::Step;

    /// What the screens add to the login. Each member can be empty.
    struct ScreenSteps {
        /// Returns a step that runs the given step. If this fails, the player sees the error and can try again.
        Func<Step(const Step&)> WithErrorPopup;
        Step ChooseServer, LoadRequiredBundles, LoadAllBundles, OpenMainScene;
    };

    explicit LoginFlow(Ref<LoginParams> params);
    ~LoginFlow() override;

    /// Returns a command that logs the player in without any screens.
    static Ref<ComplexCmd> MakeCmd(const Ref<LoginParams>& params);
    /// Returns the steps of the login in their order. After the intro, leaves out those that were necessary for the
    /// intro.
    List<Step> Steps(const ScreenSteps& screens, bool isAfterIntro);

    /// Set by a step that has ended because the player must answer a question first. The next login must use these
    /// parameters.
    Ref<LoginParams> Interaction;

    /// The first step. Loads the device's accounts.
    static void Start();
    /// Checks whether the owner of the device uses the messenger Viber, because the intro screen for new players then
    /// offers a login with Viber. This step runs only before the intro screen. It never fails.
    void CheckViber(const Callback& done);
    void LoadManifest(const Callback& done);
    void Authenticate(const Callback& done);
    /// If the game was opened with a link into the game world that the player is about to enter, follows this link now.
    void FollowLinkToCurrentWorld(const Callback& done);
    void SignIn(const Callback& done);
    void PrepareToFinishLogin(const Callback& done);

private:
    void OnManifest(const Ref<ManifestDto>& answer, const Callback& done);
    void OnAuthenticated(const AuthenticateCmd& cmd);
    void SignInWithCmd(const Ref<SignInCmd>& cmd, const Callback& done);
    void OnSignedIn(const Ref<SignInCmd>& cmd, const Callback& done);
    void Apply(const ManifestDto& answer);
    void Apply(const SignInResultDto2& answer);
    /// Some data is stored on the device, so the server doesn't send it again. If processing this data has failed with
    /// the exception `damage`, returns true if the data may be deleted and requested again. The number of attempts is
    /// limited.
    bool MayAskAgain(const ExceptionRef& damage);

    const Ref<LoginParams> _params;
    const std::unique_ptr<ManifestCache> _manifestCache;
    const std::unique_ptr<StaticDataCache> _staticDataCache;
    int32_t _redirections = 0;  // number of redirections to other servers during the sign-in
    int32_t _damages = 0;       // how often damaged data was found on the device
    String _socialInviterId;
    SocialInvitationNetworkId _socialInvitationNetworkId = SocialInvitationNetworkId::Unknown;
};

}
