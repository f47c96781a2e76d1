"""Tests which saved game a sign-in opens. This depends on the accounts that the device has stored."""

from __future__ import annotations

import json
import os
import tempfile
import unittest
from argparse import Namespace
from contextlib import redirect_stderr
from functools import cache
from io import StringIO
from pathlib import Path
from typing import Any
from unittest.mock import call, patch

from gameserver.app import App
from gameserver.clock import Clock
from gameserver.commands.notes import get_user_notes
from gameserver.game import Game
from gameserver.opening import open_game
from gameserver.records.envelope import UserNotesInput
from gameserver.records.social import UserNote
from gameserver.saving import GameFile
from gameserver.sign_in.second_world import SecondWorld
from gameserver.world import World
from tests.client import FOLDER

HERE, THERE = 2000, 2001
WORLDS = {"here": HERE, "there": THERE}
OPTIONS = {"feature": [], "without": [], "seed": 1, "alone": True}


@cache
def first_world() -> World:
    return World(f"{FOLDER}/world.json")


class Device:
    """Simulates a device. It stores its accounts like the client, while the server restarts several times."""

    def __init__(self, folder: str) -> None:
        self.file = Path(folder) / "game.json"
        self.held: dict[str, Any] | None = None
        self.locale = "en-US"  # the language of the client. The device itself is in English.
        self.open()

    def start(self) -> None:
        self.app.game.save()
        self.second_world.save()
        self.open()

    def open(self) -> None:
        clock = Clock(rate=0)
        game, _ = open_game(first_world(), clock, GameFile(str(self.file)), False)
        self.second_world = SecondWorld(FOLDER, Namespace(state=str(self.file), **OPTIONS), clock, "127.0.0.1:1", App)
        self.app = App(game, "127.0.0.1:1", self.second_world)
        game.save()

    def send(self, method: str, value: Any = None) -> Any:
        """Returns the server's answer, or the error code if the server refuses the request."""
        sent = {"a": 25, "l": self.locale, "s": self.held, "o": value}
        answer = json.loads(self.app.login.authentication(
            method, json.dumps({name: each for name, each in sent.items() if each is not None}).encode()))
        for action in answer["a"]:
            self.held = self.held or {"u": {}}
            if "r" in action:
                self.held["u"][str(action["r"]["c"])] = action["r"]["u"]
            elif "n" in action:
                block = self.held["u"].setdefault(str(action["n"]["d"]["i"]), {})
                block["c"], block["h"] = action["n"]["d"], action["n"]["h"]
            elif "c" in action:
                self.held["c"] = action["c"]["c"]
        return answer["f"]["c"] if "f" in answer else answer.get("o")

    def sign_in(self, **login: Any) -> str:
        """Returns the name of the base, or the reason why the sign-in failed."""
        value = {"dd": {"ot": 0, "l": "en-US", "nm": 0}}
        answer = self.send("AuthenticateExtended", value | ({"ld": login} if login else {}))
        if isinstance(answer, int):
            return str(answer)
        if "h" in answer:
            return f"password of {answer['h']['e']}"
        with self.game.lock:
            self.game.start_session()
        return self.game.data.Sector.Name

    @property
    def game(self) -> Any:
        return (self.second_world.app if self.held["c"] == THERE else self.app).game

    def do(self, step: str) -> str:
        what, *rest = step.split()
        if what == "play":  # continues the game in this world, or begins a new one
            return self.sign_in(c=WORLDS[rest[0]])
        if what == "new":
            return self.sign_in(c=WORLDS[rest[0]], n=1)
        if what == "name":
            self.game.data.Sector.Name = rest[0]
        elif what == "password":
            return self.sign_in(g={"e": rest[0], "p": rest[1]})
        elif what in ("register", "link"):
            return str(self.send("ConnectToGlobalId", {
                "n": int(what == "register"), "c": {"e": rest[0], "p": rest[1]}}))
        elif what == "leave":
            self.send("Logoff")
        elif what == "speak":
            self.locale = rest[0]
        elif what == "guest":  # returns to the guest account, which the device has kept beside another one
            del self.held["u"][str(self.held["c"])]["n"]
            return self.sign_in()
        elif what == "forget":  # deletes the accounts from the device
            self.held = None
        elif what == "lose":  # The answer to the next step is lost.
            held = json.loads(json.dumps(self.held))
            self.do(" ".join(rest))
            self.held = held
        elif what == "restart":
            self.start()
        elif what == "cut":  # simulates a crash while the server stored the game of the other world
            there = self.file.with_name("game-frontier.json")
            there.rename(f"{there}.new")
            self.open()
        elif what == "visit":  # selects the other world without an account there, as older versions did
            self.held["c"] = THERE
        elif what == "age":
            self.grow_old()
        elif what == "start":
            return self.sign_in()
        return ""

    def hide_waiting_game(self) -> Path:
        """Renames the file of the waiting game, and puts an unreadable file in its place. Returns the new path. To make
        the game readable again, remove the suffix ".hidden" from the new path."""
        waiting = next(self.file.parent.glob("*.waiting"))
        hidden = waiting.rename(f"{waiting}.hidden")
        waiting.symlink_to(waiting)  # This link points to itself, so the file can't be read.
        return hidden

    def grow_old(self) -> None:
        """Changes all files to those of older versions, which knew only one account per world."""
        for block in self.held["u"].values():
            for user in filter(None, (block.get("g"), block.get("n"))):
                if "a" in user["c"]:
                    user["c"]["a"] = "device-key-1001"
        self.start()
        for path in self.file.parent.glob("*.json"):
            path.write_text(json.dumps({name: each for name, each in json.loads(path.read_text()).items() if name != "key"}))
        self.file.with_suffix(".json.last").unlink(missing_ok=True)
        self.open()


