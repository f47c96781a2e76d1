#include "view/binding/toolkit/LookBindings.h"

#include "base/Register.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

#define VANTREL_CHOICE FIELD(Values), FIELD(OutOfRangeCaseIndex)
VANTREL_TYPE(UUIMultiVisibilityBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiVisibilityBinding",
    FIELD(GraphicList), FIELD(CanvasGroups), FIELD(InvertedGraphicList), FIELD(InvertedCanvasGroups), FIELD(SetIgnoreLayout))
VANTREL_TYPE(UUIColorBooleanBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIColorBooleanBinding",
    FIELD(Target), FIELD(True), FIELD(False))
VANTREL_TYPE(UUIAlphaExternalBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIAlphaExternalBinding",
    FIELD(Target), FIELD(From), FIELD(To))
VANTREL_TYPE(UUIMultiAlphaBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UUIMultiAlphaBinding", VANTREL_CHOICE)
VANTREL_TYPE(UUIMultiColorBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiColorBinding",
    VANTREL_CHOICE, FIELD(GraphicsReceivers), FIELD(KeepAlpha))
VANTREL_TYPE(UUIMultiColorDictionaryBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiColorDictionaryBinding", FIELD(Keys), VANTREL_CHOICE)
VANTREL_TYPE(UUIMultiSpriteBinding, PropertyBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiSpriteBinding",
    VANTREL_CHOICE, FIELD(KeepOriginalSize))
VANTREL_TYPE(UUIMultiSpriteDictionaryBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIMultiSpriteDictionaryBinding", FIELD(Keys), VANTREL_CHOICE,
    FIELD(KeepOriginalSize))
VANTREL_TYPE(UUICanvasSortingOrderBinding, PropertyBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUICanvasSortingOrderBinding", VANTREL_CHOICE)
VANTREL_TYPE(UUIButtonDisableHsvBinding, BooleanBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIButtonDisableHsvBinding")
VANTREL_TYPE(UUIRadialProgressBinding, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIRadialProgressBinding",
    FIELD(Reverse))
VANTREL_TYPE(UUIExperienceBinding, NumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIExperienceBinding",
    FIELD(NextValue), FIELD(Shift))

static void SetAlpha(Graphic& graphic, float alpha) {
    auto color = graphic.Color();
    color.a = alpha;
    graphic.SetColor(color);
}

void UUIMultiVisibilityBinding::Show(const List<Link<Graphic>>& graphics, bool visible) {
    if (!graphics) return;
    for (const auto& graphic : graphics) {
        if (!graphic) continue;
        const auto hidden = std::find_if(_alphas.begin(), _alphas.end(), [&](const auto& each) { return each.first == graphic; });
        if (visible && hidden != _alphas.end()) {
            SetAlpha(*graphic, hidden->second);
            _alphas.erase(hidden);
        } else if (!visible && hidden == _alphas.end()) {
            _alphas.emplace_back(graphic, graphic->Color().a);
            SetAlpha(*graphic, 0);
        }
        if (const auto element = SetIgnoreLayout ? graphic->Node()->Get<LayoutElement>() : nullptr)
            element->SetIgnoresLayout(!visible);
    }
}

void UUIMultiVisibilityBinding::Show(const List<Link<CanvasGroup>>& groups, bool visible) {
    if (!groups) return;
    for (const auto& group : groups) {
        if (!group) continue;
        group->Alpha = visible ? 1 : 0;
        group->BlocksRaycasts = visible;
        group->SetInteractable(visible);
        if (const auto element = SetIgnoreLayout ? group->Node()->Get<LayoutElement>() : nullptr)
            element->SetIgnoresLayout(!visible);
    }
}

void UUIMultiVisibilityBinding::ApplyNewValue(bool newValue) {
    Show(GraphicList, newValue);
    Show(CanvasGroups, newValue);
    Show(InvertedGraphicList, !newValue);
    Show(InvertedCanvasGroups, !newValue);
}

void UUIColorBooleanBinding::ApplyNewValue(bool newValue) {
    (Target ? Target : Node()->Get<Graphic>())->SetColor(newValue ? True : False);
}
void UUIAlphaExternalBinding::ApplyNewValue(bool newValue) {
    SetAlpha(*(Target ? Target : Node()->Get<Graphic>()), newValue ? To : From);
}
void UUIMultiAlphaBinding::SetNewValue(const float& alpha) {
    if (const auto group = Node()->Get<CanvasGroup>())
        group->Alpha = alpha;
    else
        SetAlpha(*Node()->Get<Graphic>(), alpha);
}

void UUIMultiColorBinding::SetNewValue(const Color& color) {
    const auto paint = [&](Graphic& graphic) {
        auto wanted = color;
        if (KeepAlpha) wanted.a = graphic.Color().a;
        graphic.SetColor(wanted);
    };
    if (!GraphicsReceivers) return paint(*Node()->Get<Graphic>());
    for (const auto& graphic : GraphicsReceivers)
        if (graphic) paint(*graphic);
}
void UUIMultiColorDictionaryBinding::SetNewValue(const Color& color) { Node()->Get<Graphic>()->SetColor(color); }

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

void UUIButtonDisableHsvBinding::ApplyNewValue(bool newValue) { Node()->Get<Selectable>()->SetInteractable(newValue); }

void UUIRadialProgressBinding::ApplyNewValue(double value) {
    const auto part = static_cast<float>(value);
    Node()->Get<Image>()->SetFillAmount(Reverse ? part : 1 - part);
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
    if (maximum > 0) Node()->Get<Image>()->SetFillAmount(static_cast<float>(value / maximum * (1 - 2 * Shift) + Shift));
}

}
