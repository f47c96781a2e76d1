#pragma once

#include "services/text/Localizer.h"

namespace vantrel {

/// What the player reads, with its arguments: `Localized("forms-userInfo-perHour", amount)`.
template <class... Args>
String Localized(const String& key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

}
