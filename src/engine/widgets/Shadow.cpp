#include "engine/widgets/Shadow.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"

namespace vantrel {

VANTREL_TYPE(Shadow, Component,
    FIELD(_effectColor, "EffectColor"),
    FIELD(_effectDistance, "EffectDistance"),
    FIELD(_usesGraphicAlpha, "UsesGraphicAlpha"))
VANTREL_TYPE(Outline, Shadow)
VANTREL_TYPE(Gradient, Component, FIELD(_top, "Top"), FIELD(_bottom, "Bottom"))

Link<Graphic> Shadow::Graphic() const { return Node()->Get<vantrel::Graphic>(); }

void Shadow::MarkGraphic() const {
    if (const auto graphic = Graphic()) graphic->SetVerticesDirty();
}

/// The triangles of the copies come first in the list, so that the copies are drawn behind the graphic.
void Shadow::AddCopies(UiMesh& mesh, std::initializer_list<Vector2> distances) const {
    const size_t count = mesh.Vertices.size();
    const auto ownTriangles = std::exchange(mesh.Triangles, {});
    mesh.Vertices.reserve(count * (distances.size() + 1));
    mesh.Triangles.reserve(ownTriangles.size() * (distances.size() + 1));
    for (const auto distance : distances) {
        const auto first = static_cast<uint32_t>(mesh.Vertices.size());
        for (size_t i = 0; i < count; ++i) {
            auto vertex = mesh.Vertices[i];
            vertex.position = vertex.position + distance;
            vertex.color = ColorBehind(vertex, _effectColor);
            mesh.Vertices.push_back(vertex);
        }
        // Keep the order of the triangles. `SoftwareDrawing` draws two successive triangles faster if they form a quad.
        for (const auto index : ownTriangles) mesh.Triangles.push_back(first + index);
    }
    mesh.Triangles.insert(mesh.Triangles.end(), ownTriangles.begin(), ownTriangles.end());
}

Color32 Shadow::ColorBehind(const UiVertex& vertex, Color32 color) const noexcept {
    if (_usesGraphicAlpha) color.a = static_cast<uint8_t>(color.a * vertex.color.a / 255);
    return color;
}

void Shadow::ModifyMesh(UiMesh& mesh) { AddCopies(mesh, {_effectDistance}); }

void Outline::ModifyMesh(UiMesh& mesh) {
    const auto text = Node()->Get<Text>();
    if (!text) {
        const auto [x, y] = EffectDistance();
        return AddCopies(mesh, {{x, y}, {x, -y}, {-x, y}, {-x, -y}});
    }
    constexpr float LetterPart = 1 / 18.0f;  // the width of an outline, relative to the font size
    auto outlines =
        text->OutlineVertices(static_cast<float>(text->Layout().FontSize()) / text->PixelsPerUnit() * LetterPart);
    if (outlines.empty() || outlines.size() > mesh.Vertices.size()) return;
    // All outlines come first, so that no outline covers the letter beside it.
    std::vector<uint32_t> triangles;
    triangles.reserve(outlines.size() / 4 * 6 + mesh.Triangles.size());
    const auto first = static_cast<uint32_t>(mesh.Vertices.size());
    for (uint32_t i = 0; i < outlines.size(); ++i) outlines[i].color = ColorBehind(mesh.Vertices[i], EffectColor());
    for (uint32_t i = first; i < first + outlines.size(); i += 4)
        triangles.insert(triangles.end(), {i, i + 1, i + 2, i + 2, i + 3, i});
    triangles.insert(triangles.end(), mesh.Triangles.begin(), mesh.Triangles.end());
    mesh.Triangles = std::move(triangles);
    mesh.Vertices.insert(mesh.Vertices.end(), outlines.begin(), outlines.end());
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
