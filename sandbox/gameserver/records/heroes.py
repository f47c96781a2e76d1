"""Effects, gems, generals, the inventory, the dragon, the hospital, skills and wisdom: what travels when the player
uses them."""

from ..fields import Date, Double, Flag, Int, List, Long, Map, Part, Record, String


class ActivateEffectItemInput(Record):
    always = ("TypeId", "TargetUserId")

    TypeId = Int("i")
    TargetUserId = Long("t")
    ProlongEffectId = Long("p", optional=True)


class ActivateGemInput(Record):
    always = ("GemId", "SlotId")

    GemId = Long("g")
    SlotId = Int("s")


class ActivateGeneralInput(Record):
    GeneralToActivate = Long("i", optional=True)
    GeneralToDeactivate = Long("d", optional=True)


class RevivalInput(Record):
    always = ("GeneralId",)

    GeneralId = Long("g")
    ItemId = Int("b")
    Count = Int("c")


class SendGeneralToMonsterInput(Record):
    always = ("GeneralId", "MonsterId")

    GeneralId = Long("g")
    MonsterId = Long("m")


class MoveInventoryItemInput(Record):
    always = ("InventoryItemId", "TargetInventorySlotId")

    InventoryItemId = Long("i")
    TargetInventorySlotId = Int("s")


class ReorderInventoryInput(Record):
    InventorySlotByItem = Map("i", Int(""))


class InventoryItemInput(Record):
    always = ("InventoryItemId",)

    InventoryItemId = Long("i")


class SwapInventoryItemsInput(Record):
    always = ("ActiveItemId", "StorageItemId")

    ActiveItemId = Int("i")
    StorageItemId = Int("s")


class DismantleInventoryItemOutput(Record):
    DustAmount = Double("d")
    FinishTime = Date("t")


class UpgradeInventoryItemOutput(Record):
    DustPrice = Double("d")
    FinishTime = Date("t")


class UnsealInventoryItemOutput(Record):
    TypeId = Int("i")
    BaseAttackBonus = Double("a")
    BaseDefenceBonus = Double("d")


class ImproveAbilityInput(Record):
    always = ("AbilityTypeId", "Instant")

    AbilityTypeId = Int("i")
    Instant = Flag("b")


class AbilityInput(Record):
    always = ("AbilityTypeId",)

    AbilityTypeId = Int("a")


class SaveAbilitiesInput(Record):
    AbilitiesIds = List("i", Int(""))


class RenameDragonInput(Record):
    Name = String("n")


class ImproveSkillInput(Record):
    always = ("SkillTypeId",)

    SkillTypeId = Int("i")


class StartHealingInput(Record):
    always = ("Instant",)
    needed = ("Troops",)

    Troops = Part("t", "Troops")
    Instant = Flag("i")


class WisdomSkillInput(Record):
    always = ("SkillId",)

    SkillId = Int("i")

class RemoveGemInput(Record):
    always = ("GemId", "ItemId")

    GemId = Long("g")
    ItemId = Int("i")

class BreakGemInput(Record):
    always = ("GemId",)

    GemId = Long("i")

class BuyGemSlotInput(Record):
    always = ("SlotId",)

    SlotId = Int("i")

class UpgradeGemInput(Record):
    GemIds = List("g", Long(""))

class FeedGeneralInput(Record):
    """The input for feeding a general with others, and for raising its rank."""

    always = ("PredatorId",)

    PredatorId = Long("p")
    Victims = List("v", Long(""))

class AwakenGeneralInput(Record):
    always = ("PredatorId", "VictimId")

    PredatorId = Long("p")
    VictimId = Long("v")

class ImproveGeneralSkillInput(Record):
    always = ("GeneralId", "ItemId")

    GeneralId = Long("g")
    ItemId = Int("i")

class ReviveGeneralInput(Record):
    always = ("GeneralId",)

    GeneralId = Long("g")

class DiscardPointsInput(Record):
    PointsBySkillTypeId = Map("i", Int(""))


class GeneralsByUserInput(Record):
    GeneralIdsByUser = Map("g", List("", Long("")))


class StaticSkillData(Record):
    """The settings of skills. `SkillPointsPerLevel` has the points for each new level of the player. Each key is the
    last level that brings this number."""

    SkillTypes = List("s", "SkillType")
    SkillPointsForRaidLocationLevel = Int("r")
    PointsDiscardPriceByAttempt = List("d", "Resources")
    SkillPointsPerLevel = Map("p", Int(""))


class SkillType(Record):
    Id = Int("i")
    Name = Part("n", "LocalizedText")
    IconUrl = String("u")
    EngineIcon = String("ui")
    X = Int("x")
    Y = Int("y")
    RequiredSkills = List("r", "RequiredSkill")
    EffectTypeId = Int("e")
    LevelInfos = List("l", "SkillLevelInfo")
    AffectedTypes = List("t", Int(""))


class RequiredSkill(Record):
    SkillTypeId = Int("i")
    RequiredLevel = Int("l")


class SkillLevelInfo(Record):
    EffectValue = Double("v")
    ImprovementSeconds = Long("t")


class ImproveSkillOutput(Record):
    Skill = Part("s", "Skill")


class DiscardPointsOutput(Record):
    Price = Part("p", "Resources")


class DiscardPointsByItemOutput(Record):
    RemovedItem = Part("ri", "UserBmiData")


class StaticWisdomSkillsData(Record):
    WisdomSkillTree = Map("t", "WisdomLevel")


class WisdomLevel(Record):
    """A level of wisdom. The player chooses one of its skills and can buy another one."""

    Skills = List("w", "WisdomSkill")
    WisdomPointsToAchieve = Long("p")
    Price = Part("r", "Resources")


class WisdomSkill(Record):
    Id = Int("i")
    ProvidedBonuses = List("b", "WisdomSkillBonusInfo")
    VisualData = Part("v", "WisdomSkillVisualData")


class WisdomSkillBonusInfo(Record):
    Type = Int("t")
    Percents = Double("p")


class WisdomSkillVisualData(Record):
    Description = Part("d", "LocalizedText")


class UserWisdomSkillsData(Record):
    CurrentWisdomLevel = Int("l")
    WisdomPoints = Long("w")
    ActiveWisdomSkills = List("s", "UserWisdomSkill")


class UserWisdomSkill(Record):
    Id = Int("i")
