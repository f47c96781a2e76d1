#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class LocationNote;
class UserReadGuard;

/// Alliances' cities while their alliances fight for flags.
class AllianceFlagsHelper {
public:
    /// What speaks against attacking the city for its flags; "" for nothing, and while there is no tournament.
    static String GetAlert(const UserReadGuard& user, const Ref<const LocationNote>& city);
    /// Attacks it at once, after the player has agreed to get no flag, or not at all while his alliance has to wait.
    static void ValidateAttack(int64_t cityId, Action<> attack);
    /// The same for scouts, whom only the wait between two alliances keeps away.
    static void ValidateIntelligence(int64_t cityId, const Action<>& scout);
    /// It has flags that alliances fight for now.
    static bool HasFlags(const UserReadGuard& user, const Ref<const LocationNote>& city);
};

}
