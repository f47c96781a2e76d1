"""Dates and durations as the world file writes them."""

from __future__ import annotations

from datetime import datetime, timedelta, timezone
from typing import Any

EPOCH = datetime(1970, 1, 1, tzinfo=timezone.utc)
TICKS_PER_MS = 10_000
SECOND_MS, MINUTE_MS, HOUR_MS, DAY_MS = 1000, 60_000, 3_600_000, 86_400_000
WEEK_MS = 7 * DAY_MS
# Short events return after eight days. If they returned each week, players who come only at weekends could never see
# those that begin on a Monday.
EVENT_PERIOD_MS = 8 * DAY_MS
UNITS_MS = {"ms": 1, "s": SECOND_MS, "m": MINUTE_MS, "h": HOUR_MS, "d": DAY_MS}


def event_start(first: int, length: int, now: int, period: int = EVENT_PERIOD_MS) -> int:
    """Returns the start of a repeated event: of the one that is running now, or of the next one. `first` is its first
    start, `length` how long it lasts, and `period` the time from one start to the next."""
    return first + max((now - first - length) // period + 1, 0) * period


def span_from_text(text: str) -> int:
    """Returns a duration in milliseconds. Examples of `text`: "90s", "2h30m", "-3d"."""
    sign = -1 if text.startswith("-") else 1
    total = 0
    digits = ""
    unit = ""
    # For example, "2h30m" consists of 2 "h" and 30 "m". When the loop reaches the "3", the unit "h" is complete, so the
    # loop adds 2 hours. The additional "0" at the end completes the last unit.
    for character in text.lstrip("+-") + "0":
        if character.isdigit() and unit:
            total += int(digits) * UNITS_MS[unit]
            digits, unit = "", ""
        if character.isdigit():
            digits += character
        else:
            unit += character
    return sign * total


def ticks_from_text(value: Any) -> int:
    """Returns a duration in ticks of 100 ns. A number already is one."""
    return value if isinstance(value, int) else span_from_text(value) * TICKS_PER_MS


def date_from_text(value: Any, now: int) -> int:
    """Returns a date in milliseconds since 1970. Examples of `value`: "now", "now-2h30m", "today+1d" (at midnight),
    "2026-03-01T12:00:00Z"."""
    if isinstance(value, int):
        return value
    if value == "now":
        return now
    if value.startswith("now"):
        return now + span_from_text(value[3:])
    if value.startswith("today"):
        return now // DAY_MS * DAY_MS + span_from_text(value[5:] or "0s")
    return (datetime.fromisoformat(value).replace(tzinfo=timezone.utc) - EPOCH) // timedelta(milliseconds=1)


def date_to_text(milliseconds: int) -> str:
    date = EPOCH + timedelta(milliseconds=milliseconds)
    return date.isoformat(timespec="milliseconds" if date.microsecond else "seconds").replace("+00:00", "Z")


def whole_second(milliseconds: int) -> int:
    """Rounds a time up to a whole second, because all events of the game happen at whole seconds."""
    return -(-milliseconds // SECOND_MS) * SECOND_MS
