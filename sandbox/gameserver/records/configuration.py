"""The static configuration: all types of objects with their levels, and the numbers in the rules."""

from ..fields import Date, Double, Enum, Field, Flag, Int, List, Long, Map, Part, Record, Span, String
from .enums import (
    AllianceMemberRankId, BlackMarketItemId, BoostTypeId, BuildingGroupId, DefensiveKind, NotificationTypeId,
    ObjectTypeId, RequiredType, ResourceTypeId, SceneLayer, SlotKindId, TroopsGroupId, TroopsKindId)


class StaticData(Record):
    SceneObjectTypes = List("sot", "SceneObjectType")
    Extensions = List("se", "SectorExtension")
    SectorSkinTypes = List("ss", "SectorSkinType")
    AllianceCitySkinTypes = List("acs", Field(""))
    SlotData = Part("tt", "StaticSlotData")
    SectorSlotExtensions = List("sse", "SectorSlotExtension")
    SlotExtensionPrices = List("sep", "SlotExtensionPrice")
    FortificationBuildingsByLevel = Map("fb", Field(""))
    StaticDefensiveInfo = Field("sdi")
    MaxWallsPerSector = Int("mw")
    MaxTowersPerSector = Int("mt")
    MaxGatesPerSector = Int("mg")
    DefenceObjectsPerGates = Int("dpg")
    MaxDefenceObjects = Int("mdo")
    ExternalSlotsData = Part("es", "StaticExternalSlotsData")
    TroopsPerSceneObject = Int("tps")
    InstantObjectPrice15Minutes = Part("ip15m", "Resources")
    InstantObjectPrice30Minutes = Part("ip30m", "Resources")
    InstantObjectPrice1Hour = Part("ip1", "Resources")
    InstantObjectPrice5Hours = Part("ip5", "Resources")
    InstantObjectPrice10Hours = Part("ip10", "Resources")
    InstantObjectPrice10PlusHours = Part("ip", "Resources")
    InstantTroopsOrderPrice = Part("io", "Resources")
    InstantUnitReturnPricePerHour = Part("ir", "Resources")
    FreeBoostMinutes = Double("fbm")
    InstantObjectHours = List("ih", Double(""))
    InstantObjectMinPrice = Double("mp")
    InstantObjectMaxPrice = Double("xp")
    BoostMaxLimit = Int("bmx")
    InstantObjectPricePerHour = List("ph", Double(""))
    BoostFactor = Double("sbc")
    ConstructionFactor = Double("scc")
    TotalFactor = Double("stc")
    CrystalsPerResourceUnit = Double("cpr")
    CrystalsPerConstructionItem = Double("cpc")
    InstantTroopsOrderPricePerHour = Int("it")
    InstantTroopsOrderMinPrice = Int("zp")
    BoostLimitHours = Double("blhs")
    BonusReducesTime = Flag("brt")
    BankAndWarehousePriceAndTimeFactor = Double("bw")
    ResourcesKitsLimits = List("rl", "ResourcesKitLimit")
    ResourcesKits = List("rc", Field(""))
    ResourceMiningBoostTypes = List("rmt", "ResourceMiningBoostType")
    AdditionalStorage = Double("al")
    FreeTechnologiesResearchedMiningBonusPercent = Part("trb", "Resources")
    MinimalMoneyBalance = Long("mmb")
    MinDegradationMiningValue = Long("dmin")
    MaxDegradationMiningValue = Long("dmax")
    DailyIncomingResourcesLimit = Part("drl", "Resources")
    TechIdMiningBoostActivation = Int("ta")
    ResourcesConversionData = Part("bc", "StaticResourcesConversionData")
    FreeTroopsMaxOrderSize = Int("ft")
    BluelightCurrencies = Map("blc", Double(""))
    BluelightCurrencies2 = Map("blc2", Double(""))
    BluelightPointsPerUsd = Double("blp")
    CrystalsPerBluelightPoint = Double("cbp")
    CaravanSpeed = Double("cs")
    CaravanCapacity = Double("cc")
    TroopsMovementMinTimeMinutes = Double("utmin")
    TroopsMovementMaxTimeMinutes = Double("utmax")
    TroopsMovementAccelerationFactor = Double("utacc")
    BunkerUnitTime = Span("bts")
    MutantPowerFactor = Double("mpkf")
    TroopsMap = Part("tmap", "StaticTroopsMapData")
    TroopsTiersData = Part("ti", "StaticTroopsTiersData")
    RobotUpgradeList = List("ru", Int(""))
    DiscountRobotId = Int("dri")
    DiscountRobotPrice = Part("drp", "Resources")
    SkilledUserDays = Int("sud")
    SkilledUserLevel = Int("sul")
    NoviceUserLevel = Int("nul")
    NoviceUserDays = Int("nud")
    NoviceMaxLevelDifference = Int("nld")
    ElderSectorProtectionDays = Int("epd")
    MaxLevelAttack = Long("mla")
    MaxLevelRobbery = Long("mlr")
    MaxLevelReinforcement = Long("mlf")
    MaxLevelOccupation = Long("mlo")
    UserLevelData = Part("ld", "StaticUserLevelData")
    KnownUsersData = Part("ku", "StaticKnownUsersData")
    AvatarInfosData = List("ais", "AvatarInfo")
    CharacterData = Part("shd", "StaticCharacterData")
    CountryInfosData = List("cis", "CountryInfo")
    UserMessagesPerDayLimit = Int("uml")
    MaximumBattleReportLossesThreshold = Int("bt")
    UserMessagesLimit = Int("u")
    VantrelMessagesLimit = Int("bm")
    DiplomaticMessagesLimit = Int("dm")
    TradingMessagesLimit = Int("tm")
    ScientificMessagesLimit = Int("sm")
    ClientLocalization = Map("cl", String(""), keys=str)
    NotificationsData = Part("snd", "StaticNotificationData")
    MobileData = Field("md")
    RaidData = Part("rd", "StaticRaidData")
    RaidLocationStoryTypes = List("rst", "RaidLocationStoryType")
    RaidLevelUpLocationMaxLevel = Int("rlmax")
    MaxActiveLocations = Int("rla")
    MaxNewLocationsPerRefresh = Int("rlr")
    BonusRefreshesMaxCount = Int("brl")
    FutureBonusRefreshesMaxCount = Int("fbrl")
    MaxLocationLevelNovice = Int("lkd")
    MaxFutureLocationLevelNovice = Int("fkd")
    MineData = Part("smd", "StaticMineData")
    DynamicMinesQuestBonus = Map("dqb", Field(""))
    TowerData = Part("td", "StaticTowerData")
    OrvandiTowerIds = List("pti", Long(""))
    CyborgData = Field("scd")
    MonsterData = Part("sgmd", "StaticMonsterData")
    CooperativeAttackData = Part("cad", "StaticCooperativeAttackData")
    AllianceData = Part("yd", "StaticAllianceData")
    AllianceCityData = Part("acd", "StaticAllianceCityData")
    AllianceActivity = Part("aap", "AllianceActivityStaticData")
    OrvandiAllianceId = Long("pai")
    TechnologyTreeData = List("ttd", "TreeElement")
    SkillTreeData = List("std", Field(""))
    FutureTechTreeData = List("ftd", Field(""))
    TechnologyIdToDrawingIdMap = Map("tdm", Int(""))
    DrawingData = Field("sdd")
    ArtifactData = Field("ad")
    FutureCityRequiredTechnologies = List("fcrt", Int(""))
    BlackMarketData = Part("bk", "StaticBlackMarketData")
    PurchaseBlackMarketItemGroupLimits = List("gli", Field(""))
    InventoryData = Part("id", "StaticInventoryData")
    SkillData = Part("sa", "StaticSkillData")
    DragonAbilitiesData = Part("at", "StaticDragonAbilitiesData")
    GeneralsData = Part("gen", "StaticGeneralsData")
    WisdomSkillsData = Part("ws", "StaticWisdomSkillsData")
    HospitalData = Part("sx", "StaticHospitalData")
    ConstructionData = Part("sc", "StaticConstructionData")
    BonusData = Field("bd")
    SpecialOfferData = Field("sod")
    AchievementData = Part("sad", "StaticAchievementData")
    QuestData = Part("sqd", "StaticQuestData")
    DailyQuestData = Part("dd", "StaticDailyQuestData")
    LoyaltyProgramData = Part("lp", "StaticLoyaltyProgramData")
    LoyaltyProgramDays = Int("lpd")
    LoyaltyProgramGoldMoneyBonus = Int("lpb")
    LoyaltyEveryDayBonuses = List("lb", Int(""))
    DailyRewardData = Part("dr", "StaticDailyRewardData")
    VipData = Part("vd", "StaticVipData")
    WeeklyRatingPrizes = List("wr", "UserPrize")
    CrossPromoPrize = Part("cp", "UserPrize")


