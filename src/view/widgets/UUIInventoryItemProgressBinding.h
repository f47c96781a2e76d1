#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/widgets/Images.h"

namespace vantrel {

/// Moves `DynamicSprite` from one image below its node to the next, again and again. If the condition is true, starts
/// with the last image and moves backwards. Otherwise moves forwards and turns all images upside down.
class UUIInventoryItemProgressBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIInventoryItemProgressBinding)
    Link<UUIImage> DynamicSprite;
    /// `DynamicSprite` shows each image for this time, in seconds.
    float Duration = 0.2f;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;

private:
    Routine SwitchSprite(bool backwards);
    std::vector<Link<UUIImage>> _images;
};

}
