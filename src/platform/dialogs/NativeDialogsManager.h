#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class DeviceObject;

/// Message boxes of the device itself, for when the game's own can't be shown. Main thread only.
class NativeDialogsManager : public Object {
public:
    NativeDialogsManager() noexcept;
    ~NativeDialogsManager() override;

    /// Gets the text of the clicked button.
    using OnClick = Action<const String&>;

    /// Before anything is shown.
    void Initialize();
    /// With one to three buttons. Shows nothing where the device has no such boxes.
    void ShowMessageBox(const String& caption, const String& message, const List<String>& buttons, bool cancelable,
                        OnClick onClick);

    /// An answer of the device, as lines: the kind of dialog, its id, the button.
    void OnAnswer(const String& payload);

private:
    Ref<DeviceObject> _helper;  // absent where the device has no such boxes
    Dictionary<int32_t, OnClick> _actions = Dictionary<int32_t, OnClick>::New();  // by dialog
};

}
