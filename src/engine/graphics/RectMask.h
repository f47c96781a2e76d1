#pragma once

#include "engine/layout/RectTransform.h"

namespace vantrel {

/// Shows what lies below its node only as far as it is within its rectangle, and lets pointers hit only that.
class RectMask final : public Component {
    VANTREL_OBJECT(RectMask)
public:
    RectTransform* Rectangle() const noexcept { return RectTransform::Of(Node().Get()); }
    /// The active one above it, which cuts as well. Null when there is none.
    RectMask* Above() const;
};

}
