"""The file that keeps a game between runs. Whatever happens meanwhile, a whole game is found there."""

from __future__ import annotations

import fcntl
import os
from contextlib import suppress
from glob import escape, glob
from time import monotonic, sleep, strftime

# A server that is just ending gives the file back in a moment.
PATIENCE_S = 3
RETRY_S = 0.05


class InUse(Exception):
    """Another server plays this game."""


class GameFile:
    def __init__(self, path: str) -> None:
        self._path = path
        self._next, self._last = f"{path}.new", f"{path}.last"
        # Beside it, as the file itself is replaced by each save.
        self._lock = open(f"{path}.lock", "a")  # held as long as the server runs
        end = monotonic() + PATIENCE_S
        while not self._take():
            if monotonic() > end:
                raise InUse(f"{path} is in use")
            sleep(RETRY_S)
        for left in glob(f"{escape(path)}.*.new"):  # by servers that were killed while they saved
            os.unlink(left)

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
        return [path for path in (self._path, self._next, self._last) if os.path.exists(path)]

    @staticmethod
    def set_aside(path: str) -> None:
        """One that can't be read stays, for whoever can."""
        os.replace(path, f"{path}.{strftime('%Y%m%d-%H%M%S')}.damaged")

    def write(self, text: str) -> None:
        """Written aside and put in place once the disk has it. The game before it stays as well."""
        try:
            with open(self._next, "w", encoding="utf-8") as file:
                file.write(text)
                file.flush()
                os.fsync(file.fileno())
        except OSError:
            with suppress(FileNotFoundError):
                os.unlink(self._next)  # which makes room
            raise
        if os.path.exists(self._path):
            os.replace(self._path, self._last)
        os.replace(self._next, self._path)
        folder = os.open(os.path.dirname(os.path.abspath(self._path)), os.O_RDONLY)
        try:
            os.fsync(folder)
        finally:
            os.close(folder)


def tell(word: str) -> None:
    """Whoever has started the server reads on after its port: what the player has to know of his game."""
    with suppress(OSError):  # nobody listens
        os.write(1, f"{word}\n".encode())
