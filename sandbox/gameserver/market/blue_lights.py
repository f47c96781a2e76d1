"""An event of two days in each week. Payments in the bank earn points, and points earn chests."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..records.offers import BluelightState, UserBluelightData
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS
from .item_boxes import add_items, item_type

ACTIVE, CLOSED = 1, 2
LENGTH_MS, PERIOD_MS = 2 * DAY_MS, 7 * DAY_MS
FIRST_LEVEL = 5
# For each chest: the total number of points at which the player gets it.
CHESTS = {12000: 10.0, 12001: 50.0, 12002: 150.0}


@background_event_source
def blue_light_begins(game: Game) -> Iterator[TimedEvent]:
    """Yields the time at which the weekly event begins. Without other players there is none."""
    blue_lights, now = game.data.BluelightData, game.now
    if game.state.Neighbours is None or game.data.Account.Level < FIRST_LEVEL:
        return
    last = blue_lights and blue_lights.BluelightByEventIds.get(blue_lights.LastBluelightEventId)
    if last is None or now >= last.BeginTime + PERIOD_MS:
        yield now, begin_blue_light


def begin_blue_light(game: Game, now: int) -> None:
    """Starts the event."""
    blue_lights = game.data.BluelightData
    event_id = (blue_lights.LastBluelightEventId if blue_lights else 0) + 1
    chest, points = next(iter(CHESTS.items()))
    state = BluelightState(
        EventId=event_id, Points=0.0, PointsRequired=points, BeginTime=now, EndTime=now + LENGTH_MS, StateId=ACTIVE,
        BonusId=chest, ObtainedBonusIds=[])
    game.data.BluelightData = UserBluelightData(BluelightByEventIds={event_id: state}, LastBluelightEventId=event_id)
    game.refresh_client()


@background_event_source
def blue_light_ends(game: Game) -> Iterator[TimedEvent]:
    for state in active_blue_lights(game):
        yield state.EndTime, lambda game, now, state=state: end_blue_light(game, state)


def active_blue_lights(game: Game) -> list[BluelightState]:
    blue_lights = game.data.BluelightData
    if not blue_lights:
        return []
    return [state for _, state in blue_lights.BluelightByEventIds.items() if state.StateId == ACTIVE]


def end_blue_light(game: Game, state: BluelightState) -> None:
    state.StateId = CLOSED
    game.refresh_client()


def add_blue_light_points(game: Game, dollars: float) -> None:
    """Adds points for a payment, and gives the player the chests for them. The event ends with the last chest."""
    for state in active_blue_lights(game):
        state.Points += round(dollars * next(rate for _, rate in game.configuration.data.BluelightCurrencies2.items()))
        while state.StateId == ACTIVE and state.Points >= state.PointsRequired:
            add_items(game, item_type(game, state.BonusId), 1)
            state.ObtainedBonusIds.append(state.BonusId)
            following = next((chest for chest in CHESTS if chest > state.BonusId), None)
            if following is None:
                end_blue_light(game, state)
            else:
                state.BonusId = following
                state.PointsRequired = CHESTS[following]
