#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/String.h"

/// Bytes as text: the standard alphabet, padded with '=' to a multiple of four, without line breaks.
namespace vantrel::Base64 {

String Encode(std::string_view bytes);
/// Throws `FormatException` for anything else than such a text, white space included.
std::string Decode(std::string_view text);

// The same between buffers of the caller.
constexpr size_t TextSize(size_t bytes) noexcept { return (bytes + 2) / 3 * 4; }
constexpr size_t MostBytes(size_t text) noexcept { return text / 4 * 3; }
/// Gives the end.
char* Encode(char* to, std::string_view bytes) noexcept;
/// Gives the number of bytes, or -1 when it isn't such a text.
ptrdiff_t Decode(char* to, std::string_view text) noexcept;

}
