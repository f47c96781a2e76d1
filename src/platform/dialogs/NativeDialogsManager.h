#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class DeviceObject;

/// Dialogs of the device itself, for when the game's own can't be shown. Each has one to three buttons. Where the
/// device has no such dialog, nothing is shown. Main thread only.
class NativeDialogsManager : public Object {
public:
    NativeDialogsManager() noexcept;
    ~NativeDialogsManager() override;

    /// Before anything is shown.
    void Initialize();

    bool HasMessageBoxes() const noexcept { return static_cast<bool>(_messageBoxes); }
    /// Gets the text of the clicked button.
    using OnClick = Action<const String&>;
    void ShowMessageBox(const String& caption, const String& message, const List<String>& buttons, bool cancelable,
                        OnClick onClick);

    /// Gets the text of the clicked button, and behind it what was entered.
    using OnEntered = Action<const List<String>&>;
    void ShowPromptMessageBox(const String& caption, const String& message, const String& prompt,
                              const List<String>& buttons, bool cancelable, OnEntered onEntered);
    /// The same, but nobody can read along.
    void ShowSecurePromptMessageBox(const String& caption, const String& message, const String& prompt,
                                    const List<String>& buttons, bool cancelable, OnEntered onEntered);
    void ShowLoginPasswordMessageBox(const String& caption, const String& message, const String& login,
                                     const String& password, const List<String>& buttons, bool cancelable,
                                     OnEntered onEntered);

    /// Until it is hidden.
    void ShowProgressDialog(const String& caption, const String& message, bool cancelable);
    void HideProgressDialog();

    /// An answer of the device, as lines: the kind of dialog, its id, the button, what was entered.
    void OnAnswer(const String& payload);

private:
    void Show(const Ref<DeviceObject>& helper, const char* kind, const String& caption, const String& message,
              const List<String>& buttons, const List<String>& values, bool cancelable, OnEntered onAnswer);

    // Absent where the device has no such dialogs.
    Ref<DeviceObject> _messageBoxes;
    Ref<DeviceObject> _otherDialogs;
    Dictionary<int32_t, OnEntered> _actions = Dictionary<int32_t, OnEntered>::New();  // by dialog
};

}
