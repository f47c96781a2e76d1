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

/// Runs the steps of the login. If a step fails, the player sees the error and can try again.
class LoginManager : public Implements<Object, ILoginManager> {
public:
    /// The `Tag` of each `GlobalEventHttpCmdError` that reports a failed login. `TerminalView` uses it to recognize
    /// these errors.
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

    void ChooseAuthWay();
    void AskForAccount();
    void AskForPassword(const String& email);
    enum class Steps { All, AfterIntro };
    /// Runs all steps of the login. After the intro, runs only the steps that are still needed.
    void StartAuth(Steps wanted);
    void ShowIntro();
    void Run(const List<Step>& steps, Action<> whenOk);
    /// Called when the login has ended with an error. Shows the error, and "Retry" then starts a new login. Does
    /// nothing if the login was ended on purpose.
    void OnLoginFailed(const ExceptionRef& error);

    /// Returns a step that runs `step`, and repeats it once after two seconds if the connection was interrupted. If
    /// `step` still fails, shows an error popup, in which the player can try again. `offered` contains the buttons that
    /// this popup may have.
    Step WithErrorPopup(Step step, ErrorDialogResult offered);
    void ShowFailure(const LoginException& failure, ErrorDialogResult offered, const Step& step, const Callback& done);
    void OnFailureButton(ErrorDialogResult button, const Ref<LoginParams>& paramsAfterLogOut, const Step& step,
                         const Callback& done);
    void OpenSupport(const Callback& done);
    /// Call this when the player has answered. Returns false if the login no longer waits for the answer, because it
    /// was restarted.
    bool StopWaiting();

    /// If the game was opened with a link into another game world (server), asks the player whether to go there.
    void ChoosePreferredServer(const Callback& done);
    void GoToServer(int32_t id, std::optional<int32_t> preferred, const Callback& done);
    /// Loads the content without which the game can't start. If this fails, "Retry" starts a new login with the
    /// parameters `again`.
    void LoadRequiredBundles(const Ref<LoginParams>& again, const Callback& done);
    /// Loads the remaining content. Waits only for the part that the player needs immediately. The rest is loaded while
    /// the player is playing.
    void LoadAllBundles(const Callback& done);
    void LoadBundles(GlobalEventGameLoadingProgress stage, bool loadExtraBundles, const Ref<LoginParams>& again,
                     const Callback& done);
    void GetWelcomeScreenData(const Callback& done);
    void SwitchToMainScene(const Callback& done);

    Ref<LoginParams> _params;
    Ref<LoginFlow> _flow;
    Ref<ComplexCmd> _cmd;  // the running login; null if there is none
    /// Ends the step that waits for the player's answer. Null if no step is waiting.
    Callback _waiting;
    EventSubscriber _subscriber;
    EventSubscriber _bundles;  // only while content is being loaded
};

}
