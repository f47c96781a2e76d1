"""Requests for help among the members of an alliance."""

from ..fields import Date, Double, Flag, Int, List, Long, Part, Record, String


class AllianceHelpData(Record):
    NextRequestId = Long("n")
    Requests = List("r", "AllianceHelpRequest")


class AllianceHelpRequest(Record):
    Id = Long("i")
    UserId = Long("u")
    TypeId = Int("t")
    Important = Flag("m")
    Description = String("n")
    RequestTime = Date("d")
    ValidUntil = Date("v")
    ResponsesCount = Int("c")
    RespondedUserIds = List("e", Long(""))
    UpgradableObjectInfo = Part("b", "AllianceHelpObjUpgradableObjectInfo")
    ResourcesInfo = Part("r", "AllianceHelpObjResourcesInfo")
    AttackInfo = Part("a", "AllianceHelpObjAttackInfo")


class UserAllianceHelpData(Record):
    NextPersonalId = Long("n")
    Requests = List("r", "UserAllianceHelpRequest")
    ResponsesGivenCount = Int("c")
    ResponsesGivenCountActualDate = Date("a")
    LastRequestedObjectsLevels = List("b", "AllianceHelpUpgradableObjectInfo")
    RequestsCountByTypeByDate = List("t", "AllianceHelpTypeCountInfo")


class UserAllianceHelpRequest(Record):
    Id = Long("i")
    AllianceId = Long("l")
    PersonalRequestId = Long("p")
    TypeId = Int("t")
    Important = Flag("m")
    Description = String("n")
    State = Int("s")
    RequestTime = Date("d")
    ValidTill = Date("v")
    RespondedUserIds = List("e", Long(""))
    ResponsesCount = Int("c")
    UpgradableObjectInfo = Part("b", "AllianceHelpObjUpgradableObjectInfo")
    ResourcesInfo = Part("r", "AllianceHelpObjResourcesInfo")
    AttackInfo = Part("a", "AllianceHelpObjAttackInfo")


class AllianceHelpTypeCountInfo(Record):
    TypeId = Int("t")
    Count = Int("c")
    ActualDate = Date("d")


class AllianceHelpObjUpgradableObjectInfo(Record):
    ObjId = Long("b")
    KindId = Int("y")
    TypeId = Int("t")
    ObjLevel = Int("l")
    IsInventoryItemDestruction = Flag("d")
    ConsulateLevel = Int("c")


class AllianceHelpUpgradableObjectInfo(Record):
    ObjectId = Long("i")
    KindId = Int("k")
    Level = Int("l")
    IsDestruction = Flag("d")


class AllianceHelpObjResourcesInfo(Record):
    ResourcesRequested = Part("r", "Resources")
    ResourcesUnconfirmed = Part("u", "Resources")
    ResourcesConfirmed = Part("c", "Resources")


class AllianceHelpObjAttackInfo(Record):
    EntityId = Long("i")


class AllianceHelpRequestType(Record):
    TypeId = Int("t")
    DurationHours = List("d", Double(""))
    MaxSimultaneousRequestsCount = Int("s")
    SceneObjectInfo = Part("b", "AllianceHelpTypeSceneObjectInfo")
    DragonAbilityInfo = Part("g", "AllianceHelpTypeDragonAbilityInfo")
    AttackInfo = Part("a", "AllianceHelpTypeAttackInfo")
    InventoryInfo = Part("v", "AllianceHelpTypeInventoryInfo")


class AllianceHelpTypeSceneObjectInfo(Record):
    ConstructionTimeReducePercentsPerStep = Double("p")
    MinConstructionTimeReduceSeconds = Double("n")


class AllianceHelpTypeDragonAbilityInfo(Record):
    ConstructionTimeReducePercentsPerStep = Double("p")
    MinConstructionTimeReduceSeconds = Double("n")


class AllianceHelpTypeAttackInfo(Record):
    TargetObjectTypeId = Int("t")


class AllianceHelpTypeInventoryInfo(Record):
    IsDestruction = Flag("d")
