"""What the player does counts for his quests. The server alone completes them.

Some conditions look at what he has, the others count what he has done since they were opened."""

from __future__ import annotations

from enum import IntEnum
from typing import Any, Callable, Iterator

from .configuration import level_of
from .game import Game
from .records.enums import MarchOrderId, TroopsKindId
from .records.player import SceneObject
from .records.raids import RaidLocation
from .tournaments import MINUTES, Deed, score

IN_PROGRESS, COMPLETED = 5, 9

Condition = dict[str, Any]


class Periodic(IntEnum):
    Buildings = 300000
    Troops = 300001
    Technologies = 300002
    RaidsWon = 300006
    Experience = 300007
    QuestsClosed = 300023


STATISTICS = {4: "FunctionalBuildingsFinished", 5: "FunctionalBuildingsUpgraded", 6: "DecorBuildingsFinished",
              7: "DefensiveBuildingsFinished", 12: "TechnologiesLearned", 13: "TechnologiesUpgraded",
              14: "InfantryTroopsBuilt", 15: "ArmouredTroopsBuilt", 16: "ArtilleryTroopsBuilt",
              17: "AerospaceTroopsBuilt", 18: "AttackingTroopsBuilt", 19: "DefensiveTroopsBuilt",
              20: "SuccessfulIntelligenceCount", 22: "ClanMembers", 28: "CaravansSent", 32: "SuccessfulAttackCount"}


def open_conditions(game: Game) -> Iterator[Condition]:
    now = game.data.NormalizationTime
    for state in game.data.QuestData.OpenedStates.raw:
        if state.get("s") == IN_PROGRESS and state.get("d", now + 1) > now:
            yield from (each for each in state.get("c") or () if each.get("s") != COMPLETED)


def fulfil(game: Game, is_met: Callable[[Condition], bool]) -> bool:
    """Each open condition that is met by now; a quest is done with its last one. Tells whether there were any."""
    met = [condition for condition in open_conditions(game) if is_met(condition)]
    for condition in met:
        condition["s"] = COMPLETED
    for state in game.data.QuestData.OpenedStates.raw if met else ():
        if state.get("s") == IN_PROGRESS and state.get("c") and all(each.get("s") == COMPLETED for each in state["c"]):
            state["s"] = COMPLETED
    return bool(met)


def fulfil_all(game: Game) -> bool:
    """What follows from the player's state."""
    return fulfil(game, lambda condition: any(
        part in condition and is_reached(game, condition[part]) for part, is_reached in REACHED.items()))


def has_buildings(game: Game, wanted: Condition) -> bool:
    return wanted.get("r", 0) <= (wanted.get("b", 0) if wanted.get("b", 0) >= 0 else count_buildings(game, wanted))


def count_buildings(game: Game, wanted: Condition) -> int:
    return sum(is_wanted(wanted, building) for building in game.data.Sector.SectorScene.SceneObjects)


def is_wanted(wanted: Condition, building: SceneObject) -> bool:
    return (building.TypeId == wanted["i"] and level_of(building) >= wanted.get("l", 0)
            and wanted.get("s") in (None, building.GraphicsInfo.SlotId))


def has_technology(game: Game, wanted: Condition) -> bool:
    return any(technology.TypeId == wanted["i"] and level_of(technology) >= wanted.get("l", 0)
               for technology in game.data.TechnologyCenter.ReasearchedTechnologies)


def has_troops(game: Game, wanted: Condition) -> bool:
    return wanted.get("r", 0) <= (wanted.get("b", 0) if wanted.get("b", 0) >= 0
                                  else game.data.TroopsData.Troops.CountByType.get(wanted["i"], 0))


def has_statistic(game: Game, wanted: Condition) -> bool:
    name = STATISTICS.get(wanted.get("t", 0))
    return name is not None and getattr(game.data.StatsData, name) >= wanted.get("v", 0)


def has_won(game: Game, wanted: Condition) -> bool:
    """A step of a story, or an infestation of some level. Other raid locations have to be won anew."""
    data = game.data.RaidData
    if "y" in wanted:
        story = data.StoryData and data.StoryData.StoryInfoById.get(wanted["y"])
        return (story.CompletedStep if story else 0) >= wanted.get("p", 0)
    return 0 < wanted.get("f", 0) <= data.FutureMaxWonLevel


def has_points(game: Game, wanted: Condition) -> bool:
    return wanted.get("b", 0) >= wanted["q"]["c"]


REACHED = {"b": has_buildings, "t": has_technology, "p": has_troops, "x": has_statistic, "o": has_won, "pq": has_points}


def collect_points(game: Game, kind: Periodic, points: int) -> None:
    for condition in open_conditions(game):
        periodic = condition.get("pq")
        if periodic is not None and periodic["q"]["p"] == kind:
            periodic["b"] = periodic.get("b", 0) + points


def work_done(game: Game, thing: SceneObject, deed: Deed) -> None:
    """The longer it took the more it counts."""
    level = game.configuration.saleable_level(thing.TypeId, level_of(thing))
    score(game, deed, level.ConstructionSeconds / 60 / MINUTES if level else 0)


def technology_finished(game: Game, technology: SceneObject) -> None:
    collect_points(game, Periodic.Technologies, 1)
    work_done(game, technology, Deed.Technologies)


def building_finished(game: Game, building: SceneObject) -> None:
    collect_points(game, Periodic.Buildings, 1)
    work_done(game, building, Deed.Buildings)
    for condition in open_conditions(game):
        wanted = condition.get("b")
        if wanted is not None and wanted.get("b", 0) >= 0 and is_wanted(wanted, building):
            wanted["b"] = wanted.get("b", 0) + 1


def power_of(game: Game, type_id: int) -> float:
    """Of one of the troops, without technologies."""
    info = game.configuration.types[type_id].TroopsInfo
    if not info.LevelInfos or info.KindId > TroopsKindId.Recon:
        return 0.0
    level = info.LevelInfos[0]
    return level.AttackPoints if info.KindId == TroopsKindId.Attacking else level.DefensePoints


def troops_trained(game: Game, type_id: int, number: int) -> None:
    collect_points(game, Periodic.Troops, number)
    score(game, Deed.Troops, number * power_of(game, type_id), whole=True)
    for condition in open_conditions(game):
        wanted = condition.get("p")
        if wanted is not None and wanted.get("b", 0) >= 0 and wanted["i"] == type_id:
            wanted["b"] = wanted.get("b", 0) + number


def raid_won(game: Game, location: RaidLocation) -> None:
    collect_points(game, Periodic.RaidsWon, 1)
    score(game, Deed.Raids, 50 * location.Level)
    own = game.data.AllianceData
    if own.AllianceId is not None:
        own.RaidLocationsCompleted += 1

    fulfil(game, lambda condition: location.Level >= condition.get("o", {}).get("l", location.Level + 1))
    fulfil_all(game)


def robbed(game: Game, is_won: bool) -> None:
    score(game, Deed.Battles, 100 * is_won)

    def is_met(condition: Condition) -> bool:
        battle = condition.get("f")
        if battle is None or battle.get("o") != MarchOrderId.Robbery or (battle.get("s") and not is_won):
            return False
        battle["c"] = battle.get("c", 0) + 1
        return battle["c"] >= battle.get("i", 1)

    fulfil(game, is_met)
