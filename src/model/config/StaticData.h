#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/HashSet.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class AllianceActivityStaticData;
class AllianceCitySkinType;
class AvatarInfo;
class BlackMarketItem;
class CountryInfo;
class FortificationBuilding;
class NotificationSettingsGroupData;
class PurchaseBlackMarketItemGroupLimit;
class RaidLocationStoryType;
class RaidLocationType;
class RequiredObject;
class ResourceConsumptionBonusBoostType;
class ResourceMiningBoostType;
class Resources;
class ResourcesKit;
class ResourcesKitLimit;
class SaleableLevelInfo;
class SceneObjectType;
class SectorExtension;
class SectorSkinType;
class SectorSlotExtension;
class SlotExtensionPrice;
class StaticAchievementData;
class StaticAllianceCityData;
class StaticAllianceData;
class StaticArtifactData;
class StaticBlackMarketData;
class StaticBonusData;
class StaticCharacterData;
class StaticConstructionData;
class StaticCooperativeAttackData;
class StaticCyborgData;
class StaticDailyQuestData;
class StaticDailyRewardData;
class StaticDefensiveInformation;
class StaticDragonAbilitiesData;
class StaticDrawingData;
class StaticExternalSlotsData;
class StaticGeneralsData;
class StaticInventoryData;
class StaticKnownUsersData;
class StaticLoyalityProgramData;
class StaticMineData;
class StaticMobileData;
class StaticMonsterData;
class StaticNotificationData;
class StaticQuestData;
class StaticRaidData;
class StaticResourcesConversionData;
class StaticResurrectionData;
class StaticSkillData;
class StaticSlotData;
class StaticSpecialOfferData;
class StaticTowerData;
class StaticTroopsMapData;
class StaticTroopsTiersData;
class StaticUserLevelData;
class StaticVipData;
class StaticWisdomSkillsData;
class TreeElement;
class TroopsTier;
class UserPrize;
enum class TroopsGroupId : int32_t;

/// Switches of the sign-in answer that decide which tables a configuration builds.
struct StaticDataFeatures {
    bool FutureCity = false;
    bool TechnologyToDrawingMap = false;
    bool Skills = false;
    bool TroopsLevels = false;
    bool Virality = false;
    bool DailyReward = false;
    bool Vip = false;
};

/// The game's configuration, as the server sends it with the sign-in: every type of object, the tables of all features,
/// prices and limits. One is current; it never changes once it is published, and is handed out as `const` down to its
/// last record. Who keeps a piece of it in the player's state clones it.
///
///     const auto type = StaticData::GetObjectType(typeId);
///     const auto level = type->SaleableInfo->GetLevelInfo(3);  // null when there is none
///
/// To walk one of its lists hold it: `const auto data = StaticData::Current();`.
class StaticData : public Object {
    VANTREL_OBJECT(StaticData)
    static constexpr int32_t DailyQuestsMinPrototypeId = 180000;
    static constexpr int32_t QuestGroupDisplayLimit = 4;
    static constexpr int32_t CompletedQuestsDisplayLimit = 10;
    static constexpr int32_t BlackMarketVipItemIdOffset = 900;
    static constexpr int32_t BlackMarketVipActivatorsIdOffset = 500;
    static constexpr int32_t BlackMarketVipPointsIdOffset = 600;
    static constexpr int32_t UserLevelRange = 20;
    static constexpr const char* OrvandiAllianceName = "Orvandi";
    static constexpr int32_t AllianceAchievementRate = 45;
    static constexpr int32_t RaidNoviceMaxWonLevel = 4;
    static constexpr int32_t OrvandiIdRequiredLevel = 20;
    static constexpr int32_t VipLevelBottomRange = 7;
    static constexpr int32_t VipLevelTopRange = 15;
    static constexpr int32_t AlliancesWithFlagsDisplayStep = 53;
    static constexpr double ResourcesValidationRange = 2000.0;

    /// A skill that needs another one, and from which level of it on.
    struct SkillDependency {
        static constexpr bool IsPlainMemory = true;
        int32_t Id;
        int32_t Level;
    };
    template <class T>
    using ById = Dictionary<int32_t, T>;

    /// Null before the first sign-in. From any thread.
    static Ref<const StaticData> Current();
    /// Publishes a configuration that was never published before, and builds its tables. What fails there, such as two
    /// types with one id, is thrown; the configuration stays current with the tables built so far, and the sign-in has
    /// failed.
    static void SetCurrent(Ref<StaticData> data, const StaticDataFeatures& features);

    // Lookups in the current configuration: null, 0 or an empty list for what it doesn't have.

