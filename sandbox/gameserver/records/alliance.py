"""The player's alliance, which is kept apart from the player's own state."""

from ..fields import Date, Enum, Field, Flag, Int, List, Long, Map, Part, Record, Span, String
from .enums import AllianceMemberRankId


class Alliance(Record):
    """As "GetAlliance" gives it."""

    AllianceId = Long("i")
    Name = String("n")
    AllianceData = Part("d", "AllianceGameData")
    UserNotes = List("u", Field(""))
    RatingLevelPos = Int("p")
    RatingValue = Field("v")


class AllianceGameData(Record):
    Revision = Long("r")
    DeletionInProgress = Flag("d")
    DeletionCannotBeCancelled = Flag("c")
    CreationTime = Date("b")
    AppearanceData = Part("a", "AllianceAppearanceData")
    MembershipData = Part("m", "AllianceMembershipData")
    DeletionTime = Date("e")
    LastRenameTime = Date("l")
    TowerData = Field("t")
    ChatData = Part("q", "AllianceChatData")
    MessageData = Part("y", "AllianceMessageData")
    HelpData = Part("f", "AllianceHelpData")
    PermissionData = Field("p")
    DiplomacyData = Field("x")
    KnownAllianceData = Field("w")
    AcademyData = Part("n", "AllianceAcademyData")
    AchievementData = Field("h")
    MissionData = Field("k")
    AllianceCityData = Part("i", "AllianceCityData")
    TacticsData = Field("td")
    ActivityData = Field("aa")


class AllianceAppearanceData(Record):
    ShortName = String("s")
    Description = String("d")
    ExtendedDescription = String("e")
    Logo = String("f")


class AllianceMembershipData(Record):
    Members = List("m", "AllianceMember")
    MembersLimit = Int("l")
    NewMembersEnabled = Flag("n")
    RequiredMemberLevel = Int("r", optional=True)
    MobilizersCount = Int("mc")
    MembersAddedByMobilizersCnt = Int("mm")
    Language = Int("a")
    RequestsReceived = List("c", Field(""))
    InvitationsSent = List("i", Field(""))
    AllowedToSeeTroopsStats = List("s", Int(""))


class AllianceMember(Record):
    UserId = Long("u")
    RankId = Enum("r", AllianceMemberRankId)
    CanUseAntigen = Flag("c")
    CanMakeDiplomaticDecision = Flag("d")
    LastVisitDate = Date("l")
    State = Field("s")
    JoinDate = Date("j")


class AllianceAcademyData(Record):
    AcademyEnabled = Flag("e")
    AcademyWasEverEnabled = Flag("w")
    CurrentCapacity = Int("u")
    MinUserLevel = Int("l", optional=True)


class AllianceChatData(Record):
    Rooms = Map("r", "AllianceChatRoomData")


class AllianceChatRoomData(Record):
    Name = String("n")
    AllowedRanks = List("k", Enum("", AllianceMemberRankId))
    BannedMembers = Map("b", "AllianceChatBannedMember")


class AllianceChatBannedMember(Record):
    UserId = Long("i")
    BannedUntil = Date("k")


class AllianceMessageData(Record):
    MessageSentDate = Date("t")
    LeaderDailyMessagesSent = Int("l")
    DeputiesDailyMessagesSent = Int("d")


class AllianceRequestDto(Record):
    AllianceId = Long("i")
    KnownAllianceRevision = Long("r")
    Value = Field("o")


class AllianceResponseDto(Record):
    Name = String("n")
    AllianceGameData = Part("d", "AllianceGameData")
    KnownAllianceData = Field("w")
    Value = Field("o")


class AllianceMessageInput(Record):
    Text = String("t")
    Ranks = List("r", Int(""))


class FindAppropriateAlliancesInput(Record):
    always = ("FromPosition", "Count")

    UserLevel = Int("l")
    AllianceLanguage = Int("a")
    FromPosition = Int("f")
    Count = Int("c")
    StrictSearch = Flag("s")


class RespondJoinAcademyInput(Record):
    Cancelled = Flag("c")


class RespondAllianceHelpInput(Record):
    always = ("TargetUserId", "RequestId")

    TargetUserId = Long("u")
    RequestId = Long("r")


class SaveAlliancePermissionsInput(Record):
    needed = ("PermissionByRank",)

    PermissionByRank = Map("p", Int(""))


class ChangeRankInput(Record):
    always = ("UserId", "RankId")

    UserId = Long("u")
    RankId = Enum("r", AllianceMemberRankId)


class CreateAllianceInput(Record):
    Name = String("n")
    ShortName = String("s")
    Flag = String("f")


