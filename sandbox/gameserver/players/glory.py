"""What players have done in battles, by which they are rated: of all time, and of this week and the last."""

from __future__ import annotations

from enum import IntEnum
from random import Random

from ..army.armies import counts_of
from ..configuration import amounts
from ..game import Game
from ..map.raids import FUTURE_ATTACKING
from ..records.battles import BattleResult
from ..records.enums import MarchOrderId
from ..records.social import UserNote
from ..times import DAY_MS, WEEK_MS

# 1970 began on a Thursday, and a week does on a Monday.
FIRST_MONDAY_MS = 4 * DAY_MS
WEEKS_BEFORE = 12
RESOURCES_PER_POINT = 100


class Rating(IntEnum):
    Attack = 1
    Defence = 2
    Robbery = 3
    Raids = 5
    FutureRaids = 8


class Period(IntEnum):
    AllTime = 0
    ThisWeek = 1
    LastWeek = 2


def weekly(level: int) -> int:
    """What somebody of this level does in a week."""
    return level ** 2 - 1


# Where a report tells them.
IN_REPORT = {Rating.Attack: "RatingPointsAttacker", Rating.Defence: "RatingPointsDefender",
             Rating.Robbery: "RatingPointsRobber", Rating.Raids: "RatingPointsRaids",
             Rating.FutureRaids: "RatingPointsFutureRaids"}


def earn(game: Game, rating: Rating, points: int, report: BattleResult) -> None:
    setattr(report, IN_REPORT[rating], points)
    held = game.state.Glory.setdefault(str(int(rating)), {})
    week = str((game.data.NormalizationTime - FIRST_MONDAY_MS) // WEEK_MS)
    for name in ("ever", week):
        held[name] = held.get(name, 0) + points


def glory_points(game: Game, rating: int, period: int) -> int:
    """Of the player."""
    glory = game.state.Glory
    held = glory.get(str(rating), {})
    if period == Period.AllTime:
        return WEEKS_BEFORE * weekly(glory["startLevel"]) + held.get("ever", 0)
    week = (game.data.NormalizationTime - FIRST_MONDAY_MS) // WEEK_MS
    return held.get(str(week - (period == Period.LastWeek)), 0)


def glory_points_of_other(game: Game, note: UserNote, rating: int, period: int) -> int:
    """Each is better at one thing than at another."""
    now, points = game.data.NormalizationTime, weekly(note.Level) * Random(f"{rating}/{note.Id}").uniform(0.5, 1.5)
    if period == Period.ThisWeek:
        return int(points * ((now - FIRST_MONDAY_MS) % WEEK_MS) / WEEK_MS)
    weeks = 1 if period == Period.LastWeek else WEEKS_BEFORE + (now - game.state.Glory["since"]) / WEEK_MS
    return int(points * weeks)


def fought(game: Game, report: BattleResult) -> None:
    """The player's battle is over. In a lesson there was no enemy, and nobody beats a missile."""
    me = game.user.Id
    if not report.SectorUserId or (
            report.AttackerTroopsOrder == MarchOrderId.MissileStrike and report.AttackerUserId != me):
        return
    beaten = int(sum(counts_of(report.OpponentTroopsLosses).values()))
    if report.RaidResult:
        earn(game, Rating.FutureRaids if report.RaidResult.Kind >= FUTURE_ATTACKING else Rating.Raids, beaten, report)
        return
    earn(game, Rating.Attack if report.AttackerUserId == me else Rating.Defence, beaten, report)
    if report.RobberyResult and report.AttackerUserId == me:
        earn(game, Rating.Robbery, int(sum(amounts(report.RobberyResult.Resources)) / RESOURCES_PER_POINT), report)
