#pragma once

#include "engine/math/Color.h"
#include "extras/widgets/StateController.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/NumericBindings.h"

namespace vantrel {

class CanvasGroup;
class Graphic;
class InteractableWidget;
class LayoutElement;

/// Hides graphics by making them transparent. Their nodes stay active. Showing a graphic restores its opacity.
class HiddenGraphics {
public:
    void Show(Graphic& graphic, bool visible);

private:
    std::vector<std::pair<Link<Graphic>, float>> _alphas;
};

/// Shows or hides a graphic or a `CanvasGroup`. With `Recursive`, also shows or hides all graphics below its node.
class UUIVisibilityBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIVisibilityBinding)
    Link<Graphic> Target;
    Link<vantrel::CanvasGroup> CanvasGroup;
    bool Recursive = false;
    /// If true, hidden elements take no space in the layout.
    bool SetIgnoreLayout = false;

protected:
    void ApplyNewValue(bool newValue) override;

private:
    void Show(const SceneNode& node, bool visible);

    HiddenGraphics _graphics;
};

/// Shows several elements while the condition is true. Elements in the `Inverted` lists are visible while it is false.
class UUIMultiVisibilityBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIMultiVisibilityBinding)
    List<Link<Graphic>> GraphicList;
    List<Link<CanvasGroup>> CanvasGroups;
    /// Elements that take space in the layout only while the graphics are visible.
    List<Link<LayoutElement>> LayoutElements;
    /// Widgets that the player can use only while the graphics are visible.
    List<Link<InteractableWidget>> InteractableWidgets;
    List<Link<Graphic>> InvertedGraphicList;
    List<Link<CanvasGroup>> InvertedCanvasGroups;
    List<Link<LayoutElement>> InvertedLayoutElements;
    List<Link<InteractableWidget>> InvertedInteractableWidgets;

protected:
    void ApplyNewValue(bool newValue) override;

private:
    HiddenGraphics _graphics;
};

class UUIAlphaExternalBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIAlphaExternalBinding)
    Link<Graphic> Target;
    float From = 0;
    float To = 1;

protected:
    void ApplyNewValue(bool newValue) override;
};

class UUIMultiAlphaBinding : public MultiValueBinding<float> {
    VANTREL_OBJECT(UUIMultiAlphaBinding)
    // If both are null, the binding uses the `CanvasGroup` of its own node. If the node has none, it uses the node's
    // `Graphic`.
    Link<vantrel::CanvasGroup> CanvasGroup;
    Link<vantrel::Graphic> Graphic;

protected:
    void SetNewValue(const float& alpha) override;
};

class UUIMultipleMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultipleMultiColorBinding)
    List<Link<Graphic>> GraphicsReceivers;
    bool KeepAlpha = false;

protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiColorDictionaryBinding : public DictionaryBinding<int32_t, Color> {
    VANTREL_OBJECT(UUIMultiColorDictionaryBinding)
protected:
    void SetNewValue(const Color& color) override;
};

class UUICanvasSortingOrderBinding : public MultiValueBinding<int32_t> {
    VANTREL_OBJECT(UUICanvasSortingOrderBinding)
protected:
    void SetNewValue(const int32_t& order) override;
};

class UUIDisableBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIDisableBinding)
    Link<UUIDisableControl> UuiDisableControl;

protected:
    void ApplyNewValue(bool newValue) override;
};

class UUIMultiDisableBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIMultiDisableBinding)
    Link<UUIMultiDisableControl> UuiDisableControl;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Chooses the look of a widget. Its `StateController` has several looks, called presets, for example a red and a green
/// button. The bound property contains the index of the preset.
class UUIMultiHsvBinding : public NumericBinding {
    VANTREL_OBJECT(UUIMultiHsvBinding)
    Link<StateController> Controller;

protected:
    void ApplyNewValue(double value) override;
};

/// Like `UUIMultiHsvBinding`, but for an image that can also look disabled. While the property at `PathEnabled` is
/// false, the image has the colours of `DisabledHsl`.
class UUIMultiHsvBindingWithEnabledParam : public UUIMultiHsvBinding {
    VANTREL_OBJECT(UUIMultiHsvBindingWithEnabledParam)
    BindingPath PathEnabled;
    Vector3 DisabledHsl;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    FoundProperty _enabled;
};

/// Sets the state of a `StateController` to active while the condition is true, otherwise to normal. The controller
/// then changes the look of its widget.
class HsvBinding : public BooleanBinding {
    VANTREL_OBJECT(HsvBinding)
    Link<StateController> Target;
    bool Recursively = false;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Changes hue, saturation and lightness of its node. Each of the three values comes from a property or from a field.
class HsvColorBinding : public BaseBinding {
    VANTREL_OBJECT(HsvColorBinding)
    BindingPath PathH, PathS, PathV;
    int32_t H = 0, S = 0, V = 0;
    bool Recursively = false;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override { _h = _s = _v = {}; }
    void OnChange() override;

private:
    FoundProperty _h, _s, _v;
};

}
