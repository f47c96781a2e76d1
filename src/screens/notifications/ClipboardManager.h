#pragma once

#include "base/String.h"

namespace vantrel {

class ClipboardManager {
public:
    /// For the player to use in another program. He is told so by the message, for a short time.
    static void CopyToClipboard(const String& text, const String& alertMessage);
};

}
