#pragma once

#include "base/Action.h"
#include "platform/achievements/IAchievmentsPlugin.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// The player in the device's games service.
class GamesService {
public:
    static Ref<IAchievmentsPlugin> Plugin();
    /// With the service's own screens. The player is told when he isn't let in.
    static void Login(const Action<>& onLoggedIn = nullptr);
    /// Without asking him; from the level on where players know the game.
    static void LoginQuietly(int32_t level);
    /// Once, at that level.
    static void OfferLogin();
};

/// `PopupType::GooglePlayPopup`
class GooglePlayContext : public PopupContextBase {
    VANTREL_OBJECT(GooglePlayContext)
    void OnClickCallback();
};

}
