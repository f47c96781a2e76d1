"""Sends random requests, which are well-formed but mostly make no sense. The server must accept or refuse each request,
and a refused request must change nothing."""

from __future__ import annotations

import json
import random
import unittest
from collections import defaultdict
from random import Random
from typing import Any

from gameserver.app import App
from gameserver.clock import Clock
from gameserver.commands import COMMANDS
from gameserver.commands.alliance import AllianceCommand
from gameserver.commands.registry import Action
from gameserver.controls.comparison import differences
from gameserver.fields import Date, Double, Enum, Field, Flag, List, Map, Part, Record, String
from gameserver.http import Headers, Request
from gameserver.opening import open_game
from gameserver.records.configuration import StaticData
from gameserver.records.enums import AllianceMemberRankId
from gameserver.records.player import User
from gameserver.simulation import bring_up_to_date
from gameserver.times import HOUR_MS
from gameserver.world import World
from tests.client import FOLDER, Client, Fault

REQUESTS, REQUESTS_IN_A_GAME, REQUESTS_AT_A_TIME = 4000, 200, 50
SMALL = range(10)
WHOLE = (-1, 0, 1, 2, 101, 10**12)
TEXTS = ("", "a", "1", "um1002", "\0é")
# The names that requests use for the items of these lists and dictionaries.
NAMES = {"SceneObjects": "Building", "GeneralCollection": "General", "BoxesItems": "Item", "CountByType": "TroopsType",
         "Attacks": "CooperativeAttack", "Members": "User", "OpenedStates": "Quest"}


class ServerHere:
    """The server in this process, so that the test can compare its whole state quickly."""

    def __init__(self) -> None:
        world = World(f"{FOLDER}/world.json")
        world.change_features([], [])
        self.game, _ = open_game(world, Clock(rate=0), None, False)
        self.app = App(self.game, "127.0.0.1:1")

    def request(self, method: str, path: str, headers: dict[str, str], body: bytes) -> tuple[int, bytes]:
        request = Request(method, path, Headers({name.lower(): value for name, value in headers.items()}))
        request.body = body
        answer = self.app.answer(request)
        if answer.status != 200:
            raise AssertionError(f"The server fails: status {answer.status}")
        return answer.status, answer.body

    def state(self) -> dict[str, Any]:
        return json.loads(json.dumps(self.game.state.data))


def collect_ids(kind: type[Record], value: dict[str, Any], found: dict[str, set[int]], name: str = "") -> None:
    """Collects the numbers in a record by the names of their members. The `Id` of a record in the list Gems is a
    GemId."""
    for wire, held in value.items():
        field = kind.by_wire.get(wire)
        if field is not None:
            collect(field, f"{name}Id" if field.name == "Id" else field.name, held, found)


def collect(field: Field, name: str, value: Any, found: dict[str, set[int]]) -> None:
    match field:
        case Part():
            collect_ids(field.record, value, found, NAMES.get(name, name.removesuffix("s")))
        case List():
            for each in value:
                collect(field.item, name, each, found)
        case Map():
            for key, each in value.items():
                if field.keys is not str:
                    found[NAMES.get(name, name.removesuffix("sById")) + "Id"].add(int(key))
                collect(field.value, name, each, found)
        case _ if isinstance(value, int) and abs(value) < 10**6:
            found[name].add(value)


class RandomRequestsTest(unittest.TestCase):
    def test_every_request_is_answered_and_a_refused_one_changes_nothing(self) -> None:
        self.random = Random(1)
        random.seed(1)  # for commands that use random numbers
        methods, refused = sorted(COMMANDS.keys() - {"SignIn2"}), 0
        for number in range(REQUESTS):
            if number % REQUESTS_IN_A_GAME == 0:
                self.begin_game()
            if number % REQUESTS_AT_A_TIME == 0:
                self.pass_time()
            method = self.random.choice(methods)
            command = COMMANDS[method]
            send = self.client.act if isinstance(command, Action) else self.client.call
            sent = self.input(command.expected)
            if isinstance(command, AllianceCommand):
                sent = {"i": self.server.game.alliance.AllianceId, "r": 0, **({} if sent is None else {"o": sent})}
            bring_up_to_date(self.server.game)
            before = self.server.state()
            with self.subTest(method, sent=sent):
                try:
                    send(method, sent)
                except Fault:
                    refused += 1
                    after = self.server.state()
                    self.assertEqual([*differences(before, after), *differences(after, before)], [])
        self.assertGreater(refused, REQUESTS / 4)

    def begin_game(self) -> None:
        """Starts a game with a rich player who often leads the alliance. So few requests fail because of missing rights
        or money."""
        self.server = ServerHere()
        self.client = Client(self.server)
        self.client.sign_in()
        data, alliance = self.server.game.data, self.server.game.alliance.AllianceData
        if self.random.random() < 0.7:
            data.AllianceData.RankId = AllianceMemberRankId.Leader
            alliance.MembershipData.Members.find(UserId=self.server.game.user.Id).RankId = AllianceMemberRankId.Leader
        for name in ("GoldMoney", "Money", "Uranium", "Titanite"):
            setattr(data.Account.Resources, name, 1e6)

    def pass_time(self) -> None:
        """Lets three hours pass, and collects the ids that exist then."""
        game = self.server.game
        game.clock.set(game.clock.now() + 3 * HOUR_MS)
        self.client.refresh()
        self.ids: dict[str, set[int]] = defaultdict(set)
        configured: dict[str, set[int]] = defaultdict(set)
        collect_ids(User, game.user.data, self.ids)
        collect_ids(StaticData, game.configuration.data.data, configured)
        for note in game.locations:
            self.ids["TowerId" if note.TowerInfo else "LocationId"].add(note.Id)
        self.ids["UserId"].update(note.Id for note in game.players)
        self.ids["BoostId"] = self.ids["ItemId"]
        self.ids["TypeId"] |= self.ids["ItemId"]
        for name in configured.keys() - self.ids.keys():
            self.ids[name] = configured[name]

    def number(self, name: str) -> int:
        """Returns a value that a member with this or a similar name has in the game, or any other number."""
        if self.random.random() < 0.2:
            return self.random.choice(WHOLE)
        similar = [known for known in self.ids if known.endswith("Id") and known != "Id" and name.endswith(known)]
        known = self.ids[name] if name in self.ids else self.ids[max(similar, key=len)] if similar else SMALL
        return self.random.choice(sorted(known))

    def input(self, expected: type | None) -> Any:
        if expected is None:
            return None
        if issubclass(expected, Record):
            return self.record(expected, 0)
        if expected in (int, str):
            return self.number(self.random.choice(("Id", "UserId", "QuestId", "BuildingId"))) if expected is int else self.random.choice(TEXTS)
        return expected()

    def record(self, kind: type[Record], depth: int) -> dict[str, Any]:
        due = {*kind.always, *kind.needed}
        likely = 0.7 if depth < 3 else 0.1
        return {field.wire: self.value(field, name, depth + 1) for name, field in kind.fields.items()
                if name in due or self.random.random() < likely}

    def value(self, field: Field, name: str, depth: int) -> Any:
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
                return [self.value(field.item, name, depth) for _ in some]
            case Map():
                return {str(self.number(name)): self.value(field.value, name, depth) for _ in some}
        return self.number(name)
