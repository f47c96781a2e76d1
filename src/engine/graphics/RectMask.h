#pragma once

#include "engine/layout/RectTransform.h"

namespace vantrel {

/// Hides the parts of the nodes below that lie outside of its rectangle. The pointer can't hit these parts.
class RectMask final : public Component {
    VANTREL_OBJECT(RectMask)
public:
    RectTransform* Rectangle() const noexcept { return RectTransform::Of(Node().Get()); }
    /// Returns the nearest active mask above, which applies too. Returns null if there is none.
    RectMask* OuterMask() const;
};

}
