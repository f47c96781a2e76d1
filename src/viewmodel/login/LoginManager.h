#pragma once

#include <optional>

#include "core/EventSubscriber.h"
#include "services/errors/ErrorManager.h"
#include "session/login/ComplexCmd.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

class ExceptionRef;
class LoginException;
class LoginFlow;
enum class GlobalEventGameLoadingProgress : int32_t;

/// Runs the steps of the login, each of which tells the player of its failures and may be tried again, and asks him
/// where he has to choose.
class LoginManager : public Implements<Object, ILoginManager> {
public:
    /// The tag of the error events that a failed login raises.
    static constexpr const char* ErrorTag = "Login";

    LoginManager();
    ~LoginManager() override;

    void StartLogin(const Ref<LoginParams>& params) override;
    void ContinueLogin(const Ref<LoginParams>& params) override;
    void RequestRestart(const Ref<LoginParams>& params) override;
    bool IsRunning() const override { return _cmd && !_waiting; }

private:
    using Callback = ComplexCmd::Callback;
    using Step = ComplexCmd::Step;
    using FlowStep = void (LoginFlow::*)(const Callback&);

    void ChooseAuthWay();
    void Ask(const String& email, bool byEmail);
    /// The whole way, or what is left of it after the intro.
    void StartAuth(bool afterIntro);
    void ShowIntro();
    void Run(const List<Step>& steps, Action<> whenOk);
    /// A step failed in a way that it can't try again: the player is told, and may begin anew.
    void OnBroken(const ExceptionRef& error);

    /// A step that shows its failures, with these buttons beside those that the failure asks for.
    Step Trying(Step step, ErrorDialogResult offered);
    Step Trying(FlowStep step, ErrorDialogResult offered);
    void ShowFailure(const LoginException& failure, ErrorDialogResult offered, const Step& step, const Callback& done);
    void OnFailureButton(ErrorDialogResult button, const Ref<LoginParams>& logOut, const Step& step,
                         const Callback& done);
    void OpenSupport(const Callback& done);

    /// The game was opened with a link for another world: asks the player whether he wants to go there.
    void ChoosePreferredServer(const Callback& done);
    void GoToServer(int32_t id, std::optional<int32_t> preferred, const Callback& done);
    /// What fails is tried `again` with a new login.
    void LoadRequiredBundles(const Ref<LoginParams>& again, const Callback& done);
    /// The others go on loading while the game is played.
    void LoadAllBundles(const Callback& done);
    void LoadBundles(GlobalEventGameLoadingProgress stage, bool loadExtraBundles, const Ref<LoginParams>& again,
                     const Callback& done);
    void GetWelcomeScreenData(const Callback& done);
    void SwitchToMainScene(const Callback& done);

    Ref<LoginParams> _params;
    Ref<LoginFlow> _flow;
    Ref<ComplexCmd> _cmd;  // what runs
    /// Ends the step that only waits for the player's answer.
    Callback _waiting;
    EventSubscriber _subscriber;
    EventSubscriber _bundles;  // while they are loaded
};

}
