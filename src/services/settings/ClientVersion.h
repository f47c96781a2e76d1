#pragma once

#include <compare>
#include <cstdint>
#include <optional>

#include "base/String.h"

namespace vantrel {

/// A client version of two or three numbers, "1.2" or "1.2.3"; the third is 0 when missing.
struct ClientVersion {
    int32_t Major = 0;
    int32_t Minor = 0;
    int32_t Build = 0;

    static std::optional<ClientVersion> TryParse(const String& text);
    /// Throws `FormatException` for what isn't a version.
    static ClientVersion Parse(const String& text);
    static bool IsValidVersion(const String& text) { return TryParse(text).has_value(); }

    /// "1.2" when the third number is 0.
    String ToString() const;
    /// Always all three numbers.
    String FullStringVersion() const;

    auto operator<=>(const ClientVersion&) const noexcept = default;
};

}
