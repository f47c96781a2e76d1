#include "engine/widgets/Shadow.h"

#include <algorithm>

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

/// Adds a copy of the vertices to `to`, moved by `distance` and in the colour of the effect.
void Shadow::AddCopy(const std::vector<UiVertex>& from, Vector2 distance, std::vector<UiVertex>& to) const {
    const Color32 color = _effectColor;
    for (auto vertex : from) {
        vertex.position = vertex.position + distance;
        const auto alpha = vertex.color.a;
        vertex.color = color;
        if (_usesGraphicAlpha) vertex.color.a = static_cast<uint8_t>(color.a * alpha / 255);
        to.push_back(vertex);
    }
}

/// Adds a coloured copy of the graphic. The copy comes first, so that it is drawn behind the graphic.
void Shadow::ModifyMesh(UiMesh& mesh) {
    std::vector<UiVertex> own, all;
    mesh.WriteStream(own);
    all.reserve(own.size() * 2);
    AddCopy(own, _effectDistance, all);
    all.insert(all.end(), own.begin(), own.end());
    mesh.ReadStream(all);
}

/// Adds four copies behind the graphic, one in each diagonal direction.
void Outline::ModifyMesh(UiMesh& mesh) {
    std::vector<UiVertex> own, all;
    mesh.WriteStream(own);
    all.reserve(own.size() * 5);
    const auto distance = EffectDistance();
    for (const Vector2 direction : {Vector2{1, 1}, {1, -1}, {-1, 1}, {-1, -1}}) AddCopy(own, distance * direction, all);
    all.insert(all.end(), own.begin(), own.end());
    mesh.ReadStream(all);
}

/// Multiplies the colour of each vertex by the colour that the gradient has at its height.
void Gradient::ModifyMesh(UiMesh& mesh) {
    if (mesh.Vertices.empty()) return;
    const auto [lowest, highest] =
        std::ranges::minmax(mesh.Vertices, {}, [](const UiVertex& vertex) { return vertex.position.y; });
    // The height is a divisor, so it must not be 0.
    const float bottom = lowest.position.y, height = std::max(highest.position.y - bottom, 1.0f);
    for (auto& vertex : mesh.Vertices)
        vertex.color = Color(vertex.color) * Lerp(_bottom, _top, (vertex.position.y - bottom) / height);
}

}
