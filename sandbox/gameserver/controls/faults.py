"""Rules that let some requests fail, for tests."""

from __future__ import annotations

from fnmatch import fnmatchcase
from threading import Lock
from time import monotonic
from typing import Any

DEFAULTS: dict[str, Any] = {
    "Method": "*",          # Server methods that match, with * and ? as in file names.
    "Skip": 0,              # The number of matching requests that are processed normally first.
    "Count": 1,             # The number of requests that the rule is for; 0 means all.
    "DelayMs": 0,           # Wait before the request is looked at.
    "Refuse": False,        # Cut the connection; the request is not processed.
    "Status": 0,            # Answer with this HTTP status; the request is not processed.
    "Code": None,           # Answer with a fault record of this code; the request is not processed.
    "Message": "A fault that a test has asked for",
    "LateMs": 0,            # Process the request, then wait before answering.
    "DropAnswer": False,    # Process the request and cut the connection instead of answering.
    "CutAfter": None,       # Send only this number of bytes of the answer's body.
    "Corrupt": None,        # Spoil the "Body", the "Signature" or the "Encoding".
    "Lie": None,            # Sign an answer without this member ("l.t"), or with random errors (a number).
    "Copies": 1,            # The number of times that the answer is sent.
}


class Rule:
    def __init__(self, settings: dict[str, Any]) -> None:
        """Creates a rule from the settings that a test has sent. Raises ValueError if one of them has an unknown
        name."""
        unknown = settings.keys() - DEFAULTS.keys()
        if unknown:
            raise ValueError(f"a fault has no setting {', '.join(sorted(unknown))}; "
                             f"it has {', '.join(DEFAULTS)}")
        self.settings = DEFAULTS | settings
        self.skip: int = self.settings["Skip"]  # the number of requests that are processed normally first
        # How many more requests this rule lets fail. It starts at -1 if the rule is for all requests, so it never
        # reaches 0.
        self.remaining_count: int = self.settings["Count"] or -1

    def __getitem__(self, name: str) -> Any:
        return self.settings[name]

    def describe(self) -> dict[str, Any]:
        """Returns the settings that a test has changed, with the numbers of requests that are still to come."""
        changed = {name: value for name, value in self.settings.items()
                   if value != DEFAULTS[name]}
        return {**changed, "Skip": self.skip, "Count": max(self.remaining_count, 0)}

    def summary(self) -> str:
        """Returns the settings of the fault itself, without those that choose the requests."""
        return ", ".join(f"{name} {value}" for name, value in self.settings.items()
                         if value != DEFAULTS[name] and name not in ("Method", "Skip", "Count"))


class Faults:
    def __init__(self) -> None:
        self._lock = Lock()
        self._rules: list[Rule] = []
        self.down_until = 0.0  # a time of monotonic(); before it, all requests fail

    def set(self, rules: list[dict[str, Any]]) -> None:
        """Replaces all rules."""
        new_rules = [Rule(rule) for rule in rules]
        with self._lock:
            self._rules = new_rules

    def take(self, method: str) -> Rule | None:
        """Returns the rule that says how this request fails, or None if the request is processed normally. Each rule
        lets a number of requests pass first (`skip`), and is removed after its last failed request."""
        if monotonic() < self.down_until:
            return Rule({"Refuse": True})
        with self._lock:
            for rule in self._rules:
                if not fnmatchcase(method, rule["Method"]):
                    continue
                if rule.skip:
                    rule.skip -= 1
                    continue
                rule.remaining_count -= 1
                if rule.remaining_count == 0:
                    self._rules.remove(rule)
                return rule
            return None

    def describe(self) -> list[dict[str, Any]]:
        with self._lock:
            return [rule.describe() for rule in self._rules]
