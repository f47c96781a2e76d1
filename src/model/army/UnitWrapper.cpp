#include "model/army/UnitWrapper.h"

#include <cstdlib>

#include "base/Exception.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitStates.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(UnitWrapper, WorldData)

List<Ref<Unit>> UnitWrapper::Get() const {
    const auto& data = GameData().WorldData;
    return data && data->Units ? data->Units : List<Ref<Unit>>::New();
}

Ref<Unit> UnitWrapper::GetUnit(int64_t unitId, std::optional<int64_t> ownerId) const {
    return Get().FirstOrDefault(
        [&](const auto& unit) { return unit->UnitId == unitId && (!ownerId || unit->OwnerUserId == *ownerId); });
}

Ref<Unit> UnitWrapper::FindInBunkerUnit() const { return Get().FirstOrDefault(UnitIs::InBunker); }

List<int64_t> UnitWrapper::FindOccupiedLocationIds() const {
    return Get().Where(UnitIs::ThisUser && UnitIs::InLocation() && UnitIs::Occupant).Select(&Unit::TargetLocationId);
}

/// The player's troops can also support another player and be part of that player's unit.
Ref<Troops> UnitWrapper::ToTroops(const List<Ref<Unit>>& units) const {
    auto ownTroops = New<Troops>();
    for (const auto& unit : units) {
        const auto& payload = unit->TroopsPayload;
        if (!payload || !payload->Troops) continue;
        if (unit->OwnerUserId == User().Id)
            ownTroops->AddTroops(*payload->Troops);
        else if (const auto support = payload->GetSupportTroops(User().Id))
            ownTroops->AddTroops(*support->Troops);
    }
    return ownTroops;
}

/// Missiles and generals who attack a monster can't be called back.
bool UnitWrapper::IsCancellable(const Unit& march) const {
    const auto unit = GetUnit(march.UnitId, march.OwnerUserId);  // null if the march is over
    if (!unit || !unit->StateMovingForward || unit->StateMovingForward->Cancelling) return false;
    if (UnitIs::MissileStrike(unit) || UnitIs::WithOrder(TroopsOrderId::GeneralMonsterAttack)(unit)) return false;
    // A caravan that delivers the goods of a trading offer can't be called back.
    if (unit->TradingPayload && unit->TradingOfferPayload) return false;
    const auto features = Features();
    const auto blackMarket = StaticData::Current()->BlackMarketData;
    const bool canUseItem =
        features->CancelUnitEnabled && blackMarket && blackMarket->GetType(BlackMarketItemId::CancelUnit);
    const auto& settings = *features->Unit;
    // Calling a unit back is free shortly after its departure, and requires an item later.
    const auto timeSinceDeparture = AppModel::ServerTime().UtcNow() - unit->StateMovingForward->DepartureTime;
    const bool isStillFree = timeSinceDeparture < settings.CancellationPeriod;
    if (!isStillFree && !canUseItem) return false;
    if (!unit->TradingPayload) return true;
    // The server's settings can forbid calling back caravans, or allow it only with an item.
    return settings.TradingUnitCancellationEnabled && (canUseItem || !settings.TradingCancellationForItemOnly);
}

/// The temporary id is negative if the target of the unit is the player, for example for troops in the player's bunker.
Ref<Unit> UnitWrapper::CreateUnit(int64_t ownerUserId, int64_t targetUserId, MapObjectTypeId targetTypeId,
                                  std::optional<int32_t> externalSlotId, std::optional<int64_t> cooperativeAttackId) {
    const int64_t playerId = User().Id;
    if (ownerUserId != playerId && targetUserId != playerId) throw ArgumentException("ownerUserId");
    const int64_t id = ++GameData().WorldData->LastUnitId;
    auto unit = New<Unit>();
    unit->UnitId = targetUserId == playerId ? -id : id;
    unit->OwnerUserId = ownerUserId;
    unit->TargetUserId = targetUserId;
    unit->TargetTypeId = targetTypeId;
    unit->TargetExternalSlotId = externalSlotId;
    unit->CooperativeAttackId = cooperativeAttackId;
    return unit;
}

