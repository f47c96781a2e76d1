/*
 * Turns the progress that `Tweener` supplies into visible or audible changes. The `Play` overloads
 * store their parameters in fields and start the base class, which calls `TweenValue` with a
 * progress from 0 to 1. `TweenValue` sends it through the curve and interpolates between the two
 * stored ends. For opacity and colour, the base class interpolates, and a subclass writes the
 * result to a component that it looked up in `WhenCreated`.
 */
#include "view/fx/Tweens.h"

#include "base/Register.h"
#include "core/MathHelper.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/graphics/Graphic.h"
#include "engine/layout/RectTransform.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(TweenPosition, Tweener, FIELD(UseWorldPosition))
VANTREL_TYPE(UUITweenPosition, TweenPosition, FIELD(UseAnchoredPosition))
VANTREL_TYPE(TweenRotation, Tweener)
VANTREL_TYPE(AlphaTweener, Tweener, FIELD(AlphaFrom), FIELD(AlphaTo))
VANTREL_TYPE(UUITweenAlpha, AlphaTweener, FIELD(DisableOnInvisible))
VANTREL_TYPE(UUITweenCanvasGroupAlpha, AlphaTweener)
VANTREL_TYPE(ColorTweener, Tweener, FIELD(ColorFrom), FIELD(ColorTo))
VANTREL_TYPE(UUITweenSpriteRendererColor, ColorTweener)
VANTREL_TYPE(TweenMixer, Tweener,
    FIELD(Mixer), FIELD(ExposedParameter), FIELD(VolumeFrom), FIELD(VolumeTo), FIELD(FromCurrent))

void TweenPosition::Play(Vector3 to, bool useWorldPosition) {
    // Set this before `Play`, because `Play` can already apply the first value before it returns.
    UseWorldPosition = useWorldPosition;
    Play(to);
}

void TweenPosition::Play(float duration, Vector3 to, bool useWorldPosition) {
    UseWorldPosition = useWorldPosition;
    Play(duration, to);
}

void TweenPosition::Play(float duration, Vector3 from, Vector3 to, bool useWorldPosition) {
    UseWorldPosition = useWorldPosition;
    Play(duration, from, to);
}

void TweenPosition::TweenValue(float progress) {
    const auto position = Lerp(From, To, GetEvaluatedValue(progress));
    if (UseWorldPosition)
        Node()->Transform()->SetPosition(position);
    else
        Node()->Transform()->SetLocalPosition(position);
}

void UUITweenPosition::TweenValue(float progress) {
    auto* rectangle = UseAnchoredPosition ? RectTransform::Of(Node().Get()) : nullptr;
    if (!rectangle) return TweenPosition::TweenValue(progress);
    rectangle->SetAnchoredPosition(Vector2::Of(Lerp(From, To, GetEvaluatedValue(progress))));
}

void TweenRotation::TweenValue(float progress) {
    // Each angle is interpolated as a plain number, so the turn doesn't take the shorter way. With
    // a linear curve, 350 to 10 passes 180 halfway, while 350 to 370 turns by only 20 degrees.
    Node()->Transform()->SetLocalAngles(Lerp(From, To, GetEvaluatedValue(progress)));
}

void AlphaTweener::Play(float from, float to) {
    AlphaFrom = from;
    AlphaTo = to;
    Play();
}

void AlphaTweener::Play(float from, float to, float duration) {
    Duration = duration;
    Play(from, to);
}

void AlphaTweener::TweenValue(float progress) {
    // `Start` skips `ValidTarget` for inactive nodes, and `Reset` and `TweenImmediately` come here
    // directly. This check lets `SetAlpha` use its target without testing for null.
    if (ValidTarget()) SetAlpha(Lerp(AlphaFrom, AlphaTo, GetEvaluatedValue(progress)));
}

void UUITweenAlpha::WhenCreated() {
    _graphic = Node()->Get<Graphic>();
    if (_graphic) return;
    if (const auto renderer = Node()->Get<Renderer>()) _material = renderer->Material();
}

void UUITweenAlpha::SetAlpha(float alpha) {
    if (_graphic)
        _graphic->SetColor(_graphic->Color().WithAlpha(alpha));
    else
        _material->SetMainColor(_material->MainColor().WithAlpha(alpha));
    // Deactivating the node here runs `WhenDisabled` in the middle of a step. On an inactive node,
    // `Play` jumps to the end value, so a tween from 0 to 1 sets 1 and activates the node at once.
    if (DisableOnInvisible) Node()->SetActive(!MathHelper::IsZero(alpha));
}

void UUITweenCanvasGroupAlpha::WhenCreated() { _group = Node()->Get<CanvasGroup>(); }
void UUITweenCanvasGroupAlpha::SetAlpha(float alpha) { _group->Alpha = alpha; }

void ColorTweener::Play(const Color& from, const Color& to) {
    ColorFrom = from;
    ColorTo = to;
    Play();
}

void ColorTweener::Play(const Color& from, const Color& to, float duration) {
    Duration = duration;
    Play(from, to);
}

void ColorTweener::TweenValue(float progress) {
    if (ValidTarget()) SetColor(Lerp(ColorFrom, ColorTo, GetEvaluatedValue(progress)));
}

void UUITweenSpriteRendererColor::WhenCreated() { _renderer = Node()->Get<SpriteRenderer>(); }
void UUITweenSpriteRendererColor::SetColor(const Color& color) { _renderer->Color = color; }

/// Prepares the start value of the animation. If `FromCurrent` is true, this is the current value of the mixer. Returns
/// false if the mixer or the name of its parameter isn't set.
bool TweenMixer::TakeStart() {
    if (!Mixer || String::IsNullOrEmpty(ExposedParameter)) return false;
    // If the mixer returns no value, `VolumeFrom` stays as it is. `PlayReverse` doesn't call
    // `TakeStart`, so it returns to the value stored last.
    if (FromCurrent) VolumeFrom = Mixer->GetFloat(ExposedParameter).value_or(VolumeFrom);
    return true;
}

void TweenMixer::WhenEnabled() {
    // The start value is taken here for every `RunType`. With `OnStart`, the delayed start uses
    // this value.
    if (TakeStart()) Tweener::WhenEnabled();
}

void TweenMixer::Play() {
    if (TakeStart()) Tweener::Play();
}

void TweenMixer::Run(const String& parameter, const Link<AudioMixer>& mixer, float to, float transitionTime) {
    Mixer = mixer;
    ExposedParameter = parameter;
    VolumeTo = to;
    Duration = transitionTime;
    FromCurrent = ResetOnDisable = true;
    Play();
}

void TweenMixer::TweenValue(float progress) {
    // With -80 to 0 and a curve value of 1.1, this writes 8. A clamped interpolation would stop at
    // 0.
    if (Mixer && !String::IsNullOrEmpty(ExposedParameter))
        Mixer->SetFloat(ExposedParameter, LerpUnclamped(VolumeFrom, VolumeTo, GetEvaluatedValue(progress)));
}

}
