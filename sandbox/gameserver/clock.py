"""The time of the server. Tests can change it, stop it or make it faster."""

from __future__ import annotations

from os.path import getmtime
from time import CLOCK_BOOTTIME, clock_gettime, time
from typing import NamedTuple

from .records.state import GameState
from .times import DAY_MS

# The earliest plausible time, in milliseconds since 1970. If the machine's clock shows an earlier time, the clock has
# been reset, for example because of an empty battery.
EARLIEST = 1_600_000_000_000
# If a player seems to have been away for longer than MOST_AWAY, the machine's clock is or was wrong. The game then
# continues as if the player had been away for AWAY_INSTEAD.
MOST_AWAY, AWAY_INSTEAD = 5 * 365 * DAY_MS, 28 * DAY_MS


def machine_time(last: int | None) -> int:
    """Returns the time of the machine in milliseconds since 1970. If the machine has lost its time, returns `last`,
    which is the time that it had before."""
    now = int(time() * 1000)
    return now if now >= EARLIEST or last is None else last


def plausible_time() -> int:
    """Returns the time of the machine. If the machine has lost its time, returns at least the time when this server was
    written."""
    now = machine_time(last=None)
    return now if now >= EARLIEST else max(EARLIEST, int(getmtime(__file__) * 1000))


class SaveTime(NamedTuple):
    """The time of a save, on the machine's clock and in the game."""
    on_machine: int
    in_game: int


def record_time(state: GameState, time: int) -> None:
    """Stores the time of this save, both on the machine's clock and in the game. When the game continues,
    time_after_pause() uses the two times to compute how much time has passed. If somebody sets the machine's clock
    back, earlier saves seem to be in the future. `LaterTimes` keeps the times of these saves, because they are needed
    if the clock is set forward again."""
    last_machine_time = state.MachineTime
    machine_now = machine_time(last_machine_time)
    # Of all saves that aren't in the future, time_after_pause() uses only the latest one. This is now the new save, so
    # forget the others.
    later_times = [saved for saved in map(SaveTime._make, state.LaterTimes) if saved.on_machine > machine_now]
    if last_machine_time is not None and last_machine_time > machine_now:
        later_times.append(SaveTime(last_machine_time, state.Time))
    state.Time = time
    state.MachineTime = machine_now
    state.LaterTimes = [list(saved) for saved in later_times]


def time_after_pause(state: GameState, clock: Clock) -> int:
    """Returns the time at which a saved game continues. Time has also passed in the game while the server was off: as
    much as on the machine's clock, times the speed of the game (`clock.rate`). The time of the game never goes back. If
    the player seems to have been away for years, the machine's clock is wrong now, or it was wrong at the last save.
    Then the game continues as if the player had been away for some weeks."""
    now = machine_time(state.MachineTime)
    # The pause began with the latest save. But if the machine's clock was set back after a save, this save seems to be
    # in the future, and the length of the pause can't be computed from it. So use the latest of the other saves.
    saves = [SaveTime(state.MachineTime or now, state.Time), *map(SaveTime._make, state.LaterTimes)]
    last_save = max((saved for saved in saves if EARLIEST <= saved.on_machine <= now),
                    default=SaveTime(now, state.Time))
    away = now - last_save.on_machine
    if away > MOST_AWAY:
        away = AWAY_INSTEAD + away % DAY_MS  # The time of day stays the same.
    game_time = max(state.Time, last_save.in_game + int(away * clock.rate))
    # Usually the game has the same time as the machine. It is behind if, for example, the machine's clock was set
    # forward while the server was running. Then the game continues at the machine's time, with two exceptions. If the
    # command line has set the speed or the time of the game, the game may differ from the machine. If the game is
    # behind by years, the machine's clock is probably wrong.
    is_behind = clock.rate == 1 and clock.given is None and game_time < now < game_time + MOST_AWAY
    return now if is_behind else game_time


class Clock:
    """A clock that runs at `rate` times the real speed. A change of the machine's clock doesn't affect it."""

    def __init__(self, start: int | None = None, rate: float = 1.0) -> None:
        self._real = clock_gettime(CLOCK_BOOTTIME)
        self._time = plausible_time() if start is None else start
        self.rate = rate
        # The time that the command line set when the server was started, or None.
        self.given: int | None = None

    def now(self) -> int:
        """Returns the time in milliseconds since 1970."""
        return self._time + int((clock_gettime(CLOCK_BOOTTIME) - self._real) * 1000 * self.rate)

    def set(self, milliseconds: int | None = None, rate: float | None = None) -> None:
        """Changes the time, the speed or both. What is None stays as it is."""
        self._time = self.now() if milliseconds is None else milliseconds
        self._real = clock_gettime(CLOCK_BOOTTIME)
        if rate is not None:
            self.rate = rate
