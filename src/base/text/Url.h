#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "base/String.h"

namespace vantrel {

/// Escapes a text so that it can be a part of a URL. Everything except letters, digits and "-_.~" becomes '%' and two
/// hexadecimal digits.
String EscapeUrl(std::string_view text);

enum class PlusSign : bool { Stays, IsSpace };

/// Reverts EscapeUrl(). A '%' without two hexadecimal digits isn't changed. Invalid UTF-8 becomes replacement
/// characters. `plus` says whether "+" is a space too.
String UnescapeUrl(std::string_view text, PlusSign plus = PlusSign::Stays);

/// Returns the part of a URL before the colon, in lower case and without leading spaces. Returns null if the text isn't
/// a URL.
String GetScheme(const String& url);

/// Returns the names and values after the first '?', in their order and without unescaping them. If there is no '?',
/// parses the whole text. A part that isn't of the form "name=value" gets the value "".
std::vector<std::pair<String, String>> ParseQuery(const String& url);

/// Makes a text safe for logs. In all URLs that it contains, the values of the query are replaced by "...", because
/// they may be secrets. Ids in the path are replaced too, because they give access to a player's local game server. The
/// name and the password in an address like "http://name:password@host" are also replaced. URLs inside JSON are found
/// too. Null stays null.
String HideQueryValues(const String& text);

}
