#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class Location;
class UserVantrelDataGeneral;

/// Bonuses that apply only in certain fights, for example at a tower.
VANTREL_FLAGS(TroopsBonusType, int32_t, TowerBonus = 1, AllianceCityBonus = 2, ActiveGeneralsBonus = 4,
              VipSectorDefenceBonus = 8, VipDynamicMineDefenceBonus = 16, VipTowerAttack = 32,
              VipAllianceCityAttack = 64)

/// The circumstances of a fight, which influence the power of troops:
///
///     troops.GetAttackPower(type, {.UnitGenerals = generals, .BonusType = TroopsBonusType::VipTowerAttack})
struct TroopsPowerParams {
    Ref<vantrel::Location> Location = {};
    List<Ref<UserVantrelDataGeneral>> UnitGenerals = {};  // generals of the player or of others; may be null
    TroopsBonusType BonusType = {};

    bool HasBonus(TroopsBonusType type) const noexcept { return HasFlag(BonusType, type); }
};

}
