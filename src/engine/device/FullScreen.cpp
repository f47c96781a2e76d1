/*
 * Stores the full screen state and announces its changes.
 */
#include "engine/device/FullScreen.h"

namespace vantrel {

static constinit bool isOn = false;

void FullScreen::ChangeFullScreenMode(bool state) {
    // Listeners already see the new state, and repeating a state raises nothing.
    if (std::exchange(isOn, state) != state) Changed().Dispatch(state);
}

bool FullScreen::IsOn() noexcept { return isOn; }

const EventNoExcept<bool>& FullScreen::Changed() {
    static const auto& changed = *new EventNoExcept<bool>("FullScreen.Changed");
    return changed;
}

}
