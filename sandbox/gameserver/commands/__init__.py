"""The commands: what the game server does for each server method.

A command is a function with a decorator that names its server method and its input:

    @action("SetCountryCode", CountryInput)
    def set_country(game: Game, sent: CountryInput) -> None:
        game.data.Sector.CountryCode = sent.Code

An `action` changes the player's state, and its request contains the revision of this state. A `query` is a plain
request. If a command refuses a request, it does so before it changes anything.
"""

from __future__ import annotations

from . import (  # noqa: F401  Each module registers its commands.
    achievements, alliance, alliance_activity, alliance_bonuses, alliance_chat, alliance_help, alliance_members, bank,
    black_market, boosts, buildings, chat, cities, clan_chests, contacts, conversion, defense_center, diplomacy, dragon,
    effects, external_buildings, future_city, gems, generals, gifts, hospital, improvements, inventory, joint_attacks,
    loyalty, mail, map, marches, mines, notes, quests, ratings, refresh, sector, settings, sign_in, skills, skins,
    teleport, towers, trading, troops, units, vip_support)
from .registry import COMMANDS, Command

__all__ = ["COMMANDS", "Command"]
