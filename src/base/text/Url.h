#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// A text as one part of a URL: all but letters, digits and "-_.~" as percent signs with hexadecimal digits.
String EscapeUrl(std::string_view text);

enum class PlusSign : bool { Stays, IsSpace };

/// Undoes `EscapeUrl`. A percent sign without two hexadecimal digits stays as it is; bytes that don't form UTF-8 become
/// replacement characters.
String UnescapeUrl(std::string_view text, PlusSign plus = PlusSign::Stays);

/// A text for logs: the values in the queries of all addresses in it become "...", for they may be keys and tokens. Also
/// where an address stands inside JSON text. Absent stays absent.
String HideQueryValues(const String& text);

}
