#pragma once

#include "engine/math/Color32.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class LoadedScene;

/// Sets the colour and the distances of the fog. Fog hides things in the world that are far from the camera, but not
/// canvases. Fog is visible while a scene that was passed to `ShowIn` is open. If several `Fog` components are active,
/// the one that was enabled last is used. If none is active, the fog looks like `Usual`.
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
