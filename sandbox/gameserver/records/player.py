"""The player's state, as the game server holds it and sends it to the client."""

from ..fields import Date, Double, Enum, Field, Flag, Int, List, Long, Map, Part, Record, Span, String
from .enums import (
    AdviserTypeId, AllianceMemberRankId, BlackMarketItemId, BoostTypeId, MapStateId, MessageTypeId, ObjectTypeId,
    ResourceTypeId, SceneLayer, TroopsGroupId)


class User(Record):
    Id = Long("i")
    DwhUserId = Long("d")
    SocialData = Part("s", "UserSocialData")
    GameData = Part("g", "UserGameData")


class UserSocialData(Record):
    SocialId = String("i")
    ProfileUrl = String("s")
    FullName = String("n")
    PhotoUrl = String("u")
    Sex = String("x")
    Locale = String("l")
    CustomData = String("d")
    HashedId = String("h")
    IsApproved = Flag("a")
    FacebookEmail = String("fem")
    PaymentTestGroup = Int("tg")
    FacebookId = String("f")
    OrvandiGlobalId = Long("gi")
    SocialEmail = String("se")
    IncognitoMode = Flag("im")
    IsNppAvailable = Flag("np")
    FbPermissions = List("p", String(""))
    AuthTransparentData = String("atd")
    AppleId = String("aid")
    AppleEmail = String("aem")
    ViberId = String("v")


class UserGameData(Record):
    Revision = Long("r")
    NormalizationTime = Date("t")
    Account = Part("a", "UserAccount")
    MapPos = Part("map", "MapPos")
    MapStateId = Enum("ms", MapStateId)
    ChangingToMapPos = Part("map2", "MapPos")
    MapData = Field("ud")
    CommonData = Part("cd", "UserCommonData")
    MessageData = Part("md", "UserMessageData")
    Sector = Part("sd", "Sector")
    TroopsData = Part("td", "UserTroopsData")
    TradingCenter = Part("rd", "TradingCenter")
    TechnologyCenter = Part("hd", "TechnologyCenter")
    DefenseCenterData = Part("dc", "DefenseCenterData")
    DrawingArchive = Part("dd", "DrawingArchive")
    WorldData = Part("wd", "UserWorldData")
    ConstructionData = Part("ad", "ConstructionData")
    KnownUsersData = Part("ku", "KnownUsersData")
    StatsData = Part("pd", "UserStatsData")
    CitySkinsData = Part("sk", "CitySkinsData")
    CyborgData = Field("xd")
    AllianceData = Part("aa", "UserAllianceData")
    QuestData = Part("qd", "UserQuestData")
    BlackMarketData = Part("bm", "UserBlackMarketData")
    RaidData = Part("ra", "UserRaidData")
    SkillData = Part("sa", "UserSkillData")
    ResourcesConversionData = Part("bc", "UserResourcesConversionData")
    GlobalMessagesData = Part("gm", "UserGlobalMessageData")
    GiftData = Part("gd", "GiftUserData")
    GemData = Part("ed", "UserGemData")
    VipData = Part("vd", "UserVipData")
    VipSupportData = Part("vs", "UserVipSupportData")
    BluelightData = Part("bl", "UserBluelightData")
    LoyaltyProgramData = Part("lp", "UserLoyaltyProgramData")
    InvitationData = Part("id", "UserInvitationData")
    InventoryData = Part("vn", "UserInventoryData")
    CharacterData = Part("ap", "UserCharacterData")
    SessionChestData = Part("ch", "UserSessionChestData")
    EngineNotificationData = Part("u", "EngineNotificationData")
    UserGameSettings = Part("s", "UserGameSettings")
    UserChatSettings = Part("z", "UserChatSettings")
    EffectData = Part("ef", "EffectData")
    UiData = Part("uu", "UserUIData")
    DragonData = Part("dr", "UserDragonData")
    PromotionOfferData = Part("po", "UserPromotionOfferData")
    ClanData = Part("ld", "UserClanData")
    OccupationData = Field("od")
    TreasureData = Part("bd", "UserTreasureData")
    ExternalSlotsData = Part("ebd", "ExternalSlotsData")
    HospitalData = Part("rsd", "UserHospitalData")
    WisdomSkillsData = Part("ws", "UserWisdomSkillsData")
    BillingData = Part("ubd", "UserBillingData")
    GeneralsData = Part("grd", "UserGeneralsData")
    MonstersData = Part("umd", "UserMonstersData")
    DailyRewardData = Part("ar", "UserDailyRewardData")
    ClanPurchaseData = Part("cp", "UserClanPurchaseData")
    FutureCityData = Part("fc", "UserFutureCityData")
    SubscriptionData = Part("su", "UserSubscriptionData")


class UserBillingData(Record):
    ClosedTransactions = List("c", "BillingTransactionInfo")


class BillingTransactionInfo(Record):
    ClientTransactionId = String("i")
    Date = Date("d")


class UserInvitationData(Record):
    AcceptedInvitations = List("a", "SocialInvitation")
    ReachedLevelInvitations = List("r", "SocialInvitation")
    SentInvitations = List("s", "SocialInvitation")
    InvitedUserCount = Int("i")
    EligibleForInvitationBonus = Flag("e")
    InvitedByLink = Flag("l")
    ConstructionBlockCount = Int("c")


