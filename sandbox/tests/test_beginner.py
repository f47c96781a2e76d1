"""How a new player gets on by his quests."""

from __future__ import annotations

import unittest
from typing import Any

from tests.client import Client, Fault, Server
from tests.test_economy import place

COMMAND_CENTER, BARRACKS, URANIUM_MINE, RESEARCH_CENTER, CONSULATE, QUARTERS = 110, 112, 102, 127, 101, 113
TITANITE_SHAFT = 104
TRAINING, RADAR, HOSPITAL, HEADQUARTERS = 1058, 138, 152, 1001
TROOPER, FURY = 1, 3
STORY, MONUMENT, STATUE = 44, 301, 801


class BeginnerTest(unittest.TestCase):
    def setUp(self) -> None:
        self.server = Server("--rate", "0", "--beginner")
        self.addCleanup(self.server.stop)
        self.client = Client(self.server)
        self.client.sign_in()

    def wait(self, time: str) -> None:
        self.server.control("POST", "clock", {"Advance": time})
        self.client.refresh(j=1)

    def buy(self, type_id: int, **members: object) -> None:
        self.client.act("Buy", {"o": {"i": -1, "t": type_id, **members}, "n": 0})

    def build(self, type_id: int, slot: int) -> None:
        self.buy(type_id, gi=place(slot), bi={"b": 0})
        self.wait("20m")

    def raid(self, level: int, troopers: int) -> None:
        target = next(each["i"] for each in self.client.state["ra"]["l"] if each["l"] == level and not each.get("f")
                      and each["s"] == 1)
        self.client.act("SendUnit", {"o": 1001, "t": target, "u": 1, "uc": 0,
                                     "ti": {"o": 1, "x": 0, "t": {"t": {str(TROOPER): troopers}}}})
        self.wait("30s")

    def take_reward(self) -> int:
        """Of the only quest; gives the next one."""
        done, = self.quests()
        self.assertEqual(done["s"], 9, done)
        self.client.act("CloseQuest", {"i": done["l"], "b": []})
        return next((each["l"] for each in self.quests()), 0)

    def quests(self) -> list[dict[str, Any]]:
        """But for tournaments, achievements, the story, and the one that waits for a name."""
        return [each for each in self.client.state["qd"]["q"]
                if not {"u", "x", "e"} & each["c"][0].keys() and each["l"] != STORY]

    def test_the_first_name_is_free(self) -> None:
        self.client.act("SetSectorNameForItem", {"n": "Fort Mine", "b": 0})
        self.wait("1s")
        self.assertIn((84, 9), [(each["l"], each["s"]) for each in self.client.state["qd"]["q"]])

    def test_whoever_goes_away_at_first_keeps_his_troops_and_gets_his_prizes(self) -> None:
        """Others leave him alone until he knows that they may come, and then bring no more than he can stand."""
        self.client.server = self.server = Server("--rate", "0", "--beginner", "--seed", "1")
        self.addCleanup(self.server.stop)
        self.client.sign_in()
        left = []
        for prizes in (1, 2, 3, 4):
            self.server.control("POST", "clock", {"Advance": "7d"})
            self.client.sign_in()
            self.assertEqual(len(self.client.state["ar"]["d"]), prizes)
            left.append(self.troopers())
        self.assertEqual([(each["t"], each["s"]) for each in self.client.state["ef"]["s"]], [(14, 16)])
        self.assertEqual(left[0], 20)
        self.assertIn("Your beginner's protection is over", str(self.client.state["md"]))
        self.assertTrue(10 < left[2] < 20, left)

    def test_tournaments_await_who_has_grown(self) -> None:
        state = self.server.control("GET", "state.wire")
        state["g"]["a"]["l"] = 5
        self.server.control("POST", "state.wire", state)
        self.wait("1s")
        self.assertEqual([each["l"] for each in self.client.state["qd"]["q"]], [50, 84, 40, 41, MONUMENT])

    def test_a_monument_asks_for_an_achievement(self) -> None:
        state = self.server.control("GET", "state.wire")
        state["g"]["a"]["l"] = 5
        state["g"]["pd"]["ti"] = 99
        self.server.control("POST", "state.wire", state)
        self.wait("1s")
        with self.assertRaises(Fault):
            self.build(STATUE, 68)
        self.build(BARRACKS, 2)
        self.buy(TROOPER, ti={"c": 1})
        self.wait("10m")
        self.assertEqual(next(each["s"] for each in self.client.state["qd"]["q"] if each["l"] == MONUMENT), 9)
        self.build(STATUE, 68)
        self.assertEqual(self.client.state["sd"]["s"]["o"][-1]["t"], STATUE)

    def test_generals_come_with_their_headquarters(self) -> None:
        state = self.server.control("GET", "state.wire")
        state["g"]["a"]["l"] = 5
        self.server.control("POST", "state.wire", state)
        self.build(HEADQUARTERS, 2)
        self.assertEqual(self.client.state["grd"]["w"], [350_000])

    def test_one_quest_leads_on_to_the_next(self) -> None:
        self.build(BARRACKS, 2)
        self.raid(1, 15)
        self.assertEqual(self.take_reward(), 51)
        self.assertIn(STORY, [each["l"] for each in self.client.state["qd"]["q"]])  # its first places are there
        self.build(URANIUM_MINE, 21)
        self.assertEqual(self.take_reward(), 52)
        self.buy(TROOPER, ti={"c": 10})
        self.wait("10m")
        self.assertEqual(self.take_reward(), 53)
        self.assertGreaterEqual(self.client.state["a"]["l"], 2)
        held = self.client.state["sd"]["s"]["o"][0]
        self.client.act("Buy", {"o": {"i": held["i"], "t": COMMAND_CENTER, "bi": {"b": 0}, "gi": place(1),
                                      "c": {"l": 1, "d": 0}}, "n": 0})
        self.wait("10m")
        self.assertEqual(self.take_reward(), 54)
        self.build(RESEARCH_CENTER, 5)
        self.assertEqual(self.take_reward(), 55)
        self.buy(TRAINING, tci={})
        self.wait("10m")
        self.assertEqual(self.take_reward(), 74)
        self.build(RADAR, 34)
        self.assertEqual(self.take_reward(), 88)
        self.build(TITANITE_SHAFT, 25)
        self.assertEqual(self.take_reward(), 73)
        self.buy(TROOPER, ti={"c": 15})
        self.wait("20m")
        self.assertEqual(self.take_reward(), 56)
        before = self.troopers()
        self.raid(2, before)
        self.wait("5m")
        self.assertGreater(self.troopers(), before * 0.7)
        self.assertEqual(self.take_reward(), 57)
        self.build(CONSULATE, 35)
        self.assertEqual(self.take_reward(), 59)
        self.client.call("Alliance.AddRequest", {"a": 501})
        self.wait("2m")
        self.assertEqual(self.take_reward(), 60)
        self.assertGreaterEqual(self.client.state["a"]["l"], 6)
        self.fight_together(20)
        self.assertEqual(self.take_reward(), 71)
        self.build(QUARTERS, 6)
        self.assertEqual(self.take_reward(), 75)
        self.build(HOSPITAL, 7)
        self.assertEqual(self.take_reward(), 72)
        self.buy(FURY, ti={"c": 10})
        self.wait("20m")
        self.assertEqual(self.take_reward(), 76)

    def test_who_raids_ahead_still_finds_what_a_quest_wants(self) -> None:
        state = self.server.control("GET", "state.wire")
        state["g"]["ra"] |= {"m": 6, "l": [each | {"l": 7} for each in state["g"]["ra"]["l"]]}
        state["g"]["td"]["r"]["t"][str(TROOPER)] = 60
        state["g"]["qd"]["q"].append({"l": 56, "i": 1056, "s": 5, "c": [{"o": {"l": 2}}]})
        self.server.control("POST", "state.wire", state)
        self.wait("1s")
        self.raid(2, 60)
        self.wait("1h")
        self.assertIn((56, 9), [(each["l"], each["s"]) for each in self.client.state["qd"]["q"]])

    def troopers(self) -> int:
        return self.client.state["td"]["r"]["t"][str(TROOPER)]

    def fight_together(self, troopers: int) -> None:
        """An ally has called the player by then."""
        attack, = self.client.call("GetAllianceCooperativeAttackData", {})["a"]
        before = self.troopers()
        self.client.act("JoinCooperativeAttack", {"i": attack["u"], "a": attack["i"], "t": {"t": {str(TROOPER): troopers}}})
        self.wait("1h")
        self.assertGreater(self.troopers(), before - troopers / 2)
