"""The types of generals, gems and other things that a player can own, with their levels."""

from ..fields import Double, Flag, Int, List, Map, Part, Record, Span


class StaticGeneralsData(Record):
    GeneralTypeInfos = Map("g", "GeneralTypeInfo")
    GeneralsTypesGroups = Map("l", Int(""))
    Power = Map("r", Map("", Map("", Map("", "GeneralLevelInfo"))))
    MinCollectionSize = Int("c")
    MaxActiveGeneralsCount = Int("a")
    MaxAwakeningLevel = Int("w")
    MaxFeedingVictimsCount = Int("v")
    MaxSkillPointsCanBeDistributed = Int("d")
    MaxLevelWithoutAwakening = Int("t")
    MaxScrollsOfType = Int("s")
    MaxGeneralsByUserOnTarget = Int("b")
    MaxGeneralsPerCooperativeAttackSlot = Int("ca")
    GeneralsSpeed = Double("m")
    ElementDominationFactor = Double("e")
    SkillsSharpeningByLevel = Map("h", Double(""))
    RankInfos = Map("p", "GeneralRankInfo")
    AwakeningBonusByLevel = Map("f", Double(""))
    GeneralCollectionSlotPrices = List("j", "Resources")
    SlotsOpeningCount = Int("k")


class GeneralTypeInfo(Record):
    Type = Int("t")
    SkillTypes = List("s", Int(""))
    UsageInfo = Part("u", "GeneralUsageInfo")
    VisualData = Part("v", "GeneralVisualData")


class GeneralUsageInfo(Record):
    SectorUsage = Part("s", "UsageInSector")
    BattleUsage = Part("b", "UsageInBattle")


class UsageInSector(Record):
    pass


class UsageInBattle(Record):
    CanParticipateCooperativeAttack = Flag("c")
    ValidTargets = List("t", Int(""))
    ValidOrders = List("o", Int(""))


class GeneralVisualData(Record):
    Name = Part("n", "LocalizedText")
    SpecializationName = Part("s", "LocalizedText")


class GeneralLevelInfo(Record):
    GeneralExperienceNeededForNextLevel = Double("e")
    SkillPowers = List("p", Double(""))
    AttackPower = Double("a")
    NeedsAwakening = Flag("w")
    CritChance = Double("c")


class GeneralRankInfo(Record):
    ExperienceGained = Double("e")
    FeedingPrice = Part("r", "Resources")
    FreezingTime = Span("f")
    RevivePrice = Part("h", "Resources")
    MaxLevelReward = Part("l", "Resources")


class StaticMonsterData(Record):
    LevelInfos = List("l", "MonsterLevelInfo")
    MaxEnergyPoints = Int("e")
    EnergyRefillPrice = Part("x", "Resources")
    EnergyPerHour = Double("m")
    MonsterHitPrice = Int("h")
    UnitsMovingOnMonsterLimit = Int("u")
    MonsterTypes = Map("v", "MonsterVisualData")


class MonsterLevelInfo(Record):
    MonsterHitPoints = Double("h")
    GeneralExperience = Double("e")


class MonsterVisualData(Record):
    MonsterName = Part("n", "LocalizedText")


class GemTypeInfo(Record):
    AffectedTypes = List("a", Int(""))
    LevelInfos = List("li", "GemLevelInfo")


class GemLevelInfo(Record):
    Bonus = Part("b", "GemBonus")


class GemBonus(Record):
    AttackBonus = Double("a")
    DefenceInfantryBonus = Double("i")
    DefenceArmouredBonus = Double("r")
    DefenceArtilleryBonus = Double("t")
    DefenceAerospaceBonus = Double("s")


class StaticInventoryData(Record):
    InventorySlots = List("is", "InventorySlotInfo")
    InventoryItemById = Map("ii", "SceneObjectType")


class InventorySlotInfo(Record):
    Id = Int("i")
    Kind = Int("k")
    Price = Part("p", "Resources")
    InventoryItemGroups = List("g", Int(""))


class InventoryItemTypeInfo(Record):
    LevelInfos = List("li", "InventoryItemLevelInfo")
    Rareness = Int("r")
    Group = Int("g")
    AffectedTroopsTypeIds = List("a", Int(""))
    AffectedTroopsGroups = List("f", Int(""))
    RequiredTier = Int("rs", optional=True)
    RequiredRaidLocationMinLevel = Int("m", optional=True)
    MinBaseAttackBonus = Double("ma")
    MaxBaseAttackBonus = Double("mx", optional=True)
    MinBaseDefenceBonus = Double("md")
    MaxBaseDefenceBonus = Double("xd", optional=True)


class InventoryItemLevelInfo(Record):
    AttackBonus = Double("a")
    DefenceBonus = Double("d")
    DismantlingDustAmount = Double("sb")


class StaticExternalSlotsData(Record):
    BuildingTypes = List("b", "ExternalBuildingType")


class ExternalBuildingType(Record):
    Name = Part("n", "LocalizedText")
    Description = Part("d", "LocalizedText")
    ExtendedDescription = Part("e", "LocalizedText")
    TypeId = Int("t")
    UserLevelRequired = Int("r")
    LevelInfos = List("l", "ExternalBuildingLevelInfo")


class ExternalBuildingLevelInfo(Record):
    RequiredObjects = List("r", "RequiredObject")
    ConstructionMinutes = Double("c")
    Price = Part("p", "ExternalBuildingPrice")
    ScrewsForDestruction = Double("d")
    ReviveMinutes = Double("m")
    TroopsBonus = Part("t", "ExternalBuildingTroopsBonus")
    PrizeBonus = Part("b", "ExternalBuildingPrizeBonus")
    Resources = Part("s", "Resources")
    RobotInfo = Part("w", "RobotInfo")


class ExternalBuildingPrice(Record):
    Screws = Double("s")
    Resources = Part("r", "Resources")


class ExternalBuildingPrizeBonus(Record):
    Prize = Part("u", "UserPrize")
    CountLimit = Int("l", optional=True)
    ConstructionMinutes = Double("m")


class ExternalBuildingTroopsBonus(Record):
    AttackBonus = Map("a", Int(""))
    DefenceBonus = Map("d", Int(""))
    SpeedBonus = Map("s", Int(""))


class RobotInfo(Record):
    TroopsTypeId = Int("t")
    DefensiveBonus = Double("d")


class StaticCharacterData(Record):
    Characters = List("c", "CharacterInfo")


class CharacterInfo(Record):
    Id = Int("i")
    CharacterRace = Int("r")
    CharacterGender = Int("g")
    Price = Part("p", "Resources")
    Name = Part("n", "LocalizedText")
    Description = Part("d", "LocalizedText")
    TroopsAttackBonus = Map("a", Double(""))
    TroopsDefBonus = Map("b", Double(""))
    TroopsMoveSpeedBonus = Map("z", Double(""))
    TroopsConstructionSpeedBonus = Map("c", Double(""))
