/*
 * Signs the player in to the games service on request, silently or through an offer popup. The
 * popup's button closes it and starts the same sign-in as a direct request. The silent way and the
 * offer both skip a player who is already signed in.
 */
#include "screens/login/GamesService.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/PopupQueue.h"
#include "screens/controls/ShowMessage.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GooglePlayContext, PopupContextBase, METHOD(OnClickCallback), METHOD(ClosePopup))

Ref<IAchievementsPlugin> GamesService::Plugin() { return Service<IAchievementsWrapper>()->Plugin(); }

/// After the sign-in, reports the player's achievements to the service.
void GamesService::Login(const Action<>& onLoggedIn) {
    Plugin()->Login(/*forced=*/true, [onLoggedIn](bool isSignedIn, bool isGranted) {
        // A failed sign-in ends here, so `onLoggedIn` isn't called. `isGranted` only selects the
        // message.
        if (!isSignedIn)
            return ShowMessage(isGranted ? "forms-settings-profile-googlePlayServiceLoginError"
                                  : "forms-settings-profile-googlePlayServiceNotGranted");
        AppModel::ReadUser().Stats().ProcessSocialAchievements();
        onLoggedIn.SafeInvoke();
    });
}

void GamesService::LoginQuietly(int32_t level) {
    // No callback is passed, so this path shows no message and reports no achievements itself.
    if (level >= SocialManager::AppearanceLevel && !Plugin()->IsAuthenticated()) Plugin()->Login(false);
}

void GamesService::OfferLogin() {
    // The level must be equal, not just high enough: if `AppearanceLevel` were 5, a player at
    // level 6 would get no offer.
    if (Plugin()->IsAvailable() && !Plugin()->IsAuthenticated() &&
        AppModel::ReadUser().Experience().Level() == SocialManager::AppearanceLevel)
        PopupQueue::Instance().FollowUp(PopupType::GooglePlayPopup, PopupQueueLayerId::Alerts);
}

void GooglePlayContext::OnClickCallback() {
    ClosePopup();
    GamesService::Login();
}

}
