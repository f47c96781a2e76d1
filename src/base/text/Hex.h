#pragma once

namespace vantrel {

/// Returns 0 to 15, or -1 if the character isn't a hexadecimal digit.
constexpr int HexDigit(char c) noexcept {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

}
