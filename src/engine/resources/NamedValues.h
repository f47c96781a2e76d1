#pragma once

#include "base/Dictionary.h"
#include "engine/EngineAsset.h"

namespace vantrel {

/// Names for colours, sizes and other values that many templates use. The file "Config/Looks" defines them. For
/// example, a template can then contain `Color: Card` instead of `Color: "#375a80"`.
class NamedValues final : public EngineAsset {
    VANTREL_OBJECT(NamedValues)
    Dictionary<String, String> Values;
    /// The colours that replace some of the others in texts on gold.
    Dictionary<String, String> OnGold;
    /// The colours of outlines on buttons, by the name of the button's colour.
    Dictionary<String, String> Outlines;
};

}
