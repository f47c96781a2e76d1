"""A second world with a game of its own, so that the player can choose. It begins when he first goes there."""

from __future__ import annotations

import os
from argparse import Namespace
from hashlib import md5
from threading import Lock
from typing import TYPE_CHECKING

from .clock import Clock
from .neighbours import play
from .opening import open_game
from .records.login import GameCluster
from .saving import GameFile, Unreadable, is_begun, tell
from .wire import to_json
from .world import World

if TYPE_CHECKING:
    from .app import App

NAME = "frontier"


class Frontier:
    """`address` is the one of the first world; this one lies below it."""

    def __init__(self, folder: str, options: Namespace, clock: Clock, address: str) -> None:
        self._world = World(f"{folder}/{NAME}.json")
        self._world.change_features(options.feature, options.without)
        self._path = f"-{NAME}".join(os.path.splitext(options.state)) if options.state else None
        self._seed = None if options.alone else options.seed
        self._clock = clock
        self._address = f"{address}/{NAME}"
        self._opening = Lock()  # requests come side by side
        self._app: App | None = None

    @property
    def id(self) -> int:
        return self._world["Cluster"]["Id"]

    def cluster(self) -> tuple[GameCluster, str]:
        return described(self._world, self._address)

    @property
    def is_begun(self) -> bool:
        """Somebody may have played there."""
        return self._app is not None or bool(self._path and is_begun(self._path))

    @property
    def app(self) -> App:
        try:
            return self.open()
        except Unreadable as error:
            tell(error.word_elsewhere)
            raise

    def open(self) -> App:
        """Raises `Unreadable` without a word to the player, whom the sign-in asks what to do."""
        with self._opening:
            if self._app is None:
                self._app = self._open()
            return self._app

    def _open(self) -> App:
        from .app import App
        file = GameFile(self._path) if self._path else None
        clock = Clock(rate=self._clock.rate)
        if self._clock.given:
            clock.given = self._clock.now()
            clock.set(clock.given)
        game, damage = open_game(self._world, clock, file, False)
        if damage:
            tell(damage)
        if self._seed is not None:
            play(game, self._seed)
        game.save()
        game.keep_saved()
        return App(game, self._address)

    def save(self) -> bool:
        return self._app is None or self._app.game.save()


def described(world: World, address: str) -> tuple[GameCluster, str]:
    """With a hash by which a device sees whether it knows it."""
    cluster = GameCluster.parse(world["Cluster"], 0)
    cluster.SegmentAddresses = [address]
    return cluster, md5(to_json(cluster.data).encode()).hexdigest()
