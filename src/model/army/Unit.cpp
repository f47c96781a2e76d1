/*
 * Implements a unit's life on the world map as a small state machine whose transitions clear the
 * old state before they set the new one. The payload setters follow the same pattern, while the
 * merge and flush functions build a fresh payload from selected parts of the old one. Times and
 * progress aren't stored as such: they are derived from the current movement state and, where
 * needed, the server clock, so they are empty while the unit stands still. An update from the
 * server overwrites the object in place, after a check of the old state for an arrival.
 */
#include "model/army/Unit.h"

#include "base/Number.h"
#include "base/Optional.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/SpecialAbilityBattleInfo.h"
#include "model/map/TradingPayload.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(Unit, Object,
    FIELD(UnitId, "i"),
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "t"),
    FIELD(TargetTypeId, "u"),
    FIELD(TargetExternalSlotId, "s"),
    FIELD(CooperativeAttackId, "a"),
    FIELD(OpenCooperativeAttackSlotId, "os"),
    FIELD(StateMovingForward, "sf"),
    FIELD(StateMovingBack, "sb"),
    FIELD(StateInTargetSector, "ss"),
    FIELD(StatePendingArrival, "sp"),
    FIELD(StatePendingDepartureBack, "sr"),
    FIELD(StateCancelling, "sc"),
    FIELD(StateCancellationFailed, "sa"),
    FIELD(TradingPayload, "pd"),
    FIELD(TradingOfferPayload, "po"),
    FIELD(TroopsPayload, "pt"),
    FIELD(UsedBlackMarketItems, "b"),
    FIELD(UsedResources, "r"),
    FIELD(CompensationBlackMarketItems, "c"),
    FIELD(CompensationResources, "cr"),
    FIELD(AppliedEffectsPowerByTypeId, "e"),
    FIELD(SpecialAbilities, "as"))

VANTREL_TYPE(UnitRef, Object,
    FIELD(UnitId, "i"),
    FIELD(OwnerUserId, "o"),
    FIELD(TargetUserId, "t"))

namespace {

// The arrival time is derived: a departure at 12:00 with a travel time of 30 minutes gives 12:30.
// The travel time is also stored by itself, because RemainingTimeShare() divides by it.
// `UnveilTime` isn't set here.
Ref<UnitStateMoving> NewMove(DateTime departureTime, TimeSpan travelTime, bool hideInBunker) {
    auto move = New<UnitStateMoving>();
    move->DepartureTime = departureTime;
    move->ArrivalTime = departureTime + travelTime;
    move->OriginalTravelTime = travelTime;
    move->HideInBunker = hideInBunker;
    return move;
}

}

bool Unit::TargetIsUser() const noexcept {
    // Both checks are needed, because a location is stored as a negative id in the same field. An
    // id of 0 is neither a user nor a location.
    return TargetTypeId == MapObjectTypeId::UserOrLocation && TargetUserId > 0;
}

/// Removes the state of the unit. Call this before you set a new state, because a unit can have only one state.
void Unit::ResetState() noexcept {
    // A new state field must be cleared here too. Otherwise it would survive the next transition,
    // and the unit would have two states.
    StateMovingForward = nullptr;
    StateMovingBack = nullptr;
    StateInTargetSector = nullptr;
    StatePendingArrival = nullptr;
    StatePendingDepartureBack = nullptr;
    StateCancelling = nullptr;
    StateCancellationFailed = nullptr;
}

void Unit::WaitArrival() {
    ResetState();
    StatePendingArrival = New<UnitStatePendingArrival>();
}

void Unit::StayInSector() {
    ResetState();
    StateInTargetSector = New<UnitStateInSector>();
}

void Unit::MoveBack(DateTime departureTime, TimeSpan travelTime, bool hideInBunker) {
    ResetState();
    StateMovingBack = NewMove(departureTime, travelTime, hideInBunker);
}

void Unit::MoveForward(DateTime departureTime, TimeSpan travelTime) {
    ResetState();
    StateMovingForward = NewMove(departureTime, travelTime, /*hideInBunker=*/false);
}

void Unit::ResetPayloads() noexcept {
    TradingPayload = nullptr;
    TradingOfferPayload = nullptr;
    TroopsPayload = nullptr;
}

// The payload is taken by value, so it outlives the reset even if the caller passes the unit's own
// payload.
void Unit::SetPayload(Ref<vantrel::TradingPayload> payload) {
    ResetPayloads();
    TradingPayload = std::move(payload);
}

void Unit::SetPayload(Ref<vantrel::TroopsPayload> payload) {
    ResetPayloads();
    TroopsPayload = std::move(payload);
}

void Unit::MergeTroopsPayload(const vantrel::TroopsPayload& other) {
    const vantrel::TroopsPayload& ownPayload = *TroopsPayload;
    // Collect the ids before the merge, because the other overload replaces `TroopsPayload` with
    // one that has no generals. The unit must already have a troops payload.
    auto generalIds = List<int64_t>::New();
    for (const auto* payload : {&ownPayload, &other})
        if (payload->HasNonSupportGenerals()) generalIds.AddRange(payload->GeneralsSquad->GeneralIds);
    // A payload with generals but without troops is merged as an empty army, so its generals still
    // join the unit.
    MergeTroopsPayload(other.Troops ? *other.Troops : *New<Troops>());
    if (generalIds.Count() > 0) TroopsPayload->GeneralsSquad = New<GeneralsSquad>(generalIds);
}

