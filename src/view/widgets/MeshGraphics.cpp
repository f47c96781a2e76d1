#include "view/widgets/MeshGraphics.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

VANTREL_TYPE(CustomFrame, Shadow, "Assets.Mobile.View.Common.CustomFrame")
VANTREL_TYPE(UUIMeshHolder, Graphic, "Assets.Mobile.View.Common.UUIMeshHolder", FIELD(TargetMesh))

/// Adds a frame of four rectangles around the graphic.
void CustomFrame::ModifyMesh(UiMesh& mesh) {
    const auto inner = Graphic()->PixelAdjustedRect();
    const auto distance = EffectDistance();
    // Use the colour from the middle of the texture.
    Vector2 uv{0.5f, 0.5f};
    if (mesh.Vertices.size() >= 4) uv = (mesh.Vertices[0].uv0 + mesh.Vertices[2].uv0) * 0.5f;
    const Color32 color = EffectColor();
    const auto add = [&](float left, float bottom, float right, float top) {
        // With a negative distance, the frame lies inside the graphic.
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

/// Draws a mesh as large as the rectangle allows, without changing the aspect of the mesh.
void UUIMeshHolder::FillMesh(UiMesh& mesh) {
    if (!TargetMesh) return;
    // The origin of the mesh is drawn at the pivot of the rectangle. If there is a gap between the origin and the mesh,
    // the gap needs space too, so include it in the size.
    const auto min = TargetMesh->Min(), max = TargetMesh->Max();
    const float width = std::max(max.x, 0.0f) - std::min(min.x, 0.0f),
                height = std::max(max.y, 0.0f) - std::min(min.y, 0.0f);
    if (width <= 0 || height <= 0) return;
    const auto rect = PixelAdjustedRect();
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
