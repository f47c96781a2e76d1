#pragma once

#include "engine/layout/LayoutElement.h"

namespace vantrel {

/// Makes its node higher while the page has empty space below its content. The node must be in a `ScrollView`. Another
/// `LayoutElement` sets the usual height of the node. The larger one of the two heights is used.
class PageFiller : public LayoutElement {
    VANTREL_OBJECT(PageFiller)
public:
    float MaxHeight = 0;

protected:
    void EachFrameLate() override;
};

}
