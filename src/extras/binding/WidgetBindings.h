#pragma once

#include "view/binding/BooleanBinding.h"
#include "view/binding/NumericBindings.h"
#include "view/widgets/ProgressBars.h"
#include "view/widgets/Tabs.h"

namespace vantrel {

/// Writes the type of discount that belongs to the selected tab to the bound property. `DiscountType` lists the types
/// in the order of the tabs. If the list is too short, writes -1.
class DiscountBinding : public PropertyBinding {
    VANTREL_OBJECT(DiscountBinding)
    List<int32_t> DiscountType;
    Link<BaseTabManager> TabManager;

protected:
    void Bind() override;
    void Unbind() override;
    void OnChange() override { SetDiscountOfTab(); }

private:
    void SetDiscountOfTab();
};

/// Shows the bound property in several progress bars. Each bar adds its `ProgressBarOffset` to the value.
class ProgressBinding : public NumericBinding {
    VANTREL_OBJECT(ProgressBinding)
    class ProgressHolder : public Object {
        VANTREL_OBJECT(ProgressHolder)
        /// The progress bar, a component that implements `IProgressBar`.
        Link<Component> ProgressBar;
        float ProgressBarOffset = 0;
    };
    List<Ref<ProgressHolder>> Progresses;

protected:
    void ApplyNewValue(double value) override;
};

/// A milestone: when the player has invited `Quantity` friends, the progress bar shows `ProgressValue`.
class ViralityProgressItem : public Object {
    VANTREL_OBJECT(ViralityProgressItem)
    int32_t Quantity = 0;
    float ProgressValue = 0;
};

/// Shows the number of invited friends in a progress bar that has milestones. Between two milestones, the bar fills
/// evenly.
class ViralityProgressBinding : public NumericBinding {
    VANTREL_OBJECT(ViralityProgressBinding)
    Link<SceneNode> Slider;
    /// The milestones, sorted by `Quantity`. Include one for 0 friends, because the bar doesn't change while the number
    /// is below the first milestone.
    List<Ref<ViralityProgressItem>> Values;

protected:
    void ApplyNewValue(double value) override;
};

/// Copies a number to a field of another component. The field is found by its name.
class IntFieldBinding : public NumericBinding {
    VANTREL_OBJECT(IntFieldBinding)
    String FieldName;
    Link<Component> Behaviour;

protected:
    void ApplyNewValue(double value) override;
};

class UUISliderDirectionBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISliderDirectionBinding)
    Link<UUICustomSlider> Slider;

protected:
    void ApplyNewValue(bool newValue) override;
};

}