class SceneObjectType(Record):
    Id = Enum("i", ObjectTypeId)
    Name = Part("n", "LocalizedText")
    Description = Part("d", "LocalizedText")
    LongDescription = Part("e", "LocalizedText")
    GraphicsInfo = Part("gi", "GraphicsTypeInfo")
    SaleableInfo = Part("si", "SaleableTypeInfo")
    BuildingInfo = Part("bi", "BuildingTypeInfo")
    TroopsInfo = Part("ti", "TroopsTypeInfo")
    TechnologyInfo = Part("ci", "TechnologyTypeInfo")
    DefenseCenterTechInfo = Part("di", "DefenseCenterTechTypeInfo")
    DrawingInfo = Part("dc", "DrawingTypeInfo")
    GemInfo = Part("mi", "GemTypeInfo")
    InventoryItemInfo = Part("ri", "InventoryItemTypeInfo")


class GraphicsTypeInfo(Record):
    Url = String("u")
    PreviewUrl = String("p")
    X = Int("x")
    Y = Int("y")
    SizeX = Int("sx")
    SizeY = Int("sy")
    ShopWeight = Int("sw")
    ClientSortOrder = Int("n")
    LevelDictionary = Map("li", "GraphicsLevelInfo")
    NewUntil = Date("l")
    Layer = Enum("z", SceneLayer)


