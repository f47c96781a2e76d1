#pragma once

#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"

namespace vantrel {

/// Gets one address, once, within 5 seconds. The body is in `Response()->HttpData`, a failure in its `Exception`.
class HttpGetCmd : public HttpCmdOf<HttpGetCmd, HttpRequest, HttpResponse> {
public:
    explicit HttpGetCmd(const String& url) {
        SetTimeout(5000);
        SetRequest(New<HttpRequest>(url, "GET", "HttpGetCmd - " + url));
    }

protected:
    bool InitJsonOnOk() override { return true; }
    void OnOk() override {}
    void InitJsonOnError(const ExceptionRef&) override {}
};

}
