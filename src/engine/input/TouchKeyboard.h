#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// What an on-screen keyboard is asked for.
struct KeyboardRequest {
    String text;
    bool multiline = false;
    bool secure = false;
    bool autocorrection = true;
};

/// The device's on-screen keyboard while a field is edited. Where there is none, as on a desktop, fields take the keys
/// as `Input` tells them.
class ITouchKeyboard : public Interface {
public:
    virtual String Text() const = 0;
    virtual void SetText(const String& text) = 0;
    virtual bool IsDone() const = 0;
    virtual bool WasCanceled() const = 0;
    virtual void Close() = 0;
};

class TouchKeyboard {
public:
    using Opener = Ref<ITouchKeyboard> (*)(const KeyboardRequest& request);

    /// Absent where there is none.
    static Ref<ITouchKeyboard> Open(const KeyboardRequest& request);
    /// For the device and for tests; absent for none.
    static void SetOpener(Opener open) noexcept;
};

}
