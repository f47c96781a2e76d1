"""Quests as all players get them, and how far this player is. Only what the world file says of them has a name here;
the rest passes as it is."""

from enum import IntEnum

from ..fields import Date, Double, Enum, Field, Flag, Int, List, Long, Map, Part, Record
from .enums import BlackMarketItemId, ObjectTypeId


class QuestCategoryId(IntEnum):
    Construction = 10
    Gift = 30
    Raid = 40
    RaidStory = 100
    Achievement = 120
    Daily = 140
    Tutorial = 150
    Vantrel = 160
    Research = 170
    VipSupport = 190
    Tournament = 200
    Robbery = 210
    GlobalEventGift = 230
    DynamicMine = 250
    DragonAbilityResearch = 320
    Periodic = 330
    FutureWizard = 360
    GuaranteedRewardGlobalEvent = 410


class Quest(Record):
    needed = ("Id", "PrototypeId", "Name")

    Id = Int("l")
    PrototypeId = Int("i")
    CategoryId = Enum("c", QuestCategoryId)
    Weight = Int("a")
    Name = Part("n", "LocalizedText")
    Text = Part("t", "LocalizedText")
    TextSteps = List("s", "LocalizedText")
    IntroText = Part("r", "LocalizedText")
    OutroText = Part("o", "LocalizedText")
    GlobalMissionBonusDescription = Part("gd", "LocalizedText")
    Bonuses = Part("b", "UserPrize")
    TournamentPointsToBonusFactor = Part("bcp", "PointsScale")
    TournamentUserPointsBonuses = List("ubs", "BonusScale")
    TournamentUserRatingToBonuses = List("lrb", "BonusScale")
    TournamentGroupRatingBonuses = List("grb", "TournamentUserGroup")
    TournamentSuperleagueBonuses = Part("slb", "BonusScale")
    TournamentAlliancePointsBonuses = List("abs", "BonusScale")
    TournamentAllianceRatingBonuses = List("arb", "BonusScale")
    TournamentAllianceSummaryRatingBonuses = List("srv", "RoundVictoryPointsScale")
    TournamentForAlliances = Flag("at")
    UserRequiredPoints = Int("up")
    StatisticsWeights = List("sw", "TournamentStatisticsItem")
    TournamentComplexity = Int("tc")
    DailyQuestTypeId = Int("dt", optional=True)
    DailyQuestKind = Int("dk")
    DailyQuestRareness = Int("dr")


class PointsScale(Record):
    Items = Map("s", Double(""))


class BonusScale(Record):
    Items = Map("s", List("", "UserPrize"))


class TournamentUserGroup(Record):
    Bonuses = Part("b", "BonusScale")


class RoundVictoryPointsScale(Record):
    PointsToScale = Map("p", Part("", "BonusScale"))


class TournamentStatisticsItem(Record):
    StatsType = Int("s")
    Value = Double("p")


class TournamentStatistics(Record):
    """The results of a battle that count for one tournament."""

    PrototypeId = Int("p")
    QuestId = Int("q")
    Statistics = List("s", "TournamentStatisticsItem")


class QuestState(Record):
    needed = ("QuestId", "PrototypeId")

    QuestId = Int("l")
    PrototypeId = Int("i")
    StateId = Int("s")
    TimeOpened = Date("a")
    TimeWindowOpened = Date("z")
    TimeStarted = Date("t")
    TimeDeadline = Date("d")
    Completions = List("c", "QuestCompletion")
    DiscountItems = Field("di")
    Bonuses = Part("b", "UserPrize")
    AllianceBonuses = Field("ab")
    StaticBonuses = Part("lab", "UserPrize")
    SelectableBonuses = List("sb", "SelectableBonusSlot")
    IsWindowOpened = Flag("w")
    IsRead = Flag("r")
    ColorIndex = Int("ci")
    HideUntil = Date("m")
    PeriodicQuestGroupId = Int("pg")
    RoundData = Field("rd")


class SelectableBonusSlot(Record):
    IsDynamic = Flag("d")
    Bonuses = List("l", "UserPrize")
    SkipStrategyUnitsCalc = Flag("s")


class QuestCompletion(Record):
    """A condition of a quest. It has only one of the members that start with `By`."""

    StateId = Int("s")
    ByClient = Part("c", "QuestCompletionByClient")
    ByBuilding = Part("b", "QuestCompletionByBuilding")
    ByTechnology = Part("t", "QuestCompletionByTechnology")
    ByDrawingOrTechnology = Part("d", "QuestCompletionByDrawingOrTechnology")
    ByTroops = Part("p", "QuestCompletionByTroops")
    ByAbility = Part("m", "QuestCompletionByAbility")
    ByExternalBuilding = Part("eb", "QuestCompletionByExternalBuilding")
    ByFeature = Part("j", "QuestCompletionFeature")
    ByServer = Part("e", "QuestCompletionByServer")
    ByBattle = Part("f", "QuestCompletionByBattle")
    RaidLocation = Part("o", "QuestCompletionRaidLocation")
    ByStats = Part("x", "QuestCompletionByStats")
    Tournament = Part("u", "QuestCompletionTournament")
    Daily = Part("l", "QuestCompletionDaily")
    ByBlackMarketItem = Part("h", "QuestCompletionByBlackMarketItem")
    ByFirstDeposit = Field("i")
    DynamicMine = Part("n", "QuestCompletionDynamicMine")
    WizardProgress = Field("w")
    Periodic = Part("pq", "QuestCompletionPeriodic")
    ByTroopsTier = Part("tt", "QuestCompletionByTroopsTier")
    GeneralsMonster = Part("gm", "QuestCompletionGeneralsMonster")
    Generals = Part("gr", "QuestCompletionGenerals")
    GuaranteedReward = Part("gg", "QuestCompletionGuaranteedReward")
    VipOffer = Field("vo")


