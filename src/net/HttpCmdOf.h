#pragma once

#include "net/CmdCallbacks.h"
#include "net/NotifyingCmd.h"

namespace vantrel {

/// Base class for commands with their own types of request and response. Request() and Response() return these types,
/// so that the command needs no casts. `Base` sends the request and reports the result.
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
