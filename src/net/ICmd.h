#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// A command: a call to a server, or other work in the application. It reports its result by callbacks.
class ICmd : public Interface {
public:
    virtual void Execute() = 0;
    /// The name of the command in logs and queues.
    virtual String Tag() const = 0;
    /// Returns false after the session in which the command was created has ended. Then its callbacks aren't called any
    /// more.
    virtual bool IsCurrentSession() const { return true; }
};

class IHttpCmd : public ICmd {
public:
    /// Makes the command fail, unless it has already ended. Can be called from any thread.
    virtual void Abort() = 0;
};

}
