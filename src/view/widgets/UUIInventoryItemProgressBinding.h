#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/widgets/Images.h"

namespace vantrel {

/// Lets an image run through the images below its node: forwards and upside down while the answer is no, otherwise
/// back.
class UUIInventoryItemProgressBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIInventoryItemProgressBinding)
    Link<UUIImage> DynamicSprite;
    /// Seconds on each.
    float Duration = 0.2f;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;

private:
    Routine SwitchSprite(bool backwards);
    std::vector<Link<UUIImage>> _images;
};

}
