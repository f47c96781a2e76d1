#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// The settings for an on-screen keyboard.
struct KeyboardRequest {
    String text;
    bool multiline = false;
    bool secure = false;
    bool autocorrection = true;
};

/// The on-screen keyboard of the device while the player edits a text field. On devices without one, text fields use
/// the keys from `Input`.
class ITouchKeyboard : public Interface {
public:
    virtual String Text() const = 0;
    virtual void SetText(const String& text) = 0;
    virtual bool IsDone() const = 0;
    virtual bool WasCancelled() const = 0;
    virtual void Close() = 0;
};

class TouchKeyboard {
public:
    using Opener = Ref<ITouchKeyboard> (*)(const KeyboardRequest& request);

    /// Opens the on-screen keyboard. Returns null if the device has none.
    static Ref<ITouchKeyboard> Open(const KeyboardRequest& request);
    /// Sets the function that opens the keyboard. Null means that there is none. The device and tests call this.
    static void SetOpener(Opener open) noexcept;
};

}
