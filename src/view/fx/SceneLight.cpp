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

VANTREL_TYPE(SceneLight, Component, FIELD(Dawn))

/// The background of a screen has a dark and a bright version. Draws the bright version over the dark one, but only
/// below and beside the page with the texts and buttons. For a soft transition, it is drawn in strips, which are nearly
/// transparent at the page and become more opaque with the distance from it.
void SceneLight::ModifyMesh(UiMesh& mesh) {
    // The strips are computed from the corners of the dark picture, so it must be a plain rectangle.
    const bool isRectangle = mesh.Vertices.size() == 4;
    if (!isRectangle) return;
    const auto low = mesh.Vertices[0], high = mesh.Vertices[2];
    const auto size = high.position - low.position;
    const auto uvs = high.uv0 - low.uv0;
    // Returns a corner of a strip. `light` is 0 at the page and 1 where the picture is fully bright.
    const auto corner = [&](float x, float y, float light) {
        auto vertex = low;
        vertex.position = low.position + Vector3{x, y, 0};
        // The bright picture is the upper half of the texture.
        vertex.uv0 = {low.uv0.x + uvs.x * x / size.x, low.uv0.y + uvs.y * y / size.y + 0.5f};
        // Let the light increase slowly at first and at the end. If it increased evenly, the player would see an edge
        // where the transition begins and ends.
        vertex.color.a = static_cast<uint8_t>(255 * light * light * (3 - 2 * light));
        return vertex;
    };
    // Adds strips from the edge of the page to the edge of the screen. `from` and `end` are the positions of these two
    // edges. The first four strips form the transition from dark to bright. The last one is fully bright and fills the
    // rest.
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

/// Adapts the bright area of the background to the width of the screen and to the length of the page. If the page
/// becomes shorter, there is more free space below it, and the bright area grows smoothly into this space.
void SceneLight::EachFrameLate() {
    const auto* screen = RectTransform::Of(Node()->Parent().Get());
    if (!screen || !RectTransform::Of(Node().Get())) return;
    const float width = screen->Width();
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

/// Returns the height of the free area below the page, or 0 if there is no page. The page is the first scroll view in
/// the nodes beside the background.
float SceneLight::FreeHeight() const {
    const auto& lightRect = *RectTransform::Of(Node().Get());
    for (const auto& sibling : Node()->Parent()->Children()) {
        const auto page = sibling->GetBelow<ScrollView>();
        if (!page || !page->Content) continue;
        const auto group = page->Content->Node()->Get<LayoutGroup>();
        // The height of the content's lower edge above the lower edge of the background.
        const float contentEnd = lightRect.ToLocal().Point(page->Content->WorldCorners()[0]).y - lightRect.Rect().y;
        // The content can end with an empty margin. This margin is free too.
        const float margin = group ? static_cast<float>(group->Padding()->Bottom) : 0;
        return std::clamp(contentEnd + margin, 0.0f, lightRect.Height());
    }
    return 0;
}

}
