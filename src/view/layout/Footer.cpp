#include "view/layout/Footer.h"

#include <algorithm>
#include <utility>

#include "base/Number.h"
#include "base/Register.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(Footer, LayoutGroup, nullptr, FIELD(Spacing), FIELD(MaxWidth))

std::vector<Footer::Row> Footer::Rows() const {
    std::vector<Row> rows;
    bool wasButton = false;
    for (size_t i = 0; i < Children.size(); ++i) {
        const float height = Layout::PreferredSize(*Children[i], 1);
        if (height <= 0) continue;
        const bool isButton = Children[i]->Node()->Get<Button>() != nullptr;
        if (!isButton || !wasButton || rows.back().end != i) rows.push_back({.first = i});
        rows.back().end = i + 1;
        rows.back().height = std::max(rows.back().height, height);
        wasButton = isButton;
    }
    return rows;
}

void Footer::Measure(int32_t axis) {
    if (axis == 0) {
        GatherChildren();
        return SetTotals(0, {});
    }
    float height = 0;
    for (const auto& row : Rows()) height += row.height + Spacing;
    if (height > 0) height += static_cast<float>(PaddingOn(1)) - Spacing;
    SetTotals(1, {height, height, 0});
}

void Footer::Place(int32_t axis) {
    const float width = std::min(MaxWidth, Rectangle().Width());
    const float left = (Rectangle().Width() - width) / 2;
    if (axis == 0) {  // what rows there are is known only with their heights
        for (const auto& child : Children) PlaceChild(*child, 0, left, width);
        return;
    }
    float top = static_cast<float>(PaddingBefore(1));
    for (const auto& row : Rows()) {
        const float cell = (width + Spacing) / static_cast<float>(row.end - row.first);
        for (size_t i = row.first; i < row.end; ++i) {
            PlaceChild(*Children[i], 0, left + cell * static_cast<float>(i - row.first), cell - Spacing);
            PlaceChild(*Children[i], 1, top, row.height);
        }
        top += row.height + Spacing;
    }
}

void Footer::EachFrameLate() {
    const auto view = Node()->Parent()->Get<ScrollView>();
    const auto content = view && view->Content ? view->Content->Node()->Get<LinearLayoutGroup>() : nullptr;
    if (!content) return;
    const int32_t height = ToInt32(Rectangle().Height());
    const int32_t before = std::exchange(_height, height);
    if (height == before) return;
    const auto padding = New<RectOffset>(*content->Padding());
    padding->Bottom += height - before;
    content->SetPadding(padding);
}

}