class SocialInvitation(Record):
    UserSocialId = String("i")
    UserId = Long("u", optional=True)
    Name = String("n")
    Date = Date("d")
    AvatarUrl = String("p")
    SocialInvitationNetworkId = Int("c")


class UserHospitalData(Record):
    ResurrectionKits = List("r", "ResurrectionKit")


class ResurrectionKit(Record):
    """Troops that fell in one place. The player can bring them back until the expiration date."""

    LossesLocation = Int("t")
    LossesDate = Date("d")
    ExpirationDate = Date("e")
    Losses = Part("l", "Troops")
    LossesType = Int("o")
    IsPvP = Flag("p")


class UserTreasureData(Record):
    LastBoxId = Long("i")
    UserBoxesQuantity = Part("u", "Resources")
    FriendsBoxesQuantity = Part("f", "Resources")
    BoxesValues = Part("v", "Resources")
    BoxesByUsers = Field("p")


class DefenseCenterData(Record):
    NextId = Long("li")
    Technologies = List("tl", "SceneObject")


class UserResourcesConversionData(Record):
    NextJobId = Long("i")
    CurrentAcceleration = Double("a")
    CurrentJobs = List("j", "ResourcesConversionJob")


class ResourcesConversionJob(Record):
    Id = Long("i")
    TypeId = Int("t")
    ConversionStartTime = Date("s")
    ConversionFinishTime = Date("f")
    InResources = Part("c", "Resources")
    OutResources = Part("o", "Resources")
    OutResourceTypeId = Int("r")


class UserFutureCityData(Record):
    FutureCityAvailable = Flag("fc")


class UserAccount(Record):
    Level = Int("l")
    Resources = Part("r", "Resources")
    Experience = Long("x")
    LevelUpPoints = Int("v", optional=True)
    PriorityResourceTypeId = Enum("q", ResourceTypeId)


class UserCommonData(Record):
    RegistrationTime = Date("r")
    RegType = Field("z")
    LastSignInTime = Date("v")
    LastSignInTimePrev = Date("v2")
    LastSignInIp = String("ip")
    LastActivityTime = Date("e")
    LastActivityDate = Date("la")
    LastLevelUpTime = Date("u")
    InviterSocialId = String("i")
    SocialInvitationNetworkId = Field("cn")
    ReceivedEntryBonuses = Int("gb", optional=True)
    LoyaltyProgramDaysLeft = Int("l")
    BoughtTroopKitIds = List("t", Int(""))
    ResourcesKitBuyDate = Date("k")
    BoughtResourceKitIds = List("y", Int(""))
    SpecialOffers = List("o", "SpecialOffer")
    PlayedDays = Long("d")
    TotalInGameTimeMs = Long("g")
    LastUserSessions = List("s", "UserSessionInfo")
    SentMineMessages = Int("m")
    SentCyborgMessages = Int("c")
    SentArtifactMessages = Int("a")
    SentInstructions = Int("q")
    SentFbPreliminaryAllianceInstructionMessages = Int("f")
    ResetDeviceCache = Flag("rc")
    LastLogicSessionId = Long("ll")
    NppFirstPresentationTime = Date("nf")
    NppLastPresentationTime = Date("np")
    NppNextPresentationTime = Date("nn")
    IsVip = Flag("vp")
    BanCurseId = Long("bc", optional=True)
    LastJoinAcademyAskTime = Date("ja")
    JoinAcademyCompleted = Flag("jc")
    LastReturnDate = Date("lr2")
    SignInCountGlobal = Long("sc2", optional=True)


class SpecialOffer(Record):
    TypeId = Int("i")
    Number = Long("n", optional=True)
    Price = Part("p", "Resources")
    BuyDate = Date("d")


class UserSessionInfo(Record):
    StartTime = Date("s")
    InGameTimeMs = Long("t")


class Sector(Record):
    Name = String("i")
    Avatar = String("a")
    CountryCode = String("x")
    SectorScene = Part("s", "Scene")
    BuildingRepairedByUserIds = List("f", Long(""))
    BuildingRepairedForUserIds = List("o", Long(""))
    BuildingsDeletedByUserTypeIds = List("r", Long(""))
    LastResourceBuildingClickId = Long("c")
    TotalBoughtExtensionPacks = Int("b")
    Slots = List("t", Int(""))


class Scene(Record):
    SizeX = Int("x")
    SizeY = Int("y")
    SceneObjects = List("o", "SceneObject")
    SizeByLayer = Map("z", "SceneSize")


class SceneSize(Record):
    SizeX = Int("x")
    SizeY = Int("y")


class SceneObject(Record):
    always = ("Id", "TypeId")

    Id = Long("i")
    TypeId = Enum("t", ObjectTypeId)
    ConstructionInfo = Part("c", "ConstructionObjInfo")
    GraphicsInfo = Part("gi", "GraphicsObjInfo")
    BuildingInfo = Part("bi", "BuildingObjInfo")
    TroopsInfo = Part("ti", "TroopsObjInfo")
    TechnologyInfo = Part("tci", "TechnologyObjInfo")
    DefenseCenterTechObjInfo = Part("dco", "DefenseCenterTechObjInfo")
    DrawingInfo = Part("d", "DrawingObjInfo")
    GemInfo = Part("ge", "GemObjInfo")
    InventoryItemInfo = Part("ri", "InventoryItemObjInfo")