    static Ref<const SceneObjectType> GetObjectType(int32_t id);
    static List<Ref<const SceneObjectType>> GetTechnologies();
    static Ref<const UserPrize> GetWeeklyRatingGoldMoneyPrize(int32_t placeId);
    /// What a turret, detector, wall, tower or gate is upgraded to.
    static Ref<const SceneObjectType> GetNextDefensiveBuilding(int32_t typeId);
    /// The sale level of troops: those without a price of their own have that of their regular form.
    static Ref<const SaleableLevelInfo> GetTroopsSaleableLevelInfo(const SceneObjectType& troops);
    static Ref<const ResourceMiningBoostType> GetResourceMiningBoostType(int32_t id, int32_t percentage);
    static Ref<const ResourceConsumptionBonusBoostType> GetResourceConsumptionBonusBoostType(int32_t id,
                                                                                             int32_t percentage);
    /// The types that require `type`, as requirements: each with the level that does. `ignoreDuplicates` gives only the
    /// lowest such level of a type.
    static List<Ref<RequiredObject>> GetDepenedRequireds(const SceneObjectType& type, bool ignoreDuplicates);
    /// The types that require `type`; absent without a configuration, as the two below.
    static List<Ref<const SceneObjectType>> GetDependedTypes(const SceneObjectType& type);
    /// The level doesn't narrow the result.
    static List<Ref<const SceneObjectType>> GetDependentBuildings(const SceneObjectType& type, int32_t level);
    static List<Ref<const SceneObjectType>> GetDependentTroops(const SceneObjectType& type, int32_t level);
    static List<Ref<const SectorSkinType>> GetSectorSkinTypes();
    static Ref<const SectorSkinType> GetSectorSkinType(int32_t id);
    static List<Ref<const AllianceCitySkinType>> GetAllianceCitySkinTypes();
    static Ref<const AllianceCitySkinType> GetAllianceCitySkinType(int32_t id);
    static int32_t GetDrawingId(int32_t technologyId);
    static int32_t GetTechnologyId(int32_t drawingId);
    static Ref<const SceneObjectType> GetDrawingForTechnology(int32_t typeId);
    static Ref<const SceneObjectType> GetTechnologyForDrawing(int32_t drawingTypeId);
    static bool IsDrawingForTechnology(int32_t drawingId, int32_t technologyTypeId);
    static Ref<const RaidLocationType> GetRaidLocationType(int32_t typeId);
    /// By ability, then by technology: the bonus at each of its levels. Absent without the future city.
    static ById<ById<List<double>>> GetAllSpecialAbilityOffenceProbabilityBonuses();
    static ById<ById<List<double>>> GetAllSpecialAbilityDefenceProbabilityBonuses();
    static bool IsFutureTroop(int32_t typeId) noexcept { return typeId >= 10001 && typeId <= 10004; }
    static bool IsFutureTroop(const SceneObjectType& type) noexcept;

    // Lookups in this one.

    bool IsTutorialQuest(int32_t questId) const;
    double GetMissilePower(int32_t typeId) const;
    Ref<const NotificationSettingsGroupData> GetNotificationGroupData(int32_t group) const;
    ById<Ref<const NotificationSettingsGroupData>> GetNotificationsSettings() const;
    /// The limits that hold for some time only; absent when there are none at all.
    List<Ref<const PurchaseBlackMarketItemGroupLimit>> GetBlackMarketOffers() const;
    double GetTroopsPowerPoints(int32_t typeId, int64_t count) const;
    Ref<const TroopsTier> GetTroopsTier(int32_t tierId) const;
    int32_t GetTroopsTierId(int32_t troopsTypeId) const;
    List<int32_t> GetTierTroopsIdsByGroup(int32_t groupId) const;
    Ref<const BlackMarketItem> GetXpBoostItemByTroopsGroupId(TroopsGroupId groupId) const;
    /// What all skills with that effect add up to at their last level.
    double GetMaxSkillBonus(int32_t skillEffectTypeId) const;
    // The technology that raises a trap's power, building speed, maximum count.
    Ref<const SceneObjectType> GetTrapPowerTech(int32_t sotId) const;
    Ref<const SceneObjectType> GetTrapConstructionSpeedTech(int32_t sotId) const;
    Ref<const SceneObjectType> GetTrapMaxCountTech(int32_t sotId) const;

    // Tables built when it was published. Those of a feature that was off then are absent.

