"""Finds the notes of players, alliances and locations. A note has what everybody may know."""

from __future__ import annotations

from .game import Game
from .records.social import AllianceNote, LocationNote, UserNote


def alliance_note(game: Game, alliance_id: int | None) -> AllianceNote | None:
    return next((note for note in game.alliances if note.Id == alliance_id), None)


def location_note(game: Game, target: int) -> LocationNote | None:
    """Returns the note of a location. `target` is its id as marches have it, which is negative."""
    return next((note for note in game.places if note.Id == -target), None)


def user_note(game: Game, user_id: int | None) -> UserNote | None:
    return next((note for note in game.players if note.Id == user_id), None)