class ConstructionObjInfo(Record):
    always = ("Level", "IsDestruction")

    Level = Int("l")
    ConstructionStartTime = Date("s")
    ConstructionFinishTime = Date("f")
    OriginalConstructionSeconds = Double("o", optional=True)
    IsDestruction = Flag("d")
    ConstructionBonusPowerByEffectTypeId = Map("e", Double(""))


class GraphicsObjInfo(Record):
    always = ("X", "Y", "IsMirrored", "IsHidden", "SlotId", "ShowCompleted", "Layer")

    X = Int("x")
    Y = Int("y")
    IsMirrored = Flag("m")
    IsHidden = Flag("h")
    SlotId = Int("s")
    ShowCompleted = Flag("b")
    Layer = Enum("z", SceneLayer)


class BuildingObjInfo(Record):
    always = ("Broken",)

    Broken = Flag("b")
    LocalStorage = Part("s", "Resources")
    LastTimeCollected = Date("c")


class TroopsObjInfo(Record):
    always = ("Count",)

    Count = Long("c")
    AdditionalQueueIndex = Int("q", optional=True)


class TechnologyObjInfo(Record):
    pass


class DefenseCenterTechObjInfo(Record):
    pass


class DrawingObjInfo(Record):
    DrawingParts = List("p", Int(""))


class GemObjInfo(Record):
    SlotId = Int("s")


class InventoryItemObjInfo(Record):
    IssueTime = Date("i")
    SlotId = Int("s", optional=True)
    Sealed = Flag("e")
    MinUserLevel = Int("m")
    BaseAttackBonus = Double("a")
    BaseDefenceBonus = Double("d")


class UserTroopsData(Record):
    TroopsFactory = Part("f", "TroopsFactory")
    Troops = Part("r", "Troops")
    MissileStorage = Part("m", "Troops")
    TrapsStorage = Part("y", "Troops")
    NextHealingTroopsId = Long("i")
    HealingTroops = List("h", "TroopsHealing")
    BattleExperienceByTroopsTierId = Map("x", Double(""))
    TiersLevelInfo = Map("v", "TroopsTierObjLevelInfo")


class Troops(Record):
    CountByType = Map("t", Long(""), keys=ObjectTypeId)


class TroopsTierObjLevelInfo(Record):
    ConstructionInfo = Part("c", "ConstructionObjInfo")
    AttackBonus = Int("a")
    DefenceBonus = Int("d")
    SpeedBonus = Int("s")
    CapacityBonus = Int("p")
    UnappliedPoints = Int("u")
    LastUpgradeTime = Date("l")


class TroopsHealing(Record):
    Id = Long("i")
    Troops = Part("t", "Troops")
    ConstructionInfo = Part("c", "ConstructionObjInfo")


class TroopsFactory(Record):
    LastOrderId = Long("i")
    Orders = List("o", "TroopsOrder")
    CompletedOrders = List("c", "TroopsOrder")


class TroopsOrder(Record):
    Id = Long("i")
    ConstructionInfo = Part("c", "ConstructionObjInfo")
    TypeId = Enum("k", ObjectTypeId)
    TotalCount = Long("t")
    PendingCount = Long("p")
    FinishAll = Flag("f")
    BoostTime = Span("b")
    BoostNormalizationTime = Date("n")
    AdditionalQueueIndex = Int("q", optional=True)


class TradingCenter(Record):
    Offers = List("o", "TradingOffer")


class TradingOffer(Record):
    Id = Long("i")
    UserId = Long("u")
    OfferInfo = Part("o", "TradingPayload")
    SearchInfo = Part("s", "TradingPayload")
    MapPos = Part("m", "MapPos")
    Speed = Double("e")
    TimeRaw = Date("t")
    ProfitRatio = Double("p")


class TechnologyCenter(Record):
    ResearchedTechnologies = List("tl", "SceneObject")


class DrawingArchive(Record):
    Drawings = List("d", "SceneObject")
    ClicksForUserIds = List("c", Long(""))
    ClicksFromUserIds = List("o", Long(""))
    LastClickDateByOtherUser = Date("y")
    CurrentClicksCount = Int("x")
    AddedDrawingPartsForClicks = List("a", Field(""))


class UserWorldData(Record):
    LastUnitId = Long("i")
    Units = List("u", "Unit")
    RobberyCounter = Int("r")
    WasUserCheatGrabFixed = Flag("z")
    LastTimeVipActivatorUsed = Date("c")
    NextAvailableRobberyDate = Date("d")
    MissileStrikesCounter = Int("s")
    NextAvailableMissileStrikeDate = Date("k")
    DrawingCaravansSentToday = Int("x")
    ResourceCaravansSentToday = Int("y")
    ResourcesFlow = List("f", "UserResourceFlow")
    IncomingResourcesToday = Part("g", "Resources")
    IncomingDrawingsToday = Int("o")
    LastIncomingCaravansDate = Date("t")
    TradingOffersToday = Int("a")
    TradingCapacityToday = Double("n")
    TradingOfferDate = Date("e")
    CanNotBeAttacked = Flag("b")
    LastSectorRobberyDate = Date("j")
    LastMissileStrikeDate = Date("h")
    ResourcesRobbed = Double("q")
    LastResourcesRobbedDate = Date("v")
    CooperativeAttackData = Part("sca", "UserCooperativeAttackData")


