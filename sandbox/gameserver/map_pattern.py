"""Which cells of the world are for players and which for places; the pattern repeats."""

from __future__ import annotations

from typing import Iterator

from .game import Game

SIZE = 30
SQUARES = ((5, 19), (8, 4), (12, 12), (17, 25), (21, 15), (23, 7))
FARTHEST = 60


def is_empty(x: int, y: int) -> bool:
    x, y = x % SIZE, y % SIZE
    if any(a <= x < a + 3 and b <= y < b + 3 for a, b in SQUARES):
        return True
    return min(x, SIZE - x) + min(y, SIZE - y) <= 2


def is_for_players(x: int, y: int) -> bool:
    return (x + y) % 2 == 0 and not is_empty(x, y)


def is_for_raids(x: int, y: int) -> bool:
    return (x + y) % 2 == 1 and x % 3 != 0 and not is_empty(x, y)


def is_for_cities(x: int, y: int) -> bool:
    return (x + y) % 2 == 1 and x % 3 == 0 and not is_empty(x, y)


def taken(game: Game) -> set[tuple[int, int]]:
    places = [note.MapPos for note in (*game.players, *game.places)]
    places += [location.MapPos for location in (game.data.RaidData.Locations if game.data.RaidData else ())]
    places += [monster.Position for monster in (game.data.MonstersData.Monsters if game.data.MonstersData else ())]
    own = game.data.MapPos
    return {(place.X, place.Y) for place in places if place} | {(own.X, own.Y)}


def around(center: tuple[int, int]) -> Iterator[tuple[int, int]]:
    """The nearer the earlier."""
    for distance in range(2, FARTHEST):
        for x in range(center[0] - distance, center[0] + distance + 1):
            rest = distance - abs(x - center[0])
            yield x, center[1] + rest
            if rest:
                yield x, center[1] - rest


def free_place(game: Game, center: tuple[int, int], raid: bool) -> tuple[int, int]:
    held, fits = taken(game), is_for_raids if raid else is_for_players
    return next(place for place in around(center) if place not in held and fits(*place))
