#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Whether it is UTF-8 under any of its names; so is an absent one.
bool IsUtf8(const String& charset) noexcept;

/// Text in a character set, by the name that servers use, as UTF-8 and without a byte-order mark. Throws for an unknown
/// name.
String DecodeText(std::string_view bytes, const String& charset);

/// What marks a text as UTF-8 at its start.
inline constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

}
