#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/widgets/Images.h"

namespace vantrel {

/// Moves `DynamicSprite` from one image below its node to the next. If the condition is true, it moves in reverse
/// order. Otherwise it moves in normal order and all images are upside down.
class UUIInventoryItemProgressBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIInventoryItemProgressBinding)
    Link<UUIImage> DynamicSprite;
    /// How long it stays on each image, in seconds.
    float Duration = 0.2f;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;

private:
    Routine SwitchSprite(bool backwards);
    std::vector<Link<UUIImage>> _images;
};

}
