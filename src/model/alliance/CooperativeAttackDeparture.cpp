// The departure of a joint attack.

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackTarget.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/commands/RequestResponseManager.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/Troops.h"

namespace vantrel {

static constinit Logger Log("CooperativeAttack");

/// Adds the troops and generals of another member to `payload`. All participants of a joint attack travel as one unit,
/// and `payload` is its load.
static void AddSupport(TroopsPayload& payload, const Unit& supportUnit) {
    if (!supportUnit.TroopsPayload) return;
    if (supportUnit.TroopsPayload->HasOwnerTroops()) {
        const auto support = New<SupportTroops>();
        support->OwnerUserId = supportUnit.OwnerUserId;
        support->Troops = New<Troops>(*supportUnit.TroopsPayload->Troops);
        AddTo(payload.SupportTroops, support);
    }
    if (supportUnit.TroopsPayload->HasNonSupportGenerals()) {
        const auto support = New<SupportGeneralsSquad>();
        support->OwnerId = supportUnit.OwnerUserId;
        support->Squad = New<GeneralsSquad>(supportUnit.TroopsPayload->GeneralsSquad->GeneralIds.Clone());
        AddTo(payload.SupportGenerals, support);
    }
}

/// Creates the unit with which all participants of a joint attack depart together. So far, it contains only the
/// player's own troops and generals. If the player has used an item for the attack and its bonus is still active, the
/// unit gets the bonus.
static Ref<Unit> CreateCommonUnit(UnitWrapper& units, const UserCooperativeAttack& attack,
                                  const TroopsPayload& ownPayload, TroopsOrderId order, int64_t userId, DateTime now) {
    const auto payload = New<TroopsPayload>();
    payload->Order = order;
    payload->Troops = New<Troops>();
    const auto unit = units.CreateUnit(userId, attack.TargetSectorId, MapObjectTypeId::UserOrLocation,
                                       /*externalSlotId=*/{}, attack.Id);
    unit->SetPayload(payload);
    const auto& bonusEnd = attack.BuffExpirationTime;
    const bool isBonusActive = attack.BuffUsed && (!bonusEnd || *bonusEnd > now);
    if (isBonusActive) unit->UsedBlackMarketItems = {static_cast<int32_t>(*attack.BuffUsed)};
    unit->MergeTroopsPayload(ownPayload);
    unit->TroopsPayload->GeneralsSquad = ownPayload.GeneralsSquad;
    return unit;
}

/// Sends a joint attack to its target. The player must have started the attack. All troops that wait in the player's
/// base depart as one unit. Returns the changes, from which UndoDispatchAttack() restores the previous state.
Ref<DispatchAttackUndoState> CooperativeAttackWrapper::DispatchAttack(int64_t attackId) {
    auto& units = Owner().Units();
    const int64_t userId = User().Id;
    const auto isInAttack = UnitIs::InCooperativeAttack(attackId) && UnitIs::WithTarget(userId);

    // FindUserCooperativeAttack() finds nothing while the alliance is being loaded. Attacks must also depart during
    // this time. So search in the player's own data.
    const auto attack =
        GetInitializedUserAttackData().Attacks.FirstOrDefault([&](const auto& each) { return each->Id == attackId; });
    const auto ownUnit = units.Get().FirstOrDefault(isInAttack && UnitIs::ThisUser && UnitIs::InTargetSector);
    if (!attack || !ownUnit || !ownUnit->TroopsPayload)
        throw InvalidOperationException("The joint attack has no troops");
    const CooperativeAttackTarget target(attack->TargetSectorId);
    if (!target.MapPos || !GameData().MapPos) throw InvalidOperationException("The joint attack's target isn't known");

    const TroopsPayload& ownPayload = *ownUnit->TroopsPayload;
    const auto unit = CreateCommonUnit(units, *attack, ownPayload, target.Order, userId, GameData().NormalizationTime);
    const auto undoState = New<DispatchAttackUndoState>();
    undoState->UserAttack = attack;
    undoState->CreatedUnit = unit;
    const auto removeUnit = [&](const Ref<Unit>& removed) {
        units.Remove(removed);
        undoState->RemovedUnits.Add(removed);
    };

    removeUnit(ownUnit);
    // Add the troops of other members that wait in the player's base. Troops that are still on their way are too late.
    for (const auto& supportUnit : units.Get().Where(isInAttack && UnitIs::InTargetSector)) {
        AddSupport(*unit->TroopsPayload, *supportUnit);
        removeUnit(supportUnit);
    }
    for (const auto& lateUnit : units.Get().Where(isInAttack && UnitIs::Moving)) removeUnit(lateUnit);

    // The troops of all members travel as one unit. It is as fast as the player's own troops, so calculate the travel
    // time from these.
    const UnitRoute route{*GameData().MapPos, *target.MapPos, attack->TargetSectorId, MapObjectTypeId::UserOrLocation};
    constexpr bool IsOwnTroops = true, IncludingBunkerTroops = false;
    const TimeSpan travelTime = ownPayload.HasOwnerTroops()
                                    ? units.GetTimeSpan(ownPayload, route, IsOwnTroops, IncludingBunkerTroops)
                                    : units.GetGeneralsTimeSpan(ownUnit->TroopsPayload, route);
    unit->MoveForward(GameData().NormalizationTime, travelTime);
    units.Add(unit);
    UserData()->Attacks.Remove(attack);
    OnChanged.Enqueue();
    return undoState;
}

void CooperativeAttackWrapper::UndoDispatchAttack(const DispatchAttackUndoState& state) {
    auto& units = Owner().Units();
    units.UndoAdd(state.CreatedUnit);
    for (const auto& removed : state.RemovedUnits) units.Add(removed);
    GetInitializedUserAttackData().Attacks.Add(state.UserAttack);
    OnChanged.Enqueue();
}

namespace {

/// The planned departure of a joint attack.
class NEventCooperativeAttackDeparture : public NEventOf<UserCooperativeAttack> {
public:
    using NEventOf::NEventOf;

protected:
    /// Sends the player's joint attack to its target at the planned time.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& attacks = user.Alliance().CooperativeAttack();
        try {
            const auto sent = attacks.DispatchAttack(Subject->Id);
            user.Effect().Sent(*sent->CreatedUnit);  // ends the player's shield, because the player attacks
        } catch (const InvalidOperationException& e) {
            // The client doesn't know the target or the troops of the attack. Remove the attack, and let the server
            // send the complete state.
            Log.Warn(e.Message());
            user.RawGameData()->WorldData->CooperativeAttackData->Attacks.Remove(Subject);
            attacks.OnChanged.Enqueue();
            AppModel::ServerRequestResponse().SetFullRefresh();
        }
    }
};

}

/// Returns the departure of the player's next joint attack, or null if none is due.
Ref<INEvent> EventSources::CooperativeAttacks(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->WorldData;
    if (!data || !data->CooperativeAttackData) return nullptr;
    // Troops that arrive exactly at the departure can take part. So the departure is only due when `time` is later.
    constexpr TimeSpan OneTick(1);
    time = time - OneTick;
    // FindNextDueAndTime() changes `time` to the time of the departure.
    const auto attack =
        FindNextDueAndTime(user, data->CooperativeAttackData->Attacks, &UserCooperativeAttack::DepartureTime, time);
    return attack ? New<NEventCooperativeAttackDeparture>(attack, time) : nullptr;
}

}
