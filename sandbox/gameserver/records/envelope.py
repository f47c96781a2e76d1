"""The records that are part of every game request and answer, and the records of the commands."""

from ..fields import Date, Enum, Field, Flag, Int, List, Long, Map, Part, Record, String
from .enums import BoostTypeId


class RequestDto(Record):
    always = ("KnownUserRevision", "KnownServerTime", "IsForceRefresh",
              "DenyLowLevelUserSendMessage")

    KnownUserRevision = Long("r")
    KnownServerTime = Date("t")
    KnownQuestIds = List("q", Int(""))
    LastKnownMessageId = Long("km")
    RefreshRequests = Part("n", "RefreshRequestsDto")
    MessagesRemoveIds = List("z", Long(""))
    MessagesMarkAsReadIds = List("m", Long(""))
    GlobalMessagesMarkAsReadIds = List("y", Int(""))
    ReadAchievementDtos = List("a", "ReadAchievementDto")
    FavoriteUsers = List("k", "FavoriteUser")
    FavoriteLocations = List("i", "FavoriteLocation")
    UpdatedSettings = Part("s", "UserGameSettings")
    UpdatedChatSettings = Part("w", "UserChatSettings")
    LastVipChatMessageId = Long("h")
    CurrentUserSessionStartTime = Date("u")
    CurrentUserSessionInGameTimeMs = Long("g")
    ClickedResourceBuildingIds = List("e", "ClickedBuildingInfo")
    OpenedBoxes = List("b", "OpenedBoxInfo")
    DragonHitsMade = Int("hm")
    IsForceRefresh = Flag("j")
    MarkedQuestsAsRead = List("p", Long(""))
    DenyLowLevelUserSendMessage = Flag("v")
    KnownAllianceEffectsUpdateTime = Date("an")
    KnownServiceMessageIds = List("sm", Int(""))
    Value = Field("o")


class OpenedBoxInfo(Record):
    """One box of resources that the player has opened in a base."""

    LastBoxId = Long("i")
    UserId = Long("u")
    Box = Part("b", "Resources")


class AutoRefreshRequestDto(RequestDto):
    ChatRefresh = Part("chat", "ChatRefreshRequest")
    FailoverStatistics = Part("failstats", "FailoverStatisticsDto")
    MapRefresh = Part("map", "MapRefreshInput")
    JournalRefresh = Part("journal", "JournalRefreshInput")


class RefreshRequestsDto(Record):
    RefreshKnownUserNotes = Flag("n")


class ReadAchievementDto(Record):
    TypeId = Int("i")
    Level = Int("l")


class ClickedBuildingInfo(Record):
    ClickId = Long("c", optional=True)
    BuildingId = Long("i")
    CollectedResources = Part("r", "Resources")


class MapBlocksInput(Record):
    Blocks = List("b", "MapPos")


class TowerPositionInput(Record):
    always = ("TowerNumber",)

    TowerNumber = Int("n")


class MapTrackingBlock(Record):
    always = ("Id", "MapHash", "UnitsHash")

    Id = Int("i")
    MapHash = Long("m")
    UnitsHash = Long("u")


class MapRefreshInput(Record):
    TrackedBlocks = List("b", "MapTrackingBlock")


class JournalRefreshInput(Record):
    LastKnownClientJournalRecordId = Long("i")


class FailoverStatisticsDto(Record):
    RetryRequestsSent = Int("n")
    Timeouts = Int("t")
    TimeoutsOnRead = Int("a")
    ExtendedTimeoutReadDone = Int("e")
    AbortDuringRead = Int("b")
    RequestsRestored = Int("d")
    RequestsResponsesNotFound = Int("m")


class ResponseDto(Record):
    ServerTime = Date("t")
    RefreshTimeoutMs = Long("e")
    RefreshUserNoteTimeoutMs = Long("f")
    RefreshResults = Part("r", "RefreshResultsDto")
    Quests = List("q", Field(""))
    Messages = List("m", "Message")
    AllianceTacticsNormalizableData = Field("an")
    UserRevision = Long("v")
    LastJournalClientId = Long("j", optional=True)
    UserNormalizationTime = Date("n")
    MessagesCountByGroup = List("s", "GroupCounter")
    ServiceGlobalMessages = List("z", "GlobalMessage")
    UserGameData = Part("g", "UserGameData")
    Value = Field("o")


