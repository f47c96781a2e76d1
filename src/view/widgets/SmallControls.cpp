/*
 * Runs four separate small controls, which share no state. The text settings are picked once at
 * the start, while the chat line is laid out again in each frame. The other two prepare their
 * links when created: one collects the images that its routine later steps through, the other
 * looks for the object that drags will turn.
 */
#include "view/widgets/SmallControls.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/Waits.h"
#include "services/settings/SettingsManager.h"
#include "view/shell/SceneTools.h"

namespace vantrel {

VANTREL_TYPE(LanguageTextConfigurator::FontSettings, Object,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.LanguageTextConfigurator+FontSettings",
    FIELD(Id, "Language"), FIELD(Size), FIELD(LineSpacing), FIELD(Wraps), FIELD(OverflowsDown))
VANTREL_TYPE(LanguageTextConfigurator, Component,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.LanguageTextConfigurator", FIELD(TextComponent), FIELD(Settings))
VANTREL_TYPE(UUIInventoryItemProgressBinding, BooleanBinding,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.UUIInventoryItemProgressBinding", FIELD(DynamicSprite), FIELD(Duration))
VANTREL_TYPE(UUIMiniChatItemSizeSetter, Component,
    "Assets.Mobile.Views.EngineUI.Controls.Misc.UUIMiniChatItemSizeSetter", FIELD(Name), FIELD(Message), FIELD(Spacing))
VANTREL_TYPE(PreviewRotationController, Component, "Assets.Mobile.Views.EngineUI.Controls.PreviewRotationController",
    FIELD(ScrollArea), FIELD(Mask), FIELD(RotationTarget), FIELD(RotationRate), FIELD(MinAngle), FIELD(MaxAngle))

void LanguageTextConfigurator::WhenStarted() {
    const auto language = LanguageHelper::GetLanguage(AppModel::Settings().GetDeviceCulture().Name.View());
    const auto settings = Settings.FirstOrDefault([=](const Ref<FontSettings>& each) { return each->Id == language; });
    // A language without an entry leaves the text as it is. With two entries for a language, the
    // first one counts.
    if (!settings || !TextComponent) return;
    TextComponent->SetFontSize(settings->Size);
    TextComponent->SetLineSpacing(settings->LineSpacing);
    TextComponent->SetWraps(settings->Wraps);
    TextComponent->SetOverflowsDown(settings->OverflowsDown);
}

void UUIInventoryItemProgressBinding::WhenCreated() {
    for (const auto& child : Node()->Children())
        if (const auto image = child->Get<UUIImage>()) _images.push_back(image);
}
void UUIInventoryItemProgressBinding::ApplyNewValue(bool newValue) {
    // The routine never ends by itself. Without this, the old one would go on moving the same
    // sprite beside the new one.
    StopRoutines();
    if (!IsActive() || !DynamicSprite) return;
    const auto show = [=](const Link<UUIImage>& image) {
        image->SetFlip(newValue ? FliType::None : FliType::Vertical);
        if (const auto colors = image->Node()->Get<HslController>()) colors->SetPreset(newValue ? 0 : 1);
    };
    std::for_each(_images.begin(), _images.end(), show);
    show(DynamicSprite);
    // `SwitchSprite` divides by the number of images, so it must not start without any.
    if (!_images.empty()) StartRoutine(SwitchSprite(newValue));
}
Routine UUIInventoryItemProgressBinding::SwitchSprite(bool backwards) {
    const size_t count = _images.size();
    // Adding `count - 1` is a step back that never takes the unsigned index below 0: with 3 images
    // it goes 2, 1, 0, 2.
    for (size_t i = backwards ? count - 1 : 0;; i = (i + (backwards ? count - 1 : 1)) % count) {
        co_yield New<WaitForSeconds>(Duration);
        DynamicSprite->Node()->SetParent(_images[i]->Node());
        DynamicSprite->Node()->Transform()->SetLocalPosition({});
    }
}

void UUIMiniChatItemSizeSetter::EachFrameLate() {
    if (!Name || !Message) return;
    const float width = Name->SizeOn(0).preferred;
    Name->Rectangle().SetPivot({0, 0.5f});
    Name->Rectangle().SetSize(0, width);
    Message->Rectangle().SetPivot({0, 0.5f});
    // A name 80 wide with a spacing of 12 moves the left edge of the message by 92.
    Message->Rectangle().SetOffsetMin({width + Spacing, 0});
    Message->Rectangle().SetOffsetMax({});
}

void PreviewRotationController::WhenCreated() {
    if (RotationTarget) return;
    // The search begins at this node and goes on to the root, so a match higher up replaces a
    // lower one.
    for (auto node = Node(); node; node = node->Parent())
        for (const auto& holder : node->GetAll<ComponentHolder>())
            if (holder->Tag == "PreviewCameraHolder") RotationTarget = holder->HoldedComponent.As<Transform>();
}

void PreviewRotationController::OnDrag(PointerEvent& event) {
    if (RotationTarget) {
        auto angles = RotationTarget->LocalAngles();
        // Adding 360 lets a turn pass below 0: from 10 degrees, a drag of -40 at a rate of 0.5
        // gives 350.
        const float angle = std::fmod(angles.y + event.delta.x * RotationRate + 360, 360.0f);
        // Beyond its range it stays at the nearer end.
        const auto distance = [=](float end) { return std::abs(std::remainder(angle - end, 360.0f)); };
        const bool isWithin = angle >= MinAngle && angle <= MaxAngle;
        // Distances are measured the shorter way round. For a range of 30 to 90, 350 is 40 away
        // from 30 and 100 away from 90, so it becomes 30.
        angles.y = isWithin ? angle : distance(MinAngle) <= distance(MaxAngle) ? MinAngle : MaxAngle;
        RotationTarget->SetLocalAngles(angles);
    }
    if (Mask && ScrollArea) MoveMask(event.delta.x);
}

void PreviewRotationController::MoveMask(float delta) {
    const float width = ScrollArea->Width();
    Mask->SetSize(0, width * 2);
    auto place = Mask->LocalPosition();
    // Keeps the place within half a width of 0: at a width of 200, 90 + 30 becomes -80. The strip
    // repeats after each width, so this jump can't be seen. A width of 0 would give no valid
    // remainder.
    place.x = width > 0 ? std::remainder(place.x + delta, width) : 0;
    Mask->SetLocalPosition(place);
}

}
