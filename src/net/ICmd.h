#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// A call to a server, or other work that its caller starts and hears of in the same way.
class ICmd : public Interface {
public:
    virtual void Execute() = 0;
    /// Names the command in logs and queues.
    virtual String Tag() const = 0;
    /// False once its callers have gone, with the player's session. What it reports then reaches nobody.
    virtual bool IsCurrentSession() const { return true; }
};

class IHttpCmd : public ICmd {
public:
    /// From any thread. The command then fails, unless it is through already.
    virtual void Abort() = 0;
};

}
