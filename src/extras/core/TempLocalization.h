#pragma once

// The game's texts come from `Localizer` instead.

#include "base/Dictionary.h"
#include "base/String.h"

namespace vantrel {

/// The texts that are available before a language is loaded. The game has no such texts, so both dictionaries are
/// empty.
class TempLocalization {
public:
    static Dictionary<String, String> Strings() { return Dictionary<String, String>::New(); }
    static Dictionary<String, String> ForceLocalization() { return Dictionary<String, String>::New(); }
};

}
