"""The records that players see of one another: notes, chat and news."""

from ..fields import Date, Double, Enum, Field, Flag, Int, List, Long, Map, Part, Record, String
from .enums import AllianceMemberRankId, MapStateId, ResourceTypeId


class UserNote(Record):
    """The public data of a player."""

    Id = Long("i")
    SegmentId = Int("g")
    Revision = Long("v")
    SocialId = String("s")
    PhotoUrl = String("p")
    FullName = String("n")
    RegistrationTime = Date("r")
    LastReturnDate = Date("lr")
    Level = Int("l")
    SectorName = String("a")
    SectorAvatar = String("u")
    CountryCode = String("w")
    MapPos = Part("m", "MapPos")
    MapStateId = Enum("ms", MapStateId)
    MapV2StateId = Field("mp")
    CharacterTypeId = Int("rt", optional=True)
    AllianceId = Long("x", optional=True)
    AllianceRankId = Enum("y", AllianceMemberRankId)
    MobilizersCount = Int("mc")
    SectorSkinId = Int("si")
    ActiveVipLevel = Int("av", optional=True)
    LastSectorRobberyDate = Date("k")
    LastMissileStrikeDate = Date("b")
    EffectItems = List("el", "LightEffectItem")
    HasVipPanelSectorName = Flag("np")
    ExternalSlots = List("es", "ExternalSlotNote")
    TournamentIdToUserScores = Map("ts", List("", "TournamentStatisticsItem"))
    FutureCityAvailable = Flag("fc")
    OccupantUserId = Long("o", optional=True)


class ExternalSlotNote(Record):
    SlotId = Int("s")
    MapPos = Part("p", "MapPos")
    KindId = Int("k")
    BuildingInfo = Part("b", "ExternalBuildingInfo")


class ExternalBuildingInfo(Record):
    IsBroken = Flag("b")
    IsDeploying = Flag("d")
    BuildingTypeId = Int("t")
    Level = Int("s")


class UnitNote(Record):
    """The public data of a march."""

    UnitId = Long("i")
    OwnerUserId = Long("o")
    TargetUserId = Long("t")
    From = Part("f", "MapPos")
    To = Part("p", "MapPos")
    Departure = Date("d")
    Arrival = Date("a")
    Kind = Int("k")


class MapNotes(Record):
    UserNotes = List("n", "UserNote")
    LocationNotes = List("l", "LocationNote")


class GetRadarUsersOutput(Record):
    UserNotes = List("n", "UserNote")
    LastIndex = Int("i")


class RatingItem(Record):
    EntityId = Long("u")
    ObjId = Long("o", optional=True)
    Points = Long("p")
    Time = Date("t")


class UserRating(Record):
    LastWeekPoints = Long("o")
    LastWeekPlace = Int("a")
    AllTimePoints = Long("n")
    AllTimePlace = Int("e")
    ThisWeekPoints = Long("p")
    ThisWeekPlace = Int("l")


class UserRatingsOutput(Record):
    AttackerRating = Part("a", "UserRating")
    DefenderRating = Part("d", "UserRating")
    RobberRating = Part("r", "UserRating")
    RaidsRating = Part("b", "UserRating")
    FutureRaidsRating = Part("f", "UserRating")


class RatingOutput(Record):
    Tops = Map("t", "RatingTop")
    UserNotes = List("u", "UserNote")
    AllianceNotes = List("a", "AllianceNote")


class RatingTop(Record):
    Items = List("t", "RatingItem")
    StartPosition = Int("p")
    ItemPositions = List("i", Int(""))


class GetRatingTopOutput(Record):
    TopItems = List("t", "RatingItem")
    AdditionalItems = List("d", "RatingItem")
    StartPosition = Int("p")
    UserNotes = List("u", "UserNote")
    AllianceNotes = List("a", "AllianceNote")


class RatingPrizes(Record):
    RatingType = Long("t")
    Prizes = List("p", "UserPrize")


class AllianceNote(Record):
    """The public data of an alliance."""

    Id = Long("i")
    SegmentId = Int("g")
    Revision = Long("v")
    OwnerUserId = Long("o")
    Name = String("a")
    Logo = String("f")
    MembersCount = Long("m")
    MembersLimit = Long("l")
    Language = Int("n")
    MobilizersAddedCount = Int("z")
    MembersAddedByMobilizersCount = Int("x")
    RequiredMemberLevel = Int("r", optional=True)
    AcademyData = Part("y", "AllianceAcademyData")
    ShortName = String("s")
    CreationTime = Date("b")
    TowersCount = Long("e")
    CompletedAchievementLevels = List("c", Int(""))  # a level for each type, from type 1 on
    AllianceCityId = Long("ac", optional=True)
    ActiveTacticsEffects = List("te", "AllianceTacticsEffect")
    ActiveTacticsBonuses = List("tb", "TacticsEffectsBonuses")


