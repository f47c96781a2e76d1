#include "view/fx/SceneLight.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/Graphic.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"
#include "view/fx/Movement.h"

namespace vantrel {

VANTREL_TYPE(SceneLight, Component, nullptr, FIELD(Dawn))

void SceneLight::ModifyMesh(UiMesh& mesh) {
    if (mesh.Vertices.size() != 4 || _height <= 0) return;
    const auto low = mesh.Vertices[0], high = mesh.Vertices[2];
    const float whole = high.position.y - low.position.y;
    const auto corner = [&](const UiVertex& side, float height) {
        auto vertex = side;
        vertex.position.y = low.position.y + height;
        vertex.uv0.y = low.uv0.y + (high.uv0.y - low.uv0.y) * height / whole + 0.5f;
        const float light = std::clamp((_height - height) / Dawn, 0.0f, 1.0f);
        vertex.color.a = static_cast<uint8_t>(255 * light * light * (3 - 2 * light));
        return vertex;
    };
    constexpr int32_t Steps = 4;
    float from = 0;
    for (int32_t step = 0; step <= Steps; ++step) {
        const float to = _height - Dawn * (1 - static_cast<float>(step) / Steps);
        if (to <= from) continue;
        mesh.AddQuad({corner(low, from), corner(low, to), corner(high, to), corner(high, from)});
        from = to;
    }
}

void SceneLight::EachFrameLate() {
    const float free = FreeHeight(), way = free - _height;
    if (std::abs(way) < 1) return;
    Movement::Note();
    const bool isThere = !Movement::IsOn() || std::abs(way) < 4;
    _height = isThere ? free : _height + way * std::min(TimeCore::UnscaledDeltaTime() * 12, 1.0f);
    Node()->Get<Graphic>()->SetVerticesDirty();
}

float SceneLight::FreeHeight() const {
    const auto& own = *RectTransform::Of(Node().Get());
    for (const auto& sibling : Node()->Parent()->Children()) {
        const auto page = sibling->GetBelow<ScrollView>();
        if (!page || !page->Content) continue;
        const auto group = page->Content->Node()->Get<LayoutGroup>();
        const float end = own.ToLocal().Point(page->Content->WorldCorners()[0]).y - own.Rect().y;
        return std::clamp(end + (group ? static_cast<float>(group->Padding()->Bottom) : 0), 0.0f, own.Height());
    }
    return 0;
}

}