class GraphicsLevelInfo(Record):
    FrameName = String("u")
    AtlasName = String("p")
    OffsetX = Int("ox")
    OffsetY = Int("oy")
    BrokenOffsetX = Int("bx")
    BrokenOffsetY = Int("by")
    IsLocked = Flag("l")


class SaleableTypeInfo(Record):
    LevelInfos = List("lc", "SaleableLevelInfo")
    RequiredObjects = List("ro", "RequiredObject")
    Limit = Int("l", optional=True)
    RequiresAllExistingMaxLevel = Flag("m")


class SaleableLevelInfo(Record):
    Price = Part("p", "Resources")
    InstantPrice = Part("n", "Resources")
    ConstructionBlockPrice = Int("b")
    DustPrice = Double("u")
    ConstructionSeconds = Long("c")
    DestructionSeconds = Long("d")
    RequiredUserLevel = Int("l")
    FutureCityRequired = Flag("f")
    RequiredObjects = List("ro", "RequiredObject")
    IsAdditionalLevel = Flag("a")
    RequiredRaidLocationMaxWonLevel = Int("r")


class StaticNotificationData(Record):
    NotificationSettings = Map("n", "NotificationSettingsGroupData")
    DisabledNotificationTypeIds = List("d", Enum("", NotificationTypeId))


class NotificationSettingsGroupData(Record):
    NotificationTypes = List("n", Enum("", NotificationTypeId))
    GroupName = Part("g", "LocalizedText")


class StaticQuestData(Record):
    StatsQuestTypes = List("s", "StatsQuestType")
    DynamicMinesQuestBonus = Map("dqb", Map("", "UserPrize"))


class StatsQuestType(Record):
    StatsId = Int("s")
    Levels = List("l", "StatsQuestLevel")


class StatsQuestLevel(Record):
    PrototypeId = Int("p")
    RequiredValue = Double("r")


class RequiredObject(Record):
    RequiredType = Enum("r", RequiredType)
    TypeId = Enum("t", ObjectTypeId)
    Level = Int("l")
    Count = Int("c")


class BuildingTypeInfo(Record):
    LevelInfos = List("lc", "BuildingLevelInfo")
    GroupId = Enum("g", BuildingGroupId)
    DefensiveKind = Enum("k", DefensiveKind)
    SlotKind = Enum("s", SlotKindId)
    Height = Int("h")
    CanBeBroken = Flag("b")
    CanRepair = Flag("r")
    CanRepairedByOwnerOnly = Flag("o")
    CanBeDeleted = Flag("d")
    BoostIsNotAllowed = Flag("n")
    CancelIsNotAllowed = Flag("c")
    NotApplyBonusForBuilding = Flag("l")


