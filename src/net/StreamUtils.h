#pragma once

#include <string_view>

#include "base/Enum.h"

namespace vantrel {

VANTREL_ENUM(StreamEncodingType, int32_t, NoEncoding = 0, GZip = 1)

/// The compression of HTTP bodies.
class StreamUtils {
public:
    /// Parses a "Content-Encoding" header. Throws if we don't support the encoding.
    static StreamEncodingType GetEncodingType(const String& contentEncoding);
};

}
