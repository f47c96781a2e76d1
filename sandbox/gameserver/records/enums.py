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
    ResourceTitanium = 9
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
    DefenseObjects = 4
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
    InstantItemPowdering = 14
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
    ReinforcmentArrived = 21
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
    ArmoredUnit1 = 5
    ArmoredUnit2 = 6
    ArmoredUnit3 = 7
    ArmoredUnit4 = 8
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
    BuildingIdTitaniumShaft = 104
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
    TitaniumProduction = 1104
    Ruby = 3001
    Sapphire = 3002
