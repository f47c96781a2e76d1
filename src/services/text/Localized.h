#pragma once

#include "services/text/Localizer.h"

namespace vantrel {

/// Returns a text in the player's language, with its arguments: `Localized("forms-userInfo-perHour", amount)`.
template <class... Args>
String Localized(const String& key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

}
