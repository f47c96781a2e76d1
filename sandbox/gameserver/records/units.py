"""Inputs and outputs of requests about units on the map."""

from ..fields import Date, Flag, Int, List, Long, Part, Record


class UnitCancelInput(Record):
    always = ("UnitId",)

    UnitId = Long("i")
    BlackMarketItemId = Int("b", optional=True)


class MovementBoostInput(Record):
    always = ("UnitId", "BoostId")

    UnitId = Long("u")
    BoostId = Int("b")


class MovementBoostOutput(Record):
    ArrivalTime = Date("a")


class UnitReturnInput(Record):
    always: tuple[str, ...] = ("UnitId",)

    UnitId = Long("i")
    TargetUserId = Long("t", optional=True)


class UnitReturnBoostInput(UnitReturnInput):
    always = ("UnitId", "BlackMarketItemId")

    BlackMarketItemId = Int("b")
    BlackMarketItemCount = Int("c", optional=True)


class UnitReturnOutput(Record):
    Price = Part("p", "Resources")
    ArrivalTime = Date("a")


class UnitIdsInput(Record):
    UnitIds = List("i", Long(""))


class UnitReturnAllOutput(Record):
    ReturningUnits = List("r", "Unit")


class TeleportInput(Record):
    always = ("TargetUserId", "IsRandom")

    TargetUserId = Long("t")
    KnownTargetMapPos = Part("p", "MapPos")
    IsRandom = Flag("r")


class TeleportV2Input(Record):
    always = ("IsRandom",)

    IsRandom = Flag("r")
    TargetPos = Part("t", "MapPos")


class MineInput(Record):
    always = ("LocationId",)

    LocationId = Long("i")


class AttackInput(Record):
    always = ("AttackId",)

    AttackId = Long("a")


class SendAttackOutput(Record):
    UnitSent = Part("u", "Unit")


class ScheduleAttackOutput(Record):
    CreatedAttackId = Long("i")
    ScheduledUnit = Part("u", "Unit")


class OpenAttackSlotInput(Record):
    always = ("InitiatorUserId", "AttackId", "DesiredSlotId")

    InitiatorUserId = Long("i")
    AttackId = Long("a")
    DesiredSlotId = Int("s")


class AttackBonusInput(Record):
    always = ("InitiatorId", "AttackId", "ItemId")

    InitiatorId = Long("s")
    AttackId = Long("a")
    ItemId = Int("i")


class JoinAttackInput(Record):
    always = ("InitiatorUserId", "CooperativeAttackId")

    InitiatorUserId = Long("i")
    CooperativeAttackId = Long("a")
    OpenSlotId = Int("s", optional=True)
    Troops = Part("t", "Troops")
    BunkerTroops = Part("bt", "Troops")
    Generals = Part("g", "GeneralsSquad")


class JoinAttackOutput(Record):
    JoinedUnit = Part("u", "Unit")
    OpenSlotPrice = Part("r", "Resources")
    OpenSlotItem = Int("b", optional=True)


class ExcludeFromAttackInput(Record):
    always = ("InitiatorUserId", "CooperativeAttackId", "SupporterId")

    InitiatorUserId = Long("i")
    CooperativeAttackId = Long("a")
    SupporterId = Long("p")
