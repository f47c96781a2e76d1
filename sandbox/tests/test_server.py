"""Tests the server with a client that knows only the protocol."""

from __future__ import annotations

import json
import os
import socket
import tempfile
import unittest
from http.client import HTTPException
from io import StringIO
from typing import Any, Iterator
from unittest.mock import patch

from gameserver.app import ErrorOutput
from gameserver.fields import enum_value
from gameserver.languages import texts_of
from gameserver.records.enums import BlackMarketItemId
from tests.client import FOLDER, WORLD, Client, Fault, Server
from tests.player import Player, change_alliance

RENAME = "SetSectorName"


class ServerTestCase(unittest.TestCase):
    """A test with a server whose clock stands still, and a client."""

    def setUp(self) -> None:
        self.server = self.start()
        self.client = Client(self.server)

    def start(self, *arguments: str) -> Server:
        server = Server("--rate", "0", *arguments)
        self.addCleanup(server.stop)
        return server


class SignedInTestCase(ServerTestCase):
    def setUp(self) -> None:
        super().setUp()
        self.client = Player(self.server)
        self.client.sign_in()

    def state(self) -> dict[str, Any]:
        return self.server.control("GET", "state")["GameData"]

    def boxes(self) -> dict[str, Any]:
        """Returns the player's items of the black market by their numbers."""
        boxes = self.state()["BlackMarketData"]["BoxesItems"]
        return {str(enum_value(BlackMarketItemId, name)): box for name, box in boxes.items()}

    def advance(self, time: str) -> None:
        self.server.control("POST", "clock", {"Advance": time})


