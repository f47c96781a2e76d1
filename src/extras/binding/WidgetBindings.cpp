#include "extras/binding/WidgetBindings.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(DiscountBinding, PropertyBinding, FIELD(DiscountType), FIELD(TabManager))
VANTREL_TYPE(ProgressBinding::ProgressHolder, Object, FIELD(ProgressBar), FIELD(ProgressBarOffset))
VANTREL_TYPE(ProgressBinding, NumericBinding, FIELD(Progresses))
VANTREL_TYPE(ViralityProgressItem, Object, FIELD(Quantity), FIELD(ProgressValue))
VANTREL_TYPE(ViralityProgressBinding, NumericBinding, FIELD(Slider), FIELD(Values))
VANTREL_TYPE(IntFieldBinding, NumericBinding, FIELD(FieldName), FIELD(Behaviour))
VANTREL_TYPE(UUISliderDirectionBinding, BooleanBinding, FIELD(Slider))

void DiscountBinding::Bind() {
    PropertyBinding::Bind();
    if (TabManager) TabManager->OnSelectedIndexChanged.Subscribe({this, &DiscountBinding::SetDiscountOfTab});
}
void DiscountBinding::Unbind() {
    PropertyBinding::Unbind();
    if (TabManager) TabManager->OnSelectedIndexChanged.Unsubscribe({this, &DiscountBinding::SetDiscountOfTab});
}
void DiscountBinding::SetDiscountOfTab() {
    const int32_t tab = TabManager ? TabManager->SelectedIndex() : -1;
    if (tab < 0) return;
    PropertiesHelper::SetNumber(Found(), DiscountType && tab < DiscountType.Count() ? DiscountType[tab] : -1);
}

void ProgressBinding::ApplyNewValue(double value) {
    if (!Progresses) return;
    for (const auto& each : Progresses)
        if (const auto bar = each ? each->ProgressBar.As<IProgressBar>() : nullptr)
            bar->SetValue(static_cast<float>(value) + each->ProgressBarOffset);
}

/// Shows the number of invited friends (`value`) in the bar. `Values` contains milestones. For example, the bar is at
/// 0.2 for 1 friend and at 0.4 for 5 friends. Then it is at 0.3 for 3 friends, halfway between these milestones. If the
/// number is below the first milestone or above the last one, the bar doesn't change.
void ViralityProgressBinding::ApplyNewValue(double value) {
    const auto bar = Slider ? Slider->Get<IProgressBar>() : nullptr;
    if (!bar || !Values) return;
    for (int32_t i = 0; i < Values.Count(); ++i) {
        const auto& next = *Values[i];
        if (value > next.Quantity) continue;
        if (value == next.Quantity) return bar->SetValue(next.ProgressValue);
        // The number is below the first milestone, so leave the bar as it is.
        if (i == 0) return;
        const auto& previous = *Values[i - 1];
        // 0 at the previous milestone, 1 at the next one
        const double share = (value - previous.Quantity) / (next.Quantity - previous.Quantity);
        return bar->SetValue(
            static_cast<float>(previous.ProgressValue + (next.ProgressValue - previous.ProgressValue) * share));
    }
}

void IntFieldBinding::ApplyNewValue(double value) {
    const auto* field = Behaviour ? Behaviour->GetType().FindMember(FieldName.View()) : nullptr;
    // Only a field of the type `int32_t` can be set.
    if (!field || !field->IsStored() || field->type != TypeOf<int32_t>) return;
    Value::Set(*Behaviour, *field, Value::Of(static_cast<int32_t>(value)));
}

void UUISliderDirectionBinding::ApplyNewValue(bool newValue) {
    const auto slider = Slider ? Slider : Node()->Get<UUICustomSlider>();
    if (!slider) return;
    slider->Direction = newValue ? SliderDirection::RightToLeft : SliderDirection::LeftToRight;
    slider->Refresh();
}

}
