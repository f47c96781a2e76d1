"""An event of two days in each week. Payments in the bank earn points, and points earn chests."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..records.offers import BluelightState, UserBluelightData
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS
from .item_boxes import add_items, item_type

ACTIVE, CLOSED = 1, 2  # states of the event
LENGTH_MS, PERIOD_MS = 2 * DAY_MS, 7 * DAY_MS  # the duration of the event, and the time from one start to the next
FIRST_LEVEL = 5  # the level of the player at which the events begin
# A blue light is an event in which payments earn points, and points earn these chests: id of the chest -> points that
# the player needs for it.
CHESTS = {12000: 10.0, 12001: 50.0, 12002: 150.0}


@background_event_source
def blue_light_begins(game: Game) -> Iterator[TimedEvent]:
    """A blue light is an event that gives the player chests for payments. Begins a new one if the last one began a week
    ago or more. Only games with other players have blue lights, and the player needs a certain level."""
    blue_lights, now = game.data.BluelightData, game.now
    if not game.has_other_players or game.data.Account.Level < FIRST_LEVEL:
        return
    last = blue_lights and blue_lights.BluelightByEventIds.get(blue_lights.LastBluelightEventId)
    if last is None or now >= last.BeginTime + PERIOD_MS:
        yield now, begin_blue_light


def begin_blue_light(game: Game, now: int) -> None:
    """Starts a blue light, an event that gives the player chests for payments."""
    blue_lights = game.data.BluelightData
    event_id = (blue_lights.LastBluelightEventId if blue_lights else 0) + 1
    first_chest, points = next(iter(CHESTS.items()))
    state = BluelightState(
        EventId=event_id, Points=0.0, PointsRequired=points, BeginTime=now, EndTime=now + LENGTH_MS, StateId=ACTIVE,
        BonusId=first_chest, ObtainedBonusIds=[])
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
    """Adds the points for a payment to the running blue light, an event in which points earn chests. With enough
    points, the player gets the next chest. The event ends with the last chest."""
    for state in active_blue_lights(game):
        # The table can have a rate for each app store, but the configuration of this server has only one.
        points_per_dollar = next(rate for _, rate in game.configuration.data.BluelightCurrencies2.items())
        state.Points += round(dollars * points_per_dollar)
        while state.StateId == ACTIVE and state.Points >= state.PointsRequired:
            add_items(game, item_type(game, state.BonusId), 1)
            state.ObtainedBonusIds.append(state.BonusId)
            next_chest = next((chest for chest in CHESTS if chest > state.BonusId), None)
            if next_chest is None:
                end_blue_light(game, state)
            else:
                state.BonusId = next_chest
                state.PointsRequired = CHESTS[next_chest]
