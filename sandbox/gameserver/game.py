"""One player's game: the state, its clock, and the file that keeps it between runs."""

from __future__ import annotations

import json
import secrets
import sys
from errno import EDQUOT, ENOSPC
from threading import Event, Lock, RLock, Thread
from time import monotonic, sleep
from traceback import print_exc
from types import CodeType
from typing import Any, Callable, Iterable, TypeVar

from .clock import Clock, note_time
from .configuration import Configuration
from .errors import UNKNOWN
from .fields import Record
from .journal import Journal
from .languages import spoken, texts_of
from .records.alliance import Alliance
from .records.player import User, UserGameData
from .records.social import AllianceNote, LocationNote, UserNote
from .records.state import GameState
from .saving import GameFile, print_word
from .times import DAY_MS
from .world import World

Settings = TypeVar("Settings", bound=Record)
Found = TypeVar("Found")

SAVE_DELAY_S = 0.1
# Saving holds the game up, so that it may take only this fraction of the time.
SAVE_PAUSES = 20
RETRY_DELAY_S = 1
# If the player comes back after a longer time, the others have acted only in the last part of it. To make up for a year
# would take minutes.
LONGEST_AWAY_MS = 3 * DAY_MS


class Game:
    """`lock` guards everything here. Requests are processed one at a time."""

    def __init__(self, world: World, clock: Clock, file: GameFile | None, state: dict[str, Any]) -> None:
        self.world = world
        self.clock = clock
        self.journal = Journal()
        self.state = GameState(state)
        self.journal.load(self.state.Actions)
        self.lock = RLock()
        self.replace_user(self.state.User)
        self.address = ""
        # Where the next sign-in is sent instead of being answered.
        self.redirect_to: str | None = None
        # Whether a time is made up for in which nobody has played.
        self.is_away = False
        # The time up to which the events are run. Sources of events use it.
        self.target = 0
        # Ids of what was paid to be finished at once, during the request that asks for it.
        self.finished_with_gold: set[int] = set()
        # What should have happened and can't, by its time and what it is.
        self.failed: set[tuple[int, CodeType]] = set()
        self.file = file
        self._saving = Lock()
        self._is_unsaved = False
        self._pause = SAVE_DELAY_S
        self._changed = Event()

    @property
    def configuration(self) -> Configuration:
        return self.world.configuration

    @property
    def data(self) -> UserGameData:
        return self.user.GameData

    @property
    def players(self) -> list[UserNote]:
        """The others. Notes and chats lie in `state` as they travel, and there may be thousands: whatever only picks
        some of them out to pass them on, as the map and the sign-in, reads them there without making records."""
        return [UserNote(note) for note in self.state.UserNotes]

    @property
    def alliances(self) -> list[AllianceNote]:
        return [AllianceNote(note) for note in self.state.AllianceNotes]

    @property
    def places(self) -> list[LocationNote]:
        """Mines, towers and cities on the map."""
        return [LocationNote(note) for note in self.state.LocationNotes]

    @property
    def alliance(self) -> Alliance:
        """The one that the player is in, or was in last."""
        return self.state.Alliance

    @property
    def seed(self) -> int:
        """Of what happens by chance."""
        return self.state.Neighbours.Seed if self.state.Neighbours else 0

    @property
    def session(self) -> str:
        return self.state.Session or ""

    @property
    def parameters(self) -> list[str]:
        """The feature switches of the sign-in. Addresses of the side services are ours."""
        return [*(entry.replace("{address}", self.address) for entry in self.world["SignInParameters"]),
                *["topazes_on_grl_lvlup"] * bool(self.state.GeneralsEvent)]

    def has_feature(self, name: str) -> bool:
        return name in self.world["SignInParameters"]

    def setting(self, start: str) -> str | None:
        """What follows this beginning in the first parameter that has it."""
        return next((entry.removeprefix(start) for entry in self.world["SignInParameters"]
                     if entry.startswith(start)), None)

    def settings(self, start: str, kind: type[Settings]) -> Settings:
        """Of a parameter that is a record."""
        return kind(json.loads(self.setting(start) or "{}"))

    def translated(self, value: Any) -> Any:
        """In the player's language."""
        return spoken(value, texts_of(self.user.SocialData.Locale or ""))

    def replace_user(self, data: dict[str, Any]) -> None:
        self.state.User = data
        self.user = User(data)

    def start_session(self) -> str:
        """A new session ends the one before it."""
        self.state.Session = secrets.token_hex(16)
        self.changed()
        return self.state.Session

    def changed(self) -> None:
        """Asks for the state to be saved soon."""
        self._changed.set()

    def raise_revision(self) -> None:
        """The client that caused the change learns the new revision from its answer; any other
        change makes the client's revision old, and it is sent the whole state."""
        self.data.Revision += 1
        self.changed()

    def fail(self, time: int, happen: Callable[..., Any], error: Exception) -> None:
        """A fault of this server costs one event, not the game."""
        print_exc()
        self.failed.add((time, happen.__code__))
        self.journal.receive("normalize").refuse(UNKNOWN, f"{type(error).__name__}: {error}")

    def has_failed(self, time: int, happen: Callable[..., Any]) -> bool:
        return (time, happen.__code__) in self.failed

    def expected(self, find: Callable[[Game], Iterable[Found]]) -> list[Found]:
        """What a feature finds to happen. A fault there is told once, and costs only what it hasn't found yet."""
        found: list[Found] = []
        try:
            found.extend(find(self))
        except Exception as error:
            if not self.has_failed(0, find):
                self.fail(0, find, error)
        return found

    def save(self) -> bool:
        with self._saving:  # or an older state might replace a newer one
            self._changed.clear()
            if self.file is None:
                return True
            start = monotonic()
            with self.lock:
                note_time(self.state, self.clock.now())
                self.state.Actions = self.journal.save()
                text = json.dumps(self.state.data, separators=(",", ":"))
            self._pause = max(SAVE_DELAY_S, SAVE_PAUSES * (monotonic() - start))
            try:
                self.file.write(text)
            except OSError as error:
                if not self._is_unsaved:
                    print(f"The game can't be saved: {error}", file=sys.stderr)
                    print_word("full" if error.errno in (ENOSPC, EDQUOT) else "unsaved")
                self._is_unsaved = True
                self._pause = RETRY_DELAY_S
                self.changed()
                return False
            self._is_unsaved = False
            return True

    def keep_saved(self) -> None:
        """Saves in the background whenever something has changed; a large state less often."""
        def loop() -> None:
            while self._changed.wait():
                sleep(self._pause)
                self.save()
        if self.file is not None:
            Thread(target=loop, daemon=True).start()
