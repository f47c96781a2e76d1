#include "extras/layout/Sizing.h"

#include <cmath>

#include "base/Exception.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/layout/Axis.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "view/binding/ContextListBinding.h"

namespace vantrel {

static constinit Logger Log("Sizing");

VANTREL_TYPE(ItemPostInitHandler, Component)
VANTREL_TYPE(RectOnChangeNotifier, Component)
VANTREL_TYPE(TextSizeFitter, Component, FIELD(MaxHorizontal), FIELD(MaxVertical), FIELD(Target))
VANTREL_TYPE(UUIImageBoundaryScaler, Component, FIELD(FitMode), FIELD(PixelRect))
VANTREL_TYPE(UUILayoutElementSizeSetter, ItemPostInitHandler, FIELD(SizeProvider), FIELD(Parameter))
VANTREL_TYPE(UUILayoutElementSizeSetterWithRoundingToValue, Component,
    FIELD(SizeProvider), FIELD(Parameter), FIELD(ValueToRoundTo), FIELD(RoundToBigger))
VANTREL_TYPE(UUILayoutElementJustifier, HorizontalLayoutGroup)
VANTREL_TYPE(PerformingComponent, Component, FIELD(PerformOn), METHOD(Rebuild))
VANTREL_TYPE(UUILayoutRebuilder, PerformingComponent, FIELD(LayoutRoot))
VANTREL_TYPE(UUISizeSetter, PerformingComponent,
    FIELD(SourceRect), FIELD(RecipientRect), FIELD(CopyPivot), FIELD(CopySourcePosition))
VANTREL_TYPE(UUITagSizeSetter, UUISizeSetter, FIELD(Tag))
VANTREL_TYPE(RectTransformSizeResetListener, Component, FIELD(Notifier), FIELD(Borders), FIELD(Target))
VANTREL_TYPE(ActivityToggleBySizeFit, Component,
    FIELD(Targets), FIELD(ObservableRect), FIELD(RectToFit), FIELD(Fit), FIELD(ObserveTargetRectChanges), FIELD(Invert))
VANTREL_TYPE(ClearParentScale, Component)

Link<IItemPostInitProvider> ItemPostInitHandler::GetProvider() const { return Node()->Get<IItemPostInitProvider>(); }

void ItemPostInitHandler::WhenEnabled() {
    if (!_provider) _provider = GetProvider();
    if (!_provider) return;
    // The list may already contain items, so prepare them too.
    for (const auto& item : _provider->GetExistingObjects()) InitItem(item);
    _provider->ItemPostInit().Subscribe({this, &ItemPostInitHandler::InitItem});
}

void ItemPostInitHandler::WhenDisabled() {
    if (_provider) _provider->ItemPostInit().Unsubscribe({this, &ItemPostInitHandler::InitItem});
}

void RectOnChangeNotifier::EachFrame() {
    if (Node()->Transform()->HasChanged()) ReportChange();
}
void RectOnChangeNotifier::ReportChange() {
    Changed.Raise();
    Node()->Transform()->ClearChanged();
}

void TextSizeFitter::Place(int32_t axis) {
    auto& rect = *RectTransform::Of(Node().Get());
    // The largest allowed size is that of `Target` or a fixed one.
    const auto maxSize = Target ? Target->Size() : Vector2{MaxHorizontal, MaxVertical};
    const float maxOnAxis = std::max(AlongAxis(maxSize, axis), 0.0f);
    rect.SetSize(axis, std::clamp(Layout::PreferredSize(rect, axis), 0.0f, maxOnAxis));
}
void TextSizeFitter::WhenEnabled() { Layout::MarkForRebuild(RectTransform::Of(Node().Get())); }
void TextSizeFitter::WhenRectangleChanged() {
    if (IsActive() && !Layout::IsRebuilding()) Layout::MarkForRebuild(RectTransform::Of(Node().Get()));
}

/// Returns the factor by which the sprite is scaled in a parent of this size. The factor is 1 if the parent is as large
/// as `PixelRect`. `FitMode` decides whether the width or the height of the parent counts.
float UUIImageBoundaryScaler::Scale(Vector2 parent) const {
    const float x = PixelRect.x > 0 ? parent.x / PixelRect.x : 0, y = PixelRect.y > 0 ? parent.y / PixelRect.y : 0;
    switch (FitMode) {
    case FitModes::WidthControlsHeight: return x;
    case FitModes::HeightControlsWidth: return y;
    case FitModes::FitInParent: return std::min(x, y);
    case FitModes::EnvelopeParent: return std::max(x, y);
    default: return 1;
    }
}
/// Scales the image to fit its parent without changing its aspect.
void UUIImageBoundaryScaler::UpdateSize() {
    const auto image = Node()->Get<Image>();
    if (!IsActive() || !image) return;
    if (image->Type() != ImageType::Simple) throw NotSupportedException("Support only simple image type.");
    const auto* parent = image->Rectangle().ParentRect();
    if (!parent || !image->ShownSprite()) return;
    const auto size = image->ShownSprite()->Size() * Scale(parent->Size());
    image->Rectangle().SetSize(HorizontalAxis, size.x);
    image->Rectangle().SetSize(VerticalAxis, size.y);
}

/// Makes one of the sizes of an element at least as large as `size`. `parameter` chooses this size, for example the
/// minimum width.
void UUILayoutElementSizeSetter::Raise(const SceneNode& item, ParameterType parameter, Vector2 size) {
    const auto element = item.Get<LayoutElement>();
    if (!element) return;
    const auto raiseMinimum = [&](int32_t axis, float wanted) {
        element->SetMinSize(axis, std::max(wanted, element->MinSize(axis)));
    };
    const auto raisePreferred = [&](int32_t axis, float wanted) {
        element->SetPreferredSize(axis, std::max(wanted, element->PreferredSize(axis)));
    };
    switch (parameter) {
    case ParameterType::MinWidth: return raiseMinimum(HorizontalAxis, size.x);
    case ParameterType::MinHeight: return raiseMinimum(VerticalAxis, size.y);
    case ParameterType::PreferredWidth: return raisePreferred(HorizontalAxis, size.x);
    case ParameterType::PreferredHeight: return raisePreferred(VerticalAxis, size.y);
    }
}

/// Rounds the size of `SizeProvider` to a multiple of `ValueToRoundTo`, and makes the node at least as wide or as high.
void UUILayoutElementSizeSetterWithRoundingToValue::WhenStarted() {
    const auto round = [this](float value) {
        const auto step = static_cast<float>(ValueToRoundTo);
        const float rest = step > 0 ? std::fmod(value, step) : 0;
        return rest > 0 ? value - rest + (RoundToBigger ? step : 0) : value;
    };
    const auto size = SizeProvider->Size();
    UUILayoutElementSizeSetter::Raise(*Node(), Parameter, {round(size.x), round(size.y)});
}

/// Gives all children the same width, so that they fill the row. On the vertical axis, the group works like any other
/// row.
void UUILayoutElementJustifier::Place(int32_t axis) {
    if (axis == VerticalAxis) return HorizontalLayoutGroup::Place(axis);
    if (Children.empty()) return;
    const auto count = static_cast<float>(Children.size());
    const float availableWidth =
        Rectangle().Width() - static_cast<float>(PaddingOn(HorizontalAxis)) - Spacing() * (count - 1);
    const float width = std::max(availableWidth / count, 0.0f);
    auto position = static_cast<float>(PaddingBefore(HorizontalAxis));
    for (const auto& child : Children) {
        PlaceChild(*child, HorizontalAxis, position, width);
        position += width + Spacing();
    }
}

void UUILayoutRebuilder::Perform() {
    if (!LayoutRoot) return Log.Error("UUILayoutRebuilder. Mising LayoutRoot.");
    Layout::Rebuild(LayoutRoot);
}

void UUISizeSetter::Perform() {
    if (!SourceRect || !RecipientRect) return Log.Error("UUISizeSetter. Check fields - some objects missing.");
    if (CopyPivot) RecipientRect->SetPivot(SourceRect->Pivot());
    RecipientRect->SetSize(HorizontalAxis, SourceRect->Width());
    RecipientRect->SetSize(VerticalAxis, SourceRect->Height());
    if (CopySourcePosition) RecipientRect->SetPosition(SourceRect->Position());
}
void UUITagSizeSetter::WhenCreated() {
    for (auto above = Node()->Parent(); above && !SourceRect; above = above->Parent())
        if (above->Tag() == Tag) SourceRect = RectTransform::Of(above.Get());
    UUISizeSetter::WhenCreated();
}

void RectTransformSizeResetListener::WhenEnabled() {
    if (!Target) Target = RectTransform::Of(Node().Get());
    if (Notifier) Notifier->Changed.Subscribe({this, &RectTransformSizeResetListener::OnChange});
}
void RectTransformSizeResetListener::WhenDisabled() {
    if (Notifier) Notifier->Changed.Unsubscribe({this, &RectTransformSizeResetListener::OnChange});
}
/// Makes `Target` as wide as the rectangle that `Notifier` watches. The height of `Target` is the height of this
/// rectangle plus the heights of all rectangles in `Borders`.
void RectTransformSizeResetListener::OnChange() {
    float height = Notifier->Height();
    if (Borders)
        for (const auto& border : Borders)
            if (border) height += border->Height();
    Target->SetSize(HorizontalAxis, Notifier->Width());
    Target->SetSize(VerticalAxis, height);
}

void ActivityToggleBySizeFit::WhenCreated() {
    if (!ObserveTargetRectChanges || !ObservableRect) return;
    ObservableRect->Node()->GetOrAdd<RectOnChangeNotifier>()->Changed.Subscribe(
        {this, &ActivityToggleBySizeFit::Check});
}
/// Activates the targets if `ObservableRect` fits into `RectToFit`, and deactivates them otherwise. `Invert` reverses
/// this.
void ActivityToggleBySizeFit::Check() {
    if (!IsActive() || !Targets || !ObservableRect || !RectToFit) return;
    const auto size = ObservableRect->Size(), available = RectToFit->Size();
    // Compare only the dimensions that `Fit` names.
    const bool fits =
        (Fit == FitType::Height || size.x <= available.x) && (Fit == FitType::Width || size.y <= available.y);
    for (const auto& target : Targets)
        if (target) target->SetActive(fits != Invert);
}

void ClearParentScale::WhenStarted() {
    auto& transform = *Node()->Transform();
    // `Scale` is the product of the node's own scale and the scales of its parents. Change the node's own scale so that
    // the product becomes 1. For example, if the parents are scaled by 2, the node's own scale must be 0.5.
    const auto own = transform.LocalScale(), total = transform.Scale();
    const auto divide = [](float own, float total) { return total == 0 ? own : own / total; };
    transform.SetLocalScale({divide(own.x, total.x), divide(own.y, total.y), divide(own.z, total.z)});
}

}
