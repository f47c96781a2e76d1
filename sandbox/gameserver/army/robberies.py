"""How often the player may rob others."""

from __future__ import annotations

from ..game import Game
from ..heroes.powers import Effect, Skill, give_use_back, skills, use_effect, vip
from ..times import DAY_MS


def vip_robberies(game: Game) -> int:
    return int(vip(game, "RobberyCountBonus")) if game.has_feature("cheatgrab_fixed") else 0


def most_robberies(game: Game) -> int:
    """In a day."""
    learned = int(skills(game, Skill.Robberies)) if game.has_feature("cheatgrab_fixed") else 0
    return game.configuration.data.KnownUsersData.UserRobberyLimit + vip_robberies(game) + learned


def change_robberies(game: Game, by: int) -> bool:
    """False when none is left: who goes all the same brings nothing home."""
    if by < 0 and use_effect(game, Effect.MoreRobberies):
        return True
    world, limit = game.data.WorldData, most_robberies(game)
    left = world.RobberyCounter
    if by < 0 and left < 1:
        if world.NextAvailableRobberyDate is not None:
            return False
        left = limit
    world.RobberyCounter = left + by if by < 0 else min(left + by, limit)
    set_next_robbery(game)
    return True


def give_robbery_back(game: Game) -> None:
    """Nobody was robbed. Who has all those of the day went with one that an effect had added."""
    if game.data.WorldData.NextAvailableRobberyDate is None:
        give_use_back(game, Effect.MoreRobberies)
    else:
        change_robberies(game, 1)


def set_next_robbery(game: Game) -> None:
    """Each comes back when its part of the day is over."""
    world, limit, now = game.data.WorldData, most_robberies(game), game.data.NormalizationTime
    following = world.NextAvailableRobberyDate
    if world.RobberyCounter >= limit:
        world.NextAvailableRobberyDate = None
    elif following is None or following <= now:
        world.NextAvailableRobberyDate = (following or now) + DAY_MS // limit
