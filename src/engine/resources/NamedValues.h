#pragma once

#include "base/Dictionary.h"
#include "engine/EngineAsset.h"

namespace vantrel {

/// Names for colours, sizes and other values that many templates use. A template can contain a name from "Config/Looks"
/// instead of the value.
class NamedValues final : public EngineAsset {
    VANTREL_OBJECT(NamedValues)
    Dictionary<String, String> Values;
};

}
