#include "engine/layout/LayoutGroup.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(RectOffset, Object, FIELD(Left), FIELD(Right), FIELD(Top), FIELD(Bottom))
VANTREL_TYPE(LayoutGroup, Component,
    FIELD(_padding, "Padding"),
    FIELD(_childAlignment, "ChildAlignment"))
VANTREL_TYPE(LinearLayoutGroup, LayoutGroup,
    FIELD(_spacing, "Spacing"),
    FIELD(_expandsWidth, "ExpandsWidth"),
    FIELD(_expandsHeight, "ExpandsHeight"),
    FIELD(_controlsWidth, "ControlsWidth"),
    FIELD(_controlsHeight, "ControlsHeight"),
    FIELD(_isReversed, "IsReversed"))
VANTREL_TYPE(HorizontalLayoutGroup, LinearLayoutGroup)
VANTREL_TYPE(VerticalLayoutGroup, LinearLayoutGroup)
VANTREL_TYPE(GridLayoutGroup, LayoutGroup,
    FIELD(_cellSize, "CellSize"),
    FIELD(_spacing, "Spacing"),
    FIELD(_startCorner, "StartCorner"),
    FIELD(_startAxis, "StartAxis"),
    FIELD(_constraint, "Constraint"),
    FIELD(_constraintCount, "ConstraintCount"))

bool RectOffset::Equals(const Object& other) const {
    const auto* offset = dynamic_cast<const RectOffset*>(&other);
    return offset && offset->Left == Left && offset->Right == Right && offset->Top == Top && offset->Bottom == Bottom;
}

void LayoutGroup::SetPadding(const Ref<RectOffset>& padding) {
    if (padding->Equals(*_padding)) return;
    _padding = padding;
    MarkForRebuild();
}

RectTransform& LayoutGroup::Rectangle() const {
    auto* rect = RectTransform::Of(Node().Get());
    return rect ? *rect : *Node()->Add<RectTransform>();
}

void LayoutGroup::MarkForRebuild() {
    if (IsActive()) Layout::MarkForRebuild(&Rectangle());
}

void LayoutGroup::WhenDisabled() { Layout::MarkForRebuild(RectTransform::Of(Node().Get())); }

void LayoutGroup::WhenRectangleChanged() {
    // If the parent has a layout group too, that group sets the size of this rectangle during a rebuild. The same
    // rebuild also arranges the children of this group, so don't ask for another one.
    const auto* above = Rectangle().ParentRect();
    if (!above || !above->Node()->Get<ILayoutGroup>()) MarkForRebuild();
}

void LayoutGroup::Measure(int32_t axis) {
    if (axis == HorizontalAxis) GatherChildren();
}

void LayoutGroup::GatherChildren() {
    Children.clear();
    const auto& node = *Node();
    for (int32_t i = 0; i < node.ChildCount(); ++i)
        if (auto* child = RectTransform::Of(node.Child(i).Get()); child && Layout::IsArranged(*child))
            Children.emplace_back(child);
}

float LayoutGroup::AlignmentOn(int32_t axis) const noexcept { return PartOn(_childAlignment, axis); }

float LayoutGroup::StartOffset(int32_t axis, float required) const {
    const float freeSpace =
        AlongAxis(Rectangle().Size(), axis) - (required + static_cast<float>(PaddingOn(axis)));
    return static_cast<float>(PaddingBefore(axis)) + freeSpace * AlignmentOn(axis);
}

void LayoutGroup::PlaceChild(RectTransform& child, int32_t axis, float position, float size) {
    child.SetInsetAndSize(axis == HorizontalAxis ? RectEdge::Left : RectEdge::Top, position, size);
}

void LayoutGroup::PlaceChild(RectTransform& child, int32_t axis, float position) {
    PlaceChild(child, axis, position, axis == HorizontalAxis ? child.Width() : child.Height());
}

void LinearLayoutGroup::GatherChildren() {
    LayoutGroup::GatherChildren();
    if (_isReversed) std::ranges::reverse(Children);
}

/// Returns the size that a child needs. If the group doesn't control the sizes, returns the current size of the child.
LayoutSize LinearLayoutGroup::ChildSize(const RectTransform& child, int32_t axis) const {
    LayoutSize size;
    if (axis == HorizontalAxis ? _controlsWidth : _controlsHeight) {
        size = Layout::SizeOf(child, axis);
    } else {
        const float own = axis == HorizontalAxis ? child.Width() : child.Height();
        size = {own, own, 0};
    }
    // If the group expands its children, each child gets a share of the remaining space, even if it doesn't ask for
    // any.
    if (axis == HorizontalAxis ? _expandsWidth : _expandsHeight) size.flexible = std::max(size.flexible, 1.0f);
    return size;
}

