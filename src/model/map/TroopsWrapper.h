#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/map/TroopsPowerParams.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class SceneObjectType;
class SupportItem;
class Troops;
class TroopsAddUndoState;
class TroopsFactoryWrapper;
class TroopsFactoryWrapperReadOnly;
class TroopsHealing;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

/// The player's army, and what troops are worth to him. Counts by troops type.
class TroopsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using Params = TroopsPowerParams;
    using Counts = Dictionary<int32_t, int64_t>;

    /// At home. Those in the bunker are a unit of their own.
    const Ref<Troops>& Get() const;
    // Absent until there were some.
    const Ref<Troops>& GetMissiles() const;
    const Ref<Troops>& GetTraps() const;
    const List<Ref<TroopsHealing>>& Healing() const;
    /// Where troops are trained.
    TroopsFactoryWrapperReadOnly& Factory() const;
    int64_t TroopsCount() const;
    int64_t TroopCountInMissileStorage(int32_t troopsTypeId) const;
    // How many of them the player may have. Anything but troops throws.
    static int32_t GetTroopsLimitPure(int32_t sotId);
    int32_t GetTroopsLimit(int32_t sotId) const;

    const UserEvent<> OnTroopsChanged{"Troops.OnTroopsChanged"};

    // Power, in `TroopsPower.cpp`. By the configuration alone:

    static double GetPureAttackPower(const SceneObjectType& type);
    /// Against troops of that group.
    static double GetPureDefenderPower(const SceneObjectType& type, TroopsGroupId groupId);
    static double GetPureAverageDefenderPower(const SceneObjectType& type);
    static double GetPureAverageDefenderPower(const Troops& troops);
    static double GetPureReconPower(const SceneObjectType& type);
    /// Used as that kind; the next ones: as their own.
    static double GetPureTroopPower(TroopsKindId usedKindId, const SceneObjectType& type);
    static double GetPureTroopPower(const SceneObjectType& type);
    static double GetPureTroopPower(int32_t typeId);
    /// In whole numbers; absent counts have none.
    static double GetPureTroopsPower(const Counts& countByType);
    static double GetTrapPowerPure(const SceneObjectType& type);

    // With what the player and the unit's generals add.

    double GetAttackPower(const SceneObjectType& type, const Params& params = {}) const;
    double GetDefenderPower(const SceneObjectType& type, TroopsGroupId groupId, const Params& params = {}) const;
    double GetAverageDefenderPower(const SceneObjectType& type, const Params& params = {}) const;
    double GetReconPower(const SceneObjectType& type, const Params& params = {}) const;
    double GetTroopPower(TroopsKindId usedKindId, const SceneObjectType& type, const Params& params = {}) const;
    double GetTroopPower(const SceneObjectType& type, const Params& params = {}) const;
    /// Each with the parameters of its kind; in whole numbers. Unknown types have none.
    double GetTroopsPower(const Troops& troops, const Params& attackParams, const Params& defParams,
                          const Params& reconParams) const;
    double GetTrapPower(const SceneObjectType& type) const;

    // That alone, in percent.

    double GetAttackPowerBonus(const SceneObjectType& type, const Params& params = {}) const;
    double GetDefenderPowerBonus(const SceneObjectType& type, TroopsGroupId groupId, const Params& params = {}) const;
    double GetAverageDefenderPowerBonus(const SceneObjectType& type, const Params& params = {}) const;
    double GetReconPowerBonus(const SceneObjectType& type, const Params& params = {}) const;
    double GetGeneralsAttackPowerBonus(const SceneObjectType& type, const Params& params) const;
    double GetGeneralsDefenderPowerBonus(const SceneObjectType& type, const Params& params) const;
    double GetGeneralsReconPowerBonus(const SceneObjectType& type, const Params& params) const;
    double GetTrapBonus(const SceneObjectType& type) const;

    // Speed, load and upkeep, in `TroopsSupply.cpp`.

    static double GetPureSpeed(const SceneObjectType& type);
    static int32_t GetSpeedCoefficient(const SceneObjectType& type);
    /// In percent.
    double GetSpeedBonus(const SceneObjectType& type, bool isDynamicMine, bool isExternalSlot) const;
    double GetSpeed(const SceneObjectType& type, bool includeBonuses, bool isDynamicMine, bool isExternalSlot) const;

    static double GetPureResourcesCapacity(const SceneObjectType& type);
    /// In percent.
    double GetResourcesCapacityBonus() const;
    double GetResourcesCapacity(const SceneObjectType& type) const;
    /// Of those of a kind; absent counts have none.
    double GetTroopsResourcesCapacity(const Counts& countByType, TroopsKindId kindId) const;

    /// What troops change by the hour: upkeep is below 0. Bonuses lower it, in percent by troops type, and may be
    /// absent. A type that the configuration doesn't know throws.
    Ref<Resources> CalculateTroopsConsumption(const Troops& troops, const Dictionary<int32_t, double>& bonuses) const;
    Ref<Resources> GetPureTroopsConsumption(const Troops& troops) const {
        return CalculateTroopsConsumption(troops, nullptr);
    }
    Ref<Resources> GetPureTroopsConsumption(const List<Ref<Troops>>& troopsList) const;
    /// Of all the player's troops of a group, wherever they are.
    Ref<Resources> GetPureTroopsConsumption(TroopsGroupId group) const;
    /// Only money, and above 0.
    static double GetPureTroopsConsumption(int32_t typeId, int64_t count);
    /// How much less of it the player pays, in percent.
    double GetAggregateConsumptionBonus() const;
    /// More of that by troops group.
    Dictionary<TroopsGroupId, double> GetConsumptionBonusByGroups() const;
    Dictionary<TroopsGroupId, double> GetConsumptionBonus() const;
    // Whether the player can buy so many and still earn enough money.
    bool IsOperationSafe(int32_t sotId, int64_t count) const;
    bool IsOperationSafe(const Counts& countByType) const;
    /// By the configuration's limit, and with all that is in training.
    bool IsOperationSafeForBoost(const Counts& countByType) const;

    /// What mutating them costs.
    double TroopsToAntigenWithBonuses(int32_t typeId, int64_t count) const;

    // Strategic units make some other troops stronger, as many as they have room for.

    static bool IsStrategy(const SceneObjectType& type);
    static int32_t GetStrategySupportItemsCount(const SceneObjectType& type);
    /// Absent when it supports none, as the next one.
    static List<Ref<const SupportItem>> GetStrategySupportItems(const SceneObjectType& type);
    static List<Ref<const SceneObjectType>> GetStrategySupportTypes(const SceneObjectType& type);
    static double GetStrategySupportBonus(const SceneObjectType& type, int32_t troopsTypeId);
    static double GetStrategyMaxBonus(const SceneObjectType& type, int64_t count = 1);
    static int64_t GetStrategyMaxCapacity(const SceneObjectType& type, int64_t count);
    /// For those supported.
    static double GetStrategyCurrentBonus(const SceneObjectType& type, const Counts& existingSupportGroup);
    /// Which of the selected troops so many units support, the most useful first. Absent when nothing was selected.
    static Counts GetStrategyExistingSupportGroup(const SceneObjectType& type, const Counts& selectedTroops,
                                                  int64_t strategyCount);

