#include "net/web/EngineWebException.h"

#include <charconv>

#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

/// Returns the HTTP status of a failed request, or 404 if it is unknown. A `WebException` knows the status. Other
/// errors have it only in their message, as in "HTTP status: 503". So all digits of the message are read as one number.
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
