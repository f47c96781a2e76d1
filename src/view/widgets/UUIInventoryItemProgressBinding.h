#pragma once

// The game doesn't use this class.

#include "view/binding/families/BooleanBinding.h"
#include "view/widgets/Images.h"

namespace vantrel {

/// Shows a running light in a row of images, which are the children of its node. The light is the image
/// `DynamicSprite`, which lies over one image after the other. If the bound value is true, the light runs backwards,
/// from the last image to the first. If the value is false, the light runs forwards, and all images are turned upside
/// down to show the other direction.
class UUIInventoryItemProgressBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIInventoryItemProgressBinding)
    Link<UUIImage> DynamicSprite;
    /// `DynamicSprite` stays over each image for this time, in seconds.
    float Duration = 0.2f;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;

private:
    Routine SwitchSprite(bool backwards);
    std::vector<Link<UUIImage>> _images;
};

}
