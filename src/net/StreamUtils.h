#pragma once

#include <string_view>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(StreamEncodingType, int32_t, NoEncoding = 0, GZip = 1)

/// How bodies are packed and written.
class StreamUtils {
public:
    /// Of a "Content-Encoding". Throws for one that we don't ask for.
    static StreamEncodingType GetEncodingType(const String& contentEncoding);
};

}