class AutoRefreshResponseDto(ResponseDto):
    ChatRefresh = Part("chat", "ChatRefreshResponse")
    MapRefresh = Field("map")


class RefreshResultsDto(Record):
    UserNotes = List("n", "UserNote")


class BuyInput(Record):
    always = ("BuyInstantly",)
    needed = ("SceneObject",)

    SceneObject = Part("o", "SceneObject")
    BuyInstantly = Flag("n")


class BuyOutput(Record):
    Id = Long("i")
    Price = Part("p", "Resources")
    ConstructionBlockPrice = Int("c")
    Time = Date("t")
    FinishTime = Date("f")


class CancelBuyInput(Record):
    needed = ("TypeId", "ObjectId")

    TypeId = Int("t")
    ObjectId = Long("i")


class CancelBuyOutput(Record):
    Compensation = Part("r", "Resources")
    ConstructionBlocks = Int("c")


class ConstructExternalBuildingInput(Record):
    needed = ("TypeId", "MapPos")

    TypeId = Int("i")
    MapPos = Part("m", "MapPos")


class ExternalBuildingInput(Record):
    always = ("Id",)

    Id = Int("i")


class ConstructExternalBuildingOutput(Record):
    Building = Part("b", "ExternalBuilding")
    Price = Part("p", "ExternalBuildingPrice")


class ContributeResourcesInput(Record):
    needed = ("TowerId", "Resources")

    TowerId = Long("t")
    Resources = Part("r", "Resources")
    StartUpgrade = Flag("s")


class ConversionInput(Record):
    always = ("TypeId", "ScaleFactor")

    TypeId = Int("i")
    ScaleFactor = Int("f")


class ConversionOutput(Record):
    Price = Part("p", "Resources")
    Job = Part("j", "ResourcesConversionJob")


class DefenceTechnologyInput(Record):
    always = ("TypeId", "Level")

    TypeId = Int("t")
    Level = Int("n")


class BuyBoostInput(Record):
    always = ("TypeId", "ResourceBoostPercentage", "AutoRenewal")

    TypeId = Enum("t", BoostTypeId)
    ObjectId = Long("i", optional=True)
    RequestedObjectLevel = Int("l", optional=True)
    ResourceBoostPercentage = Int("r")
    AutoRenewal = Flag("a")
    BlackMarketItemId = Int("b", optional=True)
    ItemCount = Int("c", optional=True)
    Price = Part("p", "Resources")


class BuyBoostOutput(Record):
    Price = Part("r", "Resources")
    ResourceBoostUntil = Date("u")


class AutoRenewalInput(Record):
    always = ("BoostAutoRenewal", "TypeId")

    BoostAutoRenewal = Flag("a")
    TypeId = Enum("t", BoostTypeId)


class MessagesDto(Record):
    always = ("KnownUserRevision",)

    KnownUserRevision = Long("r")
    MessagesRemoveIds = List("z", Long(""))
    MessagesMarkAsReadIds = List("m", Long(""))
    ConversationsRemoveIds = List("cr", Long(""))
    ConversationsMarkAsReadIds = List("mr", Long(""))
    Value = Field("o")


class ChatSendMessageInput(Record):
    needed = ("RoomId",)

    RoomId = String("r")
    Message = String("m")


class ChatSendMessageOutput(Record):
    Status = Flag("s")
    BannedUntil = Date("b")
    BanReason = String("r")


class RoomIds(Record):
    RoomIds = List("r", String(""))


class GetNotesInput(Record):
    UserIds = List("u", Long(""))
    AllianceIds = List("a", Long(""))
    LocationIds = List("l", Long(""))
    WithOccupants = Flag("o")
    WithAllianceOwners = Flag("w")
    WithAllMatchingAlliances = Flag("m")


