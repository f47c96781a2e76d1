"""What a player has of the game over days: what is sold can be used, and what comes or counts by the day does so."""

from __future__ import annotations

import json
import unittest
from typing import Any

from gameserver.fields import enum_value
from gameserver.records.enums import BlackMarketItemId
from tests.client import FOLDER, Client, Fault, Server
from tests.test_economy import place

HEADQUARTERS, GEMS_LAB = 1001, 151
SCROLL, SMALL_GEMS, FIND, SCREW_WORKS, URANIUM_KIT = 17000, 401, 9001, 3, 2020
TROOPER, TROOPERS = 1, {"i": 1, "n": 10}

# What these items do they do where something is going on: a construction, a march, a fight, a find, a gem, quests that
# are done.
USED_ELSEWHERE = (
    "BoostData", "InventoryKeyData", "InventoryItemData", "GemRemovalData", "UpdateSectorData", "SectorTeleportData",
    "CancelUnitData", "BoostTowerUpgradeData", "CoopAttackSlotOpeningData", "CoopAttackOffenceBonusData",
    "DiscardSkillsData", "AllianceCityTeleportData", "ResetDaily",
    "RedistributeTroopsTierUpgradePointsData", "GeneralSkillImprovementData", "GeneralReviveBoostData", "PackData",
    "PeriodicQuestData")
KEY_FOR_GEMS = BlackMarketItemId.SlotActivator