class UserResourceFlow(Record):
    """The resources that the player and one other player have exchanged."""

    UserId = Long("i")
    ResourceCaravansSentToday = Int("c")
    DailyResourceFlows = List("x", "DailyResourceFlow")


class DailyResourceFlow(Record):
    Resources = Double("r")
    Date = Date("d")


class Unit(Record):
    """Troops, missiles or a caravan that are on their way or stay at their target."""

    always = ("UnitId", "OwnerUserId", "TargetUserId", "TargetTypeId")

    UnitId = Long("i")
    OwnerUserId = Long("o")
    TargetUserId = Long("t")
    TargetTypeId = Int("u")
    TargetExternalSlotId = Int("s", optional=True)
    CooperativeAttackId = Long("a", optional=True)
    OpenCooperativeAttackSlotId = Int("os", optional=True)
    StateMovingForward = Part("sf", "UnitStateMoving")
    StateMovingBack = Part("sb", "UnitStateMoving")
    StateInTargetSector = Field("ss")
    StatePendingArrival = Field("sp")
    StatePendingDepartureBack = Part("sr", "UnitStatePendingDepartureBack")
    StateCancelling = Field("sc")
    StateCancellationFailed = Field("sa")
    TradingPayload = Part("pd", "TradingPayload")
    TradingOfferPayload = Field("po")
    TroopsPayload = Part("pt", "TroopsPayload")
    UsedBlackMarketItems = List("b", Int(""))
    UsedResources = Part("r", "Resources")
    CompensationBlackMarketItems = List("c", Int(""))
    CompensationResources = Part("cr", "Resources")
    AppliedEffectsPowerByTypeId = Map("e", Double(""))
    SpecialAbilities = List("as", "SpecialAbilityBattleInfo")


class UnitStatePendingDepartureBack(Record):
    DesiredDepartureTime = Date("d")


class UnitStateMoving(Record):
    always = ("DepartureTime", "ArrivalTime", "OriginalTravelTime", "Cancelling", "HideInBunker")

    DepartureTime = Date("d")
    ArrivalTime = Date("a")
    OriginalTravelTime = Span("o")
    Cancelling = Flag("c")
    HideInBunker = Flag("h")
    UnveilTime = Date("u")


class TroopsPayload(Record):
    always = ("Order", "RobResources")

    Order = Int("o")
    Troops = Part("t", "Troops")
    SupportTroops = List("s", "SupportTroops")
    GeneralsSquad = Part("g", "GeneralsSquad")
    SupportGenerals = List("gs", "SupportGeneralsSquad")
    DrawingParts = List("d", Field(""))
    RobResources = Flag("x")
    Resources = Part("r", "Resources")
    SlotId = Int("si", optional=True)
    Screws = Double("c", optional=True)
    PrioritizedRobberyResourceType = Int("p", optional=True)


class SupportTroops(Record):
    """The troops of another player who joined."""

    OwnerUserId = Long("o")
    Troops = Part("t", "Troops")


class SupportGeneralsSquad(Record):
    """The generals of another player who joined."""

    OwnerId = Long("o")
    Squad = Part("g", "GeneralsSquad")


class TradingPayload(Record):
    always = ("NumberOfCaravans", "CaravanSpeed")

    NumberOfCaravans = Int("c")
    CaravanSpeed = Double("s")
    Resources = Part("r", "Resources")
    DrawingPart = Field("d")


class ConstructionData(Record):
    TroopsAcceleration = Map("t", Double(""), keys=ObjectTypeId)
    TroopsMoveToBunkerPercentage = Map("tm", Double(""), keys=TroopsGroupId)
    BuildingAcceleration = Double("b")
    ResearchAcceleration = Double("r")
    InventoryDismantlingAcceleration = Map("z", Double(""))
    TroopsQueueHoursLimit = Map("j", Double(""), keys=TroopsGroupId)
    TroopsQueueCountLimit = Map("n", Long(""), keys=TroopsGroupId)
    TroopsPriceIncrease = Map("pi", Double(""), keys=ObjectTypeId)
    CaravanQuantity = Int("q")
    CaravanCapacity = Double("c")
    CaravanCapacityPercent = Int("p")
    CaravanCapacityPercentBoost = Int("pb")
    CaravanSpeed = Double("s")
    CaravanSpeedPercent = Int("x")
    NumberOfAllies = Int("a")
    ResourceMiningBoosts = List("m", "ResourceMiningBoost")
    ResourceConsumptionBonusBoosts = List("rc", "ResourceConsumptionBonusBoost")
    ResourceMiningBoostAutoRenewal = Flag("mr")
    ResourceMiningBoostAutoRenewalMoney = Flag("cr")
    ResourceMiningBoostAutoRenewalTitanite = Flag("tr")
    ResourceMiningBoostAutoRenewalUranium = Flag("ur")
    ResourceMiningBoostAutoRenewalFuturePlasma = Flag("fp")
    ResourceConsumptionBonusBoostAutoRenewal = Flag("br")
    BuildTrooperFaster = Flag("f")
    BuildTrooperFasterCount = Int("fc")
    BuildDogFaster = Flag("d")
    BuildReconFaster = Flag("e")
    BuildRobotWithDiscount = Flag("i")
    ConstructionWorkersCount = Int("w")
    UpgradedConstructionWorkersCount = Int("uw")
    RegularResearchersCount = Int("rr")
    InventoryDestroyersCount = Int("id")
    ActiveRepairingRobotsCount = Int("y")
    ConsumptionBonusPercent = Double("k")
    ConsumptionBonusPercents = Map("kp", Double(""))
    FreeTechnologiesResearched = Flag("u")
    AdditionalWorkersExpireDateTimes = List("aw", Date(""))
    AdditionalResearchersExpireDateTimes = List("ar", Date(""))
    AdditionalInventoryDestroyerExpireDateTimes = List("ad", Date(""))
    TroopsConsumptionBonuses = Map("tcb", Double(""), keys=ObjectTypeId)
    BonusResources = Part("abr", "Resources")
    DailyQuestsBonusFactor = Double("dq")
    DailyQuestsGemDropRateBonus = Double("dg")
    AllianceBonusWindowShownToday = Flag("ah")