protected:
    void SetUp() override;

    Ref<TroopsFactoryWrapper> _factory;

private:
    double GetAttackBonuses(const SceneObjectType& type, const Params& params, bool isRecon) const;
    double GetDefenceBonuses(const SceneObjectType& type, const Params& params, double gemBonus) const;
    template <class Test>
    double GetUnitGeneralsPower(const SceneObjectType& type, const Params& params, Test isUseful) const;
};

class TroopsWrapper : public TroopsWrapperReadOnly {
public:
    using TroopsWrapperReadOnly::TroopsWrapperReadOnly;

    TroopsFactoryWrapper& Factory() const { return *_factory; }

    // Missiles go to their storage, the rest into the bunker as far as that is allowed and has room, or else home. Give
    // what to undo it with.
    Ref<TroopsAddUndoState> AddTroops(const Troops& troops, bool bunkerAllowed);
    Ref<TroopsAddUndoState> AddTroops(int32_t typeId, int64_t count, bool bunkerAllowed);
    Ref<TroopsAddUndoState> AddSectorTroops(const Troops& troops) { return AddTroops(troops, false); }

    // Fewer than that throw.

    /// Takes back what was added.
    void RemoveTroops(const TroopsAddUndoState& added);
    /// Missiles from their storage, the rest from home; the next one: from the bunker.
    void RemoveSectorTroops(const Troops& troops);
    void RemoveBunkerTroops(const Troops& troops);

    /// The others.
    static Ref<Troops> FilterMissiles(const Troops& troops);
};

}
