#pragma once

#include "model/heroes/GeneralIds.h"

namespace vantrel {

/// Functions for the types and elements of generals. The type of a general decides if the general helps attackers,
/// defenders or the production of resources. The elements are rock, paper and scissors.
class GeneralExtensions {
public:
    /// Returns true if generals of this type help troops that attack.
    static constexpr bool IsAttacking(GeneralTypeId typeId) noexcept {
        using enum GeneralTypeId;
        return typeId == SectorAttackGeneral1 || typeId == DynamicMineAttackGeneral1 || typeId == TowerAttackGeneral1 ||
               typeId == AllianceCityAttackGeneral1 || typeId == RaidLocationAttack;
    }
    /// Returns true if generals of this type help troops that defend.
    static constexpr bool IsDefensive(GeneralTypeId typeId) noexcept {
        using enum GeneralTypeId;
        return typeId == SectorDefenceGeneral1 || typeId == DynamicMineDefenceGeneral1 ||
               typeId == TowerDefenceGeneral1 || typeId == AllianceCityDefenceGeneral1 || typeId == RaidLocationDefence;
    }
    /// Returns true if generals of this type increase the production of resources.
    static constexpr bool IsResourcesGeneral(GeneralTypeId typeId) noexcept {
        using enum GeneralTypeId;
        return typeId == TitaniteUraniumGeneral1 || typeId == TitaniteMoneyGeneral1 || typeId == UraniumMoneyGeneral1;
    }

    /// Returns true if the first element beats the second one, as in the game rock, paper, scissors.
    static constexpr bool CanBeat(GeneralElement first, GeneralElement second) noexcept {
        using enum GeneralElement;
        return (first == Rock && second == Scissors) || (first == Scissors && second == Paper) ||
               (first == Paper && second == Rock);
    }
};

}
