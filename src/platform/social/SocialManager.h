#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

/// The device's games service as the model uses it: it starts with the model, and has the player's scores.
class SocialManager : public Object {
public:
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
