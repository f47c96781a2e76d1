#pragma once

#include <unordered_map>

#include "view/binding/families/NumericBindings.h"
#include "view/layout/Swipes.h"

namespace vantrel {

/// Calls a method of the context when its node is swiped sideways.
///
///     SwipeBinding: {Next: OnNextRoom, Previous: OnPreviousRoom}
class SwipeBinding : public BaseBinding {
    VANTREL_OBJECT(SwipeBinding)
    /// To the left, as one turns pages, and to the right.
    BindingPath Next, Previous;

protected:
    void RegisterPaths() override;
    void WhenCreated() override;

private:
    void OnSwiped(SwipeDirections direction);
};

/// The node's `ScrollView` shows one of several things, by a number: each is found again where it was left.
class ScrollMemoryBinding : public NumericBinding {
    VANTREL_OBJECT(ScrollMemoryBinding)
protected:
    void ApplyNewValue(double value) override;

private:
    std::unordered_map<int32_t, Vector2> _places;
    int32_t _shown = -1;
};

}
