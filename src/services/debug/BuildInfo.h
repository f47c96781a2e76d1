#pragma once

#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// Information about this build. It is sent to the servers.
class BuildInfo : public ProjectConfigurationObject<BuildInfo> {
    VANTREL_OBJECT(BuildInfo)
    /// The compression format of the build's textures.
    String TextureCompression;
    String Tag;

    // TextureCompressionType() and BuildTag() return null if the build contains no such information.
    static String TextureCompressionType() { return Instance()->TextureCompression; }
    static String BuildTag() { return Instance()->Tag; }

protected:
    void OnLoaded() override;
};

}
