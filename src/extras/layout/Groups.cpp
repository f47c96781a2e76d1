#include "extras/layout/Groups.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Padding, Component, FIELD(Data))
VANTREL_TYPE(HorizontalGroup, HorizontalLayoutGroup)
VANTREL_TYPE(VerticalGroup, VerticalLayoutGroup)
VANTREL_TYPE(UUIPyramidLayout, LayoutGroup, FIELD(Spacing), FIELD(CellSize), FIELD(MaxPerRow))

void Padding::Apply(const std::vector<Link<RectTransform>>& children, int32_t axis) {
    for (const auto& child : children) {
        const auto padding = child ? child->Node()->Get<Padding>() : nullptr;
        if (!padding) continue;
        const auto& data = *padding->Data;
        auto min = child->OffsetMin(), max = child->OffsetMax();
        if (axis == HorizontalAxis) {
            min.x += static_cast<float>(data.Left);
            max.x -= static_cast<float>(data.Right);
        } else {
            min.y += static_cast<float>(data.Bottom);
            max.y -= static_cast<float>(data.Top);
        }
        child->SetOffsetMin(min);
        child->SetOffsetMax(max);
    }
}

/// Returns the number of children in each row. The first rows are full. Then each row has fewer children than the row
/// above, so that they look like an upside-down pyramid.
std::vector<int32_t> UUIPyramidLayout::Rows() const {
    std::vector<int32_t> rows;
    auto remaining = static_cast<int32_t>(Children.size());
    for (int32_t inRow = CellsInFullRow(); remaining > 0; remaining -= rows.back()) {
        // Make the rows shorter as soon as this leaves enough space for the remaining children. For example, up to 6
        // children fit into rows of 3, 2 and 1. In general, inRow * (inRow - 1) / 2 children fit into rows that are
        // shorter than `inRow`.
        if (!rows.empty() && remaining <= inRow * (inRow - 1) / 2) --inRow;
        rows.push_back(std::min(remaining, std::max(inRow, 1)));
    }
    return rows;
}

/// For the horizontal axis, computes the width of a full row. For the vertical axis, computes the height of all rows
/// together.
void UUIPyramidLayout::Measure(int32_t axis) {
    if (axis == HorizontalAxis) GatherChildren();
    const auto cells =
        static_cast<float>(axis == HorizontalAxis ? CellsInFullRow() : static_cast<int32_t>(Rows().size()));
    const float cell = AlongAxis(CellSize, axis), gap = AlongAxis(Spacing, axis);
    const float size = static_cast<float>(PaddingOn(axis)) + std::max(cells * (cell + gap) - gap, 0.0f);
    SetTotals(axis, {.min = 0, .preferred = size, .flexible = axis == HorizontalAxis ? 1.0f : 0.0f});
}

/// Places the rows below each other and centres each of them. The first call sets the horizontal positions, the second
/// call the vertical positions.
void UUIPyramidLayout::Place(int32_t axis) {
    auto child = Children.begin();
    auto position = static_cast<float>(PaddingBefore(axis));
    for (const int32_t inRow : Rows()) {
        if (axis == HorizontalAxis) {
            const float width = static_cast<float>(inRow) * (CellSize.x + Spacing.x) - Spacing.x;
            position = (Rectangle().Width() - width) / 2;
        }
        for (int32_t i = 0; i < inRow; ++i, ++child) {
            PlaceChild(**child, axis, position, AlongAxis(CellSize, axis));
            if (axis == HorizontalAxis) position += CellSize.x + Spacing.x;
        }
        if (axis == VerticalAxis) position += CellSize.y + Spacing.y;
    }
}

}
