#include "net/web/EngineWebException.h"

#include <charconv>

#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

/// Returns the HTTP status of a failed request. If the request has failed with a `WebException`, this exception
/// contains the status. Otherwise the status is in the message, for example "HTTP status: 503". So all digits of the
/// message are read as one number. Returns 404 if there is no status.
static int32_t StatusOf(const String& message, const ExceptionRef& inner) {
    constexpr int32_t NotFound = 404;
    // Don't read the message of a WebException. It may contain a URL, whose digits aren't a status.
    if (const auto* web = inner.As<WebException>()) return web->Response() ? web->Response()->StatusCode : NotFound;
    std::string digits;
    for (const char c : message.ViewOrEmpty())
        if (c >= '0' && c <= '9') digits += c;
    int32_t status = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), status);
    return result.ec == std::errc() ? status : NotFound;
}

EngineWebException::EngineWebException(String postData, Dictionary<String, String> headers, String message,
                                       ExceptionRef inner)
    : Exception(message, inner),
      StatusCode(StatusOf(message, inner)),
      Headers(std::move(headers)),
      PostData(std::move(postData)) {}

}
