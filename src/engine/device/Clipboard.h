#pragma once

#include "base/String.h"

namespace vantrel {

/// What the player has copied, here or in another program. Without a window it is the game's own. Main thread only.
class Clipboard {
public:
    /// "" when there is no text.
    static String Text();
    static void SetText(const String& text);
};

}
