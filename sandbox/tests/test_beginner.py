"""Tests how a new player progresses by following the quests."""

from __future__ import annotations

import unittest
from typing import Any

from tests.client import Fault, Server
from tests.player import Player, read_user, replace_user
from tests.test_economy import place

COMMAND_CENTER, BARRACKS, URANIUM_MINE, RESEARCH_CENTER, CONSULATE, QUARTERS = 110, 112, 102, 127, 101, 113
TITANITE_SHAFT = 104
TRAINING, RADAR, HOSPITAL, HEADQUARTERS = 1058, 138, 152, 1001
TROOPER, FURY = 1, 3
SCROLL = 17000  # recruits a general
STORY, MONUMENT, STATUE = 44, 301, 801
USER_MESSAGE = 10
TROOPER_PRICE = 35  # the sum of titanite and uranium


class BeginnerTest(unittest.TestCase):
    def setUp(self) -> None:
        self.server = Server("--rate", "0", "--beginner")
        self.addCleanup(self.server.stop)
        self.client = Player(self.server)
        self.client.sign_in()

    def wait(self, time: str) -> None:
        self.server.control("POST", "clock", {"Advance": time})
        self.client.refresh(IsForceRefresh=1)

    def buy(self, type_id: int, **members: object) -> None:
        self.client.act("Buy", {"SceneObject": {"Id": -1, "TypeId": type_id, **members}, "BuyInstantly": 0})

    def build(self, type_id: int, slot: int) -> None:
        self.buy(type_id, GraphicsInfo=place(slot), BuildingInfo={"Broken": 0})
        self.wait("20m")

    def raid(self, level: int, troopers: int) -> None:
        target = next(each["Id"] for each in self.client.state["RaidData"]["Locations"]
                      if each["Level"] == level and not each.get("Closed") and each["Strength"] == 1)
        self.client.act(
            "SendUnit", {
                "OwnerUserId": 1001, "TargetUserId": target, "TargetTypeId": 1, "IsFromUserContacts": 0,
                "TroopsPayload": {"Order": 1, "RobResources": 0, "Troops": {"CountByType": {str(TROOPER): troopers}}}
            })
        self.wait("30s")

    def last_report(self) -> dict[str, Any]:
        return next(each["Body"]["BattleResult"] for each in reversed(self.client.state["MessageData"]["Messages"])
                    if each["Body"].get("BattleResult"))

    def take_reward(self) -> int:
        """Claims the reward of the only open quest. Returns the id of the next quest, or 0."""
        done, = self.quests()
        self.assertEqual(done["StateId"], 9, done)
        self.client.act("CloseQuest", {"QuestId": done["QuestId"], "SelectableBonusesIds": []})
        return next((each["QuestId"] for each in self.quests()), 0)

    def quests(self) -> list[dict[str, Any]]:
        """Returns the open quests, without tournaments, achievements, the story and the quest for a name."""
        return [
            each for each in self.client.state["QuestData"]["OpenedStates"]
            if not {"Tournament", "ByStats", "ByServer"} & each["Completions"][0].keys() and each["QuestId"] != STORY
        ]

    def test_the_first_name_is_free(self) -> None:
        self.client.act("SetSectorNameForItem", {"Name": "Fort Mine", "BuyBlackMarketItem": 0})
        self.wait("1s")
        self.assertIn((84, 9),
                      [(each["QuestId"], each["StateId"]) for each in self.client.state["QuestData"]["OpenedStates"]])

    def test_whoever_goes_away_at_first_keeps_his_troops_and_gets_his_prizes(self) -> None:
        """Other players attack only after the beginner protection, and then only with small armies."""
        self.client.server = self.server = Server("--rate", "0", "--beginner", "--seed", "1")
        self.addCleanup(self.server.stop)
        self.client.sign_in()
        left = []
        for prizes in (1, 2, 3, 4):
            self.server.control("POST", "clock", {"Advance": "7d"})
            self.client.sign_in()
            self.assertEqual(len(self.client.state["DailyRewardData"]["PrizeReceivedDates"]), prizes)
            left.append(self.troopers())
        self.assertEqual([(each["TypeId"], each["Source"]) for each in self.client.state["EffectData"]["EffectItems"]],
                         [(14, 16)])
        self.assertEqual(left[0], 20)
        self.assertIn("Your beginner protection has ended", str(self.client.state["MessageData"]))
        self.assertTrue(10 < left[2] < 20, left)

    def test_small_talk_never_hides_an_unread_message(self) -> None:
        """The client's list shows only the last message of each player."""
        self.client.server = self.server = Server("--rate", "0", "--beginner", "--seed", "2")
        self.addCleanup(self.server.stop)
        self.client.sign_in()
        self.client.call("Alliance.AddRequest", {"AllianceId": 501})
        for _ in range(7):
            self.wait("1d")
        texts = [(message["Body"]["UserIdFrom"], message["Body"]["Text"])
                 for message in self.client.state["MessageData"]["Messages"]
                 if message["Body"]["TypeId"] == USER_MESSAGE]
        small_talk = [each for each in texts if "Your beginner protection has ended" not in each[1]]
        self.assertEqual(len(small_talk), len(texts) - 1, texts)
        self.assertEqual(len(small_talk), len(dict(small_talk)), texts)
        self.assertGreater(len(small_talk), 2)

    def test_the_alliance_that_invites_to_its_academy_takes_the_player(self) -> None:
        found = self.client.call("Alliance.FindAppropriateAlliances",
                                 {"FromPosition": 0, "Count": 1, "StrictSearch": 1})["AllianceSearchItems"]
        self.client.call("Alliance.JoinAcademy", {"AllianceId": found[0]["AllianceId"]})
        self.wait("1s")
        self.assertEqual(self.client.state["AllianceData"]["AllianceId"], 503)

    def test_tournaments_await_who_has_grown(self) -> None:
        state = read_user(self.server)
        state["GameData"]["Account"]["Level"] = 5
        replace_user(self.server, state)
        self.wait("1s")
        self.assertEqual([each["QuestId"] for each in self.client.state["QuestData"]["OpenedStates"]],
                         [50, 84, 40, 41, MONUMENT])

    def test_a_monument_asks_for_an_achievement(self) -> None:
        state = read_user(self.server)
        state["GameData"]["Account"]["Level"] = 5
        state["GameData"]["StatsData"]["InfantryTroopsBuilt"] = 99
        replace_user(self.server, state)
        self.wait("1s")
        with self.assertRaises(Fault):
            self.build(STATUE, 68)
        self.build(BARRACKS, 2)
        self.buy(TROOPER, TroopsInfo={"Count": 1})
        self.wait("10m")
        self.assertEqual(
            next(each["StateId"] for each in self.client.state["QuestData"]["OpenedStates"]
                 if each["QuestId"] == MONUMENT), 9)
        self.build(STATUE, 68)
        self.assertEqual(self.client.state["Sector"]["SectorScene"]["SceneObjects"][-1]["TypeId"], STATUE)

    def test_the_headquarters_come_with_a_scroll_for_the_first_general(self) -> None:
        state = read_user(self.server)
        state["GameData"]["Account"]["Level"] = 5
        replace_user(self.server, state)
        self.build(HEADQUARTERS, 2)
        self.assertEqual(self.client.state["GeneralsData"]["CompletedWizardPrototypes"], [350_000])
        self.client.act("BlackMarket.ActivateItem", {"TypeId": SCROLL, "Count": 1, "ActivateAll": 0})
        self.assertEqual(len(self.client.state["GeneralsData"]["GeneralCollection"]), 1)

    def test_one_quest_leads_on_to_the_next(self) -> None:
        self.build(BARRACKS, 2)
        self.raid(1, 15)
        self.assertEqual(self.take_reward(), 51)
        # The first locations of the story exist.
        self.assertIn(STORY, [each["QuestId"]
                              for each in self.client.state["QuestData"]["OpenedStates"]])
        self.build(URANIUM_MINE, 21)
        self.assertEqual(self.take_reward(), 52)
        self.buy(TROOPER, TroopsInfo={"Count": 10})
        self.wait("10m")
        self.assertEqual(self.take_reward(), 53)
        self.assertGreaterEqual(self.client.state["Account"]["Level"], 2)
        held = self.client.state["Sector"]["SectorScene"]["SceneObjects"][0]
        self.client.act(
            "Buy", {
                "SceneObject": {
                    "Id": held["Id"], "TypeId": COMMAND_CENTER, "BuildingInfo": {"Broken": 0}, "GraphicsInfo": place(1),
                    "ConstructionInfo": {"Level": 1, "IsDestruction": 0}
                }, "BuyInstantly": 0
            })
        self.wait("10m")
        self.assertEqual(self.take_reward(), 54)
        self.build(RESEARCH_CENTER, 5)
        self.assertEqual(self.take_reward(), 55)
        self.buy(TRAINING, TechnologyInfo={})
        self.wait("10m")
        self.assertEqual(self.take_reward(), 74)
        self.build(RADAR, 34)
        self.assertEqual(self.take_reward(), 88)
        self.build(TITANITE_SHAFT, 25)
        self.assertEqual(self.take_reward(), 73)
        self.buy(TROOPER, TroopsInfo={"Count": 15})
        self.wait("20m")
        self.assertEqual(self.take_reward(), 56)
        before = self.troopers()
        self.raid(2, before)
        self.wait("5m")
        self.assertGreater(self.troopers(), before * 0.7)
        self.assertEqual(self.take_reward(), 57)
        self.build(CONSULATE, 35)
        self.assertEqual(self.take_reward(), 59)
        self.client.call("Alliance.AddRequest", {"AllianceId": 501})
        self.wait("2m")
        self.assertEqual(self.take_reward(), 60)
        self.assertGreaterEqual(self.client.state["Account"]["Level"], 6)
        self.fight_together(20)
        self.assertEqual(self.take_reward(), 71)
        self.build(QUARTERS, 6)
        self.assertEqual(self.take_reward(), 75)
        self.build(HOSPITAL, 7)
        self.assertEqual(self.take_reward(), 72)
        self.buy(FURY, TroopsInfo={"Count": 10})
        self.wait("20m")
        self.assertEqual(self.take_reward(), 76)

    def test_a_weak_raid_location_is_worth_the_fallen_troops(self) -> None:
        for level, troopers in ((1, 20), (2, 42)):
            state = read_user(self.server)
            state["GameData"]["TroopsData"]["Troops"]["CountByType"][str(TROOPER)] = troopers
            replace_user(self.server, state)
            self.wait("1s")
            self.raid(level, troopers)
            report = self.last_report()
            loot = sum(report["RaidResult"]["ResourcesTaken"].values())
            fallen = report["TroopsLosses"]["CountByType"][str(TROOPER)]
            self.assertGreater(loot, 2 * fallen * TROOPER_PRICE, level)
            self.wait("5m")

    def test_the_winner_of_a_narrow_battle_keeps_somebody(self) -> None:
        self.raid(1, 3)
        report = self.last_report()
        self.assertEqual(report["AttackerWon"], 0)
        self.assertNotEqual(report["OpponentTroopsLosses"], report["OpponentTroopsInitial"])

    def test_earlier_victories_count_for_a_new_quest(self) -> None:
        state = read_user(self.server)
        state["GameData"]["RaidData"]["MaxWonLevel"] = 3
        quests = {each: {"QuestId": each, "PrototypeId": 1000 + each, "StateId": 5,
                         "Completions": [{"RaidLocation": {"MaxDemandedWonLocationLevel": level}}]}
                  for each, level in ((56, 2), (58, 3), (80, 5))}
        state["GameData"]["QuestData"]["OpenedStates"] += quests.values()
        replace_user(self.server, state)
        self.wait("1s")
        self.assertEqual([each["StateId"] for each in self.client.state["QuestData"]["OpenedStates"]
                          if each["QuestId"] in quests], [9, 9, 5])
        # The player hasn't reached the level of the last quest yet, but finds a weak location for it.
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"][str(TROOPER)] = 500
        replace_user(self.server, state)
        self.wait("1s")
        self.raid(5, 500)
        self.wait("1h")
        self.assertIn((80, 9),
                      [(each["QuestId"], each["StateId"]) for each in self.client.state["QuestData"]["OpenedStates"]])

    def troopers(self) -> int:
        return self.client.state["TroopsData"]["Troops"]["CountByType"][str(TROOPER)]

    def fight_together(self, troopers: int) -> None:
        """Joins the joint attack that an ally has scheduled."""
        attack, = self.client.call("GetAllianceCooperativeAttackData", {})["Attacks"]
        before = self.troopers()
        self.client.act(
            "JoinCooperativeAttack", {
                "InitiatorUserId": attack["InitiatorUserId"], "CooperativeAttackId": attack["AttackId"],
                "Troops": {"CountByType": {str(TROOPER): troopers}}
            })
        self.wait("1h")
        self.assertGreater(self.troopers(), before - troopers / 2)
