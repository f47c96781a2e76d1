#include "screens/troops/TroopsParametersHelper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/CooperativeAttacksHelper.h"

namespace vantrel {

/// Returns the type of bonus that troops get at their target. It depends on the type of location, and on whether the
/// troops attack or defend it.
TroopsParametersHelper::LocationBonusType TroopsParametersHelper::GetLocationBonusType(TroopsOrderId order,
                                                                                       Target targetId) {
    using enum LocationBonusType;
    const bool attacks = order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery ||
                         order == TroopsOrderId::Occupation || order == TroopsOrderId::Intelligence;
    const bool defends = order == TroopsOrderId::Reinforcement;
    if (!targetId || !(attacks || defends)) return None;
    if (*targetId > 0) return attacks ? SectorAttack : SectorDefence;  // the base of a player
    const auto note = AppModel::LocationNotes()[std::abs(*targetId)];
    if (!note) return None;
    if (note->IsCity()) return attacks ? AllianceCityAttack : AllianceCityDefence;
    if (note->IsTower()) return attacks ? TowerAttack : TowerDefence;
    if (note->IsDynamicMine()) return attacks ? DynamicMineAttack : DynamicMineDefence;
    return None;
}

/// Returns the bonuses of attacking troops: from the generals who march with them, and for attacks on towers or
/// alliance cities. `GetReconPowerParams` uses the result for scouts too. Therefore it can include
/// `ActiveGeneralsBonus`, the bonus from the best general in the base. This bonus makes scouts stronger, but not
/// attacks.
TroopsPowerParams TroopsParametersHelper::GetAttackPowerParams(const UserReadGuard& user, TroopsOrderId order,
                                                               Target targetId, MapObjectTypeId targetType,
                                                               const Generals& generals) {
    if (!targetId) return {.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    if (targetType == MapObjectTypeId::RaidLocation)
        return {.UnitGenerals = generals, .BonusType = TroopsBonusType::ActiveGeneralsBonus};
    switch (GetLocationBonusType(order, targetId)) {
    case LocationBonusType::TowerAttack:
        return {user.Locations()[std::abs(*targetId)], generals,
                TroopsBonusType::TowerBonus | TroopsBonusType::VipTowerAttack};
    case LocationBonusType::AllianceCityAttack:
        return {user.Locations()[std::abs(*targetId)], generals,
                TroopsBonusType::AllianceCityBonus | TroopsBonusType::VipAllianceCityAttack};
    default: return {.UnitGenerals = generals};
    }
}

/// Returns the bonuses of defending troops: from the generals who march with them, and from the location that they
/// defend. In the player's base and at raid locations, the best general in the base also strengthens the troops
/// (`ActiveGeneralsBonus`). Outposts give no bonuses.
TroopsPowerParams TroopsParametersHelper::GetDefencePowerParams(const UserReadGuard& user, TroopsOrderId order,
                                                                Target targetId, MapObjectTypeId targetType,
                                                                const Generals& generals) {
    if (order == TroopsOrderId::ExternalSlot) return {};  // in an outpost
    if (targetType == MapObjectTypeId::RaidLocation)
        return {.UnitGenerals = generals, .BonusType = TroopsBonusType::ActiveGeneralsBonus};
    if (!targetId || *targetId == AppModel::UserId())  // in the player's base
        return {.BonusType = TroopsBonusType::ActiveGeneralsBonus | TroopsBonusType::VipSectorDefenceBonus};
    switch (GetLocationBonusType(order, targetId)) {
    case LocationBonusType::TowerDefence:
        return {user.Locations()[std::abs(*targetId)], generals, TroopsBonusType::TowerBonus};
    case LocationBonusType::AllianceCityDefence:
        return {user.Locations()[std::abs(*targetId)], generals, TroopsBonusType::AllianceCityBonus};
    case LocationBonusType::DynamicMineAttack:  // troops that occupy a mine also defend it
    case LocationBonusType::DynamicMineDefence:
        return {user.Locations()[std::abs(*targetId)], generals, TroopsBonusType::VipDynamicMineDefenceBonus};
    case LocationBonusType::SectorDefence:
        return {.UnitGenerals = generals, .BonusType = TroopsBonusType::VipSectorDefenceBonus};
    default: return {.UnitGenerals = generals};
    }
}

TroopsPowerParams TroopsParametersHelper::GetReconPowerParams(const UserReadGuard& user, TroopsOrderId order,
                                                              Target targetId, MapObjectTypeId targetType,
                                                              const Generals& generals) {
    if (!targetId || *targetId == AppModel::UserId()) return {.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    return GetAttackPowerParams(user, order, targetId, targetType, generals);
}

TroopsPower TroopsParametersHelper::GetPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                   MapObjectTypeId targetType, const Generals& generals) {
    return {GetAttackPowerParams(user, order, targetId, targetType, generals),
            GetDefencePowerParams(user, order, targetId, targetType, generals),
            GetReconPowerParams(user, order, targetId, targetType, generals)};
}

/// Returns the player's generals in a march, or null if there are none. If the march belongs to another player, the
/// player's generals are in `SupportGenerals`.
static Ref<GeneralsSquad> FindOwnGenerals(const UserReadGuard& user, const Unit& unit) {
    const auto& payload = *unit.TroopsPayload;
    if (unit.OwnerUserId == user.Id()) return payload.GeneralsSquad;
    if (!payload.HasSupportGenerals()) return nullptr;
    const auto support =
        payload.SupportGenerals.FirstOrDefault([&](const auto& generals) { return generals->OwnerId == user.Id(); });
    return support ? support->Squad : nullptr;
}

/// The march can also belong to another player who has started a joint attack. While troops wait for a joint attack,
/// they already get the bonuses against the attack's target.
TroopsPower TroopsParametersHelper::GetOwnPowerParams(const UserReadGuard& user, const Unit& unit) {
    const auto& payload = unit.TroopsPayload;
    if (!payload || unit.TargetExternalSlotId) return {};  // outposts give no bonuses
    auto order = payload->Order;
    int64_t targetId = unit.TargetUserId;
    if (unit.CooperativeAttackId) {
        // Until the attack leaves, `targetId` is the player who has started it. The attack itself knows the real
        // target.
        const auto jointAttack =
            user.Alliance().CooperativeAttack().FindAllianceCooperativeAttack(targetId, *unit.CooperativeAttackId);
        if (jointAttack) targetId = jointAttack->TargetSectorId;
        order = TroopsOrderId::Attack;
    }
    if (unit.StateMovingBack) order = TroopsOrderId::Return;
    const auto generals = FindOwnGenerals(user, unit);
    return GetPowerParams(user, order, targetId, unit.TargetTypeId,
                          generals ? user.Generals().Get(generals->GeneralIds) : nullptr);
}

TroopsPowerInfo TroopsParametersHelper::GetOwnPower(const UserReadGuard& user, const Unit& unit) {
    const auto& payload = unit.TroopsPayload;
    if (!payload) return {};
    Ref<Troops> troops = payload->Troops;
    if (unit.OwnerUserId != user.Id()) {
        const auto support = payload->GetSupportTroops(user.Id());
        troops = support ? support->Troops : nullptr;
    }
    if (!troops) return {};

    auto sum = TroopsPowerInfo::GetTroopsPowerInfo(user, troops->CountByType, /*isStrategyBonusIncluded=*/true,
                                                   GetOwnPowerParams(user, unit));
    // If a march contains troops of several players, it is a joint attack. Add the bonus of the item that makes this
    // attack stronger.
    if (payload->HasSupport() && unit.UsedBlackMarketItems)
        for (const auto item : unit.UsedBlackMarketItems)
            if (const auto bonus =
                    CooperativeAttacksHelper::GetOffenceBonusValue(static_cast<BlackMarketItemId>(item))) {
                sum.Attack *= 1 + *bonus / 100;
                break;
            }
    return sum;
}

}
