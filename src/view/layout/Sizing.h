#pragma once

#include "engine/layout/LayoutElement.h"

namespace vantrel {

/// A layout element whose preferred size is limited. A maximum of -1 means that there is no limit.
class LayoutElementExtended : public LayoutElement {
    VANTREL_OBJECT(LayoutElementExtended)
public:
    LayoutSize SizeOn(int32_t axis) const override;
    float MaxSize(int32_t axis) const noexcept { return axis == 0 ? _maxWidth : _maxHeight; }
    void SetMaxSize(int32_t axis, float size) { Change(axis == 0 ? _maxWidth : _maxHeight, size); }

private:
    float _maxWidth = -1;
    float _maxHeight = -1;
};

}
