#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/widgets/ProgressBars.h"
#include "view/widgets/Tabs.h"

namespace vantrel {

/// Keeps the index of the selected tab and a property equal. The property is usually the `TabIndex` of a `TabsContext`.
class TabManagerBinding : public NumericBinding {
    VANTREL_OBJECT(TabManagerBinding)
protected:
    void WhenCreated() override;
    void ApplyNewValue(double value) override;

private:
    void WhenSelected();

    Link<BaseTabManager> _tabs;
};

/// Plays a video when the template's button calls `OnClick`. The bound property contains the address of the video.
/// `Loaders` lists nodes that are shown or hidden while the video is opening, for example a loading indicator.
class YoutubeVideoBinding : public PropertyBinding {
    VANTREL_OBJECT(YoutubeVideoBinding)
    class Loader : public Object {
        VANTREL_OBJECT(Loader)
        /// If false, `Target` is visible only while the video is opening. If true, `Target` is hidden during this time.
        bool IsInverted = false;
        Link<SceneNode> Target;
    };
    List<Ref<Loader>> Loaders = List<Ref<Loader>>::New();

    void OnClick();

private:
    void ShowLoaders(bool isOpening);
    void OnOpenedOrFailed();

    bool _isOpening = false;
};

// The game doesn't use the classes below.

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

}
