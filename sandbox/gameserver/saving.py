"""The file of the saved game. It always has a complete game, even if the server is killed while it saves."""

from __future__ import annotations

import fcntl
import os
from contextlib import suppress
from glob import escape, glob
from hashlib import md5
from time import monotonic, sleep, strftime, time
from typing import IO

# Only one server can use a saved game at a time. If another one still uses it, a starting server waits this many
# seconds, because the other one may be about to end.
PATIENCE_S = 10
RETRY_S = 0.05  # the time between two attempts to lock the file
DAY_S = 86_400


class InUse(Exception):
    """Raised if another server uses the saved game."""
    word = "used"


class Unreadable(Exception):
    """Raised if the saved game exists but can't be read now. It must not be replaced."""
    word, word_elsewhere = "unreadable", "closed"  # for the first and for the second world


class Outdated(Unreadable):
    """Raised if the saved game is fine, but this server can't continue it."""
    word = word_elsewhere = "outdated"


def open_private(path: str, mode: str) -> IO[str]:
    """Creates the file for this user only. Games contain the key of their account."""
    return open(path, mode, encoding="utf-8", opener=lambda name, flags: os.open(name, flags, 0o600))


def beside(path: str) -> tuple[str, str]:
    """Returns the names of two files beside the saved game: the next save while it is being written, and the former
    one. After the server was killed, these two files may exist without the saved game itself."""
    return f"{path}.new", f"{path}.last"


def with_date(path: str, ending: str) -> str:
    """Returns a name for another version of the file. The name contains the present date."""
    return f"{path}.{strftime('%Y%m%d-%H%M%S')}.{ending}"


def is_begun(path: str) -> bool:
    """Returns true if a game has been saved at this path, even if it can't be read now."""
    return any(map(os.path.lexists, (path, *beside(os.path.realpath(path)))))


