"""The number of times that the player may rob others."""

from __future__ import annotations

from ..game import Game
from ..heroes.powers import Effect, Skill, give_use_back, skill_bonus, use_effect, vip_bonus
from ..times import DAY_MS


def vip_robberies(game: Game) -> int:
    return int(vip_bonus(game, "RobberyCountBonus")) if game.has_feature("cheatgrab_fixed") else 0


def most_robberies(game: Game) -> int:
    """Returns how many robberies the player can make in a day."""
    learned = int(skill_bonus(game, Skill.Robberies)) if game.has_feature("cheatgrab_fixed") else 0
    return game.configuration.data.KnownUsersData.UserRobberyLimit + vip_robberies(game) + learned


def change_robberies(game: Game, by: int) -> bool:
    """Changes the number of robberies that the player has left today. `by` is -1 for a robbery, and 1 when one comes
    back. Returns false if none was left. The army then marches all the same, but brings nothing home."""
    if by < 0 and use_effect(game, Effect.MoreRobberies):
        return True  # The effect gives additional robberies, which are used up first.
    world, limit = game.data.WorldData, most_robberies(game)
    robberies = world.RobberyCounter
    if by < 0 and robberies < 1:
        if world.NextAvailableRobberyDate is not None:
            return False
        robberies = limit  # The player has never robbed anybody.
    world.RobberyCounter = robberies + by if by < 0 else min(robberies + by, limit)
    set_next_robbery(game)
    return True


def give_robbery_back(game: Game) -> None:
    """Gives a robbery back because nobody was robbed. If the player has all robberies of the day, this one came from an
    effect."""
    if game.data.WorldData.NextAvailableRobberyDate is None:
        give_use_back(game, Effect.MoreRobberies)
    else:
        change_robberies(game, by=1)


def set_next_robbery(game: Game) -> None:
    """Sets the time when the player gets the next robbery back, or None if the player has all of them. The robberies
    come back one after the other during a day."""
    world = game.data.WorldData
    limit = most_robberies(game)
    now = game.now
    next_date = world.NextAvailableRobberyDate
    if world.RobberyCounter >= limit:
        world.NextAvailableRobberyDate = None
    elif next_date is None or next_date <= now:
        world.NextAvailableRobberyDate = (next_date or now) + DAY_MS // limit
