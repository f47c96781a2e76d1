"""The records of a world file. The members have the same names in the file and here."""

from ..fields import Field, Int, List, Map, Part, Record, String


class WorldFile(Record):
    RequestSignaturePreSeed = String("RequestSignaturePreSeed")
    ResponseSignaturePreSeed = String("ResponseSignaturePreSeed")
    Account = Field("Account")
    Cluster = Part("Cluster", "GameCluster")
    ServerInfo = Part("ServerInfo", "ServerInfo")
    LastClientVersion = Int("LastClientVersion")
    Chat = Field("Chat")
    SignInParameters = List("SignInParameters", String(""))
    ChangedSignInParameters = List("ChangedSignInParameters", String(""))
    ContactHistorySize = Int("ContactHistorySize")
    FutureCity = Part("FutureCity", "FutureCityContent")
    GiftOfTheWeek = Part("GiftOfTheWeek", "QuestState")
    ScrollsOfTheWeek = Part("ScrollsOfTheWeek", "QuestState")
    OfferOfTheWeek = Part("OfferOfTheWeek", "UserPromotionOffer")
    FreeGift = Part("FreeGift", "Resources")
    Deposits = Field("Deposits")
    Products = List("Products", "IapProduct")
    Subscriptions = List("Subscriptions", "SubscriptionDto")
    OfferTexts = Field("OfferTexts")
    TriggeredOffers = Map("TriggeredOffers", "UserPromotionOffer")
    Campaigns = List("Campaigns", "Campaign")
    SupportChoices = List("SupportChoices", "UserPrize")
    GiftCodes = Map("GiftCodes", "Resources", str)
    Manifest = Part("Manifest", "VersionedManifest")
    Quests = List("Quests", "Quest")
    Newcomers = Field("Newcomers")
    Friends = Field("Friends")
    HigherLeague = List("HigherLeague", Int(""))
    QuestOfEachDay = Part("QuestOfEachDay", "QuestState")
    NextQuests = Map("NextQuests", "QuestState")
    SpecialQuests = List("SpecialQuests", "SpecialQuestGroup")
    Configuration = Field("Configuration")  # the name of its file, or the configuration itself
    Start = Part("Start", "StartOfGame")


class FutureCityContent(Record):
    Prize = Part("Prize", "UserPrize")
    Tour = List("Tour", "FutureCityStep")


class FutureCityStep(Record):
    Quest = Part("Quest", "Quest")
    Wanted = Part("Wanted", "QuestCompletion")


class Campaign(Record):
    TypeId = Int("TypeId")
    FromLevel = Int("FromLevel")
    Days = Int("Days")
    Offers = List("Offers", "UserPromotionOffer")


class SpecialQuestGroup(Record):
    GroupId = Int("GroupId")
    Days = Int("Days")
    Quests = List("Quests", "SpecialQuest")
    InTurn = List("InTurn", "SpecialQuest")


class SpecialQuest(Record):
    needed = ("QuestId", "PrototypeId", "Points", "Bonuses")

    QuestId = Int("QuestId")
    PrototypeId = Int("PrototypeId")
    Points = Int("Points")
    Filter = Field("Filter")
    Bonuses = Part("Bonuses", "UserPrize")


class StartOfGame(Record):
    User = Part("User", "User")
    UserNotes = List("UserNotes", "UserNote")
    AllianceNotes = List("AllianceNotes", "AllianceNote")
    LocationNotes = List("LocationNotes", "LocationNote")
    GlobalMessages = List("GlobalMessages", "GlobalMessage")
    Chat = Map("Chat", List("", "ChatMessage"), str)
    Alliance = Part("Alliance", "Alliance")
    AllianceCity = Part("AllianceCity", "LocationCityData")
    War = Field("War")
