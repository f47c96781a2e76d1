#pragma once

#include "engine/math/Color.h"
#include "view/binding/families/NumericBindings.h"
#include "view/fx/Movement.h"

namespace vantrel {

class CanvasGroup;
class Graphic;
class InteractableWidget;
class LayoutElement;
class Sprite;

/// Gives a graphic one of two colours. The opacity changes too, because it is part of the colour.
class UUIColorBooleanBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIColorBooleanBinding)
    Link<Graphic> Target;
    Color True = Color::White();
    Color False = Color::White();

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Gives a graphic one of several colours. The bound property contains the index of the colour.
class UUIMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiColorBinding)
    /// If null, the binding uses the graphic of its own node.
    Link<Graphic> GraphicsReceiver;

protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiShadowColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiShadowColorBinding)
protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiSpriteBinding : public MultiValueBinding<Link<Sprite>> {
    VANTREL_OBJECT(UUIMultiSpriteBinding)
    bool KeepOriginalSize = false;

protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};

class UUIMultiSpriteDictionaryBinding : public DictionaryBinding<int32_t, Link<Sprite>> {
    VANTREL_OBJECT(UUIMultiSpriteDictionaryBinding)
    bool KeepOriginalSize = false;

protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};

/// Shows a value from 0 to 1 as a ring or a bar.
class UUIRadialProgressBinding : public NumericBinding {
    VANTREL_OBJECT(UUIRadialProgressBinding)
    /// If true, the ring fills up as the value grows. Otherwise it empties.
    bool Reverse = false;
    /// The direction in which the ring fills up.
    bool Clockwise = true;

protected:
    void Unbind() override;
    void ApplyNewValue(double value) override;
    void WhenDisabled() override { _glide.Finish(); }

private:
    Glide _glide;
    float _lastChange = -1;  // the time of the last change; -1 before the first one
};

/// Fills a bar to show a value relative to its maximum, for example the experience that is needed for the next level.
class UUIExperienceBinding : public NumericBinding {
    VANTREL_OBJECT(UUIExperienceBinding)
    /// The property with the maximum.
    BindingPath NextValue;
    /// Keeps the bar away from both ends. For example, with 0.07 the bar is filled to 7% at 0 and to 93% at the
    /// maximum.
    float Shift = 0.07f;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    FoundProperty _maximum;
};

// The game doesn't use the classes below.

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

}
