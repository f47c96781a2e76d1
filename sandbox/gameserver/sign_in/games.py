"""The games of one world. One is played; the others wait until whoever played them comes back."""

from __future__ import annotations

import json
from hashlib import md5
from traceback import print_exc
from typing import Any, Callable, Iterator

from ..clock import note_time
from ..errors import FILES_UNAVAILABLE, Refusal
from ..game import Game
from ..opening import begin_anew, resume_waiting_game
from ..records.login import GlobalAuthCredentials
from ..records.state import GameState


class Games:
    """Each belongs to an account, by the key that the device has for it."""

    def __init__(self, game: Game) -> None:
        self.current = game
        self._waiting: dict[str, str] = {}  # where nothing is kept between runs

    @property
    def cluster_id(self) -> int:
        return self.current.world["Cluster"]["Id"]

    @property
    def key(self) -> str:
        return self._key_of(self.current.state)

    @property
    def is_played(self) -> bool:
        """Somebody has signed in to the current one."""
        return bool(self.current.session)

    @property
    def is_bound(self) -> bool:
        """Whoever plays the current one can come back without his key."""
        return bool(self.current.state.Mail or self.current.state.Facebook)

    @property
    def is_left(self) -> bool:
        """A guest has logged out of the current one, and knows that he can't come back."""
        return self.current.state.IsLeft

    def find(self, fits: Callable[[GameState], Any]) -> str | None:
        """The key of the first game whose state does."""
        return next((self._key_of(state) for state in self._states() if fits(state)), None)

    def has(self, key: str) -> bool:
        return self.find(lambda state: self._key_of(state) == key) is not None

    def mails(self) -> Iterator[tuple[str, GlobalAuthCredentials]]:
        """The keys of games that are bound to an address, with that."""
        for state in self._states():
            if state.Mail:
                yield self._key_of(state), state.Mail

    def change_mail(self, key: str, mail: GlobalAuthCredentials) -> None:
        for state in self._states():
            if self._key_of(state) == key:
                state.Mail = mail
                if state is self.current.state:
                    return self.current.changed()
                return self._keep(state)

    def play(self, key: str | None) -> None:
        """Goes on with that game, or with a new one. The one so far waits."""
        game = self.current
        with game.lock:
            if key == self.key:
                return
            next_one = None if key is None else next(state for state in self._states() if self._key_of(state) == key)
            if self.is_played or self.is_bound:
                note_time(game.state, game.clock.now())
                self._keep(game.state)
            if next_one is None:
                return begin_anew(game)
            try:
                resume_waiting_game(game, next_one)
            except Exception as error:
                raise Refusal(FILES_UNAVAILABLE, f"That game doesn't go on: {error!r}") from error

    def _key_of(self, state: GameState) -> str:
        """Older versions knew one account only."""
        return state.Key or self.current.world["Account"]["AuthKey"]

    def _states(self) -> Iterator[GameState]:
        """The current game goes before what was kept of it once."""
        yield self.current.state
        for text in self._texts():
            try:
                state = GameState(json.loads(text()))
                if self._key_of(state) != self.key:
                    yield state
            except Exception:  # One that can't be read now stays, and hinders no other.
                print_exc()

    def refuse_if_unreadable(self, key: str | None = None) -> None:
        """Refuses the request if a waiting game can't be read now. With a key, checks only the game that has it."""
        for text in self._texts(key):
            try:
                self._key_of(GameState(json.loads(text())))
            except Exception as error:
                raise Refusal(FILES_UNAVAILABLE, f"A waiting game can't be read: {error!r}") from error

    def _texts(self, key: str | None = None) -> list[Callable[[], str | bytes]]:
        """Returns a function for each waiting game that reads its text. With a key, returns only that game's."""
        if self.current.file is None:
            return [lambda text=text: text for name, text in self._waiting.items()
                    if key is None or name == name_of_waiting(key)]
        return [lambda path=path: self.current.file.read(path) for path in self.current.file.waiting()
                if key is None or path.endswith(f".{name_of_waiting(key)}.waiting")]

    def _keep(self, state: GameState) -> None:
        name, text = name_of_waiting(self._key_of(state)), json.dumps(state.data, separators=(",", ":"))
        if self.current.file is None:
            self._waiting[name] = text
            return
        try:
            self.current.file.keep_waiting(name, text)
        except OSError as error:
            raise Refusal(FILES_UNAVAILABLE, f"The game so far can't be kept: {error}") from error


def name_of_waiting(key: str) -> str:
    """Returns the part of a waiting game's file name that depends on the key. It doesn't reveal the key."""
    return md5(key.encode()).hexdigest()[:12]
