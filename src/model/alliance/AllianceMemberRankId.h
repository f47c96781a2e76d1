#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// A lower number means a higher rank. `Invited` players aren't members yet.
VANTREL_ENUM(AllianceMemberRankId, int32_t, Leader = 10, Deputy = 20, Procurator = 30, Elite = 40, Diplomat = 45,
             Attacker = 50, Intelligence = 55, Defender = 60, Staff = 70, Recruit = 80, Trainee = 90, Invited = 1000)

}