class GameFile:
    def __init__(self, path: str) -> None:
        """Locks the file of the saved game. Waits for some seconds if another server keeps it locked, and then raises
        InUse."""
        self._link = path
        self._path = path = os.path.realpath(path)  # If the path is a link, a save replaces its target, not the link.
        self._saved = path  # where write() saves the game
        self.day_copy = f"{path}.day"  # the copy that copy_each_day() makes
        # The lock is a separate file. Each save replaces the file of the game, and a lock on the old file would be
        # lost.
        self._lock = self._open_lock(f"{path}.lock")  # locked as long as the server runs
        start = monotonic()
        while self._lock and not self._try_lock():
            if monotonic() - start > PATIENCE_S:
                raise InUse(f"{path} is in use")
            sleep(RETRY_S)
        for leftover in glob(f"{escape(path)}.*.new"):  # from servers that were killed during a save
            with suppress(OSError):
                self._finish_save(leftover)
        # Older servers let every user of this machine read the saved games. Now only their owner can.
        for old in filter(os.path.isfile, (path, *beside(path), *self.waiting())):
            with suppress(OSError):
                os.chmod(old, 0o600)
        # The hash of the saved game when this server last read or wrote it. None if it couldn't be read.
        self._known = self._digest_of(path)

    @staticmethod
    def _finish_save(new_path: str) -> None:
        """Deletes the new file of a save that was interrupted. If the former file was already renamed, the new one is
        complete. Then it gets its final name."""
        path = new_path.removesuffix(".new")
        if os.path.exists(path) or not os.path.exists(f"{path}.last"):
            os.unlink(new_path)
        else:
            os.replace(new_path, path)

    @staticmethod
    def _open_lock(path: str) -> IO[str] | None:
        """Opens the lock file. Returns None if nobody can write in this folder. Then no lock is needed, because no
        other server can damage the game."""
        for mode in ("a", "r"):
            with suppress(OSError):
                return open_private(path, mode)
        return None

    def _try_lock(self) -> bool:
        """Locks the file, and returns false if another server has locked it. Some file systems have no locks. The
        server then starts without a lock."""
        try:
            fcntl.flock(self._lock, fcntl.LOCK_EX | fcntl.LOCK_NB)
        except BlockingIOError:
            return False
        except OSError:
            pass
        return True

    def versions(self) -> list[str]:
        """Returns the files that may contain the game, the latest first. Raises Unreadable if the path is a link to a
        file that is gone, for example on a disk that isn't connected."""
        paths = [path for path in (self._path, *beside(self._path), self.day_copy) if self._is_there(path)]
        if not paths and os.path.islink(self._link):
            raise Unreadable(f"{self._link} leads nowhere")
        return paths

    @staticmethod
    def _is_there(path: str) -> bool:
        """Returns true if the file exists. Raises Unreadable if this can't be determined."""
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
        """Renames a damaged file, so that it can still be repaired."""
        os.replace(path, with_date(path, "damaged"))

    def copy_each_day(self) -> None:
        """Copies the saved game, unless the last copy is younger than a day. If a fault of the server has deleted
        something, it can be restored from this copy. The copy that write() keeps is usually too new for that."""
        path = self.day_copy
        with suppress(OSError, Unreadable):  # The game can go on without this copy.
            # If the machine's clock was set back, the last copy can seem to be from the future. Then replace it too.
            if not os.path.exists(path) or abs(time() - os.path.getmtime(path)) > DAY_S:
                self._write(f"{path}.new", self.read(self.versions()[0]).decode())
                self._move_into_place(f"{path}.new", path)

    def delete_day_copy(self) -> None:
        """Deletes the daily copy, because it belongs to another account than the next game."""
        with suppress(OSError):
            os.unlink(self.day_copy)

    def waiting(self) -> list[str]:
        """Returns the files of waiting games, whose players may return."""
        return sorted(glob(f"{escape(self._path)}.*.waiting"))

    def has_damaged(self, name: str) -> bool:
        """Returns true if a waiting game was damaged and set aside. `name` is that of keep_waiting(), or "*" for any
        game."""
        return bool(glob(f"{escape(self._path)}.{name}.waiting.*.damaged"))

    def keep_waiting(self, name: str, text: str) -> None:
        """Saves a game that isn't played now in a file of its own. `name` belongs to the game's account. The former
        file is kept as a copy, because it may be from another computer."""
        self._replace(f"{self._path}.{name}.waiting", text)

    def write(self, text: str, keeps_date: bool = False) -> None:
        """Saves the game. With `keeps_date`, the file keeps the date of the former save. Writes a new file first and
        then replaces the saved game, so that a complete one always exists. The former save is kept as a copy. If
        another computer has saved its game here since then, saves the game in a separate file from now on, so that
        neither of them is lost. The other computer's file keeps the usual name. If both servers claimed this name, each
        save would create another separate file."""
        if self._is_changed_elsewhere():
            self._saved = with_date(self._path, "separate")
            print_word("separate")
        self._replace(self._saved, text, keeps_date)
        self._known = md5(text.encode()).digest()

    def _replace(self, path: str, text: str, keeps_date: bool = False) -> None:
        """Writes a new file, and then renames the former one and moves the new one into its place."""
        next_path, last_path = beside(path)
        self._write(next_path, text)
        if os.path.exists(path):
            if keeps_date:
                date = os.stat(path).st_mtime_ns
                with suppress(OSError):  # Some disks don't let programs set the date.
                    os.utime(next_path, ns=(date, date))
            os.replace(path, last_path)
        self._move_into_place(next_path, path)

    def _is_changed_elsewhere(self) -> bool:
        """Returns true if the saved game has another content than this server has found or written. This happens if two
        computers synchronise the folder, or share it without common locks. Compares the content, because the date of
        the file can change by itself on such disks. A file that is gone or can't be read is replaced like the server's
        own."""
        digest = self._digest_of(self._saved)
        return digest is not None and digest != self._known

    def _digest_of(self, path: str) -> bytes | None:
        """Returns the hash of the file's content, or None if the file is missing or can't be read."""
        try:
            return md5(self.read(path)).digest()
        except Unreadable:
            return None

    @staticmethod
    def _write(path: str, text: str) -> None:
        """Writes a file completely to the disk. If that fails, deletes the part that was written."""
        try:
            with open_private(path, "w") as file:
                file.write(text)
                file.flush()
                os.fsync(file.fileno())
        except OSError:
            with suppress(FileNotFoundError):
                os.unlink(path)  # makes room on the disk
            raise

    @staticmethod
    def _move_into_place(source: str, path: str) -> None:
        """Moves a file to its final name, and makes sure that this survives a power cut."""
        os.replace(source, path)
        with suppress(OSError):  # Some file systems can't sync a folder. The game itself is complete by now.
            folder = os.open(os.path.dirname(os.path.abspath(path)), os.O_RDONLY)
            try:
                os.fsync(folder)
            finally:
                os.close(folder)


def print_word(word: str) -> None:
    """Prints a word for the program that started this server. README.md lists the words."""
    with suppress(OSError):  # Nobody reads the output.
        os.write(1, f"{word}\n".encode())