class ResourceMiningBoost(Record):
    TypeId = Enum("t", BoostTypeId)
    BoostPercentage = Int("p")
    Until = Date("d")
    BlackMarketItemId = Int("bi", optional=True)


class ResourceConsumptionBonusBoost(Record):
    TypeId = Enum("t", BoostTypeId)
    Source = Int("s", optional=True)
    BehaviourType = Int("b", optional=True)
    BoostPercentage = Int("p")
    Until = Date("d")


class KnownUsersData(Record):
    FriendUserIds = List("u", Long(""))
    MateUserIds = List("f", Long(""))
    ClanEnemyUserIds = List("b", Long(""))
    FavoriteUsers = List("k", "FavoriteUser")
    ExtraFavoriteUsersCount = Int("a")
    EnemyUserData = List("n", "KnownUser")
    IncomeEnemyUserData = List("i", "KnownUser")
    KnownLocations = List("l", "FavoriteLocation")
    ContactData = Part("ucd", "UserContactData")


class KnownUser(Record):
    UserId = Long("u")
    EditTime = Date("t")


class FavoriteUser(Record):
    UserId = Long("u")
    TypeId = Int("t")
    Comment = String("c")
    AddDate = Date("d")


class FavoriteLocation(Record):
    Id = Long("u")
    TypeId = Int("t")
    Comment = String("c")
    AddDate = Date("d")


class Achievement(Record):
    TypeId = Int("i")
    Level = Int("l")
    IsRead = Flag("r")
    IsPrizeAvailable = Flag("a")
    GoldMoneyPrize = Int("p")
    Troops = Part("t", "Troops")
    SkillPoints = Int("e")
    Resources = Part("s", "Resources")


class AllianceAchievementUserInfo(Record):
    TypeId = Int("t")
    ActiveLevel = Int("l", optional=True)
    LevelsInfo = Map("i", "AllianceAchievementUserLevelInfo")


class AllianceAchievementUserLevelInfo(Record):
    BonusState = Int("b")
    AppendAllianceId = Long("c")
    CompletedAllianceId = Long("w", optional=True)
    AppliedBonusAllianceId = Long("u", optional=True)


class Deposit(Record):
    """A payment with real money."""
    DepositId = Int("i")
    Type = Int("t")
    Flag = Int("f")
    Time = Date("d")
    Amount = Double("v")
    AddedGoldMoney = Long("g")
    BonusGoldMoney = Long("b")
    UserLevel = Int("l")
    FbPaymentId = String("p")
    OrderId = String("o")


class UserStatsData(Record):
    InvitedUsers = Int("iu")
    InviterBonuses = Int("ib")
    LastDepositId = Int("di")
    Deposits = List("p", "Deposit")
    ThirdPartyPayments = List("y", Field(""))
    SpecialOffersBought = List("h", "SpecialOffer")
    Achievements = List("a", "Achievement")
    AllianceAchievementsExtended = List("ex", "AllianceAchievementUserInfo")
    Bonuses = List("b", Field(""))
    MinedResources = Part("r", "Resources")
    TreasuresCollected = Part("t", "Resources")
    ReachedTop10 = Int("rt")
    WonRating = Int("wr")
    LiberatedOtherSectors = Int("l")
    ReinforcementTroopsSent = Long("rs")
    CaravansSent = Long("cs")
    FunctionalBuildingsFinished = Int("f")
    FunctionalBuildingsUpgraded = Int("fu")
    DecorBuildingsFinished = Int("d")
    DefensiveBuildingsFinished = Int("db")
    TechnologiesLearned = Int("tl")
    TechnologiesUpgraded = Int("tu")
    InfantryTroopsBuilt = Long("ti")
    ArmouredTroopsBuilt = Long("ta")
    ArtilleryTroopsBuilt = Long("tr")
    AerospaceTroopsBuilt = Long("tv")
    TrapsTroopsBuilt = Long("tt")
    AttackingTroopsBuilt = Long("at")
    DefensiveTroopsBuilt = Long("dt")
    ReconTroopsBuilt = Long("it")
    SuccessfulIntelligenceCount = Long("i")
    FriendsInvitedCount = Long("fi")
    OwnOffersAccepted = Long("c")
    CyborgsCreated = Long("cc")
    DailyQuestCompleted = Long("dc")
    AllianceDailyQuestCompleted = Long("ac")
    VipDailyQuestCompleted = Long("ec")
    InvitationSent = Long("si")
    RegisteredFriends = Long("rf")
    FriendsReached15 = Long("fr")
    SuccessfulAttackCount = Long("j")
    OpenTransactions = List("o", Field(""))
    ClosedTransactions = List("ct", Field(""))
    RecountedAchievements = Flag("ra")
    ClanMembers = Int("cm")
    LastBattleDate = Date("lb")
    FilledUserInfo = Flag("kb")
    FreeGifts = Part("fg", "FreeGiftsInfo")
    GoldMoneyJournal = Field("gj")
    LastPaymentMethod = String("lp")
    PurchasesDefencePower = Double("dp")
    PurchasesOffencePower = Double("op")
    ForceSendPayments = Flag("fs")
    DismantledInventoryItems = Int("pi")


