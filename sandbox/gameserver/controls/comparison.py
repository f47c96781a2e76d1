"""Compares a record with the copy that a client has read and written again."""

from __future__ import annotations

from math import isclose
from typing import Any, Iterator

# Tests compare the player's state on the server with the client's copy. The list of open quests may be missing in the
# copy, because the client stores it outside this record. A path consists of the short names in the JSON: ".g.qd.q" is
# GameData.QuestData.OpenedStates.
MOVED = {".g.qd.q"}
# Path of a list whose order doesn't matter -> key by which the list is sorted before it is compared.
UNORDERED = {".g.ef.s": lambda effect: (effect.get("t", 0), effect.get("a", {}).get("d", 0)),
             ".g.wd.u": lambda unit: unit["i"], ".g.ebd.s": lambda slot: slot["i"], ".g.rd.o": lambda offer: offer["i"],
             ".g.aa.ah.r": lambda request: request["i"]}
# The path of the revision, a number that rises with each change of the state. The client gets the latest revision only
# with its next request. So the two revisions may differ, and aren't compared.
REVISION = ".g.r"


def differences(server_value: Any, client_value: Any, path: str = "") -> Iterator[str]:
    """Yields a text for each difference between the server's value and the client's copy, for tests. Members that only
    the client has don't count as a difference, because the server leaves out default values. The members in MOVED may
    be missing in the copy. `path` is the place of the two values in the whole record, such as ".g.wd.u[0]"."""
    if isinstance(server_value, dict) and isinstance(client_value, dict):
        for name, server_member in server_value.items():
            if name in client_value:
                yield from differences(server_member, client_value[name], f"{path}.{name}")
            elif server_member is not None and f"{path}.{name}" not in MOVED:
                yield f"{path}.{name} is lost: {shortened_text(server_member)}"
    elif isinstance(server_value, list) and isinstance(client_value, list) and len(server_value) == len(client_value):
        if path in UNORDERED:
            server_value, client_value = (sorted(each, key=UNORDERED[path]) for each in (server_value, client_value))
        for index, (server_member, client_member) in enumerate(zip(server_value, client_value)):
            yield from differences(server_member, client_member, f"{path}[{index}]")
    elif path != REVISION and not are_equal(server_value, client_value):
        yield f"{path} is {shortened_text(client_value)} instead of {shortened_text(server_value)}"


def are_equal(ours: Any, theirs: Any) -> bool:
    """Returns true if the values are equal. Numbers can differ slightly, because sums of many small steps do."""
    if ours == theirs:
        return True
    are_numbers = isinstance(ours, float) and isinstance(theirs, (int, float))
    return are_numbers and isclose(ours, theirs, rel_tol=1e-12, abs_tol=1e-9)


def shortened_text(value: Any) -> str:
    text = repr(value)
    return text if len(text) < 60 else text[:57] + "..."
