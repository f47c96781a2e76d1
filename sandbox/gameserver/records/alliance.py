"""The player's alliance, which is kept apart from the player's own state."""

from ..fields import Date, Double, Enum, Field, Flag, Int, List, Long, Map, Part, Record, Span, String
from .enums import AllianceMemberRankId


class Alliance(Record):
    """The player's alliance, as the server method "GetAlliance" returns it."""

    AllianceId = Long("i")
    Name = String("n")
    AllianceData = Part("d", "AllianceGameData")
    UserNotes = List("u", "UserNote")
    RatingLevelPos = Int("p")
    RatingValue = Long("v")


class AllianceGameData(Record):
    Revision = Long("r")
    DeletionInProgress = Flag("d")
    DeletionCannotBeCancelled = Flag("c")
    CreationTime = Date("b")
    AppearanceData = Part("a", "AllianceAppearanceData")
    MembershipData = Part("m", "AllianceMembershipData")
    DeletionTime = Date("e")
    LastRenameTime = Date("l")
    TowerData = Part("t", "AllianceTowerData")
    ChatData = Part("q", "AllianceChatData")
    MessageData = Part("y", "AllianceMessageData")
    HelpData = Part("f", "AllianceHelpData")
    PermissionData = Part("p", "AlliancePermissionData")
    DiplomacyData = Part("x", "AllianceDiplomacyData")
    KnownAllianceData = Part("w", "KnownAllianceData")
    AcademyData = Part("n", "AllianceAcademyData")
    AchievementData = Part("h", "AllianceAchievementData")
    MissionData = Part("k", "AllianceMissionData")
    AllianceCityData = Part("i", "AllianceCityData")
    TacticsData = Part("td", "AllianceTacticsData")
    ActivityData = Part("aa", "AllianceActivityData")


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
    MembersAddedByMobilizersCount = Int("mm")
    Language = Int("a")
    RequestsReceived = List("c", "AllianceRequest")
    InvitationsSent = List("i", "AllianceInvitation")
    AllowedToSeeTroopsStats = List("s", Int(""))


class AllianceRequest(Record):
    UserId = Long("i")
    Date = Date("d")


class AllianceInvitation(Record):
    UserId = Long("u")
    InviterUserId = Long("i")
    Date = Date("d")


class AllianceMember(Record):
    UserId = Long("u")
    RankId = Enum("r", AllianceMemberRankId)
    CanUseAntigen = Flag("c")
    CanMakeDiplomaticDecision = Flag("d")
    LastVisitDate = Date("l")
    State = Part("s", "AllianceMemberState")
    JoinDate = Date("j")


class AllianceMemberState(Record):
    StateId = Int("s")
    StateComment = String("c")
    Date = Date("d")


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


class AllianceTowerData(Record):
    OccupiedTowerIds = List("t", Long(""))
    TowerUserTroopsStats = Field("s")
    TowerLevels = Field("l")
    MembersPermittedToReturnTowerTroops = List("p", Long(""))
    MemberPermittedToReturnTroopsFromSlots = List("ts", Long(""))
    OccupiedTerritory = Double("r")
    OccupiedTerritoryPure = Double("u")
    InfluencePoints = Double("f")


class AlliancePermissionData(Record):
    PermissionByRank = Map("p", Int(""))
    PermissionsByUserId = Map("l", Int(""))


class AllianceDiplomacyData(Record):
    DiplomaticStatuses = List("s", "DiplomaticStatus")


class KnownAllianceData(Record):
    Proposal = Part("p", "KnownAllianceProposal")
    KnownAlliances = List("k", "KnownAlliance")
    KnownAllianceRequests = List("r", "KnownAllianceRequest")


class KnownAllianceProposal(Record):
    Type = Int("t")
    Date = Date("d")


class KnownAllianceRequest(Record):
    FromAllianceId = Long("a")
    Type = Int("t")
    Date = Date("d")


class KnownAlliance(Record):
    """The relation to another alliance. It can be in several phases at once."""

    AllianceId = Long("a")
    InitiatingState = Part("i", "KnownAllianceStateInitiating")
    ActiveState = Part("c", "KnownAllianceStateActive")
    TerminatingState = Part("d", "KnownAllianceStateTerminating")


class KnownAllianceStateInitiating(Record):
    Type = Int("t")
    InitiatedDate = Date("d")
    Cancelling = Flag("c")


class KnownAllianceStateActive(Record):
    Type = Int("t")
    ActivatedDate = Date("d")


class KnownAllianceStateTerminating(Record):
    TerminationDate = Date("d")
    TerminatorAllianceId = Long("t")
    Confirmed = Flag("c")
    Cancelling = Flag("b")


