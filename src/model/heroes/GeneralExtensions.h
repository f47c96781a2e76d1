#pragma once

#include "model/heroes/GeneralIds.h"

namespace vantrel {

/// Tells which types of generals attack, defend or produce resources, and which element beats which.
class GeneralExtensions {
public:
    static constexpr bool IsAttacking(GeneralTypeId typeId) noexcept {
        using enum GeneralTypeId;
        return typeId == SectorAttackGeneral1 || typeId == DynamicMineAttackGeneral1 || typeId == TowerAttackGeneral1 ||
               typeId == AllianceCityAttackGeneral1 || typeId == RaidLocationAttack;
    }
    static constexpr bool IsDefensive(GeneralTypeId typeId) noexcept {
        using enum GeneralTypeId;
        return typeId == SectorDefenseGeneral1 || typeId == DynamicMineDefenseGeneral1 ||
               typeId == TowerDefenseGeneral1 || typeId == AllianceCityDefenseGeneral1 || typeId == RaidLocationDefence;
    }
    static constexpr bool IsResourcesGeneral(GeneralTypeId typeId) noexcept {
        using enum GeneralTypeId;
        return typeId == TitaniumUranimGeneral1 || typeId == TitaniumMoneyGeneral1 || typeId == UraniumMoneyGeneral1;
    }

    static constexpr bool CanBeat(GeneralElement first, GeneralElement second) noexcept {
        using enum GeneralElement;
        return (first == Rock && second == Scissors) || (first == Scissors && second == Paper) ||
               (first == Paper && second == Rock);
    }
};

}