class MineNote(Record):
    TypeId = Int("t")
    ResourceTotal = Int("r")
    TimeFound = Date("f")
    TimeToLiveDays = Int("l")
    CollectedResourceLimit = Double("b")
    CollectionTimeDelayHours = Double("d")
    ResourceTypeId = Enum("e", ResourceTypeId)
    FreeFrom = Date("df")
    Resources = Double("dr", optional=True)
    AttackersMinimalLevel = Int("n", optional=True)
    AttackersMaximalLevel = Int("x", optional=True)


class LocationMineData(Record):
    """The data of a mine that only its holder gets."""

    TypeId = Int("t")
    ResourceTotal = Int("r")
    ResourceTypeId = Enum("h", ResourceTypeId)
    TimeFound = Date("f")
    TimeToLiveDays = Int("l")
    CollectedResourceLimit = Double("b")
    CollectionTimeDelayHours = Double("d")
    LastCollectionTime = Date("s")
    AttackersMinimalLevel = Int("n", optional=True)
    AttackersMaximalLevel = Int("x", optional=True)
    DynamicMineData = Part("e", "DynamicMineData")


class DynamicMineData(Record):
    MineTypeInfoId = Int("t")
    FreeFrom = Date("f")
    Resources = Double("r")
    MiningSpeed = Double("s")
    CapacityBonusByTroopsTypeId = Map("c", Double(""))


class LocationNote(Record):
    """The public data of a mine, a tower or a city on the map."""

    Id = Long("i")
    SegmentId = Int("g")
    Hash = Long("h")
    Revision = Long("v")
    MapPos = Part("m", "MapPos")
    Name = String("a")
    OccupantUserId = Long("o", optional=True)
    OccupantAllianceId = Long("c", optional=True)
    OccupationStartTime = Date("d")
    Finalized = Flag("f")
    MineInfo = Part("n", "MineNote")
    TowerInfo = Part("t", "LocationNoteTowerData")
    CityInfo = Part("l", "LocationNoteCityData")
    EffectItems = List("el", Field(""))


class LocationNoteTowerData(Record):
    Level = Int("l")
    ConsumptionStartTime = Date("c")
    UpgradeFinishTime = Date("uf")
    TowerBonusLevel = Int("x", optional=True)


class LocationNoteCityData(Record):
    AllianceId = Long("i", optional=True)
    TimeCreated = Date("c")
    LastDowngradeTime = Date("d")
    Level = Int("l")
    InfluenceByTechnologies = Double("t")
    TournamentFlags = List("tf", "AllianceCityFlag")
    CooloffData = Part("cd", "AllianceCityCooloffData")
    TournamentIdToLeague = Map("at", Int(""))
    ActiveSkin = Field("cs")


class AdministrativeMessage(Record):
    """News about the game. The client has the text for each type."""

    Type = Int("t")
    AllianceA = Long("a", optional=True)
    AllianceB = Long("b", optional=True)
    AllianceNameA = String("z")
    AllianceNameB = String("x")
    TowerId = Long("i", optional=True)
    TowerNumber = Int("n", optional=True)
    TowerLevel = Int("l", optional=True)
    TowerPos = Part("p", "MapPos")
    AchievementTypeId = Int("c", optional=True)
    AchievementLevel = Long("h", optional=True)


class ChatMessage(Record):
    Id = Long("i")
    Time = Date("t")
    UserId = Long("u")
    UserSegmentId = Int("s")
    UserName = String("n")
    Text = String("m")
    ClearRoom = Flag("c")
    AdministrativeMessage = Part("d", "AdministrativeMessage")


class ChatRoomUpdate(Record):
    RoomId = String("r")
    Messages = List("m", "ChatMessage")
    RoomData = Map("d", String(""), keys=str)


class ChatRefreshRequest(Record):
    always = ("SessionId", "KnownMessageId")

    SessionId = Long("s")
    KnownMessageId = Long("i")
    RoomIds = List("r", String(""))


class ChatRefreshResponse(Record):
    SessionId = Long("s")
    KnownMessageId = Long("i")
    RoomUpdates = List("r", "ChatRoomUpdate")


class ClientAction(Record):
    """Something that the player can open from a message."""

    Type = Int("t")
    ArgStr = String("s")
    ArgInt = Int("i", optional=True)
    ArgInt2 = Int("z", optional=True)


class DiscussionAction(Record):
    Enabled = Flag("e")
    DiscussionLink = String("u")
    MinUserLevel = Int("l")


class GlobalMessage(Record):
    Id = Int("i")
    Type = Field("k")
    Header = Part("h", "LocalizedText")
    Text = Part("t", "LocalizedText")
    PathToImage = String("p")
    PathToPreviewImage = String("s")
    BigImage = Flag("b")
    ActionOnRead = Part("a", "ClientAction")
    Discussion = Part("d", "DiscussionAction")
    ShowMode = Field("c")
    ActiveTo = Date("e")
    ServiceText = String("v")


class VipSupportCodeInput(Record):
    Code = Int("c")


class VipSupportRatingInput(Record):
    QualityRating = Int("r")
    Message = String("m")
    DialogId = Long("d")
    AgentId = Int("a")
