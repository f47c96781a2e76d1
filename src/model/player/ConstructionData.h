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
enum class BoostBehaviorType : int32_t;
enum class BoostSource : int32_t;
enum class BoostTypeId : int32_t;
enum class ResourceTypeId : int32_t;

/// What the player's buildings, technologies, skills and effects add up to, the resource boosts that run, and the
/// workers. Bonuses are in percent.
class ConstructionData : public Implements<Object, INormalizable> {
    VANTREL_OBJECT(ConstructionData)
    Dictionary<int32_t, double> TroopsAcceleration;             // by troops type
    Dictionary<int32_t, double> TroopsMoveToBunkerPercentage;   // by troops group
    double BuildingAcceleration = 0;
    double ResearchAcceleration = 0;
    Dictionary<int32_t, double> InventoryPowderAcceleration;    // by `InventoryItemTier`
    Dictionary<int32_t, double> TroopsQueueHoursLimit;          // by troops group; absent: no limit
    Dictionary<int32_t, int64_t> TroopsQueueCountLimit;
    Dictionary<int32_t, double> TroopsPriceIncrease;            // by troops type
    int32_t CaravanQuantity = 0;
    double CaravanCapacity = 0;
    int32_t CaravanCapacityPercent = 0;
    std::optional<int32_t> CaravanCapacityPercentBoost;
    double CaravanSpeed = 0;
    int32_t CaravanSpeedPercent = 0;
    int32_t NumberOfAllies = 0;
    List<Ref<ResourceMiningBoost>> ResourceMiningBoosts;
    List<Ref<ResourceConsumptionBonusBoost>> ResourceConsumptionBonusBoosts;
    bool ResourceMiningBoostAutoRenewal = false;  // as chosen with the last boost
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
    Dictionary<int32_t, double> ConsumptionBonusPercents;       // each a factor of its own
    bool FreeTechnologiesResearched = false;
    List<DateTime> AdditionalWorkersExpireDateTimes;
    List<DateTime> AdditionalResearchersExpireDateTimes;
    List<DateTime> AdditionalInvenoryDestroyerExpireDateTimes;
    Dictionary<int32_t, double> TroopsConsumptionBonuses;       // by troops type
    Ref<Resources> BonusResources;                              // an hour
    double DailyQuestsBonusCoef = 0;
    double DailyQuestsGemDropRateBonus = 0;
    bool AllianceBonusWindowShownToday = false;

    void Update(UserEditGuard& user, const Ref<ConstructionData>& other);
    /// A boost or an additional worker that ends.
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;

    // Boosts count until the normalization takes them out, also when their time is over.

    Ref<ResourceMiningBoost> GetMiningBoost(BoostTypeId id) const;
    bool GetMiningBoostAutoRenewal(ResourceTypeId typeId) const noexcept;
    Ref<ResourceConsumptionBonusBoost> GetConsumptionBonusBoost(BoostTypeId id,
                                                                std::optional<BoostSource> source) const;
    List<Ref<ResourceConsumptionBonusBoost>> GetConsumptionBonusBoosts(BoostTypeId id) const;
    /// Absent when there are no boosts at all.
    List<Ref<ResourceConsumptionBonusBoost>> GetActiveConsumptionBonusBoosts(std::optional<BoostSource> source) const;

    // More mining, as fractions: 0.25 for 25 %.
    /// By boosts and technologies together.
    Ref<Resources> GetResourceMiningBoost() const;
    Ref<Resources> GetPureResourceMiningBoostBonus() const;
    Ref<const Resources> GetTechResourceMiningBoostBonus() const;

    /// Bought in the shop. Throws when the resource has a boost.
    Ref<ResourceMiningBoost> AddMiningBoost(DateTime time, const ResourceMiningBoostType& type, bool autoRenewal);
    /// Activated by an item. Gives the boost's new end.
    DateTime AddOrProlongBoost(DateTime time, BoostTypeId boostTypeId, int32_t percentage, TimeSpan period,
                               std::optional<BoostSource> source, std::optional<BoostBehaviorType> behaviorType);
    /// Whether it would stay within the limit of a boost's time.
    bool ValidateBoostActivation(DateTime time, BoostTypeId boostTypeId, int32_t percentage, TimeSpan period,
                                 std::optional<BoostSource> source, BoostBehaviorType behaviorType) const;
    static bool ValidateConsumptionBoostActivation(DateTime time, const Ref<ResourceConsumptionBonusBoost>& boost,
                                                   int32_t percentage, TimeSpan period);
    static bool ValidateBoostTime(DateTime time, std::optional<DateTime> until, TimeSpan period);
    // Put back boosts saved before a change; an absent list changes nothing.
    void UpdateResourceMiningBoosts(const List<Ref<ResourceMiningBoost>>& boosts);
    void UpdateResourceConsumptionBoosts(const List<Ref<ResourceConsumptionBonusBoost>>& boosts);

    // What the player's objects add up to.

    /// After each change of a building, technology, skill, effect or the like. What runs goes on at its new speed from
    /// `fromTime` on.
    void UpdateAcceleration(UserEditGuard& user, DateTime fromTime);
    /// Of the buildings, technologies and effects of now.
    static int32_t GetCaravanSpeedPercent(const UserReadGuard& user);
    /// By troops, of the technologies of now.
    static Dictionary<int32_t, double> GetTroopsConsumptionBonuses(const UserReadGuard& user);
    double GetTroopsMoveToBunkerPercentage(int32_t groupId) const;
    double GetPriceIncreasedPercent(int32_t troopsTypeId) const;

    // How long work takes. `buildingsCount` is how many buildings of the type the player has: the second bank and the
    // second warehouse take longer. Finish times are whole seconds; a last level has none.

    double GetAcceleration(const SceneObjectType& type, bool isDestruction) const;
    /// Of the next level.
    int64_t GetConstructionTicks(INConstructible& c, int32_t buildingsCount, bool ignoreFastTime) const;
    int64_t GetConstructionTicks(const SceneObjectType& type, int32_t level, int32_t buildingsCount,
                                 bool ignoreFastTime) const;
    int64_t GetConstructionTicks2(const SceneObjectType& type, int64_t constructionSeconds) const;
    static int64_t GetConstructionTicks3(int64_t ticks, double acceleration);
    /// When work ends that goes on at a new speed from `time` on.
    static DateTime GetCorrectedFinishTime(DateTime finish, double oldPercent, double newPercent, DateTime time);
    /// In seconds; 0 when the troops have none.
    int64_t GetFastTime(const SceneObjectType& type) const;
    /// How many of the next ones take that time.
    int64_t GetFastCount(const SceneObjectType& type) const;
    void SetConstructionPeriod(INConstructible& c, DateTime startTime, bool instantly, int32_t buildingsCount) const;
    std::optional<DateTime> GetConstructionFinishedTime(INConstructible& c, int32_t buildingsCount) const;
    std::optional<DateTime> GetConstructionFinishTime(INConstructible& c, DateTime startTime,
                                                      int32_t buildingsCount) const;
    /// Objects without a level to come need `fixedSeconds`.
    void SetDestructionPeriod(INConstructible& c, DateTime startTime, std::optional<int64_t> fixedSeconds) const;
    std::optional<DateTime> GetDestructionFinishedTime(INConstructible& c, std::optional<int64_t> fixedSeconds) const;
    int64_t GetDestructionTicks(INConstructible& c, std::optional<int64_t> fixedSeconds) const;
};

}
