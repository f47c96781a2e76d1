#pragma once

#include "base/Dictionary.h"
#include "services/game/GameCmd.h"

namespace vantrel {

enum class NotificationState : int32_t;

class SetNotificationSettingsInput : public Object {
    VANTREL_OBJECT(SetNotificationSettingsInput)
    Dictionary<int32_t, NotificationState> Settings;
    Dictionary<int32_t, bool> InternalSettings;
};

/// Replaces the player's settings for notifications. `settings` is for notifications outside the game. Its keys are
/// `NotificationTypeId` values, and types without an entry are enabled. `internalSettings` is for notifications in the
/// game.
class SetNotificationSettingsCmd : public GameCmd<SetNotificationSettingsCmd, SetNotificationSettingsInput, Void> {
public:
    explicit SetNotificationSettingsCmd(const Dictionary<int32_t, NotificationState>& settings);
    explicit SetNotificationSettingsCmd(const Dictionary<int32_t, bool>& internalSettings);

protected:
    void OnOk() override;
};

/// Enables all notifications in the game. DisableNotificationsCmd disables them.
class EnableNotificationsCmd : public SetNotificationSettingsCmd {
public:
    EnableNotificationsCmd();
    using SetNotificationSettingsCmd::SetNotificationSettingsCmd;
};
class DisableNotificationsCmd : public SetNotificationSettingsCmd {
public:
    DisableNotificationsCmd();
    using SetNotificationSettingsCmd::SetNotificationSettingsCmd;
};

}