class UserNotesInput(Record):
    UserIds = List("u", Long(""))
    UserSocialIds = List("s", String(""))


class LocationIdsInput(Record):
    LocationIds = List("l", Long(""))


class LocationNotesInput(Record):
    LocationIds = List("i", Long(""))


class OrderInput(Record):
    needed = ("OrderId",)

    OrderId = Long("i")


class BuildingIdInput(Record):
    BuildingId = Long("i")


class UpgradeRobotInput(Record):
    UpgradingRobotId = Long("i")
    NewRobotTypeId = Int("t")


class UpgradeRobotOutput(Record):
    UpgradedRobot = Part("o", "SceneObject")
    Price = Part("p", "Resources")


class CountryInput(Record):
    Code = String("c")


class CharacterInput(Record):
    always = ("CharacterId", "ChangeAvatarIfDeleted")

    CharacterId = Int("c")
    ChangeAvatarIfDeleted = Flag("a")


class RenameInput(Record):
    always = ("BuyBlackMarketItem",)

    Name = String("n")
    BuyBlackMarketItem = Flag("b")


class AvatarInput(Record):
    always = ("BuyBlackMarketItem",)

    AvatarId = String("a")
    BuyBlackMarketItem = Flag("b")


class VisitInput(Record):
    VisitorUserId = Long("v")
    UserId = Long("i")


class ClaimTroopsOutput(Record):
    ChangedOrder = Part("c", "TroopsOrder")
    StartedOrder = Part("s", "TroopsOrder")


class TierInput(Record):
    TierId = Int("t")


class TierOutput(Record):
    TroopsTierLevelInfo = Part("o", "TroopsTierObjLevelInfo")


class AchievementInput(Record):
    always = ("TypeId", "Level")

    TypeId = Int("i")
    Level = Int("l")


class FindAllianceRatingInput(Record):
    AllianceId = Long("a")
    Count = Int("c")


class FindAlliancesInput(Record):
    always = ("IndexFrom", "MaxCount", "WithShortNames")

    Name = String("n")
    IndexFrom = Int("f")
    MaxCount = Int("c")
    WithShortNames = Flag("s")


class TierPointsInput(Record):
    always = ("TierId", "UseItem", "Attack", "Defence", "Speed", "Capacity")

    TierId = Int("t")
    UseItem = Flag("b")
    Attack = Int("a")
    Defence = Int("d")
    Speed = Int("s")
    Capacity = Int("p")


class InviterInput(Record):
    InviterSocialId = String("i")
    SocialInvitationNetworkId = Int("c")


class GiftCodeInput(Record):
    Code = String("c")


class GiftCodeOutput(Record):
    IsApplied = Flag("a")


class CalculateRewardOutput(Record):
    Prize = Part("p", "UserPrize")


class ClaimSessionChestRewardOutput(Record):
    NextChestFinishTime = Date("n")


class ContactInput(Record):
    UserId = Long("i")
    GroupId = Int("g")
    Comment = String("n")


class RadarUsersInput(Record):
    always = ("OrderTypeId", "MinLevel", "MaxLevel", "Desc", "StartIndex", "Count")

    OrderTypeId = Int("o")
    MinLevel = Int("mi")
    MaxLevel = Int("mx")
    Desc = Flag("d")
    StartIndex = Int("s")
    Count = Int("e")


class TryCompleteInput(Record):
    always = ("Code", "Param")

    Code = Int("c")
    Param = Long("p")


class TournamentsRatingsInput(Record):
    PrototypeId = Int("i")
    AllianceId = Long("a")
    League = Int("l")
    Count = Int("c")
    GroupId = Int("g")


class TournamentRatingPageInput(Record):
    PrototypeId = Int("p")
    AllianceId = Long("a", optional=True)
    League = Int("l")
    Count = Int("c")
    Direction = Int("d")


class FindAllianceInTournamentInput(Record):
    Name = String("n")
    TournamentPrototypeId = Int("p")
    League = Int("l")


