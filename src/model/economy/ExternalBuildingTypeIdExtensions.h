#pragma once

#include "model/economy/StaticExternalSlotsData.h"

namespace vantrel {

/// Divides the types of outposts into mines, robots, and buildings that strengthen troops.
class ExternalBuildingTypeIdExtensions {
    using Id = ExternalBuildingTypeId;

public:
    /// Returns true for mines that produce money, titanite or uranium continuously. The screws mine isn't one of them,
    /// because it produces in cycles.
    static constexpr bool IsMine(Id id) noexcept {
        return id == Id::TitaniteMine || id == Id::UraniumMine || id == Id::MoneyMine;
    }
    /// Returns true for robots, which are called towers in `ExternalBuildingTypeId`.
    static constexpr bool IsRobot(Id id) noexcept { return id == Id::TowerWeak || id == Id::TowerStrong; }
    static constexpr bool HasDefensiveTroopsBonus(Id id) noexcept {
        return id == Id::InfantryArmouredCampDefensive || id == Id::ArtilleryCampDefensive ||
               id == Id::AirCampDefensive;
    }
    static constexpr bool HasOffensiveTroopsBonus(Id id) noexcept {
        return id == Id::InfantryArmouredCampOffensive || id == Id::ArtilleryCampOffensive ||
               id == Id::AirCampOffensive;
    }
    static constexpr bool HasSpeedTroopsBonus(Id id) noexcept { return id == Id::Stables; }
    static constexpr bool HasTroopsBonus(Id id) noexcept {
        return HasSpeedTroopsBonus(id) || HasDefensiveTroopsBonus(id) || HasOffensiveTroopsBonus(id);
    }
};

}
