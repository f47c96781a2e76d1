"""The server's time, which a test can step, stop or speed up."""

from __future__ import annotations

from os.path import getmtime
from time import CLOCK_BOOTTIME, clock_gettime, time

from .records.state import GameState
from .times import DAY_MS

# No machine's clock says so but one that has lost its time, as with an empty battery.
EARLIEST = 1_600_000_000_000
# Nobody comes back after that: one of the clocks was wrong.
MOST_AWAY, AWAY_INSTEAD = 730 * DAY_MS, 28 * DAY_MS


def machine_time(last: int | None) -> int:
    """Milliseconds since 1970, by the machine's clock; `last`, what it said before, when it has lost its time."""
    now = int(time() * 1000)
    return now if now >= EARLIEST or last is None else last


def plausible_time() -> int:
    """For whoever has no time yet. Where the machine has lost its own it is at least later than this server was made."""
    now = machine_time(None)
    return now if now >= EARLIEST else max(EARLIEST, int(getmtime(__file__) * 1000))


def note_time(state: GameState, time: int) -> None:
    """In what is saved: the game's time, and what the machine's clock says then. When that has gone back it may be wrong
    now, so what it said before is kept until it says so again."""
    last = state.MachineTime
    now = machine_time(last)
    later = [noted for noted in state.LaterTimes if noted[0] > now]
    if last is not None and last > now:
        later.append([last, state.Time])
    state.Time, state.MachineTime, state.LaterTimes = time, now, later


def time_after_pause(state: GameState, clock: Clock) -> int:
    """The game's time when it goes on. It never goes back, nor stands still while nobody plays, and catches up with the
    machine's. But a clock that was wrong by years, then or now, costs the player no more than some weeks."""
    now = machine_time(state.MachineTime)
    noted = [[state.MachineTime or now, state.Time], *state.LaterTimes]
    last, time = max((each for each in noted if EARLIEST <= each[0] <= now), default=(now, state.Time))
    away = now - last
    if away > MOST_AWAY:
        away = AWAY_INSTEAD + away % DAY_MS  # Midnight stays where it is.
    later = max(state.Time, time + int(away * clock.rate))
    is_behind = clock.rate == 1 and clock.given is None and later < now < later + MOST_AWAY
    return now if is_behind else later


class Clock:
    """Runs at `rate` times the real speed from where it was last set; 0 stops it. Whoever sets the machine's clock
    meanwhile doesn't move it."""

    def __init__(self, start: int | None = None, rate: float = 1.0) -> None:
        self._real = clock_gettime(CLOCK_BOOTTIME)
        self._time = plausible_time() if start is None else start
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
