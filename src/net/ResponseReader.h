#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Splits the body of a response into its JSON and its signature. The signature follows the last "!" after the JSON.
class ResponseReader {
public:
    /// `charset` is the encoding of the body, or null for UTF-8.
    ResponseReader(std::string_view body, const String& charset);

    /// The JSON, converted to UTF-8.
    const String& Json() const noexcept { return _json; }
    /// The signature, or "" if there is none.
    const String& Signature() const noexcept { return _signature; }
    /// Returns true if the signature is the MD5 hash of `preSeed`, the JSON and `postSeed`, one after the other.
    /// `postSeed` contains the player's secret key, so only the game server can compute this hash.
    bool IsValid(std::string_view preSeed, std::string_view postSeed) const;

private:
    String _json;
    String _signature;
};

}
