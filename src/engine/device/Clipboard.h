#pragma once

#include "base/String.h"

namespace vantrel {

/// The clipboard of the device. If the game has no window, it has its own clipboard. Use this class only on the main
/// thread.
class Clipboard {
public:
    /// Returns an empty string if the clipboard contains no text.
    static String Text();
    static void SetText(const String& text);
};

}
