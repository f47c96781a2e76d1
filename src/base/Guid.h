#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <span>

#include "base/String.h"

namespace vantrel {

/// A 128-bit identifier, kept in the order of its text "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx".
class Guid {
public:
    static constexpr bool IsPlainMemory = true;

    constexpr Guid() noexcept = default;
    /// From the usual byte layout: the first three groups little-endian.
    explicit Guid(std::span<const uint8_t, 16> bytes) noexcept;

    /// A random one (version 4).
    static Guid NewGuid();
    /// With hyphens, without, or in braces or parentheses; anything else throws `FormatException`.
    static Guid Parse(std::string_view text);
    static bool TryParse(std::string_view text, Guid& guid) noexcept;

    std::array<uint8_t, 16> ToByteArray() const noexcept;
    /// Lower-case, with hyphens; the format "N" leaves them out, "D" is the usual one.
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
