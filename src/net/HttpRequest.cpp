/*
 * Turns the request data of a command into the `WebRequest` of one attempt, after a hook has had
 * the chance to change that data.
 */
#include "net/HttpRequest.h"

#include "base/Exception.h"
#include "system/Web.h"

namespace vantrel {

Dictionary<String, String> HttpRequest::Headers() const {
    auto headers = Dictionary<String, String>::New();
    for (const auto& header : HttpHeaders.All())
        if (header.Values.Count()) headers.Add(header.Name, String::Join(", ", header.Values));
    return headers;
}

Ref<WebRequest> HttpRequest::BuildWebRequest() {
    if (Url().IsNull()) throw InvalidOperationException("Url must be set");
    // The hook may change the URL, headers and body, so they are read only after this call.
    OnPreBuildWebRequest();
    auto request = New<WebRequest>();
    request->Url = Url();
    request->Method = HttpMethod;
    request->Body = HttpBody;
    request->Patience = 0;  // no timeout here, because the command has its own timer
    // Unlike in Headers(), values of the same name stay separate.
    for (const auto& header : HttpHeaders.All())
        for (const auto& value : header.Values) request->Headers.Add(header.Name, value);
    return request;
}

}