class BuildingLevelInfo(Record):
    Resources = Part("r", "Resources")
    ProtectedResources = Part("p", "Resources")
    StorageLimit = Part("s", "Resources")
    LocalStorageLimit = Part("l", "Resources")
    MiningAcceleration = Part("a", "Resources")
    ConsumptionBonusPercent = Double("k")
    ConsumptionBonusPercents = Map("kp", Double(""))
    TroopsAttackBonus = Map("ab", Int(""), keys=ObjectTypeId)
    TroopsDefBonus = Map("db", Int(""), keys=ObjectTypeId)
    TroopsMoveSpeedBonus = Map("sb", Int(""), keys=ObjectTypeId)
    TroopsAcceleration = Map("b", Int(""), keys=ObjectTypeId)
    BuildingAcceleration = Int("c")
    ResearchAcceleration = Int("d")
    NumberOfAllies = Int("e")
    CaravanQuantity = Int("f")
    CaravanCapacityPercent = Int("g")
    CaravanSpeed = Int("h")
    MineRadarRadius = Int("rr")
    TroopsTypeId = Enum("w", ObjectTypeId)
    DefenceBonusPoints = Int("x")
    DefenceIntelligencePoints = Int("y")
    CyborgsPerDay = Int("z")
    RepairSeconds = Long("t")
    RepairBoostAllowed = Flag("rb")
    GemCraftLevelLimit = Int("i", optional=True)
    FreeLossesResurrectionPercentAttack = Double("u")
    FreeLossesResurrectionPercentDefence = Double("ud")
    FreeLossesPowerLimit = Double("pl")
    PaidResurrectionBonusPercents = Double("pr")
    RobberyCountBonus = Int("m")
    ExperienceBonus = Int("eb")
    TroopsDefenceBonusGlobal = Int("td")
    TroopsAttackBonusGlobal = Int("ta")
    TroopsQueueHoursLimit = Map("j", Double(""), keys=TroopsGroupId)
    TroopsQueueCountLimit = Map("n", Long(""), keys=TroopsGroupId)
    TroopsOrderSizeLimit = Map("to", Long(""), keys=TroopsGroupId)
    TroopsMovedToBunkerAfterFinished = Map("tb", Double(""), keys=TroopsGroupId)
    AllianceHelpMaxMembersAbleToRespond = Int("mh")
    AllianceHelpMaxConstructionBoostSeconds = Int("ms")
    BiochipConversionSpeed = Int("bcs")
    DustBonus = Int("idb")
    IsAdditionalLevel = Flag("v")
    RequirementsBySlot = Map("q", Field(""))
    IsAllowHideTroops = Flag("o")
    MaxHideTroopsPower = Long("oh", optional=True)
    DynamicResourceMiningSpeedBonusPercent = Part("dr", "Resources")
    TroopsMoveToBunker = List("tm", Int(""))
    BuildingsLimitBonus = Map("blb", Int(""))
    ConsumptionBonusPercentsWithType = Map("kpb", Field(""))
    BattleExperienceBonusPercents = Map("xp", Int(""))
    LocationsOccupationBonus = Int("mo")
    DefenceBonusOnDynamicMines = Int("dmd")
    IncomingLimitResourceTypeDisabled = List("ild", Enum("", ResourceTypeId))


class StaticTroopsTiersData(Record):
    RedistributeUpgradePointsPrice = Part("r", "Resources")
    LevelUpPointsPrice = Part("l", "Resources")
    LevelUpPointsGivenBounds = Map("e", Int(""))
    TroopsTiers = List("t", "TroopsTier")


class TroopsTier(Record):
    Id = Int("i")
    Kind = Enum("k", TroopsKindId)
    GroupId = Enum("g", TroopsGroupId)
    AffectedTroopsTypeIds = List("t", Enum("", ObjectTypeId))
    LevelInfos = List("l", "TroopsTierTypeLevelInfo")


class TroopsTierTypeLevelInfo(Record):
    UpgradePoints = Int("u")
    ConstructionSeconds = Int("s")
    BattleExperienceRequired = Long("e")
    LevelUpPointsRequired = Int("l")
    RequiredObjects = List("r", Field(""))


class StaticMineData(Record):
    MineTypes = List("t", "MineType")


class MineType(Record):
    TypeId = Int("i")
    Level = Int("l")
    TypeName = Part("n", "LocalizedText")
    ResourceType = Enum("r", ResourceTypeId)
    Url = String("u")
    SmallUrl = String("s")


class TroopsTypeInfo(Record):
    LevelInfos = List("lc", "TroopsLevelInfo")
    GroupId = Enum("g", TroopsGroupId)
    KindId = Enum("k", TroopsKindId)
    SupportParameters = Part("s", "SupportParameters")
    DiePriority = Int("p")
    MissileInfo = Field("m")


class SupportParameters(Record):
    """The bonuses that strategic troops give to other troops. Each bonus is for a limited number of troops."""

    Capacity = Int("c")
    Attack = List("a", "SupportItem")
    Defence = List("d", "SupportItem")


class SupportItem(Record):
    TroopsTypeId = Enum("t", ObjectTypeId)
    Bonus = Double("b")


