#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

/// Decides whether the window fills the whole screen.
class FullScreen {
public:
    static void ChangeFullScreenMode(bool state);
    static bool IsOn() noexcept;
    static const EventNoExcept<bool>& Changed();
};

}