class GrownPlayerTest(unittest.TestCase):
    arguments: tuple[str, ...] = ()
    prizes_for_beginners = 0

    def setUp(self) -> None:
        """At the level where all of this has opened, and rich."""
        self.server = Server("--rate", "0", *self.arguments)
        self.addCleanup(self.server.stop)
        self.client = Client(self.server)
        self.client.sign_in()
        state = self.server.control("GET", "state.wire")
        state["g"]["a"]["l"] = max(state["g"]["a"]["l"], 6)
        self.server.control("POST", "state.wire", state)
        self.server.control("POST", "give", {"GoldMoney": 100_000, "BlackCrystals": 100_000})
        self.client.refresh(j=1)

    def wait(self, time: str) -> dict[str, Any]:
        self.server.control("POST", "clock", {"Advance": time})
        return self.client.refresh(j=1)["g"]

    def build(self, type_id: int, slot: int) -> None:
        if not any(each["t"] == type_id for each in self.client.state["sd"]["s"]["o"]):
            self.client.act("Buy", {"o": {"i": -1, "t": type_id, "gi": place(slot), "bi": {"b": 0}}, "n": 0})
            self.wait("20m")

    def buy(self, item: int, count: int = 1) -> None:
        self.client.act("BlackMarket.BuyItem", {"i": item, "c": count, "b": 0})

    def use(self, item: int) -> dict[str, Any]:
        return self.client.act("BlackMarket.ActivateItem", {"i": item, "c": 1, "l": 0})["o"]

    def test_what_the_market_sells_can_be_used(self) -> None:
        with open(f"{FOLDER}/configuration.json", encoding="utf-8") as file:
            items = [item | {"Id": enum_value(BlackMarketItemId, item["Id"])}
                     for item in json.load(file)["BlackMarketData"]["Items"]
                     if "Price" in item and item["Id"] != KEY_FOR_GEMS.name
                     and not any(part in item for part in USED_ELSEWHERE)]
        for item in items:
            with self.subTest(item["Name"]):
                self.buy(item["Id"])
                if "EffectData" in item:
                    self.client.act("EffectManager.ActivateEffectItem", {"i": item["Id"], "t": 1001})
                else:
                    self.use(item["Id"])

    def test_what_heroes_need_has_its_place(self) -> None:
        """From the scroll to the general who guards the base, and likewise for gems, finds and places outside."""
        self.build(HEADQUARTERS, 5)
        self.build(GEMS_LAB, 6)

        self.buy(SCROLL)
        general = self.use(SCROLL)["g"]["g"]
        active = self.client.refresh(j=1)["g"]["grd"]["a"]
        self.client.act("ActivateGeneral", {"i": general["i"], **({"d": active[0]} if active else {})})
        self.client.act("SendGeneralToMonster",
                        {"g": general["i"], "m": self.client.refresh(j=1)["g"]["umd"]["m"][0]["i"]})

        self.buy(SMALL_GEMS)
        gem, held = self.use(SMALL_GEMS)["c"]["g"][0], self.client.refresh(j=1)["g"]["ed"]
        self.buy(KEY_FOR_GEMS)
        free = next(slot for slot in range(1, 7) if slot not in held["l"])
        self.client.act("BuyGemSlot", {"i": free})
        if all(each["t"] != gem["t"] for each in held["a"]):
            self.client.act("ActivateGem", {"g": gem["i"], "s": free})

        self.buy(FIND)
        found = max(self.client.refresh(j=1)["g"]["vn"]["r"].values(), key=lambda item: item["i"])
        self.client.act("UnsealInventoryItem", {"i": found["i"]})
        self.client.act("MoveInventoryItemToActiveSlot", {"i": found["i"], "s": 2})

        held = self.client.refresh(j=1)["g"]["ebd"]
        if not held["b"]["b"]:
            self.client.act("ConstructExternalBuilding", {"i": SCREW_WORKS, "m": {"x": 121, "y": 79}})
            self.wait("20m")
        works = next(each for each in self.wait("30m")["ebd"]["b"]["b"] if each["t"] == SCREW_WORKS)
        self.client.act("CollectPrizes", {"i": works["i"]})

    def test_each_day_brings_what_it_should(self) -> None:
        """Two weeks, every day of them."""
        self.client.act("PeriodicQuestManager.Refresh")
        before = self.client.state
        for day in range(1, 15):
            while True:  # as often as the day allows
                try:
                    self.client.act("BlackMarket.Buy", TROOPERS)
                except Fault:
                    break
            self.buy(URANIUM_KIT)
            self.server.control("POST", "clock", {"Advance": "1d"})
            answer = self.client.sign_in()["l"]
            state = self.client.state
            self.assertTrue(answer["g"])
            self.assertFalse(state["cd"].get("y"))
            self.client.act("BlackMarket.Buy", TROOPERS)
            with self.subTest(day=day):
                calendar = state["lp"]
                self.assertTrue(calendar["p"][calendar["d"] - 1])
                self.client.act("LoyalityProgramManager.GiveLoyalityProgramPrize", {"d": [calendar["d"]]})
                former = before["vd"]
                self.assertEqual(state["vd"]["d"], former["d"] + 1)
                self.assertEqual(state["vd"].get("p", 0), former.get("p", 0) + former["t"])  # as promised
                self.assertEqual(sum(state["bd"]["u"].values()), 4)
                prizes = state.get("ar", {"d": []})["d"]
                self.assertEqual(len(prizes), min(day, self.prizes_for_beginners))
                self.client.act("PeriodicQuestManager.Refresh")
                self.assertTrue({30, 31, 32, 33} <= {quest["l"] for quest in self.client.state["qd"]["q"]})
            before = state

    def test_prizes_nobody_has_claimed_wait_for_room_in_the_stores(self) -> None:
        state = self.server.control("GET", "state.wire")
        state["g"]["lp"] = {"d": 16, "p": [0, 0, 0, 0, 0, 1, *[0] * 10]}  # 2,000 uranium
        self.server.control("POST", "state.wire", state)

        def packs() -> int:
            return self.client.state.get("bm", {}).get("bmi", {}).get(str(URANIUM_KIT), {"c": 0})["c"]

        self.client.sign_in()
        before = packs()
        self.server.control("POST", "clock", {"Advance": "1d"})
        self.client.sign_in()
        of_quests = 2 * ("--beginner" not in self.arguments)  # of the day, which are done and bring 1,500 and 1,000
        self.assertEqual(packs(), before + 2 + of_quests)

    def test_a_quest_about_today_comes_each_day(self) -> None:
        if "--beginner" in self.arguments:
            self.skipTest("he can't train them yet")

        def todays() -> dict[str, Any] | None:
            return next((each for each in self.client.refresh(j=1)["g"]["qd"]["q"] if each["l"] == 8), None)

        for is_claimed_late in (False, True, False):
            state = self.server.control("GET", "state.wire")
            next(each for each in state["g"]["qd"]["q"] if each["l"] == 8)["s"] = 9
            self.server.control("POST", "state.wire", state)
            if is_claimed_late:
                self.wait("1d")
                self.client.act("CloseQuest", {"i": 8})
            else:
                self.client.act("CloseQuest", {"i": 8})
                self.assertIsNone(todays())
                self.wait("1d")
            self.assertEqual((todays()["s"], todays()["d"] % 86_400_000), (5, 0))

    def test_a_quest_about_today_that_is_done_in_time_waits_for_who_is_away(self) -> None:
        if "--beginner" in self.arguments:
            self.skipTest("he can't train them yet")
        self.server.control("POST", "give", {"Money": 5000, "Titanite": 5000, "Uranium": 5000})
        self.client.act("Buy", {"o": {"i": -1, "t": 2, "ti": {"c": 10}}, "n": 0})
        self.server.control("POST", "clock", {"Advance": "1d"})
        gold = self.client.refresh(j=1)["g"]["a"]["r"]["g"]
        self.client.act("TryCompleteQuest", {"c": 0, "p": 0})
        self.client.act("CloseQuest", {"i": 8})
        self.assertEqual(self.client.refresh(j=1)["g"]["a"]["r"]["g"], gold + 5)

    def test_special_quests_of_the_day_begin_anew_at_midnight(self) -> None:
        for _ in range(2):
            self.client.act("PeriodicQuestManager.Refresh")
            state = self.server.control("GET", "state.wire")
            next(each for each in state["g"]["qd"]["q"] if each["l"] == 30)["c"][0]["pq"]["b"] = 10
            self.server.control("POST", "state.wire", state)
            self.server.control("POST", "clock", {"Time": "today+1d"})
            self.client.act("PeriodicQuestManager.Refresh")
            quest = next(each for each in self.client.refresh(j=1)["g"]["qd"]["q"] if each["l"] == 30)
            self.assertFalse(quest["c"][0]["pq"].get("b"))

    def test_the_pack_of_a_day_is_paid_in_full_at_midnight(self) -> None:
        """Whichever two of its quests are done."""
        self.client.act("PeriodicQuestManager.Refresh")
        self.server.control("POST", "clock", {"Time": "today+1d"})
        self.client.act("PeriodicQuestManager.Refresh")
        state = self.server.control("GET", "state.wire")
        special = [each for each in state["g"]["qd"]["q"] if each.get("pg") == 1]
        for quest in special[0], special[-1]:  # one that comes each day, and the one in turn
            quest["c"][0]["pq"]["b"] = quest["c"][0]["pq"]["q"]["c"]
        self.server.control("POST", "state.wire", state)
        gold = state["g"]["a"]["r"]["g"]
        self.assertEqual(self.wait("25h")["a"]["r"]["g"], gold + 20)

    def test_what_is_finished_after_midnight_counts_for_the_new_day(self) -> None:
        """Also when nobody looks before noon."""
        if "--beginner" in self.arguments:
            self.skipTest("he can't train them yet")
        self.client.act("PeriodicQuestManager.Refresh")
        self.server.control("POST", "clock", {"Time": "today+1d"})
        self.client.act("PeriodicQuestManager.Refresh")
        self.server.control("POST", "clock", {"Advance": "23h59m"})
        self.client.act("Buy", {"o": {"i": -1, "t": TROOPER, "ti": {"c": 10}}, "n": 0})
        self.wait("12h")
        self.client.act("PeriodicQuestManager.Refresh")
        quest = next(each for each in self.client.refresh(j=1)["g"]["qd"]["q"] if each["l"] == 30)
        self.assertGreater(quest["c"][0]["pq"].get("b", 0), 5)

    def test_a_saved_game_goes_on_without_a_pack_of_quests_that_is_gone(self) -> None:
        self.client.act("PeriodicQuestManager.Refresh")
        state = self.server.control("GET", "state.wire")
        packs = state["g"]["qd"]["p"]["g"]
        packs.append(packs[0] | {"g": 9})
        self.server.control("POST", "state.wire", state)
        self.assertEqual([pack["g"] for pack in self.wait("2d")["qd"]["p"]["g"]], [1, 2, 3])

    def test_who_plays_on_past_midnight_misses_no_day(self) -> None:
        """Nor a prize that still waits when the calendar begins anew."""
        former = self.client.state
        gold = former["a"]["r"]["g"]
        for day in range(1, 17):
            self.server.control("POST", "clock", {"Advance": "1d"})
            if day % 2:
                self.client.act("DailyReward.TrackNewDay")
                self.client.refresh(j=1)
            else:
                self.client.sign_in()
            state = self.client.state
            self.assertEqual(state["vd"]["d"], former.get("vd", {"d": 0})["d"] + day)
            self.assertEqual(state["lp"]["d"], (former.get("lp", {"d": 0})["d"] + day - 1) % 16 + 1)
        self.client.act("DailyReward.TrackNewDay")
        self.assertEqual(self.client.refresh(j=1)["g"]["vd"]["d"], state["vd"]["d"])
        self.server.control("POST", "clock", {"Advance": "1d"})
        self.client.sign_in()
        self.assertGreaterEqual(self.client.state["a"]["r"]["g"], gold + 160)


class BeginnerTest(GrownPlayerTest):
    arguments = ("--beginner",)
    prizes_for_beginners = 6
