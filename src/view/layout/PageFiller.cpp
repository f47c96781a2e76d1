#include "view/layout/PageFiller.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(PageFiller, LayoutElement, FIELD(MaxHeight))

/// Called when the page has been arranged. If the node then gets another height, the page is arranged again before the
/// frame is drawn. So the page doesn't jump when it opens.
void PageFiller::Place(int32_t axis) {
    if (axis == VerticalAxis) Fill();
}

/// Makes the node higher by the empty space below the content of the scroll view. If the content is higher than the
/// view, makes the node lower by the difference.
void PageFiller::Fill() {
    const auto view = Node()->GetInParents<ScrollView>();
    if (!view || !view->Content) return;
    const auto* rect = RectTransform::Of(Node().Get());
    const float emptyHeight = RectTransform::Of(view->Node().Get())->Height() - view->Content->Height();
    const float height = std::clamp(rect->Height() + emptyHeight, 0.0f, MaxHeight);
    // Each change arranges the whole page again, so ignore tiny differences.
    if (std::abs(height - PreferredSize(VerticalAxis)) >= 1) SetPreferredSize(VerticalAxis, height);
}

}