int64_t UnitWrapper::LastUnitId() const { return GameData().WorldData->LastUnitId; }
void UnitWrapper::SetLastUnitId(int64_t id) { GameData().WorldData->LastUnitId = id; }

void UnitWrapper::Add(const Ref<Unit>& unit) {
    auto& units = GameData().WorldData->Units;
    if (!units) units = List<Ref<Unit>>::New();
    units.Add(unit);
    OnUnitAdded.Enqueue(unit);
}

void UnitWrapper::Remove(const Ref<Unit>& unit) {
    Get().Remove(unit);
    OnUnitRemoved.Enqueue(unit);
}

void UnitWrapper::UndoAdd(const Ref<Unit>& unit) {
    if (LastUnitId() == std::abs(unit->UnitId)) SetLastUnitId(LastUnitId() - 1);
    Remove(unit);
}

/// Returns the unit with the troops in the player's bunker, and creates the unit if the bunker is empty. These troops
/// are stored as a unit whose owner and target is the player.
Ref<Unit> UnitWrapper::FindOrCreateInBunkerUnit() {
    if (auto unit = FindInBunkerUnit()) return unit;
    const int64_t playerId = User().Id;
    auto unit = CreateUnit(playerId, playerId, MapObjectTypeId::UserOrLocation);
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Bunker;
    payload->Troops = New<Troops>();
    unit->SetPayload(payload);
    unit->StayInSector();
    Add(unit);
    return unit;
}

void UnitWrapper::RemoveTroops(const Ref<Unit>& unit, const Troops& troops) {
    const auto& payload = *unit->TroopsPayload;
    payload.Troops->RemoveTroops(troops);
    if (payload.Troops->IsEmpty() && !payload.HasNonSupportGenerals()) Remove(unit);
}

void UnitWrapper::Leave(const Ref<Unit>& unit, const TroopsPayload& left) {
    if (left.HasNonSupportGenerals()) unit->TroopsPayload->GeneralsSquad = nullptr;
    if (!unit->TroopsPayload->Troops) unit->TroopsPayload->Troops = New<Troops>();
    RemoveTroops(unit, left.Troops ? *left.Troops : *New<Troops>());
}

/// Removes departing troops from the base, or missiles from their storage. `bunkerTroops` is the part of the troops
/// that comes from the bunker. The caller removes this part from the bunker.
void UnitWrapper::LoadTroops(const TroopsPayload& payload, const Ref<Troops>& bunkerTroops) {
    const bool hasOnlyGenerals = !payload.Troops && payload.HasGenerals();
    if (hasOnlyGenerals) return;
    // Troops with the order `Return` come home from another place, so they can't depart from the base.
    if (!payload.Troops || payload.Order == TroopsOrderId::Return) throw ArgumentException("payload");
    const auto troopsFromBase = bunkerTroops ? Troops::RemoveTroops(*payload.Troops, *bunkerTroops) : payload.Troops;
    if (payload.Order == TroopsOrderId::MissileStrike)
        GameData().TroopsData->MissileStorage->RemoveTroops(*troopsFromBase);
    else
        Owner().Troops().RemoveSectorTroops(*troopsFromBase);
}

/// Also calculates how many caravans the goods need.
void UnitWrapper::Load(Unit& unit, const Ref<Troops>& bunkerTroops) {
    const int64_t playerId = User().Id;
    if (unit.OwnerUserId != playerId && unit.TargetUserId != playerId)
        throw InvalidOperationException("Unable to load unit");
    if (unit.TroopsPayload) LoadTroops(*unit.TroopsPayload, bunkerTroops);
    if (const auto& trading = unit.TradingPayload) {
        if (trading->Resources) Owner().Resources().Subtract(*trading->Resources);
        if (trading->DrawingPart) Owner().Drawings().RemoveDrawingPart(*trading->DrawingPart);
        const bool isNewCaravan = trading->NumberOfCaravans == 0;
        if (isNewCaravan) {
            trading->NumberOfCaravans = GetCaravanUsage(*trading);
            trading->CaravanSpeed = CaravanSpeed();
        }
    }
}

