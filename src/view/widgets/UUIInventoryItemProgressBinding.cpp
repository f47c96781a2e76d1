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
/// Shows the new direction and starts to move the sprite.
void UUIInventoryItemProgressBinding::ApplyNewValue(bool newValue) {
    StopRoutines();
    if (!IsActive() || !DynamicSprite) return;
    const auto show = [=](const Link<UUIImage>& image) {
        image->SetFlip(newValue ? FliType::None : FliType::Vertical);
        if (const auto colors = image->Node()->Get<HslController>()) colors->SetPreset(newValue ? 0 : 1);
    };
    std::for_each(_images.begin(), _images.end(), show);
    show(DynamicSprite);
    if (!_images.empty()) StartRoutine(SwitchSprite(newValue));
}
/// Moves the sprite from image to image, forever.
Routine UUIInventoryItemProgressBinding::SwitchSprite(bool backwards) {
    const size_t count = _images.size();
    // Adding `count - 1` leads to the previous image.
    for (size_t i = backwards ? count - 1 : 0;; i = (i + (backwards ? count - 1 : 1)) % count) {
        co_yield New<WaitForSeconds>(Duration);
        DynamicSprite->Node()->SetParent(_images[i]->Node());
        DynamicSprite->Node()->Transform()->SetLocalPosition({});
    }
}

}
