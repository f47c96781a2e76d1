#pragma once

#include "base/String.h"

namespace vantrel {

class ClipboardManager {
public:
    /// Copies the text to the clipboard of the device. Shows `alertMessage` for a short time.
    static void CopyToClipboard(const String& text, const String& alertMessage);
};

}
