#pragma once

#include "net/CmdNotifier.h"
#include "net/HttpCmd.h"

namespace vantrel {

/// An HTTP command that reports its progress and its result by callbacks. Subclasses override its steps, such as
/// OnStarting() and OnOk(). The subclass `HttpCmdOf` adds the types of the request and the response.
class NotifyingCmd : public HttpCmd {
public:
    NotifyingCmd() : Notifier(this) {}

protected:
    /// The first step. Returns true if there is nothing to send. Then OnOk() is called next.
    virtual bool OnStarting() { return false; }
    /// Parses the response. Returns false if it contains a fault. Then OnError() is called next.
    virtual bool InitJsonOnOk() = 0;
    virtual void OnOk() = 0;
    /// Stores why there is no response. OnError() is called next.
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
