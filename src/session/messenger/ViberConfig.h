#pragma once

#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// The configuration of Viber: data/Config/ViberConfig.json. Without this file, Viber is disabled.
class ViberConfig : public ProjectConfigurationObject<ViberConfig> {
    VANTREL_OBJECT(ViberConfig)
    /// Switches all functions of Viber on or off.
    bool IsEnabled = false;
    String ViberAppId = "";
    String ViberApiUrl = "";
};

}