class FreeGiftsInfo(Record):
    Gifts = List("g", "FreeGift")
    SentToSocialIdsToday = List("s", String(""))
    AcceptedToday = Int("t")
    BaseProductionRate = Part("b", "Resources")


class UserAllianceData(Record):
    AllianceId = Int("i", optional=True)
    RankId = Enum("r", AllianceMemberRankId)
    CanUseAntigen = Flag("c")
    CanMakeDiplomaticDecisions = Flag("w")
    Requests = List("a", "UserAllianceRequest")
    Invitations = List("n", "UserAllianceInvitation")
    MobilizersCount = Int("mc")
    MobilizersWasGiven = Flag("d")
    JoinDate = Date("j")
    TrialFinishExpectedDate = Date("tf")
    TrialFinishedRealDate = Date("tfr")
    AchievementsWereGranted = Flag("g")
    BoughtExtensions = List("e", Field(""))
    IsTrial = Flag("t")
    TowerUpdatesToday = Int("u")
    LeavingDate = Date("v")
    LastAllianceId = Int("o", optional=True)
    TroopsTrainedPowerPoints = Double("at")
    RaidLocationsCompleted = Int("al")
    ResourcesRobbed = Double("ar")
    DailyQuestsCompleted = Int("ad")
    OpponentLossesPowerPoints = Int("ak")
    AllianceMissions = List("ms", "AllianceMissionForUser")
    AllianceChatRooms = Map("cs", Field(""))
    LastHistoryProcessedDate = Date("ce")
    LastAllianceHistoryProcessedDate = Date("ca")
    ActivityData = Part("aa", "UserAllianceActivityData")
    AllianceHelpData = Part("ah", "UserAllianceHelpData")


class UserAllianceRequest(Record):
    AllianceId = Long("i")
    Date = Date("d")


class UserAllianceInvitation(Record):
    AllianceId = Long("i")
    InviterUserId = Long("u")
    Date = Date("d")


class UserQuestData(Record):
    LastQuestId = Int("n")
    OpenedStates = List("q", "QuestState")
    GiftData = Field("g")
    MinesData = Field("z")
    DiscountData = Field("e")
    FluentData = Part("l", "UserQuestDataFluent")
    DailyData = Part("a", "UserQuestDataDaily")
    FirstDepositData = Field("s")
    WizardData = Part("k", "UserQuestDataWizard")
    PeriodicData = Part("p", "UserPeriodicQuestData")
    FutureCityQuestData = Part("u", "UserQuestDataFutureCity")


class UserQuestDataFluent(Record):
    CompletedQuestIds = List("c", Int(""))


class UserBlackMarketData(Record):
    LastItemId = Long("l")
    StrategyTroopsPurchasesCount = Int("sc")
    TroopsPurchasesCount = Int("tc")
    DrawingsPurchasesCount = Int("dc")
    BuildingsPurchasesCount = Int("bc")
    CaravansCapacityPurchasesCount = Int("cc")
    BoughtCountBySceneObjectTypeId = Map("a", Int(""))
    CountByBlackMarketPackType = Map("pt", Int(""))
    PurchaseCountById = Map("c", Int(""))
    BmiDataVersion = Int("bdv")
    BoxesItems = Map("bmi", "BmiBox", BlackMarketItemId)


class UserClanPurchaseData(Record):
    LastReceivedGachaChestIndex = Int("i")
    LastGachaChestItemId = Int("l")
    ExpiredGachaChests = List("e", "GachaChestItem")


class BmiBox(Record):
    Count = Int("c")
    ExpiryDates = List("e", Date(""))


class UserSkillData(Record):
    Skills = List("s", "Skill")
    SkillPoints = Int("p")
    PointDiscardsCount = Int("d")


class Skill(Record):
    TypeId = Enum("t", ObjectTypeId)
    ConstructionInfo = Part("c", "ConstructionObjInfo")


class CitySkinsData(Record):
    PurchasedSkinTypeIds = List("p", Int(""))
    CurrentSkinTypeId = Int("c")
    LastPurchaseTime = Date("d")
    TemporarySectorSkinData = Part("t", "TemporarySectorSkinData")


class TemporarySectorSkinData(Record):
    """Temporary skins of the player's base. `SkinBoxes` has the skins for later use: template -> skins."""

    SkinBoxes = Map("s", "TemporarySkinBox")
    PreviousActiveOrdinarySkinId = Int("o")
    LastActivationTime = Date("a")
    CurrentActiveSkin = Part("c", "TemporarySkin")


class TemporarySkinBox(Record):
    Skin = Part("s", "TemporarySkin")
    Count = Int("c")


