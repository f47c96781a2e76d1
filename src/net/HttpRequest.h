#pragma once

#include "base/Dictionary.h"
#include "base/Ref.h"
#include "system/WebHeaders.h"

namespace vantrel {

class WebRequest;

/// What an HTTP command sends.
class HttpRequest : public Object {
public:
    HttpRequest() = default;
    HttpRequest(String url, String httpMethod, String tag)
        : HttpMethod(std::move(httpMethod)), Tag(std::move(tag)), _url(std::move(url)) {}

    virtual String Url() const { return _url; }
    virtual void SetUrl(String url) { _url = std::move(url); }
    virtual String ContentType() const { return "text/html"; }

    /// The headers as one text for each name.
    Dictionary<String, String> Headers() const;

    /// What goes out, made anew for every attempt, on the thread that sends it.
    Ref<WebRequest> BuildWebRequest();
    /// Fills in address, headers and body for a transport that takes them from here.
    void BuildRequest() { OnPreBuildWebRequest(); }

    String HttpMethod;
    WebHeaders HttpHeaders;
    /// Bytes; absent for a request without a body.
    String HttpBody;
    /// Names the command in logs.
    String Tag;

protected:
    /// Last chance to fill in address, headers and body. Runs before every attempt, so also before a retry.
    virtual void OnPreBuildWebRequest() {}

private:
    String _url;
};

}
