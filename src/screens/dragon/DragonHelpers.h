#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

class Ability;
class UserReadGuard;
enum class DragonTab : int32_t;
enum class ResourceTypeId : int32_t;

/// A resource that doesn't fit into one of the player's stores.
struct LostResourcesParams {
    ResourceTypeId Type;
    /// The amount that would be lost, followed by the name of the resource.
    String Message;
    String BuildingName;
};

/// Helper functions for screens that show the dragon's abilities.
class DragonHelpers {
public:
    /// Compares two abilities for sorting. The result is negative if `first` comes before `second`. VIP abilities come
    /// first, then abilities with a higher level. Null and unknown abilities are last.
    static int32_t DragonAbilitiesComparer(const Ref<Ability>& first, const Ref<Ability>& second);
    /// Compares two selected abilities for sorting. `first` and `second` are their type ids. VIP abilities come first,
    /// then abilities with a higher level. While the dragon is active, uses the levels that the abilities had at the
    /// activation.
    static int32_t ActivationSelectionDragonAbilitiesComparer(const UserReadGuard& user, int32_t first, int32_t second);

    static void OpenDragon(DragonTab tab);
    /// Opens the selection of abilities. If none is researched yet, offers to open the tree of abilities.
    static void OpenSelectAbilitiesForm();
    /// Returns the resources that would be lost if the dragon was activated with these abilities, because the stores
    /// are too small. Only abilities that give resources immediately are checked, each one separately.
    static List<LostResourcesParams> CheckStoreCapacity(const UserReadGuard& user, const List<Ref<Ability>>& abilities);
    /// Returns true if the client should now ask the server for new fights against monsters, or for new hits of the
    /// dragon. `lastFightsRequest` is the time when the client last asked for new fights. This function updates it.
    static bool MustRequestRefresh(const UserReadGuard& user, DateTime& lastFightsRequest);
};

}
