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

/// What several commands of joint attacks ask before they do anything. The checks throw a `ClientLogicException`.
struct CooperativeAttackRules {
    /// In place of a slot: all that are closed. An item opens them.
    static constexpr int32_t AllSlots = -1;

    /// Whether members may prepare attacks together.
    static bool IsEnabled();
    static void CheckEnabled();
    /// Whether the player may take part.
    static void CheckMember(const UserReadGuard& user);
    static void CheckGenerals(const UserReadGuard& user, const Ref<GeneralsSquad>& generals);
    /// Upkeep in money by the hour, below 0, of all that the player sends.
    static void CheckOwnConsumption(const UserReadGuard& user, double consumption);
    /// Whether the player has one.
    static void CheckItem(const UserReadGuard& user, BlackMarketItemId itemId);
    /// Null when the configuration doesn't know it.
    static Ref<const BlackMarketItem> GetItem(BlackMarketItemId itemId);
    /// Whether there is such a slot, or `AllSlots`.
    static void CheckSlot(int32_t slotId);
    static void CheckSlotPrice(const UserReadGuard& user, int32_t slotId);
    static Ref<const Resources> GetSlotPrice(int32_t slotId);
};

/// What the player puts into a joint attack. Each part may be absent.
struct CooperativeAttackShare {
    CooperativeAttackShare(const Ref<Troops>& troops, const Ref<Troops>& bunkerTroops,
                           const Ref<GeneralsSquad>& generals);

    bool IsEmpty() const;
    /// Upkeep in money by the hour; below 0.
    double GetConsumption(const UserReadGuard& user) const;
    TimeSpan GetTravelTime(const UserReadGuard& user, int64_t targetId, const MapPos& target,
                           bool withBunkerTroops) const;
    /// The troops of the unit, as the server sent it, aren't at home or in the bunker any more.
    void Leave(UserEditGuard& user, Unit& unit) const;

    const Ref<TroopsPayload> Payload;  // with those from the bunker
    const Ref<Troops> BunkerTroops;
};

}
