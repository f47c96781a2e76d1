#pragma once

#include "base/Dictionary.h"
#include "engine/EngineAsset.h"

namespace vantrel {

/// Values that templates share by a name, as colours and sizes: wherever a value is told, the name of one from
/// "Config/Looks" will do.
class NamedValues final : public EngineAsset {
    VANTREL_OBJECT(NamedValues)
    Dictionary<String, String> Values;
};

}
