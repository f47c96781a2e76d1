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

from .clock import Clock, record_time
from .configuration import Configuration
from .errors import ANOTHER_SESSION_IS_ACTIVE, UNKNOWN, Refusal
from .fields import Record
from .journal import Journal
from .languages import texts_of, translated_copy
from .records.alliance import Alliance
from .records.player import User, UserGameData
from .records.social import AllianceNote, LocationNote, UserNote
from .records.state import GameState
from .saving import GameFile, print_word
from .times import DAY_MS
from .wire import to_json
from .world import World

Settings = TypeVar("Settings", bound=Record)
Thing = TypeVar("Thing")

SAVE_DELAY_S = 0.1
# The game can't answer requests while it is being saved. So the pause before the next save is this many times as long
# as the last save took.
SAVE_PAUSES = 20
RETRY_DELAY_S = 1
# If the player was away for longer than this, the other players act only in the last part of the absence. It would take
# minutes to compute their actions of a whole year.
LONGEST_AWAY_MS = 3 * DAY_MS
# `Game.session` has this value if the content has changed since the player's last sign-in. The server then refuses all
# requests until the player signs in again, because the client gets the new content only at the sign-in.
BEFORE_UPDATE = "before update"


class Game:
    """The game of one player. `lock` guards everything here, so requests are processed one at a time."""

    def __init__(self, world: World, clock: Clock, file: GameFile | None, state: dict[str, Any]) -> None:
        """Creates a game from its saved state. `file` is where it is saved, or None if it ends with the server."""
        self.world = world
        self.clock = clock
        self.journal = Journal()
        self.state = GameState(state)
        self.journal.load(self.state.Actions)
        self.lock = RLock()
        self.replace_user(self.state.User)
        self.address = ""
        # The address to which the next sign-in is sent, or None if this server answers it.
        self.redirect_to: str | None = None
        # True while the server computes what has happened during the player's absence. Troops are then trained in
        # larger steps, which is faster.
        self.is_away = False
        # The time up to which bring_up_to_date() computes the game. While it runs an event, `now` is the time of this
        # event, but `target` stays the same.
        self.target = 0
        # The base shows a sign at completed buildings. Buildings that the player finishes with gold need no sign. These
        # are the ids of such buildings in the present request.
        self.finished_with_gold: set[int] = set()
        # The times and functions of events that have thrown an exception. They aren't run again.
        self.failed: set[tuple[int, CodeType]] = set()
        # True if the client must get the player's whole state, but only with the answer to its next request. If the
        # answer to a command contains the whole state, the client doesn't carry out the end of the command.
        self.refreshes_client_later = False
        self.file = file
        # True if the player has done something since the last save. Otherwise the saved game keeps its date. If two
        # computers synchronise the folder, the game that was played last is then the newest.
        self.has_player_acted = False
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
    def now(self) -> int:
        """The time up to which the game has been computed, in milliseconds. During a request, this is the present.
        While an event happens, this is the time of the event."""
        return self.data.NormalizationTime

    @property
    def players(self) -> list[UserNote]:
        """The other players. There may be thousands, so code that only sends some of them to the client reads `state`
        instead and creates no records."""
        return [UserNote(note) for note in self.state.UserNotes]

    @property
    def alliances(self) -> list[AllianceNote]:
        return [AllianceNote(note) for note in self.state.AllianceNotes]

    @property
    def locations(self) -> list[LocationNote]:
        """The mines, towers and cities on the map."""
        return [LocationNote(note) for note in self.state.LocationNotes]

    @property
    def alliance(self) -> Alliance:
        """The player's alliance, or the last one if the player has left it."""
        return self.state.Alliance

    @property
    def has_other_players(self) -> bool:
        return self.state.Neighbours is not None

    @property
    def seed(self) -> int:
        """The seed for everything that happens by chance."""
        return self.state.Neighbours.Seed if self.state.Neighbours else 0

    @property
    def session(self) -> str:
        return self.state.Session or ""

    @property
    def parameters(self) -> list[str]:
        """The parameters of the sign-in, which switch features on. Their addresses lead to this server."""
        parameters = [entry.replace("{address}", self.address) for entry in self.world["SignInParameters"]]
        if self.state.GeneralsEvent:
            parameters.append("topazes_on_grl_lvlup")
        return parameters

    def has_feature(self, name: str) -> bool:
        return name in self.world["SignInParameters"]

    def setting(self, start: str) -> str | None:
        """Returns the value of a sign-in parameter, or None if it isn't set. `start` is its name with the colon, such
        as "local_storage:"."""
        return next((parameter.removeprefix(start) for parameter in self.world["SignInParameters"]
                     if parameter.startswith(start)), None)

    def settings(self, start: str, kind: type[Settings]) -> Settings:
        """Returns the value of a sign-in parameter that is a record in JSON. Without the parameter, the record is
        empty."""
        return kind(json.loads(self.setting(start) or "{}"))

    def translated(self, value: Any) -> Any:
        """Returns the value with its texts in the player's language."""
        return translated_copy(value, texts_of(self.user.SocialData.Locale or ""))

    def replace_user(self, data: dict[str, Any]) -> None:
        self.state.User = data
        self.user = User(data)

    def start_session(self) -> str:
        """Starts a new session, which ends the former one."""
        self.state.Session = secrets.token_hex(16)
        self.state.SessionStart = self.clock.now()
        self.save_soon()
        return self.state.Session

    def refuse_old_session(self) -> None:
        """Refuses a request because the player has signed in on another device in the meantime. The client shows a
        message with the IP address of that device (`i`) and the time of its sign-in (`d`)."""
        start = self.state.SessionStart or self.clock.now()
        raise Refusal(ANOTHER_SESSION_IS_ACTIVE, to_json({"i": "127.0.0.1", "d": start}))

    def save_soon(self) -> None:
        """Asks for the game to be saved soon, because it has changed."""
        self._changed.set()

    def save_deed(self) -> None:
        """Asks for the game to be saved soon, because the player has done something. An `Action` calls this itself."""
        self.has_player_acted = True
        self.save_soon()

    def raise_revision(self) -> None:
        """Raises the revision of the player's state after a request that has changed the state. The client gets the new
        revision with the answer, because it has made the same change itself."""
        self.data.Revision += 1
        self.save_soon()

    def refresh_client(self) -> None:
        """Lets the client get the player's whole state with its next answer. Call this after a change that the client
        can't compute itself. The client's revision is then too old, so the server sends the state."""
        self.raise_revision()

    def report_failure(self, time: int, happen: Callable[..., Any], error: Exception) -> None:
        """Reports an exception that an event has thrown. The game goes on without this event. `time` and `happen` are
        the event's time and function."""
        print_exc()
        self.failed.add((time, happen.__code__))
        self.journal.receive("normalize").refuse(UNKNOWN, f"{type(error).__name__}: {error}")

    def has_failed(self, time: int, happen: Callable[..., Any]) -> bool:
        return (time, happen.__code__) in self.failed

    def all_from(self, source: Callable[[Game], Iterable[Thing]]) -> list[Thing]:
        """Returns everything that the function `source` yields for this game, such as events. If `source` throws an
        exception, returns what it has yielded before. The server calls `source` again and again, but reports only its
        first exception."""
        things: list[Thing] = []
        try:
            things.extend(source(self))
        except Exception as error:
            # report_failure() stores which functions have failed, with the time of the event. `source` isn't an event
            # and has no time, so use 0.
            if not self.has_failed(0, source):
                self.report_failure(0, source, error)
        return things

    def save(self, is_last: bool = False) -> bool:
        """Writes the game to its file. Returns false if that fails, and then tries again soon. After the last save, the
        game stays locked, because later actions would be lost."""
        with self._saving:  # Only one save at a time, so that an older state can't replace a newer one.
            self._changed.clear()
            if self.file is None:
                return True
            try:
                with self.lock:
                    start = monotonic()
                    if is_last:
                        self.lock.acquire()
                    record_time(self.state, self.clock.now())
                    self.state.Actions = self.journal.save()
                    text = json.dumps(self.state.data, separators=(",", ":"))
                    has_player_acted, self.has_player_acted = self.has_player_acted, False
                # A large game is saved less often, because it can't answer requests while `text` is being made.
                self._pause = max(SAVE_DELAY_S, SAVE_PAUSES * (monotonic() - start))
                self.file.write(text, keeps_date=not has_player_acted)
            except Exception as error:
                if not self._is_unsaved:  # Only the first of several failures in a row is reported.
                    if isinstance(error, OSError):
                        print(f"The game can't be saved: {error}", file=sys.stderr)
                    else:  # This server has a fault.
                        print_exc()
                    # The program that has started the server reads this word and tells the player.
                    is_full = getattr(error, "errno", None) in (ENOSPC, EDQUOT)
                    print_word("full" if is_full else "unsaved")
                self._is_unsaved = self.has_player_acted = True
                self._pause = RETRY_DELAY_S
                self.save_soon()
                return False
            self._is_unsaved = False
            return True

    def save_in_background(self) -> None:
        """Saves the game in the background whenever it has changed. Without a save file, does nothing."""
        def loop() -> None:
            while self._changed.wait():
                sleep(self._pause)
                self.save()
        if self.file is not None:
            Thread(target=loop, daemon=True).start()
