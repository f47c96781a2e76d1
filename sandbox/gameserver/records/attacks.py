"""Joint attacks, as their leader and the other members see them."""

from __future__ import annotations

from ..fields import Date, Double, Int, List, Long, Map, Part, Record, Span, String


class StaticCooperativeAttackData(Record):
    MaxOpenedSlots = Int("x")
    MinOpenedSlotsByDefault = Int("n")
    SlotsPrices = List("p", Int(""))
    CooperativeAttackLimitTechnology = Int("t")
    InstantSendAttackTechnologyLevel = Int("s")
    AttackSchedulingIntervals = List("i", Int(""))
    DailyCooperativeAttacks = Int("d")
    CooperativeAttackRecoveryMinutes = Int("r")
    MaxAttackCommentLength = Int("l")


class UserCooperativeAttackData(Record):
    NextScheduledAttackId = Long("n")
    Attacks = List("a", "UserCooperativeAttack")
    AttacksAvailable = Int("c")
    NextAvailableAttackDate = Date("d")


class UserCooperativeAttack(Record):
    Id = Long("i")
    TargetSectorId = Long("t")
    TargetTypeId = Int("k")
    BuffUsed = Int("b", optional=True)
    BuffExpirationTime = Date("u")
    DepartureTime = Date("d")
    MovingToTargetTime = Span("a")
    Slots = List("s", "CooperativeAttackSlot")
    MaxConsumption = Double("m")
    Comment = String("c")


class AllianceCooperativeAttack(Record):
    InitiatorUserId = Long("u")
    AttackId = Long("i")
    TargetSectorId = Long("t")
    BuffUsed = Int("b", optional=True)
    BuffExpirationTime = Date("o")
    DepartureTime = Date("d")
    MovingToTargetTime = Span("a")
    Slots = List("s", "CooperativeAttackSlot")
    MaxConsumption = Double("m")
    Comment = String("c")


class CooperativeAttackSlot(Record):
    OpenerId = Long("i", optional=True)
    UserId = Long("u", optional=True)
    TroopsInfo = Part("d", "SlotTroopsInfo")


class SlotTroopsInfo(Record):
    MoneyConsumption = Double("m")
    AttackPower = Double("a")
    DefencePower = Double("d")
    Element = Int("e", optional=True)
    ArrivalTime = Date("at")
    TierIdToLevel = Map("ti", Int(""))
