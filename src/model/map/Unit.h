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
class UnitStateCancelationFailed;
class UnitStateCanceling;
class UnitStateInSector;
class UnitStateMoving;
class UnitStatePendingArrival;
class UnitStatePendingDepartureBack;
class UserEditGuard;
enum class MapObjectTypeId : int32_t;

/// Troops, a caravan or generals on the world map, from the moment they are sent until they are home. At most one of
/// the states is set, and as a rule one payload. `UnitId` is unique only together with owner and target.
class Unit : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(Unit)
    int64_t UnitId = 0;
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;  // by `TargetTypeId`; a location's id is negated
    MapObjectTypeId TargetTypeId{};
    std::optional<int32_t> TargetExternalSlotId;
    std::optional<int64_t> CooperativeAttackId;
    std::optional<int32_t> OpenCooperativeAttackSlotId;
    Ref<UnitStateMoving> StateMovingForward;
    Ref<UnitStateMoving> StateMovingBack;
    Ref<UnitStateInSector> StateInTargetSector;
    Ref<UnitStatePendingArrival> StatePendingArrival;
    Ref<UnitStatePendingDepartureBack> StatePendingDepartureBack;
    Ref<UnitStateCanceling> StateCanceling;
    Ref<UnitStateCancelationFailed> StateCancelationFailed;
    Ref<vantrel::TradingPayload> TradingPayload;
    Ref<vantrel::TradingOfferPayload> TradingOfferPayload;
    Ref<vantrel::TroopsPayload> TroopsPayload;
    List<int32_t> UsedBlackMarketItems;
    Ref<Resources> UsedResources;
    List<int32_t> CompensationBlackMarketItems;  // given back
    Ref<Resources> CompensationResources;
    Dictionary<int32_t, double> AppliedEffectsPowerByTypeId;
    List<Ref<SpecialAbilityBattleInfo>> SpecialAbilities;

    MapId GetMapId() const override { return MapId({UnitId, OwnerUserId, TargetUserId}); }
    bool TargetIsUser() const noexcept;
    bool TargetIsLocation() const noexcept { return TargetUserId < 0; }
    int64_t TargetLocationId() const noexcept { return -TargetUserId; }
    void SetTargetLocationId(int64_t id) noexcept { TargetUserId = -id; }

    // These leave the unit in one state, or in none, and raise no event.
    void ResetState() noexcept;
    void WaitArrival();
    void StayInSector();
    void MoveBack(DateTime departureTime, TimeSpan travelTime, bool hideInBunker);
    void MoveForward(DateTime departureTime, TimeSpan travelTime);

    void ResetPayloads() noexcept;
    void SetPayload(Ref<vantrel::TradingPayload> payload);
    void SetPayload(Ref<vantrel::TroopsPayload> payload);
    // Both troops together under the order of this unit's, in a new payload without anything else.
    /// Generals stay with them.
    void MergeTroopsPayload(const vantrel::TroopsPayload& other);
    void MergeTroopsPayload(const Troops& troops);
    /// The caravan has handed over its load.
    void FlushTradingPayload();

    // Absent unless it moves.
    std::optional<DateTime> DepartureTime() const;
    std::optional<DateTime> ArrivalTime() const;
    std::optional<TimeSpan> TravelTime() const;
    std::optional<DateTime> UnveilTime() const;
    /// Negative until an arrival in the past has been processed.
    std::optional<TimeSpan> LeftTime() const;
    /// In percent.
    std::optional<int32_t> Progress() const;
    /// From 0 to 1.
    std::optional<float> ProgressNormalized() const;
    /// How long the target won't know the travel time.
    std::optional<TimeSpan> HideTravelTime() const;
    /// In its first minute. Whether the player may really call it back is up to the `UnitWrapper`.
    bool IsCancelable() const;
    bool EnoughTimeForBoost() const;
    /// Has the device tell of its arrival, if it moves.
    void RemindOfArrival() const;
    void Update(UserEditGuard& user, const Ref<Unit>& other);

private:
    const UnitStateMoving* Moving() const noexcept;
    /// The part of the way that is left, or 0 within the last second.
    std::optional<double> PartLeft() const;
};

/// Names a unit across refreshes.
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
