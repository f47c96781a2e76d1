#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

/// Whether the game takes the whole screen. The window follows.
class FullScreen {
public:
    static void ChangeFullScreenMode(bool state);
    static bool IsOn() noexcept;
    static const EventNoExcept<bool>& Changed();
};

}
