"""The black market: what it sells, and what travels when the player buys or uses it."""

from ..fields import Date, Double, Enum, Field, Flag, Int, List, Long, Map, Part, Record, Span, String
from .enums import BlackMarketItemId, Effect, ObjectTypeId


class StaticBlackMarketData(Record):
    Items = List("i", "BlackMarketItem")
    StaticBonusPacks = Map("fp", "UserPrize")
    PriceByTechnologyId = Map("t", Int(""))
    TroopsTypes = List("a", "BlackMarketTroopsType")
    TroopsPurchasesDailyLimit = Int("tc")
    StrategyTroopsPurchasesDailyLimit = Int("sc")
    StrategyTroopsMinimalUserLevel = Int("ls")
    DrawingsPurchasesDailyLimit = Int("dc")
    CaravansCapacityBoosts = List("cc", "CaravansCapacityBoostType")
    ExtraFavoriteUsersBoosts = List("eu", "ExtraFavoriteUsersBoostType")
    SkillPointBlackCrystalPrice = Int("s")


class BlackMarketTroopsType(Record):
    TroopsTypeId = Enum("t", ObjectTypeId)
    MinCount = Long("m")
    MaxCount = Long("c")
    Price = Part("p", "Resources")
    SaleToDateTime = Date("s")
    SaleProhibited = Flag("h")


class CaravansCapacityBoostType(Record):
    TypeId = Int("i")
    Price = Part("r", "Resources")
    BoostValue = Int("b")


class ExtraFavoriteUsersBoostType(Record):
    TypeId = Int("i")
    Price = Part("r", "Resources")
    BoostValue = Int("b")


class BlackMarketItem(Record):
    """An item of the black market. It has only one of the records with the ending `Data`, which decides what the item
    does."""

    needed = ("Id", "Name")

    Id = Enum("i", BlackMarketItemId)
    Price = Part("p", "Resources")
    Name = Part("l", "LocalizedText")
    Description = Part("ld", "LocalizedText")
    IconUrl = String("u")
    LifeTime = Span("h")
    PurchaseLimit = Int("m")
    SaleProhibited = Flag("sp")
    ActivateImmediately = Flag("ia")
    IsComplex = Flag("j")
    ResourcesData = Part("r", "ResourceData")
    PackData = Part("k", "BlackMarketPackData")
    ConstructionPointsData = Part("q", "ConstructionPointsData")
    ResourcesBoostData = Part("n", "ResourceBoostData")
    ResourceConsumptionData = Part("z", "ResourceBoostData")
    BoostData = Part("b", "BoostData")
    UpdateSectorData = Part("s", "UpdateSectorData")
    ConstructionWorkersData = Part("w", "ConstructionWorkerData")
    ResearcherData = Part("ar", "ResearcherData")
    EffectData = Part("ed", "EffectInfo")
    SectorTeleportData = Part("x", "SectorTeleportData")
    ChestData = Part("c", "ChestData")
    GemRemovalData = Part("g", "GemRemovalData")
    InventoryKeyData = Part("e", "InventoryKeyData")
    InventoryItemData = Part("y", "InventoryItemData")
    GeneralReviveBoostData = Part("gb", "GeneralReviveBoostData")
    TemporarySkinData = Part("ts", "TemporarySkin")
    BoostTowerUpgradeData = Part("bt", "BoostTowerUpgradeData")
    CoopAttackSlotOpeningData = Field("so")
    CoopAttackOffenceBonusData = Part("co", "CooperativeAttackOffenceBonusData")
    VipActivatorData = Part("a", "VipActivatorData")
    VipPointsData = Part("v", "VipPointsData")
    StaticBonusPackData = Part("f", "StaticBonusPackData")
    BluelightBonusData = Part("bb", "BluelightBonusData")
    RaidLocationsBonusData = List("rl", "RaidLocationBonusData")
    InventoryItemDestroyerData = Part("ad", "InventoryItemDestroyer")
    ExternalBuildingPrizeData = Part("ep", "ExternalBuildingPrizeData")
    AdditionalExternalSlotsData = Part("es", "AdditionalExternalSlotsData")
    LevelUpPointsData = Part("lu", "LevelUpPointsData")
    DustBonusData = Part("dp", "DustBonusData")
    GeneralsEnergyRefillData = Field("ge")
    GeneralScrollData = Part("gd", "GeneralScrollData")
    GeneralSkillImprovementData = Part("gs", "GeneralSkillImprovementData")
    GachaChestData = Part("gc", "GachaChestData")
    SlotActivatorData = Field("t")
    DiscardSkillsData = Field("d")
    RedistributeTroopsTierUpgradePointsData = Field("rp")
    PeriodicQuestData = Part("pq", "PeriodicQuestBlackMarketData")
    CancelUnitData = Field("ct")
    ResetDaily = Part("rd", "ResetDailyData")
    AllianceCityTeleportData = Field("at")
    SubscriptionBonusData = Field("sb")


