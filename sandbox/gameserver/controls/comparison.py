"""Finds what a client lost or changed of a record that it read and wrote again."""

from __future__ import annotations

from math import isclose
from typing import Any, Iterator

# What clients keep elsewhere than where they got it.
MOVED = {".g.qd.q"}
# Lists that mean the same in any order.
UNORDERED = {".g.ef.s": lambda effect: (effect.get("t", 0), effect.get("a", {}).get("d", 0)),
             ".g.wd.u": lambda unit: unit["i"], ".g.ebd.s": lambda slot: slot["i"], ".g.rd.o": lambda offer: offer["i"],
             ".g.aa.ah.r": lambda request: request["i"]}
# By this the server tells that there is news, of which the client knows only when it has asked.
REVISION = ".g.r"


def differences(ours: Any, theirs: Any, path: str = "") -> Iterator[str]:
    """What only the client has is no difference: we leave out members with their default value."""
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
    """Sums of many small steps differ in their last digits."""
    return ours == theirs or isinstance(ours, float) and isinstance(theirs, (int, float)) and isclose(ours, theirs, rel_tol=1e-12, abs_tol=1e-9)


def shortened_text(value: Any) -> str:
    text = repr(value)
    return text if len(text) < 60 else text[:57] + "..."
