"""Cities of alliances and towers: what their owners know of them, and their levels."""

from ..fields import Date, Double, Field, Flag, Int, List, Long, Map, Part, Record, String


class LocationGameData(Record):
    """The data of a mine, tower or city that only its holder gets."""

    Revision = Long("r")
    MapPos = Part("m", "MapPos")
    Name = String("n")
    OccupantUserId = Long("o", optional=True)
    OccupantAllianceId = Long("c", optional=True)
    OccupationStartTime = Date("d")
    MineData = Part("md", "LocationMineData")
    TowerData = Part("td", "LocationTowerData")
    AllianceCityData = Part("cd", "LocationCityData")
    WorldData = Part("wd", "LocationWorldData")


class LocationWorldData(Record):
    Units = List("u", "Unit")


class Location(Record):
    Id = Long("i")
    GameData = Part("g", "LocationGameData")


class AllianceCityFlag(Record):
    OwnerAllianceId = Long("o")
    OwnerCityId = Long("c")
    League = Int("l")
    TournamentId = Int("t")
    Points = Double("p")


class AllianceCityCooloffData(Record):
    NextAttackAvailableTime = Date("l")
    AllianceIdToAttackAvailableTime = Map("a", Date(""))
    AllianceIdToCooloffExceptions = Field("e")


class AllianceCityFlagLocation(Record):
    """The holder of the flag of the player's alliance."""

    TournamentId = Int("t")
    CurrentLocationAllianceId = Long("a")
    CurrentLocationCityId = Long("c")


class AllianceCityTournamentData(Record):
    CooloffData = Part("c", "AllianceCityCooloffData")
    TournamentFlags = List("f", "AllianceCityFlag")
    TournamentFlagsLocations = List("l", "AllianceCityFlagLocation")
    TournamentIdToLeague = Map("g", Int(""))


class LocationCityData(Record):
    Level = Int("l")
    HighestLevel = Int("e")
    AllianceId = Long("a", optional=True)
    TimeCreated = Date("c")
    LastTeleportationTime = Date("m")
    LastDowngradeTime = Date("d")
    UpgradeResources = Map("ue", "AllianceResources")
    UpgradeStartTime = Date("us")
    UpgradeFinishTime = Date("uf")
    TechnologyData = Part("td", "CityTechnologyData")
    TournamentData = Part("fd", "AllianceCityTournamentData")
    SkinData = Field("sd")


class CityTechnologyData(Record):
    Technologies = List("t", "AllianceCityTechnology")
    LastHistoryItemId = Int("i")
    EffectiveTechnologyLevelsHistory = List("h", Field(""))
    ScheduledShrinkDate = Date("d")
    ScheduledShrinkCounter = Int("c")


class AllianceCityTechnology(Record):
    TypeId = Int("i")
    ConstructionObjInfo = Part("c", "ConstructionObjInfo")


class AllianceCityData(Record):
    AllianceCityId = Long("i", optional=True)
    Permissions = Int("p")
    Resources = Part("s", "AllianceResources")
    ResourcesHistory = Part("t", "AllianceResourcesHistory")
    PermittedUserIds = List("u", Long(""))
    EnemyDowngrades = Map("d", Int(""))
    AllianceCityUpgrading = Flag("g")


class AllianceResourcesHistory(Record):
    Items = List("m", "AllianceResourcesHistoryItem")
    LastTransactionId = Long("l")
    PrototypeIds = Field("p")


class AllianceResourcesHistoryItem(Record):
    """A change of the alliance's resources, with its reason if that is known."""

    TransactionId = Long("i")
    Resources = Part("r", "AllianceResources")
    Time = Date("t")
    Cancelled = Flag("s")
    CityUpgrade = Part("iu", "CityUpgradeItem")
    CityDowngrade = Field("id")
    CityCancelUpgrade = Field("ic")
    CityTechnologyUpgrade = Part("it", "CityTechnologyUpgradeItem")
    QuestBonusObtain = Part("ib", "QuestBonusObtainItem")
    MissionBonusObtain = Part("im", "MissionBonusObtainItem")
    ResourcesBuy = Part("ir", "ResourcesBuyItem")


class CityUpgradeItem(Record):
    UserId = Long("u")
    ToLevel = Int("l")


class CityTechnologyUpgradeItem(Record):
    TechnologyTypeId = Int("t")
    ToLevel = Int("l")


class QuestBonusObtainItem(Record):
    TournamentName = String("n")


class MissionBonusObtainItem(Record):
    MissionStatsType = Int("n")


class ResourcesBuyItem(Record):
    UserId = Long("u")


class AllianceResources(Record):
    Cash = Double("c")
    TechPoints = Double("p")


class StaticAllianceCityData(Record):
    DefaultName = Part("n", "LocalizedText")
    TechnologyTypes = List("t", "AllianceCityTechnologyType")
    CityLevelInfos = List("c", "AllianceCityLevelInfo")
    RenamePrice = Part("p", "Resources")
    BonusEffectDelaySeconds = Double("b")
    DowngradeReturnResourceFactor = Double("dc")
    DowngradeWhenUpgradeReturnResourcesFactor = Double("duc")
    AllianceCityProtectionPeriodHours = Double("pp")
    AllianceCityTeleportationPeriodHours = Double("tp")
    DowngradeBlockingPeriodHours = Double("dp")
    AllianceCashPriceCrystals = Double("s")
    AllianceTechPointsPriceCrystals = Double("h")
    MinimalAllianceAgeDays = Double("m")
    CityBlockSize = Int("bs")
    CitySize = Int("ss")
    DefaultCityLevel = Int("dl")
    MemberRequiredCount = Int("mrc")
    CityMapSquareSize = Int("ms")
    ResourcePacks = List("arp", "AllianceResourcesPack")


