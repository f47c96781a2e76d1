#pragma once

#include "engine/EngineAsset.h"

namespace vantrel {

/// A file as it stands: ".txt", ".json", ".xml" or ".csv".
class TextAsset final : public EngineAsset {
    VANTREL_OBJECT(TextAsset)
    String Text;
};

}
