#pragma once

// The game doesn't use this class. It sends its commands with `HttpWebRequestCmdStrategy`.

#include "net/HttpCmdStrategy.h"

namespace vantrel {

/// Sends a command as a simple download on the main thread. It doesn't retry, has no timeout and can't be aborted.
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