class TroopsLevelInfo(Record):
    Resources = Part("r", "Resources")
    BattleParameters = Part("b", "BattleParameters")
    BattleBehaviour = Part("h", "BattleBehaviour")
    Speed = Double("s")
    ResourcesCapacity = Double("c")
    Antigen = Double("a")
    DefencePoints = Double("z")
    AttackPoints = Double("n")


class BattleParameters(Record):
    Attack = Double("a")
    Defence = List("d", "DefenceItem")


class DefenceItem(Record):
    TroopsGroupId = Enum("g", TroopsGroupId)
    Defence = Double("d")


class BattleBehaviour(Record):
    AbsoluteLosses = Flag("d")
    CivilUnit = Flag("c")


class DrawingTypeInfo(Record):
    PartsCount = Int("p")
    PricePerPart = Part("c", "Resources")


class TechnologyTypeInfo(Record):
    BonusDescription = Part("de", "LocalizedText")
    UpgradeDescription = Part("ud", "LocalizedText")
    LevelInfos = List("lc", "TechnologyLevelInfo")
    SpecialAbilityTypeIds = List("sa", Int(""))
    DefaultLevelInfo = Part("di", "TechnologyLevelInfo")
    IsBlockedForTrade = Flag("b")


class TechnologyLevelInfo(Record):
    TroopsBonus = Map("b", Int(""), keys=ObjectTypeId)
    TroopsAttackBonus = Map("ab", Int(""), keys=ObjectTypeId)
    TroopsDefBonus = Map("db", Int(""), keys=ObjectTypeId)
    TroopsMoveSpeedBonus = Map("sb", Int(""), keys=ObjectTypeId)
    TroopsConstructionSpeedBonus = Map("cb", Int(""), keys=ObjectTypeId)
    TroopsCreditsConsumptionBonus = Map("ccb", Int(""), keys=ObjectTypeId)
    TroopsMaxCountBonus = Map("tmc", Int(""), keys=ObjectTypeId)
    CaravanQuantity = Int("f")
    CaravanCapacityPercent = Int("g")
    CaravanSpeed = Int("h")
    UnitCountLimitBonus = Part("u", "MovingUnitCount")
    ArmySizeLimitBonus = Part("a", "ArmySize")
    DynamicResourceMiningSpeedPerHour = Part("m", "Resources")
    ResourceProductionBonusPerHour = Part("p", "Resources")
    AdditionalCoopAttackSlots = Int("ca")
    DailyQuestsResourceBonuses = Double("dq")
    DailyQuestsGemDropRate = Double("dg")
    InventoryDismantlingSpeedBonus = Map("i", Double(""))
    InventoryDustBonus = Map("d", Double(""))
    HospitalHealingQueueHours = Double("x")
    TroopsPriceIncrease = Map("tp", Double(""), keys=ObjectTypeId)
    ResurrectionPriceDiscountByTroopsTypeId = Map("rd", Double(""))
    ResurrectionCapacityBonusByTroopsTypeId = Map("rc", Double(""))
    SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId = Map("so", Double(""))
    SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId = Map("sd", Double(""))
    SuddenAttackTimeValuesByTroopsTypeId = Map("su", "TimeFactorLimitPair")
    DefenceBuildingsBonusByTroopsTypeId = Map("st", Double(""))
    UnitSpeedDeterminedByTroopsTypeId = Map("us", Double(""))
    InvulnerabilityAgainstMissilesByTroopsTypeId = Map("im", Double(""))
    BunkerResourcesRobberyPercentByTroopsTypeId = Map("br", Double(""))
    InvisibilityForReconPercentByTroopsTypeId = Map("ri", Double(""))
    EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId = Map("dw", Double(""))
    FreeResurrectionPercentByTroopsTypeId = Map("fh", Double(""))
    AffectedTroopsTypeIds = List("at", Int(""))


class TimeFactorLimitPair(Record):
    Factor = Double("c")
    MaxTimeMinutes = Int("m")


class ArmySize(Record):
    SinglePveLimit = Int("s")
    SinglePvpLimit = Int("p")
    CooperativeMineLimit = Int("c")
    TowerLimits = List("e", Int(""))
    CooperativeAttackLimit = Int("a")


class MovingUnitCount(Record):
    AttackCount = Int("a")
    RaidLocationsCount = Int("l")
    CaravansCount = Int("c")
    ReconCount = Int("r")
    MonsterAttacksCount = Int("m")


class StaticSlotData(Record):
    Slots = List("s", "SlotInfo")
    SlotSizes = Map("z", "SlotSize")


class SlotInfo(Record):
    X = Int("x")
    Y = Int("y")
    Id = Int("i")
    KindId = Enum("k", SlotKindId)
    IsMirrored = Flag("m")
    IsHidden = Flag("h")
    Layer = Enum("z", SceneLayer)


