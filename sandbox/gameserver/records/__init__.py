"""Every record that travels, with its readable and its wire names."""

from . import (  # noqa: F401  Records find one another by name.
    alliance, alliance_help, answers, attacks, battles, belonging_types, belongings, billing, bundles, cities, common,
    configuration, content, dragon, envelope, login, market, offers, player, quests, raids, settings, social)
