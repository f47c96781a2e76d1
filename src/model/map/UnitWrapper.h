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

/// Where a unit goes; the target as `Unit` has it.
struct UnitRoute {
    const MapPos& From;
    const MapPos& To;
    int64_t TargetId = 0;
    MapObjectTypeId TargetTypeId{};
    std::optional<int32_t> TargetExternalSlotId = {};
    bool IsDynamicMine = false;
};

/// The units on the world map that concern the player: the player's own, those aimed at him, those he supports.
/// `UnitIs` picks some of them.
class UnitWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Units.OnChanged"};
    const UserEvent<Ref<Unit>> OnUnitAdded{"Units.OnUnitAdded"};
    const UserEvent<Ref<Unit>> OnUnitRemoved{"Units.OnUnitRemoved"};
    const UserEvent<Ref<Unit>> OnUnitStateChanged{"Units.OnUnitStateChanged"};

    /// Never absent.
    List<Ref<Unit>> Get() const;
    /// Each player's ids count for themselves, so whose it is has to be told where others may be meant. Null when there
    /// is none.
    Ref<Unit> GetUnit(int64_t unitId, std::optional<int64_t> ownerId = {}) const;
    /// The one that holds the troops in the player's bunker; null when nobody hides there.
    Ref<Unit> FindInBunkerUnit() const;
    /// Where the player's troops stand to hold a mine or tower.
    List<int64_t> FindOccupiedLocationIds() const;
    /// All troops of the player in these.
    Ref<Troops> ToTroops(const List<Ref<Unit>>& units) const;
    /// True if the player can still recall the march, for free or with an item. False if the march is no longer in the
    /// player's state.
    bool IsCancelable(const Unit& march) const;

    // How long a way takes, in `UnitTravel.cpp`. Troops that leave the bunker need longer.

    /// Bonuses count for the player's own troops.
    TimeSpan GetTimeSpan(const TroopsPayload& payload, const UnitRoute& route, bool isOwnTroops,
                         bool includingBunkerTroops) const;
    /// Of a caravan.
    TimeSpan GetTimeSpan(const TradingPayload& payload, const MapPos& from, const MapPos& to, bool fastMoving) const;
    TimeSpan GetTimeSpan(const MapPos& from, const MapPos& to, double speed, bool fastMoving,
                         bool includingBunkerTroops, bool isDynamicMine) const;
    /// Of generals without troops. The payload may be absent.
    TimeSpan GetGeneralsTimeSpan(const Ref<TroopsPayload>& payload, const UnitRoute& route) const;
    TimeSpan GetGeneralsTimeSpan(const MapPos& from, const MapPos& to, bool fastMoving, bool toDynamicMine) const;
    /// As fast as the slowest of them, supporters too.
    double GetSpeed(const TroopsPayload& payload, bool includeBonuses, bool isDynamicMine, bool isExternalSlot) const;
    /// The lower of `speed` and that of the slowest troops; the next one: the higher, and of the fastest.
    double GetSpeed(const Troops& troops, bool includeBonuses, bool isDynamicMine, double speed,
                    bool isExternalSlot) const;
    double GetFastestTroopSpeed(const Troops& troops, bool includeBonuses, bool isDynamicMine, double speed,
                                bool isExternalSlot) const;
    double GetSpeed(const TradingPayload& payload, bool fastMoving) const;
    double GetGeneralsSpeed() const;
    /// Moves to friends are fast.
    bool IsFastMovingToFriend(int64_t targetId) const;
    // What the player may send, in `UnitRules.cpp`.

    // Limits on the upkeep of one march, in money by the hour: by the player's technologies, and by the server's
    // settings.
    Limit GetTroopsLimitConsumption(int64_t target, MapObjectTypeId mapObjectTypeId) const;
    Limit GetTroopsLimitConsumption(std::optional<int64_t> target, TroopsOrderId orderId,
                                    bool isCooperativeAttack) const;
    /// By the player's technologies. Troops from the bunker may be absent.
    bool TroopsLimitIsReached(int64_t target, MapObjectTypeId mapObjTypeId, const TroopsPayload& payload,
                              const Ref<Troops>& bunkerTroops) const;
    /// Of the player's troops that take part in a cooperative attack, or are on their way to it.
    Ref<Resources> GetUserUnitsConsumption(int64_t initiatorId, int64_t attackId) const;
    /// Novices are protected, except from each other and from those whom they have made their enemies.
    bool CanAttack(const Ref<const UserNote>& note) const;
    /// False for a player without a note.
    bool CanAttack(int64_t userId) const;

    /// How many robberies are left, with those that effects allow.
    int32_t RobberyCounter() const;
    std::optional<DateTime> NextAvailableRobberyDate() const;
    /// How many the player has at most at once.
    int32_t GetCurrentUserRobberyLimit() const;
    /// The player has robbed as much as is allowed in a day.
    bool IsResourcesRobbedLimitReached() const;
    /// Which resource the player last chose to be robbed first.
    std::optional<ResourceTypeId> PrioritizedResourceTypeId() const;
    int32_t MissileStrikesCounter() const;
    std::optional<DateTime> NextAvailableMissileStrikeDate() const;

    /// Whether that is more than the player may still receive from others today.
    bool IsDailyLimitExceeded(const Resources& resources) const;
    /// What of it is too much.
    Ref<Resources> GetResourcesAmountToReturn(const Resources& resources) const;

    /// How much one caravan carries.
    double CaravanCapacity() const;
    double CaravanSpeed() const;
    int32_t GetCaravanUsage(const TradingPayload& payload) const;
    /// Caravans carry one resource: the first there is some of.
    int32_t GetCaravanUsage(const Resources& resources) const;
    int32_t GetFreeCaravansCount() const;

    // What the player exchanged with another one in the last days is limited.
    /// Null when that was nothing.
    Ref<UserResourceFlow> GetResourcesFlow(int64_t userId) const;
    bool CanSendResources(int64_t userId) const;
    bool CanRobResources(int64_t userId) const;
    /// When the player can rob him again; absent when he can now.
    std::optional<DateTime> GetResourcesFlowRobberyRenewDate(int64_t userId) const;

