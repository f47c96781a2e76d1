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
class StaticHospitalData;
class StaticInventoryData;
class StaticKnownUsersData;
class StaticLoyaltyProgramData;
class StaticMineData;
class StaticMobileData;
class StaticMonsterData;
class StaticNotificationData;
class StaticQuestData;
class StaticRaidData;
class StaticResourcesConversionData;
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

/// Features of the server that need additional tables in `StaticData`.
struct StaticDataFeatures {
    bool FutureCity = false;
    bool TechnologyToDrawingMap = false;
    bool Skills = false;
    bool TroopsLevels = false;
    bool Virality = false;
    bool DailyReward = false;
    bool Vip = false;
};

/// The configuration of the game, which the server sends at sign-in. It contains all types of objects, prices and
/// limits. It is `const` and never changes after SetCurrent(). Clone its objects before you store them in the player's
/// state.
///
///     const auto type = StaticData::GetObjectType(typeId);
///     const auto level = type->SaleableInfo->GetLevelInfo(3);  // null when there is none
///
/// To iterate over one of its lists, keep a reference to the configuration: `const auto data = StaticData::Current();`.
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

    /// A skill that requires another skill. `Level` is the level that the other skill must have.
    struct SkillDependency {
        static constexpr bool IsPlainMemory = true;
        int32_t Id;
        int32_t Level;
    };
    template <class T>
    using ById = Dictionary<int32_t, T>;

    /// Returns the current configuration, or null before the first sign-in. Can be called on any thread.
    static Ref<const StaticData> Current();
    /// Makes a new configuration the current one and creates its tables. If this throws, for example because two types
    /// have equal ids, the sign-in must fail.
    static void SetCurrent(Ref<StaticData> data, const StaticDataFeatures& features);

    // The following functions search the current configuration. If something isn't found, they return null, 0 or an
    // empty list.

    static Ref<const SceneObjectType> GetObjectType(int32_t id);
    static List<Ref<const SceneObjectType>> GetTechnologies();
    static Ref<const UserPrize> GetWeeklyRatingGoldMoneyPrize(int32_t placeId);
    /// Returns the next better type of a turret, detector, wall, tower or gate.
    static Ref<const SceneObjectType> GetNextDefensiveBuilding(int32_t typeId);
    /// Returns the price and the requirements of troops, or null if the player can't buy them. Special forms of troops,
    /// such as gold troops, often have no price of their own. They cost as much as the regular form.
    static Ref<const SaleableLevelInfo> GetTroopsSaleableLevelInfo(const SceneObjectType& troops);
    static Ref<const ResourceMiningBoostType> GetResourceMiningBoostType(int32_t id, int32_t percentage);
    static Ref<const ResourceConsumptionBonusBoostType> GetResourceConsumptionBonusBoostType(int32_t id,
                                                                                             int32_t percentage);
    /// Returns the objects that the player can get with `type`, because they require it. Each result contains the level
    /// of the object that requires `type`. If `ignoreDuplicates` is true, there is only one result for each object,
    /// with the lowest such level.
    static List<Ref<RequiredObject>> GetRequirements(const SceneObjectType& type, bool ignoreDuplicates);
    /// Returns the objects that require `type` for at least one of their levels. Returns null if there is no
    /// configuration yet.
    static List<Ref<const SceneObjectType>> GetDependedTypes(const SceneObjectType& type);
    /// Return the buildings or troops that require `type`, or null if there is no configuration yet. `level` isn't
    /// used. So the result also contains objects that the player can get only with a higher level of `type`.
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
    // Troops from the future city have special abilities, which are only triggered with some probability. These
    // functions return by how much technologies raise this probability. The first key is the ability, and the second
    // key is the technology. Each list contains one bonus per level of the technology.
    static ById<ById<List<double>>> GetAllSpecialAbilityOffenceProbabilityBonuses();
    static ById<ById<List<double>>> GetAllSpecialAbilityDefenceProbabilityBonuses();
    static bool IsFutureTroop(int32_t typeId) noexcept { return typeId >= 10001 && typeId <= 10004; }
    static bool IsFutureTroop(const SceneObjectType& type) noexcept;

    // The following functions search this configuration.

    bool IsTutorialQuest(int32_t questId) const;
    double GetMissilePower(int32_t typeId) const;
    Ref<const NotificationSettingsGroupData> GetNotificationGroupData(int32_t group) const;
    ById<Ref<const NotificationSettingsGroupData>> GetNotificationsSettings() const;
    /// For some items of the black market, the configuration limits how many the player can buy. Some of these limits
    /// apply only between two dates. Returns only those limits. Returns null if the configuration contains no limits at
    /// all.
    List<Ref<const PurchaseBlackMarketItemGroupLimit>> GetBlackMarketOffers() const;
    double GetTroopsPowerPoints(int32_t typeId, int64_t count) const;
    Ref<const TroopsTier> GetTroopsTier(int32_t tierId) const;
    int32_t GetTroopsTierId(int32_t troopsTypeId) const;
    List<int32_t> GetTierTroopsIdsByGroup(int32_t groupId) const;
    Ref<const BlackMarketItem> GetXpBoostItemByTroopsGroupId(TroopsGroupId groupId) const;
    /// Returns how strong this effect would be if the player had all skills at their highest level.
    double GetMaxSkillBonus(int32_t skillEffectTypeId) const;
    // Technologies that improve traps of this type: their power, their construction speed, or the number that the
    // player can have.
    Ref<const SceneObjectType> GetTrapPowerTech(int32_t sotId) const;
    Ref<const SceneObjectType> GetTrapConstructionSpeedTech(int32_t sotId) const;
    Ref<const SceneObjectType> GetTrapMaxCountTech(int32_t sotId) const;

    // The following tables are created by SetCurrent(). Tables of disabled features are null.

    const ById<int32_t>& DrawingIdToTechnologyIdMap() const { return _technologyByDrawing; }
    double MaxCaravanCapacity() const { return _maxCaravanCapacity; }
    int32_t MaxCaravanQuantity() const { return _maxCaravanQuantity; }
    /// Some technologies require a drawing, which the player puts together from parts. Missing parts can be bought.
    /// Returns the technologies for which these parts cost black crystals.
    const List<int32_t>& ProtoCrystalsTechnologiesIds() const { return _protoCrystalsTechnologies; }
    /// Returns for each skill the other skills that require it.
    const ById<List<SkillDependency>>& SkillsDependencies() const { return _skillsDependencies; }
    /// Returns the elements of each technology tree. The keys are values of `TechnologyTreeId`.
    const ById<List<Ref<const TreeElement>>>& TechnologiesByTree() const { return _technologiesByTree; }
    const ById<int32_t>& TroopsUpgradeTechnologiesIds() const { return _upgradeTechnologyByTroops; }
    const ById<int32_t>& TroopsIdToGroupIds() const { return _groupByTroops; }
    /// Troops gain experience in battles. Returns for each group of troops, such as infantry, the building that
    /// increases this experience.
    const ById<int32_t>& UpgradeBuildingIdByGroup() const { return _upgradeBuildingByGroup; }
    // Return the special abilities of each type of troops, and the technologies that give each ability.
    const ById<HashSet<int32_t>>& FutureUnitsAbilities() const { return _abilitiesByTroops; }
    const ById<HashSet<int32_t>>& FutureAbilitiesToTechnologies() const { return _technologiesByAbility; }
    // Return the technologies that make the resurrection of a troop type cheaper, or that allow the player to resurrect
    // more of them.
    const ById<HashSet<int32_t>>& FutureResurrectionDiscountTechnologiesByTroopId() const {
        return _resurrectionDiscountTechnologies;
    }
    const ById<HashSet<int32_t>>& FutureResurrectionCapacityTechnologiesByTroopId() const {
        return _resurrectionCapacityTechnologies;
    }
    /// The player pays for each level of the logistics center with construction blocks. Returns the price of all levels
    /// together, because the player never needs more blocks than that.
    int32_t MaxConstructionBlocks() const { return _maxConstructionBlocks; }
    /// Returns for each building which troop type it trains on each level, or 0 if it trains nothing on this level.
    const ById<List<int32_t>>& BuildingTypeIdToTroopsTypeIds() const { return _troopsByBuilding; }
    const ById<List<int32_t>>& TroopsTypeIdToBuildingTypeIds() const { return _buildingsByTroops; }
    int32_t LoyaltyProgramWeeksCount() const { return _loyaltyWeeks; }
    int32_t LoyaltyProgramWeekDaysCount() const { return _loyaltyWeekDays; }

    // The following members are sent by the server.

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
    int32_t DefenceObjectsPerGates = 0;
    int32_t MaxDefenceObjects = 0;
    Ref<const StaticExternalSlotsData> ExternalSlotsData;
    int32_t TroopsPerSceneObject = 0;

    // Prices for finishing work at once.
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
    double BoostFactor = 0;
    double ConstructionFactor = 0;
    double TotalFactor = 0;
    double CrystalsPerResourceUnit = 0;
    double CrystalsPerConstructionItem = 0;
    int32_t InstantTroopsOrderPricePerHour = 0;
    int32_t InstantTroopsOrderMinPrice = 0;
    double BoostLimitHours = 0;
    bool BonusReducesTime = false;
    double BankAndWarehousePriceAndTimeFactor = 0;

    // Resources.
    List<Ref<const ResourcesKitLimit>> ResourcesKitsLimits;
    List<Ref<const ResourcesKit>> ResourcesKits;
    List<Ref<const ResourceMiningBoostType>> ResourceMiningBoostTypes;
    double AdditionalStorage = 0;
    Ref<const Resources> FreeTechnologiesResearchedMiningBonusPercent;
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
    double TroopsMovementAccelerationFactor = 0;
    TimeSpan BunkerUnitTime;
    double MutantPowerFactor = 0;
    Ref<const StaticTroopsMapData> TroopsMap;
    Ref<const StaticTroopsTiersData> TroopsTiersData;
    List<int32_t> RobotUpgradeList;
    int32_t DiscountRobotId = 0;
    Ref<const Resources> DiscountRobotPrice;

    // Players, and the protection of beginners.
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
    Ref<const StaticKnownUsersData> KnownUsersData;  // never null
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

    // The world map.
    Ref<const StaticRaidData> RaidData;
    List<Ref<const RaidLocationStoryType>> RaidLocationStoryTypes;
    int32_t RaidLevelUpLocationMaxLevel = 0;
    int32_t MaxActiveLocations = 0;
    int32_t MaxNewLocationsPerRefresh = 0;
    int32_t BonusRefreshesMaxCount = 0;
    int32_t FutureBonusRefreshesMaxCount = 0;
    int32_t MaxLocationLevelNovice = 0;
    int32_t MaxFutureLocationLevelNovice = 0;
    Ref<const StaticMineData> MineData;
    Dictionary<int32_t, Dictionary<int32_t, Ref<const UserPrize>>> DynamicMinesQuestBonus;
    Ref<const StaticTowerData> TowerData;
    List<int64_t> OrvandiTowerIds;  // held by the alliance of the game's operator
    Ref<const StaticCyborgData> CyborgData;
    Ref<const StaticMonsterData> MonsterData;
    Ref<const StaticCooperativeAttackData> CooperativeAttackData;

    // Alliances.
    Ref<const StaticAllianceData> AllianceData;  // never null
    Ref<const StaticAllianceCityData> AllianceCityData;
    Ref<const AllianceActivityStaticData> AllianceActivity;
    std::optional<int64_t> OrvandiAllianceId;  // the alliance of the game's operator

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
    Ref<const StaticHospitalData> HospitalData;
    Ref<const StaticConstructionData> ConstructionData;
    Ref<const StaticBonusData> BonusData;
    Ref<const StaticSpecialOfferData> SpecialOfferData;

    // Quests, loyalty and ratings.
    Ref<const StaticAchievementData> AchievementData;
    Ref<const StaticQuestData> QuestData;
    Ref<const StaticDailyQuestData> DailyQuestData;
    Ref<const StaticLoyaltyProgramData> LoyaltyProgramData;
    int32_t LoyaltyProgramDays = 0;
    int32_t LoyaltyProgramGoldMoneyBonus = 50;
    List<int32_t> LoyaltyEveryDayBonuses;
    Ref<const StaticDailyRewardData> DailyRewardData;
    Ref<const StaticVipData> VipData;
    List<Ref<const UserPrize>> WeeklyRatingPrizes;
    Ref<const UserPrize> CrossPromoPrize;

private:
    static constexpr int32_t DrawingIdOffset = 100;

    // The following functions create the lookup tables below. They are defined in `StaticDataTables.cpp`.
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
