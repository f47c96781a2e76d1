#include "view/shell/AppView.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/TimeCore.h"
#include "core/routines/RoutineLauncher.h"
#include "engine/FrameStep.h"
#include "engine/application/EngineApplication.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/BuiltIn.h"
#include "engine/scenes/LoadedScene.h"
#include "engine/scenes/Scenes.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/UserReadGuard.h"
#include "net/web/WebHelper.h"
#include "services/accounts/LoginParams.h"
#include "services/text/Localized.h"
#include "session/messenger/ViberPlugin.h"
#include "system/Clock.h"
#include "system/System.h"
#include "view/resources/BundleManager.h"
#include "view/resources/EngineResources.h"
#include "view/resources/ResourceManager.h"
#include "view/shell/DialogManager.h"
#include "view/shell/ErrorPopupManager.h"
#include "view/shell/FormManager.h"
#include "view/shell/PopupManager.h"
#include "view/shell/VideoManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/RefreshableContextQueue.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

static constinit Logger Log("AppView");

static constinit AppView* current = nullptr;

/// `Update` runs several queues in each frame. Each queue stops after this time and continues in the next frame, so
/// that the picture doesn't stand still for long.
static const TimeSpan TimeLimit = TimeSpan::FromMilliseconds(42);

VANTREL_FRAME_STEP(Updates, [] {
    if (const Ref view(current); view) view->Update();
}, -100)

AppView::AppView(Settings settings)
    : _settings(settings),
      _layers(New<LayerManager>()),
      _popups(New<PopupManager>(LayerId::Popups, _layers)),
      _modalPopups(New<PopupManager>(LayerId::ModalPopups, _layers)),
      _alerts(New<PopupManager>(LayerId::Alerts, _layers)),
      _notifications(New<PopupManager>(LayerId::Notification, _layers)),
      _errorAlerts(New<PopupManager>(LayerId::ErrorAlerts, _layers)),
      _forms(New<FormManager>(_layers, List<Ref<IPopupManager>>{_popups, _modalPopups})),
      _dialogs(New<DialogManager>()),
      _errors(New<ErrorPopupManager>()),
      _bundles(New<BundleManager>()),
      _resources(New<EngineResources>()),
      _resourceManager(New<ResourceManager>()) {
    current = this;
    _subscriber.Subscribe(EngineApplication::Paused(), {this, &AppView::OnPaused});
    _subscriber.Subscribe(EngineApplication::MemoryLow(), {this, &AppView::OnMemoryLow});
    _subscriber.Subscribe(Scenes::Loaded(), {this, &AppView::OnSceneLoaded});
    // If the window is minimised during the login, OnPaused() has no running game to suspend yet. So suspend the game
    // when it starts.
    _subscriber.Subscribe<GlobalEventAppModelStart>("AppView", [](const auto&) {
        if (!EngineApplication::IsSeen()) AppModel::Suspend();
    });
}

AppView::~AppView() {
    if (current == this) current = nullptr;
}

Ref<AppView> AppView::Current() { return current; }

void AppView::Start(const Ref<LoginParams>& params) {
    Start([params] { Service<ILoginManager>()->StartLogin(params); });
}

void AppView::Start(Action<> whenShown) {
    AppViewModel::Init(this);
    _isStarted = true;
    Preload(Copies::None);
    SwitchToScene(0, SceneId::Loading, std::move(whenShown));
}

void AppView::Stop() {
    _subscriber.Unsubscribe();
    _isStarted = false;
    _bundles->Uninitialize();
    AppViewModel::Stop();
}

/// Runs the queues of one frame: first the events of the model, then the refresh of the screens. Afterwards, opens the
/// scene that `SwitchToScene` has requested, if its delay is over.
void AppView::Update() {
    // Both functions need the player's state. They return false if another thread is using it. The remaining events and
    // refreshes then wait for the next frame.
    const bool hasState = MainThread::TryDispatchEventQueuesOnMainThread(TimeLimit) &&
                          AppViewModel::RefreshQueue()->TryRefresh(TimeLimit);
    LogLongWait(hasState);
    if (_switchAt && TimeCore::UnscaledTime() >= *_switchAt) OpenScene();
}

/// Logs warnings if another thread uses the player's state for too long, because the screens can't be refreshed
/// meanwhile. 0.3 seconds are allowed. After that, there is one warning for each further 0.1 seconds, so the first one
/// comes after 0.4 seconds.
void AppView::LogLongWait(bool hasState) {
    if (hasState) {
        _waitedSeconds = 0;
        _warnings = 0;
        return;
    }
    _waitedSeconds += TimeCore::UnscaledDeltaTime();
    constexpr float AllowedSeconds = 0.3f, SecondsPerWarning = 0.1f;
    const auto warningsDue = static_cast<int32_t>((_waitedSeconds - AllowedSeconds) / SecondsPerWarning);
    if (warningsDue <= _warnings) return;
    _warnings = warningsDue;
    Log.WarnFormat("UI waits for UserContext too long, time = {0}", _waitedSeconds);
}

