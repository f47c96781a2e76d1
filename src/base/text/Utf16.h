#pragma once

#include <cstdint>
#include <string_view>

#include "base/String.h"

/// Lengths and positions in UTF-16 units, for the few rules that count them: a character beyond the first 65,536, as
/// most emoji, counts as two. Everything else counts bytes.
namespace vantrel::Utf16 {

int32_t Length(std::string_view text) noexcept;
/// The longest beginning of at most `units` that ends between two characters.
std::string_view Cut(std::string_view text, int32_t units) noexcept;
/// For logs: a text of fewer than `units`, or that beginning and "...".
String Abbreviated(std::string_view text, int32_t units);
/// The place in bytes of the character that holds this unit; the text's end beyond it.
int32_t ToBytes(std::string_view text, int32_t unit) noexcept;
/// The unit at which the character with this byte begins.
int32_t FromBytes(std::string_view text, int32_t byte) noexcept;

}
