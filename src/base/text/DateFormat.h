#pragma once

#include <string_view>

#include "base/DateTime.h"

namespace vantrel {

class Culture;
class TextBuffer;

// Write dates and durations. Call ToString() in `Format.h` instead, which also describes the formats.

void WriteDate(TextBuffer& to, DateTime time, std::string_view format, const Culture& culture);
void WriteSpan(TextBuffer& to, TimeSpan span, std::string_view format, const Culture& culture);

}