class EffectData(Record):
    EffectItems = List("s", "EffectItem")
    NextObjectId = Long("n")


class EffectItem(Record):
    """An effect on the player, with its present, next and last period."""

    OwnerUserId = Long("o")
    TargetUserId = Long("z")
    TypeId = Int("t")
    Source = Int("s", optional=True)
    SourceItemId = Int("i", optional=True)
    ActiveState = Part("a", "EffectItemState")
    NextState = Part("n", "EffectItemState")
    FinishedState = Part("f", "EffectItemState")


class EffectItemState(Record):
    StateOrderId = Int("s")
    Id = Long("i")
    Until = Date("d")
    Power = Double("v", optional=True)
    UsageLeft = Int("u", optional=True)
    UsageInRow = Int("a", optional=True)
    UsageTotal = Int("t", optional=True)
    BlackMarketItemTypeId = Int("c")
    LifeTime = Span("l")
    PeriodicEffectActionState = Part("p", "PeriodicEffectActionState")


class PeriodicEffectActionState(Record):
    ActionInfo = Part("a", "EffectPeriodicActionInfo")
    NextActionTime = Date("l")


class UserVipSupportData(Record):
    JoinedProgram = Flag("j")
    ConfirmedCode = Flag("c")
    LastVipChatMessageId = Long("v", optional=True)
    JoinDate = Date("d")
    ChatRoomDropped = Flag("r")
    HasVipPanelSectorName = Flag("s")


class UserVipData(Record):
    VipPoints = Int("p")
    VipLevel = Int("l")
    ActiveState = Part("a", "VipState")
    VipPointsToAdd = Int("y")
    VipPointsToAddNext = Int("t")
    DaysInSeries = Int("d")


class VipState(Record):
    StartTime = Date("s")
    EndTime = Date("e")
    ActivatorId = Int("a")
    Continue = Flag("c")


class UserGameSettings(Record):
    SoundsEnabled = Flag("s")
    MusicEnabled = Flag("m")
    SlidingSectorEnabled = Flag("l")
    MapGridEnabled = Flag("g")
    AnimationEnabled = Flag("a")
    InteractiveFullScreenMode = Flag("f")
    LocaleName = String("c")
    ZoomValue = Double("z")
    ContactSortOrder = Field("o")
    RadarSortOrder = Field("r")


class UserChatSettings(Record):
    AllianceDiplomaticRelations = Flag("ad")
    AllianceTowerActions = Flag("at")
    AllianceAchievements = Flag("ac")
    AllianceWeeklyRatings = Flag("ar")
    AllianceMinesAdded = Flag("am")
    AllianceTowersAdded = Flag("aa")
    RadioDiplomaticRelations = Flag("rd")
    RadioTowerActions = Flag("rt")
    RadioAchievements = Flag("rc")
    RadioWeeklyRatings = Flag("rr")
    RadioMinesAdded = Flag("rm")
    RadioTowersAdded = Flag("ra")
    SelectedRegionalChat = String("sc")


class UserMessageData(Record):
    NextMessageId = Long("i")
    MessagesSentToday = Int("s")
    SentUrlsInMessagesTimes = Long("t")
    SentForbiddenWordsTimes = Long("h")
    BattleReportLossesThreshold = Int("l", optional=True)
    IgnoreSuccessIntelligenceDefence = Flag("c")
    IgnoreSuccessTowerDefence = Flag("f")
    IgnoreSuccessTowerGuardDefence = Flag("x")
    DenyLowLevelUserSendMessage = Flag("v")
    LastRatingWinnersMessageTime = Date("z")
    Messages = List("m", "Message")
    DiplomaticAdviserBattleReportsTypes = List("d", Int(""))
    BlackList = List("b", Long(""))
    ConsumptionBonusBoostAutoRenewalMessageSent = Flag("r")
    MessagesCountByGroup = List("g", "GroupCounter")
    RaidLocationMessageIds = List("o", Field(""))


class UserGlobalMessageData(Record):
    LastKnownMessageId = Int("l")
    LastKnownStaticMessageId = Int("s")
    UnreadMessageIds = List("u", Int(""))


class GroupCounter(Record):
    GroupId = Enum("g", AdviserTypeId)
    Count = Int("c")
    UnreadCount = Int("u")


class Message(Record):
    needed = ("Body",)

    Header = Part("h", "MessageHeader")
    Body = Part("b", "MessageBody")


class MessageHeader(Record):
    Id = Long("i")
    Revision = Long("v")
    RefUserId = Long("u", optional=True)
    IsRead = Flag("r")


class MessageInventoryItemData(Record):
    TypeId = Int("i")
    Rareness = Int("r")
    Tier = Int("t", optional=True)


class TournamentTitleInfo(Record):
    Name = String("c")


class TournamentMessageInfo(Record):
    """The result of a tournament for the player and the alliance."""

    UserMessageSubType = Int("t")
    AllianceMessageSubType = Int("at")
    PureAllianceTournament = Flag("pa")
    TitleInfo = Part("n", "TournamentTitleInfo")
    AllianceRatingPosition = Int("ap")
    UserPointsGathered = List("pg", "TournamentStatisticsItem")
    AllianceUserPointsGathered = Double("aup")
    AlliancePointsGathered = Long("apg")
    HasUserPointsBonus = Flag("hub")
    HasAlliancePointsBonus = Flag("hab")
    HasAllianceRatingBonus = Flag("har")
    TournamentStartDate = Date("ts")
    TournamentEndDate = Date("te")
    TrialFinishExpectedDate = Date("tf")