    const ById<int32_t>& DrawingIdToTechnologyIdMap() const { return _technologyByDrawing; }
    double MaxCaravanCapacity() const { return _maxCaravanCapacity; }
    int32_t MaxCaravanQuantity() const { return _maxCaravanQuantity; }
    /// Technologies whose drawing parts cost black crystals.
    const List<int32_t>& ProtoCrystalsTechnologiesIds() const { return _protoCrystalsTechnologies; }
    /// By skill, those that need it.
    const ById<List<SkillDependency>>& SkillsDependencies() const { return _skillsDependencies; }
    /// By `TechnologyTreeId`.
    const ById<List<Ref<const TreeElement>>>& TechnologiesByTree() const { return _technologiesByTree; }
    const ById<int32_t>& TroopsUpgradeTechnologiesIds() const { return _upgradeTechnologyByTroops; }
    const ById<int32_t>& TroopsIdToGroupIds() const { return _groupByTroops; }
    /// By troop group, the building that gives it experience.
    const ById<int32_t>& UpgradeBuildingIdByGroup() const { return _upgradeBuildingByGroup; }
    /// By troop type, its special abilities; by ability, the technologies that grant it.
    const ById<HashSet<int32_t>>& FutureUnitsAbilities() const { return _abilitiesByTroops; }
    const ById<HashSet<int32_t>>& FutureAbilitiesToTechnologies() const { return _technologiesByAbility; }
    // By troop type, the technologies that make its resurrection cheaper, that let more of it be resurrected.
    const ById<HashSet<int32_t>>& FutureResurrectionDiscountTechnologiesByTroopId() const {
        return _resurrectionDiscountTechnologies;
    }
    const ById<HashSet<int32_t>>& FutureResurrectionCapacityTechnologiesByTroopId() const {
        return _resurrectionCapacityTechnologies;
    }
    /// What every level of the logistics center needs together.
    int32_t MaxConstructionBlocks() const { return _maxConstructionBlocks; }
    /// By building, the troop type trained at each of its levels, or 0.
    const ById<List<int32_t>>& BuildingTypeIdToTroopsTypeIds() const { return _troopsByBuilding; }
    const ById<List<int32_t>>& TroopsTypeIdToBuildingTypeIds() const { return _buildingsByTroops; }
    int32_t LoyaltyProgramWeeksCount() const { return _loyaltyWeeks; }
    int32_t LoyaltyProgramWeekDaysCount() const { return _loyaltyWeekDays; }

    // What the server sends.

    List<Ref<const SceneObjectType>> SceneObjectTypes;
    List<Ref<const SectorExtension>> Extensions;
    List<Ref<const SectorSkinType>> SectorSkinTypes;
    List<Ref<const AllianceCitySkinType>> AllianceCitySkinTypes;
    Ref<const StaticSlotData> SlotData;
    List<Ref<const SectorSlotExtension>> SectorSlotExtensions;
    List<Ref<const SlotExtensionPrice>> SlotExtensionPrices;
    Dictionary<int32_t, List<Ref<const FortificationBuilding>>> FortificationBuildingsByLevel;
    Ref<const StaticDefensiveInformation> StaticDefensiveInfo;
    int32_t MaxWallsPerSector = 0;
    int32_t MaxTowersPerSector = 0;
    int32_t MaxGatesPerSector = 0;
    int32_t DefenseObjectsPerGates = 0;
    int32_t MaxDefenseObjects = 0;
    Ref<const StaticExternalSlotsData> ExternalSlotsData;
    int32_t TroopsPerSceneObject = 0;

    // Prices of finishing at once.
    Ref<const Resources> InstantObjectPrice15Minutes;
    Ref<const Resources> InstantObjectPrice30Minutes;
    Ref<const Resources> InstantObjectPrice1Hour;
    Ref<const Resources> InstantObjectPrice5Hours;
    Ref<const Resources> InstantObjectPrice10Hours;
    Ref<const Resources> InstantObjectPrice10PlusHours;
    Ref<const Resources> InstantTroopsOrderPrice;
    Ref<const Resources> InstantUnitReturnPricePerHour;
    double FreeBoostMinutes = 0;
    List<double> InstantObjectHours;
    double InstantObjectMinPrice = 0;
    double InstantObjectMaxPrice = 0;
    int32_t BoostMaxLimit = 0;
    List<double> InstantObjectPricePerHour;
    double BoostCoef = 0;
    double ConstrCoef = 0;
    double TotalCoef = 0;
    double CrystalsPerResourceUnit = 0;
    double CrystalsPerConstructionItem = 0;
    int32_t InstantTroopsOrderPricePerHour = 0;
    int32_t InstantTroopsOrderMinPrice = 0;
    double BoostLimitHours = 0;
    bool BonusReducesTime = false;
    double BankAndWarehousePriceAndTimeCoef = 0;

