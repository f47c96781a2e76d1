#pragma once

#include "engine/layout/LayoutElement.h"

namespace vantrel {

/// Makes its node higher while the page has empty space below its content. The node must be in a `ScrollView`. Its
/// usual height is set by another `LayoutElement`. The larger height counts.
class PageFiller : public LayoutElement {
    VANTREL_OBJECT(PageFiller)
public:
    float MaxHeight = 0;

protected:
    void EachFrameLate() override;
};

}
