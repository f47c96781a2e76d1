#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class DeviceObject;

/// Shows dialogs of the device instead of the game's own popups, for example if the server can't be reached. Each
/// dialog has one to three buttons. If the device has no such dialogs, nothing is shown. Use this class only on the
/// main thread.
class NativeDialogsManager : public Object {
public:
    NativeDialogsManager() noexcept;
    ~NativeDialogsManager() override;

    /// Connects this object with the device's dialogs. Call this before the first dialog.
    void Initialize();

    bool HasMessageBoxes() const noexcept { return static_cast<bool>(_messageBoxes); }
    /// Receives the text of the selected button.
    using OnClick = Action<const String&>;
    void ShowMessageBox(const String& caption, const String& message, const List<String>& buttons, bool cancellable,
                        OnClick onClick);

    /// Receives the text of the selected button, followed by the entered texts.
    using OnEntered = Action<const List<String>&>;
    void ShowPromptMessageBox(const String& caption, const String& message, const String& prompt,
                              const List<String>& buttons, bool cancellable, OnEntered onEntered);
    /// Like ShowPromptMessageBox(), but hides the entered text.
    void ShowSecurePromptMessageBox(const String& caption, const String& message, const String& prompt,
                                    const List<String>& buttons, bool cancellable, OnEntered onEntered);
    void ShowLoginPasswordMessageBox(const String& caption, const String& message, const String& login,
                                     const String& password, const List<String>& buttons, bool cancellable,
                                     OnEntered onEntered);

    /// Shows that the game is busy. The dialog stays open until HideProgressDialog() is called.
    void ShowProgressDialog(const String& caption, const String& message, bool cancellable);
    void HideProgressDialog();

    /// Processes the player's answer to a dialog. The lines of `payload` are the kind of the dialog, its id, the
    /// selected button and the entered texts.
    void OnAnswer(const String& payload);

private:
    void Show(const Ref<DeviceObject>& helper, const char* kind, const String& caption, const String& message,
              const List<String>& buttons, const List<String>& values, bool cancellable, OnEntered onAnswer);

    // The device's objects that show dialogs. Null if the device has none.
    Ref<DeviceObject> _messageBoxes;
    Ref<DeviceObject> _otherDialogs;  // for dialogs with input fields, and progress dialogs
    Dictionary<int32_t, OnEntered> _actions = Dictionary<int32_t, OnEntered>::New();  // by dialog id
};

}
