"""The pattern that decides which positions of the map are for players and which for locations."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..records.common import MapPos
from ..records.enums import MapStateId
from ..records.social import UserNote

SIZE = 30  # The map repeats one pattern, which is so many positions wide and high.
# Squares of the pattern that always stay empty, as in the client. Each square is 3 positions wide. It is given by the
# position of its left upper corner in the pattern.
SQUARES = ((5, 19), (8, 4), (12, 12), (17, 25), (21, 15), (23, 7))
FARTHEST = 60  # free_place() searches up to this distance.
FIRST_PORTAL = 100_000  # The ids of free positions begin here, so they differ from those of players.


def is_empty(x: int, y: int) -> bool:
    """Returns true for positions where nothing can stand: some squares, and the surroundings of the pattern's
    corners."""
    x %= SIZE
    y %= SIZE
    if any(left <= x < left + 3 and top <= y < top + 3 for left, top in SQUARES):
        return True
    return min(x, SIZE - x) + min(y, SIZE - y) <= 2


def is_for_players(x: int, y: int) -> bool:
    return (x + y) % 2 == 0 and not is_empty(x, y)


def is_for_locations(x: int, y: int) -> bool:
    return (x + y) % 2 == 1 and x % 3 != 0 and not is_empty(x, y)


def taken_positions(game: Game) -> set[tuple[int, int]]:
    outposts = [slot for note in game.players for slot in note.ExternalSlots]
    places = [note.MapPos for note in (*game.players, *game.locations, *outposts)]
    places += [location.MapPos for location in (game.data.RaidData.Locations if game.data.RaidData else ())]
    places += [monster.Position for monster in (game.data.MonstersData.Monsters if game.data.MonstersData else ())]
    places += [slot.Pos for slot in (game.data.ExternalSlotsData.Slots if game.data.ExternalSlotsData else ())]
    return {(place.X, place.Y) for place in (*places, game.data.MapPos) if place}


def free_position_in_block(game: Game, block: tuple[int, int], size: int,
                           taken: set[tuple[int, int]]) -> UserNote | None:
    """Returns a free position in a block of the map, to which the player can move their base. Returns None if the block
    has none. The client marks a free position on the map if it gets the note of a player whose state is `InactiveFree`.
    So the position is returned as such a note, although this player doesn't exist."""
    start = 7 * block[0] + 13 * block[1]  # so that the free position isn't in the same corner of all blocks
    for index in range(start, start + size * size):
        x = block[0] * size + index % size
        y = block[1] * size + index // size % size
        if (x, y) not in taken and is_for_players(x, y):
            # The id is made of the two numbers of the block. They can be negative, so 50 is added to each.
            return UserNote(Id=FIRST_PORTAL + (block[0] + 50) * 100 + block[1] + 50, MapPos=MapPos(X=x, Y=y),
                            MapStateId=MapStateId.InactiveFree)
    return None


def positions_around(center: tuple[int, int]) -> Iterator[tuple[int, int]]:
    """Yields the positions around a center, with the nearest first."""
    for distance in range(2, FARTHEST):
        for x in range(center[0] - distance, center[0] + distance + 1):
            rest = distance - abs(x - center[0])
            yield x, center[1] + rest
            if rest:
                yield x, center[1] - rest


def free_place(game: Game, center: tuple[int, int], for_player: bool) -> tuple[int, int]:
    """Returns the nearest free position to a center. The bases of players and everything else, such as mines and
    monsters, have their own positions."""
    taken, fits = taken_positions(game), is_for_players if for_player else is_for_locations
    return next(place for place in positions_around(center) if place not in taken and fits(*place))


def position_near_base(game: Game) -> MapPos:
    """Returns the nearest free position to the player's base for a location or a monster."""
    x, y = free_place(game, (game.data.MapPos.X, game.data.MapPos.Y), for_player=False)
    return MapPos(X=x, Y=y)
