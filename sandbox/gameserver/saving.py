"""The file that keeps a game between runs. Whatever happens meanwhile, a whole game is found there."""

from __future__ import annotations

import fcntl
import os
from contextlib import suppress
from glob import escape, glob
from time import monotonic, sleep, strftime
from typing import IO

# A server that is just ending gives the file back in a moment.
PATIENCE_S = 3
RETRY_S = 0.05


class InUse(Exception):
    """Another server plays this game."""


class Unreadable(Exception):
    """The game is there, but can't be read now. Nothing may take its place."""
    word, word_elsewhere = "unreadable", "closed"  # for the player, of this world and the other one


class Outdated(Unreadable):
    """So this server, not the disk, is what has to change."""
    word = word_elsewhere = "outdated"


def open_private(path: str, mode: str) -> IO[str]:
    """Creates the file for this user only. Games contain the key of their account."""
    return open(path, mode, encoding="utf-8", opener=lambda name, flags: os.open(name, flags, 0o600))


def beside(path: str) -> tuple[str, str]:
    """The names of the next save, while it is written, and of the last one. Either may exist without `path` after the
    server was killed."""
    return f"{path}.new", f"{path}.last"


def is_begun(path: str) -> bool:
    """True if a game has been saved there, even if it can't be read now."""
    return any(map(os.path.lexists, (path, *beside(os.path.realpath(path)))))


class GameFile:
    def __init__(self, path: str) -> None:
        self._link = path
        self._path = path = os.path.realpath(path)  # or each save would take the link's place
        self._next, self._last = beside(path)
        # Beside it, as the file itself is replaced by each save.
        self._lock = self._open_lock(f"{path}.lock")  # held as long as the server runs
        end = monotonic() + PATIENCE_S
        while self._lock and not self._take():
            if monotonic() > end:
                raise InUse(f"{path} is in use")
            sleep(RETRY_S)
        for left in glob(f"{escape(path)}.*.new"):  # by servers that were killed while they saved
            with suppress(OSError):
                os.unlink(left)
        for old in filter(os.path.isfile, (path, self._next, self._last, *self.waiting())):  # readable by all before
            with suppress(OSError):
                os.chmod(old, 0o600)

    @staticmethod
    def _open_lock(path: str) -> IO[str] | None:
        """None where nothing can be written: whoever can only read has nothing to spoil."""
        for mode in ("a", "r"):
            with suppress(OSError):
                return open_private(path, mode)
        return None

    def _take(self) -> bool:
        try:
            fcntl.flock(self._lock, fcntl.LOCK_EX | fcntl.LOCK_NB)
        except BlockingIOError:
            return False
        except OSError:
            pass  # Some file systems have no locks.
        return True

    def versions(self) -> list[str]:
        """Where games may be found, the latest first."""
        found = [path for path in (self._path, self._next, self._last) if self._is_there(path)]
        if not found and os.path.islink(self._link):
            raise Unreadable(f"{self._link} leads nowhere")
        return found

    @staticmethod
    def _is_there(path: str) -> bool:
        try:
            os.stat(path)
        except FileNotFoundError:
            return False
        except OSError as error:
            raise Unreadable(error) from error
        return True

    @staticmethod
    def read(path: str) -> bytes:
        try:
            with open(path, "rb") as file:
                return file.read()
        except OSError as error:
            raise Unreadable(error) from error

    @staticmethod
    def set_aside(path: str) -> None:
        """One that can't be read stays, for whoever can."""
        os.replace(path, f"{path}.{strftime('%Y%m%d-%H%M%S')}.damaged")

    def waiting(self) -> list[str]:
        """Games of others who have played here, and may come back."""
        return sorted(glob(f"{escape(self._path)}.*.waiting"))

    def keep_waiting(self, name: str, text: str) -> None:
        path = f"{self._path}.{name}.waiting"
        self._write(f"{path}.new", text)
        self._put(f"{path}.new", path)

    def write(self, text: str) -> None:
        """Written aside and put in place once the disk has it. The game before it stays as well."""
        self._write(self._next, text)
        if os.path.exists(self._path):
            os.replace(self._path, self._last)
        self._put(self._next, self._path)

    @staticmethod
    def _write(path: str, text: str) -> None:
        try:
            with open_private(path, "w") as file:
                file.write(text)
                file.flush()
                os.fsync(file.fileno())
        except OSError:
            with suppress(FileNotFoundError):
                os.unlink(path)  # which makes room
            raise

    @staticmethod
    def _put(source: str, path: str) -> None:
        os.replace(source, path)
        with suppress(OSError):  # Some file systems can't sync a folder. The game itself is complete by now.
            folder = os.open(os.path.dirname(os.path.abspath(path)), os.O_RDONLY)
            try:
                os.fsync(folder)
            finally:
                os.close(folder)


def print_word(word: str) -> None:
    """Whoever has started the server reads on after its port: what the player has to know of his game."""
    with suppress(OSError):  # nobody listens
        os.write(1, f"{word}\n".encode())
