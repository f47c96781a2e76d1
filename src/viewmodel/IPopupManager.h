#pragma once

#include <optional>

#include "core/EventNoExcept.h"
#include "engine/nodes/Link.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

enum class PopupType : int32_t;
class IPopupState : public Interface {
public:
    virtual PopupType Type() const = 0;
    /// While a modal popup is open, other popups of its layer wait.
    virtual bool IsModal() const = 0;
    virtual bool IsOpened() const = 0;
};

/// Opens and closes the popups of one layer. Functions ending in `Sync` work immediately. All others work in the next
/// frame, in the order of the calls.
class IPopupManager : public Interface {
public:
    virtual void Open(const ToOpen<PopupType>& popup) = 0;
    virtual void OpenSync(const ToOpen<PopupType>& popup) = 0;
    // Use these for a state that several popups share.
    void Open(PopupType type, const auto& state) { Open({type, state}); }
    void OpenSync(PopupType type, const auto& state) { OpenSync({type, state}); }
    virtual void Close(PopupType type) = 0;
    virtual void CloseSync(PopupType type) = 0;
    virtual void CloseAllPopups() = 0;
    /// Returns an action that closes the popups that are open now. You can call the action later, for example after you
    /// have opened a screen. Popups that were opened in the meantime stay open.
    virtual Action<> Leaving() const = 0;
    virtual bool IsOpened(PopupType type) const = 0;
    /// Returns the type of the topmost popup of this layer. Returns null if none is open.
    virtual std::optional<PopupType> OpenedPopupType() const = 0;
    virtual const EventNoExcept<Link<IPopupState>>& PopupChanged() const = 0;
    /// Closes the popup as if the player had tapped beside it. Some popups stay open, because the player must select a
    /// button.
    virtual void TryCancel(PopupType type) = 0;
};

}