/// Returns true if the child is an empty row or column. It takes no space, and there is no gap next to it.
static bool IsEmptyList(const RectTransform& child, const LayoutSize& size) {
    return size.preferred == 0 && size.flexible == 0 && child.Node()->Get<LinearLayoutGroup>();
}

/// Computes the size that a row or a column needs. Along its direction, the sizes of the children are added. Across it,
/// the row or column is as large as its largest child.
void LinearLayoutGroup::MeasureAlong(int32_t axis, bool isVertical) {
    const float padding = static_cast<float>(PaddingOn(axis));
    LayoutSize total{padding, padding, 0};
    // True for the width of a column and for the height of a row.
    const bool isAcross = isVertical != (axis == VerticalAxis);
    float spacing = 0;
    for (const auto& child : Children) {
        if (!child) continue;
        const auto size = ChildSize(*child, axis);
        // Skip a child that is itself a row or a column without content. Otherwise there would be two gaps with nothing
        // between them.
        if (!isAcross && IsEmptyList(*child, size)) continue;
        if (isAcross) {
            total.min = std::max(total.min, size.min + padding);
            total.preferred = std::max(total.preferred, size.preferred + padding);
            total.flexible = std::max(total.flexible, size.flexible);
        } else {
            total.min += spacing + size.min;
            total.preferred += spacing + size.preferred;
            total.flexible += size.flexible;
            spacing = _spacing;
        }
    }
    total.preferred = std::max(total.min, total.preferred);
    SetTotals(axis, total);
}

void LinearLayoutGroup::PlaceAlong(int32_t axis, bool isVertical) {
    const float size = AlongAxis(Rectangle().Size(), axis);
    const bool setsChildSize = axis == HorizontalAxis ? _controlsWidth : _controlsHeight;
    const float alignment = AlignmentOn(axis);
    // If the group doesn't set the sizes of the children, it aligns each child within the space that is reserved for
    // the child.
    const auto place = [&](RectTransform& child, float position, float slot) {
        if (setsChildSize) return PlaceChild(child, axis, position, slot);
        const float own = axis == HorizontalAxis ? child.Width() : child.Height();
        PlaceChild(child, axis, position + (slot - own) * alignment);
    };
    // In a column, the horizontal position of a child doesn't depend on the other children. The same is true for the
    // vertical position in a row.
    const bool isAcross = isVertical != (axis == VerticalAxis);
    if (isAcross) {
        const float inner = size - static_cast<float>(PaddingOn(axis));
        for (const auto& child : Children) {
            if (!child) continue;
            const auto wanted = ChildSize(*child, axis);
            const float maxSize = wanted.flexible > 0 ? size : wanted.preferred;
            const float slot = inner < wanted.min ? wanted.min : std::min(inner, maxSize);
            place(*child, StartOffset(axis, slot), slot);
        }
        return;
    }
    const auto total = SizeOn(axis);
    float position = static_cast<float>(PaddingBefore(axis));
    // If there is too much space and no child can grow, the children stay together. The alignment of the group decides
    // where they begin.
    if (total.flexible == 0 && total.preferred < size)
        position = StartOffset(axis, total.preferred - static_cast<float>(PaddingOn(axis)));
    // If there isn't enough space, all children get a size between their minimum and their preferred size. `growth` is
    // 0 for the minimum and 1 for the preferred size.
    const float growth = total.min == total.preferred
                           ? 0
                           : std::clamp((size - total.min) / (total.preferred - total.min), 0.0f, 1.0f);
    // If there is too much space, the flexible children share the rest. `share` is the part for a flexible size of 1.
    const float share = size > total.preferred && total.flexible > 0 ? (size - total.preferred) / total.flexible : 0;
    for (const auto& child : Children) {
        if (!child) continue;
        const auto wanted = ChildSize(*child, axis);
        const float slot = wanted.min + (wanted.preferred - wanted.min) * growth + wanted.flexible * share;
        place(*child, position, slot);
        if (!IsEmptyList(*child, wanted)) position += slot + _spacing;
    }
}

void HorizontalLayoutGroup::Measure(int32_t axis) {
    LinearLayoutGroup::Measure(axis);
    MeasureAlong(axis, /*isVertical=*/false);
}

void VerticalLayoutGroup::Measure(int32_t axis) {
    LinearLayoutGroup::Measure(axis);
    MeasureAlong(axis, /*isVertical=*/true);
}

/// Returns how many cells fit next to each other along this axis. Returns at least 1.
int32_t GridLayoutGroup::FittingCells(int32_t axis) const noexcept {
    const float size = AlongAxis(Rectangle().Size(), axis);
    const float cell = AlongAxis(_cellSize, axis);
    const float spacing = AlongAxis(_spacing, axis);
    // Cells without a size always fit.
    if (cell + spacing <= 0) return std::max(static_cast<int32_t>(Children.size()), 1);
    // Add a little. Otherwise rounding errors could give a rectangle for n cells only n - 1 of them.
    const float count = (size - static_cast<float>(PaddingOn(axis)) + spacing + 0.001f) / (cell + spacing);
    return std::max(1, static_cast<int32_t>(std::min(count, 1e6f)));
}

