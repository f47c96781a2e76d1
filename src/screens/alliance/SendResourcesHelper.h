#pragma once

#include "screens/forms/MapStates.h"

namespace vantrel {

class UserReadGuard;

class SendResourcesHelper {
public:
    /// Opens `FormType::SendResourcesForm` if the player can now send a caravan to the player in `state`. Otherwise
    /// shows the reason and returns false.
    static bool CheckAndOpenSendResources(const Ref<SendResourcesState>& state);
    /// Returns true if another caravan can leave. Otherwise shows the reason. If a technology would allow more
    /// caravans, offers to open the screen of this technology.
    static bool CheckCaravansCount();
    /// Returns true if the limits per day and per week allow another caravan to this player. Otherwise shows the
    /// reason.
    static bool CheckLimits(int64_t userId);
    /// Returns how many caravans with resources can still go to this player today.
    static int32_t GetCaravansLeftToday(const UserReadGuard& user, int64_t userId);
    /// Returns how many resources can still go to this player before the weekly limit is reached.
    static double GetResourcesLeft(const UserReadGuard& user, int64_t userId);
};

}