class EffectInfo(Record):
    """An effect on the player for a limited time."""

    TypeId = Enum("e", Effect)
    TimeSeconds = Double("d")
    Power = Double("p", optional=True)
    AutoRemove = Flag("r")
    TargetType = Int("t")
    PeriodicAction = Part("a", "EffectPeriodicActionInfo")
    ActivationInRowLimit = Int("c", optional=True)
    EffectSource = Int("o", optional=True)
    ParallelUsage = Int("m", optional=True)
    RequiredMinUserLevel = Int("i", optional=True)


class EffectPeriodicActionInfo(Record):
    Period = Span("p")
    TroopsAction = Part("t", "EffectPeriodicActionTroops")


class EffectPeriodicActionTroops(Record):
    ActionTypeId = Int("a")
    Troops = Part("t", "Troops")


class ChestData(Record):
    """A chest with gems of some levels."""

    GemLevelFrom = Int("f")
    GemLevelTo = Int("t")
    GemCount = Int("c")


class GemRemovalData(Record):
    GemLevelFrom = Int("f")
    GemLevelTo = Int("t")


class GachaChestData(Record):
    GachaChestTypeId = Int("i")


class StaticBonusPackData(Record):
    PackId = Int("i")


class BluelightBonusData(Record):
    Prize = Part("p", "UserPrize")
    PriceCrystals = Int("c")


class BlackMarketPackData(Record):
    """Items that some upgrades need besides resources."""

    Type = Int("t")
    ItemCount = Int("c")


class ConstructionPointsData(Record):
    ConstructionPoints = Int("a")


class AdditionalExternalSlotsData(Record):
    Count = Int("c")


class ExternalBuildingPrizeData(Record):
    Screws = Double("s")


class DustBonusData(Record):
    Amount = Double("d")


class LevelUpPointsData(Record):
    LevelUpPoints = Int("p")


class VipPointsData(Record):
    Points = Int("p")


class VipActivatorData(Record):
    DurationSeconds = Double("d")
    MinLevel = Int("l", optional=True)
    MaxLevel = Int("h", optional=True)


class InventoryKeyData(Record):
    RequiredTechnology = Int("t")
    Rareness = Int("r")
    Count = Int("c")


class InventoryItemData(Record):
    RequiredTechnology = Int("t")
    Rareness = Int("r")
    Count = Int("c")


class InventoryItemDestroyer(Record):
    Duration = Span("d")


class BoostTowerUpgradeData(Record):
    """Shortens the upgrade of a tower by some seconds or by a part of the remaining time."""

    IsFactor = Flag("t")
    BoostValue = Double("v")


class CooperativeAttackOffenceBonusData(Record):
    Power = Double("p")


class SectorTeleportData(Record):
    Random = Flag("r")


class RaidLocationBonusData(Record):
    KindId = Int("k")
    Count = Int("c")
    Layer = Int("l")


class PeriodicQuestBlackMarketData(Record):
    GroupId = Int("g")


class ResetDailyData(Record):
    DailyQuestKind = Int("k")


class GeneralSkillImprovementData(Record):
    MaxRarity = Int("r")


class GeneralReviveBoostData(Record):
    TimeSeconds = Double("d")


class GeneralScrollData(Record):
    MinRarity = Int("n")
    MaxRarity = Int("x")


class TemporarySkin(Record):
    """A skin of the player's base that lasts as long as its effect."""

    SkinTemplateId = Int("a")
    SkinTypeId = Int("i")
    Price = Part("p", "Resources")
    SkinEffectInfo = Part("c", "EffectInfo")
    AdditionalEffectInfos = List("e", "EffectInfo")


class SectorSkinType(Record):
    """A skin of the player's base on the map."""

    Id = Int("i")
    NameLocalized = Part("m", "LocalizedText")
    Price = Part("p", "Resources")
    DefenceBonusPoints = Int("d")
    DateExpires = Date("de")


class ResourceData(Record):
    Resources = Part("r", "Resources")
    FromLevel = Int("f")
    ToLevel = Int("t")


