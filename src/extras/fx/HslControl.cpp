#include "extras/fx/HslControl.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "engine/math/Lerp.h"

namespace vantrel {

static constinit Logger Log("HslController");

VANTREL_TYPE(TweenHsv, Tweener)
VANTREL_TYPE(HslController::HsvState, Object, FIELD(Hsv), FIELD(HMode), FIELD(SMode), FIELD(VMode))
VANTREL_TYPE(HslController, StateController,
    FIELD(Presets), FIELD(Active), FIELD(Disabled), FIELD(TweenDuration), FIELD(ResetStateOnDisable), METHOD(SetPreset))
VANTREL_TYPE(RendererHsvControl, Component,
    FIELD(MaterialSource), FIELD(Target), FIELD(Targets), FIELD(CustomHsvParamName))
VANTREL_TYPE(RenderersHolder, Component, FIELD(Renderers))

float HslHelper::HueTo360(float part) {
    const float degrees = std::nearbyint(part * 360);
    return part <= 0.5f ? degrees : degrees - 360;
}
float HslHelper::HueFrom360(float degrees) { return (degrees > 0 ? degrees : degrees + 360) / 360; }
float HslHelper::SaturationOrLightnessTo100(float part) { return std::nearbyint(part * 100); }
float HslHelper::SaturationOrLightnessFrom100(float value) { return std::nearbyint(value) / 100; }

namespace {

struct HslColor {
    float hue = 0;         // 0 to 6 for the whole colour circle
    float saturation = 0;  // 0 to 1
    float lightness = 0;   // 0 to 1
};

/// Converts a colour to hue, saturation and lightness.
HslColor ToHsl(const Color& color) {
    const auto [low, high] = std::minmax({color.r, color.g, color.b});
    const float range = high - low;
    HslColor hsl;
    hsl.lightness = (high + low) / 2;
    // Grey has neither a hue nor a saturation.
    if (range <= 0) return hsl;
    hsl.saturation = range / (1 - std::abs(2 * hsl.lightness - 1));
    // On the colour circle, red is at 0, green at 2 and blue at 4. The largest of the three amounts decides to which of
    // these colours the hue is nearest. The other two amounts decide the distance. For example, orange is (1, 0.5, 0),
    // so it is 0.5 away from red towards green.
    if (high == color.r)
        hsl.hue = (color.g - color.b) / range;
    else if (high == color.g)
        hsl.hue = (color.b - color.r) / range + 2;
    else
        hsl.hue = (color.r - color.g) / range + 4;
    return hsl;
}

/// Converts a colour back to red, green and blue.
Color ToRgb(const HslColor& hsl, float opacity) {
    // Returns the amount of red, green or blue in the colour. In this function, the colour circle has 12 steps instead
    // of 6: red is at 0, green at 4 and blue at 8. `offset` turns the circle so that the requested colour is at 0. So
    // `distance` is the way from there to the hue. The amount is largest at 0 and 12, which are the same place, and
    // smallest on the opposite side, at 6.
    const auto amount = [&](float offset) {
        // `fmod` returns a negative number if the hue is negative, so add the whole circle.
        const float distance = std::fmod(std::fmod(hsl.hue * 2 + offset, 12.0f) + 12, 12.0f);
        const float largestDifference = hsl.saturation * std::min(hsl.lightness, 1 - hsl.lightness);
        return hsl.lightness - largestDifference * std::clamp(std::min(distance - 3, 9 - distance), -1.0f, 1.0f);
    };
    const float red = 0, green = 8, blue = 4;
    return Color{amount(red), amount(green), amount(blue), opacity};
}

}

Color32 HslHelper::Shift(Color32 from, Vector3 hsl) {
    // A negative percentage moves a value towards 0, a positive one towards 1.
    const auto shift = [](float part, float percent) {
        const float by = percent / 100;
        return std::clamp(by < 0 ? part * (1 + by) : part + (1 - part) * by, 0.0f, 1.0f);
    };
    const Color color = from;
    auto shifted = ToHsl(color);
    shifted.hue += hsl.x / 60;  // the whole colour circle is 360 degrees or 6
    // Grey stays grey, because it has no hue.
    const bool isGrey = shifted.saturation <= 0;
    if (!isGrey) shifted.saturation = shift(shifted.saturation, hsl.y);
    shifted.lightness = shift(shifted.lightness, hsl.z);
    return ToRgb(shifted, color.a);
}

/// Remembers the copies that are still used, because many things show the same texture in the same colours.
Link<Texture> HslHelper::Shift(const Link<Texture>& texture, Vector3 hsl) {
    if (!texture || hsl == Vector3()) return texture;
    struct Shifted {
        Weak<Texture> source;
        uint32_t version;
        Vector3 hsl;
        Weak<Texture> result;
    };
    static auto& knownCopies = *new std::vector<Shifted>();
    std::erase_if(knownCopies, [](const Shifted& copy) { return !copy.source.Lock() || !copy.result.Lock(); });
    for (const auto& copy : knownCopies)
        if (copy.source.Lock().Get() == texture.Get() && copy.version == texture->Version() && copy.hsl == hsl)
            return copy.result.Lock();
    const auto shifted = New<Texture>(texture->Width(), texture->Height());
    std::ranges::transform(texture->Pixels(), shifted->Row(0),
                           [&](Color32 pixel) { return pixel.a ? Shift(pixel, hsl) : pixel; });
    knownCopies.push_back({texture.Get(), texture->Version(), hsl, shifted});
    return shifted;
}

void TweenHsv::WhenCreated() { _target = Node()->Get<IHsvChangeable>(); }
void TweenHsv::Play(float duration, Vector3 to) {
    if (_target) From = _target->CurrentHsv();
    Tweener::Play(duration, to);
}
void TweenHsv::TweenValue(float progress) {
    if (_target) _target->SetHsv(Lerp(From, To, GetEvaluatedValue(progress)));
}

/// Changes the hue, saturation and lightness of a preset for this state. Each of the three values has its own mode:
/// `Absolute` replaces it by the value in `Hsv`, `Relative` adds the value in `Hsv`, and `Multiply` multiplies by it.
Vector3 HslController::HsvState::Apply(Vector3 preset) const {
    const auto change = [](HsvAddMode mode, float value, float by) {
        if (mode == HsvAddMode::Absolute) return by;
        return mode == HsvAddMode::Relative ? value + by : value * by;
    };
    return {change(HMode, preset.x, Hsv.x), change(SMode, preset.y, Hsv.y), change(VMode, preset.z, Hsv.z)};
}

void HslController::WhenCreated() {
    _target = Node()->Get<IHsvChangeable>();
    if (!_target) throw InvalidOperationException("HsvController not initialized");
    _tween = Node()->GetOrAdd<TweenHsv>();
    if (!Presets || Presets.Count() == 0) Presets = List<Vector3>{_target->CurrentHsv()};
    Execute();
}

void HslController::WhenDisabled() {
    if (ResetStateOnDisable) SetStateAndForceTweenState(ChangeableState::Normal, /*tween=*/false);
}

void HslController::SetPreset(int32_t index) {
    if (index < 0 || index >= Presets.Count())
        return Log.WarnFormat("ParamIndex is out of range! [value={0}] [count={1}]", index, Presets.Count());
    CurrentPresetIndex = index;
    // Don't show the new colours yet. `EachFrameLate` shows all changes of a frame together.
    _isDirty = true;
}
void HslController::SetPresetAndForceTweenState(int32_t index, bool tween) {
    if (index == CurrentPresetIndex || index < 0 || index >= Presets.Count()) return;
    SetPreset(index);
    _isTween = tween;
}
void HslController::SetState(ChangeableState state) {
    if (state == State()) return;
    StoreState(state);
    _isDirty = true;
}
void HslController::SetStateAndForceTweenState(ChangeableState state, bool tween) {
    if (state == State()) return;
    SetState(state);
    _isTween = tween;
}

/// If the state is `Active` or `Disabled`, the settings of this state first change these colours. For example, a
/// disabled button becomes grey.
void HslController::Execute() {
    if (!_target) return;
    const bool isAnimated = std::exchange(_isTween, false);
    _isDirty = false;
    const bool hasPreset = CurrentPresetIndex >= 0 && CurrentPresetIndex < Presets.Count();
    auto hsv = hasPreset ? Presets[CurrentPresetIndex] : _target->CurrentHsv();
    if (State() == ChangeableState::Active && Active) hsv = Active->Apply(hsv);
    if (State() == ChangeableState::Disabled && Disabled) hsv = Disabled->Apply(hsv);
    // An earlier animation would overwrite the new colours, so stop it.
    _tween->Stop();
    if (isAnimated)
        _tween->Play(TweenDuration, hsv);
    else
        _target->SetHsv(hsv);
}

/// Gives the renderer its own copy of a material, so that only the colours of this renderer change. `SetHsv` restores
/// the original material later.
void RendererHsvControl::Replace(const Link<Renderer>& renderer) {
    if (!renderer) return;
    const auto original = renderer->SharedMaterial();
    auto source = MaterialSource ? MaterialSource : original;
    if (!source) source = New<Material>();
    const auto shifted = source->Copy();
    // If `MaterialSource` is set, the copy has the colour and the texture of `MaterialSource`. Replace them by those of
    // the original material, so that the object still looks like itself.
    if (original) {
        shifted->SetMainColor(original->MainColor());
        shifted->SetMainTexture(original->MainTexture());
    }
    _replaced.push_back({renderer, original, shifted});
    renderer->SetSharedMaterial(shifted);
}

/// Changes the colours of the renderers. The value `Default` means unchanged colours, so the renderers get their
/// original materials back.
void RendererHsvControl::SetHsv(Vector3 value) {
    _hsv = value;
    if (value == Default) {
        for (const auto& [renderer, original, shifted] : std::exchange(_replaced, {}))
            // Don't replace a material that other code has set in the meantime.
            if (renderer && renderer->SharedMaterial() == shifted) renderer->SetSharedMaterial(original);
        return;
    }
    if (_replaced.empty()) {
        Replace(Target);
        if (Targets)
            for (const auto& renderer : Targets) Replace(renderer);
    }
    // `value.y` and `value.z` are factors, but `Shift` needs percentages. For example, the factor 0.7 becomes -30.
    const Vector3 hsl{value.x, (value.y - 1) * 100, (value.z - 1) * 100};
    for (const auto& [renderer, original, shifted] : _replaced) {
        // A shader can change the colours itself by this value. Our software renderer ignores it, so also change the
        // colour and the texture.
        shifted->SetVector(CustomHsvParamName, {value.x, value.y, value.z, 1});
        if (!original) continue;
        shifted->SetMainColor(HslHelper::Shift(original->MainColor(), hsl));
        shifted->SetMainTexture(HslHelper::Shift(original->MainTexture(), hsl));
    }
}

}
