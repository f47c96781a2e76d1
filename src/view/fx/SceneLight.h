#pragma once

#include "engine/graphics/UiMesh.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Brightens the background picture of a screen. The picture is dark behind the page with the texts and buttons. Below
/// and beside this page, it becomes bright. The texture contains the dark picture in its lower half and the bright one
/// in its upper half.
class SceneLight : public Implements<Component, IMeshModifier> {
    VANTREL_OBJECT(SceneLight)
    /// The distance from the page at which the picture is fully bright, in units of the user interface.
    float Dawn = 900;
    /// The width of the pages, in units of the user interface.
    float PageWidth = 1100;

    void ModifyMesh(UiMesh& mesh) override;

private:
    void WhenEnabled() override { _shownHeight = 0; }
    void EachFrameLate() override;
    float FreeHeight() const;

    float _shownHeight = 0;  // the height of the bright area below the page
    float _width = 0;        // the width of the screen
};

}
