#pragma once

#include "base/Exception.h"

namespace vantrel {

/// Thrown if a text isn't valid JSON, or if a type can't be stored as JSON. If only a value has the wrong type,
/// `InvalidCastException` is thrown instead. If a number or an identifier can't be parsed, `FormatException` is thrown.
class JsonException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.Runtime.Serialization.JsonException")
};

}
