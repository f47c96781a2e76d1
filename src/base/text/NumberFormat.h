#pragma once

#include <cstdint>
#include <string_view>

namespace vantrel {

class Culture;
class TextBuffer;

// Numbers by format; `Format.h` has the forms to call and tells the formats.

/// `size` is the size of the number's type, which hexadecimal digits show.
void WriteWhole(TextBuffer& to, int64_t value, int size, std::string_view format, const Culture& culture);
void WriteWhole(TextBuffer& to, uint64_t value, std::string_view format, const Culture& culture);
void WriteReal(TextBuffer& to, double value, std::string_view format, const Culture& culture);
void WriteReal(TextBuffer& to, float value, std::string_view format, const Culture& culture);

}
