/*
 * Fills the folder with three clips of one second, a material and a controller that goes from
 * Start to Building by itself. No transition leads to End, so the tested code has to enter it.
 */
#pragma once

#include "view/widgets/WidgetsFixture.h"

namespace vantrel {

/// Provides the controller `Site`, whose animations show the construction of a building.
template <class TContext>
class SiteFixture : public WidgetsFixture<TContext> {
protected:
    SiteFixture() {
        // The base class depends on TContext, so its members are found only through this->.
        for (const char* clip : {"Start", "Building", "End"})
            this->folder->files[Format("{0}.yaml", clip)] = "AnimationClip: {Seconds: 1}";
        this->folder->files["Glow.yaml"] = "Material: {Shader: Glow}";
        this->folder->files["Site.yaml"] = R"(
AnimatorController:
  Layers:
    - States:
        - {Name: Start, Clip: Start, Transitions: [{To: Building, After: 1}]}
        - {Name: Building, Clip: Building}
        - {Name: End, Clip: End, Behaviours: [!AnimationStatesCallback {}]}
)";
    }
    void Run(float seconds) {
        // 50 frames make a second: Run(1.5f) plays 75.
        this->PlayFrames(seconds * 50);
    }
};

}
