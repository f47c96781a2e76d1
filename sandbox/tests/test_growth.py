"""How the player and his alliance grow."""

from __future__ import annotations

import json
import os
import tempfile
import unittest
from datetime import datetime, timedelta
from typing import Any, Iterator

import gameserver.commands  # all records that a world may have
from gameserver.alliance.alliances import join
from gameserver.alliance.joint_attacks import alliance_attacks
from gameserver.army.armies import troops_of
from gameserver.clock import Clock
from gameserver.configuration import amounts
from gameserver.fields import enum_value
from gameserver.map.deposits import full_at, load_from_deposit, possible_load
from gameserver.notes import location_note
from gameserver.opening import open_game
from gameserver.quests.tournaments import Deed, add_score
from gameserver.records.enums import AllianceMemberRankId, ObjectTypeId
from gameserver.records.player import ConstructionObjInfo, TroopsPayload, Unit
from gameserver.simulation import normalize
from gameserver.world import World
from tests.client import FOLDER, WORLD, Fault, resources
from tests.test_server import SignedInTestCase

DAY_MS = 86_400_000


class GrowthTest(SignedInTestCase):
    def held(self, kind: str) -> float:
        return self.state()["Account"]["Resources"][kind]

    def test_a_general_grows_on_another(self) -> None:
        self.client.act("FeedGeneral", {"p": 1, "v": [4]})
        generals = {general["Id"]: general for general in self.state()["GeneralsData"]["GeneralCollection"]}
        self.assertNotIn(4, generals)
        self.assertGreater((generals[1]["Level"], generals[1]["Experience"]), (2, 40))
        with self.assertRaises(Fault):
            self.client.act("FeedGeneral", {"p": 1, "v": [4]})

    def test_the_last_level_of_a_rank_brings_topazes_while_there_is_an_event_for_it(self) -> None:
        for wait, topazes in (("0s", 5), ("5d", 0)):
            with self.subTest(wait):
                self.server.stop()
                self.server = self.start()
                self.client = type(self.client)(self.server)
                self.advance(wait)
                events = self.client.sign_in()["l"]["age"]
                self.client.act("FeedGeneral", {"p": 1, "v": [3, 4]})
                self.assertEqual((self.held("Topazes"), len(events)), (topazes, topazes > 0))

    def test_the_dragon_can_help_himself(self) -> None:
        state = self.server.control("GET", "state.wire")
        state["g"]["dr"] |= {"p": 900, "m": 6, "h": 9, "a": [{"t": kind, "c": {"l": 2, "d": 0}} for kind in (3, 7, 8, 9)],
                             "d": {"j": 90, "r": 90, "o": 90}}
        self.server.control("POST", "state.wire", state)
        self.client.refresh()

        def dragon() -> dict[str, Any]:
            return self.state()["DragonData"]

        def time_left(end: str) -> timedelta:
            return datetime.fromisoformat(end) - datetime.fromisoformat(self.state()["NormalizationTime"])

        def learning() -> timedelta:
            return time_left(dragon()["Abilities"][-1]["ConstructionInfo"]["ConstructionFinishTime"])

        self.client.act("Dragon.ImproveAbility", {"i": 10, "b": 0})
        self.assertEqual(learning(), timedelta(hours=2))
        with self.assertRaises(Fault):  # one at a time
            self.client.act("Dragon.ImproveAbility", {"i": 10, "b": 0})
        self.client.act("Dragon.SaveAbilities", {"i": [3, 7, 8, 9]})
        self.client.act("Dragon.ActivateAbilities")
        self.assertEqual(learning(), timedelta(hours=2) / 1.5)
        self.client.refresh(hm=5)
        self.client.act("Dragon.RefreshMonster")
        self.assertEqual((dragon()["MonsterMaxHealth"], sum(hit["Damage"] for hit in dragon()["MonsterHitsList"])), (140, 140))
        self.client.refresh(hm=4)
        self.client.act("Dragon.RefreshMonster")
        self.assertEqual(time_left(dragon()["HitsRefreshTime"]), timedelta(hours=1.5))
        self.advance("3h")
        self.client.refresh()
        self.assertEqual(dragon()["SelectedAbilitiesLevelById"], {"7": 2, "8": 2, "9": 2, "10": 1})
        learned = self.client.act("Dragon.ImproveAbility", {"i": 1, "b": 1})["o"]["s"]
        self.assertEqual((learned["c"].get("l", 0), dragon()["Abilities"][-1]["ConstructionInfo"]["Level"]), (0, 1))

    def test_others_wear_what_is_theirs(self) -> None:
        def worn(user_id: int) -> list[tuple[int, int]]:
            items = self.client.call("VisitUser3", {"v": 1001, "i": user_id})["g"]["vn"]["r"]
            return [(item["t"], item["c"]["l"]) for item in items.values()]

        before = worn(1002)
        self.assertNotEqual(before, worn(1003))
        self.client.act("MoveInventoryItemFromActiveSlot", {"i": 1, "s": 14})
        self.assertEqual(worn(1002), before)

    def test_each_kind_of_chest_has_its_key(self) -> None:
        self.server.control("POST", "give", {"GoldMoney": 1000})
        for pack, key in (9011, "2504"), (9031, "2510"), (9010, "2503"), (9002, "2502"):
            self.client.act("BlackMarket.BuyItem", {"i": pack, "c": 1, "b": 0})
            found = max(int(each) for each in self.state()["InventoryData"]["InventoryItemsById"])
            self.client.act("UnsealInventoryItem", {"i": found})
            self.client.act("RemoveInventoryItem", {"i": found})  # there is room for one
            self.assertNotIn(key, self.boxes())

    def test_quests_ask_for_deeds_of_many_kinds(self) -> None:
        """Some look at what the player has done before, as he might not be able to do it again."""
        self.client.act("BlackMarket.BuyItem", {"i": 2090, "c": 1, "b": 0})
        state = self.server.control("GET", "state.wire")
        wanted = {201: {"eb": {"i": 0, "l": 1, "r": 1}}, 202: {"m": {"i": 3, "l": 1}}, 203: {"gm": {"m": 2}},
                  204: {"gr": {"a": 3, "v": 1}}, 206: {"j": {"r": 1}}, 207: {"h": {"i": [2090], "a": 0}}}
        for quest_id, condition in wanted.items():
            state["g"]["qd"]["q"].append({"l": quest_id, "i": 879 + quest_id, "s": 5, "c": [{"s": 0, **condition}]})
        self.server.control("POST", "state.wire", state)

        def done() -> set[int]:
            return {quest["l"] for quest in self.client.refresh(j=1)["g"]["qd"]["q"] if quest["l"] in wanted and quest["s"] == 9}

        before = done()
        self.assertEqual(before, {201, 202, 207})
        self.client.act("BlackMarket.BuyItem", {"i": 17003, "c": 1, "b": 0})
        self.client.act("ImproveGeneralSkill", {"g": 1, "i": 17003})
        self.assertEqual(done() - before, {204})

    def test_whoever_brings_troops_they_count(self) -> None:
        def points() -> dict[int, int]:
            return {each["l"]: each["c"][0]["pq"].get("b", 0) for each in self.client.refresh(j=1)["g"]["qd"]["q"]
                    if each["l"] in (30, 47)}

        state = self.server.control("GET", "state.wire")
        state["g"]["qd"]["q"] = [{"l": each, "i": kind, "s": 5, "c": [{"pq": {"q": {"p": kind, "c": 999}}}]}
                                 for each, kind in ((30, 300001), (47, 300033))]
        self.server.control("POST", "state.wire", state)
        self.client.act("BlackMarket.Buy", {"i": 1, "n": 10})
        self.assertEqual(points(), {30: 10, 47: 10})
        trained = {"o": {"i": 0, "t": 1, "ti": {"c": 5}}}
        self.client.act("Buy", {**trained, "n": 1})
        self.assertEqual(points(), {30: 15, 47: 15})
        self.client.act("Buy", {**trained, "n": 0})
        self.assertEqual(points(), {30: 15, 47: 20})
        self.advance("10m")
        self.assertEqual(points()[47], 20)
        self.assertGreaterEqual(points()[30], 20)  # others are in training, too

    def test_special_quests_help_with_what_the_hero_wears(self) -> None:
        """Each day another one; the prize of grinding is to grind at once."""
        self.advance("5d")
        self.client.act("PeriodicQuestManager.Refresh")
        self.client.act("UpgradeInventoryItem", {"i": 4})
        self.advance("1h")
        self.client.refresh()
        self.client.act("CloseQuest", {"i": 37})
        for item_id in (1, 2):
            state = self.server.control("GET", "state.wire")
            state["g"]["vn"] |= {"d": 900}
            self.server.control("POST", "state.wire", state)
            self.client.refresh()
            self.client.act("UpgradeInventoryItem", {"i": item_id})
            self.advance("1h")
        items = self.state()["InventoryData"]["InventoryItemsById"]
        self.assertEqual([items[each]["ConstructionInfo"]["Level"] for each in ("1", "2")], [2, 1])  # it helps once
        self.client.act("PowderInventoryItem", {"i": 1})
        self.advance("1h")
        self.client.refresh()
        self.client.act("CloseQuest", {"i": 36})
        self.client.act("PowderInventoryItem", {"i": 2})
        self.assertNotIn("2", self.state()["InventoryData"]["InventoryItemsById"])
        effect, = (each["ActiveState"]["UsageLeft"] for each in self.state()["EffectData"]["EffectItems"] if each["TypeId"] == 46)
        self.assertEqual(effect, 2)

    def test_vip_brings_generals_to_monsters_sooner(self) -> None:
        state = self.server.control("GET", "state.wire")
        for level, minutes in (0, 10), (4, 8):
            state["g"]["vd"] = {"l": level, "a": {"s": state["g"]["t"], "e": state["g"]["t"] + 86_400_000}}
            self.server.control("POST", "state.wire", state)
            self.client.refresh()
            way = self.client.act("SendGeneralToMonster", {"g": 3, "m": 1})["o"]["sf"]
            self.assertEqual((way["a"] - way["d"]) / 60_000, minutes)

    def test_monsters_fall_by_the_blows_of_generals(self) -> None:
        self.client.act("SendGeneralToMonster", {"g": 3, "m": 1})
        self.advance("11m")
        monster, = self.state()["MonstersData"]["Monsters"]
        general = next(each for each in self.state()["GeneralsData"]["GeneralCollection"] if each["Id"] == 3)
        self.assertLess(monster["HpLeft"], 120)
        times = [datetime.fromisoformat(general[name]) for name in ("DeadFrom", "DeadUntil")]
        self.assertEqual(times[1] - times[0], timedelta(hours=8))  # he has two stars
        self.assertEqual(self.state()["GeneralsData"]["LastUsedGeneralsByUsageType"], {"1": 3})
        tired = self.state()["MonstersData"]["EnergyPoints"]
        self.advance("8h")
        self.assertGreater(self.state()["MonstersData"]["EnergyPoints"], tired)
        self.client.act("RefillEnergy")
        self.client.act("SendGeneralToMonster", {"g": 3, "m": 1})
        self.advance("11m")
        self.assertEqual(len(self.state()["MonstersData"]["Monsters"]), 2)  # the dead one, where the general comes from
        self.advance("11m")
        monster, = self.state()["MonstersData"]["Monsters"]
        self.assertEqual((monster["Id"], monster["Level"]), (2, 3))
        count, = (each["Count"] for each in self.state()["MessageData"]["MessagesCountByGroup"]
                  if each["GroupId"] == "GeneralsMonster")
        self.assertEqual(count, 1 + 2)

    def test_scientists_report_what_they_have_found_out(self) -> None:
        def reports() -> int:
            self.client.refresh()
            return sum(each["Body"]["TypeId"] == "TechnologyResearched"
                       for each in self.state()["MessageData"]["Messages"])
        before = reports()
        self.advance("1h")
        self.assertEqual((reports(), reports()), (before + 1, before + 1))

    def test_the_alliance_brings_what_is_asked_for(self) -> None:
        for kind, wish in ((2, {}), (3, {"r": resources(m=1900.0)}), (5, {"e": -2004})):
            self.client.act("AllianceHelp.AddRequest", {"t": kind, "p": 1, "s": "", "n": 0, **wish})
        self.advance("40m")
        state = self.state()
        brought = [each["Body"]["Resources"]["Money"] for each in state["MessageData"]["Messages"]
                   if each["Body"]["TypeId"] == "ResourcesArrived"][-2:]
        self.assertEqual(sum(brought), 1900)
        self.assertEqual([unit["OwnerUserId"] for unit in state["WorldData"]["Units"]], [1002, 1004])
        self.assertEqual([(each["TypeId"], each["ResponsesCount"])
                          for each in state["AllianceData"]["AllianceHelpData"]["Requests"]], [(2, 2), (5, 2)])

    def test_an_item_lets_generals_learn_double(self) -> None:
        gained = []
        for _ in range(2):
            self.client.act("SendGeneralToMonster", {"g": 3, "m": 1})
            self.advance("11m")
            messages = self.client.refresh(j=1)["g"]["md"]["m"]
            fight = next(each["b"]["b"]["mr"] for each in reversed(messages) if "mr" in each["b"].get("b", {}))
            gained.append(fight["d"]["e"] / (fight["h"] - fight["s"]))
            self.client.act("BlackMarket.BuyItem", {"i": 17008, "b": 0, "c": 1})
            self.advance("8h")
            self.client.act("EffectManager.ActivateEffectItem", {"i": 17008, "t": 1001})
        self.assertAlmostEqual(gained[1], 2 * gained[0])

    def test_quests_of_the_day_come_again(self) -> None:
        def is_open() -> bool:
            return any(each["l"] == 22 for each in self.client.refresh(j=1)["g"]["qd"]["q"])

        self.client.act("CloseQuest", {"i": 22})
        self.assertFalse(is_open())
        self.client.act("RefreshDailyQuests")
        self.assertTrue(is_open())

    def test_beginners_get_no_new_quests_of_the_day_by_an_item(self) -> None:
        self.client.act("BlackMarket.BuyItem", {"i": 10002, "b": 0, "c": 1})
        self.client.act("CloseQuest", {"i": 22})
        state = self.server.control("GET", "state.wire")
        del state["g"]["qd"]["a"]
        self.server.control("POST", "state.wire", state)
        with self.assertRaises(Fault):
            self.client.act("BlackMarket.ActivateItem", {"i": 10002, "c": 1, "l": 0})

    def test_an_item_for_new_quests_is_used_only_when_there_are_any(self) -> None:
        self.client.act("BlackMarket.BuyItem", {"i": 10002, "b": 0, "c": 1})
        with self.assertRaises(Fault):
            self.client.act("BlackMarket.ActivateItem", {"i": 10002, "c": 1, "l": 0})
        self.client.act("CloseQuest", {"i": 22})
        self.client.act("BlackMarket.ActivateItem", {"i": 10002, "c": 1, "l": 0})

    def test_a_vip_level_brings_another_quest_of_the_day(self) -> None:
        def offered() -> int:
            self.client.act("RefreshDailyQuests")
            return len({each["l"] for each in self.client.refresh(j=1)["g"]["qd"]["q"]} & {20, 21, 22, 24})

        self.assertEqual(offered(), 3)
        state = self.server.control("GET", "state.wire")
        now = state["g"]["t"]
        state["g"]["vd"] = {"p": 1500, "l": 4, "a": {"s": now, "e": now + 3_600_000}}
        self.server.control("POST", "state.wire", state)
        self.client.refresh()
        self.assertEqual(offered(), 4)

    def test_a_quest_that_takes_too_long_brings_nothing(self) -> None:
        self.advance("49h")
        self.client.act("TryCompleteQuest", {"c": 0, "p": 0})
        before = self.held("Uranium")
        self.client.act("CloseQuest", {"i": 9})
        self.assertEqual(self.held("Uranium"), before)

    def test_a_mission_of_the_alliance_pays_with_each_step(self) -> None:
        def missions() -> list[dict[str, Any]]:
            return self.client.call("GetAlliance", 501)["d"]["k"]["m"]

        self.client.act("Buy", {"o": {"i": 0, "t": 1, "ti": {"c": 100}}, "n": 1})
        self.advance("11m")
        self.assertEqual(missions()[0]["u"]["1001"], 1500)
        self.assertEqual(missions()[0]["l"], 2)
        self.assertEqual(self.boxes()["2600"]["Count"], 2)
        self.assertEqual(self.client.call("GetAlliance", 501)["d"]["i"]["s"], {"c": 3600, "p": 150})
        before = self.held("GoldMoney")
        self.client.act("BlackMarket.ActivateItem", {"i": 2600, "l": 0, "c": 1})
        self.assertEqual(self.held("GoldMoney") - before, 50)
        self.advance("25h")
        self.assertEqual([mission["a"] for mission in missions()], [9, 5])

    def test_two_gems_make_a_better_one(self) -> None:
        self.client.act("UpgradeGem", {"g": [1, 2]})
        levels = [gem["ConstructionInfo"]["Level"] for gem in self.state()["GemData"]["Gems"]
                  if gem["TypeId"] == "Ruby"]
        self.assertEqual(sorted(levels), [2, 3])

    def test_gems_of_the_best_kind_stay_as_they_are(self) -> None:
        state = self.server.control("GET", "state.wire")
        gem = state["g"]["ed"]["g"][0]
        state["g"]["ed"]["g"] = [gem | {"i": number, "t": kind, "c": gem["c"] | {"l": 3}}
                                 for number, kind in ((20, 3002), (21, 3002), (22, 3001), (23, 3001))]
        lab = next(each for each in state["g"]["sd"]["s"]["o"] if each["t"] == 151)
        lab["c"]["l"] = 4
        self.server.control("POST", "state.wire", state)
        self.client.refresh()
        self.client.act("UpgradeAllGems")
        gems = [(gem["TypeId"], gem["ConstructionInfo"]["Level"]) for gem in self.state()["GemData"]["Gems"]]
        self.assertEqual(gems, [("Sapphire", 3), ("Sapphire", 3), ("Ruby", 4)])

    def test_each_level_brings_one_skill_point(self) -> None:
        """Those from before the record of them are counted when it begins."""
        def rise() -> int:
            self.server.control("POST", "give", {"GoldMoney": 100_000, "BlackCrystals": 1000})
            self.client.act("BlackMarket.BuyExperience", self.state()["Account"]["Level"] + 1)
            return self.state().get("SkillData", {}).get("SkillPoints", 0)

        self.assertEqual(rise(), 0)
        self.client.act("BlackMarket.BuySkillPoints", 1)
        held = self.state()["SkillData"]["SkillPoints"]
        self.assertEqual(rise(), held + 1)
        # Who has thought for too long doesn't pay for the next one.
        with self.assertRaises(Fault):
            self.client.act("BlackMarket.BuyExperience", self.state()["Account"]["Level"])

    def test_chests_and_scrolls_tell_what_was_in_them(self) -> None:
        self.client.act("BlackMarket.BuyItem", {"i": 401, "c": 2, "b": 0})
        gems = self.client.act("BlackMarket.ActivateItem", {"i": 401, "c": 2, "l": 0})["o"]["c"]["g"]
        self.assertEqual(len(gems), 6)
        self.assertEqual([gem["Id"] for gem in self.state()["GemData"]["Gems"][-6:]], [gem["i"] for gem in gems])
        self.client.act("BlackMarket.BuyItem", {"i": 17000, "c": 1, "b": 0})
        general = self.client.act("BlackMarket.ActivateItem", {"i": 17000, "c": 1, "l": 0})["o"]["g"]["g"]
        self.assertEqual(self.state()["GeneralsData"]["GeneralCollection"][-1]["Id"], general["i"])

    def test_each_find_is_something_new(self) -> None:
        """The hero has one head, but also hands."""
        self.client.act("BlackMarket.BuyItem", {"i": 9001, "c": 1, "b": 0})
        held = self.state()["InventoryData"]["InventoryItemsById"]
        sealed = [int(number) for number, item in held.items() if item["InventoryItemInfo"].get("Sealed")]
        for number in sealed:
            self.client.act("UnsealInventoryItem", {"i": number})
        held = self.state()["InventoryData"]["InventoryItemsById"]
        self.assertEqual(len({501, *(held[str(number)]["TypeId"] for number in sealed)}), 3)  # he wears a cap

    def test_defence_technologies_are_learned_at_once(self) -> None:
        answer = self.client.act("BuyTech", {"t": 25002, "n": 2})["o"]
        self.assertEqual((answer["p"]["g"], answer["t"]["c"]["l"]), (70, 2))
        self.assertEqual(self.client.act("BuyTech", {"t": 25002, "n": 2})["o"]["p"]["g"], 0)

    def test_some_technologies_need_a_drawing(self) -> None:
        sieving, drawing = 1112, 1212

        def research() -> None:
            self.client.act("Buy", {"o": {"i": -1, "t": sieving, "c": {"l": 0, "d": 0}, "tci": {}}, "n": 0})

        for part in range(3):
            with self.assertRaises(Fault):
                research()
            self.client.act("BlackMarket.Buy", {"i": drawing, "n": part})
        self.advance("1d")  # the researcher has something else to do
        for parts in [0, 0, 0], [1, 1, 1], [0, 0, 0]:  # who thinks better of it has them again
            if any(parts):
                begun = next(each for each in self.state()["TechnologyCenter"]["ReasearchedTechnologies"]
                             if each["TypeId"] == sieving)
                self.client.act("CancelBuy", {"i": begun["Id"], "t": sieving})
            else:
                research()
            held = next(each for each in self.state()["DrawingArchive"]["Drawings"] if each["TypeId"] == drawing)
            self.assertEqual(held["DrawingInfo"]["DrawingParts"], parts)
        before = self.state()
        self.advance("1d")
        self.client.refresh(j=1)
        after = self.state()
        self.assertEqual(after["Account"]["Experience"] - before["Account"]["Experience"], 30)
        self.assertEqual(after["WisdomSkillsData"]["WisdomPoints"] - before["WisdomSkillsData"]["WisdomPoints"], 30)

    def test_a_conversion_takes_its_time(self) -> None:
        self.client.act("StartConversionJob", {"i": 2, "f": 1})
        with self.assertRaises(Fault):
            self.client.act("StartConversionJob", {"i": 2, "f": 1})
        before = self.held("Biochips")
        self.advance("59m")
        self.client.refresh()
        self.assertEqual(self.held("Biochips"), before)
        self.advance("2m")
        self.client.refresh()
        self.assertEqual(self.held("Biochips"), before + 12)

    def test_each_day_of_loyalty_pays_once(self) -> None:
        answer = self.client.act("LoyalityProgramManager.GiveLoyalityProgramPrize", {"d": [1, 2]})["o"]
        self.assertEqual((answer["r"]["m"], answer["b"]), (1000, {"303": 1}))
        with self.assertRaises(Fault):
            self.client.act("LoyalityProgramManager.GiveLoyalityProgramPrize", {"d": [1]})

    def test_an_active_alliance_pays_once_a_day(self) -> None:
        def closed() -> dict[str, Any]:
            history = self.client.call("GetAlliance", 501)["d"]["aa"]["h"]
            return [day for day in history if day["c"]][-1]

        first = closed()
        self.client.act("AllianceActivityManager.GiveBonus", {"b": first})
        with self.assertRaises(Fault):
            self.client.act("AllianceActivityManager.GiveBonus", {"b": first})
        self.advance("1d")
        self.client.refresh()
        self.assertEqual(closed()["d"], first["d"] + DAY_MS)
        self.client.act("AllianceActivityManager.GiveBonus", {"b": closed()})

    def test_an_alliance_tells_its_territory(self) -> None:
        own, other = (self.client.call(method, alliance)["d"]["t"]
                      for method, alliance in (("GetAlliance", 501), ("VisitAlliance", 502)))
        self.assertEqual((own["t"], own["u"], other.get("u", 0)), ([2005, 2006], 12315, 0))

    def test_who_leaves_may_join_another_alliance(self) -> None:
        self.client.call("LeaveAlliance", 501)
        self.client.call("Alliance.AddRequest", {"a": 502})
        self.advance("2m")
        self.client.refresh()
        self.assertEqual(self.state()["AllianceData"]["AllianceId"], 502)
        members = self.client.call("GetAlliance", 502)["d"]["m"]["m"]
        self.assertEqual([member["u"] for member in members], [1003, 1006, 1010, 1001])
        # Where he goes on to have missions and days that count, as the others go on playing.
        self.advance("9d")
        self.client.refresh()
        alliance = self.client.call("GetAlliance", 502)["d"]
        self.assertGreater(len(alliance["k"]["m"]), 1)
        self.assertGreater(alliance["aa"]["h"][-2]["a"], 0)
        others = [member["l"] for member in alliance["m"]["m"] if member["u"] != 1001]
        self.assertGreater(min(others), alliance["aa"]["h"][-3]["d"])
        # It has the city that everybody sees, and the former one is found as it was.
        self.assertEqual(self.client.call("GetAllianceCity", {"c": 502, "r": 0})["i"], alliance["i"]["i"])
        self.client.call("LeaveAlliance", 502)
        self.client.call("Alliance.AddRequest", {"a": 501})
        self.advance("2m")
        self.client.refresh()
        city = self.client.call("GetAllianceCity", {"c": 501, "r": 0})["g"]
        self.assertEqual((city["n"], city["cd"]["td"]["t"][0]["c"]["l"]), ("Northgate", 1))

    def test_a_member_who_asks_another_alliance_is_invited_and_told(self) -> None:
        self.client.call("Alliance.AddRequest", {"a": 502})
        self.advance("2m")
        self.client.refresh()
        state = self.state()
        own, letter = state["AllianceData"], state["MessageData"]["Messages"][-1]["Body"]
        self.assertEqual((own["AllianceId"], own["Invitations"][0]["AllianceId"]), (501, 502))
        self.assertEqual((letter["TypeId"], letter["UserIdFrom"]), ("AllianceInvited", 1003))

    def test_a_leader_lets_in_whom_there_is_room_for_and_is_followed_by_full_members(self) -> None:
        self.client.call("LeaveAlliance", 501)
        own = self.client.act("CreateAlliance", {"n": "Iron Fist", "s": "IF", "f": "bg:1,img:1,col:1"})["o"]["i"]

        def ask(method: str, sent: Any) -> Any:
            return self.client.call(method, {"i": own, "r": 0, "o": sent})

        members = self.client.call("GetAlliance", own)["d"]["m"]
        trainee = {"u": 1003, "r": 90}
        self.server.control("POST", "alliance", {"m": {
            **members, "m": [*members["m"], trainee], "l": 1, "c": [{"i": 1006}]}})
        with self.assertRaises(Fault):
            ask("Alliance.AcceptRequest", 1006)
        self.server.control("POST", "alliance", {"m": {
            **members, "m": [*members["m"], trainee], "l": 2, "c": [{"i": 1006}]}})
        ask("Alliance.AcceptRequest", 1006)
        with self.assertRaises(Fault):
            ask("Alliance.ChangeRank", {"u": 1003, "r": 10})
        ask("Alliance.ChangeRank", {"u": 1006, "r": 10})

    def test_an_alliance_has_the_place_that_the_ratings_tell(self) -> None:
        self.client.call("LeaveAlliance", 501)
        own = self.client.act("CreateAlliance", {"n": "Iron Fist", "s": "IF", "f": "bg:1,img:1,col:1"})["o"]["i"]
        top = self.client.call("Rating.GetTop", {"t": 14, "r": 0, "u": 0, "p": 0, "m": 0, "c": 10, "w": 1})["d"]
        self.assertEqual({each["u"]: self.client.call("VisitAlliance", each["u"]).get("p", 0) for each in top},
                         {each["u"]: place for place, each in enumerate(top)})
        self.assertIn(own, [each["u"] for each in top])

    def test_nobody_helps_whom_the_leader_has_excluded(self) -> None:
        self.client.call("LeaveAlliance", 501)
        own = self.client.act("CreateAlliance", {"n": "Iron Fist", "s": "IF", "f": "bg:1,img:1,col:1"})["o"]["i"]
        members = self.client.call("GetAlliance", own)["d"]["m"]
        self.server.control("POST", "alliance", {
            "m": {**members, "m": [*members["m"], {"u": 1003, "r": 80}, {"u": 1006, "r": 80}]},
            "f": {"n": 3, "r": [{"i": 1, "u": 1003, "t": 2}, {"i": 2, "u": 1006, "t": 2}]}})
        self.server.control("POST", "attack", {"UserId": 1003, "LocationId": 2004, "Minutes": 60})
        self.client.call("Alliance.RemoveFromAlliance", {"i": own, "r": 0, "o": 1003})
        alliance = self.client.call("GetAlliance", own)
        self.assertEqual([each["u"] for each in alliance["d"]["f"]["r"]], [1006])
        self.assertEqual(self.client.call("GetAllianceCooperativeAttackData", {}).get("a", []), [])

    def test_an_alliance_that_its_leader_leaves_is_gone_a_day_later(self) -> None:
        self.client.call("LeaveAlliance", 501)
        self.client.act("CreateAlliance", {"n": "Iron Fist", "s": "IF", "f": "bg:1,img:1,col:1"})
        self.client.refresh()
        own = self.state()["AllianceData"]["AllianceId"]
        self.client.call("LeaveAlliance", own)
        self.advance("23h")
        self.client.refresh()
        self.assertEqual(self.state()["AllianceData"]["AllianceId"], own)
        self.advance("2h")
        self.client.refresh()
        self.assertNotIn("AllianceId", self.state()["AllianceData"])
        found = self.client.call("Rating.FindAlliances", {"n": "", "f": 0, "c": 10, "s": 0})["a"]
        self.assertNotIn(own, [note["i"] for note in found])

    def test_special_quests_and_achievements_of_the_alliance_pay(self) -> None:
        state = self.server.control("GET", "state.wire")
        next(each for each in state["g"]["qd"]["q"] if each["l"] == 30)["c"][0]["pq"]["b"] = 20
        self.server.control("POST", "state.wire", state)
        self.client.refresh(j=1)
        with self.assertRaises(Fault):  # what is done needs no item
            self.client.act("PeriodicQuestManager.ActivateItem", {"i": 20100, "q": 30})
        self.client.act("PeriodicQuestManager.ActivateItem", {"i": 20100, "q": 33})
        states = {state["l"]: state["s"] for state in self.client.state["qd"]["q"]}
        self.assertEqual((states[30], states[33]), (9, 9))
        before = self.client.state["td"]["r"]["t"]["1"]
        for gained in (20, 20):  # once only
            self.client.act("AllianceAchievement.ApplyBonus", 2)
            self.assertEqual(self.client.state["td"]["r"]["t"]["1"], before + gained)

    def test_what_members_win_raises_the_alliances_achievement(self) -> None:
        self.server.control("POST", "alliance", {"h": {"a": [{"i": 2, "v": 480, "c": 1}]}})
        before = self.client.call("GetAlliance", 501)
        self.advance("25h")
        alliance = self.client.call("GetAlliance", 501)
        # Another 45 points, and 5% instead of 2% for the territory.
        gained = 45 + round(alliance["d"]["t"]["u"] * 0.05) - round(before["d"]["t"]["u"] * 0.02)
        self.assertEqual(alliance["v"] - before["v"], gained)
        self.assertEqual(self.client.call("GetAllianceNotes", [501])[0]["c"], [0, 2])
        reached = alliance["d"]["h"]["a"][0]
        # What members do is counted by the clock: one more or less of each.
        self.assertAlmostEqual(reached["v"], 505, delta=2)
        self.assertEqual(reached["c"], 2)
        self.client.refresh()
        before = self.client.state["td"]["r"]["t"]["1"]
        self.client.act("AllianceAchievement.ApplyBonus", 2)
        self.assertEqual(self.client.state["td"]["r"]["t"]["1"], before + 20 + 60)

    def test_a_friend_follows_the_link_and_brings_prizes(self) -> None:
        self.server.stop()
        self.server = self.start("--seed", "3", "--beginner")  # he is in no alliance, as his friend
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        for _ in range(2):  # who shares it twice doesn't get two at once
            self.client.call("LogAppLinkSent", {"a": 0})
        self.advance("4h")
        self.client.refresh()
        self.assertEqual([each["i"] for each in self.client.state["pd"]["a"]], [29])
        gold = self.held("GoldMoney")
        self.client.act("ReadAchievement", {"i": 29, "l": 1})
        self.assertEqual(self.held("GoldMoney"), gold + 50)
        self.advance("3d")
        self.client.refresh()
        self.assertEqual([each["i"] for each in self.client.state["pd"]["a"]], [29, 30])
        self.assertEqual(len(self.client.state["id"]["r"]), 1)
        self.assertEqual(self.server.control("POST", "refusals"), [])


