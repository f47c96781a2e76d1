"""The register of timed events, such as the end of an effect.

Each feature registers a function that yields its events. This module needs only `game`, so every feature can import it.
"""

from __future__ import annotations

from typing import Callable, Iterator

from .game import Game

# The time of an event, or None if it won't happen, and the function to call then. The function gets the time.
Work = tuple[int | None, Callable[[Game, int], None]]
Source = Callable[[Game], Iterator[Work]]

# The names of all sources of events that the client computes as well. If several events have the same time, the event
# of the last source happens first.
SOURCE_ORDER = (
    "skill_upgrades", "tier_upgrades", "item_upgrades", "effect_ends", "effect_gifts", "general_revivals", "vip_end",
    "alliance_answers", "external_building_works", "loaded_units", "activity_days", "alliance_helpers", "quest_packs",
    "resource_conversions", "diplomacy_answers", "rating_weeks")

# The names of all sources of events that only the server computes. If several events have the same time, the event of
# the first source happens first.
ASIDE_ORDER = (
    "tactics_ends", "tournament_begins", "tournament_ends", "probation_end", "joint_attack_lessons",
    "wanted_raid_locations", "raid_search_resets", "outpost_repairs", "city_rebuildings", "first_week_of_events",
    "weekly_presents",
    "tower_upgrades", "unused_deposits", "expired_settlements", "friend_arrivals", "statue_achievements",
    "alliance_dissolution", "campaign_begins", "support_gifts", "fruitless_tournaments", "blue_light_begins",
    "blue_light_ends")

SOURCES: list[Source] = []
ASIDE: list[Source] = []


def source(find: Source) -> Source:
    """Registers a source of events that the client computes as well. SOURCE_ORDER must contain its name."""
    return _register(find, SOURCES, SOURCE_ORDER)


def aside(find: Source) -> Source:
    """Registers a source of events that only the server computes. ASIDE_ORDER must contain its name."""
    return _register(find, ASIDE, ASIDE_ORDER)


def _register(find: Source, sources: list[Source], order: tuple[str, ...]) -> Source:
    if find.__name__ not in order:
        raise ValueError(f"{find.__name__} has no place in the order of sources")
    sources.append(find)
    sources.sort(key=lambda each: order.index(each.__name__))
    return find


def settle(game: Game, target: int) -> None:
    """Runs all events up to the target time that only the server computes, in the order of their times."""
    while due := [work for find in ASIDE for work in game.expected(find)
                  if work[0] is not None and work[0] <= target and not game.has_failed(*work)]:
        time, step = min(due, key=lambda work: work[0])
        _attempt(game, time, step, time)


def _attempt(game: Game, due: int, step: Callable[[Game, int], None], now: int) -> None:
    """Runs an event. If it throws, the game notes that, and the event isn't tried again."""
    try:
        step(game, now)
    except Exception as error:
        game.fail(due, step, error)


def works(game: Game) -> Iterator[tuple[int, Callable[[Game, int, int], None]]]:
    """Yields the events that the client computes as well, in the order of their sources."""
    for find in SOURCES:
        for time, step in game.expected(find):
            if time is not None and not game.has_failed(time, step):
                yield time, lambda game, start, now, due=time, step=step: _attempt(game, due, step, now)