/// Called when the game disappears from the screen (`paused` is true) and when it returns. After a pause of more than
/// `MaxNoRestartPauseSecs`, logs in again instead of continuing.
void AppView::OnPaused(bool paused) {
    if (!_isStarted) return;
    const auto now = System::Clock().UtcNow();
    if (paused) {
        _suspendedAt = now;
        if (!AppModel::IsActive()) return;
        AppModel::Suspend();
        // The reminders are updated once per second and after each command. Update them once more, because they may
        // have changed since then. For example, a construction may have ended.
        return Service<ILocalNotificationManager>()->Update(AppModel::ReadUser());
    }
    // The player may have left the game to log in to the messenger Viber. If the player has cancelled this login there,
    // the game must stop waiting for it.
    Service<ViberPlugin>()->OnResumed();
    const auto pause = now - std::exchange(_suspendedAt, std::nullopt).value_or(now);
    const auto longestPause = TimeSpan::FromSeconds(_settings.MaxNoRestartPauseSecs);
    Log.InfoFormat("Suspended for {0} (max without restart {1})", pause, longestPause);
    if (pause > longestPause)
        Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    else if (AppModel::IsActive())
        AppModel::Resume();
}

/// Called when the device has little memory left. Releases resources that can be loaded again.
void AppView::OnMemoryLow() {
    static const TimeSpan Pause = TimeSpan::FromSeconds(30);  // the system sends many warnings at once
    const auto now = System::Clock().Elapsed();
    if (_lastMemoryWarning && now - *_lastMemoryWarning <= Pause) return;
    _lastMemoryWarning = now;
    Log.Info("Memory is low");
    AppViewModel::HandleMemoryWarning();
    BuiltIn::ReleaseUnused();
    Texture::FreeUnusedPixels(0);
}

bool AppView::IsVideoAvailable() const { return VideoManager::IsAvailable(); }

void AppView::OpenUrl(const String& url) {
    WebHelper::OpenUrl(url, [url] { AppViewModel::Dialogs()->OpenMessageBox(Localized("globalApp-noBrowser", url)); });
}

/// Closes the current scene after a delay and opens another one. Then calls `onLoaded`.
void AppView::SwitchToScene(float delaySeconds, SceneId scene, Action<> onLoaded) {
    _scene = scene;
    Log.InfoFormat("Switching to scene: {0}", scene);
    if (_onSceneLoaded)
        Log.Error("Previous scene switching callback has not been called but new switching is requested");
    _onSceneLoaded = std::move(onLoaded);
    _switchAt = TimeCore::UnscaledTime() + delaySeconds;
    if (delaySeconds <= 0) OpenScene();
}

/// Opens the scene that `SwitchToScene` has requested.
void AppView::OpenScene() {
    _switchAt = std::nullopt;
    const auto scene = _scene;
    // `Main` and `MainSync` open the same scene, but only `Main` loads it in the background.
    const auto index = static_cast<int32_t>(scene == SceneId::MainSync ? SceneId::Main : scene);
    if (scene == SceneId::Main)
        Scenes::LoadAsync(index);
    else
        Scenes::Load(index);
}

/// Called when a scene was opened. If it has replaced the previous scene, frees the resources of that scene and calls
/// the callback of `SwitchToScene`.
void AppView::OnSceneLoaded(const Link<LoadedScene>& scene, SceneMode mode) {
    // In other modes, the scene was only added to the current one.
    if (mode != SceneMode::Single) return;
    Log.InfoFormat("LevelLoaded. Index: '{0}', name: '{1}'.", scene->Index(), scene->Name());
    if (auto onLoaded = std::exchange(_onSceneLoaded, nullptr))
        AppViewModel::CallOnNextFrame(std::move(onLoaded), "AppView.SceneLoaded");
    BuiltIn::ReleaseUnused();
    if (scene->Index() == static_cast<int32_t>(SceneId::Main)) Preload(Copies::Hidden);
}

void AppView::Preload(Copies copies) {
    const auto preload = PreloadTemplateSettings::Instance();
    if (!preload || !preload->Settings) return;
    const auto settings = preload->Settings.Where(
        [=](const Ref<ResourceSettings>& each) { return each->IsSingleton == (copies == Copies::Hidden); });
    RoutineLauncher::Start(PreloadResources(_resourceManager, settings));
}

}
