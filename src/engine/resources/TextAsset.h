#pragma once

#include "engine/EngineAsset.h"

namespace vantrel {

/// The content of a text file: ".txt", ".json", ".xml" or ".csv".
class TextAsset final : public EngineAsset {
    VANTREL_OBJECT(TextAsset)
    String Text;
};

}
