#pragma once

#include "base/Dictionary.h"
#include "base/Ref.h"
#include "system/WebHeaders.h"

namespace vantrel {

class WebRequest;

/// The request of an HTTP command.
class HttpRequest : public Object {
public:
    HttpRequest() = default;
    HttpRequest(String url, String httpMethod, String tag)
        : HttpMethod(std::move(httpMethod)), Tag(std::move(tag)), _url(std::move(url)) {}

    virtual String Url() const { return _url; }
    virtual void SetUrl(String url) { _url = std::move(url); }
    virtual String ContentType() const { return "text/html"; }

    /// Returns the headers by name. If there are several headers of the same name, joins their values with ", ".
    Dictionary<String, String> Headers() const;

    /// Creates the `WebRequest` to send. Called for each attempt, on the thread that sends it.
    Ref<WebRequest> BuildWebRequest();
    /// Prepares the URL, headers and body for sending. Call this instead of BuildWebRequest() if you don't send the
    /// request as a `WebRequest`.
    void BuildRequest() { OnPreBuildWebRequest(); }

    String HttpMethod;
    WebHeaders HttpHeaders;
    /// The bytes to send, or null if there is no body.
    String HttpBody;
    /// The name of the command in the log.
    String Tag;

protected:
    /// Can change the URL, headers and body. Called before each attempt, so also before a retry.
    virtual void OnPreBuildWebRequest() {}

private:
    String _url;
};

}
