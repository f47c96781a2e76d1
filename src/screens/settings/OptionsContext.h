#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class NotificationState : int32_t;

/// How the device tells the player of one kind of event while he isn't in the game.
class NotificationSettingsItemContext : public SimpleContext {
    VANTREL_OBJECT(NotificationSettingsItemContext)
public:
    struct State {
        int32_t Group;  // a `NotificationSettingsGroup`
        String Name;
        vantrel::NotificationState Notification;
    };
    StringProperty Notifications;
    /// A `NotificationState`.
    IntProperty NotificationState;

    void Set(const State& state);
    int32_t Group() const noexcept { return _group; }
    void SetNotificationState(int32_t state) { NotificationState.Set(state); }

private:
    int32_t _group = 0;
};

/// The player enters a code that he got somewhere, for a gift.
class GiftCodeContext : public RefreshableContext {
    VANTREL_OBJECT(GiftCodeContext)
public:
    StringProperty GiftCode{""};
    /// False for a while after too many wrong ones.
    BoolProperty IsAvailable;
    /// He forgot to enter one.
    BoolProperty ShowAlert;

    void OnApplyClick();

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// False when none waits.
    static bool ShowGift();

    String _appliedCode = "";
};

/// Sound, language, notifications and what else the player can choose. Some of it needs a new start of the game, about
/// which he is asked.
class OptionsContext : public RefreshableContext {
    VANTREL_OBJECT(OptionsContext)
public:
    Child<SwitchButtonContext> MusicOn, SoundOn, AnimationOn, HdMode, IncognitoOn, NotificationInternalOn;
    BoolProperty HdModeIsSupported, AnimationIsSupported, IncognitoIsSupported, IsGiftCodeAvailable;
    Child<GiftCodeContext> GiftCode;
    Child<DropDownContext> Languages;
    Child<ContextList<NotificationSettingsItemContext>> Notifications;

    /// The notifications outside of the game.
    void OnSave();

protected:
    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnMusic();
    void OnSound();
    void OnAnimation();
    void OnHdMode();
    void OnIncognito();
    void OnInternalNotifications();
    void OnLanguage();
    /// Shows what holds, when the player has thought better of it or the server refused.
    void Reset();

    bool _areListsFilled = false;
};

}
