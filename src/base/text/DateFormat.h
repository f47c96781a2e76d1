#pragma once

#include <string_view>

#include "base/DateTime.h"

namespace vantrel {

class Culture;
class TextBuffer;

// Dates and lengths of time by format; `Format.h` has the forms to call and tells the formats.

void WriteDate(TextBuffer& to, DateTime time, std::string_view format, const Culture& culture);
void WriteSpan(TextBuffer& to, TimeSpan span, std::string_view format, const Culture& culture);

}
