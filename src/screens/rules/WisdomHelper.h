#pragma once

#include <cstdint>

#include "base/String.h"

namespace vantrel {

class UserReadGuard;
enum class WisdomSkillBonusType : int32_t;

class WisdomHelper {
public:
    static String GetWisdomBonusName(WisdomSkillBonusType type);
    /// 0 when nothing was chosen yet.
    static int32_t GetLastActiveWisdomLevel(const UserReadGuard& user);
    /// Whether the skills that come with that level of the player are new to him: he may have bought them before.
    static bool CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel);
};

}
