/*
 * Chooses which location, generals and bonus types enter the calculation of troop power for an
 * order against a target. The order and target are first reduced to one kind of location bonus,
 * and the attack and defence functions then map that kind to parameters. Recon reuses the attack
 * parameters except when the target is absent or the player's own sector. The last function
 * bundles all three for the same input. Special cases are tested before the mapping, so the order
 * of the early returns matters.
 */
#include "screens/rules/TroopsParametersHelper.h"

#include "core/AppModel.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

TroopsParametersHelper::LocationBonusType TroopsParametersHelper::GetLocationBonusType(TroopsOrderId order, Target targetId) {
    using enum LocationBonusType;
    const bool attacks = order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery || order == TroopsOrderId::Occupation ||
                         order == TroopsOrderId::Intelligence;
    const bool defends = order == TroopsOrderId::Reinforcement;
    // Orders that neither attack nor defend get no location bonus, whatever the target is.
    if (!targetId || !(attacks || defends)) return None;
    // The sign of the id tells the target apart: a positive one is a sector, and others are looked
    // up among the location notes by absolute value, so -42 reads note 42.
    if (*targetId > 0) return attacks ? SectorAttack : SectorDefence;
    const auto note = AppModel::LocationNotes()[std::abs(*targetId)];
    if (!note) return None;
    if (note->IsCity()) return attacks ? AllianceCityAttack : AllianceCityDefence;
    if (note->IsTower()) return attacks ? EmitterAttack : EmitterDefence;
    if (note->IsDynamicMine()) return attacks ? DynamicMineAttack : DynamicMineDefence;
    return None;
}

TroopsPowerParams TroopsParametersHelper::GetAttackPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                               MapObjectTypeId targetType, const List<int64_t>& generalIds) {
    if (!targetId) return {.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    // Raid locations are recognized by `targetType` alone, so this must come before the switch,
    // which looks only at the order and the id.
    if (targetType == MapObjectTypeId::RaidLocation)
        return {.UnitGeneralIds = generalIds, .BonusType = TroopsBonusType::ActiveGeneralsBonus};
    switch (GetLocationBonusType(order, targetId)) {
        case LocationBonusType::EmitterAttack:
            return {user.Locations()[std::abs(*targetId)], generalIds, TroopsBonusType::TowerBonus | TroopsBonusType::VipTowerAttack};
        case LocationBonusType::AllianceCityAttack:
            return {user.Locations()[std::abs(*targetId)], generalIds,
                    TroopsBonusType::AllianceCityBonus | TroopsBonusType::VipAllianceCiytyAttack};
        // Sectors, dynamic mines and orders that don't attack end here, with the generals but no
        // location or explicit bonus type.
        default: return {.UnitGeneralIds = generalIds};
    }
}

TroopsPowerParams TroopsParametersHelper::GetDefencePowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                                MapObjectTypeId targetType, const List<int64_t>& generalIds) {
    if (order == TroopsOrderId::ExternalSlot) return {};
    if (targetType == MapObjectTypeId::RaidLocation)
        return {.UnitGeneralIds = generalIds, .BonusType = TroopsBonusType::ActiveGeneralsBonus};
    // Without a target, or when it is the player's own sector, the general ids are left out and
    // the active generals' bonus is requested instead.
    if (!targetId || *targetId == AppModel::UserId())
        return {.BonusType = TroopsBonusType::ActiveGeneralsBonus | TroopsBonusType::VipSectorDefenceBonus};
    switch (GetLocationBonusType(order, targetId)) {
        case LocationBonusType::EmitterDefence:
            return {user.Locations()[std::abs(*targetId)], generalIds, TroopsBonusType::TowerBonus};
        case LocationBonusType::AllianceCityDefence:
            return {user.Locations()[std::abs(*targetId)], generalIds, TroopsBonusType::AllianceCityBonus};
        // Mines get the same defence parameters whether the order attacks or defends. Towers and
        // cities get theirs only for a reinforcement, so an attack on a tower falls to the
        // default.
        case LocationBonusType::DynamicMineAttack:
        case LocationBonusType::DynamicMineDefence:
            return {user.Locations()[std::abs(*targetId)], generalIds, TroopsBonusType::VipDynamicMineDefenceBonus};
        case LocationBonusType::SectorDefence:
            return {.UnitGeneralIds = generalIds, .BonusType = TroopsBonusType::VipSectorDefenceBonus};
        default: return {.UnitGeneralIds = generalIds};
    }
}

TroopsPowerParams TroopsParametersHelper::GetReconPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                              MapObjectTypeId targetType, const List<int64_t>& generalIds) {
    // The check for the own id is what sets recon apart: the attack function would treat that id
    // as any other sector and pass the general ids.
    if (!targetId || *targetId == AppModel::UserId()) return {.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    return GetAttackPowerParams(user, order, targetId, targetType, generalIds);
}

TroopsPower TroopsParametersHelper::GetPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                   MapObjectTypeId targetType, const List<int64_t>& generalIds) {
    return {GetAttackPowerParams(user, order, targetId, targetType, generalIds),
            GetDefencePowerParams(user, order, targetId, targetType, generalIds),
            GetReconPowerParams(user, order, targetId, targetType, generalIds)};
}

}
