"""Records of things that a player owns besides the base: generals, gems, items of the hero, and buildings on the map.
Also records of the monsters that generals fight."""

from ..fields import Date, Double, Flag, Int, List, Long, Map, Part, Record, Span


class UserGeneralsData(Record):
    LastGeneralId = Long("l")
    CollectionSize = Int("s")
    CollectionExtendedTimes = Int("c")
    GeneralCollection = List("g", "UserGeneralInfo")
    CollectionSorting = Int("o")
    CurrentActiveGenerals = List("a", Long(""))
    EverAddedGenerals = Map("t", List("", Int("")))
    CompletedWizardPrototypes = List("w", Int(""))
    LastUsedGeneralsByUsageType = Map("u", Long(""))
    SectorElement = Int("e", optional=True)
    GeneralsRaidData = Part("r", "GeneralsRaidData")


class UserVantrelDataGeneral(Record):
    Id = Long("i")
    TypeId = Int("t")
    Rarity = Int("r")
    Element = Int("e")
    Rank = Int("k")
    AwakeningLevel = Int("a")
    Level = Int("l")
    SkillLevels = Map("s", Int(""))


class UserGeneralInfo(UserVantrelDataGeneral):
    Experience = Double("x")
    OriginalDeadFrom = Date("o")
    DeadFrom = Date("f")
    DeadUntil = Date("d")


class GeneralsRaidData(Record):
    LastTimeItemDroppedOnLocation = Map("r", Date(""))


class GeneralsSquad(Record):
    GeneralIds = List("g", Long(""))


class UserMonstersData(Record):
    LastMonsterId = Long("l")
    Monsters = List("m", "UserMonster")
    HighestLevelKilled = Int("h")
    EnergyPoints = Double("e")


class UserMonster(Record):
    Id = Long("i")
    Level = Int("l")
    HpLeft = Double("h")
    Position = Part("p", "MapPos")
    MonsterTypeId = Int("t")


class UserGemData(Record):
    NextObjectId = Long("n")
    Gems = List("g", "SceneObject")
    ActiveGems = List("a", "SceneObject")
    ActiveGemsCount = Int("s", optional=True)
    ActivatedSlots = List("l", Int(""))


class UserInventoryData(Record):
    InventoryItemsById = Map("r", "SceneObject")
    InventorySlotsById = Map("a", "UserInventorySlot")
    SealedItemDataById = Map("s", "SealedInventoryItemData")
    DustAmount = Double("d")
    NextInventoryItemId = Long("n")
    LastUnlockedSlotId = Int("l")
    GivenItemCount = Int("c")
    GivenItemCountToday = Int("g")
    LastGivenItemTime = Date("t")


class UserInventorySlot(Record):
    Id = Int("i")
    Locked = Flag("u")


class SealedInventoryItemData(Record):
    Rareness = Int("r")
    AffectedTroopsGroups = List("g", Int(""))


class ExternalSlotsData(Record):
    NextSlotId = Int("i")
    Slots = List("s", "ExternalSlot")
    BuildingsData = Part("b", "ExternalBuildingsData")
    AdditionalSlotsCount = Int("a")
    OccupiedAdditionalSlotsCount = Int("o")


class ExternalSlot(Record):
    Id = Int("i")
    Pos = Part("p", "MapPos")
    KindId = Int("t")
    IsAllocating = Flag("a")


class ExternalBuildingsData(Record):
    Screws = Double("s")
    NextBuildingId = Int("i")
    Buildings = List("b", "ExternalBuilding")


class ExternalBuilding(Record):
    Id = Int("i")
    SlotId = Int("s", optional=True)
    TypeId = Int("t")
    ConstructionInfo = Part("c", "ConstructionObjInfo")
    ConstructionLeftTime = Span("l")
    IsBroken = Flag("b")
    IsDeploying = Flag("d")
    UserPrizeFactory = Part("pf", "UserPrizeBonusFactory")
    ScrewsFactory = Part("sf", "ScrewsBonusFactory")


class BonusConstructionInfo(Record):
    StartTime = Date("s")
    FinishTime = Date("f")
    LeftTime = Span("l")


class ScrewsBonusFactory(Record):
    ProducedScrews = Int("s")
    ConstructionInfo = Part("c", "BonusConstructionInfo")


class UserPrizeBonusFactory(Record):
    ProducedPrizes = List("p", "UserPrize")
    ConstructionInfo = Part("c", "BonusConstructionInfo")


class UserCharacterData(Record):
    TypeId = Int("r")


class UserDailyRewardData(Record):
    CurrentProgramType = Int("t")
    CurrentProgramStartDate = Date("l")
    PrizeReceivedDates = List("d", Date(""))


class UserLoyaltyProgramData(Record):
    DaysWithPrize = List("p", Flag(""))
    CurrentLoyaltyProgramDay = Int("d")
    ViewedLoyaltyData = Flag("v")
