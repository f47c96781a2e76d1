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
class ViewModelEventQueue;
class WaitingViewManager;
template <class T>
class List;

struct GlobalEventAppViewModelInit {};

/// The root of all screens: what they share, and the way to the shell that shows them. Main thread only, except for
/// `CallOnNextFrame`.
class AppViewModel {
public:
    /// The refreshes and events that the shell runs each frame.
    static const Ref<RefreshableContextQueue>& RefreshQueue();
    static const Ref<ViewModelEventQueue>& ViewModelQueue();
    /// Covers the screen while something is on its way.
    static const Ref<WaitingViewManager>& WaitingView();

    /// Before the model stops for a new login.
    static const EventNoExcept<>& OnRestarting();
    static const EventNoExcept<>& OnSceneUnloading();
    static const EventNoExcept<>& OnSceneLoaded();
    static const EventNoExcept<>& OnMemoryWarning();

    /// Sends what is left to send, stops the model, goes back to the loading scene and logs in anew.
    static void Restart(const Ref<LoginParams>& params);
    /// The same without going back: the login that runs is another one from here on.
    static void RestartAndContinue(const Ref<LoginParams>& params);
    /// When the program ends.
    static void Stop();

    /// The shell, once. It throws without one; a second one is ignored.
    static void Init(const Ref<IAppView>& appView);
    static const Ref<IAppView>& AppView();
    static Ref<IFormManager> Forms();
    // The layers of popups, each with its manager.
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

    /// True when it was open.
    static bool TryClosePopup(PopupType popup);
    /// The topmost one, as the back key asks. True when there was one, also when it stays open for being excluded.
    static bool TryCloseLastPopup(const List<PopupType>& exclude);
    static bool CloseOpenedPopupOnBackClick(const List<PopupType>& exclude);
    static void CloseAllPopups();

    /// With the next frame's batch. From any thread.
    static void CallOnNextFrame(Action<> action, const String& tag);

    /// Forgets shell, queues and subscribers. For tests.
    static void Reset();
};

}