class AllianceCityLevelInfo(Record):
    UpgradePriceCash = Double("c")
    UpgradeTimeHrs = Double("t")
    RequiredTowersCount = Int("e", optional=True)
    RequiredTowersMinLevel = Int("l", optional=True)
    RequiredAllianceRank = Int("r", optional=True)
    RequiredDowngrades = Map("d", Int(""))
    MinDowngradeLevel = Int("g")
    BonusHelpMembers = Int("h")
    StaticInfluenceBonus = Int("i")


class AllianceCityTechnologyType(Record):
    Id = Int("i")
    Name = Part("l", "LocalizedText")
    Description = Part("d", "LocalizedText")
    GroupId = Int("g", optional=True)
    LevelInfos = List("c", "AllianceCityTechnologyLevelInfo")


class AllianceCityTechnologyLevelInfo(Record):
    AllianceTechPointsPrice = Int("t")
    RequiredCityTechnologies = List("r", "RequiredCityTechnology")
    ConstructionSeconds = Double("u")
    TroopsAttackBonusPercent = Double("a")
    TroopsDefenceBonusPercent = Double("d")
    TroopsMovementSpeedBonusPercent = Double("m")
    TroopsResourcesConsumptionBonusPercent = Double("c")
    InfluenceBonus = Double("f")
    AffectedTroopsGroupIds = List("g", Int(""))


class RequiredCityTechnology(Record):
    TypeId = Int("i")
    Level = Int("l")


class AllianceResourcesPack(Record):
    Price = Part("t", "Resources")
    AllianceResources = Part("a", "AllianceResources")


class LocationTowerData(Record):
    Level = Int("l")
    BonusLevel = Int("x", optional=True)
    Resources = Part("r", "Resources")
    ResourceTransferHistory = List("h", "ResourceTransfer")
    ConsumptionStartTime = Date("c")
    LastDowngradeTime = Date("d")
    LastTowerGuardAttackTime = Date("z")
    NextTowerGuardAttackTime = Date("y")
    NextTowerGuardAttackIsIntelligence = Flag("i")
    GuardPowerLimit = Double("p")
    Antigen = Double("a")
    AntigenMutationHistory = List("m", "AntigenMutation")
    AntigenTransferHistory = List("t", "AntigenTransfer")
    TroopsTransferHistory = List("o", "TroopsTransfer")
    UnitSlots = List("s", "TowerUnitSlot")
    Number = Long("n")
    FortificationData = Part("f", "TowerFortificationData")
    UpgradeStartTime = Date("us")
    UpgradeFinishTime = Date("uf")


class TowerFortificationData(Record):
    Fortifications = List("t", "TowerFortification")


class TowerFortification(Record):
    TypeId = Int("t")
    Level = Int("l")
    StartUpgradeTime = Date("s")
    FinishUpgradeTime = Date("f")
    Resources = Part("r", "Resources")
    ResourceTransferHistory = List("h", "ResourceTransfer")


class ResourceTransfer(Record):
    UserId = Long("u")
    Date = Date("d")
    Resources = Part("r", "Resources")


class AntigenMutation(Record):
    UserId = Long("u")
    Date = Date("d")
    AntigenSpent = Double("a")


class AntigenTransfer(Record):
    UserId = Long("u")
    Date = Date("d")
    AntigenSent = Double("a")
    SourceTowerId = Long("s")
    TargetTowerId = Long("t")


class TroopsTransfer(Record):
    UserId = Long("i")
    TransferDate = Date("d")
    OrderId = Int("o")
    Troops = Part("t", "Troops")


class TowerUnitSlot(Record):
    SlotId = Int("i")
    Bought = Flag("b")
    UserId = Long("uid", optional=True)


class StaticTowerData(Record):
    UpgradePrice = List("u", "Resources")
    UpgradeSeconds = List("c", Int(""))
    MaximumTowerLevel = Int("t")
    AntigenLimitByLevel = List("a", Double(""))
    AntigenTransferDistanceStep = Double("s")
    AntigenTransferPenaltyForDistanceSteps = List("w", Double(""))
    AntigenTransferMaxDistance = Double("d")
    AntigenTransferPenaltyPerTowerLevel = Double("z")
    TowerUnitSlotsByLevel = List("ts", List("", "TowerUnitSlotInfo"))
    TowerBonusInfoByLevel = List("tb", "TowerBonusLevelInfo")
    InfluenceRadiusFactor = Int("ir")
    MutationRequiredLevel = Map("r", Int(""))
    FortificationLevelInfos = Map("tf", List("", "TowerFortificationLevelInfo"))


class TowerUnitSlotInfo(Record):
    Id = Int("i")
    Price = Part("p", "Resources")


class TowerBonusLevelInfo(Record):
    DefencePercent = Int("d")
    AntigenLimit = Int("a")
    MaxAttackPowerInAntigen = Int("p")
    SignalPercent = Double("i")


class TowerFortificationLevelInfo(Record):
    Price = Part("t", "Resources")
    ConstructionSeconds = Double("u")
    DefenceTroopsBonusByGroupId = Map("d", Int(""))
    RequiredTowerLevel = Int("r")
    RequiredLevelFortifications = Map("l", Int(""))
