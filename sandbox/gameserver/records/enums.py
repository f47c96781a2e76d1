"""The enumerations. They are numbers in JSON, and names in the files of the world and of the configuration."""

from enum import IntEnum


class MapStateId(IntEnum):
    Active = 0
    ActiveMoving = 1
    InactiveLocked = 2
    InactiveFree = 3


class ResourceTypeId(IntEnum):
    Money = 0
    Uranium = 1
    Titanite = 2
    GoldMoney = 3
    Biochips = 4
    BlackCrystals = 6
    ConstructionItems = 11
    Topazes = 16
    FuturePlasma = 17


class SceneLayer(IntEnum):
    All = -1
    Default = 0
    Future = 1


class AdviserTypeId(IntEnum):
    Personal = 0
    Vantrel = 1
    Trade = 2
    Diplomatic = 3
    Scientific = 4
    Administrative = 5
    GeneralsMonster = 6


class RequiredType(IntEnum):
    SceneObject = 1
    Achievement = 2
    BlackMarketPackItem = 3


class TroopsGroupId(IntEnum):
    Infantry = 0
    Infantry2 = 1
    Artillery = 2
    Artillery2 = 3
    Armoured = 4
    Armoured2 = 5
    Aerospace = 6
    Aerospace2 = 7
    Robots = 8
    Strategy = 10
    Missile = 20
    Traps = 21
    FutureInfantry = 30
    FutureArmoured = 31
    FutureArtillery = 32
    FutureAerospace = 33
    FutureRobots = 34


class TroopsKindId(IntEnum):
    Attacking = 0
    Defensive = 1
    Recon = 2
    All = 3


class MapObjectTypeId(IntEnum):
    UserOrLocation = 0
    RaidLocation = 1
    GeneralMonster = 2


class MarchOrderId(IntEnum):
    Attack = 1
    Robbery = 2
    Occupation = 3
    Intelligence = 4
    Reinforcement = 5
    MissileStrike = 6
    Bunker = 7
    Return = 9
    ExternalSlot = 10
    GeneralMonsterAttack = 11


class TargetObjectTypeId(IntEnum):
    Sector = 1
    RaidLocation = 2
    Mine = 3
    Tower = 4
    AllianceCity = 6


class SlotKindId(IntEnum):
    CommandCenter = 0
    Standard = 1
    TradeGate = 2
    TradeGateVolumeUpdate = 3
    TradeGateSpeedUpdate = 4
    SkillTree = 5
    UnitShop = 6
    Bunker = 7
    Radar = 8
    ResourceTitanite = 9
    ResourceUranium = 10
    ResourceCredits = 11
    Turrets = 12
    Robots = 13
    Decor = 14
    Wall = 15
    Gate = 16
    Consulate = 17
    Hospital = 18
    FutureStandard = 100
    FutureBarracks = 101
    FutureResourcePlasma = 102
    FutureResourcePlasmaStorage = 103
    FutureResourceIncreasePlasmaProduction = 104
    FutureWall = 105
    FutureGate = 106


class BuildingGroupId(IntEnum):
    Administrative = 0
    Vantrel = 1
    Defensive = 2
    Resource = 3
    DecorForSector = 4
    DecorForWalls = 5
    DecorForSectorAndWalls = 6
    DecorForLand = 7
    BlackMarket = 8
    Hidden = 100


class DefensiveKind(IntEnum):
    Wall = 0
    Gate = 1
    Tower = 2
    Road = 3
    DefenceObjects = 4
    Flag = 5
    Robot = 6
    Holidays = 7
    Vantrel = 8
    Decor = 9


class BoostTypeId(IntEnum):
    InstantBuilding = 0
    InstantTechnology = 1
    InstantTroopsOrder = 2
    ResourcesTitanite = 3
    ResourcesUranium = 4
    ResourcesMoney = 5
    InstantTroopsQueue = 6
    ResourcesConsumptionMoney = 9
    DailyQuest = 10
    InstantHospital = 12
    InstantSkill = 13
    InstantItemDismantling = 14
    InstantInventoryItem = 15
    InstantDragonAbility = 18
    InstantExternalBuilding = 19
    InstantExternalBuildingForScrews = 20
    InstantTroopsTierUpgrade = 21
    ResourcesFuturePlasma = 22


