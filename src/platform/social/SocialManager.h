#pragma once

#include <cstdint>

#include "base/Dictionary.h"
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

    /// The game's leaderboards.
    enum class Boadrs : int32_t { Attack = 0, Defence = 1, Robbery = 2, RaidLocation = 3, Experience = 4 };

    void Init();
    /// The player leaves.
    void Clear();

    // From any thread. Scores that are all 0 aren't worth a report.
    void ReportRaiting(Boadrs board, int64_t score);
    /// By the numbers of the boards.
    void ReportRaitings(const Dictionary<int32_t, int64_t>& scores);
};

}
