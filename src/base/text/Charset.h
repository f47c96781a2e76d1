#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Returns true if `charset` is one of the names of UTF-8. Texts without a character set are UTF-8 too, so null and ""
/// also return true.
bool IsUtf8(const String& charset) noexcept;

/// Converts text from another character set to UTF-8 and removes its byte-order mark. Throws if the name of the
/// character set is unknown.
String DecodeText(std::string_view bytes, const String& charset);

/// The byte-order mark of UTF-8.
inline constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

}
