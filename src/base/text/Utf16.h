#pragma once

#include <cstdint>
#include <string_view>

#include "base/String.h"

/// Lengths and positions in UTF-16 units. A few rules of the game count these units, such as the maximum length of a
/// player's name. Most emoji count as two units. Everything else in this program counts bytes.
namespace vantrel::Utf16 {

int32_t Length(std::string_view text) noexcept;
/// Returns the beginning of a text with at most this number of units. Characters aren't split.
std::string_view Cut(std::string_view text, int32_t units) noexcept;
/// Shortens a text for logs: returns its first `units` UTF-16 units and "...". Returns shorter texts unchanged.
String Abbreviated(std::string_view text, int32_t units);
/// Returns the byte position of the character that contains this unit, or the end of the text if there is none.
int32_t ToBytes(std::string_view text, int32_t unit) noexcept;
/// Returns the unit position of the character that contains this byte.
int32_t FromBytes(std::string_view text, int32_t byte) noexcept;

}
