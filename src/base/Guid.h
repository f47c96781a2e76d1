#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <span>

#include "base/String.h"

namespace vantrel {

/// A 128-bit identifier. Its bytes are stored in the order of the text "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx".
class Guid {
public:
    static constexpr bool IsPlainMemory = true;

    constexpr Guid() noexcept = default;
    /// Reads the usual binary form, in which the first three groups are little-endian.
    explicit Guid(std::span<const uint8_t, 16> bytes) noexcept;

    /// Creates a random identifier (version 4).
    static Guid NewGuid();
    /// Accepts a text with or without hyphens, also in braces or parentheses. Throws `FormatException` for anything
    /// else.
    static Guid Parse(std::string_view text);
    static bool TryParse(std::string_view text, Guid& guid) noexcept;

    std::array<uint8_t, 16> ToByteArray() const noexcept;
    /// Returns the text in lower case. Format "D", the default, has hyphens. Format "N" has none.
    String ToString() const;
    String ToString(std::string_view format) const;

    constexpr auto operator<=>(const Guid&) const noexcept = default;

private:
    friend struct std::hash<Guid>;
    std::array<uint8_t, 16> _bytes = {};
};

}

template <>
struct std::hash<vantrel::Guid> {
    size_t operator()(const vantrel::Guid& guid) const noexcept;
};
