#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ConstructionObjInfo;
class UserEditGuard;

/// The player's progress with a tier, which is a group of troops that rise in level together.
class TroopsTierObjLevelInfo : public Object {
    VANTREL_OBJECT(TroopsTierObjLevelInfo)
    Ref<ConstructionObjInfo> ConstructionInfo;
    // The upgrade points that the player has used to improve each property of the troops.
    int32_t AttackBonus = 0;
    int32_t DefenceBonus = 0;
    int32_t SpeedBonus = 0;
    int32_t CapacityBonus = 0;
    int32_t UnappliedPoints = 0;
    std::optional<DateTime> LastUpgradeTime;

    int32_t Level() const;
    /// Merges a newer version from the server. Keeps `LastUpgradeTime`, because the client sets it when an upgrade
    /// ends.
    void Update(UserEditGuard& user, const Ref<TroopsTierObjLevelInfo>& other);
};

}
