/*
 * Starts and clears the games service, Facebook and Viber, in this order. The managers of the last
 * two are created with this object, while the games plugin is fetched anew for each call.
 */
#include "session/social/SocialManager.h"

#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/ModelManager.h"
#include "platform/achievements/IAchievementsPlugin.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookCommands.h"
#include "session/social/FacebookManager.h"

namespace vantrel {

static constinit Logger Log("SocialManager");

VANTREL_MANAGER(Social, SocialManager, .OnInit = &SocialManager::Init, .OnStop = &SocialManager::Clear)

static Ref<IAchievementsPlugin> Games() { return Service<IAchievementsWrapper>()->Plugin(); }

SocialManager::SocialManager() : Facebook(New<FacebookManager>()), Viber(New<ViberManager>()) {}
SocialManager::~SocialManager() = default;

/// Starts the device's games service, Facebook and Viber. If one of them fails, the others still start.
void SocialManager::Init() {
    Log.Info("Hello from Social Init. CreatePlugin");
    Guarded(Log, "Failed to start the games service", [] { Games()->Init(); });
    // Both commands share one guard, so if the first throws, the second is skipped.
    Guarded(Log, "Failed to start the social network", [] {
        New<InitFacebookCmd>()->Execute();
        New<ActivateFacebookCmd>()->Execute();  // waits until the SDK is ready
    });
    Viber->Init();
}

void SocialManager::Clear() {
    // A failure here must not keep the data of Facebook and Viber from being cleared.
    Guarded(Log, "Failed to clear the games service", [] { Games()->Clear(); });
    Facebook->Clear();
    Viber->Clear();
}

}
