#pragma once

#include "engine/layout/LayoutElement.h"

namespace vantrel {

/// Makes its node higher until the content fills its `ScrollView`. For example, the picture of a building uses the
/// space that the rest of the page leaves free. Another `LayoutElement` on the node sets its minimum height.
class PageFiller : public LayoutElement {
    VANTREL_OBJECT(PageFiller)
public:
    float MaxHeight = 0;

protected:
    void EachFrameLate() override;
};

}
