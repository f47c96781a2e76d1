/*
 * Sends notification settings to the server and, once it has accepted them, stores the same values
 * in the player's state. Each constructor fills one of the two dictionaries and leaves the other
 * null. Because saving null changes nothing, OnOk() can save both without knowing which
 * constructor was used.
 */
#include "model/messages/SetNotificationSettingsCmd.h"

#include "base/Register.h"
#include "core/Locator.h"
#include "model/commands/WaitForUser.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotificationManager.h"

namespace vantrel {

VANTREL_TYPE(SetNotificationSettingsInput, Object,
    FIELD(Settings, "s"),
    FIELD(InternalSettings, "g"))

static Ref<SetNotificationSettingsInput> Input(const Dictionary<int32_t, NotificationState>& settings,
                                               const Dictionary<int32_t, bool>& internalSettings) {
    const auto input = New<SetNotificationSettingsInput>();
    input->Settings = settings;
    input->InternalSettings = internalSettings;
    return input;
}

SetNotificationSettingsCmd::SetNotificationSettingsCmd(const Dictionary<int32_t, NotificationState>& settings)
    : GameCmd("EngineNotificationManager.SaveSettings", Input(settings, nullptr)) {
    EventCategory = EventCategory::Settings;
}
SetNotificationSettingsCmd::SetNotificationSettingsCmd(const Dictionary<int32_t, bool>& internalSettings)
    : GameCmd("EngineNotificationManager.SaveSettings", Input(nullptr, internalSettings)) {
    EventCategory = EventCategory::Settings;
}

void SetNotificationSettingsCmd::OnOk() {
    // The reply is Void, so the accepted values are taken from the request itself.
    const auto& sent = *Request()->Dto;
    const auto user = WaitForUser();
    user.Notifications().SavePushSettings(sent.Settings);
    user.Notifications().SaveInGameSettings(sent.InternalSettings);
    // Must come after both saves, so that planning sees the new settings.
    Service<ILocalNotificationManager>()->PlanAgain(user);
}

// AllDisabled(true) gives {-1: true}. The bool values select the constructor for the settings
// inside the game.
static Dictionary<int32_t, bool> AllDisabled(bool value) { return {{NotificationWrapper::AllDisabled, value}}; }

EnableNotificationsCmd::EnableNotificationsCmd() : SetNotificationSettingsCmd(AllDisabled(false)) {}
DisableNotificationsCmd::DisableNotificationsCmd() : SetNotificationSettingsCmd(AllDisabled(true)) {}

}
