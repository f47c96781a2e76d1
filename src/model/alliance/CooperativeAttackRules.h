#pragma once

#include <cstdint>

#include "base/Ref.h"
#include "base/TimeSpan.h"

namespace vantrel {

class BlackMarketItem;
class GeneralsSquad;
class MapPos;
class Resources;
class Troops;
class TroopsPayload;
class Unit;
class UserEditGuard;
class UserReadGuard;
enum class BlackMarketItemId : int32_t;

/// The conditions that several commands for joint attacks check. Each Check function throws a `ClientLogicException` if
/// its condition isn't fulfilled.
struct CooperativeAttackRules {
    /// Pass this instead of a slot id to open all closed slots at once. The player needs an item for this.
    static constexpr int32_t AllSlots = -1;

    /// Returns true if joint attacks are enabled.
    static bool IsEnabled();
    static void CheckEnabled();
    /// Checks if the player is allowed to take part in joint attacks.
    static void CheckMember(const UserReadGuard& user);
    static void CheckGenerals(const UserReadGuard& user, const Ref<GeneralsSquad>& generals);
    /// The upkeep of the troops limits how many of them a member can send to one attack. Throws if the player sends too
    /// many. `consumption` is the upkeep of all these troops in money per hour, as a negative number.
    static void CheckOwnConsumption(const UserReadGuard& user, double consumption);
    /// Checks if the player owns the item.
    static void CheckItem(const UserReadGuard& user, BlackMarketItemId itemId);
    /// Returns the configuration of a black market item, or null if the item doesn't exist.
    static Ref<const BlackMarketItem> GetItem(BlackMarketItemId itemId);
    /// Checks that the slot exists. `AllSlots` is valid too.
    static void CheckSlot(int32_t slotId);
    static void CheckSlotPrice(const UserReadGuard& user, int32_t slotId);
    static Ref<const Resources> GetSlotPrice(int32_t slotId);
};

/// The troops and generals that the player contributes to a joint attack. All parameters can be null.
struct CooperativeAttackShare {
    CooperativeAttackShare(const Ref<Troops>& troops, const Ref<Troops>& bunkerTroops,
                           const Ref<GeneralsSquad>& generals);

    bool IsEmpty() const;
    /// Returns the upkeep of these troops in money per hour, as a negative number.
    double GetConsumption(const UserReadGuard& user) const;
    TimeSpan GetTravelTime(const UserReadGuard& user, int64_t targetId, const MapPos& target,
                           bool withBunkerTroops) const;
    /// Removes the troops from the player's base and bunker. Call this after the server has accepted them. `unit` is
    /// the unit that the server has created for these troops.
    void RemoveFromBase(UserEditGuard& user, Unit& unit) const;

    const Ref<TroopsPayload> Payload;  // including the troops from the bunker
    const Ref<Troops> BunkerTroops;
};

}
