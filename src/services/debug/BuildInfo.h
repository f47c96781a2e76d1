#pragma once

#include "base/String.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// What the build tells of itself; the servers get to know it.
class BuildInfo : public ProjectConfigurationObject<BuildInfo> {
    VANTREL_OBJECT(BuildInfo)
    /// That of the textures it has.
    String TextureCompression;
    String Tag;

    // Absent when the build tells nothing.
    static String TextureCompressionType() { return Instance()->TextureCompression; }
    static String BuildTag() { return Instance()->Tag; }

protected:
    void OnLoaded() override;
};

}
