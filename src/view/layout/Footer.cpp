#include "view/layout/Footer.h"

#include <algorithm>
#include <utility>

#include "base/Number.h"
#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(Footer, LayoutGroup, FIELD(Spacing), FIELD(MaxWidth))

/// Divides the children into rows. Neighbouring buttons share a row, and every other child has a row of its own.
std::vector<Footer::Row> Footer::Rows() const {
    std::vector<Row> rows;
    bool wasButton = false;
    for (size_t i = 0; i < Children.size(); ++i) {
        const bool isButton = Children[i]->Node()->Get<Button>() != nullptr;
        if (!isButton || !wasButton) rows.push_back({i, i});
        rows.back().end = i + 1;
        wasButton = isButton;
    }
    return rows;
}

float Footer::HeightOf(const Row& row) const {
    float height = 0;
    for (size_t i = row.first; i < row.end; ++i)
        height = std::max(height, Layout::PreferredSize(*Children[i], VerticalAxis));
    return height;
}

/// Computes the height that all rows need together. The footer asks for no width, because its rows adapt to any width.
void Footer::Measure(int32_t axis) {
    if (axis == HorizontalAxis) {
        GatherChildren();
        return SetTotals(HorizontalAxis, {});
    }
    float total = 0;
    for (const auto& row : Rows())
        // A row without a height takes no space.
        if (const float height = HeightOf(row); height > 0) total += height + Spacing;
    // The last row has no gap below it. An empty footer has no padding.
    if (total > 0) total += static_cast<float>(PaddingOn(VerticalAxis)) - Spacing;
    SetTotals(VerticalAxis, {.min = total, .preferred = total, .flexible = 0});
}

/// Places the rows below each other. Buttons in one row have the same width. The first call sets the horizontal
/// positions and the widths, the second call the vertical positions and the heights.
void Footer::Place(int32_t axis) {
    const float width = std::min(MaxWidth, Rectangle().Width());
    const float left = (Rectangle().Width() - width) / 2;
    float top = static_cast<float>(PaddingBefore(VerticalAxis));
    for (const auto& row : Rows()) {
        // This is the width of a button and of the gap after it.
        const float cellWidth = (width + Spacing) / static_cast<float>(row.end - row.first);
        const float height = axis == HorizontalAxis ? 0 : HeightOf(row);
        for (size_t i = row.first; i < row.end; ++i) {
            if (axis == HorizontalAxis)
                PlaceChild(*Children[i], HorizontalAxis, left + cellWidth * static_cast<float>(i - row.first),
                           cellWidth - Spacing);
            else
                PlaceChild(*Children[i], VerticalAxis, top, height);
        }
        if (height > 0) top += height + Spacing;
    }
    if (axis == VerticalAxis) ReserveSpace();
}

/// Keeps the space below the scrolled content as high as the footer, so that the footer never covers the last lines.
/// When the height of the footer changes, the lower padding of the content changes by the same amount.
void Footer::ReserveSpace() {
    const auto view = Node()->Parent()->Get<ScrollView>();
    const auto content = view && view->Content ? view->Content->Node()->Get<LinearLayoutGroup>() : nullptr;
    if (!content) return;
    const int32_t height = ToInt32(Rectangle().Height());
    const int32_t oldHeight = std::exchange(_reservedHeight, height);
    if (height == oldHeight) return;
    const auto padding = New<RectOffset>(*content->Padding());
    padding->Bottom += height - oldHeight;
    content->SetPadding(padding);
}

}
