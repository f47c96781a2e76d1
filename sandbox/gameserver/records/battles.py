"""Reports about battles."""

from ..fields import Date, Double, Field, Flag, Int, List, Long, Map, Part, Record


class BattleResult(Record):
    """The result of a battle as the player sees it. The player's own troops come first, even if the other side
    attacked."""

    Time = Date("t")
    SectorUserId = Long("s")
    SectorTypeId = Int("h")
    AttackerUserId = Long("a")
    DefenderUserId = Long("d")
    AttackerTroopsOrder = Int("o")
    AttackerWon = Flag("w")
    TroopsInitial = Part("i", "Troops")
    TroopsLosses = Part("l", "Troops")
    OpponentTroopsInitial = Part("n", "Troops")
    OpponentTroopsLosses = Part("p", "Troops")
    Experience = Int("e")
    RobberyResult = Part("b", "RobberyResult")
    IntelligenceResult = Part("g", "IntelligenceResult")
    RaidResult = Part("c", "RaidResult")
    MonsterResult = Part("mr", "GeneralsMonsterResult")
    AllianceCityFlagResult = Part("fr", "AllianceCityBattleFlagResult")
    DefenderEffectsByUserId = Map("df", List("", "LightEffectItem"))
    AttackerTroopsTiersInfosByUser = Map("at", List("", "TroopsTierBattleInfo"))
    DefenderTroopsTiersInfosByUser = Map("dt", List("", "TroopsTierBattleInfo"))
    OwnSpecialAbilities = List("aa", "SpecialAbilityBattleInfo")
    AttackerAllianceId = Long("m", optional=True)
    AttackerUserAllianceRankId = Int("q", optional=True)
    DefenderAllianceId = Long("z", optional=True)
    AttackerElement = Int("ae", optional=True)
    DefenderElement = Int("de", optional=True)
    HiddenRecon = Flag("hr")
    HiddenMissileAttack = Flag("sa")
    IsSectorProtection = Flag("sp")
    RefUserId = Long("r")
    GeneralsInitial = List("gi", "UserVantrelDataGeneral")
    GeneralsLosses = List("gl", "UserVantrelDataGeneral")
    FriendlyElementPresence = Field("ep")
    NewExperience = Long("u")
    BonusExperience = Long("be")
    WisdomPoints = Long("wp", optional=True)
    BonusWisdomPoints = Long("bw", optional=True)
    RatingPoints = Long("v")
    RatingPointsAttacker = Long("ra")
    RatingPointsDefender = Long("rd")
    RatingPointsRobber = Long("rr")
    RatingPointsOccupant = Long("ro")
    RatingPointsRaids = Long("rl")
    RatingPointsAllianceWars = Long("rw")
    RatingPointsAllianceChallenges = Long("rc")
    RatingPointsFutureRaids = Long("fl")
    PvPPoints = Long("pv")
    Percentage = Long("pr")
    FriendlyTroopsInitial = Part("f", "Troops")
    FriendlyTroopsLosses = Part("y", "Troops")
    OpponentGeneralsInitial = List("ogi", "UserVantrelDataGeneral")
    OpponentGeneralsLosses = List("ogl", "UserVantrelDataGeneral")
    AntigenGained = Double("x", optional=True)
    Supporters = Field("j")
    StatisticsByTournament = List("ts", "TournamentStatistics")
    AttackerEffectsByUserId = Field("af")
    AllianceCityInfo = Part("ci", "AllianceCityBattleInfo")
    DestroyedFortificationLevelByTypeId = Field("tf")
    ExternalSlotResult = Part("es", "ExternalSlotResult")
    EnemiesSpecialAbilities = Field("ab")


class AllianceCityBattleInfo(Record):
    CityId = Long("i")
    Downgraded = Flag("d")
    NewLevel = Int("l")


class ExternalSlotResult(Record):
    SlotId = Int("i")
    BuildingTypeId = Int("b")
    Level = Int("l")
    ScrewsForDestruction = Double("s", optional=True)
    TroopsInSlot = Part("t", "Troops")


SUCCESS = 0  # the status of each robbery in a report


class RobberyResult(Record):
    Status = Int("s")
    Resources = Part("r", "Resources")
    BonusResources = Part("b", "Resources")


class IntelligenceResult(Record):
    Troops = Part("i", "Troops")
    Resources = Part("c", "Resources")
    ElementsPresence = Field("g")
    TowerFortificationsLevelByTypeId = Field("f")
    Unprotected = Part("u", "Resources")


class RaidResult(Record):
    LocationStrengthLeft = Int("s")
    Kind = Int("k")
    ResourcesFound = Part("e", "Resources")
    ResourcesTaken = Part("r", "Resources")
    StoryId = Int("x", optional=True)
    StepId = Int("t", optional=True)
    DrawingParts = List("d", "DrawingPart")
    Troops = Part("f", "Troops")
    BlackMarketItems = Field("i")
    QuestPrototypeId = Int("q")
    UserLeague = Int("l")
    QuestBonus = Long("g")
    SkillPoints = Int("p", optional=True)
    AStrength = Double("a")
    AStrengthTotal = Double("y")


class GeneralsMonsterResult(Record):
    General = Part("g", "UserGeneralInfo")
    IsCrit = Flag("c")
    MonsterId = Long("m")
    MonsterType = Int("t")
    MonsterLevel = Int("l")
    MonsterHpInitial = Double("h")
    MonsterHpLeft = Double("s")
    Reward = Part("d", "GeneralReward")


class AllianceCityBattleFlagResult(Record):
    AttackerAllianceId = Long("a")
    TournamentId = Int("t")
    FlagsSnatched = List("f", "AllianceCityFlag")


class LightEffectItem(Record):
    TypeId = Int("t")
    OwnerUserId = Long("o")
    Until = Date("d")
    Power = Double("v")
    Source = Int("s", optional=True)
    SourceItemId = Int("i", optional=True)
    UsageCount = Int("u", optional=True)
    PeriodicAction = Field("p")


class TroopsTierBattleInfo(Record):
    TierId = Int("i")
    Level = Int("l")
    Experience = Double("e")
    TroopsExperience = List("u", "TroopsExperience")
    ExperienceTierTotalBefore = Double("b")
    ExperienceTierTotalAfter = Double("t")


class TroopsExperience(Record):
    TypeId = Int("t")
    Experience = Double("e")


class SpecialAbilityBattleInfo(Record):
    """A special ability of troops, and whether it has worked in this battle."""

    SpecialAbilityTypeId = Int("a")
    AbilityActive = Flag("e")
    AbilityPower = Double("c")
    Probability = Double("p")
    AffectedTroopsTypeIds = List("t", Int(""))