GUEST = "start; name Ann"
ANN = f"{GUEST}; register ann@home.com 1"
BOTH = f"{GUEST}; play there; name Bob"
ANN_AND_GUEST = f"{ANN}; new here; name Cid; password ann@home.com 1"
WRONG, IN_USE, BOUND, UNAVAILABLE, ELSEWHERE = "-202", "-213", "-210", "-300", "-100"

# The steps before the sign-in, the sign-in, and the name of the opened base or an error code.
SIGN_INS = [
    # Guests
    ("", "new here", "new"),
    ("", "start", "new"),
    (GUEST, "start", "Ann"),
    (GUEST, "restart; start", "Ann"),
    (GUEST, "play here", "Ann"),
    (GUEST, "play there", "new"),
    (GUEST, "new here", "new"),
    (GUEST, "new there", "new"),
    (GUEST, "new there; play here", "Ann"),
    (GUEST, "lose new here; start", "Ann"),
    (GUEST, "forget; new here", "Ann"),
    (GUEST, "leave; new here", "new"),
    (GUEST, "leave; play here", "new"),
    (GUEST, "lose leave; start", "Ann"),
    (GUEST, "lose leave; start; forget; new here", "Ann"),
    (BOTH, "start", "Bob"),
    (BOTH, "restart; cut; start", "Bob"),
    (BOTH, "play here", "Ann"),
    (BOTH, "leave; play here", "Ann"),
    (BOTH, "leave; play there", "new"),
    (BOTH, "restart; new here; name Cid; play there", "Bob"),
    # Accounts with an email address
    (ANN, "start", "Ann"),
    (ANN, "leave; start", "password of ann@home.com"),
    (ANN, "leave; play here", "password of ann@home.com"),
    (ANN, "leave; restart; password ann@home.com 1", "Ann"),
    (ANN, "leave; password Ann@Home.com 1", "Ann"),
    (ANN, "leave; password ann@home.com 2", WRONG),
    (ANN, "new here", "new"),
    (ANN, "leave; new here", "new"),
    (ANN, "forget; new here", "new"),
    (ANN, "forget; start", "new"),
    (ANN, "new here; name Cid; restart; password ann@home.com 1", "Ann"),
    (ANN, "leave; new here; name Cid; start", "Cid"),
    (ANN, "new here; name Cid; register cid@home.com 1; password ann@home.com 1; password cid@home.com 1", "Cid"),
    (ANN, "play there; password ann@home.com 1", "Ann"),
    (ANN, "new here; register ann@home.com 2", IN_USE),
    (ANN, "new here; link ann@home.com 1", BOUND),
    (ANN, "lose register ann@home.com 1; start", "Ann"),
    # Another device has begun a new game.
    (GUEST, "lose new here; register ann@home.com 1", ELSEWHERE),
    (ANN, "lose new here; leave; start", "Ann"),
    # A guest beside an account with an email address
    (ANN_AND_GUEST, "start", "Ann"),
    (ANN_AND_GUEST, "guest", "Cid"),
    (ANN_AND_GUEST, "guest; restart; password ann@home.com 1; start; guest", "Cid"),
    (ANN_AND_GUEST, "leave; start", "password of ann@home.com"),
    (ANN_AND_GUEST, "leave; guest", "Cid"),
    (ANN_AND_GUEST, "play there; play here; guest", "Cid"),
    (ANN_AND_GUEST, "new here; name Dan; start", "Dan"),
    (ANN_AND_GUEST, "guest; register cid@home.com 1; password ann@home.com 1; guest", "new"),  # Cid is no guest now
    # One email address for both worlds
    (ANN, "play there; register Ann@home.com 2", IN_USE),
    (ANN, "play there; link ann@home.com 2", WRONG),
    (f"{ANN}; play there; name Bob; link ann@home.com 1", "start", "Bob"),
    (f"{ANN}; play there; name Bob; link ann@home.com 1", "leave; password ann@home.com 1", "Bob"),
    (f"{ANN}; play there; name Bob; link ann@home.com 1", "leave; play here", "Ann"),
    (f"{ANN}; play there; name Bob; link ann@home.com 1", "leave; play here; leave; play there; password ann@home.com 1",
     "Bob"),
    (f"{ANN}; play there; name Bob; link ann@home.com 1", "forget; start; play there", "new"),
    (f"{ANN}; play there; name Bob; link ann@home.com 1", "forget; password ann@home.com 1; play there", "Bob"),
    # Files of older versions
    (GUEST, "age; start", "Ann"),
    (GUEST, "age; new here; name Cid; restart; start", "Cid"),
    (GUEST, "age; lose new here; start", "Ann"),
    (GUEST, "visit; start", "Ann"),
    (BOTH, "age; start", "Bob"),
    (BOTH, "age; play here", "Ann"),
    (ANN, "age; start", "Ann"),
    (ANN, "leave; age; start", "password of ann@home.com"),
    (ANN, "leave; age; password ann@home.com 1", "Ann"),
    (ANN, "age; new here; password ann@home.com 1", "Ann"),
]


