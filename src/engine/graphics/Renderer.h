#pragma once

#include <vector>

#include "base/List.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Sprite.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Base of what shows something in the world, outside of all canvases.
class Renderer : public Component {
    VANTREL_OBJECT(Renderer)
public:
    /// Higher ones are on top, unless they are opaque: of those the nearer is. Canvases in the world lie over those of
    /// their own order.
    int32_t SortingOrder = 0;

    /// Others may use them too.
    const List<Link<vantrel::Material>>& SharedMaterials() const noexcept { return _materials; }
    void SetSharedMaterials(const List<Link<vantrel::Material>>& materials);
    /// The first; absent when it has none.
    Link<vantrel::Material> SharedMaterial() const;
    void SetSharedMaterial(const Link<vantrel::Material>& material) { SetFirst(material, false); }

    /// The first one, for itself alone: when it is asked for first, a copy takes the place of the shared one.
    Link<vantrel::Material> Material();
    void SetMaterial(const Link<vantrel::Material>& material) { SetFirst(material, true); }

    /// Those that are active, in the order in which they became so.
    static const std::vector<Renderer*>& AllActive() noexcept;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    void SetFirst(const Link<vantrel::Material>& material, bool isOwn);

    List<Link<vantrel::Material>> _materials = List<Link<vantrel::Material>>::New();
    bool _isOwn = false;  // a copy of the node shares it again
};

/// Has the mesh that the renderer of its node shows.
class MeshFilter final : public Component {
    VANTREL_OBJECT(MeshFilter)
    Link<vantrel::Mesh> Mesh;
};

class MeshRenderer final : public Renderer {
    VANTREL_OBJECT(MeshRenderer)
};

class SpriteRenderer final : public Renderer {
    VANTREL_OBJECT(SpriteRenderer)
    Link<vantrel::Sprite> Sprite;
    vantrel::Color Color = vantrel::Color::White();
    bool FlipX = false;
    bool FlipY = false;
};

}