class SlotSize(Record):
    Width = Int("w")
    Height = Int("h")


class SlotExtensionPrice(Record):
    Friends = Int("f")
    Resources = Part("g", "Resources")


class SectorExtension(Record):
    SideLength = Int("x")
    Price = Part("p", "Resources")
    RequiredFriends = Int("f")
    Layer = Enum("z", SceneLayer)


class SectorSlotExtension(Record):
    SlotIds = List("s", Int(""))
    IsForFriends = Flag("f")


class StaticResourcesConversionData(Record):
    ConversionJobTypes = List("t", "ResourcesConversionJobType")


class ResourcesConversionJobType(Record):
    """A conversion of resources. Without a duration it is finished at once."""

    Id = Int("i")
    InResources = Part("c", "Resources")
    OutResources = Part("o", "Resources")
    DurationHours = Double("d")
    OutResourceTypeId = Int("t")


class ResourceMiningBoostType(Record):
    BoostTypeId = Enum("t", BoostTypeId)
    Percentage = Int("s")
    Price = Part("r", "Resources")
    Period = Double("p")


class AvatarInfo(Record):
    Index = Int("i")
    CharacterIds = List("c", Int(""))


class CountryInfo(Record):
    Region = Int("r")
    Code = String("u")


class StaticTroopsMapData(Record):
    ToRegular = Map("r", Int(""))
    ToGold = Map("g", Int(""))
    ToMutant = Map("m", Int(""), keys=ObjectTypeId)
    Robots = List("b", Int(""))


class StaticUserLevelData(Record):
    PointsForLevel = List("p", Int(""))
    PrizesForLevel = Map("a", "UserPrize")
    TechnologyLearnedPoints = Int("t")
    TechnologyWithDrawingsLearnedPoints = Int("td")
    TechnologyUpgradePoints = Int("tu")
    BuildingFunctionalPoints = Int("bf")
    BuildingFunctionalUpgradePoints = Int("bfu")
    AutoSelectUnitsLevelRange = Int("as")


class StaticConstructionData(Record):
    ExtraWorkerPrices = List("p", "Resources")
    MaxAdditionalWorkersCount = Int("a")
    MaxAdditionalResearchersCount = Int("r")
    MaxAdditionalInventoryDestroyersCount = Int("d")
    UpgradeWorkerPrices = List("uw", "Resources")


class StaticKnownUsersData(Record):
    MatesLimit = Int("f")
    EnemiesLimit = Int("e")
    ClanEnemiesLimit = Int("b")
    FavoriteUsersLimit = Int("x")
    MaxExtraFavoriteUsersLimit = Int("a")
    UserRobberyLimit = Int("r")
    RobberyCountUpdateHours = Double("ru")
    MinRobbedResourcesPercentage = Double("rp")
    UserResourcesFlowLimit = Double("u")
    UserResourceFlowLimitPeriodDays = Int("p")
    ResourcesFlowItemsLimit = Int("l")
    ResourceCaravansUserDailyLimit = Int("rt")
    ResourceCaravansTotalDailyLimit = Int("rc")
    DrawingCaravansTotalDailyLimit = Int("dt")
    MaxCaravansCapacityBoost = Int("c")
    MissileStrikesLimit = Int("m")
    MissileCountUpdateHours = Double("mu")


class StaticHospitalData(Record):
    TroopsResurrectionDaysLimit = Double("d")
    LossesResurrectionPercents = Int("l")
    BlackMarketPriceResurrectionPercents = Int("p")
    PriceCalcDiscountMin = Int("i")
    PriceCalcDiscountMax = Int("a")
    PriceCalcRatioA1 = Int("q")
    PriceCalcRatioA2 = Int("r")
    PriceCalcRatioC1 = Int("m")
    PriceCalcRatioC2 = Int("n")
    PriceCalcRatioB1 = Int("o")
    PriceCalcRatioB2 = Int("t")
    GoldMoneyForMinDiscount = Int("x")
    GoldMoneyForAverageDiscount = Int("y")
    GoldMoneyForMaxDiscount = Int("z")
    StaticDiscount = Int("s")
    HospitalHealingQueueHours = Double("h")


