#pragma once

#include "engine/math/Color32.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class LoadedScene;

/// Lets things in the world fade with their distance from the camera, what canvases show excepted. It is there while a
/// scene that wants it is open; one that wants another look has such a component, of which the last counts.
class Fog final : public Component {
    VANTREL_OBJECT(Fog)
public:
    struct Look {
        Color32 color;  // clear for no fog
        /// Distances: from where on it is seen, and from where on nothing else is.
        float start = 0, end = 0;
        bool operator==(const Look&) const noexcept = default;
    };
    static constexpr Look Usual{{128, 128, 128}, 0, 300};

    vantrel::Color Color = Usual.color;
    float Start = Usual.start;
    float End = Usual.end;

    /// Until that scene is closed.
    static void ShowIn(const Link<LoadedScene>& scene);
    static Look Now();

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

}
