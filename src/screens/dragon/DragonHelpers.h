#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class Ability;
class Resources;
class UserReadGuard;
enum class DragonTab : int32_t;

/// What wouldn't fit into one of the player's stores.
struct LostResourcesParams {
    Ref<Resources> Res;
    /// How much of what, and where it should have gone.
    String Message;
    String BuildingName;
};

/// What screens need to know of the dragon's abilities.
class DragonHelpers {
public:
    // The order to show them in, as `Compare` gives it: those of VIPs first, then those of higher levels. Null and
    // unknown ones go last.
    static int32_t DragonAbilitiesComparer(const Ref<Ability>& first, const Ref<Ability>& second);
    /// By their types, with the levels that work now while the dragon is active.
    static int32_t ActivationSelectionDragonAbilitiesComparer(const UserReadGuard& user, int32_t first, int32_t second);

    static void OpenDragon(DragonTab tab);
    /// To activate some, or to research the first one.
    static void OpenSelectAbilitiesForm();
    /// For those that bring resources at once, each by itself.
    static List<LostResourcesParams> CheckStoreCapacity(const UserReadGuard& user, const List<Ref<Ability>>& abilities);
    /// Whether the server has to be asked for the dragon's new day, or his new hits. `currentDate` is when the screen
    /// last did.
    static bool CheckDragonRefreshing(const UserReadGuard& user, DateTime& currentDate);
};

}
