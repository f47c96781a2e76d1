#pragma once

// The game sends its commands with `HttpWebRequestCmdStrategy` instead.

#include "net/HttpCmdStrategy.h"

namespace vantrel {

/// Sends the request of a command with `WebHelper`, which only works on the main thread. The request has no timeout,
/// can't be aborted, and isn't repeated if it fails.
class EngineHttpCmdStrategy final : public HttpCmdStrategy {
public:
    using HttpCmdStrategy::HttpCmdStrategy;

    void Abort() override {}

private:
    void Start() override;
    void SendRequest();
    void TakeAnswer(const String& data) noexcept;
    void Fail(const ExceptionRef& e) noexcept;
};

}
