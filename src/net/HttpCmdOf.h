#pragma once

#include "net/CmdCallbacks.h"
#include "net/NotifyingCmd.h"

namespace vantrel {

/// Gives a command the types of its request and response, and the calls for its callbacks. All work is done in `Base`,
/// which knows no types.
template <class Self, class TRequest, class TResponse, class Base = NotifyingCmd>
class HttpCmdOf : public CmdCallbacks<Self, Base> {
public:
    using CmdCallbacks<Self, Base>::CmdCallbacks;

    Ref<TRequest> Request() const noexcept { return static_cast<TRequest*>(HttpCmd::Request().Get()); }
    Ref<TResponse> Response() const noexcept { return static_cast<TResponse*>(HttpCmd::Response().Get()); }

    /// Always called exactly once, after all other callbacks, when the command is over: finished, cancelled while it
    /// waited, refused, or left behind by the player's session. The place to clear a "request sent" mark.
    Ref<Self> IfOver(const CmdCallback<Self>& handler) { return this->Notifier.SetOnOver(handler), this->This(); }

protected:
    Ref<HttpResponse> NewResponse() const override { return New<TResponse>(); }
};

}
