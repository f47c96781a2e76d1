#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class ResourceConsumptionBonusBoost;
class ResourceMiningBoost;
class ResourceMiningBoostType;
class Resources;
class UserReadGuard;
enum class BoostBehaviourType : int32_t;
enum class BoostSource : int32_t;
enum class BoostTypeId : int32_t;
enum class ResourceTypeId : int32_t;

/// The sums of the player's bonuses, for example by how many percent buildings are built faster. The bonuses come from
/// buildings, technologies, skills and effects. Also contains the active resource boosts and the numbers of workers.
class ConstructionData : public Implements<Object, INormalizable> {
    VANTREL_OBJECT(ConstructionData)
    Dictionary<int32_t, double> TroopsAcceleration;                // by troop type
    Dictionary<int32_t, double> TroopsMoveToBunkerPercentage;      // by troop group
    double BuildingAcceleration = 0;
    double ResearchAcceleration = 0;
    Dictionary<int32_t, double> InventoryDismantlingAcceleration;  // by `InventoryItemTier`
    Dictionary<int32_t, double> TroopsQueueHoursLimit;             // by troop group; null means no limit
    Dictionary<int32_t, int64_t> TroopsQueueCountLimit;
    Dictionary<int32_t, double> TroopsPriceIncrease;               // by troop type
    int32_t CaravanQuantity = 0;
    double CaravanCapacity = 0;
    int32_t CaravanCapacityPercent = 0;
    std::optional<int32_t> CaravanCapacityPercentBoost;
    double CaravanSpeed = 0;
    int32_t CaravanSpeedPercent = 0;
    int32_t NumberOfAllies = 0;
    List<Ref<ResourceMiningBoost>> ResourceMiningBoosts;
    List<Ref<ResourceConsumptionBonusBoost>> ResourceConsumptionBonusBoosts;
    bool ResourceMiningBoostAutoRenewal = false;  // the player's choice for the last boost
    bool ResourceMiningBoostAutoRenewalMoney = false;
    bool ResourceMiningBoostAutoRenewalTitanite = false;
    bool ResourceMiningBoostAutoRenewalUranium = false;
    bool ResourceMiningBoostAutoRenewalFuturePlasma = false;
    bool ResourceConsumptionBonusBoostAutoRenewal = false;
    bool BuildTrooperFaster = false;
    int32_t BuildTrooperFasterCount = 0;
    bool BuildDogFaster = false;
    bool BuildReconFaster = false;
    bool BuildRobotWithDiscount = false;
    int32_t ConstructionWorkersCount = 0;
    int32_t UpgradedConstructionWorkersCount = 0;
    int32_t RegularResearchersCount = 0;
    int32_t InventoryDestroyersCount = 0;
    int32_t ActiveRepairingRobotsCount = 0;
    double ConsumptionBonusPercent = 0;
    Dictionary<int32_t, double> ConsumptionBonusPercents;       // multiplied with each other, not added
    bool FreeTechnologiesResearched = false;
    List<DateTime> AdditionalWorkersExpireDateTimes;
    List<DateTime> AdditionalResearchersExpireDateTimes;
    List<DateTime> AdditionalInventoryDestroyerExpireDateTimes;
    Dictionary<int32_t, double> TroopsConsumptionBonuses;       // by troop type
    Ref<Resources> BonusResources;                              // per hour
    double DailyQuestsBonusFactor = 0;
    double DailyQuestsGemDropRateBonus = 0;
    bool AllianceBonusWindowShownToday = false;

    void Update(UserEditGuard& user, const Ref<ConstructionData>& other);
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;

    // The following functions also return boosts whose time is over, until the client has processed their end.

    Ref<ResourceMiningBoost> GetMiningBoost(BoostTypeId id) const;
    bool GetMiningBoostAutoRenewal(ResourceTypeId typeId) const noexcept;
    Ref<ResourceConsumptionBonusBoost> GetConsumptionBonusBoost(BoostTypeId id,
                                                                std::optional<BoostSource> source) const;
    List<Ref<ResourceConsumptionBonusBoost>> GetConsumptionBonusBoosts(BoostTypeId id) const;
    /// Returns the boosts from `source` that reduce the upkeep of troops. If `source` is null, returns those from all
    /// sources. Returns null if the player has no boosts for the upkeep at all.
    List<Ref<ResourceConsumptionBonusBoost>> GetActiveConsumptionBonusBoosts(std::optional<BoostSource> source) const;

    /// Returns by how much boosts and technologies increase the production. For example, 0.25 means 25 percent more.
    Ref<Resources> GetResourceMiningBoost() const;
    /// Like GetResourceMiningBoost(), but only for boosts.
    Ref<Resources> GetPureResourceMiningBoostBonus() const;
    /// Like GetResourceMiningBoost(), but only for technologies. This bonus starts when the player has researched the
    /// technology `TechIdMiningBoostActivation`. Before that, it is 0 for all resources.
    Ref<const Resources> GetTechResourceMiningBoostBonus() const;

