#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

/// Switches between full screen and a normal window. `GameWindow` reacts to `Changed`.
class FullScreen {
public:
    static void ChangeFullScreenMode(bool state);
    static bool IsOn() noexcept;
    static const EventNoExcept<bool>& Changed();
};

}
