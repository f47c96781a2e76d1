#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class Location;
class UserVantrelDataGeneral;

/// What counts beside what always does.
VANTREL_FLAGS(TroopsBonusType, int32_t, TowerBonus = 1, AllianceCityBonus = 2, ActiveGeneralsBonus = 4,
              VipSectorDefenceBonus = 8, VipDynamicMineDefenceBonus = 16, VipTowerAttack = 32,
              VipAllianceCiytyAttack = 64)

/// Where and with whom troops fight, for their power there:
///
///     troops.GetAttackPower(type, {.UnitGenerals = generals, .BonusType = TroopsBonusType::VipTowerAttack})
struct TroopsPowerParams {
    Ref<vantrel::Location> Location = {};
    List<Ref<UserVantrelDataGeneral>> UnitGenerals = {};  // the player's or others'; may be absent
    TroopsBonusType BonusType = {};

    bool HasBonus(TroopsBonusType type) const noexcept { return HasFlag(BonusType, type); }
};

}
