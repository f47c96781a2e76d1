#pragma once

#include "engine/layout/Layout.h"

namespace vantrel {

/// Makes its node higher while the page has empty space below its content. The node must be in a `ScrollView`. Its
/// usual height is set by a `LayoutElement`.
class PageFiller : public Implements<Component, ILayoutElement> {
    VANTREL_OBJECT(PageFiller)
public:
    float MaxHeight = 0;

    LayoutSize SizeOn(int32_t axis) const override;
    int32_t LayoutPriority() const override {
        return 1;
    }  // the same as that of `LayoutElement`, so the larger value counts

protected:
    void EachFrameLate() override;

private:
    float _height = 0;
};

}
