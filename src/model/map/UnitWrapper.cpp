/*
 * Keeps the list of units in the player's world data and brings what they carry into the base.
 * CreateUnit makes a unit, Add lists it, and Arrive decides by payload, direction, owner and
 * target whether it is unloaded, turned back, merged with troops already there or left waiting.
 * The same world data holds the counters for robberies, missile strikes and incoming resources,
 * which are kept here together with their dates and limits. Reading the list works without world
 * data, while creating, adding and counting need it.
 */
#include "model/map/UnitWrapper.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitStates.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/ClanWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserWrapper.h"
#include "model/sector/Troops.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"

namespace vantrel {

List<Ref<Unit>> UnitWrapperReadOnly::Get() const {
    const auto& data = GameData().WorldData;
    return data && data->Units ? data->Units : List<Ref<Unit>>::New();
}

// The bunker is itself a unit that goes from the player to the player, stays there and has the
// order Bunker. Troops still on their way to the bunker don't match, as they lack
// StateInTargetSector.
Ref<Unit> UnitWrapperReadOnly::FindInBunkerUnit() const {
    const int64_t player = User().Id;
    return Get().FirstOrDefault([&](const auto& unit) {
        return unit->OwnerUserId == player && unit->TargetUserId == player && unit->StateInTargetSector &&
               unit->TroopsPayload && unit->TroopsPayload->Order == TroopsOrderId::Bunker;
    });
}

List<int64_t> UnitWrapperReadOnly::FindOccupiedLocationIds() const {
    return Get()
        .Where([player = User().Id](const auto& unit) {
            return unit->OwnerUserId == player && unit->StateInTargetSector && unit->TargetIsLocation() &&
                   unit->TroopsPayload && unit->TroopsPayload->Order == TroopsOrderId::Occupation;
        })
        .Select([](const auto& unit) { return unit->TargetLocationId(); });
}

// Distance divided by speed gives minutes, which are held between one minute and 24 hours. With a
// FastMovingBoost of 10, a way of 300 minutes takes 30; with a boost of 2 it would take 150, but a
// fast way is cut to one hour.
TimeSpan UnitWrapperReadOnly::GetTimeSpan(const TradingPayload& payload, const MapPos& from, const MapPos& to,
                                          bool fastMoving) const {
    const auto features = AppModel::Settings().Features();
    const auto& settings = *features->Unit;
    double speed = payload.CaravanSpeed;
    if (settings.NewCaravanSpeedCalcEnabled) {
        const auto* user = UserReadGuard::Current();
        speed *= 1 + ConstructionData::GetCaravanSpeedPercent(*user) / 100.0;
        if (fastMoving) speed *= settings.TroopsMovingBoost();
    }
    const auto minute = TimeSpan::FromMinutes(1), hour = TimeSpan::FromHours(1), day = TimeSpan::FromHours(24);
    const double minutes = from.DistanceTo(to) / (features->UnitSpeedCoefficient * speed);
    // A speed of 0 makes the quotient infinite or not a number. The comparison is false for both,
    // so the result is a whole day and FromMinutes never gets such a value.
    auto time = minutes < day.TotalMinutes() ? TimeSpan::FromMinutes(minutes) : day;
    // A boost of 0 can't be a divisor; it stands for the shortest time, one minute.
    if (fastMoving)
        time = std::min(settings.FastMovingBoost ? TimeSpan(time.Ticks() / settings.FastMovingBoost) : minute, hour);
    return std::max(time, minute);
}

bool UnitWrapperReadOnly::IsFastMovingToFriend(int64_t targetId) const {
    const auto& friends = Owner().KnownUsers->FriendUserIds();
    if (friends && friends.Contains(targetId)) return true;
    if (Owner().Clan->MemberIsAlly(targetId)) return true;
    return Owner().Alliance->IsActive() && Owner().Alliance->Membership().IsActiveMember(targetId);
}

int32_t UnitWrapperReadOnly::GetCurrentUserRobberyLimit() const {
    const int32_t limit = StaticData::Current()->KnownUsersData->UserRobberyLimit;
    // Without this setting, neither VIP nor skills raise the limit. RefreshNextAvailableDateByVip
    // tests the same setting, so the two have to change together.
    if (!AppModel::Settings().Features()->IsCheatGrabFixed) return limit;
    return limit + Owner().Vip->GetRobberyCounterBonus() +
           (GameData().SkillData ? Owner().Experience->GetAdditionalRobberyCountBonus() : 0);
}

int32_t UnitWrapperReadOnly::MissileStrikesCounter() const {
    const auto& data = *GameData().WorldData;
    // A stored 0 has two meanings. With a date, the strikes are used up and the next one is
    // awaited; without a date, the counter was never touched and the full limit applies. Read the
    // counter through this method rather than from the data.
    if (data.MissileStrikesCounter != 0 || data.NextAvailableMissileStrikeDate) return data.MissileStrikesCounter;
    return StaticData::Current()->KnownUsersData->MissileStrikesLimit;  // never used
}

// One counter serves both directions, and the sign tells them apart: after a LastUnitId of 7, a
// unit to somebody else gets 8, but one aimed at the player gets -8. The player has to be owner or
// target; this is checked first, so a refused call uses up no id.
Ref<Unit> UnitWrapper::CreateUnit(int64_t ownerUserId, int64_t targetUserId, MapObjectTypeId targetTypeId) {
    const int64_t player = User().Id;
    if (ownerUserId != player && targetUserId != player) throw ArgumentException("userId");
    const int64_t id = ++GameData().WorldData->LastUnitId;
    auto unit = New<Unit>();
    unit->UnitId = targetUserId == player ? -id : id;
    unit->OwnerUserId = ownerUserId;
    unit->TargetUserId = targetUserId;
    unit->TargetTypeId = targetTypeId;
    return unit;
}

void UnitWrapper::Add(const Ref<Unit>& unit) {
    // A reference, so that a newly made list is stored in the world data and not just in a local
    // variable.
    auto& units = GameData().WorldData->Units;
    if (!units) units = List<Ref<Unit>>::New();
    units.Add(unit);
    OnUnitAdded.Enqueue(unit);
}

// The event is queued even if the unit wasn't in the list, so call this once for a unit.
void UnitWrapper::Remove(const Ref<Unit>& unit) {
    Get().Remove(unit);
    OnUnitRemoved.Enqueue(unit);
}

// A new bunker unit starts with empty troops rather than none, so callers have something to add
// to. Order and state are set before Add because FindInBunkerUnit recognises the unit by them;
// otherwise the next call would make a second one.
Ref<Unit> UnitWrapper::FindOrCreateInBunkerUnit() {
    if (auto unit = FindInBunkerUnit()) return unit;
    const int64_t player = User().Id;
    auto unit = CreateUnit(player, player, MapObjectTypeId::UserOrLocation);
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Bunker;
    payload->Troops = New<Troops>();
    unit->SetPayload(payload);
    unit->StayInSector();
    Add(unit);
    return unit;
}

void UnitWrapper::UnloadResources(const Ref<Resources>& resources) {
    if (!resources) return;
    // A negative amount would take from the player what should be a gain. Null is fine and means
    // that nothing was carried.
    if (resources->IsNegative() || resources->Money < 0) throw ArgumentException("resources");
    Owner().Resources->Add(*resources);
}

// The unit must have a TroopsPayload. That may lack troops only if generals travel in it; a
// payload with neither is refused before its resources, screws and drawing parts are credited.
void UnitWrapper::UnloadTroops(Unit& unit, bool bunkerAllowed) {
    const auto& payload = *unit.TroopsPayload;
    if (payload.Troops)
        Owner().Troops->AddTroops(*payload.Troops, bunkerAllowed);
    else if (!payload.HasGenerals())
        throw ArgumentException("payload");
    UnloadResources(payload.Resources);
    if (payload.Screws) Owner().ExternalBuildings->AddScrews(*payload.Screws, true);
    if (payload.DrawingParts)
        for (const auto& part : payload.DrawingParts) Owner().Drawings->AddDrawingPart(*part);
}

// Credits the base but leaves the payloads on the unit. The caller has to remove the unit
// afterwards, as Arrive does, since a second call would credit everything again.
void UnitWrapper::Unload(Unit& unit) {
    const int64_t player = User().Id;
    if (unit.OwnerUserId != player && unit.TargetUserId != player)
        throw InvalidOperationException("Unable to unload unit");
    if (unit.TroopsPayload) UnloadTroops(unit, false);
    if (const auto& trading = unit.TradingPayload) {
        UnloadResources(trading->Resources);
        if (trading->DrawingPart) Owner().Drawings->AddDrawingPart(*trading->DrawingPart);
    }
}

// Unlike Unload, this also resets the payloads, and it passes over a unit that has no troops
// payload.
void UnitWrapper::UnloadToBunker(Unit& unit) {
    if (!unit.TroopsPayload) return;
    UnloadTroops(unit, true);
    unit.ResetPayloads();
}

// The order of the branches matters where the player is both owner and target. Such troops on
// their way back must come home with their load, so the owner is tested before the target, whose
// branch merely drops the unit. A unit that moves in neither direction ends in the exception.
void UnitWrapper::Arrive(const Ref<Unit>& unit) {
    const int64_t player = User().Id;
    const bool isOwner = unit->OwnerUserId == player;
    const bool isTarget = unit->TargetUserId == player && unit->TargetTypeId == MapObjectTypeId::UserOrLocation;
    const bool isForward = static_cast<bool>(unit->StateMovingForward);
    const bool isBack = !isForward && unit->StateMovingBack;

    // A caravan ends at the player in two cases: his own comes back from somebody else, or one
    // reaches his base.
    if (unit->TradingPayload && ((isBack && isOwner && !isTarget) || (isForward && isTarget))) {
        Unload(*unit);
        Remove(unit);
    } else if (unit->TradingPayload && isForward && isOwner) {
        TurnCaravanBack(*unit);
    } else if (unit->TroopsPayload && isBack && isOwner) {
        TroopsAreHome(unit);
    } else if (unit->TroopsPayload && isBack && isTarget) {
        // Troops of another player that leave this one take their load with them, so nothing is
        // credited.
        Remove(unit);
    } else if (unit->TroopsPayload && isForward && isTarget) {
        TroopsReachPlayer(unit);
    } else if (unit->TroopsPayload && isForward && (isOwner || unit->TroopsPayload->IsSupportedBy(player))) {
        // What happens at somebody else's place isn't decided here, so the unit stays in the list
        // and waits.
        unit->WaitArrival();
    } else {
        throw ArgumentException("unit");
    }
}

// The way back counts from the arrival time, not from the moment of this call, so late handling
// costs the player nothing. A caravan that left at 10:00 and arrived at 12:00, with no known
// position, starts back at 12:00 and needs two hours again.
void UnitWrapper::TurnCaravanBack(Unit& unit) {
    const auto note = AppModel::UserNotes()[unit.TargetUserId];
    const DateTime arrival = unit.StateMovingForward->ArrivalTime;
    // As long as the way there, if nobody knows any more where the other player is.
    const TimeSpan travel = note && note->MapPos && GameData().MapPos
                                ? GetTimeSpan(*unit.TradingPayload, *GameData().MapPos, *note->MapPos,
                                              IsFastMovingToFriend(unit.TargetUserId))
                                : arrival - unit.StateMovingForward->DepartureTime;
    // Comes after the travel time is worked out, because GetTimeSpan reads the speed from the
    // payload.
    unit.FlushTradingPayload();
    unit.MoveBack(arrival, travel, false);
}

void UnitWrapper::TroopsAreHome(const Ref<Unit>& unit) {
    // Three reasons to hide: the unit was told to, the base isn't active on the map, or the
    // automatic effect is running. The effect doesn't count for units with the order Bunker, which
    // then go to the base unless one of the other two reasons holds.
    const bool hides = unit->StateMovingBack->HideInBunker || GameData().MapStateId != MapStateId::Active ||
                       (unit->TroopsPayload->Order != TroopsOrderId::Bunker &&
                        Owner().Effect->IsActiveEffectForCurrentUser(EffectTypeId::UserAutoMoveTroopsBunker));
    if (hides)
        UnloadToBunker(*unit);
    else
        Unload(*unit);
    Remove(unit);
}

// Keeps one staying unit for a bunker, outpost slot or cooperative attack. Newcomers are merged
// into the troops already there and their own unit is removed; if nobody is there yet, the
// newcomer stays and becomes the host for later ones.
void UnitWrapper::TroopsReachPlayer(const Ref<Unit>& unit) {
    Ref<Unit> host;
    if (unit->TroopsPayload->Order == TroopsOrderId::Bunker) {
        host = FindInBunkerUnit();
    } else {
        // Only the server knows what comes of a visit.
        const bool isOwn = unit->OwnerUserId == unit->TargetUserId;
        if (!isOwn || (!unit->TargetExternalSlotId && !unit->CooperativeAttackId)) return unit->WaitArrival();
        host = Get().FirstOrDefault([&](const auto& other) {
            // The slot decides if the unit has one, and the cooperative attack is compared only
            // without it. The unit itself is left out so that it can't be merged into itself.
            return other != unit && other->StateInTargetSector && other->TroopsPayload &&
                   other->OwnerUserId == unit->OwnerUserId && other->TargetUserId == unit->TargetUserId &&
                   (unit->TargetExternalSlotId ? other->TargetExternalSlotId == unit->TargetExternalSlotId
                                               : other->CooperativeAttackId == unit->CooperativeAttackId);
        });
    }
    if (!host) return unit->StayInSector();
    host->MergeTroopsPayload(*unit->TroopsPayload);
    Remove(unit);
}

// Robberies come back evenly over a day: a limit of 8 gives one every three hours. A date that has
// passed is moved on from itself and not from now, so if 10:00 is handled at 10:05 the next one is
// due at 13:00. A date in the future stays. At the limit nothing is awaited, and a limit of 0 must
// not reach the division.
void UnitWrapper::RefreshNextAvailableRobberyDate(int32_t limit) {
    auto& data = *GameData().WorldData;
    const DateTime now = GameData().NormalizationTime;
    if (data.RobberyCounter >= limit || limit <= 0)
        data.NextAvailableRobberyDate.reset();
    else if (!data.NextAvailableRobberyDate || *data.NextAvailableRobberyDate <= now)
        data.NextAvailableRobberyDate = data.NextAvailableRobberyDate.value_or(now).AddHours(24.0 / limit);
}

void UnitWrapper::IncRobberyCounter(bool needRefresh) {
    auto& data = *GameData().WorldData;
    const int32_t limit = GetCurrentUserRobberyLimit();
    ++data.RobberyCounter;
    RefreshNextAvailableRobberyDate(limit);
    // The counter was full already. With a limit of 8 it goes from 8 to 9 and back to 8, and if
    // the robbery wasn't used after all, an active effect gets the use back instead, for example 2
    // of 5 becomes 3.
    if (data.RobberyCounter > limit) {
        data.RobberyCounter = limit;
        const auto effect = needRefresh ? nullptr : Owner().Effect->EffectItems().FirstOrDefault([&](const auto& item) {
            return item->TypeId == EffectTypeId::AdditionalRobberies && item->ActiveState &&
                   item->ActiveState->Until > GameData().NormalizationTime;
        });
        // Tests whether the effect counts its uses, so one with 0 left still gets one back, while
        // one with all its uses left isn't raised above its total.
        if (effect && effect->ActiveState->UsageLeft &&
            effect->ActiveState->UsageLeft != effect->ActiveState->UsageTotal)
            ++*effect->ActiveState->UsageLeft;
    }
    OnChanged.Enqueue();
}

void UnitWrapper::IncMissileStrikeCounter() {
    auto& data = *GameData().WorldData;
    const auto configuration = StaticData::Current()->KnownUsersData;
    ++data.MissileStrikesCounter;
    if (MissileStrikesCounter() < configuration->MissileStrikesLimit) {
        // Steps on from the old date, so time that has already run towards the next strike isn't
        // lost. At the limit the date is cleared instead, as there is nothing to wait for.
        data.NextAvailableMissileStrikeDate = data.NextAvailableMissileStrikeDate.value_or(GameData().NormalizationTime)
                                                  .AddHours(configuration->MissileCountUpdateHours);
    } else {
        data.NextAvailableMissileStrikeDate.reset();
        data.MissileStrikesCounter = configuration->MissileStrikesLimit;
    }
    OnChanged.Enqueue();
}

// Both dates are saved before they change, so that the undo can restore them. The robbery counter
// needs no saving, because the refresh only moves the date. The new VIP state has to be in place
// already, since the limit is computed from it.
void UnitWrapper::RefreshNextAvailableDateByVip(VipUndoState& undoState) {
    const auto& data = GameData().WorldData;
    if (!data) return;
    undoState.PrevLastDateVipActivatorUsed = data->LastTimeVipActivatorUsed;
    undoState.PrevNextAvailableRobberyDate = data->NextAvailableRobberyDate;
    if (Owner().Vip->GetRobberyCounterBonus() != 0 && AppModel::Settings().Features()->IsCheatGrabFixed)
        RefreshNextAvailableRobberyDate();
    data->LastTimeVipActivatorUsed = GameData().NormalizationTime;
}
void UnitWrapper::UndoRefreshNextAvailableDateByVip(const VipUndoState& undoState) {
    const auto& data = GameData().WorldData;
    if (!data) return;
    data->LastTimeVipActivatorUsed = undoState.PrevLastDateVipActivatorUsed;
    data->NextAvailableRobberyDate = undoState.PrevNextAvailableRobberyDate;
}

/// With that, how much more than allowed the player would receive today; at least 0.
static Ref<Resources> GetExcess(const UserGameData& data, const Resources& resources) {
    // Absent until something is first counted, which means nothing was received.
    const auto& today = data.WorldData->IncomingResourcesToday;
    const auto all = today ? Resources::Add(resources, *today) : resources.Clone();
    const auto& limits = *AppModel::Settings().Features()->Unit;
    // With a limit of 1000 titanite, 900 received today and 300 more coming, the excess is 200. A
    // resource below its limit would come out negative and is raised to 0, so it can't offset
    // another.
    return Resources::FromTUM(all->Titanite - static_cast<double>(limits.DailyIncomingTitaniteLimit),
                              all->Uranium - static_cast<double>(limits.DailyIncomingUraniumLimit),
                              all->Money - static_cast<double>(limits.DailyIncomingMoneyLimit))
        ->ThresholdMin(*Resources::Empty());
}

bool UnitWrapperReadOnly::IsDailyLimitExceeded(const Resources& resources) const {
    // One resource over its limit is enough; reaching a limit exactly is still allowed.
    return GetExcess(GameData(), resources)->IsAnyPositive();
}

Ref<Resources> UnitWrapperReadOnly::GetResourcesAmountToReturn(const Resources& resources) const {
    // The excess includes what came earlier today, so it could be positive even when nothing
    // arrives now. Nothing received must mean nothing to return.
    return resources.IsEmpty() ? resources.Clone() : GetExcess(GameData(), resources);
}

// Creates the total on first use, so that both counters below can change it in place.
static Resources& IncomingToday(UserWorldData& data) {
    if (!data.IncomingResourcesToday) data.IncomingResourcesToday = New<Resources>();
    return *data.IncomingResourcesToday;
}

void UnitWrapper::IncIncomingResourcesCounter(const Resources& resources) {
    IncomingToday(*GameData().WorldData).Add(resources);
}
void UnitWrapper::DecIncomingResourcesCounter(const Resources& resources) {
    IncomingToday(*GameData().WorldData).Substract(resources);
}

}
