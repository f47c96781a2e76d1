#pragma once

#include "model/player/UserUIData.h"

namespace vantrel {

/// What the player wants to be notified of in one category, as it is sent to the server.
class PreferenceByCategory : public Object {
    VANTREL_OBJECT(PreferenceByCategory)
    UserNotificationCategory Category{};
    Ref<UserNotificationPreference> Preference;
};

}
