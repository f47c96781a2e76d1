"""The register of timed events, such as the end of an effect.

Each feature registers a function that yields its events. This module needs only `game`, so every feature can import it.
"""

from __future__ import annotations

from typing import Any, Callable, Iterator

from .game import Game

# An event: (its time, function that carries it out). The time is None if the event won't happen. The function gets the
# game and the time.
TimedEvent = tuple[int | None, Callable[[Game, int], Any]]
Source = Callable[[Game], Iterator[TimedEvent]]

# A source is a function that yields timed events. These are the names of all sources whose events can change battles,
# marches, constructions or resources. The server computes such events in the order of their times, so that each event
# sees the results of the earlier ones. If several events have the same time, the order of their sources in this list
# decides.
SOURCE_ORDER = (
    "midnight", "city_works", "rating_weeks", "diplomacy_answers", "resource_conversions", "quest_packs",
    "alliance_helpers", "activity_days", "loaded_units", "external_building_works", "alliance_answers", "vip_end",
    "general_revivals", "effect_gifts", "effect_ends", "item_works", "tier_upgrades", "skill_upgrades", "marches",
    "joint_attack_renewals", "subscription_periods", "missile_renewals", "robbery_renewals", "resource_boosts",
    "hired_workers", "training", "dragon_abilities", "research", "constructions", "deeds_of_others",
    "joint_attack_departures", "expired_losses", "missions")

# The names of all background sources. Only the server computes their events, not the client. They happen after all
# events of SOURCE_ORDER that are due. If several background events have the same time, the order of this list decides.
BACKGROUND_ORDER = (
    "tactics_ends", "tournament_begins", "tournament_ends", "promotions", "joint_attack_lessons",
    "wanted_raid_locations", "outpost_repairs", "city_rebuildings", "first_week_of_events", "weekly_presents",
    "tower_upgrades", "unused_deposits", "expired_settlements", "friend_arrivals", "statue_achievements",
    "alliance_dissolution", "campaign_begins", "support_gifts", "unclaimed_tournaments", "blue_light_begins",
    "blue_light_ends")

SOURCES: list[Source] = []  # the functions that are named in SOURCE_ORDER
BACKGROUND_SOURCES: list[Source] = []  # the functions that are named in BACKGROUND_ORDER


def event_source(find: Source) -> Source:
    """Registers a source of events at which the game's time stops. SOURCE_ORDER must contain its name."""
    return _register(find, SOURCES, SOURCE_ORDER)


def background_event_source(find: Source) -> Source:
    """Registers a source of events that can wait until the game's time has reached the present. BACKGROUND_ORDER must
    contain its name."""
    return _register(find, BACKGROUND_SOURCES, BACKGROUND_ORDER)


def _register(find: Source, sources: list[Source], order: tuple[str, ...]) -> Source:
    """Adds a source to its list, which stays in the order in which events of the same time happen."""
    if find.__name__ not in order:
        raise ValueError(f"{find.__name__} has no place in the order of sources")
    sources.append(find)
    sources.sort(key=lambda each: order.index(each.__name__))
    return find


def next_event(game: Game, target: int) -> TimedEvent | None:
    """Returns the earliest event up to the time `target`, or None if there is none. Background events aren't in
    SOURCES, so they are never returned. If several events have the same time, the event of the first source in SOURCES
    is returned. If this source has yielded several events for this time, the last of them is returned, as in the
    client."""
    earliest: TimedEvent | None = None
    earliest_time = target
    # If several events have the same time, this loop keeps the last one that it finds. This must be the event of the
    # first source, so the loop visits the sources in reverse order.
    for source in reversed(SOURCES):
        for time, happen in game.all_from(source):
            if time is not None and time <= earliest_time and not game.has_failed(time, happen):
                earliest_time, earliest = time, (time, happen)
    return earliest


def run_background_events(game: Game, target: int) -> None:
    """Runs the events in the background up to the time `target`, in the order of their times. Events that follow from
    them, and are due too, also happen."""
    while due := [event for source in BACKGROUND_SOURCES for event in game.all_from(source)
                  if event[0] is not None and event[0] <= target and not game.has_failed(*event)]:
        time, happen = min(due, key=lambda event: event[0])
        run(game, time, happen, time)


def run(game: Game, due: int, happen: Callable[[Game, int], Any], now: int) -> None:
    """Carries out an event. If it throws an exception, the event isn't tried again. `due` is the event's own time, and
    `now` the time that the game has reached."""
    try:
        happen(game, now)
    except Exception as error:
        game.report_failure(due, happen, error)
