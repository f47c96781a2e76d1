#pragma once

#include <vector>

#include "core/EventSubscriber.h"
#include "view/shell/LayerManager.h"
#include "view/shell/Popup.h"

namespace vantrel {

/// Opens and closes the popups of one layer. Several popups can be open at the same time. While one of them is modal,
/// new popups wait until it is closed.
class PopupManager : public Implements<Object, IPopupManager> {
public:
    PopupManager(LayerId targetLayer, Ref<LayerManager> layers);

    using IPopupManager::Open, IPopupManager::OpenSync;
    void Open(const ToOpen<PopupType>& popup) override;
    void OpenSync(const ToOpen<PopupType>& popup) override;
    void Close(PopupType type) override;
    void CloseSync(PopupType type) override;
    void CloseAllPopups() override;
    Action<> Leaving() const override;
    bool IsOpened(PopupType type) const override { return static_cast<bool>(Find(type)); }
    std::optional<PopupType> OpenedPopupType() const override { return _openedLast; }
    const EventNoExcept<Link<IPopupState>>& PopupChanged() const override { return _popupChanged; }
    void TryCancel(PopupType type) override;

private:
    Link<Popup> Find(PopupType type) const;
    void DestroyPopup(const Link<Popup>& popup);
    void Changed(Popup& popup);
    /// Opens the waiting popups until one of them is modal. Errors are logged.
    void Release();
    bool HasModal() const;

    const LayerId _layer;
    const Ref<LayerManager> _layers;
    List<Link<Popup>> _popups = List<Link<Popup>>::New();
    std::optional<PopupType> _openedLast;
    bool _newPopupsWait = false;
    std::vector<ToOpen<PopupType>> _waiting;
    const EventNoExcept<Link<IPopupState>> _popupChanged{"PopupManager.PopupChanged"};
    EventSubscriber _subscriber;
};

}
