#pragma once

#include "engine/graphics/UiMesh.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Lets the scene behind a screen come into the light below the end of the page, where nothing has to be read. The
/// upper half of its texture shows it so.
class SceneLight : public Implements<Component, IMeshModifier> {
    VANTREL_OBJECT(SceneLight)
    /// How far it is from the dark to the light.
    float Dawn = 320;
    /// Of the pages.
    float PageWidth = 1100;

    void ModifyMesh(UiMesh& mesh) override;

private:
    void WhenEnabled() override { _height = 0; }
    void EachFrameLate() override;
    /// How much is free at the lower edge, at most all.
    float FreeHeight() const;

    float _height = 0;  // that is lit
    float _width = 0;   // that can be seen
};

}
