"""The dragon and its abilities."""

from ..fields import Date, Double, Flag, Int, List, Long, Map, Part, Record, String


class UserDragonData(Record):
    DragonPoints = Double("p")
    DragonName = String("n")
    RenameCount = Int("l")
    Resources = Part("d", "DragonResources")
    MonsterId = Int("w")
    HitsCount = Int("h")
    LastRefreshTime = Date("e")
    HitsRefreshTime = Date("j")
    MonsterHitsList = List("o", "Hit")
    MonsterMaxHealth = Double("g")
    TodayFightsCount = Int("f")
    Abilities = List("a", "Ability")
    SelectedAbilitiesLevelById = Map("q", Int(""))
    ActivationFinishTime = Date("t")
    MaxActiveAbilities = Int("m")
    TodayActivationCount = Int("c")
    RefreshHitsAcceleration = Double("r")
    ResearchAcceleration = Double("s")


class Ability(Record):
    TypeId = Int("t")
    ConstructionInfo = Part("c", "ConstructionObjInfo")


class Hit(Record):
    Used = Flag("u")
    Damage = Double("d")
    Points = Double("p")


class DragonResources(Record):
    Jade = Double("j")
    Ruby = Double("r")
    Opal = Double("o")


class StaticDragonAbilitiesData(Record):
    AbilityTypes = List("s", "AbilityType")
    PointsDiscardPriceByAttempt = List("d", "Resources")
    AbilityPointsPerLevel = Map("p", Int(""))
    AffectedTroopsTypesByEffect = Map("t", List("", Int("")))
    TreeData = List("a", "TreeElement")


class AbilityType(Record):
    Id = Int("i")
    Name = Part("n", "LocalizedText")
    Description = Part("d", "LocalizedText")
    RequiredAbilities = List("r", "RequiredAbility")
    EffectTypeId = Int("e")
    GroupId = Int("g")
    TreeId = Int("t")
    LevelInfos = List("l", "AbilityTypeLevelInfo")
    HidesByAbilityId = Int("h", optional=True)


class AbilityTypeLevelInfo(Record):
    ImprovementSeconds = Double("s")
    ImprovementPrice = Part("i", "AbilityImprovementPrice")
    ActivationPrice = Part("a", "DragonResources")
    Bonus = Part("b", "AbilityBonus")


class AbilityImprovementPrice(Record):
    DragonPoints = Double("p")
    Resources = Part("r", "Resources")
    DragonResources = Part("d", "DragonResources")


class AbilityBonus(Record):
    Experience = Long("e")
    EffectValue = Double("v")
    Troops = Part("t", "Troops")


class RequiredAbility(Record):
    AbilityTypeId = Int("i")
    RequiredLevel = Int("l")
