"""Moves the player's state on to the present."""

from __future__ import annotations

from .game import Game


def normalize(game: Game) -> None:
    now = game.clock.now()
    game.data.NormalizationTime = -(-now // 1000) * 1000


def take_from_storage(game, building_id, resources) -> None:
    pass
