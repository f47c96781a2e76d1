"""Offers of the bank."""

from ..fields import Date, Double, Field, Flag, Int, List, Long, Map, Part, Record, String


class UserPromotionOfferData(Record):
    NextOfferId = Long("n")
    PromotionOffers = List("e", "UserPromotionOffer")
    CompletedOffersByTypeId = Field("c")


class UserPromotionOffer(Record):
    OfferId = Long("i")
    TypeId = Int("t")
    GivenTime = Date("g")
    ValidTill = Date("v")
    Prize = Part("p", "UnitedPrize")
    Prizes = List("l", "UnitedPrize")
    StateId = Int("s")
    ShowPurchaseDetails = Flag("n")
    PromotionExposureId = String("e")
    VirtualCurrencyType = Int("vc")
    PackageId = Int("h")
    PromotionId = Int("y")
    PromotionRunId = Int("d", optional=True)
    UsageCount = Int("u")
    BoughtCount = Int("b")
    PriceId = Int("z", optional=True)
    TriggerData = Field("r")
    RetentionData = Part("a", "RetentionData")
    BankPackageData = Field("q")
    FreeGiftData = Field("x")
    SubtractedPrize = Part("sp", "UserPrize")
    GivenPrize = Part("np", "UserPrize")
    TotalPrimaryPrizeOrder = Field("po")
    TotalSecondaryPrizeOrder = Field("so")
    InterfaceSettings = String("isj")
    GoldMoneyPrice = Long("gp")
    TopazesPrice = Long("tz")
    BonusPercents = Double("bp")


class UnitedPrize(Record):
    PrimaryPrize = Part("p", "UserPrize")
    SecondaryPrize = Part("s", "UserPrize")


class RetentionData(Record):
    RetentionPackageId = Int("p")
    PrizeReceivedDates = List("d", Date(""))
    Closed = Flag("c")
    PrizeMerged = Flag("m")


class PromotionOfferInput(Record):
    PromotionOfferId = Long("p")


class GetFreeOfferOutput(Record):
    Offer = Part("o", "UserPromotionOffer")


class TakeRetentionPackPrizeOutput(Record):
    GivenPrize = Part("u", "UserPrize")


class MarkOffersInput(Record):
    MarkOffers = List("o", "OfferMark")


class OfferMark(Record):
    PromotionOfferId = Long("i")
    StateId = Int("s")
    TabId = String("t")
    Position = Int("p", optional=True)
    ExposureLocation = Field("e")
    ClickedMore = Field("m")


class TriggerEventsInput(Record):
    Events = List("l", "TriggerEvent")


class TriggerEvent(Record):
    UserId = Long("u")
    EventType = Int("e")
    WorkersCount = Int("w", optional=True)
    GoldMoney = Double("g")


class UserBluelightData(Record):
    BluelightByEventIds = Map("d", "BluelightState")
    PointsOverflow = Double("p")
    LastBluelightEventId = Long("l")


class BluelightState(Record):
    EventId = Long("i")
    UserGroupId = Int("gi")
    StepId = Int("si")
    StepsPoints = List("sp", Double(""))
    LastDepositId = Int("d")
    Points = Double("pc")
    PointsRequired = Double("pr")
    BeginTime = Date("st")
    EndTime = Date("et")
    StateId = Int("bs")
    BonusId = Int("bi")
    ObtainedBonusIds = List("ob", Int(""))


class BluelightBonusInput(Record):
    Id = Long("i")
    BonusId = Int("bi")