class MessageTypeId(IntEnum):
    UserMessage = 10
    BattleResult = 20
    TroopsSentBack = 22
    ResourcesArrived = 30
    TechnologyResearched = 40
    AllianceInvited = 60
    AllianceRequestAccepted = 61
    AllianceRankChanged = 64
    AllianceAchievementCompleted = 65
    AllianceGlobalMessage = 66
    AllianceMemberAdded = 67
    RaidLocationAdded = 70
    ReinforcementArrived = 21
    TeleportationSucceeded = 140
    TournamentFinish = 150
    DynamicMineResourcesArrived = 160
    AllianceCityUpgradeStart = 171
    AllianceCityTechnologyUpgradeStart = 172
    AllianceCityBuyResourcesResult = 190
    UserUnderNoviceProtection = 220
    ExternalBuildingIsBroken = 234
    CooperativeAttackIsArrivedToSlot = 404
    CooperativeAttackUnitWasLate = 406
    CooperativeAttackCancelled = 407
    ReturnNonAllianceReinforcements = 500


class NotificationTypeId(IntEnum):
    """The reminders that the device shows while the player isn't playing."""
    BuildingFinished = 100
    ResearchFinished = 101
    SkillFinished = 102
    TroopsFinished = 103
    DailyQuestFinished = 104
    ResourcesConversionFinished = 105
    RobberyAvailable = 106
    DailyQuestsRefresh = 107
    LoyaltyProgramExpired = 109
    AddedNewRaidLocations = 110
    UnitArrived = 111
    AvailableChestAward = 114
    GiftsAvailable = 115
    ResourceConsumptionBoostExpired = 116
    ResourceBoostExpired = 117
    UserEffectExpired = 118
    InventoryItemDismantled = 119
    InventoryItemUpgraded = 120
    DragonExpired = 121
    AbilityFinished = 122
    ExternalBuildingFinished = 124
    ExternalBuildingDeployed = 125
    ExternalBuildingRevived = 126
    TroopsTierFinished = 127
    NoviceProtection = 200
    Virality = 201


class AllianceMemberRankId(IntEnum):
    Leader = 10
    Deputy = 20
    Procurator = 30
    Elite = 40
    Diplomat = 45
    Attacker = 50
    Intelligence = 55
    Defender = 60
    Staff = 70
    Recruit = 80
    Trainee = 90
    Invited = 1000


class ObjectTypeId(IntEnum):
    InfantryUnit1 = 1
    InfantryUnit2 = 2
    InfantryUnit3 = 3
    InfantryUnit4 = 4
    ArmouredUnit1 = 5
    ArmouredUnit2 = 6
    ArmouredUnit3 = 7
    ArmouredUnit4 = 8
    ArtilleryUnit1 = 9
    ArtilleryUnit2 = 10
    ArtilleryUnit3 = 11
    ArtilleryUnit4 = 12
    AirUnit1 = 13
    AirUnit2 = 14
    AirUnit3 = 15
    AirUnit4 = 16
    AirUnit5 = 9090
    BuildingIdSenate = 100
    BuildingIdConsulate = 101
    BuildingIdUraniumMine = 102
    BuildingIdUraniumPreparationFactory = 103
    BuildingIdTitaniteShaft = 104
    BuildingIdMetallurgicalComplex = 105
    BuildingIdHousingEstate = 106
    BuildingIdFinancialCorporation = 107
    BuildingIdWarehouse = 108
    BuildingIdBank = 109
    BuildingIdCommandCenter = 110
    BuildingIdParade = 111
    BuildingIdBarracks = 112
    BuildingIdQuarters = 113
    BuildingIdMotorizedInfantryFactory = 114
    BuildingIdArmouredUnitsFactory = 115
    BuildingIdArtillerySystemsCenter = 116
    BuildingIdAirbase = 118
    BuildingIdAerospaceComplex = 119
    BuildingIdBlackMarket = 120
    BuildingIdDetectors = 121
    BuildingIdGunTurrets = 122
    BuildingIdMissileTurrets = 123
    BuildingIdTradeGate = 124
    BuildingIdTransportService = 126
    BuildingIdResearchCenter = 127
    BuildingIdIndustrialRadar = 138
    BuildingIdBunker = 150
    BuildingIdGemsLab = 151
    BuildingIdHospital = 152
    BuildingIdWallLevel1 = 200
    BuildingIdWallLevel1Tower = 201
    BuildingIdWallLevel1Gate = 202
    BuildingIdRoad01 = 500
    BuildingIdRobot1 = 506
    BuildingIdRobot2 = 507
    BuildingIdWomanStatue = 801
    BuildingIdDefenseCenter = 803
    BuildingLightBarracksBooster = 804
    BuildingIdDragon = 1000
    BuildingIdGeneralHeadquarters = 1001
    CommandCenter = 1050
    Parade = 1051
    TradeGate = 1052
    TransportService = 1053
    FinancialCorporation = 1055
    MetallurgicalComplex = 1056
    UraniumPreparationFactory = 1057
    Barracks = 1058
    CyberDog = 1059
    Quarters = 1060
    Fury = 1061
    MotorizedInfantryFactory = 1062
    ArmouredUnitsFactory = 1063
    ArtillerySystemsCenter = 1065
    AerospaceComplex = 1070
    EmbrasureSystems = 1072
    Airbase = 1076
    Scorpio = 1078
    CreditsProduction = 1102
    UraniumProduction = 1103
    TitaniteProduction = 1104
    Ruby = 3001
    Sapphire = 3002


