#pragma once

#include "engine/math/Color.h"
#include "view/binding/families/NumericBindings.h"

namespace vantrel {

class CanvasGroup;
class Graphic;
class LayoutElement;
class Sprite;

/// Makes graphics unseen without switching their nodes off, and the others of `Inverted` the other way round. What they
/// had of opacity comes back.
class UUIMultiVisibilityBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIMultiVisibilityBinding)
    List<Link<Graphic>> GraphicList;
    List<Link<CanvasGroup>> CanvasGroups;
    List<Link<Graphic>> InvertedGraphicList;
    List<Link<CanvasGroup>> InvertedCanvasGroups;
    /// Those unseen take no place either.
    bool SetIgnoreLayout = false;

protected:
    void ApplyNewValue(bool newValue) override;

private:
    void Show(const List<Link<Graphic>>& graphics, bool visible);
    void Show(const List<Link<CanvasGroup>>& groups, bool visible);

    std::vector<std::pair<Link<Graphic>, float>> _alphas;  // of those hidden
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
protected:
    void SetNewValue(const float& alpha) override;
};

/// One of several colours for the graphic of its node, or for others.
class UUIMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiColorBinding)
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

/// Whether the widget of its node can be used.
class UUIButtonDisableHsvBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIButtonDisableHsvBinding)
protected:
    void ApplyNewValue(bool newValue) override;
};

/// A part from 0 to 1 as a filled ring or bar.
class UUIRadialProgressBinding : public NumericBinding {
    VANTREL_OBJECT(UUIRadialProgressBinding)
    /// Fills it; otherwise it is emptied.
    bool Reverse = false;

protected:
    void ApplyNewValue(double value) override;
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
