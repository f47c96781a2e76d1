#pragma once

#include "engine/Asset.h"

namespace vantrel {

/// A file as it stands: ".txt", ".json", ".xml" or ".csv".
class TextAsset final : public Asset {
    VANTREL_OBJECT(TextAsset)
    String Text;
};

}
