#pragma once

#include "model/player/UserUIData.h"

namespace vantrel {

/// The player's setting for one category of notifications, in the form that the server expects.
class PreferenceByCategory : public Object {
    VANTREL_OBJECT(PreferenceByCategory)
    UserNotificationCategory Category{};
    Ref<UserNotificationPreference> Preference;
};

}