void UnitWrapper::UnloadResources(const Ref<Resources>& resources) {
    if (!resources) return;
    if (resources->IsNegative() || resources->Money < 0) throw ArgumentException("resources");
    Owner().Resources().Add(*resources);
}

/// Adds troops that have come home to the base or the bunker. Also gives the player what they have brought: resources,
/// parts of drawings, and screws, which pay for the repair of outposts. A unit can also consist only of generals.
void UnitWrapper::UnloadTroops(Unit& unit, bool bunkerAllowed) {
    const auto& payload = *unit.TroopsPayload;
    if (payload.Troops)
        Owner().Troops().AddTroops(*payload.Troops, bunkerAllowed);
    else if (!payload.HasGenerals())
        throw ArgumentException("payload");
    UnloadResources(payload.Resources);
    if (payload.Screws) Owner().ExternalBuildings().AddScrews(*payload.Screws, /*tryCompletePeriodicQuests=*/true);
    if (payload.DrawingParts)
        for (const auto& part : payload.DrawingParts) Owner().Drawings().AddDrawingPart(*part);
}

void UnitWrapper::Unload(Unit& unit) {
    const int64_t playerId = User().Id;
    if (unit.OwnerUserId != playerId && unit.TargetUserId != playerId)
        throw InvalidOperationException("Unable to unload unit");
    if (unit.TroopsPayload) UnloadTroops(unit, /*bunkerAllowed=*/false);
    if (const auto& trading = unit.TradingPayload) {
        UnloadResources(trading->Resources);
        if (trading->DrawingPart) Owner().Drawings().AddDrawingPart(*trading->DrawingPart);
    }
}

void UnitWrapper::UnloadToBunker(Unit& unit) {
    if (!unit.TroopsPayload) return;
    UnloadTroops(unit, /*bunkerAllowed=*/true);
    unit.ResetPayloads();
}

/// The player is the owner of the unit, its target, or supports it with troops.
void UnitWrapper::Arrive(const Ref<Unit>& unit) {
    const int64_t playerId = User().Id;
    const bool isOwner = unit->OwnerUserId == playerId;
    const bool isTarget = unit->TargetUserId == playerId && unit->TargetTypeId == MapObjectTypeId::UserOrLocation;
    // The unit has arrived, but its state is still that of the journey. The functions below change it.
    const bool isAtTarget = static_cast<bool>(unit->StateMovingForward);
    const bool isReturning = !isAtTarget && unit->StateMovingBack;

    const bool isCaravanHome = unit->TradingPayload && isReturning && isOwner && !isTarget;
    const bool bringsGoodsToPlayer = unit->TradingPayload && isAtTarget && isTarget;
    if (isCaravanHome || bringsGoodsToPlayer) {
        Unload(*unit);
        Remove(unit);
    } else if (unit->TradingPayload && isAtTarget && isOwner) {
        TurnCaravanBack(*unit);
    } else if (unit->TroopsPayload && isReturning && isOwner) {
        TroopsAreHome(unit);
    } else if (unit->TroopsPayload && isReturning && isTarget) {
        Remove(unit);  // another player's troops are home again, so they no longer concern this player
    } else if (unit->TroopsPayload && isAtTarget && isTarget) {
        TroopsReachPlayer(unit);
    } else if (unit->TroopsPayload && isAtTarget && (isOwner || unit->TroopsPayload->IsSupportedBy(playerId))) {
        unit->WaitArrival();  // only the server knows the result
    } else {
        throw ArgumentException("unit");
    }
}

