#pragma once

#include <unordered_map>

#include "view/binding/families/NumericBindings.h"
#include "view/layout/Swipes.h"

namespace vantrel {

/// Calls a method of the context when the player swipes left or right.
///
///     SwipeBinding: {Next: OnNextRoom, Previous: OnPreviousRoom}
class SwipeBinding : public BaseBinding {
    VANTREL_OBJECT(SwipeBinding)
    /// A swipe to the left calls `Next`. A swipe to the right calls `Previous`.
    BindingPath Next, Previous;

protected:
    void RegisterPaths() override;
    void WhenCreated() override;

private:
    void OnSwiped(SwipeDirections direction);
};

/// Remembers a scroll position for each value of the property, for example for each tab. Use this binding if the tabs
/// share one `ScrollView`.
class ScrollMemoryBinding : public NumericBinding {
    VANTREL_OBJECT(ScrollMemoryBinding)
protected:
    void ApplyNewValue(double value) override;

private:
    std::unordered_map<int32_t, Vector2> _scrollPositions;
    int32_t _shownPage = -1;
};

}
