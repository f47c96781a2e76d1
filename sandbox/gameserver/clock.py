"""The server's time, which a test can step, stop or speed up."""

from __future__ import annotations

from time import CLOCK_BOOTTIME, clock_gettime, time


# No machine's clock says so but one that has lost its time, as with an empty battery.
EARLIEST = 1_600_000_000_000


def machine_time(last: int | None) -> int:
    """Milliseconds since 1970, by the machine's clock; `last`, what it said before, when it has lost its time."""
    now = int(time() * 1000)
    return now if now >= EARLIEST or last is None else last


class Clock:
    """Runs at `rate` times the real speed from where it was last set; 0 stops it. Whoever sets the machine's clock
    meanwhile doesn't move it."""

    def __init__(self, start: int | None = None, rate: float = 1.0) -> None:
        self._real = clock_gettime(CLOCK_BOOTTIME)
        self._time = int(time() * 1000) if start is None else start
        self.rate = rate
        # The time that whoever started the server wants it to be.
        self.given: int | None = None

    def now(self) -> int:
        """Milliseconds since 1970."""
        return self._time + int((clock_gettime(CLOCK_BOOTTIME) - self._real) * 1000 * self.rate)

    def set(self, milliseconds: int | None = None, rate: float | None = None) -> None:
        self._time = self.now() if milliseconds is None else milliseconds
        self._real = clock_gettime(CLOCK_BOOTTIME)
        if rate is not None:
            self.rate = rate
