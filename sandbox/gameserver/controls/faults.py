"""Rules that let some requests fail, for tests."""

from __future__ import annotations

from fnmatch import fnmatchcase
from threading import Lock
from typing import Any

DEFAULTS: dict[str, Any] = {
    "Method": "*",          # Server methods that match, with * and ? as in file names.
    "Skip": 0,              # Let so many matching requests pass first.
    "Count": 1,             # How many requests the rule holds for; 0 is without end.
    "DelayMs": 0,           # Wait before the request is looked at.
    "Refuse": False,        # Cut the connection; the request is not processed.
    "Status": 0,            # Answer with this HTTP status; the request is not processed.
    "Code": None,           # Answer with a fault record of this code; not processed either.
    "Message": "A fault that a test has asked for",
    "LateMs": 0,            # Process the request, then wait before answering.
    "DropAnswer": False,    # Process it and cut the connection instead of answering.
    "CutAfter": None,       # Send only so many bytes of the answer's body.
    "Corrupt": None,        # Spoil the "Body", the "Signature" or the "Encoding".
    "Lie": None,            # Sign an answer that lacks this member, as "l.t", or is wrong anywhere, by this number.
    "Copies": 1,            # Send the answer so many times.
}


class Rule:
    def __init__(self, settings: dict[str, Any]) -> None:
        """Creates a fault from the settings that a test has sent. Raises ValueError if one of them doesn't exist."""
        unknown = settings.keys() - DEFAULTS.keys()
        if unknown:
            raise ValueError(f"a fault has no setting {', '.join(sorted(unknown))}; "
                             f"it has {', '.join(DEFAULTS)}")
        self.settings = DEFAULTS | settings
        self.skip: int = self.settings["Skip"]
        self.left: int = self.settings["Count"] or -1

    def __getitem__(self, name: str) -> Any:
        return self.settings[name]

    def describe(self) -> dict[str, Any]:
        changed = {name: value for name, value in self.settings.items()
                   if value != DEFAULTS[name]}
        return {**changed, "Skip": self.skip, "Count": max(self.left, 0)}

    def summary(self) -> str:
        """Returns the settings of the fault itself, without those that choose the requests."""
        return ", ".join(f"{name} {value}" for name, value in self.settings.items()
                         if value != DEFAULTS[name] and name not in ("Method", "Skip", "Count"))


class Faults:
    def __init__(self) -> None:
        self._lock = Lock()
        self._rules: list[Rule] = []

    def set(self, rules: list[dict[str, Any]]) -> None:
        """Replaces all rules."""
        made = [Rule(rule) for rule in rules]
        with self._lock:
            self._rules = made

    def take(self, method: str) -> Rule | None:
        """Returns the first rule for this request, or None. Removes a rule that has been used often enough."""
        with self._lock:
            for rule in self._rules:
                if not fnmatchcase(method, rule["Method"]):
                    continue
                if rule.skip:
                    rule.skip -= 1
                    continue
                rule.left -= 1
                if rule.left == 0:
                    self._rules.remove(rule)
                return rule
            return None

    def describe(self) -> list[dict[str, Any]]:
        with self._lock:
            return [rule.describe() for rule in self._rules]
