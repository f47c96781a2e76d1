#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/UiMesh.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

class Camera;
class Canvas;

/// Base of what a canvas draws: images, texts. It is drawn as triangles in its rectangle; when something changes, these
/// are made anew once before the next drawing.
class Graphic : public Component {
    VANTREL_OBJECT(Graphic)
public:
    vantrel::Color Color() const noexcept { return _color; }
    void SetColor(const vantrel::Color& color);
    /// By which it is multiplied for a while, as by a button that is pressed.
    const vantrel::Color& Tint() const noexcept { return _tint; }
    void SetTint(const vantrel::Color& tint);
    /// Whether pointers hit it.
    bool IsRaycastTarget() const noexcept { return _isRaycastTarget; }
    void SetRaycastTarget(bool is) noexcept { _isRaycastTarget = is; }
    /// Absent for that of all graphics.
    const Link<vantrel::Material>& Material() const noexcept { return _material; }
    virtual void SetMaterial(const Link<vantrel::Material>& material);
    /// Absent for plain colour.
    virtual Link<Texture> MainTexture() const { return nullptr; }

    /// It is another picture in the same place.
    virtual void SetVerticesDirty();
    /// It may want another size.
    virtual void SetLayoutDirty();
    virtual void SetMaterialDirty();
    void SetAllDirty();

    /// Of its node; every graphic has one.
    RectTransform& Rectangle() const;
    /// That it is drawn on: the nearest above or on its node. Null when there is none.
    vantrel::Canvas* Canvas() const noexcept;
    /// Its rectangle, with edges on whole pixels where the canvas wants that.
    Rect PixelAdjustedRect() const { return Rectangle().Rect(); }
    /// Whether a pointer within its rectangle hits it, at a point of the screen.
    virtual bool IsHit(Vector2 screenPoint, const Camera* camera) const { return true; }

    // For those who draw it.
    const UiMesh& Mesh() const noexcept { return _mesh; }
    /// Grows with each new mesh, material or texture.
    uint32_t Version() const noexcept { return _version; }

protected:
    /// Adds its triangles to an empty mesh. Without anything else it is one coloured rectangle.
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

/// The graphics whose mesh is to be made anew.
class MeshQueue {
public:
    static void Add(Graphic& graphic);
    // The steps of a frame.
    static void MakeAll();
    static void Clear();
};

}
