#include "engine/widgets/Shadow.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Shadow, Component, "Engine.Shadow",
    FIELD(_effectColor, "EffectColor"),
    FIELD(_effectDistance, "EffectDistance"),
    FIELD(_usesGraphicAlpha, "UsesGraphicAlpha"))
VANTREL_TYPE(Outline, Shadow, "Engine.Outline")
VANTREL_TYPE(Gradient, Component, "Engine.Gradient", FIELD(_top, "Top"), FIELD(_bottom, "Bottom"))

Link<Graphic> Shadow::Graphic() const { return Node()->Get<vantrel::Graphic>(); }

void Shadow::MarkGraphic() const {
    if (const auto graphic = Graphic()) graphic->SetVerticesDirty();
}

/// Adds a coloured copy of the graphic for each distance. The triangles of the copies come first in the list, so that
/// the copies are drawn behind the graphic.
void Shadow::AddCopies(UiMesh& mesh, std::initializer_list<Vector2> distances) const {
    const size_t count = mesh.Vertices.size();
    const auto ownTriangles = std::exchange(mesh.Triangles, {});
    mesh.Vertices.reserve(count * (distances.size() + 1));
    mesh.Triangles.reserve(ownTriangles.size() * (distances.size() + 1));
    const Color32 color = _effectColor;
    for (const auto distance : distances) {
        const auto first = static_cast<uint32_t>(mesh.Vertices.size());
        for (size_t i = 0; i < count; ++i) {
            auto vertex = mesh.Vertices[i];
            vertex.position = vertex.position + distance;
            const auto alpha = vertex.color.a;
            vertex.color = color;
            if (_usesGraphicAlpha) vertex.color.a = static_cast<uint8_t>(color.a * alpha / 255);
            mesh.Vertices.push_back(vertex);
        }
        // Keep the order of the triangles. `SoftwareDrawing` draws two successive triangles faster if they form a quad.
        for (const auto index : ownTriangles) mesh.Triangles.push_back(first + index);
    }
    mesh.Triangles.insert(mesh.Triangles.end(), ownTriangles.begin(), ownTriangles.end());
}

void Shadow::ModifyMesh(UiMesh& mesh) { AddCopies(mesh, {_effectDistance}); }

/// Adds four copies behind the graphic, one in each diagonal direction.
void Outline::ModifyMesh(UiMesh& mesh) {
    const auto [x, y] = EffectDistance();
    AddCopies(mesh, {{x, y}, {x, -y}, {-x, y}, {-x, -y}});
}

/// Multiplies the colour of each vertex by the colour that the gradient has at its height.
void Gradient::ModifyMesh(UiMesh& mesh) {
    if (mesh.Vertices.empty()) return;
    const auto [lowest, highest] =
        std::ranges::minmax(mesh.Vertices, {}, [](const UiVertex& vertex) { return vertex.position.y; });
    // A graphic without a height would cause a division by 0 below.
    const float bottom = lowest.position.y, height = std::max(highest.position.y - bottom, 1.0f);
    for (auto& vertex : mesh.Vertices)
        vertex.color = Color(vertex.color) * Lerp(_bottom, _top, (vertex.position.y - bottom) / height);
}

}