class WorldTest(unittest.TestCase):
    def test_points_count_for_the_alliance_after_the_trial(self) -> None:
        """As the client reckons: only if the trial ended in the first half of the tournament, or for towers."""
        game, _ = open_game(World(f"{FOLDER}/world.json"), Clock(), None, False)
        now, own = game.data.NormalizationTime, game.data.AllianceData
        shoulder_to_shoulder, towers = (401, Deed.Buildings), (49, Deed.Massacre)
        for (quest, deed), alliance, trial_end, counts in (
                (shoulder_to_shoulder, 501, None, True), (shoulder_to_shoulder, 501, now - DAY_MS, True),
                (shoulder_to_shoulder, 501, now - DAY_MS // 4, False), (shoulder_to_shoulder, 501, now + DAY_MS, False),
                (shoulder_to_shoulder, None, None, False), (towers, 501, now + DAY_MS, True),
                (towers, None, None, False)):
            with self.subTest(quest=quest, alliance=alliance, trial_end=trial_end and trial_end - now):
                state = game.world.next_quest(quest, now)
                standing = state.Completions[0].Tournament
                standing.TournamentStartDate, standing.TournamentEndDate = now - 2 * DAY_MS, now + DAY_MS
                game.data.QuestData.OpenedStates = [state]
                own.AllianceId, own.TrialFinishExpectedDate = alliance, trial_end
                add_score(game, deed, 10)
                self.assertGreater(standing.OverallPoints, 0)
                self.assertEqual(standing.AllianceUserPoints > 0, counts)

    def test_promoted_generals_are_better(self) -> None:
        power = World(f"{FOLDER}/world.json").configuration.data.GeneralsData.Power
        for group, rarities in power.items():
            for rarity, ranks in rarities.items():
                levels = [level for _, rank in sorted(ranks.items()) for _, level in sorted(rank.items())]
                for former, level in zip(levels, levels[1:]):
                    for skill, value in enumerate(level.SkillPowers):
                        self.assertGreater(value, former.SkillPowers[skill], (group, rarity, skill))

    def test_mines_keep_what_they_bring_in_a_day(self) -> None:
        """Otherwise a higher level would bring less to players who collect once a day. By then, the player can build the
        factories, which show that there is something to collect."""
        world = World(f"{FOLDER}/world.json")
        setting = next(each for each in world["SignInParameters"] if each.startswith("local_storage:"))
        hours = 24 * float(setting.partition(":")[2].partition(";")[0])
        types = world.configuration.types
        for mine, factory in (102, 103), (104, 105):
            needed = types[factory].SaleableInfo.LevelInfos[0].RequiredUserLevel
            for level, sale in zip(types[mine].BuildingInfo.LevelInfos, types[mine].SaleableInfo.LevelInfos):
                if level.LocalStorageLimit is not None:
                    self.assertGreaterEqual(sum(amounts(level.LocalStorageLimit)), sum(amounts(level.Resources)) * hours)
                    self.assertGreaterEqual(sale.RequiredUserLevel, needed)

    def test_full_troops_leave_a_deposit_with_all_that_they_can_carry(self) -> None:
        game, _ = open_game(World(f"{FOLDER}/world.json"), Clock(), None, False)
        deposit = location_note(game, -2020)
        for number in range(1, 80):
            deposit.OccupationStartTime, deposit.MineInfo.Resources = game.data.NormalizationTime, 100_000.0
            unit = Unit(UnitId=1, TargetUserId=-2020, TroopsPayload=TroopsPayload(Troops=troops_of({1: number})))
            most = possible_load(game, deposit, unit)
            load_from_deposit(game, deposit, unit, full_at(game, deposit, unit))
            self.assertEqual(sum(amounts(unit.TroopsPayload.Resources)), most)

    def test_allies_always_find_somebody_to_attack_together(self) -> None:
        """With whom wants to learn it, also when their alliance holds all towers."""
        game, _ = open_game(World(f"{FOLDER}/beginner.json"), Clock(), None, False)
        join(game, 501, AllianceMemberRankId.Recruit)
        game.data.QuestData.OpenedStates.append(game.world.next_quest(59, game.data.NormalizationTime))
        for holder in (501, 502):
            game.state.JointAttacks = []
            for note in game.places:
                if note.TowerInfo:
                    note.OccupantAllianceId = holder
            normalize(game)
            attack, = alliance_attacks(game)
            target = location_note(game, attack.TargetSectorId)
            self.assertEqual((target.CityInfo or target.OccupantAllianceId and target).data.get("i"),
                             502 if holder == 501 else target.Id)

    def test_the_alliance_goes_on_while_the_player_is_away(self) -> None:
        """The city learns a technology, and the missions follow each other."""
        clock = Clock(rate=0)
        game, _ = open_game(World(f"{FOLDER}/world.json"), clock, None, False)
        start, technology = game.data.NormalizationTime, game.state.City.TechnologyData.Technologies[0]
        technology.ConstructionObjInfo = ConstructionObjInfo(Level=1, ConstructionFinishTime=start + DAY_MS)
        clock.set(start + 5 * DAY_MS)
        normalize(game, is_away=True)
        self.assertEqual(technology.ConstructionObjInfo, ConstructionObjInfo(Level=2))
        missions = game.alliance.AllianceData.MissionData.Missions
        self.assertEqual([mission.DateFrom for mission in missions][1:], [mission.DateTo for mission in missions][:-1])
        self.assertGreater(missions[-1].DateTo, game.data.NormalizationTime)

    def test_no_two_quests_share_an_id(self) -> None:
        with tempfile.TemporaryDirectory() as folder:
            path = os.path.join(folder, "world.json")
            with open(path, "w", encoding="utf-8") as file:
                json.dump({**WORLD, "Quests": WORLD["Quests"] + WORLD["Quests"][:1]}, file)
            with self.assertRaisesRegex(ValueError, "several quests have the id"):
                World(path)

    def test_quests_ask_for_no_more_buildings_than_there_may_be(self) -> None:
        def wanted(part: Any) -> Iterator[Any]:
            for name, value in part.items() if isinstance(part, dict) else enumerate(part):
                if name == "ByBuilding":
                    yield value
                elif isinstance(value, (dict, list)):
                    yield from wanted(value)

        for name in ("world", "beginner"):
            world = World(f"{FOLDER}/{name}.json")
            for building in wanted(world.settings):
                sale = world.configuration.types[enum_value(ObjectTypeId, building["SotId"])].SaleableInfo
                self.assertLessEqual(building["CountRequired"], sale.Limit, building)
                self.assertLessEqual(building["Level"], len(sale.LevelInfos), building)