class ResourceBoostData(Record):
    """Raises the production of resources. The amounts are percentages."""

    Resources = Part("r", "Resources")
    DurationSeconds = Double("d")


class BoostData(Record):
    """Shortens a construction or a research."""

    TimeSeconds = Double("d")
    TimeFactor = Double("p")
    ApplicableForSupportTroops = Flag("s")
    ApplicableForTroops = Flag("t")
    ApplicableForLayer = Int("f")


class UpdateSectorData(Record):
    Type = Int("t")


class ConstructionWorkerData(Record):
    Duration = Span("a")


class ResearcherData(Record):
    Duration = Span("d")


class UserBmiData(Record):
    TypeId = Int("i")
    ExpiryDate = Date("t")


class BuyItemInput(Record):
    always = ("TypeId", "Activate", "Count")

    TypeId = Int("i")
    Activate = Flag("b")
    Count = Int("c")


class BuyItemOutput(Record):
    Price = Part("p", "Resources")
    ActivateResult = Part("r", "ActivateResult")


class ActivateResult(Record):
    """The results of using an item that the client can't compute."""

    MiningBoostActivationResult = Part("b", "MiningBoostActivationResult")
    ChestActivationResult = Part("c", "ChestActivationResult")
    GeneralScrollActivationResult = Part("g", "GeneralScrollActivationResult")
    SubscriptionBonusActivationResult = Part("s", "UserPrize")


class MiningBoostActivationResult(Record):
    Until = Date("u")


class ChestActivationResult(Record):
    Gems = List("g", "SceneObject")


class GeneralScrollActivationResult(Record):
    GeneralInfo = Part("g", "UserGeneralInfo")


class ActivateItemInput(Record):
    always = ("TypeId", "ActivateAll")

    TypeId = Int("i")
    ActivateAll = Flag("l")
    Count = Int("c")


class ActivateItemOutput(ActivateResult):
    Count = Int("a", optional=True)


class ExpiredItemsOutput(Record):
    RemovedItems = List("z", "UserBmiData")


class GachaChestItem(Record):
    """A chest of the clan, and what was in it."""

    Id = Int("n")
    GachaChestId = Int("a")
    Reward = Part("p", "UserPrize")


class OpenChestInput(Record):
    BmiData = Part("b", "UserBmiData")
    OpenAll = Flag("a")


class OpenedChests(Record):
    OpenedChests = List("r", "GachaChestItem")


class OpenChestOutput(Record):
    GachaChestActivationResult = Part("h", "OpenedChests")


class ExpiredChestsOutput(Record):
    ExpiredGcItems = List("c", "GachaChestItem")
    RemovedBmItems = List("i", "UserBmiData")


class RemoveChestInput(Record):
    ChestId = Int("i", optional=True)
    RemoveAll = Flag("a")


class BuyOfferInput(Record):
    """The purchase of an object. The position is for buildings, which aren't sold this way here."""

    always = ("TypeId", "Number")

    TypeId = Enum("i", ObjectTypeId)
    Number = Int("n")
    XPos = Int("x")
    YPos = Int("y")
    IsMirrored = Flag("m")
    SlotId = Int("s")


class KindOfBoostInput(Record):
    always = ("BoostId",)

    BoostId = Int("i")


class DaysInput(Record):
    Days = List("d", Int(""))


class GiveLoyaltyProgramPrizeOutput(Record):
    Resources = Part("r", "Resources")
    Experience = Long("e")
    SkillPoints = Int("s")
    UserBoughtItems = Map("b", Int(""))
    MiningBoosts = List("m", "ResourceMiningBoost")


class TrackNewDayOutput(Record):
    PrizeGiven = Flag("g")


class ActivateTemporarySkinInput(Record):
    SkinTemplateId = Int("i")


class ActivateTemporarySkinOutput(Record):
    ActivatedEffects = List("e", "EffectItem")


class UserSubscriptionData(Record):
    CurrentSubscription = Part("s", "Subscription")


class Subscription(Record):
    """A subscription that the player has bought."""

    SubscriptionId = Int("i")
    NextSubscriptionId = Int("j", optional=True)
    IsActive = Flag("a")
    SubscriptionType = Int("s")
    BuyDate = Date("b")
    ExpirationDate = Date("e")
    SuspensionReason = Int("r", optional=True)
    TransactionId = String("t")
    RefundTime = Date("f")
    PurchasingPlatformId = Int("p")
    InsuranceLimit = Double("l")
    InsuranceUsed = Double("u")
    BonusesExpirationTime = Date("x")