class AddAllianceRequestInput(Record):
    always = ("AllianceId",)

    AllianceId = Long("a")


class AllianceJoinAcademyInput(Record):
    always = ("AllianceId",)

    AllianceId = Long("i")


class AddAllianceMobilizerInput(Record):
    always = ("AllianceId", "MobilizersCount")

    AllianceId = Long("a")
    MobilizersCount = Int("c")


class AllianceExtendInput(Record):
    always = ("AllianceId", "ExtensionId")

    AllianceId = Long("a")
    ExtensionId = Int("i")


class AddAllianceHelpRequestInput(Record):
    always = ("TypeId", "Important")

    TypeId = Int("t")
    Important = Flag("p")
    Description = String("s")
    DurationIndex = Int("n", optional=True)
    DurationMinutes = Int("m", optional=True)
    UpgradableObjectId = Long("b", optional=True)
    ResourcesRequested = Part("r", "Resources")
    AttackEntityId = Long("e", optional=True)
    UnitId = Long("u", optional=True)
    OwnerUserId = Long("o", optional=True)
    TargetUserId = Long("g", optional=True)


class RemoveRequestAllianceHelpInput(Record):
    always = ("RequestId",)

    RequestId = Long("r")


class RespondAllAllianceHelpInput(Record):
    RequestTypeIds = List("t", Int(""))


class AllianceRenameInput(Record):
    always = ("AllianceId",)

    AllianceId = Long("i")
    NewName = String("n")
    NewShortName = String("s")


class UpdateAllianceSettingsInput(Record):
    always = ("NewMembersEnabled",)

    Description = String("d")
    ExtendedDescription = String("e")
    RequiredMemberLevel = Int("r", optional=True)
    NewMembersEnabled = Flag("n")
    Language = Int("l")
    AcademyData = Part("a", "AllianceAcademyData")


class AllianceAntigenRightsInput(Record):
    always = ("UserId", "CanUseAntigen")

    UserId = Long("u")
    CanUseAntigen = Flag("c")


class AllianceDiplomacyRightsInput(Record):
    always = ("UserId", "CanMakeDiplomaticDecisions")

    UserId = Long("u")
    CanMakeDiplomaticDecisions = Flag("d")


class AllianceMemberStateInput(Record):
    UserId = Long("u", optional=True)
    StateId = Int("s")
    StateComment = String("c")


class AllianceStatsRanksInput(Record):
    RankIds = List("d", Int(""))


class AllianceSetPermissionsByUserIdInput(Record):
    PermissionByRank = Map("p", Int(""))
    PermissionByUserId = Map("u", Int(""))


class AllianceChatRoomInput(Record):
    always = ("RoomId",)

    RoomId = Int("r")
    Room = Part("s", "AllianceChatRoomData")


class AllianceChatBanInput(Record):
    always = ("UserId", "Time", "RoomId")

    UserId = Long("u")
    Time = Span("t")
    RoomId = Int("r")


class AllianceChatUnbanInput(Record):
    always = ("UserId", "RoomId")

    UserId = Long("u")
    RoomId = Int("r")


class InitiateAllianceRelationshipInput(Record):
    always = ("AllianceId", "Type", "IsFromAttackWindow")

    AllianceId = Long("a")
    Type = Int("t")
    IsFromAttackWindow = Flag("aw")


class AddAllianceKnownProposalInput(Record):
    always = ("Type", "IsFromAttackWindow")

    Type = Int("t")
    IsFromAttackWindow = Flag("a")


class DiplomaticStatus(Record):
    always = ("AllianceId", "TypeId")

    AllianceId = Long("i")
    TypeId = Int("s")
    Description = String("d")


class GiveAllianceActivityBonusInput(Record):
    BonusFromDay = Part("b", "AllianceActivityDayHistory")


class AllianceActivityDayHistory(Record):
    always = ("Date", "AllianceSize", "ActivityPercent", "Closed")

    Date = Date("d")
    AllianceSize = Int("s")
    ActivityPercent = Int("a")
    Closed = Flag("c")


class UserAllianceMissionStateInput(Record):
    always = ("AllianceId", "MissionId", "State")

    AllianceId = Long("a")
    MissionId = Long("m")
    State = Int("s")


class ApplyEffectsInput(Record):
    always = ("AllianceId", "TournamentPrototypeId")
    needed = ("EffectTypesIds",)

    AllianceId = Long("a")
    TournamentPrototypeId = Int("t")
    EffectTypesIds = List("e", Long(""))


class ReturnFlagInput(Record):
    always = ("TournamentId", "FlagOwnerCityId", "OwnCityId")

    TournamentId = Int("t")
    FlagOwnerCityId = Long("o")
    OwnCityId = Long("c")
