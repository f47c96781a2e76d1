#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Limit.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MapPos;
class Resources;
class TradingPayload;
class Troops;
class TroopsPayload;
class Unit;
class UserNote;
class UserResourceFlow;
class VipUndoState;
enum class MapObjectTypeId : int32_t;
enum class ResourceTypeId : int32_t;
enum class TroopsOrderId : int32_t;

/// The start and the target of a unit. `TargetId` is the id of the target, for example of a player. The id of a
/// location has a minus sign, which distinguishes it from the id of a player.
struct UnitRoute {
    const MapPos& From;
    const MapPos& To;
    int64_t TargetId = 0;
    MapObjectTypeId TargetTypeId{};
    std::optional<int32_t> TargetExternalSlotId = {};
    bool IsDynamicMine = false;
};

/// The units on the world map that concern the player. They are the player's own units, units whose target is the
/// player, and units that contain the player's troops. Use `UnitIs` to select some of them.
class UnitWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Units.OnChanged"};
    const UserEvent<Ref<Unit>> OnUnitAdded{"Units.OnUnitAdded"};
    const UserEvent<Ref<Unit>> OnUnitRemoved{"Units.OnUnitRemoved"};
    const UserEvent<Ref<Unit>> OnUnitStateChanged{"Units.OnUnitStateChanged"};

    /// Returns all units that concern the player, or an empty list if there are none.
    List<Ref<Unit>> Get() const;
    /// Returns the unit with this id, or null if there is none. Units of different players can have equal ids, so pass
    /// the owner if the unit may belong to somebody else.
    Ref<Unit> GetUnit(int64_t unitId, std::optional<int64_t> ownerId = {}) const;
    /// Returns the unit that contains the troops in the player's bunker, or null if the bunker is empty.
    Ref<Unit> FindInBunkerUnit() const;
    /// Returns the ids of the locations that the player's troops occupy.
    List<int64_t> FindOccupiedLocationIds() const;
    /// Returns the sum of the player's troops in the given units.
    Ref<Troops> ToTroops(const List<Ref<Unit>>& units) const;
    /// True if the player can still recall the march, for free or with an item. False if the march is no longer in the
    /// player's state.
    bool IsCancellable(const Unit& march) const;

    // Functions for travel times, in `UnitTravel.cpp`. Troops from the bunker need more time.

    /// Returns the travel time of troops. Set `isOwnTroops` to include the player's speed bonuses.
    TimeSpan GetTimeSpan(const TroopsPayload& payload, const UnitRoute& route, bool isOwnTroops,
                         bool includingBunkerTroops) const;
    /// Returns the travel time of a caravan.
    TimeSpan GetTimeSpan(const TradingPayload& payload, const MapPos& from, const MapPos& to, bool fastMoving) const;
    TimeSpan GetTimeSpan(const MapPos& from, const MapPos& to, double speed, bool fastMoving,
                         bool includingBunkerTroops, bool isDynamicMine) const;
    /// Returns the travel time of generals without troops. `payload` contains their order: generals who visit a friend
    /// are faster than generals who attack. If it is null, they count as visitors.
    TimeSpan GetGeneralsTimeSpan(const Ref<TroopsPayload>& payload, const UnitRoute& route) const;
    TimeSpan GetGeneralsTimeSpan(const MapPos& from, const MapPos& to, bool fastMoving, bool toDynamicMine) const;
    /// Returns the speed of a unit, which is the speed of its slowest troops. The unit can also contain troops of other
    /// players who support the player.
    double GetSpeed(const TroopsPayload& payload, bool includeBonuses, bool isDynamicMine, bool isExternalSlot) const;
    /// Returns the speed of the slowest type in `troops`, but not more than `speed`. To find the slowest type in
    /// several groups of troops, pass the result for one group as the `speed` for the next group.
    double GetSpeed(const Troops& troops, bool includeBonuses, bool isDynamicMine, double speed,
                    bool isExternalSlot) const;
    /// Returns the speed of the fastest type in `troops`, but not less than `speed`.
    double GetFastestTroopSpeed(const Troops& troops, bool includeBonuses, bool isDynamicMine, double speed,
                                bool isExternalSlot) const;
    double GetSpeed(const TradingPayload& payload, bool fastMoving) const;
    double GetGeneralsSpeed() const;
    /// Returns true if units travel faster to this player. This is the case for the player's friends from a social
    /// network, for allies in the player's clan, and for members of the player's alliance.
    bool IsFastMovingToFriend(int64_t targetId) const;
    // Limits for the units that the player can send, in `UnitRules.cpp`.

    /// Returns how much upkeep the troops of one unit can cost, in money per hour. The limit depends on the target, and
    /// technologies raise it.
    Limit GetTroopsLimitConsumption(int64_t target, MapObjectTypeId mapObjectTypeId) const;
    /// Returns how much upkeep the troops of one unit can cost according to the server's settings. Technologies don't
    /// change this limit. At a tower or city, the limit depends on the level of the target. `target` is the id of a
    /// location, with or without the minus sign that marks it in `Unit::TargetUserId`.
    Limit GetTroopsLimitConsumption(std::optional<int64_t> target, TroopsOrderId orderId,
                                    bool isCooperativeAttack) const;
    /// Returns true if the upkeep of the troops is higher than the player's technologies allow. `bunkerTroops` may be
    /// null. `payload` contains the troops from the base, and `bunkerTroops` those from the bunker. In a joint attack,
    /// `payload` also contains the troops of other players (`SupportTroops`).
    bool TroopsLimitIsReached(int64_t target, MapObjectTypeId mapObjTypeId, const TroopsPayload& payload,
                              const Ref<Troops>& bunkerTroops) const;
    /// Returns the upkeep of the player's troops that take part in a joint attack or are on their way to it.
    Ref<Resources> GetUserUnitsConsumption(int64_t initiatorId, int64_t attackId) const;
    /// Returns true if the player can attack this other player. Only beginners can attack a beginner. But a player who
    /// has already attacked this beginner can do it again, even when no longer a beginner.
    bool CanAttack(const Ref<const UserNote>& note) const;
    /// Like the other CanAttack(), but returns false if the other player's public data isn't loaded.
    bool CanAttack(int64_t userId) const;

    /// Returns how many robberies the player can do now, including additional ones from effects.
    int32_t RobberyCounter() const;
    std::optional<DateTime> NextAvailableRobberyDate() const;
    /// Returns how many robberies can be available at the same time.
    int32_t GetCurrentUserRobberyLimit() const;
    /// Returns true if the player has robbed the maximum amount of resources for today.
    bool IsResourcesRobbedLimitReached() const;
    /// Returns which resource the player wanted to take first in the last robbery. The screen for sending troops
    /// suggests it again.
    std::optional<ResourceTypeId> PrioritizedResourceTypeId() const;
    int32_t MissileStrikesCounter() const;
    std::optional<DateTime> NextAvailableMissileStrikeDate() const;

    /// Returns true if the given resources exceed what the player can still receive from others today.
    bool IsDailyLimitExceeded(const Resources& resources) const;
    /// Returns the part of the given resources that the player can't receive, because it exceeds the daily limit.
    Ref<Resources> GetResourcesAmountToReturn(const Resources& resources) const;

    /// Returns how many resources one caravan can carry.
    double CaravanCapacity() const;
    double CaravanSpeed() const;
    int32_t GetCaravanUsage(const TradingPayload& payload) const;
    /// Returns how many caravans are needed to carry `resources`. A caravan carries only one kind of resource, so only
    /// the first kind whose amount isn't 0 counts.
    int32_t GetCaravanUsage(const Resources& resources) const;
    int32_t GetFreeCaravansCount() const;

    // The server limits how many resources two players can exchange within a few days.
    /// Returns what the player has exchanged with this user, or null if they haven't exchanged any resources.
    Ref<UserResourceFlow> GetResourcesFlow(int64_t userId) const;
    bool CanSendResources(int64_t userId) const;
    bool CanRobResources(int64_t userId) const;
    /// Returns when the player can rob this user again, or null if that is already possible.
    std::optional<DateTime> GetResourcesFlowRobberyRenewDate(int64_t userId) const;

    // Functions that change the player's state.

    /// Creates a unit with a temporary id, without adding it to the list. The server later replaces the id. Throws if
    /// the player is neither the owner nor the target.
    Ref<Unit> CreateUnit(int64_t ownerUserId, int64_t targetUserId, MapObjectTypeId targetTypeId,
                         std::optional<int32_t> externalSlotId = {}, std::optional<int64_t> cooperativeAttackId = {});
    /// The last temporary id that CreateUnit() has used.
    int64_t LastUnitId() const;
    void SetLastUnitId(int64_t id);
    void Add(const Ref<Unit>& unit);
    void Remove(const Ref<Unit>& unit);
    /// Undoes CreateUnit() and Add().
    void UndoAdd(const Ref<Unit>& unit);
    Ref<Unit> FindOrCreateInBunkerUnit();
    // Remove troops from a unit that is stationed at a place, for example in the bunker. Leave() also removes the
    // generals if `left` contains generals. Both functions remove the unit if it becomes empty, and throw if it has too
    // few troops.
    void RemoveTroops(const Ref<Unit>& unit, const Troops& troops);
    void Leave(const Ref<Unit>& unit, const TroopsPayload& left);

    /// Removes the troops and resources of a departing unit from the player's base. If some of the troops come from the
    /// bunker, pass them as `bunkerTroops`. Load() doesn't remove these troops from the bunker, so the caller must do
    /// this.
    void Load(Unit& unit, const Ref<Troops>& bunkerTroops);
    /// Adds the unit's troops and resources to the player's base.
    void Unload(Unit& unit);
    /// Adds the unit's troops to the player's bunker.
    void UnloadToBunker(Unit& unit);
    /// Handles the arrival of a unit at its target or back home.
    void Arrive(const Ref<Unit>& unit);
    /// Adds troops that have come home to the player's base, and removes their unit. In some cases, they go to the
    /// bunker instead, where attackers can't reach them: for example, if `hide` is true, or while the base is moving to
    /// another place.
    void TroopsAreHome(const Ref<Unit>& unit, bool hide = false);
    /// Call this after the server has accepted that a unit departs. If the player calls troops home from a place, they
    /// travel in this new unit. Sent() then removes them from the old unit, which is stationed at the place.
    void Sent(const Unit& unit);

    /// Uses one robbery. Returns false if none is available.
    bool DecRobberyCounter();
    /// Makes one more robbery available. Set `isUndo` if a robbery of the player is undone. Effects can allow
    /// additional robberies. If the undone robbery was one of them, the effect allows it again.
    void IncRobberyCounter(bool isUndo);
    /// Updates the time when the next robbery becomes available. Call this after the limit for robberies has changed.
    void RefreshNextAvailableRobberyDate() { RefreshNextAvailableRobberyDate(GetCurrentUserRobberyLimit()); }
    void SetPrioritizedResourceTypeId(ResourceTypeId typeId);
    void DecMissileStrikeCounter();
    void IncMissileStrikeCounter();
    /// Updates the time when the next robbery becomes available. Call this when the VIP level or its duration changes,
    /// because VIP players can have more robberies. Saves the old time in `undoState`.
    void RefreshNextAvailableDateByVip(VipUndoState& undoState);
    void UndoRefreshNextAvailableDateByVip(const VipUndoState& undoState);

    // Raise or lower the counter of resources that the player has received from others today.
    void IncIncomingResourcesCounter(const Resources& resources);
    void DecIncomingResourcesCounter(const Resources& resources);

private:
    bool IsFastMoving(const TroopsPayload* payload, const UnitRoute& route) const;
    void RefreshNextAvailableRobberyDate(int32_t limit);
    void LoadTroops(const TroopsPayload& payload, const Ref<Troops>& bunkerTroops);
    void UnloadTroops(Unit& unit, bool bunkerAllowed);
    void UnloadResources(const Ref<Resources>& resources);
    void TurnCaravanBack(Unit& unit);
    void TroopsReachPlayer(const Ref<Unit>& unit);
};

}
