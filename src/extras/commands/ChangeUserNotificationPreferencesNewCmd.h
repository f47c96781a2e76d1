#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/messages/PreferenceByCategory.h"

namespace vantrel {

class ChangeUserNotificationPreferencesNewInput : public Object {
    VANTREL_OBJECT(ChangeUserNotificationPreferencesNewInput)
    List<Ref<PreferenceByCategory>> NewPreferences;
};

/// Sets the categories of events of which the player wants to be notified. Each category may be in the list only once.
class ChangeUserNotificationPreferencesNewCmd
    : public UserEditCmd<ChangeUserNotificationPreferencesNewCmd, ChangeUserNotificationPreferencesNewInput, Void> {
public:
    explicit ChangeUserNotificationPreferencesNewCmd(const List<Ref<PreferenceByCategory>>& preferences);

protected:
    using InputRef = Ref<ChangeUserNotificationPreferencesNewInput>;
    void Finish(UserEditGuard& user, const InputRef& input) override;
};

}
