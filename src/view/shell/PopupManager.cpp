#include "view/shell/PopupManager.h"

#include "base/text/Format.h"
#include "core/Guarded.h"
#include "engine/input/Pointers.h"
#include "engine/input/TapGuard.h"
#include "engine/nodes/SceneNode.h"
#include "view/fx/Movement.h"
#include "view/shell/ScreenTemplates.h"
#include "view/shell/TooltipPopup.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

static constinit Logger Log("PopupManager");

/// When the scene changes, closes all popups. New popups wait until the next scene is loaded.
PopupManager::PopupManager(LayerId targetLayer, Ref<LayerManager> layers)
    : _layer(targetLayer), _layers(std::move(layers)) {
    _subscriber.Subscribe(AppViewModel::OnSceneUnloading(), [this] {
        CloseAllPopups();
        // While the next scene is being loaded, new popups wait as they do behind a modal popup.
        _newPopupsWait = true;
    });
    _subscriber.Subscribe(AppViewModel::OnSceneLoaded(), {this, &PopupManager::Release});
}

void PopupManager::Open(const ToOpen<PopupType>& popup) {
    AppViewModel::CallOnNextFrame([held = Ref(this), popup] { held->OpenSync(popup); }, "Popups.Open");
}
void PopupManager::Close(PopupType type) {
    AppViewModel::CallOnNextFrame([held = Ref(this), type] { held->CloseSync(type); }, "Popups.Close");
}
/// In the next frame, closes the popup as if the player had tapped beside it. Some popups then stay open, because the
/// player must select a button.
void PopupManager::TryCancel(PopupType type) {
    AppViewModel::CallOnNextFrame(
        [held = Ref(this), type] {
            const auto popup = held->Find(type);
            if (!popup) return;
            popup->TryCancel();
            held->_popupChanged.Dispatch(popup.Get());
        },
        "Popups.TryCancel");
}

Link<Popup> PopupManager::Find(PopupType type) const {
    return _popups.FirstOrDefault([type](const Link<Popup>& popup) { return popup && popup->Type() == type; });
}

/// Opens a popup. If a popup of this type is already open, it gets the new state. While a modal popup is open or a
/// scene is being loaded, the new popup waits.
void PopupManager::OpenSync(const ToOpen<PopupType>& toOpen) {
    if (_newPopupsWait) return _waiting.push_back(toOpen);
    const auto type = toOpen.Type;
    auto popup = Find(type);
    if (!popup) {
        // The player can't see a field behind the popup any more, so end the editing. Otherwise the enter key would
        // still click the field's button. Notifications cover nothing.
        if (_layer != LayerId::Notification) Pointers::Select(nullptr);
        const auto node = _layers->AddObject(_layer, *ScreenTemplates::Load(type));
        popup = node->Get<Popup>();
        if (!popup) {
            node->Destroy();
            throw InvalidOperationException(Format("Cannot find IPopup component for {0}", type));
        }
        _popups.Add(popup);
        _layers->AttachElementToLayer(_layer);
    }
    _openedLast = type;
    _newPopupsWait = _newPopupsWait || popup->IsModal();
    try {
        popup->Open(toOpen.State, [this, type] { CloseSync(type); });
    } catch (...) {
        CloseSync(type);  // a broken popup must not block others
        throw;
    }
    Changed(*popup);
}

void PopupManager::Changed(Popup& popup) {
    // When a popup opens or closes, the player's next tap may still be meant for the previous picture. So ignore taps
    // for a moment. Notifications can appear at any time, also while the player is tapping. So they don't block taps.
    //
    // The touch that closes a tooltip can also be a tap on a button. So don't report that the player has just closed
    // something, because the `PopupQueue` would then open its next popup under the finger.
    const bool isTooltipTouchedAway =
        !popup.IsOpened() && popup.Node()->Get<TooltipPopup>() && !TapGuard::HasPlayerPaused();
    if (_layer != LayerId::Notification && !isTooltipTouchedAway)
        TapGuard::OnScreenChange(TapGuard::Change::Requested);
    _popupChanged.Dispatch(&popup);
}

void PopupManager::DestroyPopup(const Link<Popup>& popup) {
    _popups.Remove(popup);
    Guarded(Log, "Failed to close a popup", [&] { popup->Close(); });
    _layers->DetachElementFromLayer(_layer);
    Changed(*popup);
    popup->Node()->Destroy();
}

/// Closes a popup. If it was modal, the waiting popups open.
void PopupManager::CloseSync(PopupType type) {
    const auto popup = Find(type);
    if (!popup) return;
    const bool wasModal = popup->IsModal();
    // The node "Shade" darkens the screen behind the popup. So let the screen become bright again smoothly.
    if (popup->Node()->FindChild("Shade")) Movement::FadeScreen();
    DestroyPopup(popup);
    // `_openedLast` is the type of the topmost popup. If this popup has just closed, the one below is now the topmost.
    if (_openedLast == type) {
        const auto last = _popups.LastOrDefault([](const Link<Popup>& each) { return static_cast<bool>(each); });
        _openedLast = last ? std::optional(last->Type()) : std::nullopt;
    }
    if (wasModal && _newPopupsWait) Release();
}

void PopupManager::Release() {
    // Another modal popup may still be open.
    _newPopupsWait = HasModal();
    for (const auto& waiting : std::exchange(_waiting, {}))
        Guarded(Log, "Failed to open a popup", [&] { OpenSync(waiting); });
}

bool PopupManager::HasModal() const {
    return _popups.Any([](const Link<Popup>& popup) { return popup && popup->IsModal(); });
}

Action<> PopupManager::Leaving() const {
    const auto open = _popups.Where([](const Link<Popup>& popup) { return static_cast<bool>(popup); });
    return [closings = open.Select(&Popup::Closing)] {
        for (const auto& close : closings) close();
    };
}

/// Closes all open popups. Popups that wait behind a modal one won't open any more.
void PopupManager::CloseAllPopups() {
    _openedLast = std::nullopt;
    for (const auto& popup : _popups.ToList())
        if (popup) DestroyPopup(popup);
    _newPopupsWait = false;
    if (_waiting.empty()) return;
    _waiting.clear();
    // The `PopupQueue` opens its next popup only after the current one has closed. If the current one was among the
    // waiting popups, it will never open or close. So report the change. Pass null, because the change concerns no
    // single popup.
    _popupChanged.Dispatch(nullptr);
}

}
