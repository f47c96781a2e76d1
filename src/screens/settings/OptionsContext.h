#pragma once

#include "core/EventSubscriber.h"
#include "screens/controls/InputControls.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SetNotificationSettingsCmd;
enum class NotificationState : int32_t;

/// A row for a group of notifications. The player chooses how the device shows them while the game is closed.
class NotificationSettingsItemContext : public Context {
    VANTREL_OBJECT(NotificationSettingsItemContext)
public:
    struct State {
        int32_t Group;  // contains a `NotificationSettingsGroup`
        String Name;
        vantrel::NotificationState Notification;
    };
    StringProperty Notifications;
    /// How the device shows the notifications of this group, as a value of the enum `NotificationState`.
    IntProperty NotificationState;

    void Set(const State& state);
    int32_t Group() const noexcept { return _group; }
    /// Called when the player taps one of the row's buttons.
    void SetNotificationState(int32_t state);

    bool IsUnsaved = false;  // true if the player has changed the setting since the last save

private:
    int32_t _group = 0;
};

/// Lets the player enter a code for a gift.
class GiftCodeContext : public RefreshableContext {
    VANTREL_OBJECT(GiftCodeContext)
public:
    StringProperty GiftCode{""};
    /// False for some time after too many wrong codes.
    BoolProperty IsAvailable;
    /// True if the player has tapped the button without entering a code.
    BoolProperty ShowAlert;

    void OnApplyClick();

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Returns false if there is no gift to collect.
    static bool ShowGift();

    String _appliedCode = "";
};

/// The tab with settings for sound, language and notifications. Some changes require a restart of the game, so the
/// player is asked first.
class OptionsContext : public RefreshableContext {
    VANTREL_OBJECT(OptionsContext)
public:
    Child<SwitchButtonContext> MusicOn, SoundOn, AnimationOn, HdMode, IncognitoOn, NotificationInternalOn;
    BoolProperty HdModeIsSupported, AnimationIsSupported, IncognitoIsSupported, IsGiftCodeAvailable;
    Child<GiftCodeContext> GiftCode;
    Child<DropDownContext> Languages;
    Child<ContextList<NotificationSettingsItemContext>> Notifications;

    /// Saves the settings for notifications of the device.
    void OnSave();

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    void OnMusic();
    void OnSound();
    void OnAnimation();
    void OnHdMode();
    void OnIncognito();
    void OnInternalNotifications();
    void OnLanguage();
    /// Shows the current settings again. Called if the player cancels a change or the server refuses it.
    void Reset();
    void FillLists(const UserReadGuard& user);
    Ref<SetNotificationSettingsCmd> SavingNotifications();

    EventSubscriber _subscriber;
    bool _areListsFilled = false;
};

}
