#include "view/fx/Movement.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/TimeCore.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(AppearEffect, Component, "Assets.Mobile.View.Common.AppearEffect",
    FIELD(Scale), FIELD(Offset), FIELD(Duration))
VANTREL_TYPE(PressShade, Component, "Assets.Mobile.View.Common.PressShade", FIELD(Part))
VANTREL_TYPE(PressEffect, Component, "Assets.Mobile.View.Common.PressEffect", FIELD(Scale), FIELD(Duration))

bool Movement::IsOn() {
    return AppModel::IsActive() && AppModel::Settings().AnimationEnabled() != SettingState::Disabled;
}

void AppearEffect::WhenEnabled() {
    const auto* rect = RectTransform::Of(Node().Get());
    _place = rect ? rect->AnchoredPosition() : Vector2();
    if (!Movement::IsOn()) return;
    Show(0);
    StartRoutine(Run());
}

void AppearEffect::WhenDisabled() { Show(1); }

Routine AppearEffect::Run() {
    for (float time = 0; time < Duration; time += TimeCore::UnscaledDeltaTime()) {
        Show(time / Duration);
        co_yield nullptr;
    }
    Show(1);
}

void AppearEffect::Show(float progress) {
    const float left = (1 - progress) * (1 - progress), scale = 1 + (Scale - 1) * left;
    Node()->Transform()->SetLocalScale({scale, scale, scale});
    if (Offset == Vector2()) return;
    if (auto* rect = RectTransform::Of(Node().Get())) rect->SetAnchoredPosition(_place + Offset * left);
}

void PressShade::OnPointerDown(PointerEvent&) {
    Restore();
    for (const auto& sprite : Node()->GetAllBelow<SpriteRenderer>()) {
        auto& color = sprite->Color;
        _colors.emplace_back(sprite, color);
        color = Color(color.r * Part, color.g * Part, color.b * Part, color.a);
    }
}

void PressShade::Restore() {
    for (const auto& [sprite, color] : std::exchange(_colors, {}))
        if (sprite) sprite->Color = color;
}

void PressEffect::WhenDisabled() {
    if (_run) Node()->Transform()->SetLocalScale({1, 1, 1});
    _run = {};
}

void PressEffect::GoTo(float scale) {
    if (!Movement::IsOn()) return;
    if (_run) StopRoutine(_run);
    _run = Run(scale);
    StartRoutine(_run);
}

Routine PressEffect::Run(float to) {
    const float from = Node()->Transform()->LocalScale().x;
    for (float time = 0; time < Duration; time += TimeCore::UnscaledDeltaTime()) {
        const float scale = from + (to - from) * time / Duration;
        Node()->Transform()->SetLocalScale({scale, scale, scale});
        co_yield nullptr;
    }
    Node()->Transform()->SetLocalScale({to, to, to});
}

}