class QuestCompletionByDrawingOrTechnology(Record):
    DrawingId = Int("i")
    Part = Int("l")


class QuestCompletionGuaranteedReward(Record):
    ItemToActivate = Enum("i", BlackMarketItemId)
    ActivationsToGetGuaranteedDrop = Int("c")
    ActivationsInRow = Int("a")


class QuestCompletionByAbility(Record):
    AbilityId = Int("i")
    Level = Int("l")


class QuestCompletionByExternalBuilding(Record):
    TypeId = Int("i")
    Level = Int("l")
    CountRequired = Int("r")


class QuestCompletionFeature(Record):
    """Asks the player for a new skin of the base."""

    CountRequired = Int("r")
    CountBought = Int("c")
    BuyTime = Date("b")
    Deadline = Date("d")


class QuestCompletionByBlackMarketItem(Record):
    ItemsApproved = List("i", Enum("", BlackMarketItemId))
    Action = Int("a")


class QuestCompletionDynamicMine(Record):
    ActionType = Int("a")
    ResourceTypeId = Int("r", optional=True)
    Level = Int("l")
    MinutesToDefend = Double("m", optional=True)
    DefendingStartTimeByLocationId = Map("s", Date(""))
    ResourcesToCollect = Double("c", optional=True)
    ResourcesCollected = Double("f", optional=True)


class QuestCompletionByTroopsTier(Record):
    TroopsTierId = Int("i")
    Level = Int("l")


class QuestCompletionGeneralsMonster(Record):
    MaxDemandedWonMonsterLevel = Int("m")


class QuestCompletionGenerals(Record):
    Action = Int("a")
    Value = Int("v")


class QuestCompletionTournament(Record):
    UserLeague = Int("l")
    UserGroup = Int("g", optional=True)
    SetTournamentStats = Flag("ts")
    AllianceId = Long("ai")
    AllianceJoinDate = Date("aj")
    AllianceLeague = Int("al")
    AllianceMembersCount = Long("amc")
    GatheredUserPoints = List("gp", "TournamentStatisticsItem")
    AllianceUserPoints = Double("au")
    AllianceOverallPoints = Long("ga")
    OverallPoints = Long("go")
    UserRatingPosition = Int("rp")
    SuperLeagueRatingPosition = Int("slp")
    AllianceRatingPosition = Int("arp")
    GlobalMultiplier = Double("gm")
    AllianceMultiplier = Double("am")
    TournamentStartDate = Date("sd")
    TournamentEndDate = Date("ed")
    AllianceOverallTag = Long("rt", optional=True)
    VictoryPoints = Int("vp")
    CompetitorAllianceData = Part("cd", "CompletionCompetitorAllianceData")
    CvCSummaryInfo = Part("cvs", "CompletionCvCSummaryInfo")


class CompletionCompetitorAllianceData(Record):
    CompetitorGroupId = Int("cg")
    CompetitorAllianceId = Long("ca", optional=True)
    CompetitorVictoryPoints = Int("vp")
    CompetitorAllianceOverallPoints = Long("cp")


class CompletionCvCSummaryInfo(Record):
    LeaguePosition = Int("p")


class QuestCompletionByClient(Record):
    Code = Int("c")
    Param = Long("p")


class QuestCompletionByServer(Record):
    Code = Int("c")
    Parameter = Double("p")


class QuestCompletionByBuilding(Record):
    SotId = Enum("i", ObjectTypeId)
    SlotId = Int("s", optional=True)
    Level = Int("l")
    CountRequired = Int("r")
    CountBuilt = Int("b")


class QuestCompletionByTechnology(Record):
    SotId = Enum("i", ObjectTypeId)
    Level = Int("l")


class QuestCompletionByTroops(Record):
    TroopsTypeId = Enum("i", ObjectTypeId)
    CountRequired = Long("r")
    CountBuilt = Long("b")
    StrictTypeMatch = Flag("s")
    Deadline = Date("d")


class QuestCompletionByBattle(Record):
    Attack = Flag("a")
    OrderId = Int("o", optional=True)
    SuccessfulOnly = Flag("s")
    MinDemandedUserLevel = Int("n", optional=True)
    RobberyCount = Int("c")
    InitialRobberyCount = Int("i", optional=True)
    GotResources = Double("p")
    TargetResources = Double("r", optional=True)
    LeftPowerPoints = Long("l")
    TargetPowerPoints = Long("t", optional=True)


