"""Wrong answers with a right signature, for tests of the client. They lack members, or have wrong or old values."""

from __future__ import annotations

import json
from copy import deepcopy
from random import Random
from typing import Any

from ..wire import Signatures, to_json

WRONG: tuple[Any, ...] = (None, 0, -1, 1, 2**31, 10**18, -0.5, "", "wrong", [], {}, [None], [{}], {"1": None})
KEPT = 20


class Lies:
    def __init__(self, signatures: Signatures) -> None:
        self._signatures = signatures
        self._random = Random()
        self._seed: int | None = None
        self._former: dict[str, list[Any]] = {}

    def change(self, body: bytes, method: str, lie: int | str, seed: str | None) -> bytes:
        """Returns a wrong answer in place of the right one. `seed` is the seed of the signature, or None if the answer
        isn't signed."""
        if body.startswith(b"e"):
            return body
        answer = json.loads(body if seed is None else body.rpartition(b"!")[0])
        text = to_json(leave_out(answer, lie) if isinstance(lie, str) else self._distort(answer, method, lie)).encode()
        return text if seed is None else text + b"!" + self._signatures.of_response(text, seed).encode()

    def _distort(self, answer: Any, method: str, seed: int) -> Any:
        """Returns the answer with some wrong values, or an earlier answer to the same method. The same seed always
        gives the same results."""
        if seed != self._seed:
            self._seed = seed
            self._random = Random(seed)
        former = self._former.setdefault(method, [])
        former.append(deepcopy(answer))
        del former[:-KEPT]
        if self._random.random() < 0.2:
            return deepcopy(self._random.choice(former))
        for _ in range(self._random.randint(1, 3)):
            answer = self._spoil(answer)
        return answer

    def _spoil(self, value: Any) -> Any:
        """Returns a value with something wrong in a random place. Places near the top are more likely, because more
        depends on them."""
        if not isinstance(value, (dict, list)) or not value or self._random.random() < 0.1:
            return deepcopy(self._random.choice(WRONG))
        place = self._random.choice(list(value) if isinstance(value, dict) else range(len(value)))
        if self._random.random() < 0.25:
            del value[place]
        else:
            value[place] = self._spoil(value[place])
        return value


def leave_out(answer: Any, path: str) -> Any:
    *above, member = path.split(".")
    part = answer
    for name in above:
        part = part[int(name) if isinstance(part, list) else name]
    del part[member]
    return answer