class ServerTest(ServerTestCase):
    def applied(self, method: str) -> list[tuple[str, int]]:
        return [(entry["Result"], entry["Applied"])
                for entry in self.server.control("GET", "log") if entry["ServerMethod"] == method]

    def name(self) -> str:
        return self.server.control("GET", "state")["GameData"]["Sector"]["Name"]

    def test_speaks_the_language_that_the_player_chooses(self) -> None:
        def texts(value: Any) -> Iterator[str]:
            if isinstance(value, str):
                yield value
            elif isinstance(value, (dict, list)):
                for each in value.values() if isinstance(value, dict) else value:
                    yield from texts(each)

        def read_everything() -> list[str]:
            return [*texts(self.client.sign_in()), *texts(self.chat(0)), *texts(self.client.call("GetAlliance", 501))]
        self.client.server = self.server = self.start("--seed", "7")
        german = texts_of("de-DE")
        self.assertIn("Northern Tower", texts(self.client.sign_in()))
        self.client.call("SetUserLocale", "de-DE")
        self.client.sign_in()
        self.server.control("POST", "clock", {"Advance": "2d"})  # Other players write messages meanwhile.
        told = read_everything()
        self.assertLessEqual(
            {"Kommandozentrale", "Nordturm", "Neulinge", "Der Südturm ist wieder sicher. Gute Arbeit!"}, {*told})
        self.assertEqual([text for text in told if german.get(text, text) != text], [])
        self.client.call("SetUserLocale", "en-US")
        told = read_everything()
        self.assertLessEqual({"Northern Tower", "Newcomers", "The Southern Tower is safe again. Good work!"}, {*told})
        self.assertEqual([text for text in told if text in german.values() and text not in german], [])
        # Texts that a leader has chosen stay, even if they are words of the other language.
        change_alliance(self.server, {"AppearanceData": {"ShortName": "Tor", "ExtendedDescription": "Kaserne"},
                                      "ChatData": {"Rooms": {"1": {"Name": "Angriff"}}}})
        self.assertLessEqual({"Tor", "Kaserne", "Angriff"}, {*read_everything()})
        # The player chooses German on the title screen of a new device. On the next device, the game stays German.
        self.client.authenticate("de-DE")
        self.assertIn("Nordturm", read_everything())
        settings = self.server.control("GET", "state")["GameData"]["UserGameSettings"]
        self.assertEqual(settings["LocaleName"], "de-DE")

    def test_sign_in_sends_the_configuration_once(self) -> None:
        first = self.client.sign_in()
        self.assertIn("sot", first["s"])
        second = self.client.sign_in([first["l"]["s"]])
        self.assertNotIn("s", second)

    def test_a_new_session_ends_the_old_one(self) -> None:
        self.client.sign_in()
        self.server.control("POST", "clock", {"Rate": 0})
        Client(self.server).sign_in()
        start = self.server.control("GET", "clock")["Milliseconds"]
        self.server.control("POST", "clock", {"Advance": "1h"})
        with self.assertRaises(Fault) as raised:
            self.client.refresh()
        self.assertEqual(raised.exception.code, -100)
        self.assertIn(f'"d":{start}', str(raised.exception))

    def test_a_refused_clock_setting_changes_nothing(self) -> None:
        before = self.server.control("GET", "clock")
        with self.assertRaises(AssertionError):
            self.server.control("POST", "clock", {"Advance": "1h", "Rate": "fast"})
        self.assertEqual(self.server.control("GET", "clock"), before)

    def test_a_body_may_come_in_pieces(self) -> None:
        with socket.create_connection(("127.0.0.1", self.server.port), 10) as connection:
            connection.sendall(b"POST /control/clock HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n"
                               b"8\r\n{\"Rate\"\r\n3;more\r\n:2}\r\n0\r\n\r\n")
            self.assertIn(b" 200 OK", connection.recv(1000))
        self.assertEqual(self.server.control("GET", "clock")["Rate"], 2)

    def test_an_unsigned_or_malformed_request_changes_nothing(self) -> None:
        self.client.sign_in()
        before = self.name()
        with self.assertRaisesRegex(Fault, "RequestDto has no member 'zz'"):
            self.client.act(RENAME, "Malformed", zz=1)
        with self.assertRaisesRegex(Fault, "where 0 or 1 is due"):
            self.client.act(RENAME, "Malformed", j=True)
        self.client.key = "stolen"
        with self.assertRaises(Fault):
            self.client.act(RENAME, "Stolen")
        self.assertEqual(self.name(), before)

    def test_other_programs_and_pages_change_nothing(self) -> None:
        self.client.sign_in()
        before = self.name()
        for header in ({"Origin": "https://example.com"}, {"Origin": "null"}, {"Host": "example.com"},
                       {"Host": f"localhost:{self.server.port}"}):
            for path in ("/control/give", "/auth", "/segment.ashx", "/ping"):
                with self.subTest(header, path=path):
                    self.assertEqual(self.server.request("POST", path, header, b'{"GoldMoney": -9}')[0], 403)
        self.assertEqual(self.name(), before)
        usual = Server(is_controlled=False)
        self.addCleanup(usual.stop)
        self.assertEqual(usual.request("POST", "/control/give", {}, b'{"GoldMoney": 9}')[0], 404)
        Client(usual).sign_in()

    def test_only_who_knows_the_secret_can_play(self) -> None:
        server = Server("--secret", is_controlled=False, secret="aB3")
        self.addCleanup(server.stop)
        for path in ("/auth", "/aB4/auth", "/aB3", "/segment.ashx", "/aB/auth"):
            with self.subTest(path):
                self.assertEqual(server.request("POST", path, {}, b"{}")[0], 403 if path != "/aB3" else 404)
        self.assertEqual(server.request("GET", "/aB3/ping", {}, b"")[0], 200)
        client = Client(server)
        client.side_service = lambda path, *sent: Client.side_service(client, f"/aB3{path}", *sent)
        client.authenticate()
        link = client.side_service("/auth", "GetActionLinkExt", {"a": 25, "o": {"a": 1}})["o"]
        self.assertNotIn("aB3", link)
        self.assertIn(b"runs only for you", server.request("GET", "/" + link.split("/", 3)[3], {}, b"")[1])

    def test_strangers_do_not_fill_it(self) -> None:
        server = Server("--secret", is_controlled=False, secret="aB3")
        self.addCleanup(server.stop)

        def connect() -> socket.socket:
            return self.enterContext(socket.create_connection(("127.0.0.1", server.port), 10))
        stranger = connect()
        before = server.memory()
        for number in range(1500):
            stranger.sendall(f"GET /page/1/{number}{'x' * 15_000} HTTP/1.1\r\n\r\n".encode())
            self.assertIn(b"only for you", stranger.recv(1000))
        for start in ("POST /auth HTTP/1.1\r\nContent-Length: 60000000\r\n\r\n",
                      "POST /aB3/auth HTTP/1.1\r\nOrigin: null\r\nContent-Length: 60000000\r\n\r\n",
                      "GET /page/1/en HTTP/1.1\r\nContent-Length: 60000000\r\n\r\n",
                      "GET /page/1/en HTTP/1.1\r\nA: "):
            with self.subTest(start), self.assertRaises(OSError):  # The server closes the connection earlier.
                connect().sendall(start.encode() + bytes(20_000_000))
        self.assertLess(server.memory() - before, 10_000)

    def test_half_a_request_changes_nothing(self) -> None:
        before = self.server.control("GET", "clock")
        for sent in ("Content-Length: 99\r\n\r\n", "Transfer-Encoding: chunked\r\n\r\nA\r\n"):
            with self.subTest(sent), socket.create_connection(("127.0.0.1", self.server.port), 10) as connection:
                connection.sendall(f"POST /control/clock HTTP/1.1\r\n{sent}{{\"Rate\":2}}".encode())
                connection.shutdown(socket.SHUT_WR)
                self.assertEqual(connection.recv(1000), b"")
        self.assertEqual(self.server.control("GET", "clock"), before)

    def test_other_modules_of_the_player_stay_outside(self) -> None:
        folder = self.enterContext(tempfile.TemporaryDirectory())
        with open(f"{folder}/secrets.py", "w", encoding="utf-8") as module:
            module.write("raise ImportError")
        with patch.dict(os.environ, PYTHONPATH=folder):
            Client(self.start()).sign_in()

    def test_the_log_doesnt_name_the_players_account_on_the_computer(self) -> None:
        output = StringIO()
        with patch.dict(os.environ, HOME="/home/ann"):
            ErrorOutput(output).write('File "/home/ann/vantrel/game.py"')
        self.assertEqual(output.getvalue(), 'File "~/vantrel/game.py"')

    def test_the_port_stays_from_one_server_to_the_next(self) -> None:
        listener = self.enterContext(socket.create_server(("127.0.0.1", 0)))
        first = Server(is_controlled=False, listener=listener)
        self.assertEqual(first.port, listener.getsockname()[1])
        self.assertEqual(first.request("GET", "/ping", {}, b"")[1], b"pong")
        self.assertEqual(first.stop(), 0)
        with self.assertRaises(OSError):
            socket.create_server(("127.0.0.1", first.port))
        with socket.create_connection(("127.0.0.1", first.port), 10) as connection:
            connection.sendall(b"GET /ping HTTP/1.1\r\n\r\n")
            second = Server(is_controlled=False, listener=listener)
            self.addCleanup(second.stop)
            self.assertIn(b"pong", connection.recv(1000))

    def test_whatever_everybody_reads_is_there_in_german(self) -> None:
        def texts(value: Any) -> Iterator[str]:
            for name, each in value.items() if isinstance(value, dict) else ():
                if isinstance(each, str) and name in ("Header", "Text", "Description"):
                    yield each
            if isinstance(value, (dict, list)):
                for each in value.values() if isinstance(value, dict) else value:
                    yield from texts(each)
        with open(f"{FOLDER}/configuration.json", encoding="utf-8") as file:
            read = [*texts(WORLD["Start"]["GlobalMessages"]), *texts(json.load(file))]
        self.assertEqual([text for text in read if text and text not in texts_of("de-DE")], [])

    def test_each_world_has_a_game_of_its_own(self) -> None:
        path = os.path.join(self.enterContext(tempfile.TemporaryDirectory()), "game.json")
        server = self.start("--state", path, "--frontier")
        client = Client(server)
        client.sign_in()
        client.act(RENAME, "Here")

        def authenticate(**login: int) -> dict[str, Any]:
            return client.side_service("/auth", "AuthenticateExtended", {
                "a": 25, "c": "1", "l": "en-US",
                "o": {"ld": login, "d": {"l": [], "g": "device"}, "dd": {"ot": 0, "nm": 1}}})
        blocks = {action["r"]["c"]: action["r"]["u"] for action in authenticate(c=2001)["a"] if "r" in action}
        self.assertEqual([("g" in block) for _, block in sorted(blocks.items())], [False, True])
        place = blocks[2001]["c"]["s"][0].split("/", 1)[1]
        there = Client(server)
        there.authenticate()
        ask = server.request
        server.request = lambda method, path, *rest: ask(method, f"/{place}{path}", *rest)
        self.assertNotEqual(there.call("SignIn2", {"s": {"a": 0}, "f": [], "cn": 0, "t": 0.0, "h": []})
                            ["l"]["u"]["g"]["sd"]["i"], "Here")
        self.assertEqual(server.stop(), 0)
        self.assertTrue(os.path.exists(path.replace(".json", "-frontier.json")))

    def test_a_device_learns_of_a_world_before_anybody_has_played_on_it(self) -> None:
        answer = self.client.side_service("/auth", "GetClustersInfo", {"a": 25, "s": {"u": {}}})
        self.assertEqual([action["r"]["u"].keys() for action in answer["a"]], [{"h", "c"}])
        link = self.client.side_service("/auth", "GetActionLinkExt", {"a": 25, "o": {"a": 3, "c": "de-DE"}})["o"]
        status, page = self.server.request("GET", "/" + link.split("/", 3)[3], {}, b"")
        self.assertEqual(status, 200)
        self.assertIn("noch kein Konto", page.decode())

    def test_nothing_comes_in_that_could_never_be_sent(self) -> None:
        self.client.sign_in()
        for control, sent in (("give", '{"GoldMoney": NaN}'),
                              ("chat", '{"RoomId": "m.2", "UserId": 1002, "Text": "\\ud83d"}')):
            self.assertEqual(self.server.request("POST", f"/control/{control}", {}, sent.encode())[0], 400)
        self.server.control("POST", "chat", {"RoomId": "m.2", "UserId": 1002, "Text": "\U0001f600"})
        self.assertIn("\U0001f600", str(self.chat(0)))

    def test_plain_values_have_to_be_sent_even_when_zero(self) -> None:
        self.client.sign_in()
        with self.assertRaisesRegex(Fault, "BuyInstantly: is missing"):
            self.client.act("Buy", {"o": {"i": -1, "t": 100}})

    def test_the_client_gets_the_whole_state_only_when_it_missed_something(self) -> None:
        self.client.sign_in()
        self.assertNotIn("g", self.client.act(RENAME, "Known"))
        self.assertNotIn("g", self.client.refresh())
        self.server.control("POST", "give", {"GoldMoney": 7})
        self.assertEqual(self.client.refresh()["g"]["a"]["r"]["g"], 507)
        self.assertNotIn("g", self.client.refresh())

    def test_a_retry_gets_the_stored_answer(self) -> None:
        """If an answer is lost or damaged, the client sends the request again. The action must count only once."""
        self.client.sign_in()
        for fault in ({"DropAnswer": True}, {"CutAfter": 5}, {"Corrupt": "Signature"},
                      {"Corrupt": "Encoding"}, {"Corrupt": "Body"}):
            with self.subTest(fault):
                self.server.control("DELETE", "log")
                self.server.control("POST", "faults", {"Method": RENAME, **fault})
                with self.assertRaises((OSError, HTTPException, ValueError)):
                    self.client.act(RENAME, "Once")
                self.client.act(RENAME, "Once", retry_of=self.client.last_request)
                self.assertEqual(self.applied(RENAME), [("accepted", 1), ("restored", 1)])

    def test_a_refused_connection_applies_nothing_until_the_retry(self) -> None:
        self.client.sign_in()
        self.server.control("POST", "faults", {"Refuse": True})
        with self.assertRaises((OSError, HTTPException)):
            self.client.act(RENAME, "Later")
        self.assertNotEqual(self.name(), "Later")
        self.client.act(RENAME, "Later", retry_of=self.client.last_request)
        self.assertEqual(self.applied(RENAME), [("dropped", 1), ("accepted", 1)])

    def test_a_feature_that_fails_costs_only_itself(self) -> None:
        self.client.sign_in()
        state = self.server.control("GET", "state.wire")
        state["g"]["id"] = {"a": [{"u": 7}]}  # This friend has no date, which causes an error.
        self.server.control("POST", "state.wire", state)
        self.client.act(RENAME, "Anyway")
        self.client.act(RENAME, "Again")
        self.assertEqual(len(self.server.control("POST", "refusals")), 1)

    def test_a_forgotten_answer_is_not_applied_again(self) -> None:
        self.client.sign_in()
        self.client.act(RENAME, "Once")
        self.server.control("POST", "answers/forget")
        with self.assertRaises(Fault) as raised:
            self.client.act(RENAME, "Once", retry_of=self.client.last_request)
        self.assertEqual(raised.exception.code, -50)
        self.assertEqual(self.applied(RENAME), [("accepted", 1), ("refused", 1)])

    def test_the_game_goes_on_after_a_restart(self) -> None:
        """The session, the state and the answers for retries are all in the file."""
        path = os.path.join(self.enterContext(tempfile.TemporaryDirectory()), "game.json")
        first = self.start("--state", path)
        client = Client(first)
        client.sign_in()
        client.act(RENAME, "Kept")
        self.assertEqual(first.stop(), 0)
        self.server = client.server = self.start("--state", path)
        self.assertEqual(self.name(), "Kept")
        client.act(RENAME, "Kept", retry_of=client.last_request)
        self.assertEqual(self.applied(RENAME), [("restored", 1)])
        client.refresh()  # After a restart, the server sends the whole state once.
        self.assertNotIn("g", client.refresh())

    def test_it_can_be_gone_for_a_while(self) -> None:
        self.client.sign_in()
        self.server.control("POST", "down", {"Seconds": 0.3})
        failures = 0
        while True:
            try:
                self.client.refresh()
            except OSError:
                failures += 1
            else:
                if failures:
                    break

    def chat(self, known: int) -> dict[str, Any]:
        return self.client.act("AutoRefresh", chat={"s": 1 if known else 0, "i": known,
                                                    "r": ["a.501", "m.2"]})["chat"]

    def test_chat_brings_each_message_once(self) -> None:
        self.client.sign_in()
        first = self.chat(0)
        self.assertEqual([room["r"] for room in first["r"]], ["a.501", "m.2"])
        self.client.call("ChatSendMessage", {"r": "a.501", "m": "On my way"})
        second = self.chat(first["i"])
        self.assertEqual([message["m"] for message in second["r"][0]["m"]], ["On my way"])
        self.assertEqual(self.chat(second["i"])["r"], [])

    def test_what_nobody_needs_is_forgotten(self) -> None:
        self.client.sign_in()
        for _ in range(60):
            self.client.call("ChatSendMessage", {"r": "m.2", "m": "On my way"})
        self.assertEqual(len(self.chat(0)["r"][-1]["m"]), 50)

        self.server.control("POST", "clock", {"Advance": "30d"})
        mail = self.client.refresh(j=1)["g"]["md"]["m"]
        gone = {*range(1, 24)} - {message["h"]["i"] for message in mail}
        self.assertEqual(gone, {10, 12, 13, 14, 15})  # arrivals, a technology and a raid location

    def test_a_full_mailbox_loses_its_oldest_messages(self) -> None:
        """An old saved game can have more messages than the limit. Every tenth message is unread."""
        self.client.sign_in()
        state = self.server.control("GET", "state.wire")
        mail = state["g"]["md"]
        mail["m"] = [{"h": {"i": number, "v": 1, "r": int(number % 10 > 0)}, "b": {"t": 10, "f": 1002, "u": 1001}}
                     for number in range(1, 701)]
        mail["i"], mail["g"] = 701, [{"g": 0, "c": 700, "u": 70}]
        self.server.control("POST", "state.wire", state)
        for number in 701, 702:
            self.server.control("POST", "mail", {"UserIdFrom": 1002, "Text": "Hello"})
            mail = self.server.control("GET", "state.wire")["g"]["md"]
            held = [message["h"]["i"] for message in mail["m"]]
            with self.subTest(number):
                self.assertEqual(held, [*range(number - 499, number + 1)])
                self.assertEqual(mail["g"], [{"g": 0, "c": 500, "u": number - 650}])

    def test_a_big_game_keeps_its_messages_when_another_one_arrives(self) -> None:
        server = self.start("--big")
        server.control("POST", "mail", {"UserIdFrom": 1002, "Text": "Hello"})
        self.assertGreater(len(server.control("GET", "state.wire")["g"]["md"]["m"]), 16_000)

    def test_mail_is_read_and_deleted_with_any_request(self) -> None:
        self.client.sign_in()
        self.client.refresh(m=[2, 3], z=[1])
        mail = self.server.control("GET", "state")["GameData"]["MessageData"]
        self.assertEqual([(message["Header"]["Id"], message["Header"]["IsRead"]) for message in mail["Messages"]
                          if message["Body"]["TypeId"] == "UserMessage"], [(2, True), (3, True)])
        self.assertEqual(next(each["UnreadCount"] for each in mail["MessagesCountByGroup"]
                              if each["GroupId"] == "Personal"), 0)
