"""Tests the game over several days. Players must be able to use everything that is for sale, and get all daily
rewards."""

from __future__ import annotations

import json
import unittest
from typing import Any

from gameserver.fields import enum_value
from gameserver.records.enums import BlackMarketItemId
from tests.client import FOLDER, Fault, Server
from tests.player import Player, read_user, replace_user
from tests.test_economy import place

HEADQUARTERS, GEMS_LAB = 1001, 151
SCROLL, SMALL_GEMS, FIND, SCREW_WORKS, URANIUM_KIT = 17000, 401, 9001, 3, 2020
TROOPER, TROOPERS = 1, {"TypeId": 1, "Number": 10}

# Items that need something else: a construction, a march, a battle, a piece of equipment, a gem or finished quests.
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
        """The player is rich and has the level that opens all these features."""
        self.server = Server("--rate", "0", *self.arguments)
        self.addCleanup(self.server.stop)
        self.client = Player(self.server)
        self.client.sign_in()
        state = read_user(self.server)
        state["GameData"]["Account"]["Level"] = max(state["GameData"]["Account"]["Level"], 6)
        replace_user(self.server, state)
        self.server.control("POST", "give", {"GoldMoney": 100_000, "BlackCrystals": 100_000})
        self.client.refresh(IsForceRefresh=1)

    def wait(self, time: str) -> dict[str, Any]:
        self.server.control("POST", "clock", {"Advance": time})
        return self.client.whole_state()

    def build(self, type_id: int, slot: int) -> None:
        if not any(each["TypeId"] == type_id for each in self.client.state["Sector"]["SectorScene"]["SceneObjects"]):
            self.client.act(
                "Buy", {
                    "SceneObject": {
                        "Id": -1, "TypeId": type_id, "GraphicsInfo": place(slot), "BuildingInfo": {"Broken": 0}
                    }, "BuyInstantly": 0
                })
            self.wait("20m")

    def buy(self, item: int, count: int = 1) -> None:
        self.client.act("BlackMarket.BuyItem", {"TypeId": item, "Count": count, "Activate": 0})

    def use(self, item: int) -> dict[str, Any]:
        return self.client.act("BlackMarket.ActivateItem", {"TypeId": item, "Count": 1, "ActivateAll": 0})["Value"]

    def test_what_the_market_sells_can_be_used(self) -> None:
        with open(f"{FOLDER}/configuration.json", encoding="utf-8") as file:
            items = [item | {"Id": enum_value(BlackMarketItemId, item["Id"])}
                     for item in json.load(file)["BlackMarketData"]["Items"]
                     if "Price" in item and not item.get("SaleProhibited") and item["Id"] != KEY_FOR_GEMS.name
                     and not any(part in item for part in USED_ELSEWHERE)]
        for item in items:
            with self.subTest(item["Name"]):
                self.buy(item["Id"])
                if "EffectData" in item:
                    self.client.act("EffectManager.ActivateEffectItem", {"TypeId": item["Id"], "TargetUserId": 1001})
                else:
                    self.use(item["Id"])

    def test_what_heroes_need_has_its_place(self) -> None:
        """Tests scrolls and generals, gems, equipment and outposts, from the purchase to the use."""
        self.build(HEADQUARTERS, 5)
        self.build(GEMS_LAB, 6)

        self.buy(SCROLL)
        general = self.use(SCROLL)["GeneralScrollActivationResult"]["GeneralInfo"]
        active = self.client.whole_state()["GeneralsData"]["CurrentActiveGenerals"]
        self.client.act("ActivateGeneral",
                        {"GeneralToActivate": general["Id"], **({"GeneralToDeactivate": active[0]} if active else {})})
        self.client.act(
            "SendGeneralToMonster",
            {"GeneralId": general["Id"], "MonsterId": self.client.whole_state()["MonstersData"]["Monsters"][0]["Id"]})

        self.buy(SMALL_GEMS)
        gem, held = self.use(SMALL_GEMS)["ChestActivationResult"]["Gems"][0], self.client.whole_state()["GemData"]
        self.buy(KEY_FOR_GEMS)
        free = next(slot for slot in range(1, 7) if slot not in held["ActivatedSlots"])
        self.client.act("BuyGemSlot", {"SlotId": free})
        if all(each["TypeId"] != gem["TypeId"] for each in held["ActiveGems"]):
            self.client.act("ActivateGem", {"GemId": gem["Id"], "SlotId": free})

        self.buy(FIND)
        found = max(self.client.whole_state()["InventoryData"]["InventoryItemsById"].values(),
                    key=lambda item: item["Id"])
        self.client.act("UnsealInventoryItem", {"InventoryItemId": found["Id"]})
        self.client.act("MoveInventoryItemToActiveSlot", {"InventoryItemId": found["Id"], "TargetInventorySlotId": 2})

        held = self.client.whole_state()["ExternalSlotsData"]
        if not held["BuildingsData"]["Buildings"]:
            self.client.act("ConstructExternalBuilding", {"TypeId": SCREW_WORKS, "MapPos": {"X": 121, "Y": 79}})
            self.wait("20m")
        works = next(each for each in self.wait("30m")["ExternalSlotsData"]["BuildingsData"]["Buildings"]
                     if each["TypeId"] == SCREW_WORKS)
        self.client.act("CollectPrizes", {"Id": works["Id"]})

    def test_each_day_brings_what_it_should(self) -> None:
        """Plays on each day of two weeks."""
        self.client.act("PeriodicQuestManager.Refresh")
        before = self.client.state
        for day in range(1, 15):
            while True:  # Buys troops until the daily limit.
                try:
                    self.client.act("BlackMarket.Buy", TROOPERS)
                except Fault:
                    break
            self.buy(URANIUM_KIT)
            self.server.control("POST", "clock", {"Advance": "1d"})
            answer = self.client.sign_in()["SignInResult"]
            state = self.client.state
            self.assertTrue(answer["FirstSignInToday"])
            self.assertFalse(state["CommonData"].get("BoughtResourceKitIds"))
            self.client.act("BlackMarket.Buy", TROOPERS)
            with self.subTest(day=day):
                calendar = state["LoyaltyProgramData"]
                self.assertTrue(calendar["DaysWithPrize"][calendar["CurrentLoyaltyProgramDay"] - 1])
                self.client.act("LoyalityProgramManager.GiveLoyalityProgramPrize",
                                {"Days": [calendar["CurrentLoyaltyProgramDay"]]})
                former = before["VipData"]
                self.assertEqual(state["VipData"]["DaysInSeries"], former["DaysInSeries"] + 1)
                # The server has announced this number.
                self.assertEqual(state["VipData"].get("VipPoints", 0),
                                 former.get("VipPoints", 0) + former["VipPointsToAddNext"])
                self.assertEqual(sum(state["TreasureData"]["UserBoxesQuantity"].values()), 4)
                prizes = state.get("DailyRewardData", {"PrizeReceivedDates": []})["PrizeReceivedDates"]
                self.assertEqual(len(prizes), min(day, self.prizes_for_beginners))
                self.client.act("PeriodicQuestManager.Refresh")
                self.assertTrue(
                    {30, 31, 32, 33} <= {quest["QuestId"] for quest in self.client.state["QuestData"]["OpenedStates"]})
            before = state

    def test_prizes_nobody_has_claimed_wait_for_room_in_the_stores(self) -> None:
        state = read_user(self.server)
        state["GameData"]["LoyaltyProgramData"] = {
            "CurrentLoyaltyProgramDay": 16, "DaysWithPrize": [0, 0, 0, 0, 0, 1, *[0] * 10]
        }  # The unclaimed reward is 2,000 uranium.
        replace_user(self.server, state)

        def packs() -> int:
            return self.client.state.get("BlackMarketData", {}).get("BoxesItems", {}).get(str(URANIUM_KIT),
                                                                                          {"Count": 0})["Count"]

        self.client.sign_in()
        before = packs()
        self.server.control("POST", "clock", {"Advance": "1d"})
        self.client.sign_in()
        # The finished quests of the day bring 1,500 and 1,000 uranium. That makes three packs of 1,000.
        of_quests = 3 * ("--beginner" not in self.arguments)
        self.assertEqual(packs(), before + 2 + of_quests)

    def test_a_quest_about_today_comes_each_day(self) -> None:
        if "--beginner" in self.arguments:
            self.skipTest("he can't train them yet")

        def todays() -> dict[str, Any] | None:
            return next(
                (each for each in self.client.whole_state()["QuestData"]["OpenedStates"] if each["QuestId"] == 8), None)

        for is_claimed_late in (False, True, False):
            state = read_user(self.server)
            next(each for each in state["GameData"]["QuestData"]["OpenedStates"] if each["QuestId"] == 8)["StateId"] = 9
            replace_user(self.server, state)
            if is_claimed_late:
                self.wait("1d")
                self.client.act("CloseQuest", {"QuestId": 8})
            else:
                self.client.act("CloseQuest", {"QuestId": 8})
                self.assertIsNone(todays())
                self.wait("1d")
            self.assertEqual((todays()["StateId"], todays()["TimeDeadline"] % 86_400_000), (5, 0))

    def test_a_quest_about_today_that_is_done_in_time_waits_for_who_is_away(self) -> None:
        if "--beginner" in self.arguments:
            self.skipTest("he can't train them yet")
        self.server.control("POST", "give", {"Money": 5000, "Titanite": 5000, "Uranium": 5000})
        self.client.act("Buy", {"SceneObject": {"Id": -1, "TypeId": 3, "TroopsInfo": {"Count": 10}}, "BuyInstantly": 0})
        self.server.control("POST", "clock", {"Advance": "1d"})
        gold = self.client.whole_state()["Account"]["Resources"]["GoldMoney"]
        self.client.act("TryCompleteQuest", {"Code": 0, "Param": 0})
        self.client.act("CloseQuest", {"QuestId": 8})
        self.assertEqual(self.client.whole_state()["Account"]["Resources"]["GoldMoney"], gold + 5)

    def test_special_quests_of_the_day_begin_anew_at_midnight(self) -> None:
        for _ in range(2):
            self.client.act("PeriodicQuestManager.Refresh")
            state = read_user(self.server)
            next(each for each in state["GameData"]["QuestData"]["OpenedStates"]
                 if each["QuestId"] == 30)["Completions"][0]["Periodic"]["CurrentPoints"] = 10
            replace_user(self.server, state)
            self.server.control("POST", "clock", {"Time": "today+1d"})
            self.client.act("PeriodicQuestManager.Refresh")
            quest = next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"]
                         if each["QuestId"] == 30)
            self.assertFalse(quest["Completions"][0]["Periodic"].get("CurrentPoints"))

    def test_the_pack_of_a_day_is_paid_in_full_at_midnight(self) -> None:
        """Any two finished quests are enough."""
        self.client.act("PeriodicQuestManager.Refresh")
        self.server.control("POST", "clock", {"Time": "today+1d"})
        self.client.act("PeriodicQuestManager.Refresh")
        state = read_user(self.server)
        special = [
            each for each in state["GameData"]["QuestData"]["OpenedStates"] if each.get("PeriodicQuestGroupId") == 1
        ]
        for quest in special[0], special[-1]:  # one of each day, and one that changes daily
            quest["Completions"][0]["Periodic"]["CurrentPoints"] = quest["Completions"][0]["Periodic"]["QuestData"][
                "NeedCollectPoints"]
        replace_user(self.server, state)
        gold = state["GameData"]["Account"]["Resources"]["GoldMoney"]
        self.assertEqual(self.wait("25h")["Account"]["Resources"]["GoldMoney"], gold + 20)

    def test_what_is_finished_after_midnight_counts_for_the_new_day(self) -> None:
        """This also holds if the client asks only at noon."""
        if "--beginner" in self.arguments:
            self.skipTest("he can't train them yet")
        self.client.act("PeriodicQuestManager.Refresh")
        self.server.control("POST", "clock", {"Time": "today+1d"})
        self.client.act("PeriodicQuestManager.Refresh")
        self.server.control("POST", "clock", {"Advance": "23h59m"})
        self.client.act("Buy",
                        {"SceneObject": {"Id": -1, "TypeId": TROOPER, "TroopsInfo": {"Count": 10}}, "BuyInstantly": 0})
        self.wait("12h")
        self.client.act("PeriodicQuestManager.Refresh")
        quest = next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"] if each["QuestId"] == 30)
        self.assertGreater(quest["Completions"][0]["Periodic"].get("CurrentPoints", 0), 5)

    def test_a_saved_game_goes_on_without_a_pack_of_quests_that_is_gone(self) -> None:
        self.client.act("PeriodicQuestManager.Refresh")
        state = read_user(self.server)
        packs = state["GameData"]["QuestData"]["PeriodicData"]["Groups"]
        packs.append(packs[0] | {"GroupId": 9})
        replace_user(self.server, state)
        self.assertEqual([pack["GroupId"] for pack in self.wait("2d")["QuestData"]["PeriodicData"]["Groups"]],
                         [1, 2, 3])

    def test_who_plays_on_past_midnight_misses_no_day(self) -> None:
        """Unclaimed rewards aren't lost either when the calendar begins again."""
        former = self.client.state
        gold = former["Account"]["Resources"]["GoldMoney"]
        for day in range(1, 17):
            self.server.control("POST", "clock", {"Advance": "1d"})
            if day % 2:
                self.client.act("DailyReward.TrackNewDay")
                self.client.refresh(IsForceRefresh=1)
            else:
                self.client.sign_in()
            state = self.client.state
            self.assertEqual(state["VipData"]["DaysInSeries"], former.get("VipData", {"DaysInSeries": 0})["DaysInSeries"] + day)
            self.assertEqual(
                state["LoyaltyProgramData"]["CurrentLoyaltyProgramDay"],
                (former.get("LoyaltyProgramData", {"CurrentLoyaltyProgramDay": 0})["CurrentLoyaltyProgramDay"] + day - 1) % 16 + 1)
        self.client.act("DailyReward.TrackNewDay")
        self.assertEqual(self.client.whole_state()["VipData"]["DaysInSeries"], state["VipData"]["DaysInSeries"])
        self.server.control("POST", "clock", {"Advance": "1d"})
        self.client.sign_in()
        self.assertGreaterEqual(self.client.state["Account"]["Resources"]["GoldMoney"], gold + 160)


class BeginnerTest(GrownPlayerTest):
    arguments = ("--beginner",)
    prizes_for_beginners = 6
