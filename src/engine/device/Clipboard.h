#pragma once

#include "base/String.h"

namespace vantrel {

/// The clipboard of the device. A game without a window can't use it. Copied texts are then kept in the program, so
/// they can only be pasted there. Use this class only on the main thread.
class Clipboard {
public:
    /// Returns an empty string if the clipboard contains no text.
    static String Text();
    static void SetText(const String& text);
};

}
