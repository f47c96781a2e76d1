"""Small outputs of commands."""

from ..fields import Date, Double, Field, Flag, Int, List, Long, Map, Part, Record, String


class PriceOutput(Record):
    """The price of what the player has done."""

    Price = Part("p", "Resources")


class ImproveAbilityOutput(Record):
    Ability = Part("s", "Ability")


class CancelImproveAbilityOutput(Record):
    Compensation = Part("o", "AbilityImprovementPrice")


class ActivateAbilitiesOutput(Record):
    Effects = List("s", "EffectItem")
    Troops = Part("t", "Troops")
    Resources = Part("r", "Resources")


class DragonRefreshMonsterOutput(Record):
    Hits = List("s", "Hit")
    HitsRefreshTime = Date("j")
    MonsterId = Int("m")


class ImproveGeneralSkillOutput(Record):
    SkillLevels = Map("s", Int(""))


class UpgradeGemOutput(Record):
    Gems = List("g", "SceneObject")


class RepairBuildingOutput(Record):
    ConstructionStartTime = Date("s")
    ConstructionFinishTime = Date("f")


class BuyDefenseCenterTechOutput(Record):
    Price = Part("p", "Resources")
    TechSceneObject = Part("t", "SceneObject")


class StartHealingOutput(Record):
    StartedHealing = Part("t", "TroopsHealing")


class EndHealingOutput(Record):
    NextStarted = Part("h", "TroopsHealing")


class RemoveHealingOutput(Record):
    RemovedTroops = Part("p", "Troops")
    PaidKit = Part("k", "ResurrectionKit")


class TeleportOutput(Record):
    NewMapPos = Part("n", "MapPos")


class TeleportCityOutput(Record):
    UsedItemTypeId = Int("i")


class MutateTroopsOutput(Record):
    AntigenUsed = Double("a")
    ChangedTroops = Part("t", "Troops")
    Mutation = Part("m", "AntigenMutation")


class SendAntigenOutput(Record):
    Transfer = Part("t", "AntigenTransfer")


class SendAllianceMessageOutput(Record):
    LeaderDailyMessagesSent = Int("l")
    DeputiesDailyMessagesSent = Int("d")


class AddAllianceRequestOutput(Record):
    AllianceRequest = Part("r", "UserAllianceRequest")
    AllianceMember = Part("m", "AllianceMember")


class AllianceInviteUserOutput(Record):
    Invitation = Part("i", "AllianceInvitation")
    Member = Part("m", "AllianceMember")


class AllianceJoinRandomAcademyOutput(Record):
    AllianceId = Long("a")


class LeaveAllianceOutput(Record):
    DeletionTime = Date("t")


class CreateAllianceOutput(Record):
    AllianceId = Long("i")
    AllianceNote = Part("n", "AllianceNote")


class AllianceNotification(Record):
    Type = Int("t")
    Data = Part("d", "AllianceNotificationData")


class AllianceNotificationData(Record):
    StartTime = Date("s")
    FinishTime = Date("f")
    Position = Part("p", "MapPos")
    TeleportationTime = Date("n")
    TechId = Int("t")
    Level = Int("l")


class AllianceEvent(Record):
    FirstAllianceId = Long("f")
    SecondAllianceId = Long("s")
    PublicEventInfo = Part("e", "AlliancesPublicEventInfo")


class AlliancesPublicEventInfo(Record):
    RelationsType = Int("t")
    StartDate = Date("s")


class GetAllianceEventsOutput(Record):
    Events = List("e", "AllianceEvent")


class GetAllianceProposalsOutput(Record):
    Items = List("i", Field(""))


class CitySearchItem(Record):
    CityId = Long("i")
    AllianceId = Long("a")
    CityMapPos = Part("m", "MapPos")
    Level = Int("l")
    InfluencePoints = Long("x")
    Revision = Long("z")


class AllianceCitySearchOutput(Record):
    CitySearchItems = List("c", "CitySearchItem")
    AllianceNotes = List("a", "AllianceNote")
    LocationNotes = List("l", "LocationNote")
    LastIndex = Int("m")


class GetGeneralsByUserOutput(Record):
    Generals = List("g", Field(""))


class GeneralReward(Record):
    ExperienceGained = Double("e")
    EnergyPoints = Double("p")


class AllianceCooperativeAttackData(Record):
    Revision = Long("r")
    Attacks = List("a", "AllianceCooperativeAttack")


class CvCTournamentTableRecord(Record):
    AllianceId = Long("a")
    CompetitorsAllianceIds = List("c", Long(""))
    VictoryStatuses = List("s", Int(""))


class TournamentPrizesOutput(Record):
    UserPrizes = List("lrb", "BonusScale")
    AlliancePrizes = List("larb", "BonusScale")
    GroupPrizes = List("lsrb", "TournamentUserGroup")
    SuperLeaguePrizes = Part("lgrb", "BonusScale")


class GetCvCTournamentTableRecordOutput(Record):
    Record = Part("r", "CvCTournamentTableRecord")


class GetCvCSummaryOutput(Record):
    Items = List("r", "RatingItem")
    AllianceNotes = List("n", "AllianceNote")
    Records = List("t", "CvCTournamentTableRecord")


class GetCvCLeaguesDistributionOutput(Record):
    LeagueToAlliancesNumber = Map("n", Int(""))
    LeagueToAlliancesToDowngrade = Map("d", Int(""))
    LeagueToAlliancesToUpgrade = Map("u", Int(""))


class FindAllianceInTournamentOutput(Record):
    AllianceIdToLeague = Map("i", Int(""))


class ChatGetBanInfoOutput(Record):
    RoomsInfo = Map("r", "BanRoomInfo", keys=str)


class BanRoomInfo(Record):
    UserBanned = Flag("b")


class UserGameDataOutput(Record):
    UserId = Long("i")
    GameData = Part("g", "UserGameData")


class PostSignInOutput(Record):
    RadarResult = Part("m", "MapNotes")
    RatingResult = Part("r", "UserRatingsOutput")
    RatingPrizes = Map("p", List("", "UserPrize"))


class AcceptUserAgreementOutput(Record):
    Token = String("t")
