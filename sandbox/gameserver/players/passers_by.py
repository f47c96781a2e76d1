"""Marches between other players, which the player sees on the map. They have no effect. They depend only on the seed of
the game and on the time, so they aren't saved."""

from __future__ import annotations

from random import Random
from typing import Iterator

from ..army.marches import unit_settings, way_time
from ..army.speed import speed_of
from ..game import Game
from ..records.social import UnitNote, UserNote
from ..times import HOUR_MS, MINUTE_MS

PAUSE_MS = 4 * MINUTE_MS  # the time between two marches
TROOPER = 1  # the type of troops that decides the speed
CARAVAN, ATTACK, REINFORCEMENT = 1, 10, 11


def are_allies(player: UserNote, other: UserNote) -> bool:
    return player.AllianceId is not None and player.AllianceId == other.AllianceId


def on_their_way(game: Game) -> Iterator[UnitNote]:
    """Yields marches between other players, which only make the map livelier and have no effect on the game. One starts
    every few minutes. Players never attack their allies, and send caravans and reinforcements only to them. The marches
    are computed from the time, so they aren't saved."""
    neighbours, now = game.state.Neighbours, game.now
    players = [note for note in game.players if note.MapPos and note.Id != game.user.Id]
    if neighbours is None or not players:
        return
    speed = speed_of(game, {TROOPER: 1}, unit_settings(game))
    # A march takes at most an hour, so those that started earlier have arrived.
    for index in range((now - HOUR_MS) // PAUSE_MS, now // PAUSE_MS + 1):
        random = Random(f"{neighbours.Seed}/march/{index}")
        owner, kind = random.choice(players), random.choice((CARAVAN, ATTACK, REINFORCEMENT))
        targets = [note for note in players if note is not owner and are_allies(note, owner) == (kind != ATTACK)]
        if not targets:
            continue
        target = random.choice(targets)
        start, end = owner.MapPos, target.MapPos
        departure = index * PAUSE_MS
        arrival = departure + min(way_time(game, (start.X, start.Y), (end.X, end.Y), speed, is_fast=False), HOUR_MS)
        if departure <= now < arrival:
            yield UnitNote(UnitId=index, OwnerUserId=owner.Id, TargetUserId=target.Id, From=start, To=end,
                           Departure=departure, Arrival=arrival, Kind=kind)
