#pragma once

#include <optional>

#include "core/EventNoExcept.h"
#include "engine/nodes/Link.h"

namespace vantrel {

enum class PopupType : int32_t;
class IPopupState : public Interface {
public:
    virtual PopupType Type() const = 0;
    /// Others of its layer wait until it is closed.
    virtual bool IsModal() const = 0;
    virtual bool IsOpened() const = 0;
};

/// Opens and closes the popups of one layer. All but the `...Sync` ones happen in the next frame, in the order asked
/// for.
class IPopupManager : public Interface {
public:
    virtual void Open(PopupType type, const Ref<Object>& state = nullptr) = 0;
    virtual void OpenSync(PopupType type, const Ref<Object>& state) = 0;
    virtual void Close(PopupType type) = 0;
    virtual void CloseSync(PopupType type) = 0;
    virtual void CloseAllPopups() = 0;
    /// Closes, when it is called, those that are open now. What is opened until then stays, and what waits comes next.
    virtual Action<> Leaving() const = 0;
    virtual bool IsOpened(PopupType type) const = 0;
    /// The one opened last, until any is closed.
    virtual std::optional<PopupType> OpenedPopupType() const = 0;
    virtual const EventNoExcept<Link<IPopupState>>& PopupChanged() const = 0;
    /// Asks it to cancel itself, as the back key does.
    virtual void TryCancel(PopupType type) = 0;
};

}