class Effect(IntEnum):
    Shield = 1
    CoverFromScouts = 2
    HideTroops = 3
    BaseDefence = 4
    Attack = 8
    Defence = 9
    Deposits = 10
    BattleExperience = 13
    AttackAndDefence = 14
    FakeArmy = 15
    Research = 16
    Construction = 17
    InfantryTraining = 18
    ArmouredTraining = 19
    ArtilleryTraining = 20
    AirTraining = 21
    DragonBaseDefence = 22
    Money = 24
    Titanite = 25
    Uranium = 26
    DragonAbilities = 27
    DragonPoints = 28
    DragonRest = 29
    MarchSpeed = 30
    DragonAttack = 31
    DragonDefence = 32
    TemporarySkin = 33
    AllResources = 34
    Training = 35
    GrindingSpeed = 37
    Dust = 38
    MoreLoot = 39
    Experience = 42
    WisdomPoints = 43
    UpgradeLevels = 44
    GrindsAtOnce = 46
    JointAttacks = 48
    InfantryExperience = 51
    ArmouredExperience = 52
    ArtilleryExperience = 53
    AirExperience = 54
    GeneralExperience = 55
    ScrewsFromOthers = 62
    PlacesOutside = 63
    ChosenLoot = 73
    MoreRobberies = 74
    BunkerPower = 125


