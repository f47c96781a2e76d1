#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"
#include "model/map/MapId.h"

namespace vantrel {

class Resources;
class SpecialAbilityBattleInfo;
class TradingOfferPayload;
class TradingPayload;
class Troops;
class TroopsPayload;
class UnitStateCancellationFailed;
class UnitStateCancelling;
class UnitStateInSector;
class UnitStateMoving;
class UnitStatePendingArrival;
class UnitStatePendingDepartureBack;
class UserEditGuard;
enum class MapObjectTypeId : int32_t;

/// Troops, a caravan or generals on the world map, from their departure until they are back home. At most one of the
/// members that begin with `State` is set. `UnitId` alone doesn't identify a unit, because different players can have
/// units with equal ids. Use `UnitRef` for this.
class Unit : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(Unit)
    int64_t UnitId = 0;
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;  // depends on `TargetTypeId`; negative if the target is a location
    MapObjectTypeId TargetTypeId{};
    std::optional<int32_t> TargetExternalSlotId;
    std::optional<int64_t> CooperativeAttackId;
    std::optional<int32_t> OpenCooperativeAttackSlotId;
    Ref<UnitStateMoving> StateMovingForward;
    Ref<UnitStateMoving> StateMovingBack;
    Ref<UnitStateInSector> StateInTargetSector;
    Ref<UnitStatePendingArrival> StatePendingArrival;
    Ref<UnitStatePendingDepartureBack> StatePendingDepartureBack;
    Ref<UnitStateCancelling> StateCancelling;
    Ref<UnitStateCancellationFailed> StateCancellationFailed;
    Ref<vantrel::TradingPayload> TradingPayload;
    Ref<vantrel::TradingOfferPayload> TradingOfferPayload;
    Ref<vantrel::TroopsPayload> TroopsPayload;
    List<int32_t> UsedBlackMarketItems;
    Ref<Resources> UsedResources;
    List<int32_t> CompensationBlackMarketItems;  // returned to the player as a compensation
    Ref<Resources> CompensationResources;
    Dictionary<int32_t, double> AppliedEffectsPowerByTypeId;
    List<Ref<SpecialAbilityBattleInfo>> SpecialAbilities;

    MapId GetMapId() const override { return MapId({UnitId, OwnerUserId, TargetUserId}); }
    bool TargetIsUser() const noexcept;
    bool TargetIsLocation() const noexcept { return TargetUserId < 0; }
    int64_t TargetLocationId() const noexcept { return -TargetUserId; }
    void SetTargetLocationId(int64_t id) noexcept { TargetUserId = -id; }

    // A unit has one state, for example `StateMovingBack`. The following functions replace it, but don't raise events.
    void ResetState() noexcept;
    /// Marks the unit as waiting for the server. A unit waits after the player has sent it, and after it has reached
    /// its target, because only the server knows the result of a battle.
    void WaitArrival();
    void StayInSector();
    void MoveBack(DateTime departureTime, TimeSpan travelTime, bool hideInBunker = false);
    void MoveForward(DateTime departureTime, TimeSpan travelTime);

    void ResetPayloads() noexcept;
    void SetPayload(Ref<vantrel::TradingPayload> payload);
    void SetPayload(Ref<vantrel::TroopsPayload> payload);
    // Add troops to the unit. Everything else that the unit carries is lost, for example resources or other players'
    // troops. So call these functions only for units without them.
    /// Keeps the generals of the unit, and also adds the generals of `other`.
    void MergeTroopsPayload(const vantrel::TroopsPayload& other);
    void MergeTroopsPayload(const Troops& troops);
    /// Removes the load after the caravan has delivered it.
    void FlushTradingPayload();

    // Return when the unit has left and when it will arrive. Return null if the unit doesn't move.
    std::optional<DateTime> DepartureTime() const;
    std::optional<DateTime> ArrivalTime() const;
    std::optional<TimeSpan> TravelTime() const;
    std::optional<DateTime> UnveilTime() const;
    /// Returns the time until the unit arrives. The time is negative if the unit should have arrived but the client
    /// hasn't processed the arrival yet.
    std::optional<TimeSpan> LeftTime() const;
    /// Returns the finished part of the way in percent.
    std::optional<int32_t> Progress() const;
    /// Returns the finished part of the way from 0 to 1.
    std::optional<float> ProgressNormalized() const;
    /// Returns how long the unit stays hidden from the target player. Returns an empty value if it isn't hidden.
    std::optional<TimeSpan> HideTravelTime() const;
    /// Returns true if the unit has departed less than a minute ago. To find out if the player can recall the unit,
    /// call `UnitWrapper::IsCancellable()` instead. It also considers the server's settings, and an item that allows a
    /// recall at a later time.
    bool IsCancellable() const;
    bool EnoughTimeForBoost() const;
    void Update(UserEditGuard& user, const Ref<Unit>& other);

private:
    const UnitStateMoving* Moving() const noexcept;
    /// Returns which part of the travel time remains, from 0 to 1. In the last second, the unit counts as arrived, so
    /// the result is 0.
    std::optional<double> RemainingTimeShare() const;
};

/// Identifies a unit, even after a refresh has replaced the `Unit` object.
class UnitRef : public Object {
    VANTREL_OBJECT(UnitRef)
    int64_t UnitId = 0;
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;

    UnitRef() = default;
    explicit UnitRef(const Unit& unit) noexcept
        : UnitId(unit.UnitId), OwnerUserId(unit.OwnerUserId), TargetUserId(unit.TargetUserId) {}

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
