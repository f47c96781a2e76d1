"""Wrong answers with a right signature, for tests of the client. They lack members, or have wrong or old values."""

from __future__ import annotations

import json
from copy import deepcopy
from random import Random
from typing import Any

from ..wire import Signatures, to_json

# To test the client, the server replaces values in its answers by these wrong ones.
WRONG: tuple[Any, ...] = (None, 0, -1, 1, 2**31, 10**18, -0.5, "", "wrong", [], {}, [None], [{}], {"1": None})
# To test the client, the server can also repeat an old answer instead of giving the right one. So it keeps this many of
# the latest answers to each server method.
KEPT = 20


class Lies:
    def __init__(self, signatures: Signatures) -> None:
        self._signatures = signatures
        self._random = Random()
        self._seed: int | None = None
        self._latest_answers: dict[str, list[Any]] = {}

    def change(self, body: bytes, method: str, lie: int | str, signature_seed: str | None) -> bytes:
        """Returns a wrong answer in place of the right one. Its signature is valid, so that the client reads the
        answer. If `lie` is a text, it is the path of the member to leave out. If `lie` is a number, the answer has
        random errors, which are always the same for this number. `signature_seed` is needed for the signature, and is
        None if the answer isn't signed."""
        # Answers that start with "e" are errors. They contain no JSON.
        if body.startswith(b"e"):
            return body
        # A signed answer consists of the JSON, a "!" and the signature.
        answer = json.loads(body if signature_seed is None else body.rpartition(b"!")[0])
        wrong_answer = leave_out(answer, lie) if isinstance(lie, str) else self._distort(answer, method, lie)
        text = to_json(wrong_answer).encode()
        if signature_seed is None:
            return text
        return text + b"!" + self._signatures.of_response(text, signature_seed).encode()

    def _distort(self, answer: Any, method: str, seed: int) -> Any:
        """Returns the answer with one to three random errors. In one of five cases, returns one of the latest answers
        to the same method instead, which can also be the right answer. The same seed and the same requests always give
        the same results."""
        if seed != self._seed:
            self._seed = seed
            self._random = Random(seed)
        latest_answers = self._latest_answers.setdefault(method, [])
        latest_answers.append(deepcopy(answer))
        del latest_answers[:-KEPT]
        if self._random.random() < 0.2:
            return deepcopy(self._random.choice(latest_answers))
        for _ in range(self._random.randint(1, 3)):
            answer = self._spoil(answer)
        return answer

    def _spoil(self, value: Any) -> Any:
        """Returns the value with one random error: a member is missing or has a wrong value. The member can also be
        inside another member. But outer members are more often wrong than inner ones, because more depends on them."""
        if not isinstance(value, (dict, list)) or not value or self._random.random() < 0.1:
            return deepcopy(self._random.choice(WRONG))
        key = self._random.choice(list(value) if isinstance(value, dict) else range(len(value)))
        if self._random.random() < 0.25:
            del value[key]
        else:
            value[key] = self._spoil(value[key])
        return value


def leave_out(answer: Any, path: str) -> Any:
    """Removes the member with this path from the answer, and returns the answer. In "l.0.t", the 0 is the index in a
    list."""
    *above, member = path.split(".")
    part = answer
    for name in above:
        part = part[int(name) if isinstance(part, list) else name]
    del part[member]
    return answer
