"""What players read about their battles."""

from ..fields import Date, Double, Field, Flag, Int, List, Long, Map, Part, Record


class BattleResult(Record):
    """As the player sees it: his own troops come first, whether he attacked or not."""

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


class RobberyResult(Record):
    Status = Int("s")
    Resources = Part("r", "Resources")


class IntelligenceResult(Record):
    Troops = Part("i", "Troops")
    Resources = Part("c", "Resources")


class RaidResult(Record):
    LocationStrengthLeft = Int("s")
    Kind = Int("k")
    ResourcesFound = Part("e", "Resources")
    ResourcesTaken = Part("r", "Resources")
    StoryId = Int("x", optional=True)
    StepId = Int("t", optional=True)


class GeneralsMonsterResult(Record):
    General = Part("g", "UserGeneralInfo")
    IsCrit = Flag("c")
    MonsterId = Long("m")
    MonsterType = Int("t")
    MonsterLevel = Int("l")
    MonsterHpInitial = Double("h")
    MonsterHpLeft = Double("s")
    Reward = Field("d")


class AllianceCityBattleFlagResult(Record):
    AttackerAllianceId = Long("a")
    TournamentId = Int("t")
    FlagsSnatched = List("f", "AllianceCityFlag")


class LightEffectItem(Record):
    TypeId = Int("t")
    OwnerUserId = Long("o")
    Until = Date("d")
    Power = Double("v")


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
    """Whether an ability of troops has worked this time."""

    SpecialAbilityTypeId = Int("a")
    AbilityActive = Flag("e")
    AbilityPower = Double("c")
    Probability = Double("p")
    AffectedTroopsTypeIds = List("t", Int(""))
