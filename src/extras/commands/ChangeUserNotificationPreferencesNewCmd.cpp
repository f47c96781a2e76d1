/*
 * Sends the player's new notification preferences to the server and saves the same list in the
 * local user data through Finish().
 */
#include "extras/commands/ChangeUserNotificationPreferencesNewCmd.h"

#include "base/Register.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(ChangeUserNotificationPreferencesNewInput, Object,
    FIELD(NewPreferences, "n"))

static Ref<ChangeUserNotificationPreferencesNewInput> MakeInput(const List<Ref<PreferenceByCategory>>& preferences) {
    const auto input = New<ChangeUserNotificationPreferencesNewInput>();
    input->NewPreferences = preferences;
    return input;
}

ChangeUserNotificationPreferencesNewCmd::ChangeUserNotificationPreferencesNewCmd(
    const List<Ref<PreferenceByCategory>>& preferences)
    : UserEditCmd("UISettingsManager.ChangeUserNotificationPreferencesNew", MakeInput(preferences)) {
    EventCategory = EventCategory::Settings;
}

// The command's output type is Void, so the server returns no list to store. The list from the
// input is saved instead, exactly as it was sent.
void ChangeUserNotificationPreferencesNewCmd::Finish(UserEditGuard& user, const InputRef& input) {
    user.Notifications().SavePreferences(input->NewPreferences);
}

}
