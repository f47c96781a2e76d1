#include "extras/widgets/MeshGraphics.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

VANTREL_TYPE(CustomFrame, Shadow)
VANTREL_TYPE(UUIMeshHolder, Graphic, FIELD(TargetMesh))

/// Adds a frame around the graphic. The frame consists of four rectangles, one for each side.
void CustomFrame::ModifyMesh(UiMesh& mesh) {
    const auto inner = Graphic()->NodeRect();
    const auto distance = EffectDistance();
    // The frame is drawn with the texture of the graphic. To give the whole frame a single colour, use only one point
    // of the texture, in the middle of the graphic.
    Vector2 uv{0.5f, 0.5f};
    if (mesh.Vertices.size() >= 4) uv = (mesh.Vertices[0].uv0 + mesh.Vertices[2].uv0) * 0.5f;
    const Color32 color = EffectColor();
    const auto add = [&](float left, float bottom, float right, float top) {
        // A negative `EffectDistance` draws the frame inside the graphic. Then `left` can be greater than `right`, and
        // `bottom` greater than `top`.
        if (left > right) std::swap(left, right);
        if (bottom > top) std::swap(bottom, top);
        mesh.AddQuad({left, bottom}, {right, top}, color, {uv.x, uv.y, uv.x, uv.y});
    };
    const float left = inner.x, right = inner.x + inner.width, bottom = inner.y, top = inner.y + inner.height;
    add(left - distance.x, bottom - distance.y, left, top + distance.y);
    add(right, bottom - distance.y, right + distance.x, top + distance.y);
    add(left, top, right, top + distance.y);
    add(left, bottom - distance.y, right, bottom);
}

/// Draws the mesh as large as possible in the rectangle of the node. Keeps the ratio of the mesh's width to its height.
void UUIMeshHolder::FillMesh(UiMesh& mesh) {
    if (!TargetMesh) return;
    // The point (0, 0) of the mesh is always drawn at the pivot of the rectangle. An empty space between this point and
    // the mesh also needs room in the rectangle, so it counts as a part of the size. For example, a mesh from x = 2 to
    // x = 5 has the width 5.
    const auto min = TargetMesh->Min(), max = TargetMesh->Max();
    const float width = std::max(max.x, 0.0f) - std::min(min.x, 0.0f),
                height = std::max(max.y, 0.0f) - std::min(min.y, 0.0f);
    if (width <= 0 || height <= 0) return;
    const auto rect = NodeRect();
    const float scale = std::min(rect.width / width, rect.height / height);
    const auto& data = TargetMesh->Data();
    for (size_t i = 0; i < data.Vertices.size(); ++i) {
        UiVertex vertex;
        vertex.position = data.Vertices[i] * scale;
        vertex.color = Color();
        if (!data.Uvs.empty()) vertex.uv0 = data.Uvs[i];
        mesh.Vertices.push_back(vertex);
    }
    mesh.Triangles = data.Triangles;
}

}
