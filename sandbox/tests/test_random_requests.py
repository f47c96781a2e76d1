"""Requests that are well-formed and make no sense. Every command takes or refuses them."""

from __future__ import annotations

from random import Random
from typing import Any

from gameserver.commands import COMMANDS
from gameserver.commands.registry import Action
from gameserver.fields import Date, Double, Enum, Field, Flag, List, Map, Part, Record, String
from tests.client import Fault
from tests.test_server import SignedInTestCase

REQUESTS = 1500
WHOLE = (-1, 0, 1, 2, 101, 303, 501, 1002, 10**12)
TEXTS = ("", "a", "1", "um1002", "\0é")


class RandomRequestsTest(SignedInTestCase):
    def test_no_request_breaks_the_server(self) -> None:
        self.random = Random(1)
        methods = sorted(COMMANDS.keys() - {"SignIn2"})
        for number in range(REQUESTS):
            method = self.random.choice(methods)
            command = COMMANDS[method]
            send = self.client.act if isinstance(command, Action) else self.client.call
            sent = self.input(command.expected)
            with self.subTest(method, sent=sent):
                try:
                    send(method, sent)
                except Fault:
                    pass
            if number % 100 == 0:
                self.advance("3h")

    def input(self, expected: type | None) -> Any:
        if expected is None:
            return None
        if issubclass(expected, Record):
            return self.record(expected, 0)
        if expected in (int, str):
            return self.random.choice(WHOLE if expected is int else TEXTS)
        return expected()

    def record(self, kind: type[Record], depth: int) -> dict[str, Any]:
        due = {*kind.always, *kind.needed}
        likely = 0.7 if depth < 3 else 0.1
        return {field.wire: self.value(field, depth + 1) for name, field in kind.fields.items()
                if name in due or self.random.random() < likely}

    def value(self, field: Field, depth: int) -> Any:
        some = range(self.random.randrange(3))
        match field:
            case Flag():
                return self.random.randrange(2)
            case Date():
                return self.random.choice((0, 1_797_899_513_905, 10**15))
            case Enum():
                return int(self.random.choice(list(field.names)))
            case Double():
                return self.random.choice((0, 1.5, -3, 1e300))
            case String():
                return self.random.choice(TEXTS)
            case Part():
                return self.record(field.record, depth)
            case List():
                return [self.value(field.item, depth) for _ in some]
            case Map():
                return {str(key): self.value(field.value, depth) for key in some}
        return self.random.choice(WHOLE)
