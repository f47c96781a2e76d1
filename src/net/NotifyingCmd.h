#pragma once

#include "net/CmdNotifier.h"
#include "net/HttpCmd.h"

namespace vantrel {

/// An HTTP command in steps for its subclasses, which tells its callers of them. `HttpCmdOf` gives it its types.
class NotifyingCmd : public HttpCmd {
public:
    NotifyingCmd() : Notifier(this) {}

protected:
    /// The command's first step. True when it is done without sending anything; `OnOk` comes next then.
    virtual bool OnStarting() { return false; }
    /// Reads the answer. False when that tells a failure; `OnError` comes next then.
    virtual bool InitJsonOnOk() = 0;
    virtual void OnOk() = 0;
    /// Notes why there is no answer; `OnError` comes next.
    virtual void InitJsonOnError(const ExceptionRef& e) = 0;
    virtual void OnError() {}
    virtual void OnFinished() {}

    bool OnHttpStarting() override;
    void OnHttpOk(bool fromCommandCache) override;
    void OnHttpError(const ExceptionRef& e) override;
    void OnHttpFinished() override;
    void OnOver() override { Notifier.OnOver(); }

    CmdNotifier Notifier;

private:
    void Fail();
};

}
