#include "engine/graphics/Fog.h"

#include <vector>

#include "base/Register.h"
#include "engine/FrameStep.h"
#include "engine/scenes/LoadedScene.h"

namespace vantrel {

VANTREL_TYPE(Fog, Component, "Engine.Fog",
    FIELD(Color),
    FIELD(Start),
    FIELD(End))

namespace {

struct State {
    std::vector<const Fog*> active;
    // The scenes that were passed to `ShowIn`. Closed scenes become null.
    std::vector<Link<LoadedScene>> scenes;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

}

VANTREL_FRAME_STEP(Reset, [] { GetState() = {}; })

void Fog::WhenEnabled() { GetState().active.push_back(this); }
void Fog::WhenDisabled() { std::erase(GetState().active, this); }

void Fog::ShowIn(const Link<LoadedScene>& scene) { GetState().scenes.push_back(scene); }

/// Returns the fog that is visible now. Returns a transparent one if no open scene has fog. Without an active `Fog`
/// component, the scenes have the `Usual` fog.
Fog::Look Fog::Now() {
    auto& [active, scenes] = GetState();
    std::erase_if(scenes, [](const auto& scene) { return !scene; });
    if (scenes.empty()) return {};
    if (active.empty()) return Usual;
    // If several components are active, use the one that was enabled last.
    const auto& own = *active.back();
    // A fog that doesn't end behind its start can't be drawn, so there is none.
    if (!(own.End > own.Start)) return {};
    // The fog is always opaque, because a transparent colour would mean that there is none.
    return {vantrel::Color{own.Color.r, own.Color.g, own.Color.b, 1}, own.Start, own.End};
}

}
