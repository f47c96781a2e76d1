"""A client whose tests use the names of the records in place of the short names of JSON. The values stay as they are in
JSON: dates are milliseconds, and enumerations are numbers."""

from __future__ import annotations

from functools import cache
from typing import Any, Callable, get_args, get_origin, get_type_hints

import gameserver.commands  # noqa: F401  These modules register the commands.
from gameserver.commands.registry import COMMANDS
from gameserver.fields import Field, List, Map, Part, Record
from gameserver.records.alliance import AllianceGameData
from gameserver.records.common import Resources
from gameserver.records.player import User
from gameserver.records.social import AllianceNote, LocationNote
from tests.client import Client, Server

# The types of outputs that the commands declare only as plain objects.
OUTPUTS = {"GetAllianceNotes": list[AllianceNote], "GetLocationNotes": list[LocationNote]}


def with_names(field: Field | None, value: Any) -> Any:
    """Returns a value from JSON with the names of the records. Members that the record lacks keep their names."""
    if isinstance(value, dict) and isinstance(field, Part):
        members = field.record.by_wire
        return {members[name].name if name in members else name: with_names(members.get(name), item)
                for name, item in value.items()}
    return convert_parts(field, value, with_names)


def to_json(field: Field | None, value: Any) -> Any:
    """Returns a value that has the names of the records with the names of JSON."""
    if isinstance(value, dict) and isinstance(field, Part):
        members = field.record.fields
        return {members[name].wire if name in members else name: to_json(members.get(name), item)
                for name, item in value.items()}
    return convert_parts(field, value, to_json)


def convert_parts(field: Field | None, value: Any, convert: Callable[[Field | None, Any], Any]) -> Any:
    if isinstance(value, list) and isinstance(field, List):
        return [convert(field.item, item) for item in value]
    if isinstance(value, dict) and isinstance(field, Map):
        return {key: convert(field.value, item) for key, item in value.items()}
    return value


def field_of(kind: Any) -> Field | None:
    """Returns a field for values of this type, or None if the type has no records."""
    if isinstance(kind, type) and issubclass(kind, Record):
        return Part("", kind.__name__)
    records = [field for part in get_args(kind) if (field := field_of(part))]
    return List("", records[0]) if records and get_origin(kind) is list else next(iter(records), None)


@cache
def output_of(method: str) -> Field | None:
    """Returns a field for the output of a command."""
    handle = COMMANDS[method].handle
    return field_of(OUTPUTS.get(method) or handle and get_type_hints(handle).get("return"))


def answer_with_names(method: str, answer: Any) -> Any:
    envelope = COMMANDS[method].answer
    if envelope is None:
        return with_names(output_of(method), answer)
    answer = with_names(field_of(envelope), answer)
    return answer | {"Value": with_names(output_of(method), answer["Value"])} if "Value" in answer else answer


class Player(Client):
    def sign_in(self, known_hashes: list[str] | None = None) -> dict[str, Any]:
        answer = answer_with_names("SignIn2", super().sign_in(known_hashes))
        self.state = with_names(User.fields["GameData"], self.state)
        return answer

    def call(self, method: str, sent: Any, retry_of: int | None = None) -> Any:
        command = COMMANDS[method]
        if command.request is None:
            sent = to_json(field_of(command.expected), sent)
        else:
            content = {"Value": to_json(field_of(command.expected), sent["Value"])} if "Value" in sent else {}
            sent = to_json(field_of(command.request), sent | content)
        return answer_with_names(method, self.send(method, sent, retry_of))

    def act(self, method: str, value: Any = None, retry_of: int | None = None, **envelope: Any) -> dict[str, Any]:
        command, state = COMMANDS[method], self.state
        value, envelope = to_json(field_of(command.expected), value), to_json(field_of(command.request), envelope)
        answer = answer_with_names(method, super().act(method, value, retry_of, **envelope))
        self.state = answer.get("UserGameData", state)
        return answer

    def whole_state(self) -> dict[str, Any]:
        """Asks for the whole state, and returns it."""
        return self.refresh(IsForceRefresh=1)["UserGameData"]


def read_user(server: Server) -> Any:
    return with_names(field_of(User), server.control("GET", "state.wire"))


def replace_user(server: Server, user: Any) -> None:
    """Replaces the state of the game."""
    server.control("POST", "state.wire", to_json(field_of(User), user))


def change_alliance(server: Server, changes: Any) -> None:
    """Replaces members of the data of the player's alliance."""
    server.control("POST", "alliance", to_json(field_of(AllianceGameData), changes))


def resources(**amounts: float) -> dict[str, float]:
    """Returns all nine amounts, as the client always sends them."""
    return {name: amounts.get(name, 0) for name in Resources.fields}
