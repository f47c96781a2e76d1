#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Popups for developers. They are available only if `BuildSettings::DeveloperTools` is set, so players never see them.

namespace vantrel {

enum class PopupType : int32_t;
/// A button that runs a test function. It can have an input field for the function's argument, and a second button that
/// undoes the function.
class DevelopmentButtonContext : public Context {
    VANTREL_OBJECT(DevelopmentButtonContext)
public:
    struct State {
        String Name;
        /// Called with the text from the input field.
        Action<const String&> Run;
        bool ShowInput = false;
        /// Undoes what `Run` did. If null, there is no button for undoing.
        Action<> Cancel = nullptr;
    };
    StringProperty ButtonName, Input{""};
    BoolProperty ShowInput, CanCancel;

    void Set(const State& state);
    void OnButtonClick() { _run(Input.Value().Trim()); }
    void OnCancelButtonClick() { _cancel(); }

private:
    Action<const String&> _run;
    Action<> _cancel;
};

class DevelopmentPopupContext : public PopupContextBase {
    VANTREL_OBJECT(DevelopmentPopupContext)
public:
    Child<DropDownContext> ServerDropDown;
    Child<ContextList<DevelopmentButtonContext>> Buttons;

protected:
    void SetUp() override;
    void OnEnabled() override;

private:
    void OnItemSelected();
    void Open(const ToOpen<PopupType>& popup);
};

/// A popup for developers with a button for each notification of the game. A tap shows the notification at once.
class NotificationDevelopmentPopupContext : public PopupContextBase {
    VANTREL_OBJECT(NotificationDevelopmentPopupContext)
public:
    Child<ContextList<DevelopmentButtonContext>> Buttons;

protected:
    void OnEnabled() override;
};

/// A popup for developers to test the notifications that the device shows while the game is closed. There is a button
/// for each notification, which then appears 15 seconds later.
class LocalNotificationDevelopmentPopupContext : public PopupContextBase {
    VANTREL_OBJECT(LocalNotificationDevelopmentPopupContext)
public:
    Child<ContextList<DevelopmentButtonContext>> Buttons;

protected:
    void OnEnabled() override;
};

/// A popup for developers that signs in with any account.
class ForceLoginPopupContext : public PopupContextBase {
    VANTREL_OBJECT(ForceLoginPopupContext)
public:
    StringProperty SocialId{""}, AuthKey{""}, Email{""}, Password{""}, ClusterId{""};
    /// True if the input field contains the hash of the password instead of the password.
    BoolProperty PasswordHashed;

    void InvertPasswordHashed() { PasswordHashed.Set(!PasswordHashed); }
    void DoLogin();

protected:
    /// Restores the last input.
    void OnEnabled() override;
};

}
