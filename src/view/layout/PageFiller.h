#pragma once

#include "engine/layout/LayoutElement.h"

namespace vantrel {

/// Makes its node higher until the content fills its `ScrollView`. For example, the picture of a building uses the
/// space that the rest of the page leaves free. Another `LayoutElement` on the node sets its minimum height.
class PageFiller : public Implements<LayoutElement, ILayoutController> {
    VANTREL_OBJECT(PageFiller)
public:
    float MaxHeight = 0;

    void Place(int32_t axis) override;

protected:
    /// Adapts the node if only the height of the scroll view has changed, because this doesn't rebuild the layout.
    void EachFrameLate() override { Fill(); }

private:
    void Fill();
};

}
