#include "view/fx/SceneLight.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/Graphic.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"
#include "view/fx/Movement.h"

namespace vantrel {

VANTREL_TYPE(SceneLight, Component, nullptr, FIELD(Dawn))

/// Replaces the rectangle by strips beside and below the page. They become brighter with the distance from the page.
void SceneLight::ModifyMesh(UiMesh& mesh) {
    // Only a plain rectangle can be replaced.
    if (mesh.Vertices.size() != 4) return;
    const auto low = mesh.Vertices[0], high = mesh.Vertices[2];
    const auto size = high.position - low.position;
    const auto uvs = high.uv0 - low.uv0;
    const auto corner = [&](float x, float y, float light) {
        auto vertex = low;
        vertex.position = low.position + Vector3{x, y, 0};
        // The bright picture is the upper half of the texture.
        vertex.uv0 = {low.uv0.x + uvs.x * x / size.x, low.uv0.y + uvs.y * y / size.y + 0.5f};
        // The transition begins and ends softly.
        vertex.color.a = static_cast<uint8_t>(255 * light * light * (3 - 2 * light));
        return vertex;
    };
    // Draws several strips from `from` to `end`. They become brighter along the way.
    const auto addStrips = [&](float from, float end, auto add) {
        constexpr int32_t Steps = 4;
        const float dawnWidth = end < from ? -Dawn : Dawn;
        for (int32_t step = 0; step <= Steps; ++step) {
            const auto stripStart = [&](int32_t i) {
                return i > Steps ? end : from + dawnWidth * static_cast<float>(i) / Steps;
            };
            const auto limit = [&](float place) { return dawnWidth < 0 ? std::max(place, end) : std::min(place, end); };
            const float start = limit(stripStart(step)), stripEnd = limit(stripStart(step + 1));
            if (start == stripEnd) continue;
            add(start, stripEnd, std::min((start - from) / dawnWidth, 1.0f),
                std::min((stripEnd - from) / dawnWidth, 1.0f));
        }
    };
    if (_shownHeight > 0)
        addStrips(_shownHeight, 0, [&](float y, float lower, float light, float nextLight) {
            mesh.AddQuad({corner(0, lower, nextLight), corner(0, y, light), corner(size.x, y, light),
                          corner(size.x, lower, nextLight)});
        });
    for (const float side : {-0.5f, 0.5f})
        if (_width > PageWidth)
            addStrips(size.x / 2 + side * PageWidth, size.x / 2 + side * _width,
                  [&](float x, float farther, float light, float nextLight) {
                      mesh.AddQuad({corner(x, 0, light), corner(x, size.y, light), corner(farther, size.y, nextLight),
                                    corner(farther, 0, nextLight)});
                  });
}

/// Follows the lower end of the page smoothly, because its content can become longer or shorter.
void SceneLight::EachFrameLate() {
    const auto* page = RectTransform::Of(Node()->Parent().Get());
    if (!page || !RectTransform::Of(Node().Get())) return;
    const float width = page->Width();
    const float oldWidth = std::exchange(_width, width);
    if (width != oldWidth) Node()->Get<Graphic>()->SetVerticesDirty();
    const float freeHeight = FreeHeight(), difference = freeHeight - _shownHeight;
    if (std::abs(difference) < 1) return;
    Movement::ReportAnimation();
    // If the remaining difference is small, jump to the final height.
    const bool canJump = !Movement::IsOn() || std::abs(difference) < 4;
    _shownHeight =
        canJump ? freeHeight : _shownHeight + difference * std::min(TimeCore::UnscaledDeltaTime() * 12, 1.0f);
    Node()->Get<Graphic>()->SetVerticesDirty();
}

/// Returns the height of the area below the content of the page. The page is the first scroll view beside this node.
float SceneLight::FreeHeight() const {
    const auto& lightRect = *RectTransform::Of(Node().Get());
    for (const auto& sibling : Node()->Parent()->Children()) {
        const auto page = sibling->GetBelow<ScrollView>();
        if (!page || !page->Content) continue;
        const auto group = page->Content->Node()->Get<LayoutGroup>();
        // The distance from the lower end of this node to the lower left corner of the content.
        const float contentEnd = lightRect.ToLocal().Point(page->Content->WorldCorners()[0]).y - lightRect.Rect().y;
        // The padding below the content also counts as free space.
        return std::clamp(contentEnd + (group ? static_cast<float>(group->Padding()->Bottom) : 0), 0.0f,
                          lightRect.Height());
    }
    return 0;
}

}
