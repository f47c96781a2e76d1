#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/army/TroopsPowerParams.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class SceneObjectType;
class SupportItem;
class Troops;
class TroopsAddUndoState;
class TroopsFactoryWrapper;
class TroopsHealing;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

/// The player's army, and functions that compute the power, speed and upkeep of troops. A `Counts` dictionary contains
/// the number of troops for each id of a troop type.
class TroopsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using Params = TroopsPowerParams;
    using Counts = Dictionary<int32_t, int64_t>;

    /// Returns the troops at home. Troops in the bunker aren't included, because they form a separate unit.
    const Ref<Troops>& Get() const;
    // Return the player's missiles, traps and troops in the hospital. Return null if the player has never had any.
    const Ref<Troops>& GetMissiles() const;
    const Ref<Troops>& GetTraps() const;
    const List<Ref<TroopsHealing>>& Healing() const;
    /// Returns the factory that trains troops.
    const TroopsFactoryWrapper& Factory() const;
    int64_t TroopsCount() const;
    int64_t TroopCountInMissileStorage(int32_t troopsTypeId) const;
    // Return how many troops of the type `sotId` the player can own, or `SaleableTypeInfo::NoLimit`. Technologies can
    // raise the limit, but GetTroopsLimitPure() ignores them. Both functions throw if `sotId` isn't a type of troops.
    static int32_t GetTroopsLimitPure(int32_t sotId);
    int32_t GetTroopsLimit(int32_t sotId) const;

    const UserEvent<> OnTroopsChanged{"Troops.OnTroopsChanged"};

    // Functions for the power of troops, in `TroopsPower.cpp`. The following ones use only the configuration, without
    // bonuses.

    static double GetPureAttackPower(const SceneObjectType& type);
    /// Returns the power of one defender of this type against attackers of the group `groupId`, without bonuses.
    static double GetPureDefenderPower(const SceneObjectType& type, TroopsGroupId groupId);
    static double GetPureAverageDefenderPower(const SceneObjectType& type);
    static double GetPureAverageDefenderPower(const Troops& troops);
    static double GetPureReconPower(const SceneObjectType& type);
    /// Returns the attack, defence or reconnaissance power of one soldier without bonuses, depending on `usedKindId`.
    static double GetPureTroopPower(TroopsKindId usedKindId, const SceneObjectType& type);
    static double GetPureTroopPower(const SceneObjectType& type);
    static double GetPureTroopPower(int32_t typeId);
    /// Returns the total power of these troops without bonuses, rounded to an integer. `countByType` may be null.
    static double GetPureTroopsPower(const Counts& countByType);
    static double GetTrapPowerPure(const SceneObjectType& type);

    // The following functions include the bonuses of the player and of the unit's generals.

    double GetAttackPower(const SceneObjectType& type, const Params& params = {}) const;
    double GetDefenderPower(const SceneObjectType& type, TroopsGroupId groupId, const Params& params = {}) const;
    double GetAverageDefenderPower(const SceneObjectType& type, const Params& params = {}) const;
    double GetReconPower(const SceneObjectType& type, const Params& params = {}) const;
    double GetTroopPower(TroopsKindId usedKindId, const SceneObjectType& type, const Params& params = {}) const;
    double GetTroopPower(const SceneObjectType& type, const Params& params = {}) const;
    /// Returns the total power of the troops, rounded to an integer. Attackers, defenders and spies can get different
    /// bonuses, so each of these kinds has its own parameter.
    double GetTroopsPower(const Troops& troops, const Params& attackParams, const Params& defParams,
                          const Params& reconParams) const;
    double GetTrapPower(const SceneObjectType& type) const;

    // Return only the bonuses, in percent.

    double GetAttackPowerBonus(const SceneObjectType& type, const Params& params = {}) const;
    double GetDefenderPowerBonus(const SceneObjectType& type, TroopsGroupId groupId, const Params& params = {}) const;
    double GetAverageDefenderPowerBonus(const SceneObjectType& type, const Params& params = {}) const;
    double GetReconPowerBonus(const SceneObjectType& type, const Params& params = {}) const;
    double GetGeneralsAttackPowerBonus(const SceneObjectType& type, const Params& params) const;
    double GetGeneralsDefenderPowerBonus(const SceneObjectType& type, const Params& params) const;
    double GetGeneralsReconPowerBonus(const SceneObjectType& type, const Params& params) const;
    double GetTrapBonus(const SceneObjectType& type) const;

    // Functions for speed, capacity and upkeep, in `TroopsSupply.cpp`.

    static double GetPureSpeed(const SceneObjectType& type);
    static int32_t GetSpeedFactor(const SceneObjectType& type);
    /// Returns the sum of the speed bonuses in percent. Some bonuses apply only to troops on their way to a dynamic
    /// mine or an outpost (`isExternalSlot`).
    double GetSpeedBonus(const SceneObjectType& type, bool isDynamicMine, bool isExternalSlot) const;
    double GetSpeed(const SceneObjectType& type, bool includeBonuses = true, bool isDynamicMine = false,
                    bool isExternalSlot = false) const;

    static double GetPureResourcesCapacity(const SceneObjectType& type);
    /// Returns by how many percent bonuses increase the amount of resources that troops can carry.
    double GetResourcesCapacityBonus() const;
    double GetResourcesCapacity(const SceneObjectType& type) const;
    /// Returns how many resources all troops of this kind can carry together. `countByType` may be null.
    double GetTroopsResourcesCapacity(const Counts& countByType, TroopsKindId kindId) const;

    /// Returns by how much the troops change the player's resources per hour. The result is negative, because troops
    /// cost upkeep. `bonuses` contains the discount for each troop type in percent, and may be null. Throws if a troop
    /// type is unknown.
    Ref<Resources> CalculateTroopsConsumption(const Troops& troops, const Dictionary<int32_t, double>& bonuses) const;
    Ref<Resources> GetPureTroopsConsumption(const Troops& troops) const {
        return CalculateTroopsConsumption(troops, nullptr);
    }
    Ref<Resources> GetPureTroopsConsumption(const List<Ref<Troops>>& troopsList) const;
    /// Returns the upkeep per hour of all of the player's troops of a group, at home and elsewhere. The amounts are
    /// negative, and the player's bonuses aren't included.
    Ref<Resources> GetPureTroopsConsumption(TroopsGroupId group) const;
    /// Returns how much money these troops cost per hour, without the player's bonuses. Unlike the results of the other
    /// overloads, this is a positive number.
    static double GetPureTroopsConsumption(int32_t typeId, int64_t count);
    /// Returns by how many percent the player's bonuses reduce the upkeep of all troops.
    double GetAggregateConsumptionBonus() const;
    /// Returns by how many percent technologies reduce the upkeep of each group of troops, for example of infantry.
    /// GetAggregateConsumptionBonus() doesn't include this. The result contains only the percentage of one type for
    /// each group, so it is exact only if all types of the group have the same percentage.
    Dictionary<TroopsGroupId, double> GetConsumptionBonusByGroups() const;
    Dictionary<TroopsGroupId, double> GetConsumptionBonus() const;
    // Return true if the player can pay the upkeep of these additional troops. More than 10 money per hour must remain.
    bool IsOperationSafe(int32_t sotId, int64_t count) const;
    bool IsOperationSafe(const Counts& countByType) const;
    /// Returns true if the player's income allows a boost that trains these troops faster. The income per hour must
    /// stay above `StaticData::MinimalMoneyBalance` even when all troops in training are finished and cost upkeep.
    bool IsOperationSafeForBoost(const Counts& countByType) const;

    /// Returns how much antigen a tower uses up to turn these troops into mutants. Antigen is a resource that only
    /// towers have. The result is negative, because it is a cost.
    double TroopsToAntigenWithBonuses(int32_t typeId, int64_t count) const;

    // Functions for strategic units. Each of them makes a limited number of other troops stronger.

    static bool IsStrategy(const SceneObjectType& type);
    static int32_t GetStrategySupportItemsCount(const SceneObjectType& type);
    /// Returns the troops that a strategic unit makes stronger, and by how much. Returns null for all other types.
    static List<Ref<const SupportItem>> GetStrategySupportItems(const SceneObjectType& type);
    static List<Ref<const SceneObjectType>> GetStrategySupportTypes(const SceneObjectType& type);
    static double GetStrategySupportBonus(const SceneObjectType& type, int32_t troopsTypeId);
    static double GetStrategyMaxBonus(const SceneObjectType& type, int64_t count = 1);
    static int64_t GetStrategyMaxCapacity(const SceneObjectType& type, int64_t count);
    /// Returns the power that strategic units of this type add to the troops that they support. `existingSupportGroup`
    /// is the result of GetStrategyExistingSupportGroup().
    static double GetStrategyCurrentBonus(const SceneObjectType& type, const Counts& existingSupportGroup);
    /// Returns which of the selected troops are supported by `strategyCount` strategic units. If not all of the troops
    /// can be supported, chooses the types with the highest bonus. Returns null if no troops are selected.
    static Counts GetStrategyExistingSupportGroup(const SceneObjectType& type, const Counts& selectedTroops,
                                                  int64_t strategyCount);

    // Functions that change the player's state.

    TroopsFactoryWrapper& Factory() { return *_factory; }

    // Add troops to the player's army. Missiles go to their storage. Other troops go to the bunker if this is allowed
    // and there is room, and otherwise to the base. Return what RemoveTroops() needs to undo this.
    Ref<TroopsAddUndoState> AddTroops(const Troops& troops, bool bunkerAllowed);
    Ref<TroopsAddUndoState> AddTroops(int32_t typeId, int64_t count, bool bunkerAllowed);
    Ref<TroopsAddUndoState> AddSectorTroops(const Troops& troops) { return AddTroops(troops, /*bunkerAllowed=*/false); }

    // The following functions throw if there are fewer troops than should be removed.

    /// Undoes AddTroops().
    void RemoveTroops(const TroopsAddUndoState& added);
    /// RemoveSectorTroops() removes troops from the base, and RemoveBunkerTroops() removes them from the bunker. Both
    /// remove missiles from their storage.
    void RemoveSectorTroops(const Troops& troops);
    void RemoveBunkerTroops(const Troops& troops);

    /// Returns the troops without the missiles.
    static Ref<Troops> FilterMissiles(const Troops& troops);

private:
    void SetUp() override;
    double GetAttackBonuses(const SceneObjectType& type, const Params& params, bool isRecon) const;
    double GetDefenceBonuses(const SceneObjectType& type, const Params& params, double gemBonus) const;
    template <class Test>
    double GetUnitGeneralsPower(const SceneObjectType& type, const Params& params, Test isUseful) const;

    Ref<TroopsFactoryWrapper> _factory;
};

}
