#pragma once

#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Decides how often a request is repeated after a connection error, and how long each attempt may take. The command
/// also reports retries and timeouts to this object.
class IHttpFailover : public Interface {
public:
    /// Returns true if the server allows more time for responses that have begun to arrive. The client never gives them
    /// more time, so this has no effect.
    virtual bool ReadTimeoutExtending() const = 0;
    /// The number of attempts after the first one.
    virtual int32_t Retries() const = 0;
    /// Milliseconds for each attempt, starting with the first one. Null if the policy has no timeouts.
    virtual List<int32_t> Timeouts() const = 0;
    /// Milliseconds before each retry. There is no pause after a timeout, because this attempt has already taken long.
    virtual int32_t RetryPause() const { return 0; }
    /// Returns a new id for a request. All attempts to send the request have the same id, so that the server doesn't
    /// execute it twice.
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
    /// Allows only one attempt, and sends no id to the server.
    static const Ref<IHttpFailover>& Disabled();
    /// Uses the settings that the game server has sent at the login, see `HttpFailoverByGameServer`.
    static const Ref<IHttpFailover>& ByGameServer();
};

}
