#include "view/binding/toolkit/LookBindings.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/layout/LayoutElement.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Shadow.h"
#include "view/layout/InteractableWidget.h"

namespace vantrel {

#define VANTREL_CHOICE FIELD(Values), FIELD(OutOfRangeCaseIndex)
VANTREL_TYPE(UUIVisibilityBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIVisibilityBinding",
    FIELD(Target), FIELD(CanvasGroup), FIELD(Recursive), FIELD(SetIgnoreLayout))
VANTREL_TYPE(UUIMultiVisibilityBinding, BooleanBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiVisibilityBinding",
    FIELD(GraphicList), FIELD(CanvasGroups), FIELD(LayoutElements), FIELD(InteractableWidgets),
    FIELD(InvertedGraphicList), FIELD(InvertedCanvasGroups), FIELD(InvertedLayoutElements),
    FIELD(InvertedInteractableWidgets))
VANTREL_TYPE(UUIColorBooleanBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIColorBooleanBinding",
    FIELD(Target), FIELD(True), FIELD(False))
VANTREL_TYPE(UUIAlphaExternalBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIAlphaExternalBinding",
    FIELD(Target), FIELD(From), FIELD(To))
VANTREL_TYPE(UUIMultiAlphaBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UUIMultiAlphaBinding",
    VANTREL_CHOICE, FIELD(CanvasGroup), FIELD(Graphic))
VANTREL_TYPE(UUIMultiColorBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiColorBinding",
    VANTREL_CHOICE, FIELD(GraphicsReceiver))
VANTREL_TYPE(UUIMultipleMultiColorBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultipleMultiColorBinding", VANTREL_CHOICE, FIELD(GraphicsReceivers),
    FIELD(KeepAlpha))
VANTREL_TYPE(UUIMultiShadowColorBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiShadowColorBinding", VANTREL_CHOICE)
VANTREL_TYPE(UUIMultiColorDictionaryBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiColorDictionaryBinding", FIELD(Keys), VANTREL_CHOICE)
VANTREL_TYPE(UUIMultiSpriteBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiSpriteBinding",
    VANTREL_CHOICE, FIELD(KeepOriginalSize))
VANTREL_TYPE(UUIMultiSpriteDictionaryBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiSpriteDictionaryBinding", FIELD(Keys), VANTREL_CHOICE,
    FIELD(KeepOriginalSize))
VANTREL_TYPE(UUICanvasSortingOrderBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUICanvasSortingOrderBinding", VANTREL_CHOICE)
VANTREL_TYPE(UUIRadialProgressBinding, NumericBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIRadialProgressBinding",
    FIELD(Reverse), FIELD(Clockwise))
VANTREL_TYPE(UUIExperienceBinding, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIExperienceBinding",
    FIELD(NextValue), FIELD(Shift))

static void SetAlpha(Graphic& graphic, float alpha) { graphic.SetColor(graphic.Color().WithAlpha(alpha)); }

/// Hides a graphic by making it transparent, or shows it again with the opacity that it had before.
void HiddenGraphics::Show(Graphic& graphic, bool visible) {
    const auto savedAlpha = std::ranges::find(_alphas, &graphic, [](const auto& each) { return each.first.Get(); });
    const float alpha = graphic.Color().a;
    if (visible) {
        // If the graphic is already visible, keep its opacity. Otherwise restore the saved opacity. The graphic can
        // also have been transparent from the beginning. Then there is no useful opacity to restore, so make it opaque.
        if (alpha == 0)
            SetAlpha(graphic, savedAlpha != _alphas.end() && savedAlpha->second > 0 ? savedAlpha->second : 1);
        if (savedAlpha != _alphas.end()) _alphas.erase(savedAlpha);
    } else {
        if (savedAlpha == _alphas.end()) _alphas.emplace_back(&graphic, alpha);
        SetAlpha(graphic, 0);
    }
}

/// Shows or hides a node by changing the opacity of its `Graphic` and its `CanvasGroup`. With `Recursive`, also shows
/// or hides all nodes below.
void UUIVisibilityBinding::Show(const SceneNode& node, bool visible) {
    const auto graphic = node.Get<Graphic>();
    const auto group = node.Get<vantrel::CanvasGroup>();
    if (graphic) _graphics.Show(*graphic, visible);
    if (group) group->Alpha = visible ? 1 : 0;
    if (SetIgnoreLayout && (graphic || group)) {
        // While the element is hidden, the layout ignores it.
        if (const auto element = node.Get<LayoutElement>()) element->SetIgnoresLayout(!visible);
    }
    if (!Recursive) return;
    for (const auto& child : node.Children()) Show(*child, visible);
}
void UUIVisibilityBinding::ApplyNewValue(bool newValue) {
    if (Target) Show(*Target->Node(), newValue);
    if (CanvasGroup) Show(*CanvasGroup->Node(), newValue);
}

template <class T, class Do>
static void EachOf(const List<Link<T>>& list, const Do& show) {
    if (!list) return;
    for (const auto& each : list)
        if (each) show(*each);
}
/// Shows several elements while the value is true. Elements in the `Inverted` lists are visible while it is false.
void UUIMultiVisibilityBinding::ApplyNewValue(bool newValue) {
    const auto apply = [this](bool visible, const auto& graphics, const auto& groups, const auto& elements,
                              const auto& widgets) {
        EachOf(graphics, [&](Graphic& each) { _graphics.Show(each, visible); });
        EachOf(groups, [&](CanvasGroup& each) {
            each.Alpha = visible ? 1 : 0;
            each.BlocksRaycasts = visible;
            each.SetInteractable(visible);
        });
        EachOf(elements, [&](LayoutElement& each) { each.SetIgnoresLayout(!visible); });
        EachOf(widgets, [&](InteractableWidget& each) { each.SetRaycastTarget(visible); });
    };
    apply(newValue, GraphicList, CanvasGroups, LayoutElements, InteractableWidgets);
    apply(!newValue, InvertedGraphicList, InvertedCanvasGroups, InvertedLayoutElements, InvertedInteractableWidgets);
}

void UUIColorBooleanBinding::ApplyNewValue(bool newValue) {
    (Target ? Target : Node()->Get<Graphic>())->SetColor(newValue ? True : False);
}
void UUIAlphaExternalBinding::ApplyNewValue(bool newValue) {
    SetAlpha(*(Target ? Target : Node()->Get<Graphic>()), newValue ? To : From);
}
void UUIMultiAlphaBinding::SetNewValue(const float& alpha) {
    // If the template has set neither a group nor a graphic, use the group of this node, or its graphic if there is no
    // group.
    if (const auto group = CanvasGroup || Graphic ? CanvasGroup : Node()->Get<vantrel::CanvasGroup>())
        group->Alpha = alpha;
    else
        SetAlpha(*(Graphic ? Graphic : Node()->Get<vantrel::Graphic>()), alpha);
}

void UUIMultiColorBinding::SetNewValue(const Color& color) {
    (GraphicsReceiver ? GraphicsReceiver : Node()->Get<Graphic>())->SetColor(color);
}
void UUIMultipleMultiColorBinding::SetNewValue(const Color& color) {
    EachOf(GraphicsReceivers,
           [&](Graphic& each) { each.SetColor(KeepAlpha ? color.WithAlpha(each.Color().a) : color); });
}
void UUIMultiShadowColorBinding::SetNewValue(const Color& color) { Node()->Get<Shadow>()->SetEffectColor(color); }
void UUIMultiColorDictionaryBinding::SetNewValue(const Color& color) { Node()->Get<Graphic>()->SetColor(color); }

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

void UUICanvasSortingOrderBinding::SetNewValue(const int32_t& order) {
    const auto canvas = Node()->Get<Canvas>();
    canvas->OverrideSorting = true;
    canvas->SortingOrder = order;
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

}