private:
    bool IsFastMoving(const TroopsPayload* payload, const UnitRoute& route) const;
};

class UnitWrapper : public UnitWrapperReadOnly {
public:
    using UnitWrapperReadOnly::UnitWrapperReadOnly;

    /// With an id that counts until the server gives its own; not added yet.
    Ref<Unit> CreateUnit(int64_t ownerUserId, int64_t targetUserId, MapObjectTypeId targetTypeId,
                         std::optional<int32_t> externalSlotId = {}, std::optional<int64_t> cooperativeAttackId = {});
    /// The last of those ids.
    int64_t LastUnitId() const;
    void SetLastUnitId(int64_t id);
    void Add(const Ref<Unit>& unit);
    void Remove(const Ref<Unit>& unit);
    /// Takes back `CreateUnit` and `Add`.
    void UndoAdd(const Ref<Unit>& unit);
    Ref<Unit> FindOrCreateInBunkerUnit();
    // Some leave a unit that stays somewhere, and the last ones take it with them. More than there are throw.
    void RemoveTroops(const Ref<Unit>& unit, const Troops& troops);
    void Leave(const Ref<Unit>& unit, const TroopsPayload& left);

    /// What it has with it leaves the player's base, except for troops that leave the bunker, which may be absent.
    void Load(Unit& unit, const Ref<Troops>& bunkerTroops);
    /// What it has with it comes into the player's base.
    void Unload(Unit& unit);
    /// The same, with the bunker for its troops.
    void UnloadToBunker(Unit& unit);
    /// Its way is over.
    void Arrive(const Ref<Unit>& unit);
    /// Wherever they were. They hide when they were told to, or while all do.
    void TroopsAreHome(const Ref<Unit>& unit, bool hide = false);
    /// Troops that stayed somewhere are on their way back: they aren't there any more.
    void Sent(const Unit& unit);

    /// One is used. False when none is left.
    bool DecRobberyCounter();
    /// One comes back. `needRefresh` is false when it wasn't used after all, which may free an effect's use instead.
    void IncRobberyCounter(bool needRefresh);
    /// After whatever changes the limit.
    void RefreshNextAvailableRobberyDate() { RefreshNextAvailableRobberyDate(GetCurrentUserRobberyLimit()); }
    void SetPrioritizedResourceTypeId(ResourceTypeId typeId);
    void DecMissileStrikeCounter();
    void IncMissileStrikeCounter();
    /// A higher VIP level, or its longer time, may bring more robberies.
    void RefreshNextAvailableDateByVip(VipUndoState& undoState);
    void UndoRefreshNextAvailableDateByVip(const VipUndoState& undoState);

    // What the player received from others today.
    void IncIncomingResourcesCounter(const Resources& resources);
    void DecIncomingResourcesCounter(const Resources& resources);

private:
    void RefreshNextAvailableRobberyDate(int32_t limit);
    void LoadTroops(const TroopsPayload& payload, const Ref<Troops>& bunkerTroops);
    void UnloadTroops(Unit& unit, bool bunkerAllowed);
    void UnloadResources(const Ref<Resources>& resources);
    void TurnCaravanBack(Unit& unit);
    void TroopsReachPlayer(const Ref<Unit>& unit);
};

}
