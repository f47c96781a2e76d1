"""The server's time, which a test can step, stop or speed up."""

from __future__ import annotations

from time import time


class Clock:
    """Runs at `rate` times the real speed from where it was last set; 0 stops it."""

    def __init__(self, start: int | None = None, rate: float = 1.0) -> None:
        self._real = time()
        self._time = int(self._real * 1000) if start is None else start
        self.rate = rate

    def now(self) -> int:
        """Milliseconds since 1970."""
        return self._time + int((time() - self._real) * 1000 * self.rate)

    def set(self, milliseconds: int | None = None, rate: float | None = None) -> None:
        self._time = self.now() if milliseconds is None else milliseconds
        self._real = time()
        if rate is not None:
            self.rate = rate
