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
    /// True if the graphic receives taps. Otherwise they go through the graphic and reach what is behind it.
    bool IsRaycastTarget() const noexcept { return _isRaycastTarget; }
    void SetRaycastTarget(bool is) noexcept { _isRaycastTarget = is; }
    /// Null if the graphic uses the default material.
    const Link<vantrel::Material>& Material() const noexcept { return _material; }
    virtual void SetMaterial(const Link<vantrel::Material>& material);
    /// Null if the graphic has a plain colour.
    virtual Link<Texture> MainTexture() const { return nullptr; }

    /// Computes the triangles again before the next frame is drawn. Call this after a change that doesn't affect the
    /// size of the graphic, for example a new colour.
    virtual void SetVerticesDirty();
    /// Computes the layout around the graphic again. Call this after a change that can affect the size of the graphic,
    /// for example a longer text.
    virtual void SetLayoutDirty();
    virtual void SetMaterialDirty();
    void SetAllDirty();

    /// Returns the rectangle of the graphic's node. If the node has none, adds one.
    RectTransform& Rectangle() const;
    /// Returns the nearest canvas on the graphic's node or above it. Returns null if there is none.
    vantrel::Canvas* Canvas() const noexcept;
    /// Returns the rectangle of the graphic's node, in the coordinates of this node.
    Rect NodeRect() const { return Rectangle().Rect(); }
    /// Returns true if the pointer hits the graphic at this point of the screen. Called only for points inside its
    /// rectangle.
    virtual bool IsHit(Vector2 screenPoint, const Camera* camera) const { return true; }

    // `IDrawing`, which draws each frame, reads the graphic through these functions.
    const UiMesh& Mesh() const noexcept { return _mesh; }
    /// Grows each time the mesh, the material or the texture changes. Then the graphic must be drawn again.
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
