#pragma once

#include "services/text/Localizer.h"

namespace vantrel {

/// Returns the text for a key in the player's language. The arguments replace placeholders such as "{0}" in this text:
/// `Localized("forms-userInfo-perHour", amount)` returns a text like "12,004 / h".
template <class... Args>
String Localized(const String& key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

}