class StaticAllianceData(Record):
    AllianceCreationGoldMoneyPrice = Long("p")
    AllianceCreationAdvancedLogoPrice = Long("a")
    DefaultAllianceSize = Int("c")
    MaximumUserPendingRequestsNumber = Int("m")
    MaximumInvitationsNumber = Int("i")
    MaximumRequestsNumber = Int("q")
    GlobalStatusesLimit = Int("g")
    MinimumMemberLevel = Int("l")
    MinimumOwnerLevel = Int("x")
    DiplomacyInfoItemsLimit = Int("y")
    MobilizersNeededForUpgrade = Int("mc")
    MaxMembersAddedByMobilizers = Int("mm")
    FirstMobilizerUserLevel = Int("ml")
    MobilizerLevelPeriod = Int("mlp")
    MobilizerCount = Int("mco")
    LeaderMessagesDailyLimit = Int("ll")
    DeputyMessagesDailyLimit = Int("dl")
    AllianceExtensions = List("e", "AllianceExtension")
    AchievementTypes = List("t", "AllianceAchievementType")
    DisabledAchievementTypes = List("da", Int(""))
    MaximumTowerUpdatesBelow50Level = Int("ub")
    MaximumTowerUpdatesAbove50Level = Int("ua")
    TrialPeriodHours = Int("d")
    RenamingPrice = Part("r", "Resources")
    PermissionByRank = Map("rp", Int(""))
    TacticsData = Part("ae", "AllianceTacticsStaticData")
    AvailablePermissionsByRank = Map("rpc", Field(""))
    MissionStepsByStatsType = Map("sbt", Field(""))
    MissionGroups = Map("msbg", "AllianceMissionGroupStaticData")
    MissionItemIdByStep = List("bbs", Int(""))
    TowerMinRankVisibility = Enum("tmr", AllianceMemberRankId)
    AllianceHelpMaxResponsesPerUserPerDayCount = Int("ahr")
    AllianceHelpMaxAttackRequestsPerUserPerDayCount = Int("ahq")
    AllianceHelpRequestTypes = List("aht", "AllianceHelpRequestType")


class DefenseCenterTechTypeInfo(Record):
    BonusDescription = Part("de", "LocalizedText")
    UpgradeDescription = Part("ud", "LocalizedText")
    LevelInfos = List("lc", "DefenseCenterTechLevelInfo")


class DefenseCenterTechLevelInfo(Record):
    SectorDefenceBonus = Double("s")


class AllianceMissionGroupStaticData(Record):
    RequirementMembersCount = Int("r")
    MissionStepsByStatsType = Map("i", List("", Long("")))


class StaticAchievementData(Record):
    AchievementPrizes = List("ap", Int(""))
    AchievementTypes = List("at", "AchievementType")


class AchievementType(Record):
    TypeId = Int("i")
    KindId = Int("k")
    Name = Part("n", "LocalizedText")
    Description = Part("d", "LocalizedText")
    LevelInfos = List("l", "AchievementTypeLevelInfo")


class AchievementTypeLevelInfo(Record):
    Value = Double("v")
    TroopsPrize = Part("t", "Troops")
    Resources = Part("r", "Resources")
    SkillPoints = Int("e")
    GoldMoneyPrize = Double("p")
    ConstructionBlockPrize = Int("c")
    BlackMarketItemsPrize = Map("b", Int(""))
    VipPoints = Int("z")
    RobberyCounter = Int("x")


class AllianceAchievementType(Record):
    TypeId = Int("i")
    TextName = Part("n", "LocalizedText")
    TextGoal = Part("g", "LocalizedText")
    TextProgress = Part("p", "LocalizedText")
    TextCompleted = Part("c", "LocalizedText")
    LevelInfos = List("li", "AllianceAchievementLevelInfo")


class AllianceAchievementLevelInfo(Record):
    Value = Double("v")
    BonusInfo = Part("b", "AllianceAchievementBonusInfo")
    IsGoldLevel = Flag("g")


class AllianceAchievementBonusInfo(Record):
    BonusAllianceRatingK = Double("r")
    BonusUserSkillPoints = Int("s")
    BonusUserTroops = Part("t", "Troops")
    BonusArtifactTypeId = Int("a", optional=True)
    AntigenBonus = Double("m")
    AttackBonus = Double("o")
    DefenceBonus = Double("d")
    InfluencePoints = Double("f")


class AllianceTacticsStaticData(Record):
    AllianceBuffsTotal = Int("b")
    AllianceDebuffsTotal = Int("d")
    BuffsOfSameTypeTotal = Int("q")
    DebuffsOfSameTypeTotal = Int("w")
    AllianceEffectTypes = List("t", "AllianceTacticsEffectType")


class AllianceTacticsEffectType(Record):
    Id = Long("i")
    ApplyingType = Int("a")
    BonusType = Int("t")
    Value = Double("v")
    Name = Part("n", "LocalizedText")


