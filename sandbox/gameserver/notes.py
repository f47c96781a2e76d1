"""Finds the notes of players, alliances and locations. A note has what everybody may know."""

from __future__ import annotations

from .game import Game
from .records.social import AllianceNote, LocationNote, UserNote


def alliance_note(game: Game, alliance_id: int | None) -> AllianceNote | None:
    return next((note for note in game.alliances if note.Id == alliance_id), None)


def target_id(location_id: int) -> int:
    """Returns the id that marches have for a location as their target. It is negative, because the target of a march
    can also be a player, whose id is positive."""
    return -location_id


def is_location(target: int) -> bool:
    """Returns true if the target of a march is a location and not a player."""
    return target < 0


def is_player(target: int) -> bool:
    """Returns true if the target of a march is a player and not a location."""
    return target > 0


def location_note(game: Game, target: int) -> LocationNote | None:
    """Returns the note of the location that is the target of a march, or None if the target is a player."""
    if not is_location(target):
        return None
    return next((note for note in game.locations if target_id(note.Id) == target), None)


def held_towers(game: Game, alliance_id: int | None) -> list[LocationNote]:
    """Returns the towers that an alliance holds."""
    return [note for note in game.locations if note.TowerInfo and note.OccupantAllianceId == alliance_id]


def user_note(game: Game, user_id: int | None) -> UserNote | None:
    return next((note for note in game.players if note.Id == user_id), None)
