// The departure of a joint attack.

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackTarget.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/commands/RequestResponseManager.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/UserWorldData.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

static constinit Logger Log("CooperativeAttack");

/// The troops of all participants of a joint attack travel as one unit. Adds the troops and generals of another member
/// (`supportUnit`) to the troops of this unit (`payload`). Also stores the member's id with them, because they still
/// belong to this member.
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

/// The troops of all participants of a joint attack travel as one unit. Creates this unit with the player's own troops
/// and generals. The caller adds those of the other members. If the player has used an item to make the attack
/// stronger, and its effect hasn't ended yet, the unit gets this bonus.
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
    // Add the player's troops. MergeTroopsPayload() doesn't change the unit's order, for example to rob the target.
    unit->MergeTroopsPayload(ownPayload);
    unit->TroopsPayload->GeneralsSquad = ownPayload.GeneralsSquad;
    return unit;
}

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

    // The travel time depends only on the troops of the player who has started the attack. The troops of the other
    // members don't make the unit slower.
    const UnitRoute route{*GameData().MapPos, *target.MapPos, attack->TargetSectorId, MapObjectTypeId::UserOrLocation};
    TimeSpan travelTime;
    if (ownPayload.HasOwnerTroops())
        travelTime = units.GetTimeSpan(ownPayload, route, /*isOwnTroops=*/true, /*includingBunkerTroops=*/false);
    else
        travelTime = units.GetGeneralsTimeSpan(ownUnit->TroopsPayload, route);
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
            // The client's data lacks the target's position or the player's troops in this attack. Remove the attack,
            // and request the player's complete state from the server.
            Log.Warn(e.Message());
            user.RawGameData()->WorldData->CooperativeAttackData->Attacks.Remove(Subject);
            attacks.OnChanged.Enqueue();
            AppModel::ServerRequestResponse().SetFullRefresh();
        }
    }
};

}

/// Returns the event that sends the player's next joint attack to its target. Returns null if no attack departs before
/// `time`.
Ref<INEvent> EventSources::CooperativeAttacks(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->WorldData;
    if (!data || !data->CooperativeAttackData) return nullptr;
    // Troops that arrive exactly at the departure time can still take part, so the client must process their arrival
    // first. So ignore attacks that depart exactly at `time`. They depart in the next update.
    constexpr TimeSpan OneTick(1);
    time = time - OneTick;
    // If FindNextDueAndTime() finds an attack, it also sets `time` to the departure time of this attack.
    const auto attack =
        FindNextDueAndTime(user, data->CooperativeAttackData->Attacks, &UserCooperativeAttack::DepartureTime, time);
    return attack ? New<NEventCooperativeAttackDeparture>(attack, time) : nullptr;
}

}
