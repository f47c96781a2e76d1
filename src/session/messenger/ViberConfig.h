#pragma once

#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// The configuration of the messenger: data/Config/ViberConfig.json. Without this file, the messenger is disabled.
class ViberConfig : public ProjectConfigurationObject<ViberConfig> {
    VANTREL_OBJECT(ViberConfig)
    /// Switches all functions of the messenger on or off.
    bool IsEnabled = false;
    String ViberAppId = "";
    String ViberApiUrl = "";
};

}
