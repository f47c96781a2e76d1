#pragma once

#include "model/map/TroopsPowerParams.h"
#include "screens/troops/TroopsPowerInfo.h"

namespace vantrel {

/// Which bonuses count for a march, by its order and target. The target is as `Unit` has it, or absent; generals who go
/// with it may be absent.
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
    /// All three.
    static TroopsPower GetPowerParams(const UserReadGuard& user, TroopsOrderId order, Target targetId,
                                      MapObjectTypeId targetType, const Generals& generals);

    /// What counts for the player's own troops in a march, where they are.
    static TroopsPower GetOwnPowerParams(const UserReadGuard& user, const Unit& unit);
    /// Of the player's own troops in a march, with what counts for them there; nothing without any.
    static TroopsPowerInfo GetOwnPower(const UserReadGuard& user, const Unit& unit);

private:
    VANTREL_NESTED_ENUM(LocationBonusType, int32_t,
        None = 0, EmitterAttack = 1, EmitterDefence = 2, AllianceCityAttack = 3, AllianceCityDefence = 4,
        DynamicMineAttack = 5, DynamicMineDefence = 6, SectorAttack = 7, SectorDefence = 8)
    static LocationBonusType GetLocationBonusType(TroopsOrderId order, Target targetId);
};

}
