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
    // The caller gets the response as text. It isn't parsed here, so true means that no fault was found.
    bool InitJsonOnOk() override { return true; }
    void OnOk() override {}
    void InitJsonOnError(const ExceptionRef&) override {}
};

}
