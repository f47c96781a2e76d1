#include "view/widgets/UUIInventoryItemProgressBinding.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/nodes/Waits.h"
#include "view/fx/HslControl.h"

namespace vantrel {

VANTREL_TYPE(UUIInventoryItemProgressBinding, BooleanBinding,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.UUIInventoryItemProgressBinding", FIELD(DynamicSprite), FIELD(Duration))

void UUIInventoryItemProgressBinding::WhenCreated() {
    for (const auto& child : Node()->Children())
        if (const auto image = child->Get<UUIImage>()) _images.push_back(image);
}
/// Called when the bound value changes. Lets `DynamicSprite` move in the new direction. All images also show this
/// direction: they are turned upside down for forwards, and have other colours for each direction.
void UUIInventoryItemProgressBinding::ApplyNewValue(bool isBackwards) {
    StopRoutines();
    if (!IsActive() || !DynamicSprite) return;
    const auto showDirection = [=](const Link<UUIImage>& image) {
        image->SetFlip(isBackwards ? FliType::None : FliType::Vertical);
        // In the template, the colours for backwards are preset 0, and those for forwards are preset 1.
        if (const auto colors = image->Node()->Get<HslController>()) colors->SetPreset(isBackwards ? 0 : 1);
    };
    std::for_each(_images.begin(), _images.end(), showDirection);
    showDirection(DynamicSprite);
    if (!_images.empty()) StartRoutine(SwitchSprite(isBackwards));
}
/// Moves `DynamicSprite` from image to image, forever.
Routine UUIInventoryItemProgressBinding::SwitchSprite(bool backwards) {
    const size_t count = _images.size();
    // The index is calculated modulo `count`. So adding `count - 1` leads to the previous image.
    const size_t step = backwards ? count - 1 : 1;
    for (size_t i = backwards ? count - 1 : 0;; i = (i + step) % count) {
        co_yield New<WaitForSeconds>(Duration);
        DynamicSprite->Node()->SetParent(_images[i]->Node());
        DynamicSprite->Node()->Transform()->SetLocalPosition({});
    }
}

}
