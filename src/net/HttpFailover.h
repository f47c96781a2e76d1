#pragma once

#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// How often a call is tried after connection failures and how long each attempt may take. It also hears what happens.
class IHttpFailover : public Interface {
public:
    /// Kept for the server's switch; the transport doesn't ask.
    virtual bool ReadTimeoutExtending() const = 0;
    /// Further attempts after the first.
    virtual int32_t Retries() const = 0;
    /// Milliseconds for each attempt, the first included; absent when the policy has none.
    virtual List<int32_t> Timeouts() const = 0;
    /// Names one call, with all its attempts, to the server.
    virtual String GetNextRequestId() = 0;

    virtual void OnRetrySent() = 0;
    virtual void OnTimeout() = 0;
    virtual void OnTimeoutOnRead() = 0;
    virtual void OnExtendedTimeoutReadDone() = 0;
    virtual void OnRequestResultNotFound() = 0;
    virtual void OnRequestResultRestored() = 0;
};

class HttpFailover {
public:
    /// One attempt, unknown to the server.
    static const Ref<IHttpFailover>& Disabled();
    /// As the game server told at sign-in; see `HttpFailoverByGameServer`.
    static const Ref<IHttpFailover>& ByGameServer();
};

}
