#pragma once

#include "view/binding/NumericBindings.h"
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

/// Lets the player choose a number with a slider. The bounds can come from properties:
///
///     UUISliderBinding: {Path: Count, MaxPath: Available, StopPath: Affordable, UiSliderReceiver: .}
class UUISliderBinding : public PollingCustomBoundsNumericBinding {
    VANTREL_OBJECT(UUISliderBinding)
    /// If true, the slider is disabled when the player has no choice. This is the case if the maximum is 0 or 1, for
    /// example if only one unit is available.
    bool IsLockable = false;
    /// If null, the binding uses the slider of its own node.
    Link<UUICustomSlider> UiSliderReceiver;
    // The binding writes `Min` and `Max` to the properties at these paths.
    BindingPath MinValueOutPath;
    BindingPath MaxValueOutPath;

protected:
    double GetValue() override;
    void SetValue(double part) override;
    void WhenCreated() override;
    void RegisterPaths() override;
    void Bind() override;

private:
    void UpdateLock();

    bool _isLocked = false;
};

}
