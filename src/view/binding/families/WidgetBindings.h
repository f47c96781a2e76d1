#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/widgets/ProgressBars.h"
#include "view/widgets/Tabs.h"

namespace vantrel {

/// Keeps the chosen tab of its node's manager and a number the same: mostly the `TabIndex` of a `TabsContext`.
class TabManagerBinding : public NumericBinding {
    VANTREL_OBJECT(TabManagerBinding)
protected:
    void WhenCreated() override;
    void ApplyNewValue(double value) override;

private:
    void WhenSelected();

    Link<BaseTabManager> _tabs;
};

/// Tells which kind of discount belongs to the chosen tab; -1 for none.
class DiscountBinding : public PropertyBinding {
    VANTREL_OBJECT(DiscountBinding)
    List<int32_t> DiscountType;
    Link<BaseTabManager> TabManager;

protected:
    void Bind() override;
    void Unbind() override;
    void OnChange() override { Tell(); }

private:
    void Tell();
};

/// Several progress bars, each ahead of the value or behind it.
class ProgressBinding : public NumericBinding {
    VANTREL_OBJECT(ProgressBinding)
    class ProgressHolder : public Object {
        VANTREL_OBJECT(ProgressHolder)
        /// A component that is an `IProgressBar`.
        Link<Component> ProgressBar;
        float ProgressBarOffset = 0;
    };
    List<Ref<ProgressHolder>> Progresses;

protected:
    void ApplyNewValue(double value) override;
};

/// How far the progress bar is at a number of invited friends.
class ViralityProgressItem : public Object {
    VANTREL_OBJECT(ViralityProgressItem)
    int32_t Quantity = 0;
    float ProgressValue = 0;
};

/// A bar that lies between its milestones.
class ViralityProgressBinding : public NumericBinding {
    VANTREL_OBJECT(ViralityProgressBinding)
    Link<SceneNode> Slider;
    /// By quantity, from the least. Beyond the last one the bar stays as it is.
    List<Ref<ViralityProgressItem>> Values;

protected:
    void ApplyNewValue(double value) override;
};

/// Plays the video that a property names when its button calls `OnClick`. Until it has begun its loaders are shown.
class YoutubeVideoBinding : public PropertyBinding {
    VANTREL_OBJECT(YoutubeVideoBinding)
    class Loader : public Object {
        VANTREL_OBJECT(Loader)
        /// It is hidden instead.
        bool IsInverted = false;
        Link<SceneNode> Target;
    };
    List<Ref<Loader>> Loaders = List<Ref<Loader>>::New();

    void OnClick();

private:
    void ProcessLoaders(bool activate);
    void OnOver();

    bool _isLookedFor = false;
};

/// Copies a number into a field of another component, by its name.
class IntFieldBinding : public NumericBinding {
    VANTREL_OBJECT(IntFieldBinding)
    String FieldName;
    Link<Component> Behaviour;

protected:
    void ApplyNewValue(double value) override;
};

}
