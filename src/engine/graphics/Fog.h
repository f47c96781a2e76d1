#pragma once

#include "engine/math/Color32.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class LoadedScene;

/// Makes things in the world fade with their distance from the camera. Canvases aren't affected. There is fog while a
/// scene with fog is open. A scene can contain this component to change the look of the fog. If there are several, the
/// last one counts.
class Fog final : public Component {
    VANTREL_OBJECT(Fog)
public:
    struct Look {
        Color32 color;  // transparent if there is no fog
        /// Distances from the camera. The fog begins at `start`. From `end` on, only fog is visible.
        float start = 0, end = 0;
        bool operator==(const Look&) const noexcept = default;
    };
    static constexpr Look Usual{{128, 128, 128}, 0, 300};

    vantrel::Color Color = Usual.color;
    float Start = Usual.start;
    float End = Usual.end;

    /// Shows fog until this scene is closed.
    static void ShowIn(const Link<LoadedScene>& scene);
    static Look Now();

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

}
