#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Limit.h"
#include "base/String.h"
#include "model/army/TroopsOrderId.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class SceneObject;
class UserReadGuard;

/// Functions for types of troops, and for the limits that apply when the player sends them.
class TroopsHelper {
public:
    // Red troops are a special form of regular troops. `GetRegularTroopIfCurrentRed` returns the regular type that
    // belongs to a red type, or null if `typeId` isn't red.
    static bool IsRed(int32_t typeId) { return GetRegularTroopIfCurrentRed(typeId).has_value(); }
    static std::optional<int32_t> GetRegularTroopIfCurrentRed(int32_t typeId);

    /// Returns the name of the troops with the level of the technology that improves them, for example "Tank level 3".
    static String GetTroopNameString(const UserReadGuard& user, const SceneObjectType& type);
    /// Returns the player's technology that improves troops of this type, or null if there is none.
    static Ref<SceneObject> GetTroopTech(const UserReadGuard& user, int32_t typeId);

    /// The total power of the troops in the bunker is limited. Returns how much power still fits, or null if there is
    /// no limit.
    static Limit GetMaxAvailableHideTroopsPower(const UserReadGuard& user);
    /// Returns true if the bunker has room for these troops. Null means no troops, which always fit.
    static bool ValidateTroopsPowerLimit(const UserReadGuard& user, const Ref<Troops>& troops);
    /// Returns false if `order` is a missile strike and `troops` contains more missiles than one strike can have.
    static bool ValidateTroopsCapacityLimit(const Ref<Troops>& troops, TroopsOrderId order);
};

}