class AllianceActivityStaticData(Record):
    BonusInfos = List("b", "AllianceActivityBonusInfo")


class AllianceActivityBonusInfo(Record):
    RequiredActivityPercent = Int("a")
    RequiredAllianceSize = Int("s")
    Prize = Part("p", "UserPrize")


class AllianceExtension(Record):
    Id = Int("i")
    MembersLimit = Int("l")
    Price = Part("p", "Resources")


class StaticVipData(Record):
    VipLevels = List("l", "VipLevelInfo")


class VipLevelInfo(Record):
    Level = Int("l")
    PointsToGet = Int("p")
    PointsForDayMin = Int("pl")
    PointsForDayMax = Int("pg")
    UraniumProductionAcceleration = Double("u")
    TitaniteProductionAcceleration = Double("t")
    CreditsProductionAcceleration = Double("m")
    SpeedBonus = Double("s")
    DynamicMineSpeedBonus = Double("f")
    CapacityBonus = Double("c")
    AttackBonus = Double("a")
    DefenceBonus = Double("d")
    CaravanCapacityBonus = Int("o")
    DailyQuestAutoCompletionEnabled = Flag("i")
    AllianceQuestAutoCompletionEnabled = Flag("e")
    DailyQuestCountBonus = Int("y")
    AllianceQuestCountBonus = Int("z")
    VipQuestCountBonus = Int("w")
    RobberyCountBonus = Int("b")
    GeneralSpeedBoostToMonster = Int("g")
    AttackBonusOnCities = Double("ac")
    AttackBonusOnTowers = Double("at")
    DefenceBonusOnDynamicMines = Double("dm")
    DefenceBonusOnSector = Double("ds")
    FreeBoostMinutesDelta = Double("fb")


class StaticLoyaltyProgramData(Record):
    LoyaltyProgramDays = List("p", "LoyaltyProgramDay")
    MaxLoyaltyProgramDay = Int("d")


class StaticDailyRewardData(Record):
    NoviceProgramPrizeByDay = List("n", "LoyaltyProgramDay")


class LoyaltyProgramDay(Record):
    Day = Int("d")
    Prize = Part("p", "UserPrize")
    IsSpecialDay = Flag("s")
    Kind = Int("k")


class DrawingPart(Record):
    TypeId = Int("t")
    Part = Int("p")


class ResourcesKitLimit(Record):
    UpperUserLevel = Int("l")
    MaxKitsBoughtPerDay = Int("d")


class AllianceTacticsBonuses(Record):
    """The number of effects that an alliance may use on itself and on others."""

    BuffsCount = Int("b")
    DebuffsCount = Int("d")
    MaxDebuffsNumber = Int("p", optional=True)


class UserPrize(Record):
    BonusesId = Int("i")
    Resources = Part("r", "Resources")
    AllianceResources = Part("ar", "AllianceResources")
    AllianceTacticsBonuses = Part("ab", "AllianceTacticsBonuses")
    DrawingParts = List("d", "DrawingPart")
    Troops = Part("t", "Troops")
    Experience = Long("e")
    SkillPoints = Int("s")
    VipPoints = Int("v")
    ArtifactTypes = List("a", Int(""))
    SectorSkinTypes = List("k", Int(""))
    BlackMarketItems = Map("b", Int(""), BlackMarketItemId)
    ConstructionBlocks = Int("c")
    ConstructionWorkers = Int("w")
    UpgradedConstructionWorkers = Int("u")
    InventoryItems = List("ii", Field(""))
    Mobilizers = Int("x")
    BonusMiniGameCoin = Int("z")
    DragonResources = Part("n", "DragonResources")
    DragonPoints = Int("p")
    Dust = Int("du")
    ExternalBuildingScrews = Int("q")
    WisdomPoints = Long("wp")
    LevelUpPoints = Int("lu")
    NonItemBonuses = List("nb", Int(""))
    TemporarySkins = List("f", "TemporarySkin")
    EffectInfos = List("ed", "EffectInfo")
    Characters = List("bc", Int(""))
    AllianceCitySkinTypeId = Int("acs")
    MinUserCollectedCount = Int("un")
    MaxUserCollectedCount = Int("ux")
    FloorBonusValue = Int("bz")
    MinBonusValue = Int("bn")
    BonusValueStep = Int("bs")
    Weights = Field("g")
    Order = Field("po")


class TreeElement(Record):
    TypeId = Enum("i", ObjectTypeId)
    X = Int("x")
    Y = Int("y")
    Echelon = Int("c")
    TechnologyTreeId = Int("t")
    Elements = Int("n")
    Routes = Field("r")
