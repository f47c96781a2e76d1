"""The JSON that the client and the server exchange, and its signatures."""

from __future__ import annotations

import json
import re
from hashlib import md5
from typing import Any

from .fields import WireError

HALF_CHARACTER = re.compile(r"\\u[dD][89a-fA-F]")  # an escape for half of a character, such as "\ud83d"

# The client's JSON can contain three escapes that standard JSON doesn't know: escape -> its standard form.
OWN_ESCAPES = {"0": "\\u0000", "a": "\\u0007", "v": "\\u000b"}


def to_json(value: Any) -> str:
    return json.dumps(value, ensure_ascii=False, separators=(",", ":"))


def from_json(text: str) -> Any:
    """Reads a JSON text from the client. Replaces the escapes that only the client uses, such as "\\a". Raises
    WireError if the text can't be read."""
    if "\\" in text:
        text = re.sub(r"\\(.)", lambda escape: OWN_ESCAPES.get(escape[1], escape[0]), text)
    try:
        value = json.loads(text, strict=False, object_pairs_hook=_object, parse_constant=_refuse_constant)
        if HALF_CHARACTER.search(text):
            # JSON writes some characters, such as emojis, as two escapes. If the client has sent only one of them,
            # encode() raises an error here, and the request is refused. Without this check, the error would come later,
            # when the server sends the text back.
            to_json(value).encode()
        return value
    except ValueError as error:
        raise WireError(f"JSON does not parse: {error}") from error


def _refuse_constant(name: str) -> None:
    raise ValueError(f"{name} is no number")


def _object(pairs: list[tuple[str, Any]]) -> dict:
    """Returns an object of the JSON. Raises WireError if two of its members have the same name."""
    result = dict(pairs)
    if len(result) != len(pairs):
        names = [name for name, _ in pairs]
        repeated = next(name for name in names if names.count(name) > 1)
        raise WireError(f"the member {repeated!r} stands twice in one object")
    return result


class Signatures:
    """Signs requests and answers. The signed text begins with a shared secret and ends with the method and the user."""

    def __init__(self, request_secret: str, response_secret: str) -> None:
        self._request = request_secret.encode()
        self._response = response_secret.encode()

    def of_request(self, body: bytes, seed: str) -> str:
        return md5(self._request + body + seed.encode()).hexdigest()

    def of_response(self, body: bytes, seed: str) -> str:
        digest = md5(self._response)
        digest.update(body)
        digest.update(seed.encode())
        return digest.hexdigest()
