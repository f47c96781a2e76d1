#include "engine/layout/LayoutElement.h"

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(LayoutElement, Component,
    FIELD(_minWidth, "MinWidth"),
    FIELD(_minHeight, "MinHeight"),
    FIELD(_preferredWidth, "PreferredWidth"),
    FIELD(_preferredHeight, "PreferredHeight"),
    FIELD(_flexibleWidth, "FlexibleWidth"),
    FIELD(_flexibleHeight, "FlexibleHeight"),
    FIELD(_priority, "Priority"),
    FIELD(_ignoresLayout, "IgnoresLayout"))
VANTREL_TYPE(SizeFitter, Component, FIELD(_width, "Width"), FIELD(_height, "Height"))

void LayoutElement::MarkForRebuild() { Layout::MarkForRebuild(RectTransform::Of(Node().Get())); }
void SizeFitter::MarkForRebuild() { Layout::MarkForRebuild(RectTransform::Of(Node().Get())); }

void SizeFitter::WhenRectangleChanged() {
    // If the parent has a layout group, this group may have changed the rectangle during a rebuild. The same rebuild
    // then calls `Place` of this component, so don't ask for another one.
    const auto* above = Layout::IsRebuilding() ? RectTransform::Of(Node()->Parent().Get()) : nullptr;
    if (!above || !above->Node()->Get<ILayoutGroup>()) MarkForRebuild();
}

void SizeFitter::SetFit(int32_t axis, SizeFit fit) {
    if (fit == Fit(axis)) return;
    (axis == HorizontalAxis ? _width : _height) = fit;
    MarkForRebuild();
}

void SizeFitter::Place(int32_t axis) {
    auto* rect = RectTransform::Of(Node().Get());
    const auto fit = Fit(axis);
    if (!rect || fit == SizeFit::None) return;
    rect->SetSize(axis, fit == SizeFit::MinSize ? Layout::MinSize(*rect, axis) : Layout::PreferredSize(*rect, axis));
}

}
