#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Limit.h"
#include "base/String.h"
#include "model/map/TroopsOrderId.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class SceneObject;
class UserReadGuard;

/// What screens say of kinds of troops, and which limits hold for sending them.
class TroopsHelper {
public:
    /// One that looks like another kind, which the next one gives; absent for all others.
    static bool IsRed(int32_t typeId) { return GetRegularTroopIfCurrentRed(typeId).has_value(); }
    static std::optional<int32_t> GetRegularTroopIfCurrentRed(int32_t typeId);

    /// With the level of the technology that improves it: "Tank level 3".
    static String GetTroopNameString(const UserReadGuard& user, const SceneObjectType& type);
    /// The player's technology that improves troops of that type; null without one.
    static Ref<SceneObject> GetTroopTech(const UserReadGuard& user, int32_t typeId);

    /// How much power of troops the bunker still takes; absent without a limit.
    static Limit GetMaxAvailableHideTroopsPower(const UserReadGuard& user);
    /// The bunker takes these. Absent ones always.
    static bool ValidateTroopsPowerLimit(const UserReadGuard& user, const Ref<Troops>& troops);
    /// One strike has room for these missiles.
    static bool ValidateTroopsCapacityLimit(const Ref<Troops>& troops, TroopsOrderId order);
};

}
