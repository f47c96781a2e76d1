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

/// Chooses how to be notified: outside the game by `NotificationTypeId`, or in it. What isn't given stays.
class SetNotificationSettingsCmd : public GameCmd<SetNotificationSettingsCmd, SetNotificationSettingsInput, Void> {
public:
    explicit SetNotificationSettingsCmd(const Dictionary<int32_t, NotificationState>& settings);
    explicit SetNotificationSettingsCmd(const Dictionary<int32_t, bool>& internalSettings);

protected:
    void OnOk() override;
};

/// All notifications in the game.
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