/// Computes the size of the grid from the number of its rows or columns.
void GridLayoutGroup::Measure(int32_t axis) {
    LayoutGroup::Measure(axis);
    const auto count = static_cast<int32_t>(Children.size());
    // Returns how many lines the children need if each line has this number of cells. A line is a row or a column.
    const auto linesFor = [count](int32_t cellsPerLine) { return (count + cellsPerLine - 1) / cellsPerLine; };
    int32_t minCells = 0, preferredCells = 0;  // the number of cells along this axis
    if (_constraint == (axis == HorizontalAxis ? GridConstraint::FixedColumns : GridConstraint::FixedRows)) {
        minCells = preferredCells = _constraintCount;
    } else if (_constraint != GridConstraint::Flexible) {
        // The number of cells is fixed along the other axis. For example, 7 children in 3 fixed columns need 3 rows.
        minCells = preferredCells = linesFor(_constraintCount);
    } else if (axis == HorizontalAxis) {
        // The number of columns depends on the width that the grid gets later. Prefer as many columns as rows.
        minCells = 1;
        preferredCells = static_cast<int32_t>(std::ceil(std::sqrt(static_cast<float>(count))));
    } else {
        // The grid has its final width now. The number of rows depends on how many cells fit into this width.
        minCells = preferredCells = linesFor(FittingCells(HorizontalAxis));
    }
    const float cell = AlongAxis(_cellSize, axis);
    const float spacing = AlongAxis(_spacing, axis);
    const auto sizeOf = [&](int32_t cells) {
        return static_cast<float>(PaddingOn(axis)) + (cell + spacing) * static_cast<float>(cells) - spacing;
    };
    SetTotals(axis, {.min = sizeOf(minCells), .preferred = sizeOf(preferredCells)});
}

/// Places all cells, beginning at the start corner, row by row or column by column.
void GridLayoutGroup::Place(int32_t axis) {
    if (axis == HorizontalAxis) {
        // The number of cells per row depends on the final width. So only set the widths now. The call for the heights
        // places the cells.
        for (const auto& child : Children)
            if (child) PlaceChild(*child, HorizontalAxis, child->AnchoredPosition().x, _cellSize.x);
        return;
    }
    const auto count = static_cast<int32_t>(Children.size());
    if (count == 0) return;
    // Returns how many lines the children need if each line has this number of cells. A line is a row or a column.
    const auto linesFor = [count](int32_t cellsPerLine) { return (count + cellsPerLine - 1) / cellsPerLine; };
    int32_t columns = 0, rows = 0;
    if (_constraint == GridConstraint::FixedColumns) {
        columns = _constraintCount;
        rows = linesFor(columns);
    } else if (_constraint == GridConstraint::FixedRows) {
        rows = _constraintCount;
        columns = linesFor(rows);
    } else {
        columns = FittingCells(HorizontalAxis);
        rows = FittingCells(VerticalAxis);
    }
    const bool isByRow = _startAxis == 0;
    const int32_t cellsInLine = isByRow ? columns : rows;
    if (isByRow) {
        columns = std::clamp(columns, 1, count);
        rows = std::clamp(rows, 1, linesFor(cellsInLine));
    } else {
        rows = std::clamp(rows, 1, count);
        columns = std::clamp(columns, 1, linesFor(cellsInLine));
    }
    const Vector2 step = _cellSize + _spacing;
    const auto cells = Vector2{static_cast<float>(columns), static_cast<float>(rows)};
    const auto required = cells * step - _spacing;
    const Vector2 start{StartOffset(HorizontalAxis, required.x), StartOffset(VerticalAxis, required.y)};
    const bool startsRight = _startCorner == GridCorner::UpperRight || _startCorner == GridCorner::LowerRight;
    const bool startsBelow = _startCorner == GridCorner::LowerLeft || _startCorner == GridCorner::LowerRight;
    for (int32_t i = 0; i < count; ++i) {
        if (!Children[i]) continue;
        int32_t x = isByRow ? i % cellsInLine : i / cellsInLine;
        int32_t y = isByRow ? i / cellsInLine : i % cellsInLine;
        if (startsRight) x = columns - 1 - x;
        if (startsBelow) y = rows - 1 - y;
        PlaceChild(*Children[i], HorizontalAxis, start.x + step.x * static_cast<float>(x), _cellSize.x);
        PlaceChild(*Children[i], VerticalAxis, start.y + step.y * static_cast<float>(y), _cellSize.y);
    }
}

}
