#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/UiMesh.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

class Camera;
class Canvas;

/// The base class of everything that a canvas draws, such as images and texts. A graphic consists of triangles. After a
/// change, they are computed again once before the next frame is drawn.
class Graphic : public Component {
    VANTREL_OBJECT(Graphic)
public:
    vantrel::Color Color() const noexcept { return _color; }
    void SetColor(const vantrel::Color& color);
    /// The colour of the graphic is multiplied by the tint. Buttons set a tint while they are pressed.
    const vantrel::Color& Tint() const noexcept { return _tint; }
    void SetTint(const vantrel::Color& tint);
    /// True if the pointer can hit the graphic.
    bool IsRaycastTarget() const noexcept { return _isRaycastTarget; }
    void SetRaycastTarget(bool is) noexcept { _isRaycastTarget = is; }
    /// Null if the graphic uses the default material.
    const Link<vantrel::Material>& Material() const noexcept { return _material; }
    virtual void SetMaterial(const Link<vantrel::Material>& material);
    /// Null if the graphic has a plain colour.
    virtual Link<Texture> MainTexture() const { return nullptr; }

    /// Call this if the graphic looks different now, but needs no other size.
    virtual void SetVerticesDirty();
    /// Call this if the graphic may need another size.
    virtual void SetLayoutDirty();
    virtual void SetMaterialDirty();
    void SetAllDirty();

    /// Returns the rectangle of the graphic's node. If the node has none, adds one.
    RectTransform& Rectangle() const;
    /// Returns the nearest canvas on the graphic's node or above it. Returns null if there is none.
    vantrel::Canvas* Canvas() const noexcept;
    /// Returns the rectangle in which the graphic is drawn. In spite of the name, its edges aren't moved to whole
    /// pixels.
    Rect PixelAdjustedRect() const { return Rectangle().Rect(); }
    /// Returns true if the pointer hits the graphic at this point of the screen. Called only for points inside its
    /// rectangle.
    virtual bool IsHit(Vector2 screenPoint, const Camera* camera) const { return true; }

    // `IDrawing` uses these functions.
    const UiMesh& Mesh() const noexcept { return _mesh; }
    /// Grows each time the mesh, the material or the texture changes.
    uint32_t Version() const noexcept { return _version; }

protected:
    /// Adds the triangles to an empty mesh. By default, this is a rectangle with one colour.
    virtual void FillMesh(UiMesh& mesh);

    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenRectangleChanged() override;
    void WhenParentChanged() override { SetAllDirty(); }
    void WhenAnimated() override { SetAllDirty(); }

private:
    friend class MeshQueue;

    void MarkMesh();
    void MakeMesh();

    vantrel::Color _color = Color::White();
    vantrel::Color _tint = Color::White();
    bool _isRaycastTarget = true;
    Link<vantrel::Material> _material;
    UiMesh _mesh;
    uint32_t _version = 0;
    bool _isMarked = false;
};

/// The graphics whose meshes must be computed again.
class MeshQueue {
public:
    static void Add(Graphic& graphic);
    /// Computes the meshes of all graphics in the queue. Called in each frame.
    static void MakeAll();
    static void Clear();
};

}
