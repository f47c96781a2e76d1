#pragma once

#include "base/Action.h"
#include "platform/achievements/IAchievmentsPlugin.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Signs the player in to the games service of the device.
class GamesService {
public:
    static Ref<IAchievmentsPlugin> Plugin();
    /// Opens the sign-in screens of the service. Shows a message if this fails.
    static void Login(const Action<>& onLoggedIn = nullptr);
    /// Signs in without asking the player. Does nothing if `level` is lower than the player level at which the game
    /// first offers to sign in.
    static void LoginQuietly(int32_t level);
    /// Offers to sign in when the player reaches a certain level.
    static void OfferLogin();
};

/// Offers to sign in to the games service of the device.
class GooglePlayContext : public PopupContextBase {
    VANTREL_OBJECT(GooglePlayContext)
    void OnClickCallback();
};

}