    /// Adds a boost that the player has bought in the shop. Throws if there is already a boost for this resource. Only
    /// boosts from items can extend an existing boost.
    Ref<ResourceMiningBoost> AddMiningBoost(DateTime time, const ResourceMiningBoostType& type, bool autoRenewal);
    /// Activates the boost of an item, or extends the player's boost of this type. Returns when the boost ends.
    /// `source` says where a boost for the upkeep comes from. Such a boost only extends or replaces boosts from the
    /// same source.
    DateTime AddOrProlongBoost(DateTime time, BoostTypeId boostTypeId, int32_t percentage, TimeSpan period,
                               std::optional<BoostSource> source, std::optional<BoostBehaviourType> behaviourType);
    /// Returns false if the boost would last longer than `BoostLimitHours`. If it extends a running boost, the
    /// remaining time of that boost counts too. `source` and `behaviourType` are only used for boosts that lower the
    /// upkeep.
    bool ValidateBoostActivation(DateTime time, BoostTypeId boostTypeId, int32_t percentage, TimeSpan period,
                                 std::optional<BoostSource> source, BoostBehaviourType behaviourType) const;
    static bool ValidateConsumptionBoostActivation(DateTime time, const Ref<ResourceConsumptionBonusBoost>& boost,
                                                   int32_t percentage, TimeSpan period);
    static bool ValidateBoostTime(DateTime time, std::optional<DateTime> until, TimeSpan period);
    // Functions that replace the player's boosts by a list, for example to undo the use of an item. They do nothing if
    // the list is null.
    void UpdateResourceMiningBoosts(const List<Ref<ResourceMiningBoost>>& boosts);
    void UpdateResourceConsumptionBoosts(const List<Ref<ResourceConsumptionBonusBoost>>& boosts);

    // The following functions compute the sums of the player's bonuses.

    /// Computes the player's bonuses again. Call this after each change that can affect them, for example when a
    /// building or a technology is finished. Work in progress continues at its new speed from `fromTime` on.
    void UpdateAcceleration(UserEditGuard& user, DateTime fromTime);
    /// Returns by how many percent the player's buildings, technologies and effects make caravans faster.
    static int32_t GetCaravanSpeedPercent(const UserReadGuard& user);
    /// Returns by how many percent the player's technologies reduce the upkeep, for each type of troops.
    static Dictionary<int32_t, double> GetTroopsConsumptionBonuses(const UserReadGuard& user);
    double GetTroopsMoveToBunkerPercentage(int32_t groupId) const;
    double GetPriceIncreasedPercent(int32_t troopsTypeId) const;

    // The following functions compute how long work takes. `buildingsCount` is the number of the player's buildings of
    // this type, because work on banks takes longer if the player has two of them. The same holds for warehouses.
    // Finish times are whole seconds. They are null if the object has its maximum level.

    double GetAcceleration(const SceneObjectType& type, bool isDestruction) const;
    /// Returns how long the work on the next level takes, in ticks. If `ignoreFastTime` is true, returns the normal
    /// time even for troops that are trained faster, see GetFastTime().
    int64_t GetConstructionTicks(INConstructible& c, int32_t buildingsCount = 0) const;
    int64_t GetConstructionTicks(const SceneObjectType& type, int32_t level, int32_t buildingsCount = 0,
                                 bool ignoreFastTime = false) const;
    int64_t GetConstructionTicks2(const SceneObjectType& type, int64_t constructionSeconds) const;
    static int64_t GetConstructionTicks3(int64_t ticks, double acceleration);
    /// Returns the new finish time of work that becomes faster or slower at `time`. The percentages are the player's
    /// bonus before and after the change. For example, 25 means that the work is 25 percent faster than without a
    /// bonus.
    static DateTime GetCorrectedFinishTime(DateTime finish, double oldPercent, double newPercent, DateTime time);
    /// A beginner's first troops are trained within seconds. Returns this short time in seconds, or 0 if the next
    /// troops of this type need the normal time.
    int64_t GetFastTime(const SceneObjectType& type) const;
    /// Returns how many of the next troops of this type are trained in the short time of GetFastTime().
    int64_t GetFastCount(const SceneObjectType& type) const;
    void SetConstructionPeriod(INConstructible& c, DateTime startTime, bool instantly, int32_t buildingsCount) const;
    std::optional<DateTime> GetConstructionFinishedTime(INConstructible& c, int32_t buildingsCount) const;
    std::optional<DateTime> GetConstructionFinishTime(INConstructible& c, DateTime startTime,
                                                      int32_t buildingsCount) const;
    /// Starts to dismantle an inventory item. If `fixedSeconds` is null, the configuration of the item's level gives
    /// the duration.
    void SetDestructionPeriod(INConstructible& c, DateTime startTime, std::optional<int64_t> fixedSeconds) const;
    std::optional<DateTime> GetDestructionFinishedTime(INConstructible& c, std::optional<int64_t> fixedSeconds) const;
    int64_t GetDestructionTicks(INConstructible& c, std::optional<int64_t> fixedSeconds) const;
};

}
