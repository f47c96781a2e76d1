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

/// Changes the player's settings for notifications. The first constructor is for notifications outside the game, by
/// `NotificationTypeId`, and the second one is for those in the game. Types that aren't in the dictionary keep their
/// setting.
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
