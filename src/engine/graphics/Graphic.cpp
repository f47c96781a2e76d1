#include "engine/graphics/Graphic.h"

#include "base/Register.h"
#include "core/Guarded.h"
#include "engine/EngineLog.h"
#include "engine/FrameStep.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Graphic, Component,
    FIELD(_color, "Color"),
    FIELD(_isRaycastTarget, "IsRaycastTarget"),
    FIELD(_material, "Material"))

VANTREL_FRAME_STEP(Meshes, &MeshQueue::MakeAll)
VANTREL_FRAME_STEP(Reset, &MeshQueue::Clear)

namespace {

std::vector<Link<Graphic>>& ChangedGraphics() {
    static auto& marked = *new std::vector<Link<Graphic>>();
    return marked;
}

}

void MeshQueue::Add(Graphic& graphic) { ChangedGraphics().emplace_back(&graphic); }
void MeshQueue::Clear() { ChangedGraphics().clear(); }

void MeshQueue::MakeAll() {
    // Empty the queue before the loop. Graphics that change during the loop are then updated in the next frame.
    for (const auto& graphic : std::exchange(ChangedGraphics(), {}))
        if (graphic) graphic->MakeMesh();
}

RectTransform& Graphic::Rectangle() const {
    auto* rect = RectTransform::Of(Node().Get());
    return rect ? *rect : *Node()->Add<RectTransform>();
}

Canvas* Graphic::Canvas() const noexcept { return vantrel::Canvas::Of(Node().Get()); }

void Graphic::MarkMesh() {
    ++_version;
    if (_isMarked || !IsActive()) return;
    _isMarked = true;
    MeshQueue::Add(*this);
}

/// Creates the triangles of the graphic again and applies effects such as shadows.
void Graphic::MakeMesh() {
    // The next change must add the graphic to the `MeshQueue` again.
    _isMarked = false;
    // An inactive graphic needs no mesh. `WhenEnabled` will add it to the queue again.
    if (!IsActive()) return;
    ++_version;
    _mesh.Clear();
    Guarded(EngineLog, "FillMesh", this, [this] { FillMesh(_mesh); });
    Node()->EachActive<IMeshModifier>([&](IMeshModifier& modifier) {
        Guarded(EngineLog, "ModifyMesh", &ObjectOf(&modifier), [&] { modifier.ModifyMesh(_mesh); });
    });
    if (_tint != Color::White())
        for (auto& vertex : _mesh.Vertices) vertex.color = vantrel::Color(vertex.color) * _tint;
}

void Graphic::FillMesh(UiMesh& mesh) {
    const auto rect = NodeRect();
    mesh.AddQuad(rect.Min(), rect.Max(), _color, {0, 0, 1, 1});
}

void Graphic::SetColor(const vantrel::Color& color) {
    if (color == _color) return;
    _color = color;
    SetVerticesDirty();
}

void Graphic::SetTint(const vantrel::Color& tint) {
    if (tint == _tint) return;
    _tint = tint;
    SetVerticesDirty();
}

void Graphic::SetMaterial(const Link<vantrel::Material>& material) {
    if (material == _material) return;
    _material = material;
    SetMaterialDirty();
}

void Graphic::SetVerticesDirty() { MarkMesh(); }
void Graphic::SetMaterialDirty() { ++_version; }

void Graphic::SetLayoutDirty() {
    if (IsActive()) Layout::MarkForRebuild(&Rectangle());
}

void Graphic::SetAllDirty() {
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}

void Graphic::WhenEnabled() { SetAllDirty(); }
void Graphic::WhenDisabled() { Layout::MarkForRebuild(RectTransform::Of(Node().Get())); }

void Graphic::WhenRectangleChanged() {
    SetVerticesDirty();
    // The layout itself changes rectangles while it is computed. It needn't be computed again because of such a change.
    if (!Layout::IsRebuilding()) SetLayoutDirty();
}

}
