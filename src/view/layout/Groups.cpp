#include "view/layout/Groups.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(MiddleRow, HorizontalLayoutGroup, FIELD(MaxWidth))
VANTREL_TYPE(TabRow, MiddleRow, FIELD(MaxGrowth))
VANTREL_TYPE(UUIGridLayout, LayoutGroup,
    FIELD(Spacing), FIELD(AlignEachRow), FIELD(AdjustSpaces), FIELD(MaxWidthSize), FIELD(MaxRowsAmount),
    FIELD(ChildControlSize))
VANTREL_TYPE(FittingGrid, LayoutGroup,
    FIELD(Spacing), FIELD(CellSize), FIELD(MinScale), FIELD(MaxScale), FIELD(MaxRows))
VANTREL_TYPE(EvenRows, LayoutGroup, FIELD(Spacing), FIELD(RowHeight), FIELD(MaxPerRow))

/// Places the children side by side in the middle of the row. Together they are at most `MaxWidth` wide.
void MiddleRow::Place(int32_t axis) {
    const float excessWidth = std::max(Rectangle().Width() - MaxWidth, 0.0f);
    const int32_t extraPadding = axis == HorizontalAxis ? static_cast<int32_t>(excessWidth / 2) : 0;
    if (extraPadding == 0) return HorizontalLayoutGroup::Place(axis);
    // A larger padding moves the children to the middle. But padding also counts for the width that the row requests
    // from its parent, so restore the padding after the children are placed.
    const auto increasePadding = [&](int32_t by) {
        Padding()->Left += by;
        Padding()->Right += by;
        MeasureAlong(axis, /*isVertical=*/false);
    };
    increasePadding(extraPadding);
    HorizontalLayoutGroup::Place(axis);
    increasePadding(-extraPadding);
}

/// Makes all captions larger by the same factor, as far as there is space. Then the tabs share the remaining space.
void TabRow::Place(int32_t axis) {
    if (axis == VerticalAxis || Children.empty()) return MiddleRow::Place(axis);
    const auto count = static_cast<float>(Children.size());
    const float rowWidth = Rectangle().Width(), usedWidth = std::min(rowWidth, MaxWidth);
    const float width = usedWidth - static_cast<float>(PaddingOn(axis)) - Spacing() * (count - 1);  // without gaps
    float margins = 0, captions = 0, widest = 0;
    for (const auto& child : Children) {
        // The minimum width of a tab is the margin around its caption.
        const auto size = Layout::SizeOf(*child, axis);
        margins += size.min;
        captions += size.preferred - size.min;
    }
    const float growth = captions > 0 ? std::clamp((width - margins) / captions, 0.0f, MaxGrowth) : 1;
    const auto neededWidth = [&](const RectTransform& child) {
        const auto size = Layout::SizeOf(child, axis);
        return size.min + (size.preferred - size.min) * growth;
    };
    for (const auto& child : Children) widest = std::max(widest, neededWidth(*child));
    const float equalWidth = width / count, extraWidth = (width - margins - captions * growth) / count;
    float x = (rowWidth - usedWidth) / 2 + static_cast<float>(PaddingBefore(axis));
    for (const auto& child : Children) {
        const float childWidth = widest <= equalWidth ? equalWidth : neededWidth(*child) + extraWidth;
        PlaceChild(*child, axis, x, childWidth);
        x += childWidth + Spacing();
    }
}

/// Returns the width that is available for a row.
float UUIGridLayout::AvailableWidth() const {
    return (MaxWidthSize ? MaxWidthSize->Width() : Rectangle().Width()) - static_cast<float>(PaddingOn(HorizontalAxis));
}
float UUIGridLayout::WidestRow() const {
    float widest = 0;
    for (const auto& row : _rows) widest = std::max(widest, row.width);
    return widest;
}

float UUIGridLayout::WidthOf(const RectTransform& child) const {
    return ChildControlSize ? Layout::PreferredSize(child, HorizontalAxis) : child.Width();
}