class AccountsTest(unittest.TestCase):
    def setUp(self) -> None:
        """This test never shuts its servers down. So they must not save in the background or lock their files."""
        self.enterContext(patch.object(Game, "save_in_background"))
        self.enterContext(patch.object(GameFile, "_open_lock", return_value=None))

    def device(self) -> Device:
        return Device(self.enterContext(tempfile.TemporaryDirectory()))

    def test_each_sign_in_leads_to_the_game_that_it_should(self) -> None:
        for before, steps, expected in SIGN_INS:
            with self.subTest(f"{before}; {steps}"):
                device, told = self.device(), ""
                for step in filter(None, f"{before}; {steps}".split("; ")):
                    told = device.do(step)
                self.assertEqual("new" if told == "Fort Reyes" else told, expected)

    def test_the_stored_guest_doesnt_get_the_name_of_the_current_base(self) -> None:
        device = self.device()
        for step in ANN_AND_GUEST.split("; "):
            device.do(step)
        for account, names in ("n", ["Ann"]), ("g", []):  # the linked account, and the guest
            credentials = device.held["u"][str(HERE)][account]["c"]
            notes = get_user_notes(device.game, UserNotesInput(UserSocialIds=[f"um{credentials.get('i', 0)}"]))["z"]
            self.assertEqual([UserNote(note).SectorName for note in notes], names, account)

    def test_an_account_keeps_its_language_until_the_player_chooses_another_one(self) -> None:
        device = self.device()
        for step in f"{ANN}; leave; speak de-DE; new here".split("; "):
            device.do(step)
        self.assertEqual(device.game.user.SocialData.Locale, "de-DE")
        # The client still has the guest's language. It changes the language of Ann's game only if the player chooses it
        # on the title screen.
        for step, locale in ("leave", "en-US"), ("new here; leave; speak fr-FR", "fr-FR"):
            for each in (*step.split("; "), "password ann@home.com 1"):
                device.do(each)
            self.assertEqual((device.game.data.Sector.Name, device.game.user.SocialData.Locale), ("Ann", locale))

    def test_no_game_is_ever_deleted(self) -> None:
        device, names = self.device(), ["Ann", "Bob", "Cid", "Dan"]
        for name in names:
            device.do("new here")
            device.do(f"name {name}")
        device.start()
        self.assertEqual(sorted(json.loads(path.read_text())["user"]["g"]["sd"]["i"]
                                for path in [device.file, *device.file.parent.glob("*.waiting")]), names)

    def test_no_game_is_lost_if_the_server_is_killed_while_it_saves_a_waiting_one(self) -> None:
        device = self.device()
        for step in "new here; name Ann; register ann@home.com 1; new here; name Bob".split("; "):
            device.do(step)
        waiting = next(device.file.parent.glob("*.waiting"))
        replace = os.replace

        def fail(source: str, target: str) -> None:
            if source.endswith(".waiting.new"):
                raise OSError
            replace(source, target)

        device.send("GetActionLinkExt", {"a": 3, "c": "en"})  # The player has forgotten the password.
        with patch("os.replace", fail):
            device.do("password ann@home.com 2")
        self.assertFalse(waiting.exists())
        device.start()
        self.assertEqual(device.do("password ann@home.com 2"), "Ann")

    def test_two_computers_with_one_folder_lose_no_game(self) -> None:
        """The folder has no locks. On each computer, the player changes the game and then starts a new one."""
        words = self.enterContext(patch("gameserver.saving.print_word"))
        device = self.device()
        device.do("start")
        other = Device(str(device.file.parent))
        other.held = json.loads(json.dumps(device.held))
        for computer, steps in ((device, "start; name Ann; new here; name Bob"),
                                (other, "start; name Cid; restart; new here; name Dan")):
            for step in steps.split("; "):
                computer.do(step)
                computer.app.game.save()
        words.assert_called_once_with("separate")
        self.assertEqual(sorted(json.loads(path.read_text())["user"]["g"]["sd"]["i"] for path in (
            device.file, *device.file.parent.glob("*.waiting*"), *device.file.parent.glob("*.separate"))),
            ["Ann", "Bob", "Cid", "Dan"])
        device.open()  # continues with the file that has the usual name
        self.assertEqual(device.do("start"), "Dan")

    def test_who_has_forgotten_his_password_takes_another_one(self) -> None:
        device = self.device()
        page = {"a": 3, "c": "en"}
        device.do("start")
        self.assertIn("/page/0/", device.send("GetActionLinkExt", page))  # This account has no password.
        for step in ("name Ann", "register ann@home.com 1", "play there", "link ann@home.com 1", "leave"):
            device.do(step)
        self.assertEqual(device.do("password ann@home.com 2"), WRONG)
        self.assertIn("/page/3/", device.send("GetActionLinkExt", page))
        self.assertEqual(device.do("password bob@home.com 2"), WRONG)
        for step, told in (("password ann@home.com 2", "Fort Reyes"), ("password ann@home.com 3", WRONG),
                           ("leave", ""), ("play here", "Ann"), ("leave", ""), ("password ann@home.com 1", WRONG),
                           ("password ann@home.com 2", "Ann")):
            self.assertEqual(device.do(step), told, step)

    def test_who_has_forgotten_his_password_binds_a_base_with_another_one(self) -> None:
        device = self.device()
        for step in ("start", "name Ann", "register ann@home.com 1", "play there", "name Bob"):
            device.do(step)
        device.send("GetActionLinkExt", {"a": 3, "c": "en"})
        for step, told in (("register ann@home.com 2", IN_USE), ("link ann@home.com 2", "{'c': 1}"),
                           ("leave", ""), ("play here", "Ann"), ("leave", ""), ("password ann@home.com 1", WRONG),
                           ("password ann@home.com 2", "Ann")):
            self.assertEqual(device.do(step), told, step)

    def test_a_logout_doesnt_end_the_game_on_another_device(self) -> None:
        for account in GUEST, ANN:
            device = self.device()
            for step in account.split("; "):
                device.do(step)
            session = device.game.session
            device.do("leave")
            self.assertEqual(device.game.session, session, account)

    def test_the_saved_game_doesnt_reveal_the_password(self) -> None:
        device = self.device()
        for step in (*GUEST.split("; "), "register ann@home.com secret", "restart"):
            device.do(step)
        saved = device.file.read_text()
        self.assertNotIn("secret", saved)
        # Older versions saved the password as the client sends it.
        mail = json.dumps(device.game.state.Mail.data, separators=(",", ":"))
        old_game = saved.replace(mail, '{"e":"ann@home.com","p":"secret"}')
        self.assertIn("secret", old_game)
        device.file.write_text(old_game)
        device.open()
        self.assertNotIn("secret", device.file.read_text())
        for step in ("forget", "password ann@home.com secret"):
            told = device.do(step)
        self.assertEqual(told, "Ann")
        # The old game waits while the player begins a new one.
        device.do("new here")
        next(device.file.parent.glob("*.waiting")).write_text(old_game)
        self.assertEqual(device.do("password ann@home.com secret"), "Ann")
        device.start()
        self.assertNotIn("secret", device.file.read_text())

    def test_a_waiting_game_that_cant_be_read_keeps_its_address(self) -> None:
        device = self.device()
        for step in (*ANN.split("; "), "new here", "name Bob"):
            device.do(step)
        waiting = device.hide_waiting_game()
        with redirect_stderr(StringIO()):
            for step in ("password ann@home.com 1", "register ann@home.com 2", "link ann@home.com 1"):
                self.assertEqual(device.do(step), UNAVAILABLE, step)
            self.assertEqual(device.do("start"), "Bob")
        waiting.replace(waiting.with_suffix(""))
        self.assertEqual(device.do("register bob@home.com 1"), "{'c': 1}")
        self.assertEqual(device.do("password ann@home.com 1"), "Ann")

    def test_who_returns_to_a_waiting_game_that_cant_be_read_gets_no_other_game(self) -> None:
        for leave in ("", "leave"):  # After the logout, the device has only the email address, not the key.
            with self.subTest(leave):
                device = self.device()
                for step in filter(None, (*ANN.split("; "), leave)):
                    device.do(step)
                accounts = json.loads(json.dumps(device.held))
                for step in ("new here", "name Bob"):  # This happens on another device.
                    device.do(step)
                device.held = accounts
                waiting = device.hide_waiting_game()
                with redirect_stderr(StringIO()):
                    self.assertEqual(device.do("start"), UNAVAILABLE)
                waiting.replace(waiting.with_suffix(""))
                self.assertEqual(device.do("start"), "password of ann@home.com" if leave else "Ann")

    def test_a_damaged_waiting_game_stops_nobody(self) -> None:
        for leave in ("", "leave"):
            with self.subTest(leave), redirect_stderr(StringIO()):
                device = self.device()
                for step in filter(None, (*ANN.split("; "), leave)):
                    device.do(step)
                accounts = json.loads(json.dumps(device.held))
                for step in ("new here", "name Bob"):
                    device.do(step)
                waiting = next(device.file.parent.glob("*.waiting"))
                waiting.write_text(waiting.read_text()[:5000])
                self.assertEqual(device.do("register bob@home.com 1"), "{'c': 1}")
                self.assertEqual(len(list(device.file.parent.glob("*.waiting.*.damaged"))), 1)
                device.held = accounts  # The player of the damaged game returns, but doesn't get Bob's game.
                self.assertEqual(device.do("start"), "Fort Reyes")
                self.assertEqual(device.do("password bob@home.com 1"), "Bob")

    def test_the_password_of_a_damaged_game_isnt_called_wrong(self) -> None:
        device = self.device()
        for step in (*ANN.split("; "), "new here"):
            device.do(step)
        waiting = next(device.file.parent.glob("*.waiting"))
        waiting.write_text(waiting.read_text()[:5000])
        with redirect_stderr(StringIO()):
            for step in ("password ann@home.com 1", "link ann@home.com 1"):
                self.assertEqual(device.do(step), UNAVAILABLE, step)

    def test_a_world_whose_game_cant_be_read_closes_no_other(self) -> None:
        device = self.device()
        for step in ("start", "name Ann", "play there", "name Bob"):
            device.do(step)
        device.start()
        there = device.file.with_name("game-frontier.json")
        there.rename(f"{there}.away")
        there.symlink_to(there)  # This link points to itself, so the file can't be read.
        device.open()
        words = self.enterContext(patch("gameserver.sign_in.login.print_word"))
        with redirect_stderr(StringIO()):
            self.assertIsNone(device.send("GetClustersInfo"))
            for step, told in ("start", "Ann"), ("play there", "Ann"), ("password bob@home.com 1", UNAVAILABLE):
                self.assertEqual(device.do(step), told, step)
        self.assertEqual(words.call_args_list, [call("closed")] * 3)
        there.unlink()
        Path(f"{there}.away").rename(there)
        self.assertEqual(device.do("play there"), "Bob")
