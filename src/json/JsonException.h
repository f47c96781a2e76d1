#pragma once

#include "base/Exception.h"

namespace vantrel {

/// Text that isn't JSON, or a type that JSON can't hold. A value of the wrong kind for its place throws an
/// `InvalidCastException` instead, a number or identifier that can't be read a `FormatException`.
class JsonException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.Runtime.Serialization.JsonException")
};

}
