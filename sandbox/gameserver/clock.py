"""The server's time, which a test can step, stop or speed up."""

from __future__ import annotations

from time import CLOCK_BOOTTIME, clock_gettime, time

from .records.state import GameState
from .times import DAY_MS

# No machine's clock says so but one that has lost its time, as with an empty battery.
EARLIEST = 1_600_000_000_000
MOST_AWAY = 28 * DAY_MS


def machine_time(last: int | None) -> int:
    """Milliseconds since 1970, by the machine's clock; `last`, what it said before, when it has lost its time."""
    now = int(time() * 1000)
    return now if now >= EARLIEST or last is None else last


def note_time(state: GameState, time: int) -> None:
    """In what is saved: the game's time, and what the machine's clock says then. When that has gone back it may be wrong
    now, so what it said before is kept until it says so again."""
    last = state.MachineTime
    now = machine_time(last)
    later = [noted for noted in state.LaterTimes if noted[0] > now]
    if last is not None and last > now:
        later.append([last, state.Time])
    state.Time, state.MachineTime, state.LaterTimes = time, now, later


def time_after_pause(state: GameState, rate: float) -> int:
    """The game's time when it goes on. It never goes back, nor stands still while nobody plays. But a clock that was
    wrong once, then or now, costs the player no more than some weeks."""
    now = machine_time(state.MachineTime)
    noted = [[state.MachineTime or now, state.Time], *state.LaterTimes]
    last, time = max((each for each in noted if each[0] <= now), default=(now, state.Time))
    away = now - last
    if away > MOST_AWAY:
        away = MOST_AWAY + away % DAY_MS  # Midnight stays where it is.
    return max(state.Time, time + int(away * rate))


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
