#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/widgets/Images.h"

namespace vantrel {

/// Animates a row of images, which are the children of its node. The image `DynamicSprite` lies over one of them and
/// jumps to the next one again and again. If the binding's condition is true, `DynamicSprite` starts at the last image
/// and moves backwards. Otherwise it moves forwards, and all images are upside down.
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
