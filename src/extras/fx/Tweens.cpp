/*
 * Animates the sizes and colors of nodes. A size tween blends `From` and `To` in `SizeAt` and
 * writes the result to the rectangle of its node. A color tween looks up its target once in
 * `WhenCreated`, and `SetColor` uses it without a check, so `ValidTarget` must be true before that
 * call.
 */
#include "extras/fx/Tweens.h"

#include "base/Register.h"
#include "engine/graphics/Graphic.h"
#include "engine/layout/Axis.h"
#include "engine/layout/RectTransform.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(SizeTweener, Tweener)
VANTREL_TYPE(UUITweenSize, SizeTweener)
VANTREL_TYPE(UUITweenSizeDelta, SizeTweener)
VANTREL_TYPE(UUITweenColor, ColorTweener)
VANTREL_TYPE(UUITweenRendererColor, ColorTweener)

void SizeTweener::Play(float newDuration) {
    // `Duration` keeps this value, so it also applies to later calls without an argument.
    Duration = newDuration;
    Play();
}

void SizeTweener::PlayReverse(float newDuration) {
    Duration = newDuration;
    PlayReverse();
}

bool SizeTweener::ValidTarget() const { return RectTransform::Of(Node().Get()) != nullptr; }

Vector2 SizeTweener::SizeAt(float progress) const { return Vector2::Of(Lerp(From, To, GetEvaluatedValue(progress))); }

void UUITweenSize::TweenValue(float progress) {
    auto* rectangle = RectTransform::Of(Node().Get());
    if (!rectangle) return;
    const auto size = SizeAt(progress);
    rectangle->SetSize(HorizontalAxis, size.x);
    rectangle->SetSize(VerticalAxis, size.y);
}

void UUITweenSizeDelta::TweenValue(float progress) {
    // With anchors 300 apart, a `SizeDelta` of 20 gives a width of 320.
    if (auto* rectangle = RectTransform::Of(Node().Get())) rectangle->SetSizeDelta(SizeAt(progress));
}

void UUITweenColor::WhenCreated() { _graphic = Node()->Get<Graphic>(); }
void UUITweenColor::SetColor(const Color& color) { _graphic->SetColor(color); }

void UUITweenRendererColor::WhenCreated() {
    if (const auto renderer = Node()->Get<Renderer>()) _material = renderer->Material();
}
void UUITweenRendererColor::SetColor(const Color& color) { _material->SetMainColor(color); }

}