/// Removes the rows beyond `MaxRowsAmount`. Deactivates their children, but not immediately: the layout can be computed
/// again in this frame, for example with a larger width, and then more children fit.
void UUIGridLayout::RemoveExcessRows() {
    _excess.clear();
    if (MaxRowsAmount <= 0 || _rows.size() <= static_cast<size_t>(MaxRowsAmount)) return;
    const auto firstExcess = _rows.begin() + MaxRowsAmount;
    for (auto row = firstExcess; row != _rows.end(); ++row)
        _excess.insert(_excess.end(), row->children.begin(), row->children.end());
    _rows.erase(firstExcess, _rows.end());
    CallLater(0, {this, &UUIGridLayout::SwitchOffExcess});
}

/// Deactivates the children in the rows beyond `MaxRowsAmount`.
void UUIGridLayout::SwitchOffExcess() {
    for (const auto& child : std::exchange(_excess, {}))
        if (child) child->Node()->SetActive(false);
}

/// Divides the children into rows. A row ends when the next child doesn't fit.
void UUIGridLayout::DivideIntoRows() {
    _rows.assign(1, {});
    for (const auto& child : Children) {
        const float width = WidthOf(*child);
        const float widthWithChild = _rows.back().width + Spacing.x + width;
        const bool isRowFull = !_rows.back().children.empty() && widthWithChild > AvailableWidth();
        // While the available width is still 0, keep all children in one row.
        if (isRowFull && AvailableWidth() > 0) _rows.emplace_back();
        auto& row = _rows.back();
        row.width += width + (row.children.empty() ? 0 : Spacing.x);
        row.children.push_back(child);
    }
}

void UUIGridLayout::Measure(int32_t axis) {
    if (axis == HorizontalAxis) {
        GatherChildren();
        // The parent asks for the width first and then decides how wide the group becomes. Only then can the children
        // be divided into rows. So request the width that the rows had the last time. With `MaxWidthSize`, the rows
        // don't depend on the parent.
        if (MaxWidthSize) DivideIntoRows();
        return SetTotals(
            HorizontalAxis,
            {.min = 0, .preferred = WidestRow() + static_cast<float>(PaddingOn(HorizontalAxis)), .flexible = 1});
    }
    DivideIntoRows();
    RemoveExcessRows();
    float height = static_cast<float>(PaddingOn(VerticalAxis)) - Spacing.y;
    for (auto& row : _rows) {
        for (const auto& child : row.children)
            row.height = std::max(row.height, Layout::PreferredSize(*child, VerticalAxis));
        height += row.height + Spacing.y;
    }
    SetTotals(VerticalAxis, {.min = height, .preferred = height, .flexible = 0});
}

/// Places the children of all rows. With `AdjustSpaces`, full rows have larger gaps, so that they are equally wide.
void UUIGridLayout::Place(int32_t axis) {
    if (axis == VerticalAxis) {
        float y =
            StartOffset(VerticalAxis, SizeOn(VerticalAxis).preferred - static_cast<float>(PaddingOn(VerticalAxis)));
        for (const auto& row : _rows) {
            for (const auto& child : row.children)
                PlaceChild(*child, VerticalAxis, y, Layout::PreferredSize(*child, VerticalAxis));
            y += row.height + Spacing.y;
        }
        return;
    }
    DivideIntoRows();  // the parent has just set the width
    RemoveExcessRows();
    const float widest = WidestRow();
    for (const auto& row : _rows) {
        const auto gapCount = static_cast<float>(row.children.size()) - 1;
        const auto lastWidth = row.children.empty() ? 0 : WidthOf(*row.children.back());
        const bool isLastRow = &row == &_rows.back();
        // Only full rows get larger gaps. The last row counts as full if one more child wouldn't fit. This assumes that
        // the new child would be as wide as the last one.
        const bool isFull = !isLastRow || row.width + Spacing.x + lastWidth > AvailableWidth();
        const float extraGap = AdjustSpaces && gapCount > 0 && isFull ? (widest - row.width) / gapCount : 0;
        float x = StartOffset(HorizontalAxis, AlignEachRow ? row.width + extraGap * gapCount : widest);
        for (const auto& child : row.children) {
            const float width = WidthOf(*child);
            PlaceChild(*child, HorizontalAxis, x, width);
            x += width + Spacing.x + extraGap;
        }
    }
}

Vector2 FittingGrid::SizeOfCells(int32_t columns, int32_t rows) const {
    return {static_cast<float>(columns) * (CellSize.x + Spacing.x) - Spacing.x,
            static_cast<float>(rows) * (CellSize.y + Spacing.y) - Spacing.y};
}

