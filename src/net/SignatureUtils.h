#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Computes the hashes that the servers expect, from the UTF-8 bytes of a text. The results are hexadecimal digits in
/// lower case.
class SignatureUtils {
public:
    /// Returns the signature of a request to the game server. The server uses it to check that the request comes from
    /// the player. `data` is the body of the request. `seed` contains the server's method and the player's secret key.
    static String GenerateRequestSignature(const String& data, const String& seed);
    static String GetMd5Hash(std::string_view data);
    static String GetSha512Hash(std::string_view data);
    /// Returns true if the text has 128 characters, like a SHA-512 hash. Doesn't check that they are hexadecimal
    /// digits.
    static bool IsSha512Hash(const String& text) noexcept { return text.ViewOrEmpty().size() == 128; }
};

}
