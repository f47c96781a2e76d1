"""The points that players earn in battles, for the ratings."""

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

# The ratings count weeks from the first Monday of 1970. The year began on a Thursday, so this is four days later.
FIRST_MONDAY_MS = 4 * DAY_MS
WEEKS_BEFORE = 12  # In the ratings of all time, everybody begins with the points of so many weeks.
RESOURCES_PER_POINT = 100  # The player gets a point for so many robbed resources.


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


def weekly_points(level: int) -> int:
    """Returns the points that another player of this level earns in a week."""
    return level ** 2 - 1


# Rating -> field of a battle report that contains the points.
IN_REPORT = {Rating.Attack: "RatingPointsAttacker", Rating.Defence: "RatingPointsDefender",
             Rating.Robbery: "RatingPointsRobber", Rating.Raids: "RatingPointsRaids",
             Rating.FutureRaids: "RatingPointsFutureRaids"}


def earn_glory(game: Game, rating: Rating, points: int, report: BattleResult) -> None:
    setattr(report, IN_REPORT[rating], points)
    points_by_name = game.state.Glory.setdefault(str(int(rating)), {})
    week = str((game.now - FIRST_MONDAY_MS) // WEEK_MS)
    for name in ("ever", week):
        points_by_name[name] = points_by_name.get(name, 0) + points


def glory_points(game: Game, rating: int, period: int) -> int:
    """Returns the player's points in a rating."""
    glory = game.state.Glory
    points = glory.get(str(rating), {})
    if period == Period.AllTime:
        return WEEKS_BEFORE * weekly_points(glory["startLevel"]) + points.get("ever", 0)
    week = (game.now - FIRST_MONDAY_MS) // WEEK_MS
    return points.get(str(week - (period == Period.LastWeek)), 0)


def glory_points_of_other(game: Game, note: UserNote, rating: int, period: int) -> int:
    """Returns another player's points in a rating. Each player earns a fixed number of points in a week. This number
    depends on that player's level and random talent for this rating."""
    now = game.now
    points_per_week = weekly_points(note.Level) * Random(f"{rating}/{note.Id}").uniform(0.5, 1.5)
    if period == Period.ThisWeek:
        return int(points_per_week * ((now - FIRST_MONDAY_MS) % WEEK_MS) / WEEK_MS)
    weeks = 1 if period == Period.LastWeek else WEEKS_BEFORE + (now - game.state.Glory["since"]) / WEEK_MS
    return int(points_per_week * weeks)


def count_battle(game: Game, report: BattleResult) -> None:
    """Counts the points of a battle for the player's ratings, and adds them to the report. Missiles of other players
    bring no points, and neither does the battle that lesson() invents as an example for a quest."""
    me = game.user.Id
    is_invented = not report.SectorUserId
    is_missile_strike = report.AttackerTroopsOrder == MarchOrderId.MissileStrike
    if is_invented or is_missile_strike and report.AttackerUserId != me:
        return
    killed = int(sum(counts_of(report.OpponentTroopsLosses).values()))
    if report.RaidResult:
        is_future = report.RaidResult.Kind >= FUTURE_ATTACKING
        return earn_glory(game, Rating.FutureRaids if is_future else Rating.Raids, killed, report)
    earn_glory(game, Rating.Attack if report.AttackerUserId == me else Rating.Defence, killed, report)
    if report.RobberyResult and report.AttackerUserId == me:
        earn_glory(game, Rating.Robbery, int(sum(amounts(report.RobberyResult.Resources)) / RESOURCES_PER_POINT),
                   report)
