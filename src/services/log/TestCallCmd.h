#pragma once

#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"

namespace vantrel {

/// The result of a test whether a URL can be reached.
class LogTestResult : public Object {
    VANTREL_OBJECT(LogTestResult)
    String ExceptionType;
    String ExceptionMessage;
    String ExceptionStackTrace;
    bool IsAvailable = false;
    /// -1 if there was no response.
    int64_t ResponseLength = -1;
    String Url;

    LogTestResult() = default;
    LogTestResult(const String& url, const HttpResponse& response, const ExceptionRef& e);
};

/// Checks whether a URL can be reached within 5 seconds. Doesn't use caches.
class TestCallCmd : public HttpCmdOf<TestCallCmd, HttpRequest, HttpResponse> {
public:
    explicit TestCallCmd(const String& url);

    /// Set after the command has finished, whether it succeeded or failed.
    const Ref<LogTestResult>& Result() const noexcept { return _result; }

protected:
    bool InitJsonOnOk() override { return true; }
    void OnOk() override { SetResult(nullptr); }
    void InitJsonOnError(const ExceptionRef& e) override { SetResult(e); }

private:
    void SetResult(const ExceptionRef& e) { _result = New<LogTestResult>(Request()->Url(), *Response(), e); }

    Ref<LogTestResult> _result;
};

}
