"""A second world with a game of its own. Its game starts when the player first enters that world."""

from __future__ import annotations

import os
from argparse import Namespace
from hashlib import md5
from threading import Lock
from typing import Callable, Protocol

from ..clock import Clock
from ..game import Game
from ..http import Request, Response
from ..opening import open_game
from ..players.neighbours import play
from ..records.login import GameCluster
from ..saving import GameFile, Unreadable, is_begun, print_word
from ..wire import to_json
from ..world import World
from .games import Games

NAME = "frontier"  # the name of the second world in addresses and files


class WorldServices(Protocol):
    """What the second world and the sign-in need from the server of a world. The class `App` implements it."""

    game: Game
    games: Games

    def answer(self, request: Request) -> Response: ...


class SecondWorld:
    """The second world. Its address starts with `address`, the address of the first world."""

    def __init__(self, folder: str, options: Namespace, clock: Clock, address: str,
                 make_app: Callable[[Game, str], WorldServices]) -> None:
        """Prepares the second world. Its game is saved beside that of the first world, in a file with "-frontier" in
        its name. `make_app` creates the server of the game when a player enters the world."""
        self._world = World(f"{folder}/{NAME}.json")
        self._world.change_features(options.feature, options.without)
        self._path = f"-{NAME}".join(os.path.splitext(options.state)) if options.state else None
        # The seed for the random actions of the other players. Without a seed, they do nothing.
        self._seed = None if options.alone else options.seed
        self._clock = clock
        self._address = f"{address}/{NAME}"
        self._make_app = make_app
        self._opening = Lock()  # Several requests can arrive at the same time, but only one may open the game.
        self._app: WorldServices | None = None

    @property
    def id(self) -> int:
        return self._world["Cluster"]["Id"]

    def cluster(self) -> tuple[GameCluster, str]:
        return description_and_hash(self._world, self._address)

    @property
    def is_begun(self) -> bool:
        """Returns whether somebody may have played in this world."""
        return self._app is not None or bool(self._path and is_begun(self._path))

    @property
    def app(self) -> WorldServices:
        try:
            return self.open()
        except Unreadable as error:
            print_word(error.word_elsewhere)
            raise

    def open(self) -> WorldServices:
        """Opens the game unless it is open already. Raises `Unreadable` without a message to the player."""
        with self._opening:
            if self._app is None:
                self._app = self._open()
            return self._app

    def _open(self) -> WorldServices:
        """Continues the saved game of the second world, or starts a new one, and returns its server. From now on, the
        game is saved whenever it changes."""
        file = GameFile(self._path) if self._path else None
        clock = Clock(rate=self._clock.rate)
        # Usually, both worlds use the real time. If the command line has set another time for the first world, set the
        # second one to the same time.
        if self._clock.given:
            clock.given = self._clock.now()
            clock.set(clock.given)
        game, damage = open_game(self._world, clock, file, big=False)
        if damage:
            print_word(damage)
        if self._seed is not None:
            play(game, self._seed)
        game.save()
        game.save_in_background()
        return self._make_app(game, self._address)

    def save(self) -> bool:
        """Saves the game for the last time. Returns false if that fails."""
        return self._app is None or self._app.game.save(is_last=True)


def description_and_hash(world: World, address: str) -> tuple[GameCluster, str]:
    """Returns the world's description for the sign-in, and its hash. The client sends the hashes of the descriptions
    that it knows."""
    cluster = GameCluster.parse(world["Cluster"], 0)
    cluster.SegmentAddresses = [address]
    return cluster, md5(to_json(cluster.data).encode()).hexdigest()
