"""Goes on with a saved game, or begins a new one."""

from __future__ import annotations

import json
import os
import sys

from .bonuses import store_bonuses
from .clock import Clock
from .game import Game
from .padding import pad
from .world import World


def open_game(world: World, clock: Clock, path: str | None, big: bool) -> Game:
    if path is not None and os.path.exists(path):
        with open(path, encoding="utf-8") as file:
            state = json.load(file)
        if state.get("world") == world.name:
            # Whatever a test did to the clock, the server's time never goes back.
            clock.set(max(clock.now(), state["time"]))
            return Game(world, clock, path, state)
        print("The world file has changed: the saved game gives way to a new one", file=sys.stderr)
    game = Game(world, clock, path, world.new_game(clock.now()))
    if big:
        pad(game)
    store_bonuses(game)
    return game