class AllianceAchievementData(Record):
    AchievementLevelsEnabled = Flag("l")
    Achievements = List("a", "AllianceAchievement")
    LastTimeMembersDataCollected = Date("lc")
    TroopsTrainedByUser = Map("tu", Double(""))
    RaidLocationsCompletedByUser = Map("lu", Double(""))
    ResourcesRobbedByUser = Map("ru", Double(""))
    DailyQuestsCompletedByUser = Map("du", Double(""))
    OpponentLossesPowerPointsByUser = Map("ku", Double(""))
    FutureTroopsTrainedByUser = Map("ftu", Double(""))
    FutureRaidLocationsCompletedByUser = Map("flu", Double(""))


class AllianceAchievement(Record):
    TypeId = Int("i")
    Value = Double("v")
    Level = Int("c")


class AllianceMissionData(Record):
    CurrentMissionId = Long("c")
    Missions = List("m", "AllianceMission")
    MissionNormalizationTime = Date("t")


class AllianceMission(Record):
    Id = Long("i")
    MissionState = Int("a")
    StatsType = Int("s")
    GroupId = Int("g")
    DateFrom = Date("f")
    DateTo = Date("t")
    StepsCompleteTimes = Map("c", Date(""))
    Value = Double("v")
    ValueByUser = Map("u", Double(""))
    LastCompletedStep = Int("l")
    MembersNotNormalized = List("n", Long(""))


class AllianceMissionForUser(Record):
    """The last state and step of a mission that the player has seen."""

    AllianceId = Long("a")
    MissionId = Long("m")
    State = Int("s")
    LastCompletedStep = Int("l")


class AllianceTacticsData(Record):
    PrototypeIds = List("p", Int(""))
    EffectsBonuses = List("b", "TacticsEffectsBonuses")
    ActiveEffects = List("e", "AllianceTacticsEffect")


class TacticsEffectsBonuses(Record):
    """The number of effects that an alliance can still use."""

    TournamentPrototypeId = Int("t")
    MaxDebuffsNumber = Int("p", optional=True)
    ExpirationDate = Date("e")
    BuffsCount = Int("b")
    DebuffsCount = Int("d")
    League = Int("l")


class AllianceTacticsEffect(Record):
    TypeId = Long("e")
    TournamentPrototypeId = Int("t")
    ApplierAllianceId = Long("a")
    FromTime = Date("f")
    ToTime = Date("d")


class AllianceActivityData(Record):
    LastActivityDate = Date("a")
    Histories = List("h", "AllianceActivityDayHistory")


class UserAllianceActivityData(Record):
    LastActivatedBonusFromDay = Part("b", "AllianceActivityDayHistory")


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
    KnownAllianceData = Part("w", "KnownAllianceData")
    UserTroopsStats = Map("m", "AllianceUserTroopsStats")
    UserTroopsStatsLastWeek = Map("b", "AllianceUserTroopsStats")
    TowerUnitsStats = Map("z", Map("", "AllianceUserTroopsStats"))  # tower -> member -> strength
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


class AllianceSearchItem(Record):
    AllianceId = Long("i")
    SegmentId = Int("s")
    VacanciesCount = Int("f")
    NewMembersEnabled = Flag("n")
    AcademyEnabled = Flag("e")
    AcademyVacanciesCount = Int("v")
    AcademyMinUserLevel = Int("l", optional=True)
    Language = Int("a")
    RatingPosition = Int("r")
    RequiredMemberLevel = Int("g", optional=True)


class FindAppropriateAlliancesOutput(Record):
    AllianceSearchItems = List("a", "AllianceSearchItem")
    AllianceNotes = List("n", "AllianceNote")


class VisitAllianceMembersOutput(Record):
    Id = Long("i")
    MapPos = Part("m", "MapPos")


class AllianceUserTroopsStats(Record):
    """The strength of a member's troops by their groups."""

    AttackPowerByGroup = Map("a", "TroopsStats")
    DefensivePowerByGroup = Map("d", "TroopsStats")
    IntelligencePowerByGroup = Map("i", "TroopsStats")


class TroopsStats(Record):
    Count = Long("c")
    Power = Double("p")


class GetAllianceOutput(Alliance):
    UserTroopsStats = Map("m", "AllianceUserTroopsStats")
    UserTroopsStatsLastWeek = Map("b", "AllianceUserTroopsStats")
    TowerUnitsStats = Map("z", Map("", "AllianceUserTroopsStats"))  # tower -> member -> strength
    CooperativeAttackData = Part("cd", "AllianceCooperativeAttackData")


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