    // Resources.
    List<Ref<const ResourcesKitLimit>> ResourcesKitsLimits;
    List<Ref<const ResourcesKit>> ResourcesKits;
    List<Ref<const ResourceMiningBoostType>> ResourceMiningBoostTypes;
    double AdditionalStorage = 0;
    Ref<const Resources> FreeTechnologiesReseachedMiningBonusPercent;
    int64_t MinimalMoneyBalance = 0;
    int64_t MinDegradationMiningValue = 0;
    int64_t MaxDegradationMiningValue = 0;
    Ref<const Resources> DailyIncomingResourcesLimit;
    std::optional<int32_t> TechIdMiningBoostActivation;
    Ref<const StaticResourcesConversionData> ResourcesConversionData;
    int32_t FreeTroopsMaxOrderSize = 0;
    Dictionary<int32_t, double> BluelightCurrencies;
    Dictionary<int32_t, double> BluelightCurrencies2;
    double BluelightPointsPerUsd = 0;
    double CrystalsPerBluelightPoint = 0;

    // Troops and caravans.
    double CaravanSpeed = 0;
    double CaravanCapacity = 0;
    double TroopsMovementMinTimeMinutes = 0;
    double TroopsMovementMaxTimeMinutes = 0;
    double TroopsMovementAccelerationCoef = 0;
    TimeSpan BunkerUnitTime;
    double MutantPowerKoeff = 0;
    Ref<const StaticTroopsMapData> TroopsMap;
    Ref<const StaticTroopsTiersData> TroopsTiersData;
    List<int32_t> RobotUpgradeList;
    int32_t DiscountRobotId = 0;
    Ref<const Resources> DiscountRobotPrice;

    // Players and their protection.
    int32_t SkilledUserDays = 0;
    int32_t SkilledUserLevel = 0;
    int32_t NoviceUserLevel = 0;
    int32_t NoviceUserDays = 0;
    int32_t NoviceMaxLevelDifference = 0;
    int32_t ElderSectorProtectionDays = 0;
    int64_t MaxLevelAttack = 0;
    int64_t MaxLevelRobbery = 0;
    int64_t MaxLevelReinforcement = 0;
    int64_t MaxLevelOccupation = 0;
    Ref<const StaticUserLevelData> UserLevelData;
    Ref<const StaticKnownUsersData> KnownUsersData;  // always there
    List<Ref<const AvatarInfo>> AvatarInfosData;
    Ref<const StaticCharacterData> CharacterData;
    List<Ref<const CountryInfo>> CountryInfosData;

    // Messages and texts.
    int32_t UserMessagesPerDayLimit = 0;
    int32_t MaximumBattleReportLossesThreshold = 0;
    int32_t UserMessagesLimit = 0;
    int32_t VantrelMessagesLimit = 0;
    int32_t DiplomaticMessagesLimit = 0;
    int32_t TradingMessagesLimit = 0;
    int32_t ScientificMessagesLimit = 0;
    Dictionary<String, String> ClientLocalization;
    Ref<const StaticNotificationData> NotificationsData;
    Ref<const StaticMobileData> MobileData;

    // The map.
    Ref<const StaticRaidData> RaidData;
    List<Ref<const RaidLocationStoryType>> RaidLocationStoryTypes;
    int32_t RaidLevelupLocationMaxLevel = 0;
    int32_t MaxActiveLocations = 0;
    int32_t MaxNewLocationsPerRefresh = 0;
    int32_t BonusRefreshesMaxCount = 0;
    int32_t FutureBonusRefreshesMaxCount = 0;
    int32_t MaxLocationLevelNovice = 0;
    int32_t MaxFutureLocationLevelNovice = 0;
    Ref<const StaticMineData> MineData;
    Dictionary<int32_t, Dictionary<int32_t, Ref<const UserPrize>>> DynamicMinesQuestBonus;
    Ref<const StaticTowerData> TowerData;
    List<int64_t> OrvandiTowerIds;  // held by the operator's own alliance
    Ref<const StaticCyborgData> CyborgData;
    Ref<const StaticMonsterData> MonsterData;
    Ref<const StaticCooperativeAttackData> CooperativeAttackData;

    // Alliances.
    Ref<const StaticAllianceData> AllianceData;  // always there
    Ref<const StaticAllianceCityData> AllianceCityData;
    Ref<const AllianceActivityStaticData> AllianceActivity;
    std::optional<int64_t> OrvandiAllianceId;  // the operator's own

