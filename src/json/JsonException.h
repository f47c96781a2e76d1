#pragma once

#include "base/Exception.h"

namespace vantrel {

/// Thrown if a text isn't valid JSON, or if a type can't be stored as JSON. Valid JSON can cause other exceptions:
/// `InvalidCastException` if a value has the wrong type, and `FormatException` if a number or a `Guid` can't be parsed.
class JsonException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.Runtime.Serialization.JsonException")
};

}
