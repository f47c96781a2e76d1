#include "view/layout/Sizing.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(LayoutElementExtended, LayoutElement,
    FIELD(_maxWidth, "MaxWidth"), FIELD(_maxHeight, "MaxHeight"))

/// Returns the sizes of the element. The preferred size is at most `MaxSize`.
LayoutSize LayoutElementExtended::SizeOn(int32_t axis) const {
    auto size = LayoutElement::SizeOn(axis);
    const float maxSize = MaxSize(axis);
    if (maxSize < 0) return size;
    // If this element has no preferred size, use the largest one of the node's other components.
    if (size.preferred < 0)
        for (const auto& other : Node()->GetAll<ILayoutElement>())
            if (other.Get() != this) size.preferred = std::max(size.preferred, other->SizeOn(axis).preferred);
    size.preferred = std::min(size.preferred, maxSize);
    return size;
}

}
