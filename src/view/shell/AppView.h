#pragma once

#include <optional>

#include "base/DateTime.h"
#include "core/EventSubscriber.h"
#include "engine/nodes/Link.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

class ErrorPopupManager;
class LayerManager;
class LoadedScene;
class LoginParams;
class ResourceManager;
enum class SceneMode : int32_t;

/// The main object of the user interface. In each frame, it runs the queues of the model and of the screens. It also
/// opens scenes and starts the login. It exists as long as the program.
class AppView : public Implements<Object, IAppView> {
public:
    struct Settings {
        /// If the program was suspended for longer than this, the game logs in again.
        int32_t MaxNoRestartPauseSecs = 600;
        /// If true, new players get a guided tour through the game.
        bool ActivateWizard = false;
    };
    explicit AppView(Settings settings);
    ~AppView() override;

    /// Opens the loading scene and starts the login in the next frame.
    void Start(const Ref<LoginParams>& params);
    /// Opens the loading scene and then calls `whenShown`. Use this if you want to start the login yourself.
    void Start(Action<> whenShown);
    void Stop();
    /// Called in each frame before everything else.
    void Update();
    static Ref<AppView> Current();

    const Settings& AppSettings() const noexcept { return _settings; }
    const Ref<LayerManager>& Layers() const noexcept { return _layers; }
    const ErrorPopupManager& Errors() const noexcept { return *_errors; }

    bool IsHdModeSupported() const override { return false; }
    bool IsHdModeSwitchable() const override { return false; }
    bool IsHdModeEnabled() const override { return false; }
    bool IsVideoAvailable() const override;
    SceneId CurrentScene() const override { return _scene; }
    /// Opens the address in the player's browser. Only web addresses are allowed.
    void OpenUrl(const String& url) override;
    void SwitchToScene(float delaySeconds, SceneId scene, Action<> onLoaded) override;

    const Ref<IFormManager>& Forms() const override { return _forms; }
    const Ref<IPopupManager>& Popups() const override { return _popups; }
    const Ref<IPopupManager>& ModalPopups() const override { return _modalPopups; }
    const Ref<IPopupManager>& Alerts() const override { return _alerts; }
    const Ref<IPopupManager>& Notifications() const override { return _notifications; }
    const Ref<IPopupManager>& ErrorAlerts() const override { return _errorAlerts; }
    const Ref<IBundleManager>& Bundles() const override { return _bundles; }
    const Ref<IResources>& Resources() const override { return _resources; }
    const Ref<IDialogManager>& Dialogs() const override { return _dialogs; }

private:
    void OpenScene();
    void OnPaused(bool paused);
    void OnMemoryLow();
    void OnSceneLoaded(const Link<LoadedScene>& scene, SceneMode mode);
    enum class Copies { None, Hidden };
    /// Loads templates in the background. `Hidden` selects those that also get a hidden copy, and `None` all others.
    void Preload(Copies copies);
    void LogLongWait(bool hasState);

    const Settings _settings;
    const Ref<LayerManager> _layers;
    const Ref<IPopupManager> _popups, _modalPopups, _alerts, _notifications, _errorAlerts;
    const Ref<IFormManager> _forms;
    const Ref<IDialogManager> _dialogs;
    const Ref<ErrorPopupManager> _errors;
    const Ref<IBundleManager> _bundles;
    const Ref<IResources> _resources;
    const Ref<ResourceManager> _resourceManager;

    SceneId _scene = SceneId::Loading;
    std::optional<float> _switchAt;
    Action<> _onSceneLoaded;
    bool _isStarted = false;
    std::optional<DateTime> _suspendedAt;
    std::optional<TimeSpan> _lastMemoryWarning;
    float _waitedSeconds = 0;  // how long the screens have waited for the player's state, in seconds
    int32_t _warnings = 0;
    EventSubscriber _subscriber;
};

}
