#pragma once

#include <compare>
#include <cstdint>
#include <optional>

#include "base/String.h"

namespace vantrel {

/// A client version with two or three numbers, such as "1.2" or "1.2.3". A missing third number is 0.
struct ClientVersion {
    int32_t Major = 0;
    int32_t Minor = 0;
    int32_t Build = 0;

    static std::optional<ClientVersion> TryParse(const String& text);
    /// Parses a version such as "1.2.3". Throws a `FormatException` if the text isn't a version.
    static ClientVersion Parse(const String& text);
    static bool IsValidVersion(const String& text) { return TryParse(text).has_value(); }

    /// Returns a text such as "1.2.3". Leaves out the third number if it is 0.
    String ToString() const;
    /// Like ToString(), but always contains all three numbers.
    String FullStringVersion() const;

    auto operator<=>(const ClientVersion&) const noexcept = default;
};

}
