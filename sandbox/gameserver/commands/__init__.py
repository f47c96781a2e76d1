"""What the game server does for each server method.

A command is a function with a decorator that names its server method and its input:

    @action("SetCountryCode", CountryInput)
    def set_country_code(game: Game, wanted: CountryInput) -> None:
        game.data.Sector.CountryCode = wanted.Code

An `action` travels in the revision envelope and changes the player's state; a `query` is a plain
request. Whatever a command refuses it refuses before it has changed anything.
"""

from __future__ import annotations

from . import (  # noqa: F401  Each module registers its commands.
    achievements, alliance, alliance_activity, alliance_bonuses, alliance_chat, alliance_help, alliance_members, bank,
    black_market, boosts, buildings, chat, cities, clan_chests, contacts, conversion, defence_center, diplomacy, dragon,
    effects, external_buildings, future_city, gems, generals, gifts, hospital, improvements, inventory, joint_attacks,
    loyalty, mail, map, marches, mines, notes, quests, ratings, refresh, sector, settings, sign_in, skills, skins,
    teleport, towers, trading, troops, units, vip_support)
from .registry import COMMANDS, Command

__all__ = ["COMMANDS", "Command"]
