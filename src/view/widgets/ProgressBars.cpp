/*
 * Caps slider values: with a stop value of 60, 80 becomes 60.
 */
#include "view/widgets/ProgressBars.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UUICustomSlider, Slider)

void UUICustomSlider::Set(float value, bool raisesEvent) {
    Slider::Set(_stopValue >= 1 ? std::min(value, static_cast<float>(_stopValue)) : value, raisesEvent);
}

}
