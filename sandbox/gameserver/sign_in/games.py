"""The games of one world. One of them is played, and the others wait until their players return."""

from __future__ import annotations

import json
import sys
from hashlib import md5
from traceback import print_exc
from typing import Any, Callable, Iterator

from ..clock import record_time
from ..errors import FILES_UNAVAILABLE, Refusal
from ..game import Game
from ..opening import read_state, resume_waiting_game, start_new_game
from ..records.login import GlobalAuthCredentials
from ..records.state import GameState
from ..saving import Unreadable
from .passwords import protected


class Games:
    """The games of one world. Each one belongs to an account, whose key the device has."""

    def __init__(self, game: Game) -> None:
        self.current = game
        self._waiting: dict[str, str] = {}  # The waiting games by name, if the server has no file.

    @property
    def cluster_id(self) -> int:
        return self.current.world["Cluster"]["Id"]

    @property
    def key(self) -> str:
        return self._key_of(self.current.state)

    @property
    def is_played(self) -> bool:
        """Returns true if somebody has signed in to the current game."""
        return bool(self.current.session)

    @property
    def is_linked(self) -> bool:
        """Returns true if the current game is linked with an e-mail address or a Facebook account. The player can then
        return without the key."""
        return bool(self.current.state.Mail or self.current.state.Facebook)

    @property
    def is_left(self) -> bool:
        """Returns true if a guest has logged out of the current game and so can't return to it."""
        return self.current.state.IsLeft

    def find(self, fits: Callable[[GameState], Any]) -> str | None:
        """Returns the key of the first game whose state fits, or None."""
        return next((self._key_of(state) for state in self._states() if fits(state)), None)

    def has(self, key: str) -> bool:
        return self.find(lambda state: self._key_of(state) == key) is not None

    def mails(self) -> Iterator[tuple[str, GlobalAuthCredentials]]:
        """Yields the keys and the accounts of games with an e-mail address."""
        for state in self._states():
            if state.Mail:
                yield self._key_of(state), state.Mail

    def change_mail(self, key: str, mail: GlobalAuthCredentials) -> None:
        """Changes the e-mail address and password of the game with this key, and saves the game."""
        for state in self._states():
            if self._key_of(state) == key:
                state.Mail = protected(mail)
                if state is self.current.state:
                    return self.current.save_deed()
                return self._keep(state)

    def play(self, key: str | None) -> None:
        """Continues the game with this key, or starts a new one if `key` is None. The game that was played until now is
        kept if somebody has signed in to it, or if it is linked with an account."""
        game = self.current
        with game.lock:
            if key == self.key:
                return
            next_state = None if key is None else next(state for state in self._states() if self._key_of(state) == key)
            if self.is_played or self.is_linked:
                # Saves the present time with the game. If the player returns to this game, the server computes what has
                # happened in the meantime.
                record_time(game.state, game.clock.now())
                self._keep(game.state)
            if next_state is None:
                return start_new_game(game)
            try:
                resume_waiting_game(game, next_state)
            except Exception as error:
                raise Refusal(FILES_UNAVAILABLE, f"That game doesn't go on: {error!r}") from error

    def _key_of(self, state: GameState) -> str:
        """Returns the key of a game's account. Older versions had only one account, so their games have no key."""
        return state.Key or self.current.world["Account"]["AuthKey"]

    def _states(self) -> Iterator[GameState]:
        """Yields the states of the current game and of all waiting games that can be read. If the current game was
        waiting before, its file still exists, but contains an old state. So this file is left out."""
        yield self.current.state
        for text in self._texts():
            try:
                state = GameState(json.loads(text()))
                if self._key_of(state) != self.key:
                    yield state
            except Exception:  # If one game can't be read, the players of the others can still sign in.
                print_exc()

    def refuse_if_unreadable(self, key: str | None = None) -> None:
        """Refuses the request if a waiting game can't be read now. With a key, checks only the game with this key. A
        damaged game can't be read later either, so it is renamed and refuses nothing."""
        file = self.current.file
        for path in file.waiting() if file else []:
            if key is not None and not path.endswith(f".{name_of_waiting(key)}.waiting"):
                continue
            try:
                if read_state(file, path) is None:
                    print(f"{path} is damaged and set aside", file=sys.stderr)
                    file.set_aside(path)
            except (Unreadable, OSError) as error:
                raise Refusal(FILES_UNAVAILABLE, f"A waiting game can't be read: {error!r}") from error

    def has_damaged(self, key: str | None) -> bool:
        """Returns true if the waiting game with this key was damaged. Without a key, returns true if any was."""
        file = self.current.file
        return file is not None and file.has_damaged("*" if key is None else name_of_waiting(key))

    def _texts(self) -> list[Callable[[], str | bytes]]:
        """Returns functions that read the texts of the waiting games, one for each game. Without a save file, the
        waiting games are in memory."""
        if self.current.file is None:
            return [lambda text=text: text for text in self._waiting.values()]
        return [lambda path=path: self.current.file.read(path) for path in self.current.file.waiting()]

    def _keep(self, state: GameState) -> None:
        """Keeps the state of a game that isn't played now, so that its player can return to it: in a file, or in memory
        if the server saves nothing."""
        name = name_of_waiting(self._key_of(state))
        text = json.dumps(state.data, separators=(",", ":"))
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
