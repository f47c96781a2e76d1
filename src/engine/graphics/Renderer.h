#pragma once

#include <vector>

#include "base/List.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Sprite.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// The base class of components that show something in the world, outside of canvases.
class Renderer : public Component {
    VANTREL_OBJECT(Renderer)
public:
    /// Things with higher values are drawn over those with lower values. If a canvas has the same value as a renderer,
    /// the canvas is drawn on top.
    int32_t SortingOrder = 0;

    /// The materials of this renderer. Other renderers can use the same objects, so a change to such a material is also
    /// visible there.
    const List<Link<vantrel::Material>>& SharedMaterials() const noexcept { return _materials; }
    /// Returns the first material. Returns null if there is none.
    Link<vantrel::Material> SharedMaterial() const;
    void SetSharedMaterial(const Link<vantrel::Material>& material) { SetFirst(material, IsShared); }

    /// Returns the first material, so that you can change it. At the first call, the shared material is replaced by a
    /// copy that only this renderer uses.
    Link<vantrel::Material> Material();
    void SetMaterial(const Link<vantrel::Material>& material) { SetFirst(material, IsOwn); }

    /// Returns the active renderers in the order in which they were enabled. They are drawn in this order if nothing
    /// else, such as `SortingOrder`, decides about it.
    static const std::vector<Renderer*>& AllActive() noexcept;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    static constexpr bool IsShared = false, IsOwn = true;
    void SetFirst(const Link<vantrel::Material>& material, bool isOwn);

    List<Link<vantrel::Material>> _materials = List<Link<vantrel::Material>>::New();
    /// True if only this renderer uses the first material. A copied node begins with false, because it shares the
    /// material with the original.
    bool _isOwn = false;
};

/// Contains the mesh that the renderer of its node shows.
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
