#pragma once

// The game doesn't use this: texts come from the `Localizer`.

#include "base/Dictionary.h"
#include "base/String.h"

namespace vantrel {

/// The texts that are there before any language is loaded: none so far.
class TempLocalization {
public:
    static Dictionary<String, String> Strings() { return Dictionary<String, String>::New(); }
    static Dictionary<String, String> ForceLocalization() { return Dictionary<String, String>::New(); }
};

}
