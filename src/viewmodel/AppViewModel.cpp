#include "viewmodel/AppViewModel.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "model/analytics/AnalyticsManager.h"
#include "net/HttpCache.h"
#include "platform/virality/ViralityWrapper.h"
#include "services/text/LocalizerWrapper.h"
#include "session/refresh/SendLastChanges.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/RefreshableContextQueue.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/WaitingViewManager.h"
#include "viewmodel/login/ILoginManager.h"
#include "viewmodel/resources/IBundleManager.h"

namespace vantrel {

static constinit Logger Log("AppViewModel");

namespace {

struct Shared {
    const Ref<RefreshableContextQueue> RefreshQueue = New<RefreshableContextQueue>();
    Ref<WaitingViewManager> WaitingView;
    const EventNoExcept<> OnRestarting{"AppViewModel.OnRestarting"};
    const EventNoExcept<> OnSceneUnloading{"AppViewModel.OnSceneUnloading"};
    const EventNoExcept<> OnSceneLoaded{"AppViewModel.OnSceneLoaded"};
    const EventNoExcept<> OnMemoryWarning{"AppViewModel.OnMemoryWarning"};
    Ref<IAppView> AppView;
    Action<> NextLogin;  // set while the session ends
};

std::unique_ptr<Shared>& Slot() {
    static auto& slot = *new std::unique_ptr<Shared>();
    return slot;
}

Shared& GetState() {
    auto& slot = Slot();
    if (!slot) slot = std::make_unique<Shared>();
    return *slot;
}

}

const Ref<RefreshableContextQueue>& AppViewModel::RefreshQueue() { return GetState().RefreshQueue; }
const Ref<WaitingViewManager>& AppViewModel::WaitingView() {
    auto& view = GetState().WaitingView;
    if (!view) view = New<WaitingViewManager>();
    return view;
}
const EventNoExcept<>& AppViewModel::OnRestarting() { return GetState().OnRestarting; }
const EventNoExcept<>& AppViewModel::OnSceneUnloading() { return GetState().OnSceneUnloading; }
const EventNoExcept<>& AppViewModel::OnSceneLoaded() { return GetState().OnSceneLoaded; }
const EventNoExcept<>& AppViewModel::OnMemoryWarning() { return GetState().OnMemoryWarning; }
void AppViewModel::Reset() { Slot() = nullptr; }

/// Reports to the server's statistics that the player has recommended the game by a link. `application` is the name of
/// the app with which the player has sent the link.
static void OnLinkShared(const String& application) {
    const auto form = AppViewModel::Forms()->CurrentForm();
    AppModel::Analytics().LogViralitySharing(form ? static_cast<int32_t>(form->Type()) : 0, /*buttonClicked=*/false,
                                             application, std::nullopt);
}

void AppViewModel::Init(const Ref<IAppView>& appView) {
    if (!appView) throw ArgumentNullException("appView");
    if (GetState().AppView) return;
    GetState().AppView = appView;
    Service<ViralityWrapper>()->ShareLinkCompleted.Subscribe(&OnLinkShared);
    StaticEvent::DispatchEnqueue(GlobalEventAppViewModelInit());
}

/// Ends the session: sends the player's last changes to the server, stops the model and then calls `nextLogin`. If this
/// function is called again before the changes are sent, only the last `nextLogin` is called.
static void EndSession(Action<> nextLogin) {
    // If `NextLogin` was already set, an earlier call is still sending the changes. It will then call the new
    // `NextLogin`, so there is nothing more to do.
    const auto replacedLogin = std::exchange(GetState().NextLogin, std::move(nextLogin));
    if (replacedLogin) return;
    AppViewModel::WaitingView()->CoverToTheEnd();
    SendLastChanges([] {
        const auto next = std::exchange(GetState().NextLogin, nullptr);
        AppViewModel::OnRestarting().Dispatch();
        AppModel::Stop();
        AppViewModel::WaitingView()->Reset();
        next();
    });
}

/// Texts and downloadable content are loaded again too.
void AppViewModel::Restart(const Ref<LoginParams>& params) {
    Log.Warn("Restarting");
    EndSession([params] {
        Bundles()->Uninitialize();
        SwitchToScene(SceneId::Loading, [params] {
            LocalizerWrapper::Install(nullptr);  // the login adds the texts that come from the server
            Service<ILoginManager>()->StartLogin(params);
        });
    });
}

void AppViewModel::RestartAndContinue(const Ref<LoginParams>& params) {
    Log.Warn("Restarting and Continue");
    EndSession([params] { Service<ILoginManager>()->StartLogin(params); });
}

void AppViewModel::Stop() {
    Log.Info("Stopping");
    AppModel::Stop();
    HttpCache::Clear();
    WaitingView()->Reset();
}

const Ref<IAppView>& AppViewModel::AppView() { return GetState().AppView; }
Ref<IFormManager> AppViewModel::Forms() { return AppView()->Forms(); }
Ref<IPopupManager> AppViewModel::Popups() { return AppView()->Popups(); }
Ref<IPopupManager> AppViewModel::Alerts() { return AppView()->Alerts(); }
Ref<IPopupManager> AppViewModel::ModalPopups() { return AppView()->ModalPopups(); }
Ref<IPopupManager> AppViewModel::ErrorAlerts() { return AppView()->ErrorAlerts(); }
Ref<IPopupManager> AppViewModel::Notifications() { return AppView()->Notifications(); }
Ref<IBundleManager> AppViewModel::Bundles() { return AppView()->Bundles(); }
Ref<IResources> AppViewModel::Resources() { return AppView()->Resources(); }
Ref<IDialogManager> AppViewModel::Dialogs() { return AppView()->Dialogs(); }

/// Opens another scene. Raises `OnSceneUnloading` before and `OnSceneLoaded` after the change.
void AppViewModel::SwitchToSceneWithDelay(float delaySeconds, SceneId scene, Action<> onLoaded) {
    OnSceneUnloading().Dispatch();
    AppView()->SwitchToScene(delaySeconds, scene, [=] {
        // Report the new scene to the statistics. The main scene isn't reported here, because `MainSceneContext`
        // reports whether the player sees the base, the map or a screen.
        if (scene != SceneId::Main && scene != SceneId::MainSync) AppModel::Analytics().LogScreen(ToString(scene));
        OnSceneLoaded().Dispatch();
        onLoaded.SafeInvoke();
    });
}

void AppViewModel::SwitchToIntroScene() { SwitchToSceneWithDelay(2, SceneId::IntroLoading, nullptr); }

void AppViewModel::HandleMemoryWarning() { OnMemoryWarning().Dispatch(); }

bool AppViewModel::TryClosePopup(PopupType popup) {
    for (const auto& manager : {Popups(), ModalPopups(), Alerts(), ErrorAlerts(), Notifications()}) {
        if (manager->OpenedPopupType() != popup) continue;
        manager->Close(popup);
        return true;
    }
    return false;
}

bool AppViewModel::TryCloseLastPopup(const List<PopupType>& exclude) {
    // Messages and questions lie above other popups, so they are closed first. `TryCancel` leaves a question open if
    // the player must answer it.
    for (const auto& manager : {ErrorAlerts(), Alerts()}) {
        const auto popup = manager->OpenedPopupType();
        if (!popup) continue;
        manager->TryCancel(*popup);
        return true;
    }
    for (const auto& manager : {ModalPopups(), Popups()}) {
        const auto popup = manager->OpenedPopupType();
        if (!popup) continue;
        const bool mustStayOpen = exclude && exclude.Contains(*popup);
        if (!mustStayOpen) manager->Close(*popup);
        // Return true even if the popup stays open. After false, the caller would close the screen below the popup.
        return true;
    }
    return false;
}

bool AppViewModel::CloseOpenedPopupOnBackClick(const List<PopupType>& exclude) { return TryCloseLastPopup(exclude); }

void AppViewModel::CloseAllPopups() {
    for (const auto& manager : {Popups(), Alerts(), ErrorAlerts(), ModalPopups(), Notifications()})
        manager->CloseAllPopups();
}

void AppViewModel::CallOnNextFrame(Action<> action, const String& tag) { MainThread::Enqueue(tag, std::move(action)); }

}
