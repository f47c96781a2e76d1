#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/String.h"

/// Converts bytes to Base64 text and back. The text uses the standard alphabet. It has no line breaks and is padded
/// with '=' to a multiple of four characters.
namespace vantrel::Base64 {

String Encode(std::string_view bytes);
/// Converts Base64 text to bytes. Throws `FormatException` if the text is invalid. White space isn't allowed.
std::string Decode(std::string_view text);

// The following functions write into a buffer of the caller. TextSize() and MostBytes() return how large it must be.
constexpr size_t TextSize(size_t bytes) noexcept { return (bytes + 2) / 3 * 4; }
constexpr size_t MostBytes(size_t text) noexcept { return text / 4 * 3; }
/// Writes bytes as Base64 text to `to`. Returns the end of this text.
char* Encode(char* to, std::string_view bytes) noexcept;
/// Writes the decoded bytes to `to`. Returns their number, or -1 if the text isn't valid Base64. Writes up to three
/// bytes for each four characters.
ptrdiff_t Decode(char* to, std::string_view text) noexcept;

}
