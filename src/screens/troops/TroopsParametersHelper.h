#pragma once

#include "model/army/TroopsPowerParams.h"
#include "screens/troops/TroopsPowerInfo.h"

namespace vantrel {

/// Finds the bonuses that apply to a march. They depend on the order and on the target. `targetId` is the id of a
/// player, or the negative id of a location. `generals` are the generals of the march and can be null.
class TroopsParametersHelper {
public:
    using Target = std::optional<int64_t>;
    using Generals = List<Ref<UserVantrelDataGeneral>>;

    static TroopsPowerParams GetAttackPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                  MapObjectTypeId targetType, const Generals& generals);
    static TroopsPowerParams GetDefencePowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                   MapObjectTypeId targetType, const Generals& generals);
    static TroopsPowerParams GetReconPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                                 MapObjectTypeId targetType, const Generals& generals);
    /// Returns the bonuses for attack, defence and reconnaissance.
    static TroopsPower GetPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                      MapObjectTypeId targetType, const Generals& generals);

    /// Returns the bonuses that apply to the player's own troops in a march at its current location.
    static TroopsPower GetOwnPowerParams(const UserReadGuard& user, const Unit& unit);
    /// Returns the power of the player's own troops in a march, including the bonuses at their location. All values are
    /// 0 if the player has no troops there.
    static TroopsPowerInfo GetOwnPower(const UserReadGuard& user, const Unit& unit);

private:
    VANTREL_NESTED_ENUM(LocationBonusType, int32_t,
        None = 0, TowerAttack = 1, TowerDefence = 2, AllianceCityAttack = 3, AllianceCityDefence = 4,
        DynamicMineAttack = 5, DynamicMineDefence = 6, SectorAttack = 7, SectorDefence = 8)
    static LocationBonusType GetLocationBonusType(TroopsOrderId order, Target targetId);
};

}
