#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "base/String.h"

namespace vantrel {

/// A text as one part of a URL: all but letters, digits and "-_.~" as percent signs with hexadecimal digits.
String EscapeUrl(std::string_view text);

enum class PlusSign : bool { Stays, IsSpace };

/// Undoes `EscapeUrl`. A percent sign without two hexadecimal digits stays as it is; bytes that don't form UTF-8 become
/// replacement characters.
String UnescapeUrl(std::string_view text, PlusSign plus = PlusSign::Stays);

/// The part before the colon, in lower case and without blanks in front; absent when the text is no address.
String GetScheme(const String& url);

/// The names and values after the first question mark, or of the whole text if it has none, as they are and in their
/// order. What isn't a name and a value with one equals sign between them has the value "".
std::vector<std::pair<String, String>> ParseQuery(const String& url);

/// A text for logs: the values in the queries of all addresses in it become "...", for they may be keys and tokens, and
/// so do unique numbers in their paths: one lets the player into the game server of his own machine.
/// Also where an address stands inside JSON text. Absent stays absent.
String HideQueryValues(const String& text);

}
