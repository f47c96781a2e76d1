#pragma once

#include "engine/layout/RectTransform.h"

namespace vantrel {

/// Limits where the nodes below it are visible: everything outside of its rectangle is hidden. The pointer can't hit
/// the hidden parts.
class RectMask final : public Component {
    VANTREL_OBJECT(RectMask)
public:
    RectTransform* Rectangle() const noexcept { return RectTransform::Of(Node().Get()); }
    /// Returns the nearest active mask above this one, or null if there is none. Nodes are visible only inside all
    /// masks above them.
    RectMask* OuterMask() const;
};

}
