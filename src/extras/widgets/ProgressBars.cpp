#include "extras/widgets/ProgressBars.h"

#include <algorithm>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(PositionProgressBar, Component,
    FIELD(From), FIELD(To), FIELD(Target), FIELD(Targets), FIELD(UseWorldSpace))
VANTREL_TYPE(ColorPercent, Object, FIELD(Color), FIELD(Percent))
VANTREL_TYPE(NativeSpriteProgressBar, Component,
    FIELD(Foreground), FIELD(AdditionForeground), FIELD(FullSize), FIELD(ZeroSize), FIELD(FullSizePosition),
    FIELD(ZeroSizePosition), FIELD(AdditionForegroundResizeTimeout), FIELD(AdditionForegroundResizeDuration),
    FIELD(ColorShift), FIELD(Colors), FIELD(Progress), METHOD(OnChange))
VANTREL_TYPE(UUIInventoryItemProgressBinding, BooleanBinding, FIELD(DynamicSprite), FIELD(Duration))

/// Moves the targets between `From` and `To`. With the value 0 they are at `From`, and with 1 at `To`.
void PositionProgressBar::SetValue(float value) {
    _value = value;
    const auto position = From + (To - From) * std::clamp(value, 0.0f, 1.0f);
    const auto move = [&](const Link<Transform>& target) {
        if (!target) return;
        if (UseWorldSpace)
            target->SetPosition(position);
        else
            target->SetLocalPosition(position);
    };
    move(Target);
    if (!Targets) return;
    for (const auto& target : Targets) move(target);
}

/// Returns the colour of the bar for this value. For example, `Colors` contains green with the `Percent` 1, yellow with
/// 0.5 and red with 0.2. Then the bar is red up to the value 0.2, yellow up to 0.5, and green above that. The entry
/// with the highest `Percent` must be the first one. With fewer than two entries, the bar keeps its normal colour.
Color NativeSpriteProgressBar::ColorAt(float value) const {
    const auto* chosen = Colors && Colors.Count() > 1 ? Colors[0].Get() : nullptr;
    if (!chosen) return _color;
    for (const auto& each : Colors)
        if (value <= each->Percent && each->Percent < chosen->Percent) chosen = each.Get();
    return chosen->Color;
}

/// Sets the size and the position of a bar. With the value 0, these are `ZeroSize` and `ZeroSizePosition`. With 1, they
/// are `FullSize` and `FullSizePosition`.
void NativeSpriteProgressBar::Place(SpriteRenderer& bar, float value) const {
    const auto interpolate = [value](Vector2 zero, Vector2 full) {
        const auto point = zero + (full - zero) * value;
        return Vector3{point.x, point.y, 0};
    };
    bar.Node()->Transform()->SetLocalScale(interpolate(ZeroSize, FullSize));
    bar.Node()->Transform()->SetLocalPosition(interpolate(ZeroSizePosition, FullSizePosition));
}

/// Shows the new value with the bar `Foreground`. A second bar behind it (`AdditionForeground`) still shows the old
/// value and follows slowly, so that the player sees the difference.
void NativeSpriteProgressBar::SetValue(float value) {
    if (!Foreground) return;
    // `_color` is the normal colour of the bar. An animation or other code may have changed it, so read it again. But
    // while `Follow` is running, the bar may be lit up, so its present colour isn't the normal one.
    if (_following)
        StopRoutine(std::exchange(_following, Routine()));
    else
        _color = Foreground->Color;
    const float oldValue = std::exchange(_value, std::clamp(value, 0.0f, 1.0f));
    _color = ColorAt(_value);  // keeps the normal colour if `Colors` has fewer than two entries
    Foreground->Color = _color;
    Place(*Foreground, _value);
    if (IsActive()) {
        _following = Follow(oldValue, _value);
        StartRoutine(Routine(_following));
    } else if (AdditionForeground) {
        Place(*AdditionForeground, _value);
    }
}

/// The second bar can't follow slowly while this component is inactive. So finishes the change at once.
void NativeSpriteProgressBar::WhenDisabled() {
    if (_following) SetValue(_value);
}

/// Makes the first bar brighter for a moment. Then moves the second bar slowly from the old value to the new one.
Routine NativeSpriteProgressBar::Follow(float from, float to) {
    Foreground->Color = {_color.r + ColorShift.x, _color.g + ColorShift.y, _color.b + ColorShift.z, _color.a};
    co_yield New<WaitForSeconds>(AdditionForegroundResizeTimeout);
    if (Foreground) Foreground->Color = _color;
    for (float time = 0; AdditionForeground && time < AdditionForegroundResizeDuration; time += TimeCore::DeltaTime()) {
        Place(*AdditionForeground, from + (to - from) * time / AdditionForegroundResizeDuration);
        co_yield nullptr;
    }
    if (AdditionForeground) Place(*AdditionForeground, to);
    _following = {};
}

void UUIInventoryItemProgressBinding::WhenCreated() {
    for (const auto& child : Node()->Children())
        if (const auto image = child->Get<UUIImage>()) _images.push_back(image);
}
/// Called when the bound value changes. Lets `DynamicSprite` move in the new direction. All images also show this
/// direction: they are turned upside down for forwards, and have other colours for each direction.
void UUIInventoryItemProgressBinding::ApplyNewValue(bool isBackwards) {
    StopRoutines();
    if (!IsActive() || !DynamicSprite) return;
    const auto showDirection = [=](const Link<UUIImage>& image) {
        image->SetFlip(isBackwards ? FlipType::None : FlipType::Vertical);
        // In the template, the colours for backwards are preset 0, and those for forwards are preset 1.
        if (const auto colors = image->Node()->Get<HslController>()) colors->SetPreset(isBackwards ? 0 : 1);
    };
    std::for_each(_images.begin(), _images.end(), showDirection);
    showDirection(DynamicSprite);
    if (!_images.empty()) StartRoutine(SwitchSprite(isBackwards));
}
/// Moves `DynamicSprite` from image to image, forever.
Routine UUIInventoryItemProgressBinding::SwitchSprite(bool backwards) {
    const size_t count = _images.size();
    // The index is calculated modulo `count`. So adding `count - 1` leads to the previous image.
    const size_t step = backwards ? count - 1 : 1;
    for (size_t i = backwards ? count - 1 : 0;; i = (i + step) % count) {
        co_yield New<WaitForSeconds>(Duration);
        DynamicSprite->Node()->SetParent(_images[i]->Node());
        DynamicSprite->Node()->Transform()->SetLocalPosition({});
    }
}

}
