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
    // Other commands parse their response here and return false if the server reports an error in it. This command
    // doesn't parse the response, so each response is a success.
    bool InitJsonOnOk() override { return true; }
    void OnOk() override {}
    void InitJsonOnError(const ExceptionRef&) override {}
};

}
