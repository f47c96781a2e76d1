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
    std::vector<Link<LoadedScene>> scenes;
};
State& Root() {
    static auto& state = *new State();
    return state;
}

}

VANTREL_FRAME_STEP(Reset, [] { Root() = {}; })

void Fog::WhenEnabled() { Root().active.push_back(this); }
void Fog::WhenDisabled() { std::erase(Root().active, this); }

void Fog::ShowIn(const Link<LoadedScene>& scene) { Root().scenes.push_back(scene); }

Fog::Look Fog::Now() {
    auto& [active, scenes] = Root();
    std::erase_if(scenes, [](const auto& scene) { return !scene; });
    if (scenes.empty()) return {};
    if (active.empty()) return Usual;
    const auto& own = *active.back();
    if (!(own.End > own.Start)) return {};
    return {vantrel::Color{own.Color.r, own.Color.g, own.Color.b, 1}, own.Start, own.End};
}

}
