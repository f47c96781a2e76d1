"""The player's alliance, which is kept apart from the player's own state."""

from ..fields import Date, Enum, Field, Flag, Int, List, Long, Map, Part, Record, String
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
    TowerData = Field("t")
    ChatData = Part("q", "AllianceChatData")
    MessageData = Part("y", "AllianceMessageData")
    HelpData = Field("f")
    AllianceCityData = Field("i")
    PermissionData = Field("p")


class AllianceAppearanceData(Record):
    ShortName = String("s")
    Description = String("d")
    ExtendedDescription = String("e")
    Logo = String("f")


class AllianceMembershipData(Record):
    Members = List("m", "AllianceMember")
    MembersLimit = Int("l")
    NewMembersEnabled = Flag("n")
    RequiredMemberLevel = Int("r")
    MobilizersCount = Int("mc")
    MembersAddedByMobilizersCnt = Int("mm")
    RequestsReceived = List("c", Field(""))
    InvitationsSent = List("i", Field(""))


class AllianceMember(Record):
    UserId = Long("u")
    RankId = Enum("r", AllianceMemberRankId)
    CanUseAntigen = Flag("c")
    CanMakeDiplomaticDecision = Flag("d")
    LastVisitDate = Date("l")
    JoinDate = Date("j")


class AllianceChatData(Record):
    Rooms = Map("r", "AllianceChatRoomData")


class AllianceChatRoomData(Record):
    Name = String("n")
    AllowedRanks = List("k", Enum("", AllianceMemberRankId))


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