class BlackMarketItemId(IntEnum):
    """The names of items of the black market. The configuration can have further items without a name."""

    ResourceBoostU25 = 203
    ResourceBoostT25 = 204
    ResourceBoostM25 = 205
    Boost10Minutes = 303
    Boost1Hour = 306
    Boost1HourBonus = 315
    Boost4HoursBonus = 316
    Gem2ChestsLvl2 = 401
    GemExtractorLvl1To8 = 451
    VipActivator1DayBonus = 502
    VipActivator2DaysLvl0To3 = 503
    VipActivator7DaysLvl0To3 = 504
    VipPoints100 = 606
    MovementBoost075 = 700
    MovementBoost05 = 701
    SlotActivator = 800
    ItemRenameSector = 900
    ItemSetAvatar = 901
    ItemSelectCharacter = 902
    SkillPointsDiscard = 1500
    ConstructionPoints = 1600
    SectorTeleport = 1700
    SectorTeleportRandom = 1701
    ResourceU1000 = 2020
    ResourceT1000 = 2050
    ResourceM1000 = 2090
    InventoryKeyUncommonTier1 = 2500
    InventoryKeyEpicTier1 = 2502
    InventoryKeyUncommonTier2 = 2503
    InventoryKeyRareTier2 = 2504
    InventoryKeyEpicTier2 = 2505
    InventoryKeyUncommonTier3 = 2506
    InventoryKeyRareTier3 = 2507
    InventoryKeyEpicTier3 = 2508
    InventoryKeyUncommonTier4 = 2509
    InventoryKeyRareTier4 = 2510
    InventoryKeyEpicTier4 = 2511
    InventoryKeyUniversal = 2515
    StaticBonusPackAllianceMissionStep1 = 2600
    ItemUpgradeBuildingPack1 = 2700
    ItemUpgradeTechnology1Pack1 = 2800
    EffectTroopsTierBattleExperienceInfantry50P8H = 5051
    RedistributeTroopsTierUpgradePoints = 5070
    LevelUpPoints1 = 5071
    TemporarySectorSkin1Day = 5101
    TemporarySectorSkin7Day = 5102
    AdditionalConstructionWorker = 7000
    AdditionalResearcher1C3D = 7001
    AdditionalInventoryDestroyer1C3D = 7002
    Boost1DayMoneyConsumption25 = 8000
    InventoryChestTier1Uncommon = 9000
    InventoryChestTier1Rare = 9001
    InventoryChestTier1Epic = 9002
    InventoryChestTier2Uncommon = 9010
    InventoryChestTier2Rare = 9011
    InventoryChestTier2Epic = 9012
    InventoryChestTier3Uncommon = 9020
    InventoryChestTier3Rare = 9021
    InventoryChestTier3Epic = 9022
    InventoryChestTier4Uncommon = 9030
    InventoryChestTier4Rare = 9031
    InventoryChestTier4Epic = 9032
    CancelUnit = 10000
    ResetDailyQuestSingle = 10002
    ResetDailyQuestAlliance = 10003
    ResetDailyQuestVipBlack = 10004
    AdditionalRaidLocation5A5D = 10020
    EffectUserAutoMoveTroopsBunker8H = 11001
    EffectUserFullProtection8H = 11100
    EffectUserFullProtection1DBlack = 11103
    EffectUserProtectionIntelligence1D = 11110
    EffectUserAttackPowerBonus20PBlack = 11510
    EffectUserDefencePowerBonus10P = 11511
    EffectUserAttackAndDefencePowerBonus50P7D = 11616
    EffectUserBonusBattleExperience50P4H = 11704
    EffectUserFakeArmy200P8H = 11710
    EffectUserFakeArmy200P1DBlack = 11713
    EffectUserFakeArmy50P8H = 11714
    EffectSectorDefencePowerBonus10P4H = 11720
    EffectSectorDefencePowerBonus20P4HBlack = 11723
    EffectDynamicMinesBonusMining25P1D = 11730
    EffectTrainingSpeedBonusArtillery25P8H = 11750
    EffectTrainingSpeedBonusAir25P8H = 11751
    EffectAdditionalExternalSlots1C30D = 11780
    BluelightBonusPack1 = 12000
    BluelightBonusPack2 = 12001
    BluelightBonusPack3 = 12002
    AllianceCityTeleport = 13000
    TowerOrFortificationUpgradeBoost1H = 13003
    ExternalBuildingScrews10 = 14000
    AdditionalExternalSlot = 15000
    CooperativeAttackAllSlotsOpener = 16000
    CooperativeAttackOffenceBonus10P = 16001
    CooperativeAttackOffenceBonus25P = 16002
    CooperativeAttackOffenceBonusEffect10P = 16003
    CooperativeAttackOffenceBonusEffect25P = 16004
    GeneralDropScrollTier1 = 17000
    GeneralDropScrollTier2 = 17001
    GeneralDropScrollTier3 = 17002
    GeneralSkillUpgradeItem_FirstRarity = 17003
    GeneralSkillUpgradeItem_SecondRarity = 17004
    GeneralSkillUpgradeItem_ThirdRarity = 17005
    GeneralSkillUpgradeItem_FourthRarity = 17006
    GeneralSkillUpgradeItem_FifthRarity = 17007
    GeneralXPBoost100PScroll1H = 17008
    GeneralsEnergyRefill = 17010
    GeneralsReviveBoost4H = 17021
    GachaChestStone = 18000
    GachaChestGold = 18003
    Dust100 = 20000
    CompletePeriodicQuestDS = 20100
    CompletePeriodicQuestWS = 20110
    FuturePlasma1000 = 21000
    FuturePlasmaProductionBoost25Percents1Day = 21007
    RefreshFutureInfestationDailyPool = 21019
    FutureBoost1Hour = 21021
    ScrewsBoost100P4H = 22000
    ScrewsBoost100P1D = 22001
    BunkerTroopsCapacity100P7D = 22101
    SubscriptionMonthlyBonus = 24100
