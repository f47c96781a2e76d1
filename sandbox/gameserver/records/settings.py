"""Parameters of the sign-in that are records, as far as this server uses them."""

from ..fields import Double, Flag, Int, Part, Record


class DragonSettings(Record):
    MaxActiveAbilitiesCount = Int("b", optional=True)
    MaxHits = Int("u", optional=True)
    MaxFightsPerDay = Int("p", optional=True)
    HitsRefreshTimeInHours = Double("t", optional=True)
    AbilityExpirationTimeInHours = Double("a", optional=True)
    MonsterMaxHealth = Double("n", optional=True)
    MonsterLastHitPowerFactor = Double("x", optional=True)
    RenamePrice = Double("l", optional=True)
    HitsRefreshPrice = Double("w", optional=True)
    InstantImprovementEnabled = Flag("ii")
    DragonPointInstantImprovementPriceFactor = Double("iip", optional=True)


class UserContactSettings(Record):
    BaseCells = Int("b")
    MaxCellsLimit = Int("l")
    InteractionsCellsLimit = Int("il", optional=True)


class FutureCitySettings(Record):
    Enabled = Flag("e")
    RequiredRaidLocationMaxWonLevel = Int("r")
    RequiredUserLevel = Int("u")


class AllianceCityFlagSettings(Record):
    OwnFlagKeepingBonusPercent = Double("o")
    BonusesDurationHours = Double("d")
    KeepingOwnFlagBonuses = Part("b", "AllianceTacticsBonuses")


class SectorTeleportationSettings(Record):
    Enabled = Flag("e")
    InactiveDaysTimeout = Double("d")
    RegularTeleportationDelayDays = Double("r")
    RandomTeleportationDelayDays = Double("n")
    SellEnabled = Flag("s")


class SubscriptionSettings(Record):
    PeriodInDays = Double("p", optional=True)


class DynamicMinesConfiguration(Record):
    MiningDelayHours = Double("d")
    FreeMineInactivityTimeoutHours = Double("f")
    OccupiedMinesDefaultLimit = Int("o")
