"""Compares a record with the copy that a client has read and written again."""

from __future__ import annotations

from math import isclose
from typing import Any, Iterator

# Clients keep these members elsewhere, so their copy may lack them. A path consists of the short names in the JSON.
MOVED = {".g.qd.q"}
# The order of these lists doesn't matter. Before they are compared, they are sorted by the given key.
UNORDERED = {".g.ef.s": lambda effect: (effect.get("t", 0), effect.get("a", {}).get("d", 0)),
             ".g.wd.u": lambda unit: unit["i"], ".g.ebd.s": lambda slot: slot["i"], ".g.rd.o": lambda offer: offer["i"],
             ".g.aa.ah.r": lambda request: request["i"]}
# The path of the revision. It isn't compared, because the client learns of the latest one only with its next request.
REVISION = ".g.r"


def differences(ours: Any, theirs: Any, path: str = "") -> Iterator[str]:
    """Yields the differences between our value and the client's. Members that only the client has don't count, because
    the server leaves out default values."""
    if isinstance(ours, dict) and isinstance(theirs, dict):
        for name, value in ours.items():
            if name in theirs:
                yield from differences(value, theirs[name], f"{path}.{name}")
            elif value is not None and f"{path}.{name}" not in MOVED:
                yield f"{path}.{name} is lost: {shortened_text(value)}"
    elif isinstance(ours, list) and isinstance(theirs, list) and len(ours) == len(theirs):
        if path in UNORDERED:
            ours, theirs = (sorted(each, key=UNORDERED[path]) for each in (ours, theirs))
        for index, (value, other) in enumerate(zip(ours, theirs)):
            yield from differences(value, other, f"{path}[{index}]")
    elif path != REVISION and not are_equal(ours, theirs):
        yield f"{path} is {shortened_text(theirs)} instead of {shortened_text(ours)}"


def are_equal(ours: Any, theirs: Any) -> bool:
    """Returns true if the values are equal. Numbers can differ slightly, because sums of many small steps do."""
    if ours == theirs:
        return True
    are_numbers = isinstance(ours, float) and isinstance(theirs, (int, float))
    return are_numbers and isclose(ours, theirs, rel_tol=1e-12, abs_tol=1e-9)


def shortened_text(value: Any) -> str:
    text = repr(value)
    return text if len(text) < 60 else text[:57] + "..."