    // Technologies.
    List<Ref<const TreeElement>> TechnologyTreeData;
    List<Ref<const TreeElement>> SkillTreeData;
    List<Ref<const TreeElement>> FutureTechTreeData;
    Dictionary<int32_t, int32_t> TechnologyIdToDrawingIdMap;
    Ref<const StaticDrawingData> DrawingData;
    Ref<const StaticArtifactData> ArtifactData;
    List<int32_t> FutureCityRequiredTechnologies;

    // Items, heroes and the market.
    Ref<const StaticBlackMarketData> BlackMarketData;
    List<Ref<const PurchaseBlackMarketItemGroupLimit>> PurchaseBlackMarketItemGroupLimits;
    Ref<const StaticInventoryData> InventoryData;
    Ref<const StaticSkillData> SkillData;
    Ref<const StaticDragonAbilitiesData> DragonAbilitiesData;
    Ref<const StaticGeneralsData> GeneralsData;
    Ref<const StaticWisdomSkillsData> WisdomSkillsData;
    Ref<const StaticResurrectionData> ResurrectionData;
    Ref<const StaticConstructionData> ConstructionData;
    Ref<const StaticBonusData> BonusData;
    Ref<const StaticSpecialOfferData> SpecialOfferData;

    // Quests, loyalty and ratings.
    Ref<const StaticAchievementData> AchievementData;
    Ref<const StaticQuestData> QuestData;
    Ref<const StaticDailyQuestData> DailyQuestData;
    Ref<const StaticLoyalityProgramData> LoyaltyProgramData;
    int32_t LoaltyProgramDays = 0;
    int32_t LoaltyProgramGoldMoneyBonus = 50;
    List<int32_t> LoyaltyEveryDayBonuses;
    Ref<const StaticDailyRewardData> DailyRewardData;
    Ref<const StaticVipData> VipData;
    List<Ref<const UserPrize>> WeeklyRatingPrizes;
    Ref<const UserPrize> CrossPromoPrize;

private:
    static constexpr int32_t DrawingIdOffset = 100;

    // In `StaticDataTables.cpp`.
    void BuildTables(const StaticDataFeatures& features);
    void BuildTypes();
    void BuildFutureAbilityTables();
    void BuildCaravanLimits(const StaticDataFeatures& features);
    void BuildTechnologyTrees();
    void BuildSkillsDependencies();
    void BuildTroopsTables(const StaticDataFeatures& features);
    void AddTechnology(const Ref<const SceneObjectType>& technology, const List<int32_t>& traps, bool futureCity);
    void AddFutureAbilities(const SceneObjectType& technology);
    void BuildTrainedTroops();
    void BuildTroopsTiers();

    bool _usesDrawingMap = false;
    ById<Ref<const SceneObjectType>> _typeById;
    List<Ref<const SceneObjectType>> _technologies;
    ById<double> _missileDefenceByTroops;
    ById<int32_t> _technologyByDrawing;
    double _maxCaravanCapacity = 0;
    int32_t _maxCaravanQuantity = 0;
    List<int32_t> _protoCrystalsTechnologies;
    ById<List<SkillDependency>> _skillsDependencies;
    ById<List<Ref<const TreeElement>>> _technologiesByTree;
    ById<int32_t> _upgradeTechnologyByTroops;
    ById<int32_t> _groupByTroops;
    ById<double> _powerPointsByTroops;
    ById<int32_t> _upgradeBuildingByGroup;
    ById<Ref<const SceneObjectType>> _powerTechnologyByTrap;
    ById<Ref<const SceneObjectType>> _speedTechnologyByTrap;
    ById<Ref<const SceneObjectType>> _countTechnologyByTrap;
    ById<HashSet<int32_t>> _abilitiesByTroops;
    ById<HashSet<int32_t>> _technologiesByAbility;
    ById<HashSet<int32_t>> _resurrectionDiscountTechnologies;
    ById<HashSet<int32_t>> _resurrectionCapacityTechnologies;
    ById<ById<List<double>>> _offenceProbabilities;
    ById<ById<List<double>>> _defenceProbabilities;
    ById<Ref<const RaidLocationType>> _storyLocationTypeById;
    int32_t _maxConstructionBlocks = 0;
    ById<List<int32_t>> _troopsByBuilding;
    ById<List<int32_t>> _buildingsByTroops;
    ById<Ref<const TroopsTier>> _tierById;
    ById<int32_t> _tierByTroops;
    ById<List<int32_t>> _tierTroopsByGroup;
    int32_t _loyaltyWeeks = 0;
    int32_t _loyaltyWeekDays = 0;
};

}
