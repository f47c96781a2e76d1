#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class FacebookManager;
class ViberManager;

/// Manages the player's accounts in the social networks and in the device's games service. Networks that the device
/// doesn't support are skipped.
class SocialManager : public Object {
public:
    SocialManager();
    ~SocialManager() override;

    /// From this player level on, the game asks the player to log in to the games service.
    static constexpr int32_t AppearanceLevel = 3;

    const Ref<FacebookManager> Facebook;
    const Ref<ViberManager> Viber;

    void Init();
    /// Removes the player's data. Called when the player leaves the game.
    void Clear();
};

}
