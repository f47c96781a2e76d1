#pragma once

#include "base/Dictionary.h"
#include "base/Exception.h"

namespace vantrel {

/// Thrown if a POST request of `WebHelper` has failed.
class EngineWebException : public Exception {
public:
    /// The status code comes from `inner` if that is a `WebException`, otherwise from the digits of `message`. If there
    /// are none, it is 404.
    EngineWebException(String postData, Dictionary<String, String> headers, String message,
                       ExceptionRef inner = nullptr);
    VANTREL_EXCEPTION("EngineWebException")

    int32_t StatusCode;
    Dictionary<String, String> Headers;
    /// The body that was sent, or null.
    String PostData;
};

}
