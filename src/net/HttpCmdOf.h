#pragma once

#include "net/CmdCallbacks.h"
#include "net/NotifyingCmd.h"

namespace vantrel {

/// Adds the types of the request and the response to a command, and functions to set its callbacks. `Base` does all the
/// work and doesn't know these types.
template <class Self, class TRequest, class TResponse, class Base = NotifyingCmd>
class HttpCmdOf : public CmdCallbacks<Self, Base> {
public:
    using CmdCallbacks<Self, Base>::CmdCallbacks;

    Ref<TRequest> Request() const noexcept { return static_cast<TRequest*>(HttpCmd::Request().Get()); }
    Ref<TResponse> Response() const noexcept { return static_cast<TResponse*>(HttpCmd::Response().Get()); }

    /// Sets a callback that is always called exactly once, after all others. It is also called if the command was
    /// cancelled, was refused, or if the player's session has ended. Use it to reset marks such as "request sent".
    Ref<Self> IfOver(const CmdCallback<Self>& handler) { return this->Notifier.SetOnOver(handler), this->This(); }

protected:
    Ref<HttpResponse> NewResponse() const override { return New<TResponse>(); }
};

}
