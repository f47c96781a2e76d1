#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MapPos;
class Resources;
class TradingPayload;
class Unit;
class VipUndoState;
enum class MapObjectTypeId : int32_t;

/// The units on the world map that concern the player: the player's own, those aimed at him, those he supports.
class UnitWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"Units.OnChanged"};
    const UserEvent<Ref<Unit>> OnUnitAdded{"Units.OnUnitAdded"};
    const UserEvent<Ref<Unit>> OnUnitRemoved{"Units.OnUnitRemoved"};
    const UserEvent<Ref<Unit>> OnUnitStateChanged{"Units.OnUnitStateChanged"};

    /// Never absent.
    List<Ref<Unit>> Get() const;
    /// The one that holds the troops in the player's bunker; null when nobody hides there.
    Ref<Unit> FindInBunkerUnit() const;
    /// Where the player's troops stand to hold a mine or tower.
    List<int64_t> FindOccupiedLocationIds() const;

    /// Of a caravan. Moves to friends and locations are fast.
    TimeSpan GetTimeSpan(const TradingPayload& payload, const MapPos& from, const MapPos& to, bool fastMoving) const;
    bool IsFastMovingToFriend(int64_t targetId) const;

    /// How many robberies the player has at most at once.
    int32_t GetCurrentUserRobberyLimit() const;
    int32_t MissileStrikesCounter() const;

    /// Whether that is more than the player may still receive from others today.
    bool IsDailyLimitExceeded(const Resources& resources) const;
    /// What of it is too much.
    Ref<Resources> GetResourcesAmountToReturn(const Resources& resources) const;
};

class UnitWrapper : public UnitWrapperReadOnly {
public:
    using UnitWrapperReadOnly::UnitWrapperReadOnly;

    /// With an id that counts until the server gives its own; not added yet.
    Ref<Unit> CreateUnit(int64_t ownerUserId, int64_t targetUserId, MapObjectTypeId targetTypeId);
    void Add(const Ref<Unit>& unit);
    void Remove(const Ref<Unit>& unit);
    Ref<Unit> FindOrCreateInBunkerUnit();

    /// What it has with it comes into the player's base.
    void Unload(Unit& unit);
    /// The same, with the bunker for its troops.
    void UnloadToBunker(Unit& unit);
    /// Its way is over.
    void Arrive(const Ref<Unit>& unit);

    /// One comes back. `needRefresh` is false when it wasn't used after all, which may free an effect's use instead.
    void IncRobberyCounter(bool needRefresh);
    /// After whatever changes the limit.
    void RefreshNextAvailableRobberyDate() { RefreshNextAvailableRobberyDate(GetCurrentUserRobberyLimit()); }
    void IncMissileStrikeCounter();
    /// A higher VIP level, or its longer time, may bring more robberies.
    void RefreshNextAvailableDateByVip(VipUndoState& undoState);
    void UndoRefreshNextAvailableDateByVip(const VipUndoState& undoState);

    // What the player received from others today.
    void IncIncomingResourcesCounter(const Resources& resources);
    void DecIncomingResourcesCounter(const Resources& resources);

private:
    void RefreshNextAvailableRobberyDate(int32_t limit);
    void UnloadTroops(Unit& unit, bool bunkerAllowed);
    void UnloadResources(const Ref<Resources>& resources);
    void TurnCaravanBack(Unit& unit);
    void TroopsAreHome(const Ref<Unit>& unit);
    void TroopsReachPlayer(const Ref<Unit>& unit);
};

}
