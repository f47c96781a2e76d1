#pragma once

#include "core/EventSubscriber.h"
#include "view/shell/LayerManager.h"
#include "view/shell/Popup.h"

namespace vantrel {

/// Opens and closes the popups of one layer. Several popups can be open at the same time. While one of them is modal,
/// new popups wait until it is closed.
class PopupManager : public Implements<Object, IPopupManager> {
public:
    PopupManager(LayerId targetLayer, Ref<LayerManager> layers);

    void Open(PopupType type, const Ref<Object>& state) override;
    void OpenSync(PopupType type, const Ref<Object>& state) override;
    void Close(PopupType type) override;
    void CloseSync(PopupType type) override;
    void CloseAllPopups() override;
    Action<> Leaving() const override;
    bool IsOpened(PopupType type) const override { return static_cast<bool>(Find(type)); }
    std::optional<PopupType> OpenedPopupType() const override { return _openedLast; }
    const EventNoExcept<Link<IPopupState>>& PopupChanged() const override { return _popupChanged; }
    void TryCancel(PopupType type) override;

private:
    struct Waiting {
        PopupType Type;
        Ref<Object> State;
    };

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
    List<Waiting> _waiting = List<Waiting>::New();
    const EventNoExcept<Link<IPopupState>> _popupChanged{"PopupManager.PopupChanged"};
    EventSubscriber _subscriber;
};

}
