#pragma once

#include "base/Dictionary.h"
#include "base/Exception.h"

namespace vantrel {

/// A post of the `WebHelper` failed.
class EngineWebException : public Exception {
public:
    /// The status is what the digits of the message give; 404 when they give none.
    EngineWebException(String postData, Dictionary<String, String> headers, String message,
                       ExceptionRef inner = nullptr);
    VANTREL_EXCEPTION("EngineWebException")

    int32_t StatusCode;
    Dictionary<String, String> Headers;
    /// The body that was sent; absent for none.
    String PostData;
};

}
