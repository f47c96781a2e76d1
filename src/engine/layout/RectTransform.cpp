#include "engine/layout/RectTransform.h"

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(RectTransform, Transform,
    FIELD(_anchorMin, "AnchorMin"),
    FIELD(_anchorMax, "AnchorMax"),
    FIELD(_pivot, "Pivot"),
    FIELD(_anchoredPosition, "AnchoredPosition"),
    FIELD(_sizeDelta, "SizeDelta"))

RectTransform* RectTransform::Of(const SceneNode* node) noexcept {
    auto* placement = node ? node->Transform().Get() : nullptr;
    // No class is derived from `RectTransform`, so comparing the type is enough. It is faster than a cast.
    return placement && &placement->GetType() == &ThisType ? static_cast<RectTransform*>(placement) : nullptr;
}

RectTransform* RectTransform::ParentRect() const noexcept {
    const auto* node = Node().Get();
    return node ? Of(node->Parent().Get()) : nullptr;
}

const Rect& RectTransform::Rect() const noexcept {
    if (!_isMeasured) Measure();
    return _rect;
}

void RectTransform::Measure() const noexcept {
    const auto* parent = ParentRect();
    const auto size = (parent ? parent->Size() * (_anchorMax - _anchorMin) : Vector2()) + _sizeDelta;
    _rect = {-_pivot.x * size.x, -_pivot.y * size.y, size.x, size.y};
    _isMeasured = true;
}

Vector2 RectTransform::AnchorPoint() const noexcept {
    const auto* parent = ParentRect();
    if (!parent) return {};
    return parent->Rect().Min() + parent->Size() * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
}

void RectTransform::Set(Vector2& value, Vector2 wanted) {
    if (value == wanted) return;
    value = wanted;
    Refresh();
}

void RectTransform::Refresh() {
    std::vector<Ref<SceneNode>> changed;
    Refresh(changed);
    // This calls `WhenRectangleChanged` of the components. Do it only now, when all rectangles are computed, because a
    // component can ask for any of them.
    for (const auto& node : changed) node->Notify(NodeNotice::RectangleChanged);
}

/// Computes the rectangle again, and those of the children if its size has changed. Adds changed nodes to `changed`.
void RectTransform::Refresh(std::vector<Ref<SceneNode>>& changed) {
    const auto oldRect = _rect;
    const bool wasMeasured = _isMeasured;
    Measure();
    const auto position = AnchorPoint() + _anchoredPosition;
    Place({position.x, position.y, LocalPosition().z});
    auto* node = Node().Get();
    if (!node || (wasMeasured && oldRect == _rect)) return;
    // `Place` calls `MarkStale` only if the node has moved. Also call it after a change of the size, so that
    // `HasChanged` returns true.
    MarkStale();
    // The first measurement isn't a change, so don't report it. Templates aren't shown, so their components get no
    // reports.
    if (wasMeasured && !node->IsTemplate()) changed.emplace_back(node);
    for (int32_t i = 0; i < node->ChildCount(); ++i)
        if (auto* child = Of(node->Child(i).Get())) child->Refresh(changed);
}

void RectTransform::WhenPlaced() {
    if (!_isMeasured) return;  // the template sets the rotation before the node has a position
    // A function such as `SetLocalPosition` has moved the node. Adjust `_anchoredPosition`, which is relative to the
    // anchors.
    const auto position = Vector2::Of(LocalPosition());
    const auto anchor = AnchorPoint();
    if (position != anchor + _anchoredPosition) _anchoredPosition = position - anchor;
}

void RectTransform::CopyPlacement(const Transform& before) {
    Transform::CopyPlacement(before);
    _anchoredPosition = Vector2::Of(before.LocalPosition());
}

void RectTransform::WhenEnabled() { Layout::MarkForRebuild(this); }
void RectTransform::WhenDisabled() { Layout::MarkForRebuild(this); }

/// Moves the lower left corner of the rectangle.
void RectTransform::SetOffsetMin(Vector2 offset) {
    // The upper right corner stays in its place, so the size changes too.
    const auto moved = offset - OffsetMin();
    _sizeDelta = _sizeDelta - moved;
    _anchoredPosition = _anchoredPosition + moved * (Vector2{1, 1} - _pivot);
    Refresh();
}

void RectTransform::SetOffsetMax(Vector2 offset) {
    // The lower left corner stays in its place, so the size changes too.
    const auto moved = offset - OffsetMax();
    _sizeDelta = _sizeDelta + moved;
    _anchoredPosition = _anchoredPosition + moved * _pivot;
    Refresh();
}

void RectTransform::SetSize(int32_t axis, float size) {
    const auto* parent = ParentRect();
    // If the anchors differ, the distance between them is already a part of the size. `_sizeDelta` contains only the
    // rest.
    const float anchorDistance =
        parent ? AlongAxis(parent->Size(), axis) * (AlongAxis(_anchorMax, axis) - AlongAxis(_anchorMin, axis)) : 0;
    auto delta = _sizeDelta;
    AlongAxis(delta, axis) = size - anchorDistance;
    SetSizeDelta(delta);
}

void RectTransform::SetInsetAndSize(RectEdge edge, float inset, float size) {
    const int32_t axis = edge == RectEdge::Left || edge == RectEdge::Right ? HorizontalAxis : VerticalAxis;
    const bool isFarEdge = edge == RectEdge::Right || edge == RectEdge::Top;
    const float pivot = AlongAxis(_pivot, axis);
    // The position of the pivot, measured from the edge. It is negative if the edge is on the right or at the top.
    const float position = isFarEdge ? -inset - size * (1 - pivot) : inset + size * pivot;
    // Both anchors are moved to the edge.
    const float anchor = isFarEdge ? 1 : 0;
    if (AlongAxis(_anchorMin, axis) == anchor && AlongAxis(_anchorMax, axis) == anchor &&
        AlongAxis(_sizeDelta, axis) == size && AlongAxis(_anchoredPosition, axis) == position)
        return;
    AlongAxis(_anchorMin, axis) = anchor;
    AlongAxis(_anchorMax, axis) = anchor;
    AlongAxis(_sizeDelta, axis) = size;
    AlongAxis(_anchoredPosition, axis) = position;
    Refresh();
}

std::array<Vector3, 4> RectTransform::LocalCorners() const noexcept {
    const auto& rect = Rect();
    const auto min = rect.Min(), max = rect.Max();
    return {Vector3{min.x, min.y}, {min.x, max.y}, {max.x, max.y}, {max.x, min.y}};
}

std::array<Vector3, 4> RectTransform::WorldCorners() const noexcept {
    auto corners = LocalCorners();
    const auto& world = ToWorld();
    for (auto& corner : corners) corner = world.Point(corner);
    return corners;
}

}
