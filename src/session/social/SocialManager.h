#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class FacebookManager;
class ViberManager;

/// The player in the social networks and in the device's games service. They start with the model, and go on without a
/// network that the device doesn't have.
class SocialManager : public Object {
public:
    SocialManager();
    ~SocialManager() override;

    /// From this level on the player is asked to log in to the games service.
    static constexpr int32_t AppearanceLevel = 3;

    const Ref<FacebookManager> Facebook;
    const Ref<ViberManager> Viber;

    void Init();
    /// The player leaves.
    void Clear();
};

}
