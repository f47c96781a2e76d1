#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// The digests that the servers expect: of a text's UTF-8 bytes, in lower-case hexadecimal digits.
class SignatureUtils {
public:
    /// Of a request to the game server; `seed` binds it to method and player.
    static String GenerateRequestSignature(const String& data, const String& seed);
    static String GetMd5Hash(std::string_view data);
    static String GetSha512Hash(std::string_view data);
    /// By its length only.
    static bool IsSha512Hash(const String& text) noexcept { return text.ViewOrEmpty().size() == 128; }
};

}
