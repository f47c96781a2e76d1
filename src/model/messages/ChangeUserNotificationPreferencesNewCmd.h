/*
 * Carries a list of notification preferences as the input of a command, and applies it to the
 * player's state with one edit, which a full user refresh reuses.
 */
#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/messages/PreferenceByCategory.h"

namespace vantrel {

class ChangeUserNotificationPreferencesNewInput : public Object {
    VANTREL_OBJECT(ChangeUserNotificationPreferencesNewInput)
    List<Ref<PreferenceByCategory>> NewPreferences;
};

/// Chooses anew which events the player is notified of, each category at most once.
class ChangeUserNotificationPreferencesNewCmd
    : public UserEditCmd<ChangeUserNotificationPreferencesNewCmd, ChangeUserNotificationPreferencesNewInput, Void> {
public:
    explicit ChangeUserNotificationPreferencesNewCmd(const List<Ref<PreferenceByCategory>>& preferences);

protected:
    using InputRef = Ref<ChangeUserNotificationPreferencesNewInput>;
    // EditOnFullUserRefresh() forwards here with its own guard and input, so any change to this
    // edit affects both paths.
    void Edit(UserEditGuard& user, const InputRef& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const InputRef& input) override { Edit(user, input); }
};

}
