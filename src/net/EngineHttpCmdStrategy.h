#pragma once

// The game doesn't use this: commands are sent by `HttpWebRequestCmdStrategy`.

#include "net/HttpCmdStrategy.h"

namespace vantrel {

/// Sends a command as a plain download: on the main thread, once, without a time-out and without an abort.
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
