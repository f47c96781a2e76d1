#pragma once

#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// What this build knows of the messenger: data/Config/ViberConfig.json. Nothing is known without the file.
class ViberConfig : public ProjectConfigurationObject<ViberConfig> {
    VANTREL_OBJECT(ViberConfig)
    /// The switch of the whole integration.
    bool IsEnabled = false;
    String ViberAppId = "";
    String ViberApiUrl = "";
};

}
