#pragma once

#include "engine/graphics/UiMesh.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Brightens the scene behind a screen where the screen shows no text, that is, below and beside the page. The bright
/// picture is the upper half of the texture.
class SceneLight : public Implements<Component, IMeshModifier> {
    VANTREL_OBJECT(SceneLight)
    /// The width of the transition from dark to bright, in units of the user interface.
    float Dawn = 320;
    /// The width of the pages, in units of the user interface.
    float PageWidth = 1100;

    void ModifyMesh(UiMesh& mesh) override;

private:
    void WhenEnabled() override { _shownHeight = 0; }
    void EachFrameLate() override;
    /// Returns the height of the free area below the page.
    float FreeHeight() const;

    float _shownHeight = 0;  // of the bright area
    float _width = 0;   // the visible width
};

}
