#pragma once

#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"

namespace vantrel {

/// Downloads from a URL, with one attempt and a timeout of 5 seconds. The result is in `Response()->HttpData`. If it
/// fails, the exception is in `Response()->Exception`.
class HttpGetCmd : public HttpCmdOf<HttpGetCmd, HttpRequest, HttpResponse> {
public:
    explicit HttpGetCmd(const String& url) {
        SetTimeout(5000);  // milliseconds
        SetRequest(New<HttpRequest>(url, "GET", "HttpGetCmd - " + url));
    }

protected:
    // The response isn't parsed, because it can have any format. So it can't contain a fault either.
    bool InitJsonOnOk() override { return true; }
    void OnOk() override {}
    void InitJsonOnError(const ExceptionRef&) override {}
};

}
