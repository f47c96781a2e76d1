"""The number of times that the player may rob others."""

from __future__ import annotations

from ..game import Game
from ..heroes.powers import Effect, Skill, give_use_back, skill_bonus, use_effect, vip_bonus
from ..records.enums import MapObjectTypeId, MarchOrderId
from ..records.player import Unit
from ..times import DAY_MS
from .armies import occupies


def vip_robberies(game: Game) -> int:
    return int(vip_bonus(game, "RobberyCountBonus")) if game.has_feature("cheatgrab_fixed") else 0


def most_robberies(game: Game) -> int:
    """Returns how many robberies the player can make in a day."""
    learned = int(skill_bonus(game, Skill.Robberies)) if game.has_feature("cheatgrab_fixed") else 0
    return game.configuration.data.KnownUsersData.UserRobberyLimit + vip_robberies(game) + learned


def use_up_robbery(game: Game) -> bool:
    """Lowers the number of robberies that the player has left today. Returns false if none was left. The army then
    still attacks, but brings nothing home."""
    if use_effect(game, Effect.MoreRobberies):
        return True  # The effect gives additional robberies, which are used up first.
    world = game.data.WorldData
    robberies = world.RobberyCounter
    if robberies < 1:
        if world.NextAvailableRobberyDate is not None:
            return False
        robberies = most_robberies(game)  # The counter is 0 because the player has never robbed anybody.
    world.RobberyCounter = robberies - 1
    set_next_robbery(game)
    return True


def undo_robbery(game: Game, unit: Unit) -> None:
    """Gives back what the robbery of a unit has cost, because the unit has turned back. A robbery costs one of the
    player's daily robberies. If none of them is used up, an effect has paid for the robbery, and the player gets a use
    of this effect back. If the robbery has also used an effect for more loot, the player gets this use back too. Does
    nothing if the unit doesn't rob another player."""
    payload = unit.TroopsPayload
    is_robbery = payload.Order == MarchOrderId.Robbery and payload.RobResources
    is_to_others = unit.TargetTypeId == MapObjectTypeId.UserOrLocation
    # Robbing an occupied base uses up no robbery.
    if is_robbery and is_to_others and not occupies(game, unit.TargetUserId):
        if game.data.WorldData.NextAvailableRobberyDate is None:
            give_use_back(game, Effect.MoreRobberies)
        else:
            give_robbery_back(game)
    if game.state.MoreLoot.pop(str(unit.UnitId), None):
        give_use_back(game, Effect.MoreLoot)


def give_robbery_back(game: Game) -> None:
    """Gives the player one more robbery, up to the daily limit."""
    world = game.data.WorldData
    world.RobberyCounter = min(world.RobberyCounter + 1, most_robberies(game))
    set_next_robbery(game)


def set_next_robbery(game: Game) -> None:
    """Sets the time at which the player gets the next robbery back, unless a time in the future is already set.
    Robberies come back one by one at equal intervals, so that all of them are back within a day. The time is None if
    the player has the full number of robberies."""
    world = game.data.WorldData
    limit = most_robberies(game)
    now = game.now
    next_date = world.NextAvailableRobberyDate
    if world.RobberyCounter >= limit:
        world.NextAvailableRobberyDate = None
    elif next_date is None or next_date <= now:
        world.NextAvailableRobberyDate = (next_date or now) + DAY_MS // limit
