#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

/// \file
/// Popups for developers. Players never see them: see `BuildSettings::DeveloperTools`.

namespace vantrel {

enum class PopupType : int32_t;
/// Something to try out.
class DevelopmentButtonContext : public SimpleContext {
    VANTREL_OBJECT(DevelopmentButtonContext)
public:
    struct State {
        String Name;
        /// Gets what was typed.
        Action<const String&> Run;
        bool ShowInput = false;
        /// Takes it back; may be absent.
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
    void Open(PopupType popup, const Ref<Object>& state = nullptr);
};

/// Has any notification of the game shown.
class NotificationDevelopmentPopupContext : public PopupContextBase {
    VANTREL_OBJECT(NotificationDevelopmentPopupContext)
public:
    Child<ContextList<DevelopmentButtonContext>> Buttons;

protected:
    void OnEnabled() override;
};

/// Has the device remind the player of anything, in a quarter of a minute.
class LocalNotificationDevelopmentPopupContext : public PopupContextBase {
    VANTREL_OBJECT(LocalNotificationDevelopmentPopupContext)
public:
    Child<ContextList<DevelopmentButtonContext>> Buttons;

protected:
    void OnEnabled() override;
};

/// Logs in with any account.
class ForceLoginPopupContext : public PopupContextBase {
    VANTREL_OBJECT(ForceLoginPopupContext)
public:
    StringProperty SocialId{""}, AuthKey{""}, Email{""}, Password{""}, ClusterId{""};
    /// The password stands there as the server knows it.
    BoolProperty PasswordHashed;

    void InvertPasswordHashed() { PasswordHashed.Set(!PasswordHashed); }
    void DoLogin();

protected:
    /// As they were last time.
    void OnEnabled() override;
};

}
