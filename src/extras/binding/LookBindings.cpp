#include "extras/binding/LookBindings.h"

#include "base/Register.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Selectable.h"
#include "extras/widgets/Images.h"
#include "view/layout/InteractableWidget.h"

namespace vantrel {

VANTREL_TYPE(UUIVisibilityBinding, BooleanBinding,
    FIELD(Target), FIELD(CanvasGroup), FIELD(Recursive), FIELD(SetIgnoreLayout))
VANTREL_TYPE(UUIMultiVisibilityBinding, BooleanBinding,
    FIELD(GraphicList), FIELD(CanvasGroups), FIELD(LayoutElements), FIELD(InteractableWidgets),
    FIELD(InvertedGraphicList), FIELD(InvertedCanvasGroups), FIELD(InvertedLayoutElements),
    FIELD(InvertedInteractableWidgets))
VANTREL_TYPE(UUIAlphaExternalBinding, BooleanBinding, FIELD(Target), FIELD(From), FIELD(To))
VANTREL_TYPE(UUIMultiAlphaBinding, PropertyBinding,
    FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(CanvasGroup), FIELD(Graphic))
VANTREL_TYPE(UUIMultipleMultiColorBinding, PropertyBinding,
    FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(GraphicsReceivers), FIELD(KeepAlpha))
VANTREL_TYPE(UUIMultiColorDictionaryBinding, PropertyBinding, FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(UUICanvasSortingOrderBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(UUIDisableBinding, BooleanBinding, FIELD(UuiDisableControl))
VANTREL_TYPE(UUIMultiDisableBinding, BooleanBinding, FIELD(UuiDisableControl))
VANTREL_TYPE(UUIMultiHsvBinding, NumericBinding, FIELD(Controller))
VANTREL_TYPE(UUIMultiHsvBindingWithEnabledParam, UUIMultiHsvBinding, FIELD(PathEnabled), FIELD(DisabledHsl))
VANTREL_TYPE(HsvColorBinding, BaseBinding,
    FIELD(PathH), FIELD(PathS), FIELD(PathV), FIELD(H), FIELD(S), FIELD(V), FIELD(Recursively))
VANTREL_TYPE(HsvBinding, BooleanBinding, FIELD(Target), FIELD(Recursively))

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

void UUIMultipleMultiColorBinding::SetNewValue(const Color& color) {
    EachOf(GraphicsReceivers,
           [&](Graphic& each) { each.SetColor(KeepAlpha ? color.WithAlpha(each.Color().a) : color); });
}
void UUIMultiColorDictionaryBinding::SetNewValue(const Color& color) { Node()->Get<Graphic>()->SetColor(color); }

void UUICanvasSortingOrderBinding::SetNewValue(const int32_t& order) {
    const auto canvas = Node()->Get<Canvas>();
    canvas->OverrideSorting = true;
    canvas->SortingOrder = order;
}

void UUIDisableBinding::ApplyNewValue(bool newValue) {
    if (UuiDisableControl) UuiDisableControl->SwitchState(newValue);
}
void UUIMultiDisableBinding::ApplyNewValue(bool newValue) {
    if (UuiDisableControl) UuiDisableControl->SetState(newValue);
}

void UUIMultiHsvBinding::ApplyNewValue(double value) {
    if (Controller) Controller->SetPreset(static_cast<int32_t>(value));
}

void HsvBinding::ApplyNewValue(bool newValue) {
    const auto state = newValue ? ChangeableState::Active : ChangeableState::Normal;
    if (Target) Target->SetStateAndForceTweenState(state, /*tween=*/true);
    if (Recursively) StateController::SetStateBelow(*Node(), state, /*tween=*/true);
}

void UUIMultiHsvBindingWithEnabledParam::RegisterPaths() {
    UUIMultiHsvBinding::RegisterPaths();
    RegisterPath(PathEnabled);
}
void UUIMultiHsvBindingWithEnabledParam::Bind() {
    UUIMultiHsvBinding::Bind();
    _enabled = Follow(PathEnabled);
}
void UUIMultiHsvBindingWithEnabledParam::Unbind() {
    UUIMultiHsvBinding::Unbind();
    _enabled = {};
}
/// Changes the look of an image. Normally, `Controller` shows the preset with the index `value`, for example a red or a
/// green variant. While the property at `PathEnabled` is 0 or false, the image has the colours of `DisabledHsl`
/// instead. `Controller` is disabled during this time, so that it doesn't change them.
void UUIMultiHsvBindingWithEnabledParam::ApplyNewValue(double value) {
    const auto image = Node()->Get<ImageWithHSL>();
    const bool isDisabled = image && _enabled && PropertiesHelper::GetInt(_enabled) == 0;
    if (Controller) Controller->SetEnabled(!isDisabled);
    if (isDisabled)
        image->SetHsv(DisabledHsl);
    else
        UUIMultiHsvBinding::ApplyNewValue(value);
}

void HsvColorBinding::RegisterPaths() {
    for (auto* path : {&PathH, &PathS, &PathV}) RegisterNotEmptyPath(*path);
}
void HsvColorBinding::Bind() {
    const auto follow = [this](const BindingPath& path) { return path.Empty() ? FoundProperty() : Follow(path); };
    _h = follow(PathH);
    _s = follow(PathS);
    _v = follow(PathV);
}
/// Changes the hue, the saturation and the brightness. Each of them comes from a property or is fixed.
void HsvColorBinding::OnChange() {
    const auto valueOf = [](const FoundProperty& property, int32_t fixedValue) {
        return static_cast<float>(property ? PropertiesHelper::GetInt(property) : fixedValue);
    };
    const Vector3 hsv{valueOf(_h, H), valueOf(_s, S), valueOf(_v, V)};
    if (Recursively) {
        for (const auto& target : Node()->GetAllBelow<IHsvChangeable>(/*alsoInactive=*/true)) target->SetHsv(hsv);
    } else if (const auto target = Node()->Get<IHsvChangeable>()) {
        target->SetHsv(hsv);
    }
    BaseBinding::OnChange();
}

}
