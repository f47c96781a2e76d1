/*
 * Keeps the list of active renderers and manages each renderer's first material. Both setters and
 * `Material()` go through `SetFirst`, so the material and its `_isOwn` flag change together.
 */
#include "engine/graphics/Renderer.h"

#include "base/Register.h"
#include "engine/FrameStep.h"

namespace vantrel {

VANTREL_TYPE(Renderer, Component, FIELD(_materials, "Materials"), FIELD(SortingOrder))
VANTREL_TYPE(MeshFilter, Component, FIELD(Mesh))
VANTREL_TYPE(MeshRenderer, Renderer)
VANTREL_TYPE(SpriteRenderer, Renderer, FIELD(Sprite), FIELD(Color), FIELD(FlipX), FIELD(FlipY))

static std::vector<Renderer*>& ActiveRenderers() {
    // Never deleted, so the list is still valid while other static objects are destroyed at exit.
    static auto& active = *new std::vector<Renderer*>();
    return active;
}

VANTREL_FRAME_STEP(Reset, [] { ActiveRenderers().clear(); })

const std::vector<Renderer*>& Renderer::AllActive() noexcept { return ActiveRenderers(); }
void Renderer::WhenEnabled() { ActiveRenderers().push_back(this); }
void Renderer::WhenDisabled() { std::erase(ActiveRenderers(), this); }

Link<vantrel::Material> Renderer::SharedMaterial() const {
    return _materials.IsNullOrEmpty() ? Link<vantrel::Material>() : _materials[0];
}

void Renderer::SetFirst(const Link<vantrel::Material>& material, bool isOwn) {
    // An empty list has no index 0 to write to.
    if (_materials.IsNullOrEmpty()) _materials = List<Link<vantrel::Material>>{nullptr};
    _materials[0] = material;
    _isOwn = isOwn;
}

Link<vantrel::Material> Renderer::Material() {
    const auto shared = SharedMaterial();
    // Copies once: `_isOwn` then stays true until `SetSharedMaterial` clears it.
    if (shared && !_isOwn) SetFirst(shared->Copy(), IsOwn);
    return SharedMaterial();
}

}
