"""The requests that the server has received, and the answers that it keeps for retries."""

from __future__ import annotations

from collections import deque
from threading import Lock
from typing import Any

KEPT_ACTIONS = 256  # the number of requests that can be repeated
KEPT_ENTRIES = 300  # the number of requests that the journal shows
KEPT_ENTRIES_FOR_CONTROL = 100_000  # the number of shown requests if a test can read the journal
LONGEST_SAVED_ANSWER = 16 * 1024  # Longer answers aren't saved with the game.


class Action:
    """A request with all its retries. It is applied only once."""

    def __init__(self, applied: int = 0, answer: bytes | None = None) -> None:
        self.lock = Lock()
        self.applied = applied
        self.answer = answer


class Entry:
    """A received request and its result."""

    def __init__(self, number: int, method: str, request_id: str, retry: int,
                 action: Action) -> None:
        """Creates the entry of a request. If the client gets no answer, it sends the request again. Each of these
        requests has its own entry, but all have the same `action`, which is applied only once. `retry` is 0 for the
        first request, 1 for the first repetition, and so on."""
        self.number = number
        self.method = method
        self.request_id = request_id
        self.retry = retry
        self.action = action
        self.result = "received"
        self.code: int | None = None
        self.message: str | None = None
        self.fault: str | None = None
        self.is_reported = False  # True if take_refusals() has reported this entry.

    def refuse(self, code: int, message: str) -> None:
        self.result = "refused"
        self.code = code
        self.message = message

    def describe(self) -> dict[str, Any]:
        """Returns the entry as an object for tests, see "GET log" in README.md."""
        description: dict[str, Any] = {"Number": self.number, "ServerMethod": self.method,
                                       "Result": self.result, "Applied": self.action.applied}
        if self.request_id:
            description |= {"RequestId": self.request_id, "RetryNumber": self.retry}
        if self.code is not None:
            description |= {"Code": self.code, "Message": self.message}
        if self.fault is not None:
            description["Fault"] = self.fault
        return description


class Journal:
    def __init__(self) -> None:
        self._lock = Lock()
        self._entries: deque[Entry] = deque(maxlen=KEPT_ENTRIES)
        self._received = 0
        self._actions: dict[str, Action] = {}

    def keep_more(self) -> None:
        """Keeps many more requests from now on, because a test may ask for them."""
        with self._lock:
            self._entries = deque(self._entries, maxlen=KEPT_ENTRIES_FOR_CONTROL)

    def receive(self, method: str, session: str = "", request_id: str = "",
                retry: int = 0) -> Entry:
        """Adds a received request, and returns its entry. If the client repeats a request, the new entry gets the
        action of the first one. So the server knows that it has already applied the request."""
        with self._lock:
            # The client's request ids start again in each session, so the key also has the session. Requests without an
            # id can't be repeated, so they aren't kept.
            key = f"{session}/{request_id}" if session and request_id else ""
            action = self._actions.get(key)
            if action is None:
                action = Action()
                if key:
                    self._actions[key] = action
                    if len(self._actions) > KEPT_ACTIONS:
                        # Only the latest KEPT_ACTIONS requests can be repeated, so forget the oldest one. Its entry in
                        # the journal still refers to the action. So delete the answer, which can need much memory.
                        self._actions.pop(next(iter(self._actions))).answer = None
            self._received += 1
            entry = Entry(self._received, method, request_id, retry, action)
            self._entries.append(entry)
            return entry

    def describe(self) -> list[dict[str, Any]]:
        with self._lock:
            return [entry.describe() for entry in self._entries]

    def clear(self) -> None:
        with self._lock:
            self._entries.clear()
            self._received = 0

    def take_refusals(self) -> list[str]:
        """Returns a line for each request that was refused or unknown since the last call. Tests use this to find
        requests that the client shouldn't have sent. So requests that failed because a test wanted it are left out."""
        with self._lock:
            refused = [entry for entry in self._entries if entry.fault is None and not entry.is_reported
                       and entry.result in ("refused", "not found")]
            for entry in refused:
                entry.is_reported = True
            return [f"{entry.method}: {entry.message or entry.result}" for entry in refused]

    def forget_answers(self) -> None:
        """Deletes the stored answers, so retries get none."""
        with self._lock:
            for action in self._actions.values():
                action.answer = None

    def save(self) -> dict[str, Any]:
        """Returns the applied requests for the saved game. Because of them, a restarted server doesn't apply a repeated
        request again."""
        with self._lock:
            return {key: [action.applied, answer_text(action.answer)]
                    for key, action in self._actions.items() if action.applied}

    def load(self, saved: dict[str, Any]) -> None:
        self._actions = {key: Action(applied, answer and answer.encode())
                         for key, (applied, answer) in saved.items()}


def answer_text(answer: bytes | None) -> str | None:
    """Returns the answer for the saved game, or None if it is too long for that."""
    return answer.decode() if answer and len(answer) <= LONGEST_SAVED_ANSWER else None