class GetCvCSummaryInput(Record):
    AddCurrentRound = Flag("c")
    PrototypeId = Int("p")
    League = Int("l")
    AllianceId = Long("a", optional=True)
    StartPosition = Int("s", optional=True)
    Count = Int("n")
    WithPrediction = Flag("r")


class GetCvCTournamentTableRecordInput(Record):
    PrototypeId = Int("p")
    AllianceId = Long("a")


class MessagesInput(Record):
    UserId = Long("u", optional=True)
    FromMessageId = Long("s")


class RatingTopInput(Record):
    always = ("RatingType", "RatingPeriod", "EntityId", "Points", "Move", "Count", "WithStartPosition")

    RatingType = Long("t")
    RatingPeriod = Int("r")
    EntityId = Long("u")
    Points = Long("p")
    Move = Int("m")
    Count = Int("c")
    WithStartPosition = Flag("w")


class StartQuestInput(Record):
    QuestId = Int("i")


class QuestToClose(Record):
    QuestId = Int("i")
    SelectableBonusesIds = List("b", Int(""))


class CloseQuestsInput(Record):
    Quests = List("q", "QuestToClose")


class PreferencesInput(Record):
    NewPreferences = List("n", "PreferenceByCategory")


class PreferenceByCategory(Record):
    always = ("Category",)
    needed = ("Preference",)

    Category = Int("c")
    Preference = Part("p", "UserNotificationPreference")


class NotificationSettingsInput(Record):
    Settings = Map("s", Int(""))
    InternalSettings = Map("g", Flag(""))


class InitializeGiftsInput(Record):
    GiftRequests = List("g", "ClientGiftRequest")


class UnitSendInput(Record):
    always = ("OwnerUserId", "TargetUserId", "TargetTypeId", "IsFromUserContacts")

    OwnerUserId = Long("o")
    TargetUserId = Long("t")
    TargetExternalSlotId = Int("s", optional=True)
    TargetTypeId = Int("u")
    CooperativeAttackId = Long("a", optional=True)
    TradingPayload = Part("di", "TradingPayload")
    TroopsPayload = Part("ti", "TroopsPayload")
    BunkerTroops = Part("bt", "Troops")
    BlackMarketItemIds = List("b", Int(""))
    KnownTargetMapPos = Part("k", "MapPos")
    IsFromUserContacts = Flag("uc")


class ClientGiftRequest(Record):
    needed = ("RequestId",)

    From = String("f")
    RequestId = String("r")
    CreatedTime = String("d")
    FromSocialId = String("s")


class AcceptGiftsInput(Record):
    RequestIds = List("i", String(""))
    UserAccessToken = String("t")


class InitializeGiftsOutput(Record):
    GiftInfo = Part("g", "FreeGiftsInfo")


class AcceptFreeGiftsOutput(Record):
    RemovedRequestIds = List("r", String(""))
    Account = Part("a", "UserAccount")
    RemoveOnClient = Flag("m")


class SendGiftsInput(Record):
    Receivers = List("u", String(""))
    SendBack = Flag("b")
    BaseRequestId = String("r")


class CheckNameOutput(Record):
    InvalidName = Flag("i")
    Taken = Flag("t")
    AlternativeNames = List("a", String(""))


class OpenFutureCityOutput(Record):
    UserPrize = Part("p", "UserPrize")


class WorkerOutput(Record):
    Price = Part("r", "Resources")


class ScheduleCooperativeAttackInput(Record):
    TargetSectorId = Long("ts")
    ScheduledMinutes = Int("st")
    ItemId = Int("i", optional=True)
    Troops = Part("t", "Troops")
    BunkerTroops = Part("bt", "Troops")
    Generals = Part("g", "GeneralsSquad")
    Comment = String("c")


class CancelCooperativeAttackInput(Record):
    InitiatorUserId = Long("i")
    CooperativeAttackId = Long("a")


class DeployExternalBuildingInput(Record):
    always = ("BuildingId",)
    needed = ("MapPos",)

    BuildingId = Int("i")
    MapPos = Part("m", "MapPos")


class PeriodicQuestItemInput(Record):
    always = ("ItemId",)

    ItemId = Int("i")
    QuestId = Int("q")
