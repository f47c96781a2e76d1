#pragma once

#include "base/Dictionary.h"
#include "engine/EngineAsset.h"

namespace vantrel {

/// Names for colours, sizes and other values that many templates use. The file "Config/Looks" defines them. For
/// example, a template can then contain `Color: Card` instead of `Color: "#375a80"`.
class NamedValues final : public EngineAsset {
    VANTREL_OBJECT(NamedValues)
    Dictionary<String, String> Values;
};

}
