#include "view/binding/LookBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/graphics/Renderer.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Shadow.h"
#include "view/widgets/IActivityStateSwitch.h"

namespace vantrel {

VANTREL_TYPE(UUIColorBooleanBinding, BooleanBinding, FIELD(Target), FIELD(True), FIELD(False))
VANTREL_TYPE(UUIMultiColorBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(GraphicsReceiver))
VANTREL_TYPE(UUIMultiShadowColorBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(UUIMultiSpriteBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(KeepOriginalSize))
VANTREL_TYPE(UUIMultiSpriteDictionaryBinding, PropertyBinding,
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(KeepOriginalSize))
VANTREL_TYPE(UUIRadialProgressBinding, NumericBinding, FIELD(Reverse), FIELD(Clockwise))
VANTREL_TYPE(UUIExperienceBinding, NumericBinding, FIELD(NextValue), FIELD(Shift))
VANTREL_TYPE(UUIMultiAngleBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Target))
VANTREL_TYPE(MultiSpriteNativeBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(SpriteMultiColorBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(SpriteReceiver))
VANTREL_TYPE(UUIDisableHsvBinding, BooleanBinding, FIELD(TargetForDisable), FIELD(Recursively))
VANTREL_TYPE(UUIButtonDisableHsvBinding, UUIDisableHsvBinding)

void UUIColorBooleanBinding::ApplyNewValue(bool newValue) {
    (Target ? Target : Node()->Get<Graphic>())->SetColor(newValue ? True : False);
}

void UUIMultiColorBinding::SetNewValue(const Color& color) {
    (GraphicsReceiver ? GraphicsReceiver : Node()->Get<Graphic>())->SetColor(color);
}
void UUIMultiShadowColorBinding::SetNewValue(const Color& color) { Node()->Get<Shadow>()->SetEffectColor(color); }

/// Shows a sprite. With `keepOriginalSize`, the image gets the size of the sprite.
static void ShowSprite(const Link<SceneNode>& node, const Link<Sprite>& sprite, bool keepOriginalSize) {
    const auto image = node->Get<Image>();
    image->SetSprite(sprite);
    if (keepOriginalSize && sprite) image->SetNativeSize();
}
void UUIMultiSpriteBinding::SetNewValue(const Link<Sprite>& sprite) { ShowSprite(Node(), sprite, KeepOriginalSize); }
void UUIMultiSpriteDictionaryBinding::SetNewValue(const Link<Sprite>& sprite) {
    ShowSprite(Node(), sprite, KeepOriginalSize);
}

void UUIRadialProgressBinding::Unbind() {
    NumericBinding::Unbind();
    // The binding may show the progress of another object next. Show the first value of this object without an
    // animation.
    _lastChange = -1;
}

/// Moves the end of the ring or bar to the new value. The first value and very small changes are shown at once.
/// Careful: the ring is full at 0 and empty at 1, unless the template sets `Reverse`. `Controls/ProgressBar` does this.
void UUIRadialProgressBinding::ApplyNewValue(double value) {
    static constexpr float MinSeconds = 0.2f, MaxSeconds = 1, SmallestStep = 3;
    const float newAmount = Reverse ? static_cast<float>(value) : 1 - static_cast<float>(value);
    const auto image = Node()->Get<Image>();
    image->SetFillsClockwise(Clockwise);
    const auto& size = RectTransform::Of(Node().Get())->Rect();
    // Estimate the distance that the end of the ring or bar moves on the screen.
    const float step = std::abs(newAmount - image->FillAmount()) * std::max(size.width, size.height);
    const float now = TimeCore::UnscaledTime(), lastChange = std::exchange(_lastChange, now);
    // The movement takes as long as the time since the last change. If changes come regularly, the ring never stops.
    const float seconds =
        lastChange < 0 || step < SmallestStep ? 0 : std::clamp(now - lastChange, MinSeconds, MaxSeconds);
    _glide.GoTo(*this, image->FillAmount(), newAmount, seconds, [image](float filled) {
        if (image) image->SetFillAmount(filled);
    });
}

void UUIExperienceBinding::RegisterPaths() {
    NumericBinding::RegisterPaths();
    RegisterPath(NextValue);
}
void UUIExperienceBinding::Bind() {
    NumericBinding::Bind();
    _maximum = Follow(NextValue);
}
void UUIExperienceBinding::Unbind() {
    NumericBinding::Unbind();
    _maximum = {};
}
void UUIExperienceBinding::ApplyNewValue(double value) {
    const double maximum = PropertiesHelper::GetNumber(_maximum);
    // `Shift` keeps the bar away from both ends. For example, with 0.07 the bar goes from 7% to 93%.
    if (maximum > 0) Node()->Get<Image>()->SetFillAmount(static_cast<float>(value / maximum * (1 - 2 * Shift) + Shift));
}

void UUIMultiAngleBinding::SetNewValue(const Vector3& angles) {
    (Target ? Target : Node()->Transform())->SetLocalAngles(angles);
}

void MultiSpriteNativeBinding::SetNewValue(const Link<Sprite>& sprite) {
    Node()->Get<SpriteRenderer>()->Sprite = sprite;
}
void SpriteMultiColorBinding::SetNewValue(const Color& color) {
    if (!SpriteReceiver) SpriteReceiver = Node()->Get<SpriteRenderer>();
    SpriteReceiver->Color = color;
}

/// Makes a node look enabled or disabled. With `recursively`, does this for all nodes below it too.
static void Switch(const SceneNode& node, bool active, bool recursively) {
    if (const auto state = node.Get<IActivityStateSwitch>()) state->SwitchState(active);
    if (!recursively) return;
    for (const auto& child : node.Children()) Switch(*child, active, /*recursively=*/true);
}

void UUIDisableHsvBinding::ApplyNewValue(bool newValue) {
    Switch(*Node(), newValue, Recursively);
    if (TargetForDisable) TargetForDisable->SetEnabled(newValue);
}
void UUIButtonDisableHsvBinding::ApplyNewValue(bool newValue) {
    UUIDisableHsvBinding::ApplyNewValue(newValue);
    if (const auto widget = Node()->Get<Selectable>()) widget->SetInteractable(newValue);
}

}
