#pragma once

#include "engine/math/Color32.h"
#include "extras/widgets/StateController.h"
#include "view/fx/Tweener.h"

namespace vantrel {

class Material;
class Renderer;
class Texture;

/// A component whose hue, saturation and lightness can be changed. The units of these three values depend on the
/// component. `ImageWithHSL` uses percentages and `RendererHsvControl` uses factors.
class IHsvChangeable : public Interface {
public:
    virtual Vector3 CurrentHsv() const = 0;
    virtual void SetHsv(Vector3 value) = 0;
    virtual void ResetHsv() = 0;
};

class HslHelper {
public:
    // Conversions between values from 0 to 1 and the usual units: -180 to 180 degrees for the hue, -100 to 100 for the
    // others.
    static float HueTo360(float part);
    static float HueFrom360(float degrees);
    static float SaturationOrLightnessTo100(float part);
    static float SaturationOrLightnessFrom100(float value);

    /// Changes a colour. `hsl.x` changes the hue by degrees. `hsl.y` changes the saturation and `hsl.z` the lightness,
    /// both by -100 to 100 percent.
    static Color32 Shift(Color32 color, Vector3 hsl);
    /// Returns a copy of a texture with changed colours. Later calls with the same parameters return the same copy.
    static Link<Texture> Shift(const Link<Texture>& texture, Vector3 hsl);
};

class TweenHsv : public Tweener {
    VANTREL_OBJECT(TweenHsv)
public:
    using Tweener::Play;
    /// Changes the colours smoothly from the current ones to `to`.
    void Play(float duration, Vector3 to) override;
    void TweenValue(float progress) override;

protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_target); }

private:
    Link<IHsvChangeable> _target;
};

/// Shows states, such as "active" or "disabled", by changing the colours of its node.
class HslController : public StateController {
    VANTREL_OBJECT(HslController)
    /// Describes how the colours of a preset change in a state. By default, they become grey in the state "disabled".
    class HsvState : public Object {
        VANTREL_OBJECT(HsvState)
        VANTREL_NESTED_ENUM(HsvAddMode, int32_t, Absolute = 0, Relative = 1, Multiply = 2)
        Vector3 Hsv{0, 1, 1};
        HsvAddMode HMode = HsvAddMode::Absolute;
        HsvAddMode SMode = HsvAddMode::Absolute;
        HsvAddMode VMode = HsvAddMode::Absolute;

        HsvState() = default;
        HsvState(Vector3 hsv, HsvAddMode h, HsvAddMode s, HsvAddMode v) : Hsv(hsv), HMode(h), SMode(s), VMode(v) {}
        Vector3 Apply(Vector3 preset) const;
    };
    /// The variants of the colours from which `SetPreset` chooses. Each has a hue, a saturation and a lightness. If the
    /// list is empty, the original colours of the node are the only preset.
    List<Vector3> Presets;
    Ref<HsvState> Active = New<HsvState>(Vector3{0, 0, 10}, HsvState::HsvAddMode::Relative,
                                         HsvState::HsvAddMode::Absolute, HsvState::HsvAddMode::Absolute);
    Ref<HsvState> Disabled = New<HsvState>(Vector3{0, -100, 0}, HsvState::HsvAddMode::Relative,
                                           HsvState::HsvAddMode::Absolute, HsvState::HsvAddMode::Relative);
    float TweenDuration = 0.1f;
    bool ResetStateOnDisable = false;

    void SetPreset(int32_t index) override;
    void SetState(ChangeableState state) override;
    void SetPresetAndForceTweenState(int32_t index, bool tween) override;
    void SetStateAndForceTweenState(ChangeableState state, bool tween) override;
    /// Immediately shows the colours of the current preset and state. Without this call, a new preset or state is shown
    /// just before the next frame is drawn.
    void Execute();

protected:
    void WhenCreated() override;
    void WhenEnabled() override { Execute(); }
    void WhenDisabled() override;
    void EachFrameLate() override {
        if (_isDirty) Execute();
    }

private:
    Link<IHsvChangeable> _target;
    Link<TweenHsv> _tween;
    bool _isDirty = false;
    bool _isTween = false;
};

/// Changes the colours of renderers. Other objects can use the same material, so each renderer gets its own copy while
/// its colours are changed.
class RendererHsvControl : public Implements<Component, IHsvChangeable> {
    VANTREL_OBJECT(RendererHsvControl)
    /// The material that each renderer gets a copy of while its colours are changed. If null, it is the original
    /// material of the renderer.
    Link<Material> MaterialSource;
    Link<Renderer> Target;
    List<Link<Renderer>> Targets;
    String CustomHsvParamName = "_HSV";

    /// The value for unchanged colours: 0 degrees of hue, and the factor 1 for saturation and lightness.
    static constexpr Vector3 Default{0, 1, 1};
    Vector3 CurrentHsv() const override { return _hsv; }
    void SetHsv(Vector3 value) override;
    void ResetHsv() override { SetHsv(Default); }

private:
    struct Replaced {
        Link<Renderer> renderer;
        Link<Material> before, shifted;
    };
    void Replace(const Link<Renderer>& renderer);

    Vector3 _hsv = Default;
    std::vector<Replaced> _replaced;
};

class IRenderersHolder : public Interface {
public:
    virtual List<Link<Renderer>> GetRenders() const = 0;
};
class RenderersHolder : public Implements<Component, IRenderersHolder> {
    VANTREL_OBJECT(RenderersHolder)
    List<Link<Renderer>> Renderers = List<Link<Renderer>>::New();
    List<Link<Renderer>> GetRenders() const override { return Renderers; }
};

}
