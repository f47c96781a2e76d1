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
/// Converts a position in UTF-16 units to the position in bytes. Returns the start of the character at this position,
/// or the end of the text if the position is behind it.
int32_t ToBytes(std::string_view text, int32_t unit) noexcept;
/// Converts a position in bytes to the position in UTF-16 units. Returns the start of the character at this position.
int32_t FromBytes(std::string_view text, int32_t byte) noexcept;

enum class Step { Character, Word };
/// Returns the position to which a cursor at `from` moves, backwards (`direction` is -1) or forwards (1). A character
/// can consist of several code points, for example a letter and its accent. A step by a word skips spaces and
/// punctuation. It ends at the far end of the next word.
int32_t MoveCursor(std::string_view text, int32_t from, int32_t direction, Step step);

}
