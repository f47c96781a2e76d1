#pragma once

#include "base/Action.h"
#include "platform/achievements/IAchievementsPlugin.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Signs the player in to the device's games service, for example Google Play Games. This service shows the player's
/// achievements.
class GamesService {
public:
    static Ref<IAchievementsPlugin> Plugin();
    /// Opens the sign-in screens of the games service. Shows a message if the sign-in fails.
    static void Login(const Action<>& onLoggedIn = nullptr);
    /// Signs in without asking the player. `level` is the player's level. Does nothing below
    /// `SocialManager::AppearanceLevel`, because the game offers the service only from this level on.
    static void LoginQuietly(int32_t level);
    /// Asks the player whether to sign in, but only at the level `SocialManager::AppearanceLevel`. Call this after each
    /// new level.
    static void OfferLogin();
};

/// A popup that asks the player whether to sign in to the device's games service.
class GooglePlayContext : public PopupContextBase {
    VANTREL_OBJECT(GooglePlayContext)
    void OnClickCallback();
};

}