class AllianceCityMessageInfo(Record):
    UserInitiator = Long("i")
    CityLevel = Int("l")
    AllianceResources = Part("r", "AllianceResources")
    TechnologyId = Int("t")
    TechnologyLevel = Int("a")


class MessageBody(Record):
    TypeId = Enum("t", MessageTypeId)
    Time = Date("a")
    UserIdFrom = Long("f", optional=True)
    UserIdTo = Long("u", optional=True)
    Text = String("x")
    BattleResult = Part("b", "BattleResult")
    Troops = Part("o", "Troops")
    Resources = Part("s", "Resources")
    TechnologyId = Int("h", optional=True)
    TechnologyLevel = Int("l", optional=True)
    DrawingPart = Field("d")
    ArtifactTypeId = Int("i", optional=True)
    InventoryItems = List("ii", "MessageInventoryItemData")
    RemovedSceneObjects = List("so", "SceneObject")
    DepositId = Int("da")
    AllianceId = Long("c", optional=True)
    AllianceRankId = Enum("r", AllianceMemberRankId)
    AllianceAchievementTypeId = Field("y")
    KnownAllianceType = Field("k")
    AllianceAchievementLevel = Int("v")
    ChangedUserId = Long("m", optional=True)
    OwnAllianceId = Long("p", optional=True)
    AllianceEventsStatistics = Field("j")
    RaidLocationId = Long("n", optional=True)
    VipActivatorId = Int("q", optional=True)
    VipPoints = Int("w", optional=True)
    GeneralsEnergyPoints = Double("en", optional=True)
    RatingWinners = Field("z")
    QuestPrototypeId = Int("g", optional=True)
    BlackMarketItems = Map("e", Int(""))
    BannedUntil = Date("bu")
    BanReason = String("br")
    FromMapPos = Part("sp", "MapPos")
    ToMapPos = Part("dp", "MapPos")
    TournamentInfo = Part("ti", "TournamentMessageInfo")
    TournamentStatistics = List("ts", Field(""))
    AllianceCityId = Long("ci", optional=True)
    AllianceCityCreationCode = Int("cc", optional=True)
    AllianceCityTeleportationCode = Int("ct", optional=True)
    AllianceCityBuyResourcesCode = Int("cr", optional=True)
    AllianceCityMessageInfo = Part("aci", "AllianceCityMessageInfo")
    ExternalBuildingInfo = Part("eb", "ExternalBuildingInfo")
    GeneralsMessageInfo = Field("gm")


class FreeGift(Record):
    FromSocialId = String("f")
    Resources = Part("r", "Resources")
    SocialRequestId = String("i")
    DateCreated = String("t")
    Bonus = Flag("b")
    DateCreatedRaw = Date("dt")


class GiftUserData(Record):
    AppliedGiftIds = List("g", Int(""))
    AppliedGiftIdsByCount = Map("p", Int(""))
    BlockedTo = Date("b")
    WrongAttempts = Int("w")
    TodayGiftsApplied = Int("t")


class UserClanData(Record):
    Members = List("m", "ClanMember")
    Invitations = List("i", "ClanInvitation")


class ClanMember(Record):
    UserId = Long("u")
    State = Int("s")
    ReceiveBattleReports = Flag("b")


class ClanInvitation(Record):
    InviterUserId = Long("u")
    Time = Date("t")


class UserContactData(Record):
    ExtensionCells = Int("e")
    Contacts = List("c", "UserContactItem")
    UserInteractions = Map("i", "UserContactInteractionData")


class UserContactItem(Record):
    UserId = Long("i")
    GroupId = Int("g")
    InteractionDate = Date("d")
    InteractionTypeId = Int("e")
    Resources = Part("r", "Resources")
    ResourcesInteractionTypeId = Int("l")
    ResourcesTimeAddition = Date("s")
    Comment = String("n")
    NextEditingHistoryIndex = Int("h")
    UserWon = List("w", Field(""))
    UserLosses = List("z", Int(""))
    OpponentUserLosses = List("o", Int(""))


class UserContactInteractionData(Record):
    """Three parallel lists with an entry for each interaction. An empty entry has the id 0."""

    UserId = List("m", Long(""))
    InteractionDate = List("t", Date(""))
    UserWon = List("w", Field(""))


class EngineNotificationData(Record):
    NotificationSettings = Map("m", Int(""))
    InternalNotificationSettings = Map("g", Flag(""))


class UserUIData(Record):
    UserNotificationSettings = Part("n", "UserNotificationPreferenceData")


class UserNotificationPreferenceData(Record):
    Preferences = Map("p", "UserNotificationPreference")


class UserNotificationPreference(Record):
    Enabled = Flag("e")
    Battle = Part("b", "BattlePreferences")


class BattlePreferences(Record):
    AttackReports = Int("a")
    DefenceReports = Int("d")
    ReconReports = Int("r")


class UserSessionChestData(Record):
    CompletedChestCount = Int("c")
    NextChestFinishTime = Date("t")
    LastCompletedChestTime = Date("l")
    CompletedChestCountToday = Int("d")
    CompletedInitialSequence = Flag("o")
    AvailableChestReward = Part("p", "UserPrize")
