"""The raid locations around the player's base, and their kinds."""

from __future__ import annotations

from ..fields import Date, Flag, Int, List, Long, Map, Part, Record, String


class UserRaidData(Record):
    NextLocationId = Long("i")
    Locations = List("l", "RaidLocation")
    LastRefreshTime = Date("d")
    TodayAddedLocations = Int("a")
    StartAddedLocations = Int("f")
    MaxWonLevel = Int("m")
    RBonus = Long("t")
    LastWonLocationTypeId = Int("w")
    SkipLocationReports = Flag("r")
    StoryData = Part("s", "UserRaidStoryData")
    TodayRefreshesCount = Int("c")
    TodayBonusRefreshesCount = Int("b")
    TodayFutureBonusRefreshesCount = Int("x")
    FutureLastLocationsRefreshTime = Date("q")
    FutureMaxWonLevel = Int("k")


class UserRaidStoryData(Record):
    StoryInfoById = Map("s", "UserStoryInfo")


class UserStoryInfo(Record):
    CompletedStep = Int("s")


class RaidLocation(Record):
    Id = Long("i")
    TypeId = Int("t")
    TimeAdded = Date("a")
    Closed = Flag("f")
    MapPos = Part("m", "MapPos")
    Level = Int("l")
    Strength = Int("s")
    ALost = Long("o")
    Attacked = Int("c")
    StoryInfo = Part("r", "RaidLocationStoryInfo")


class RaidLocationStoryInfo(Record):
    StoryId = Int("i")
    StepId = Int("s")


class StaticRaidData(Record):
    RaidLocationTypes = List("t", "RaidLocationType")
    MaxNewLocationsPerRefresh = Int("m")
    MaxNumberOfFutureLocationsByLevelUp = List("nfl", Int(""))


class RaidLocationType(Record):
    Id = Int("i")
    Name = Part("n", "LocalizedText")
    Description = Part("d", "LocalizedText")
    DetailDescription = Part("x", "LocalizedText")
    KindId = Int("k")
    PictureUrl = String("p")
    SizeX = Int("sx")
    SizeY = Int("sy")


class RaidLocationStoryType(Record):
    StoryId = Int("i")
    Steps = List("s", "RaidLocationStoryTypeStep")
    RaidLocationTypes = List("r", "RaidLocationType")


class RaidLocationStoryTypeStep(Record):
    StepId = Int("i")
    StoryId = Int("e")
    PictureUrl = String("p")
    Name = Part("n", "LocalizedText")
    Intro = Part("r", "LocalizedText")
    IntroVoiceUrl = Part("u", "LocalizedText")
    Outro = Part("b", "LocalizedText")
    OutroVoiceUrl = Part("c", "LocalizedText")
    Description = Part("d", "LocalizedText")
    RaidLocationTypeIdAttacking = Int("a")
    RaidLocationTypeIdDefensive = Int("o")
    AttackingLocationBonus = Part("ab", "UserPrize")
    DefensiveLocationBonus = Part("db", "UserPrize")
    RaidLocationLevel = Int("v")
    StartLevel = Int("l")
    StartLevelB = Int("lb", optional=True)
    Strength = Int("h")
