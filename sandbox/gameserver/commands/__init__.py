"""What the game server does for each server method.

A command is a function with a decorator that names its server method and its input:

    @action("SetCountryCode", CountryInput)
    def set_country_code(game: Game, wanted: CountryInput) -> None:
        game.data.Sector.CountryCode = wanted.Code

An `action` travels in the revision envelope and changes the player's state; a `query` is a plain
request. Whatever a command refuses it refuses before it has changed anything.
"""

from __future__ import annotations

from .registry import COMMANDS, Command
from . import (  # noqa: F401  Each module registers its commands.
    alliance, bank, black_market, buildings, chat, cities, contacts, conversion, dragon, external_buildings, gifts,
    heroes, hospital, joint_attacks, mail, map, marches, mines, notes, quests, ratings, refresh, sector, settings,
    sign_in, skins, teleport, towers, trading, units)

__all__ = ["COMMANDS", "Command"]
