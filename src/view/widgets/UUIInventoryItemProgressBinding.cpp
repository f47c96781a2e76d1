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
/// Turns the images in the new direction and moves `DynamicSprite` over them in this direction.
void UUIInventoryItemProgressBinding::ApplyNewValue(bool isBackwards) {
    StopRoutines();
    if (!IsActive() || !DynamicSprite) return;
    const auto show = [=](const Link<UUIImage>& image) {
        image->SetFlip(isBackwards ? FliType::None : FliType::Vertical);
        // The template has one preset of colours for each direction.
        if (const auto colors = image->Node()->Get<HslController>()) colors->SetPreset(isBackwards ? 0 : 1);
    };
    std::for_each(_images.begin(), _images.end(), show);
    show(DynamicSprite);
    if (!_images.empty()) StartRoutine(SwitchSprite(isBackwards));
}
/// Moves the sprite from image to image, forever.
Routine UUIInventoryItemProgressBinding::SwitchSprite(bool backwards) {
    const size_t count = _images.size();
    // After the last image, the first one follows. Adding `count - 1` therefore leads to the previous image.
    const size_t step = backwards ? count - 1 : 1;
    for (size_t i = backwards ? count - 1 : 0;; i = (i + step) % count) {
        co_yield New<WaitForSeconds>(Duration);
        DynamicSprite->Node()->SetParent(_images[i]->Node());
        DynamicSprite->Node()->Transform()->SetLocalPosition({});
    }
}

}