/// Sends a caravan home without goods after the caravan has delivered them to another player.
void UnitWrapper::TurnCaravanBack(Unit& unit) {
    const auto note = AppModel::UserNotes()[unit.TargetUserId];
    const DateTime arrivalTime = unit.StateMovingForward->ArrivalTime;
    // If the position of the other player is unknown, the way back takes as long as the way there.
    const TimeSpan travelTime = note && note->MapPos && GameData().MapPos
                                    ? GetTimeSpan(*unit.TradingPayload, *GameData().MapPos, *note->MapPos,
                                                  IsFastMovingToFriend(unit.TargetUserId))
                                    : arrivalTime - unit.StateMovingForward->DepartureTime;
    unit.FlushTradingPayload();
    unit.MoveBack(arrivalTime, travelTime);
}

void UnitWrapper::TroopsAreHome(const Ref<Unit>& unit, bool hide) {
    const auto shouldHide = [&] {
        const auto& returnMove = unit->StateMovingBack;
        if (hide || (returnMove && returnMove->HideInBunker)) return true;
        // While the base is moving or inactive, all troops go to the bunker, where attackers can't reach them.
        if (GameData().MapStateId != MapStateId::Active) return true;
        // An effect sends all returning troops to the bunker. Troops with the order `Bunker` have just left the bunker,
        // so they stay in the base.
        return unit->TroopsPayload->Order != TroopsOrderId::Bunker &&
               Owner().Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserAutoMoveTroopsBunker);
    };
    if (shouldHide())
        UnloadToBunker(*unit);
    else
        Unload(*unit);
    Remove(unit);
}

/// Handles troops that have arrived at the player's base, outpost or bunker, or at a joint attack that the player has
/// started. If the owner already has troops at this place, both units become one.
void UnitWrapper::TroopsReachPlayer(const Ref<Unit>& unit) {
    Ref<Unit> stationedUnit;
    if (unit->TroopsPayload->Order == TroopsOrderId::Bunker) {
        stationedUnit = FindInBunkerUnit();
    } else {
        // Troops at the owner's own outpost or joint attack can stay there at once. At other places, they wait for the
        // server's answer.
        const bool isOwn = unit->OwnerUserId == unit->TargetUserId;
        const bool canStayAtOnce = isOwn && (unit->TargetExternalSlotId || unit->CooperativeAttackId);
        if (!canStayAtOnce) return unit->WaitArrival();
        const auto isAtSamePlace = unit->TargetExternalSlotId ? UnitIs::InExternalSlot(unit->TargetExternalSlotId)
                                                              : UnitIs::InCooperativeAttack(unit->CooperativeAttackId);
        stationedUnit =
            Get().FirstOrDefault(UnitIs::WithOwner(unit->OwnerUserId) && UnitIs::WithTarget(unit->TargetUserId) &&
                                 UnitIs::InTargetSector && UnitIs::TroopsPayload && isAtSamePlace);
    }
    if (!stationedUnit) return unit->StayInSector();
    stationedUnit->MergeTroopsPayload(*unit->TroopsPayload);
    Remove(unit);
}

/// The player can also call only some of the troops home. The others stay stationed.
void UnitWrapper::Sent(const Unit& unit) {
    if (unit.OwnerUserId != User().Id || !unit.StatePendingDepartureBack) return;
    if (!unit.TroopsPayload || unit.TroopsPayload->Order != TroopsOrderId::Return) return;
    const auto units = Get().Where(UnitIs::ThisUser && UnitIs::WithTarget(unit.TargetUserId) &&
                                   UnitIs::InTargetSector && UnitIs::TroopsPayload);
    // `TargetExternalSlotId` is set if the troops were stationed in an outpost.
    const auto remainingUnit = unit.TargetExternalSlotId
                                   ? units.FirstOrDefault(UnitIs::InExternalSlot(unit.TargetExternalSlotId))
                                   : units.FirstOrDefault(!UnitIs::InExternalSlot() && !UnitIs::InCooperativeAttack());
    if (remainingUnit) Leave(remainingUnit, *unit.TroopsPayload);
}

}
