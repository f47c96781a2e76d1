"""One player's game: the state, its clock, and the file that keeps it between runs."""

from __future__ import annotations

import json
import os
import secrets
import sys
from threading import Event, RLock, Thread
from time import monotonic, sleep
from typing import Any

from .clock import Clock
from .configuration import Configuration
from .journal import Journal
from .records.player import User, UserGameData
from .world import World

SAVE_DELAY_S = 0.1
# Saving holds the game up, so that it may take only this fraction of the time.
SAVE_PAUSES = 20


class Game:
    """`lock` guards everything here. Requests are processed one at a time."""

    def __init__(self, world: World, clock: Clock, path: str | None, state: dict[str, Any]) -> None:
        self.world = world
        self.clock = clock
        self.journal = Journal()
        self.journal.load(state.get("actions", {}))
        self.lock = RLock()
        self.state = state
        self.replace_user(state["user"])
        self.address = ""
        # Where the next sign-in is sent instead of being answered.
        self.redirect_to: str | None = None
        # Ids of what was paid to be finished at once, during the request that asks for it.
        self.finished_with_gold: set[int] = set()
        self._path = path
        self._changed = Event()

    @property
    def configuration(self) -> Configuration:
        return self.world.configuration

    @property
    def data(self) -> UserGameData:
        return self.user.GameData

    @property
    def session(self) -> str:
        return self.state.get("session", "")

    @property
    def parameters(self) -> list[str]:
        """The feature switches of the sign-in. Addresses of the side services are ours."""
        return [entry.replace("{address}", self.address)
                for entry in self.world["SignInParameters"]]

    def has_feature(self, name: str) -> bool:
        return name in self.world["SignInParameters"]

    def setting(self, start: str) -> str | None:
        """What follows this beginning in the first parameter that has it."""
        return next((entry.removeprefix(start) for entry in self.world["SignInParameters"]
                     if entry.startswith(start)), None)

    def replace_user(self, data: dict[str, Any]) -> None:
        self.state["user"] = data
        self.user = User(data)

    def start_session(self) -> str:
        """A new session ends the one before it."""
        self.state["session"] = secrets.token_hex(16)
        self.changed()
        return self.state["session"]

    def changed(self) -> None:
        """Asks for the state to be saved soon."""
        self._changed.set()

    def raise_revision(self) -> None:
        """The client that caused the change learns the new revision from its answer; any other
        change makes the client's revision old, and it is sent the whole state."""
        self.data.Revision += 1
        self.changed()

    def save(self) -> bool:
        """Written aside and renamed, so that no half-written file is ever found."""
        self._changed.clear()
        if self._path is None:
            return True
        with self.lock:
            self.state["time"] = self.clock.now()
            self.state["actions"] = self.journal.save()
            text = json.dumps(self.state, ensure_ascii=False, separators=(",", ":"))
        aside = f"{self._path}.{os.getpid()}.new"
        try:
            with open(aside, "w", encoding="utf-8") as file:
                file.write(text)
            os.replace(aside, self._path)
        except OSError as error:
            print(f"The game can't be saved: {error}", file=sys.stderr)
            return False
        return True

    def keep_saved(self) -> None:
        """Saves in the background whenever something has changed; a large state less often."""
        def loop() -> None:
            pause = SAVE_DELAY_S
            while self._changed.wait():
                sleep(pause)
                start = monotonic()
                self.save()
                pause = max(SAVE_DELAY_S, SAVE_PAUSES * (monotonic() - start))
        if self._path is not None:
            Thread(target=loop, daemon=True).start()
