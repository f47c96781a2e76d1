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

/// Makes graphics unseen without switching their nodes off. What they had of opacity comes back.
class HiddenGraphics {
public:
    void Show(Graphic& graphic, bool visible);

private:
    std::vector<std::pair<Link<Graphic>, float>> _alphas;
};

/// Shows or hides a graphic or a group, and with `Recursive` all below it.
class UUIVisibilityBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIVisibilityBinding)
    Link<Graphic> Target;
    Link<vantrel::CanvasGroup> CanvasGroup;
    bool Recursive = false;
    /// What is hidden takes no place either.
    bool SetIgnoreLayout = false;

protected:
    void ApplyNewValue(bool newValue) override;

private:
    void Show(const SceneNode& node, bool visible);

    HiddenGraphics _graphics;
};

/// The same for several, those of the `Inverted` lists the other way round.
class UUIMultiVisibilityBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIMultiVisibilityBinding)
    List<Link<Graphic>> GraphicList;
    List<Link<CanvasGroup>> CanvasGroups;
    /// Take a place only while the others are seen.
    List<Link<LayoutElement>> LayoutElements;
    /// Can be touched only while the others are seen.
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

/// Two colours, and how opaque.
class UUIColorBooleanBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIColorBooleanBinding)
    Link<Graphic> Target;
    Color True = Color::White();
    Color False = Color::White();

protected:
    void ApplyNewValue(bool newValue) override;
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
    // Those of its own node if absent.
    Link<vantrel::CanvasGroup> CanvasGroup;
    Link<vantrel::Graphic> Graphic;

protected:
    void SetNewValue(const float& alpha) override;
};

/// One of several colours.
class UUIMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiColorBinding)
    /// That of its own node if absent.
    Link<Graphic> GraphicsReceiver;

protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultipleMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultipleMultiColorBinding)
    List<Link<Graphic>> GraphicsReceivers;
    bool KeepAlpha = false;

protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiShadowColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiShadowColorBinding)
protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiColorDictionaryBinding : public DictionaryBinding<int32_t, Color> {
    VANTREL_OBJECT(UUIMultiColorDictionaryBinding)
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

class UUICanvasSortingOrderBinding : public MultiValueBinding<int32_t> {
    VANTREL_OBJECT(UUICanvasSortingOrderBinding)
protected:
    void SetNewValue(const int32_t& order) override;
};

/// A part from 0 to 1 as a filled ring or bar.
class UUIRadialProgressBinding : public NumericBinding {
    VANTREL_OBJECT(UUIRadialProgressBinding)
    /// Fills it; otherwise it is emptied.
    bool Reverse = false;
    /// Of round ones.
    bool Clockwise = true;

protected:
    void Unbind() override;
    void ApplyNewValue(double value) override;
    void WhenDisabled() override { _glide.Finish(); }

private:
    Glide _glide;
    float _lastChange = -1;  // a time; below 0 before the first value
};

/// A value out of a maximum, kept away from both ends.
class UUIExperienceBinding : public NumericBinding {
    VANTREL_OBJECT(UUIExperienceBinding)
    BindingPath NextValue;
    float Shift = 0.07f;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    FoundProperty _maximum;
};

}