class QuestCompletionRaidLocation(Record):
    StoryId = Int("y", optional=True)
    StepId = Int("p", optional=True)
    MaxDemandedWonLocationLevel = Int("l")
    FutureLocationLevel = Int("f", optional=True)
    LocationLevel = Int("n", optional=True)
    LocationKindId = Int("o", optional=True)
    InitialLocationsCount = Int("c", optional=True)
    LocationsLeft = Int("s")


class QuestCompletionByStats(Record):
    StatsTypeId = Int("t")
    GameCenterAchievementId = Int("g")
    ValueRequired = Double("v")
    Level = Int("l")
    MaxLevel = Int("m")


class QuestCompletionDaily(Record):
    DurationMinutes = Double("d")


class QuestCompletionPeriodic(Record):
    QuestData = Part("q", "PeriodicQuestData")
    CurrentPoints = Long("b")


class PeriodicQuestData(Record):
    PrototypeId = Int("p")
    NeedCollectPoints = Int("c")
    Filter = Field("f")
    Prize = Part("pz", "UserPrize")
    IsDisposable = Flag("d")


class UserQuestDataDaily(Record):
    FirstRefreshTime = Date("f")
    LastRefreshTime = Date("r")
    RefreshesNumber = Int("n")
    UsedBlackMarketItemResetDailyCount = Int("z")


class UserQuestDataWizard(Record):
    CompletedWizards = List("l", Int(""))


class UserQuestDataFutureCity(Record):
    CompletedWizardPrototypes = List("c", Int(""))


class UserPeriodicQuestData(Record):
    Groups = List("g", "UserPeriodicQuestGroupData")


class UserPeriodicQuestGroupData(Record):
    GroupId = Int("g")
    QuestsPackId = Int("qp")
    LastQuestsPackId = Int("lp", optional=True)
    CycleIndex = Int("ci")
    LastCycleIndex = Int("li", optional=True)
    StartTime = Date("s")
    LifeTime = Long("l")
    DeadLine = Date("d")
    PeriodicQuestsData = List("p", "UserPeriodicQuestStateData")


class UserPeriodicQuestStateData(Record):
    GroupId = Int("g")
    QuestStateId = Int("s")
    QuestId = Int("q")
    DeadLine = Date("d")
    QuestState = Part("qs", "QuestState")
    QuestStaticData = Part("sd", "PeriodicQuestData")


class StaticDailyQuestData(Record):
    RefreshesNumberPerDay = Int("r")
    RefreshDelayHours = Double("d")
    MaximumClosedQuests = Int("m")
    DailyQuestTypes = List("t", Field(""))
    QuestDescriptions = List("q", "DailyQuestDescription")
    RefreshLimitByKind = Map("rl", Int(""))
    QuestCountBonusByVipLevel = Map("cl", Field(""))


class DailyQuestDescription(Record):
    QuestId = Int("i")
    DailyQuestTypeId = Int("t")
    Name = Part("n", "LocalizedText")
    Kind = Int("k")
    Rareness = Int("r")


class GlobalEventStateId(IntEnum):
    Active = 1


class GlobalEventCategoryId(IntEnum):
    Quest = 0
    StaticDiscount = 1
    GeneralsEvent = 6


class GlobalEvent(Record):
    """An event that is announced to all players."""

    Id = Long("i")
    StateId = Int("s")
    CategoryId = Int("c")
    DateFilter = Part("d", "EventDateFilter")
    AllianceFilter = Part("a", "EventAllianceFilter")
    GlobalEventQuestData = Part("q", "GlobalEventQuestData")
    GlobalEventStaticDiscountData = Part("n", "GlobalEventStaticDiscountData")
    GlobalEventGeneralsData = Part("ge", "GlobalEventGeneralsData")
    TeaserData = Part("td", "GlobalEventTeaserData")


class EventDateFilter(Record):
    DateFrom = Date("s")
    DateTo = Date("f")


class EventAllianceFilter(Record):
    MinAllianceCityLevel = Int("l")


class GlobalEventQuestData(Record):
    Quest = Part("q", "Quest")
    UpcomingEventName = Part("un", "LocalizedText")


class GlobalEventGeneralsData(Record):
    TemplateId = Int("t", optional=True)


class GlobalEventStaticDiscountData(Record):
    TypeIds = List("t", Int(""))
    DiscountValue = Double("v")
    ActiveEventText = Part("anm", "LocalizedText")
    UpcomingEventText = Part("unm", "LocalizedText")


class GlobalEventTeaserData(Record):
    """The announcement of a tournament in rounds."""

    Tournament = Part("t", "TournamentTeaserData")
    Round = Field("rd")


class TournamentTeaserData(Record):
    AllianceLeague = Int("al")
    CompetitorData = Part("cd", "CompetitorAllianceTeaserData")


class CompetitorAllianceTeaserData(Record):
    CompetitorGroup = Int("g")
    CompetitorAllianceId = Long("a")