// Builds a new payload instead of changing the current one, and carries over only the order and
// the combined troops.
void Unit::MergeTroopsPayload(const Troops& troops) {
    auto merged = New<vantrel::TroopsPayload>();
    merged->Order = TroopsPayload->Order;
    merged->Troops = New<Troops>(troops);
    if (TroopsPayload->Troops) merged->Troops = Troops::AddTroops(*TroopsPayload->Troops, troops);
    TroopsPayload = merged;
}

// The number and speed of the caravans are kept for the way back. The unit must have a trading
// payload.
void Unit::FlushTradingPayload() {
    auto flushed = New<vantrel::TradingPayload>();
    flushed->NumberOfCaravans = TradingPayload->NumberOfCaravans;
    flushed->CaravanSpeed = TradingPayload->CaravanSpeed;
    TradingPayload = flushed;
}

// Prefers the way forward, and returns null if the unit moves in neither direction. The time
// functions below rely on this null to return an empty value.
const UnitStateMoving* Unit::Moving() const noexcept {
    return StateMovingForward ? StateMovingForward.Get() : StateMovingBack.Get();
}

std::optional<DateTime> Unit::DepartureTime() const {
    const auto* move = Moving();
    return move ? std::optional(move->DepartureTime) : std::nullopt;
}

std::optional<DateTime> Unit::ArrivalTime() const {
    const auto* move = Moving();
    return move ? std::optional(move->ArrivalTime) : std::nullopt;
}

std::optional<TimeSpan> Unit::TravelTime() const {
    const auto* move = Moving();
    return move ? std::optional(move->OriginalTravelTime) : std::nullopt;
}

std::optional<DateTime> Unit::UnveilTime() const {
    const auto* move = Moving();
    // The result is also empty for a moving unit that has no unveil time.
    return move ? move->UnveilTime : std::nullopt;
}

std::optional<TimeSpan> Unit::LeftTime() const {
    const auto* move = Moving();
    return move ? std::optional(move->ArrivalTime - AppModel::ServerTime().UtcNow()) : std::nullopt;
}

std::optional<double> Unit::RemainingTimeShare() const {
    const auto remainingTime = LeftTime();
    if (!remainingTime) return std::nullopt;
    // An overdue unit has a negative time left and also gets 0 here, so its progress stops at 100
    // percent.
    return *remainingTime < TimeSpan::FromSeconds(1)
               ? 0
               : remainingTime->TotalSeconds() / Moving()->OriginalTravelTime.TotalSeconds();
}

std::optional<int32_t> Unit::Progress() const {
    const auto remainingPart = RemainingTimeShare();
    // With 5 of 20 minutes left, the remaining share is 0.25 and the progress is 75.
    return remainingPart ? std::optional(ToInt32((1 - *remainingPart) * 100)) : std::nullopt;
}

std::optional<float> Unit::ProgressNormalized() const {
    const auto remainingPart = RemainingTimeShare();
    return remainingPart ? std::optional(static_cast<float>(1 - *remainingPart)) : std::nullopt;
}

std::optional<TimeSpan> Unit::HideTravelTime() const {
    const auto unveilTime = UnveilTime();
    if (!unveilTime) return std::nullopt;
    const auto remainingTime = *unveilTime - AppModel::ServerTime().UtcNow();
    // An unveil time in the past means that the unit is already visible, so it gives an empty
    // value and not a negative one.
    return remainingTime < TimeSpan() ? std::nullopt : std::optional(remainingTime);
}

bool Unit::IsCancellable() const {
    const auto* move = Moving();
    if (!move) return false;
    const auto features = Features();
    // Only an explicit setting blocks the recall of caravans. If the settings are absent, just the
    // time limit below counts.
    if (TradingPayload && features && features->Unit && !features->Unit->TradingUnitCancellationEnabled) return false;
    // A unit that left at 10:00:00 passes at 10:00:59 but no longer at 10:01:00. This applies to
    // both directions.
    return AppModel::ServerTime().UtcNow() - move->DepartureTime < TimeSpan::FromMinutes(1);
}

// Exactly one minute is still enough.
bool Unit::EnoughTimeForBoost() const { return Known(LeftTime()) >= std::optional(TimeSpan::FromMinutes(1)); }

bool UnitRef::Equals(const Object& other) const {
    // Requires the identical type, which makes the cast below valid.
    if (&other.GetType() != &ThisType) return false;
    const auto& unit = static_cast<const UnitRef&>(other);
    return UnitId == unit.UnitId && OwnerUserId == unit.OwnerUserId && TargetUserId == unit.TargetUserId;
}

int32_t UnitRef::GetHashCode() const {
    // Must use the same ids as Equals(), because `UnitRef` serves as a dictionary key. Don't
    // change the ids of a reference while it is a key.
    return static_cast<int32_t>((HashOf(UnitId) * 397 ^ HashOf(OwnerUserId)) * 397 ^ HashOf(TargetUserId));
}

/// Replaces the unit's data by `other`, a newer version from the server. If the unit has reached another player as
/// reinforcements, notifies the player.
void Unit::Update(UserEditGuard& user, const Ref<Unit>& other) {
    // A unit that now moves back may have been recalled before it reached its target. So it doesn't count as arrived.
    const bool hasArrived = StateMovingForward && !other->StateMovingForward && !other->StateMovingBack;
    // This must happen before the copy, which overwrites the old state. No notification is queued
    // if the wrapper returns null.
    if (hasArrived)
        if (const auto notification = user.Notifications().GetUnitArrivedNotification(this))
            user.Notifications().Enqueue(notification);
    // Copying into the existing object keeps references to this unit valid. The event follows the
    // copy, so it is queued with the new data in place.
    UpdatableUtils::CopyMembers(*this, *other);
    user.Units().OnUnitStateChanged.Enqueue(this);
}

}
