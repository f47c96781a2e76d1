#pragma once

#include "base/Action.h"
#include "core/EventNoExcept.h"

namespace vantrel {

enum class PopupType : int32_t;
enum class SceneId : int32_t;
class IAppView;
class IBundleManager;
class IDialogManager;
class IFormManager;
class IPopupManager;
class IResources;
class LoginParams;
class RefreshableContextQueue;
class WaitingViewManager;
template <class T>
class List;

struct GlobalEventAppViewModelInit {};

/// The root of all screens. It holds the objects that all screens share and gives access to the `AppView`, which shows
/// the screens. Use this class only on the main thread, except for `CallOnNextFrame`.
class AppViewModel {
public:
    /// The contexts that `AppView` refreshes in the next frame.
    static const Ref<RefreshableContextQueue>& RefreshQueue();
    /// Use this to cover the screen while the player has to wait.
    static const Ref<WaitingViewManager>& WaitingView();

    /// Raised before the model stops for a new login.
    static const EventNoExcept<>& OnRestarting();
    static const EventNoExcept<>& OnSceneUnloading();
    static const EventNoExcept<>& OnSceneLoaded();
    static const EventNoExcept<>& OnMemoryWarning();

    /// Sends the player's last changes, stops the model, opens the loading scene and logs in again.
    static void Restart(const Ref<LoginParams>& params);
    /// Like `Restart`, but stays in the current scene.
    static void RestartAndContinue(const Ref<LoginParams>& params);
    /// Stops the model and clears the cache of web requests. Call this when the program ends.
    static void Stop();

    /// Sets the `AppView`. Later calls do nothing. Throws if `appView` is null.
    static void Init(const Ref<IAppView>& appView);
    static const Ref<IAppView>& AppView();
    static Ref<IFormManager> Forms();
    // Popups lie in five layers, and each layer has its own manager. For example, alerts are always drawn above the
    // popups of `Popups()`.
    static Ref<IPopupManager> Popups();
    static Ref<IPopupManager> Alerts();
    static Ref<IPopupManager> ModalPopups();
    static Ref<IPopupManager> ErrorAlerts();
    static Ref<IPopupManager> Notifications();
    static Ref<IBundleManager> Bundles();
    static Ref<IResources> Resources();
    static Ref<IDialogManager> Dialogs();

    static void SwitchToScene(SceneId scene, Action<> onLoaded = nullptr) {
        SwitchToSceneWithDelay(0, scene, onLoaded);
    }
    static void SwitchToSceneWithDelay(float delaySeconds, SceneId scene, Action<> onLoaded);
    static void SwitchToIntroScene();
    static void HandleMemoryWarning();

    /// Closes the popup. Returns false if the popup isn't open, or if another one has opened above it in the same
    /// layer.
    static bool TryClosePopup(PopupType popup);
    /// Closes the topmost popup. If its type is in `exclude`, the popup stays open, because the player must use its
    /// buttons. Returns false if no popup is open.
    static bool TryCloseLastPopup(const List<PopupType>& exclude);
    /// Handles the back key by calling `TryCloseLastPopup`. If the result is false, no popup was open, so the caller
    /// can close the screen.
    static bool CloseOpenedPopupOnBackClick(const List<PopupType>& exclude);
    static void CloseAllPopups();

    /// Runs the action in the next frame. Thread-safe.
    static void CallOnNextFrame(Action<> action, const String& tag);

    /// Forgets the `AppView`, the queues and all subscribers. Only for tests.
    static void Reset();
};

}
