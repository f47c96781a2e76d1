#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// What stays at the lower edge of a scroll view. Its background shows only while any of its children does, and the
/// scrolled content ends above it then.
class Footer : public Component {
    VANTREL_OBJECT(Footer)
    /// Of its children together, however wide the screen is.
    float MaxWidth = 1000;

protected:
    void WhenEnabled() override { Narrow(); }
    void WhenRectangleChanged() override { Narrow(); }
    void EachFrameLate() override;

private:
    void Narrow();

    int32_t _height = 0;  // that the content leaves free
};

}
