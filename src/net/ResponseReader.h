#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Splits the body of a response into its JSON and its signature. The signature follows the last "!" after the JSON.
class ResponseReader {
public:
    /// If `charset` is null, the text is UTF-8. The body must exist longer than the reader.
    ResponseReader(std::string_view body, const String& charset);

    /// The JSON, converted to UTF-8.
    const String& Json() const noexcept { return _json; }
    /// The signature, or "" if there is none.
    const String& Signature() const noexcept { return _signature; }
    /// Returns true if the signature is correct. It must be the MD5 hash of `preSeed`, the JSON and `postSeed`. The
    /// server computes it with the same two texts.
    bool IsValid(std::string_view preSeed, std::string_view postSeed) const;

private:
    String _json;
    String _signature;
};

}
