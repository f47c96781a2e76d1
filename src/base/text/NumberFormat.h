#pragma once

#include <cstdint>
#include <string_view>

namespace vantrel {

class Culture;
class TextBuffer;

// Write numbers. Call ToString() in `Format.h` instead, which also describes the formats.

/// Writes an integer in the given format. `size` is the number of bytes of its type. The hexadecimal format needs it
/// for negative numbers: -1 is "FF" with one byte and "FFFF" with two.
void WriteWhole(TextBuffer& to, int64_t value, int size, std::string_view format, const Culture& culture);
void WriteWhole(TextBuffer& to, uint64_t value, std::string_view format, const Culture& culture);
void WriteReal(TextBuffer& to, double value, std::string_view format, const Culture& culture);
void WriteReal(TextBuffer& to, float value, std::string_view format, const Culture& culture);

}