int32_t FittingGrid::RowsWith(int32_t columns) const {
    return (static_cast<int32_t>(Children.size()) + columns - 1) / columns;
}

/// Asks for the height that the smallest cells need. The cells grow with the space that the group gets.
void FittingGrid::Measure(int32_t axis) {
    if (axis == HorizontalAxis) {
        GatherChildren();
        return SetTotals(HorizontalAxis, {.min = 0, .preferred = 0, .flexible = 1});
    }
    const float cell = (CellSize.x + Spacing.x) * MinScale;
    const auto columns = std::max(static_cast<int32_t>((Rectangle().Width() + Spacing.x * MinScale) / cell), 1);
    const int32_t rows = MaxRows > 0 ? std::min(RowsWith(columns), MaxRows) : RowsWith(columns);
    const float height = Children.empty() ? 0 : SizeOfCells(columns, rows).y * MinScale;
    SetTotals(VerticalAxis, {.min = height, .preferred = height, .flexible = 1});
}

/// Places the children when the width and the height are known.
void FittingGrid::Place(int32_t axis) {
    if (axis == HorizontalAxis || Children.empty()) return;
    const auto count = static_cast<int32_t>(Children.size());
    const Vector2 space(Rectangle().Width(), Rectangle().Height());
    float scale = 0;
    int32_t columns = 1;
    for (int32_t each = 1; each <= count; ++each) {
        const auto size = SizeOfCells(each, RowsWith(each));
        const float fitting = std::min({space.x / size.x, space.y / size.y, MaxScale});
        if (fitting <= scale) continue;
        scale = fitting;
        columns = each;
    }
    Node()->Transform()->SetLocalScale({scale, scale, 1});
    // The node is scaled around its middle, so the cells are placed around it too.
    const int32_t rows = RowsWith(columns);
    const float top = (space.y - SizeOfCells(columns, rows).y) / 2;
    for (int32_t i = 0; i < count; ++i) {
        const int32_t row = i / columns, inRow = std::min(columns, count - row * columns);
        const float left = (space.x - SizeOfCells(inRow, 1).x) / 2;
        auto& child = *Children[static_cast<size_t>(i)];
        PlaceChild(child, HorizontalAxis, left + static_cast<float>(i % columns) * (CellSize.x + Spacing.x),
                   CellSize.x);
        PlaceChild(child, VerticalAxis, top + static_cast<float>(row) * (CellSize.y + Spacing.y), CellSize.y);
    }
}

/// Computes the height that all rows need. The group asks for no width, because its rows fill any width.
void EvenRows::Measure(int32_t axis) {
    if (axis == HorizontalAxis) {
        GatherChildren();
        return SetTotals(HorizontalAxis, {});
    }
    const float rows = static_cast<float>(RowCount());
    const float height = std::max(rows * (RowHeight + Spacing.y) - Spacing.y, 0.0f);
    SetTotals(VerticalAxis,
              {.min = 0, .preferred = static_cast<float>(PaddingOn(VerticalAxis)) + height, .flexible = 0});
}

/// Distributes the children evenly over the rows and lets each row fill the width. The first call sets the horizontal
/// positions and the widths, the second call the vertical positions and the heights.
void EvenRows::Place(int32_t axis) {
    const int32_t rows = RowCount(), count = static_cast<int32_t>(Children.size());
    const float width = Rectangle().Width() - static_cast<float>(PaddingOn(HorizontalAxis)) + Spacing.x;
    for (int32_t row = 0; row < rows; ++row) {
        // For example, 7 children in 2 rows are divided into 3 and 4.
        const int32_t first = count * row / rows, end = count * (row + 1) / rows;
        const float cellWidth = width / static_cast<float>(end - first);  // with the gap after the child
        for (int32_t i = first; i < end; ++i) {
            const float x = cellWidth * static_cast<float>(i - first);
            const float y = (RowHeight + Spacing.y) * static_cast<float>(row);
            const float position = static_cast<float>(PaddingBefore(axis)) + (axis == HorizontalAxis ? x : y);
            PlaceChild(*Children[static_cast<size_t>(i)], axis, position,
                       axis == HorizontalAxis ? cellWidth - Spacing.x : RowHeight);
        }
    }
}

}
