#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Takes an answer's body apart: JSON, and after its last "!" the signature. An "!" inside the JSON doesn't count.
class ResponseReader {
public:
    /// An absent character set stands for UTF-8. The body must outlive the reader.
    ResponseReader(std::string_view body, const String& charset);

    /// As UTF-8.
    const String& Json() const noexcept { return _json; }
    /// "" when there is none.
    const String& Signature() const noexcept { return _signature; }
    /// Whether the signature is that of the JSON between these two texts. It is over the bytes as received.
    bool IsValid(std::string_view preSeed, std::string_view postSeed) const;

private:
    String _json;
    String _signature;
};

}
