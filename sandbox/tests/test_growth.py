"""Tests how the player and the alliance grow."""

from __future__ import annotations

import json
import os
import tempfile
import unittest
from datetime import datetime, timedelta
from random import Random
from typing import Any, Iterator

import gameserver.commands  # loads all records that a world can contain
from gameserver.alliance.alliances import add_member, end_membership, join
from gameserver.alliance.joint_attacks import alliance_attacks
from gameserver.alliance.wars import round_points
from gameserver.army.armies import troops_of
from gameserver.army.encounters import lower_city_level
from gameserver.army.flows import received_balance
from gameserver.clock import Clock
from gameserver.commands.alliance_bonuses import use_up_protection
from gameserver.commands.buildings import add_new_object
from gameserver.commands.chat import refresh_chat
from gameserver.commands.quests import next_in_story, open_pack
from gameserver.configuration import amounts
from gameserver.errors import Refusal
from gameserver.fields import enum_value
from gameserver.mail.chat_rooms import News, announce
from gameserver.map.deposits import full_at, load_from_deposit, possible_load
from gameserver.market.item_boxes import owned_count
from gameserver.notes import alliance_note, location_note
from gameserver.opening import open_game
from gameserver.players.neighbours import ask_to_join, play
from gameserver.players.newcomers import add_newcomer
from gameserver.players.sayings import NO_HELP_LEFT
from gameserver.quests.deeds import ACHIEVEMENTS, count_won_raid, count_work
from gameserver.quests.rewards import give_prize
from gameserver.quests.tournaments import Deed, add_score, begin_tournament, possible_tournaments
from gameserver.records.alliance import AllianceMember, TacticsEffectsBonuses
from gameserver.records.alliance_help import AllianceHelpUpgradableObjectInfo, UserAllianceHelpData
from gameserver.records.battles import BattleResult
from gameserver.records.configuration import UserPrize
from gameserver.records.enums import AllianceMemberRankId, BlackMarketItemId, ObjectTypeId
from gameserver.records.player import (
    ConstructionObjInfo, DailyResourceFlow, SceneObject, TroopsPayload, Unit, UserResourceFlow)
from gameserver.records.raids import RaidLocation
from gameserver.records.social import ChatRefreshRequest, UserNote
from gameserver.sector.bonuses import in_progress
from gameserver.simulation import bring_up_to_date
from gameserver.world import World
from tests.client import FOLDER, WORLD, Fault
from tests.player import Player, change_alliance, read_user, replace_user, resources
from tests.test_random_requests import ServerHere
from tests.test_server import SignedInTestCase

HOUR_MS, DAY_MS = 3_600_000, 86_400_000


class GrowthTest(SignedInTestCase):
    def held(self, kind: str) -> float:
        return self.state()["Account"]["Resources"][kind]

    def test_a_general_grows_on_another(self) -> None:
        self.client.act("FeedGeneral", {"PredatorId": 1, "Victims": [4]})
        generals = {general["Id"]: general for general in self.state()["GeneralsData"]["GeneralCollection"]}
        self.assertNotIn(4, generals)
        self.assertGreater((generals[1]["Level"], generals[1]["Experience"]), (2, 40))
        with self.assertRaises(Fault):
            self.client.act("FeedGeneral", {"PredatorId": 1, "Victims": [4]})

    def test_the_last_level_of_a_rank_brings_topazes_while_there_is_an_event_for_it(self) -> None:
        for wait, topazes in (("0s", 5), ("5d", 0)):
            with self.subTest(wait):
                self.server.stop()
                self.server = self.start()
                self.client = type(self.client)(self.server)
                self.advance(wait)
                events = self.client.sign_in()["SignInResult"]["ActiveGeneralsEvents"]
                self.client.act("FeedGeneral", {"PredatorId": 1, "Victims": [3, 4]})
                self.assertEqual((self.held("Topazes"), len(events)), (topazes, topazes > 0))

    def test_the_dragon_can_help_himself(self) -> None:
        state = read_user(self.server)
        state["GameData"]["DragonData"] |= {
            "DragonPoints": 900, "MaxActiveAbilities": 6, "HitsCount": 9,
            "Abilities": [{"TypeId": kind, "ConstructionInfo": {"Level": 2, "IsDestruction": 0}}
                          for kind in (3, 7, 8, 9)], "Resources": {"Jade": 90, "Ruby": 90, "Opal": 90}
        }
        replace_user(self.server, state)
        self.client.refresh()

        def dragon() -> dict[str, Any]:
            return self.state()["DragonData"]

        def time_left(end: str) -> timedelta:
            return datetime.fromisoformat(end) - datetime.fromisoformat(self.state()["NormalizationTime"])

        def learning() -> timedelta:
            return time_left(dragon()["Abilities"][-1]["ConstructionInfo"]["ConstructionFinishTime"])

        self.client.act("Dragon.ImproveAbility", {"AbilityTypeId": 10, "Instant": 0})
        self.assertEqual(learning(), timedelta(hours=2))
        with self.assertRaises(Fault):  # The dragon learns only one ability at a time.
            self.client.act("Dragon.ImproveAbility", {"AbilityTypeId": 10, "Instant": 0})
        self.client.act("Dragon.SaveAbilities", {"AbilitiesIds": [3, 7, 8, 9]})
        self.client.act("Dragon.ActivateAbilities")
        self.assertEqual(learning(), timedelta(hours=2) / 1.5)
        self.client.refresh(DragonHitsMade=5)
        self.client.act("Dragon.RefreshMonster")
        self.assertEqual((dragon()["MonsterMaxHealth"], sum(hit["Damage"] for hit in dragon()["MonsterHitsList"])), (140, 140))
        self.client.refresh(DragonHitsMade=4)
        self.client.act("Dragon.RefreshMonster")
        self.assertEqual(time_left(dragon()["HitsRefreshTime"]), timedelta(hours=1.5))
        self.advance("3h")
        self.client.refresh()
        self.assertEqual(dragon()["SelectedAbilitiesLevelById"], {"7": 2, "8": 2, "9": 2, "10": 1})
        learned = self.client.act("Dragon.ImproveAbility", {"AbilityTypeId": 1, "Instant": 1})["Value"]["Ability"]
        self.assertEqual(
            (learned["ConstructionInfo"].get("Level", 0), dragon()["Abilities"][-1]["ConstructionInfo"]["Level"]),
            (0, 1))

    def test_a_monster_that_falls_after_the_last_fight_of_the_day_counts_on_the_next_day(self) -> None:
        state = read_user(self.server)
        state["GameData"]["DragonData"] |= {"DragonPoints": 0, "TodayFightsCount": 100,
                                            "MonsterHitsList": [{"Damage": 100, "Points": 1, "Used": 1}]}
        replace_user(self.server, state)
        found = []
        for _ in range(2):
            self.client.act("Dragon.RefreshMonster")
            dragon = self.state()["DragonData"]
            found.append((dragon["DragonPoints"], dragon["TodayFightsCount"]))
            self.advance("1d")
        self.assertEqual(found, [(0, 100), (75, 1)])

    def test_others_wear_what_is_theirs(self) -> None:
        def worn(user_id: int) -> list[tuple[int, int]]:
            items = self.client.call(
                "VisitUser3",
                {"VisitorUserId": 1001, "UserId": user_id})["GameData"]["InventoryData"]["InventoryItemsById"]
            return [(item["TypeId"], item["ConstructionInfo"]["Level"]) for item in items.values()]

        before = worn(1002)
        self.assertNotEqual(before, worn(1003))
        self.client.act("MoveInventoryItemFromActiveSlot", {"InventoryItemId": 1, "TargetInventorySlotId": 14})
        self.assertEqual(worn(1002), before)

    def test_each_kind_of_chest_has_its_key(self) -> None:
        self.server.control("POST", "give", {"GoldMoney": 1000})
        for pack, key in (9011, "2504"), (9031, "2510"), (9010, "2503"), (9002, "2502"):
            self.client.act("BlackMarket.BuyItem", {"TypeId": pack, "Count": 1, "Activate": 0})
            found = max(int(each) for each in self.state()["InventoryData"]["InventoryItemsById"])
            self.client.act("UnsealInventoryItem", {"InventoryItemId": found})
            # The storage has room for only one item.
            self.client.act("RemoveInventoryItem", {"InventoryItemId": found})
            self.assertNotIn(key, self.boxes())

    def test_quests_ask_for_deeds_of_many_kinds(self) -> None:
        """Some quests also count earlier actions, because the player might not be able to repeat them."""
        self.client.act("BlackMarket.BuyItem", {"TypeId": 2090, "Count": 1, "Activate": 0})
        state = read_user(self.server)
        wanted = {
            201: {"ByExternalBuilding": {"TypeId": 0, "Level": 1, "CountRequired": 1}}, 202: {
                "ByAbility": {"AbilityId": 3, "Level": 1}
            }, 203: {"GeneralsMonster": {"MaxDemandedWonMonsterLevel": 2}},
            204: {"Generals": {"Action": 3, "Value": 1}}, 206: {"ByFeature": {"CountRequired": 1}},
            207: {"ByBlackMarketItem": {"ItemsApproved": [2090], "Action": 0}}
        }
        for quest_id, condition in wanted.items():
            state["GameData"]["QuestData"]["OpenedStates"].append({
                "QuestId": quest_id, "PrototypeId": 879 + quest_id, "StateId": 5,
                "Completions": [{"StateId": 0, **condition}]
            })
        replace_user(self.server, state)

        def done() -> set[int]:
            return {
                quest["QuestId"] for quest in self.client.whole_state()["QuestData"]["OpenedStates"]
                if quest["QuestId"] in wanted and quest["StateId"] == 9
            }

        before = done()
        self.assertEqual(before, {201, 202, 207})
        self.client.act("BlackMarket.BuyItem", {"TypeId": 17003, "Count": 1, "Activate": 0})
        self.client.act("ImproveGeneralSkill", {"GeneralId": 1, "ItemId": 17003})
        self.assertEqual(done() - before, {204})

    def test_whoever_brings_troops_they_count(self) -> None:
        def points() -> dict[int, int]:
            return {
                each["QuestId"]: each["Completions"][0]["Periodic"].get("CurrentPoints", 0)
                for each in self.client.whole_state()["QuestData"]["OpenedStates"] if each["QuestId"] in (30, 47)
            }

        state = read_user(self.server)
        state["GameData"]["QuestData"]["OpenedStates"] = [{
            "QuestId": each, "PrototypeId": kind, "StateId": 5,
            "Completions": [{"Periodic": {"QuestData": {"PrototypeId": kind, "NeedCollectPoints": 999}}}]
        } for each, kind in ((30, 300001), (47, 300033))]
        replace_user(self.server, state)
        self.client.act("BlackMarket.Buy", {"TypeId": 1, "Number": 10})
        self.assertEqual(points(), {30: 10, 47: 10})
        trained = {"SceneObject": {"Id": 0, "TypeId": 1, "TroopsInfo": {"Count": 5}}}
        self.client.act("Buy", {**trained, "BuyInstantly": 1})
        self.assertEqual(points(), {30: 15, 47: 15})
        self.client.act("Buy", {**trained, "BuyInstantly": 0})
        self.assertEqual(points(), {30: 15, 47: 20})
        self.advance("10m")
        self.assertEqual(points()[47], 20)
        self.assertGreaterEqual(points()[30], 20)  # Other troops were in training too.

    def test_special_quests_help_with_what_the_hero_wears(self) -> None:
        """Each day has another special quest. The reward for destroying equipment is to destroy other pieces at
        once."""
        self.advance("5d")
        self.client.act("PeriodicQuestManager.Refresh")
        self.client.act("UpgradeInventoryItem", {"InventoryItemId": 4})
        self.advance("1h")
        self.client.refresh()
        self.client.act("CloseQuest", {"QuestId": 37})
        for item_id in (1, 2):
            state = read_user(self.server)
            state["GameData"]["InventoryData"] |= {"DustAmount": 900}
            replace_user(self.server, state)
            self.client.refresh()
            self.client.act("UpgradeInventoryItem", {"InventoryItemId": item_id})
            self.advance("1h")
        items = self.state()["InventoryData"]["InventoryItemsById"]
        # The reward speeds up only one upgrade.
        self.assertEqual([items[each]["ConstructionInfo"]["Level"] for each in ("1", "2")], [2, 1])
        self.client.act("PowderInventoryItem", {"InventoryItemId": 1})
        self.advance("1h")
        self.client.refresh()
        self.client.act("CloseQuest", {"QuestId": 36})
        self.client.act("PowderInventoryItem", {"InventoryItemId": 2})
        self.assertNotIn("2", self.state()["InventoryData"]["InventoryItemsById"])
        effect, = (each["ActiveState"]["UsageLeft"] for each in self.state()["EffectData"]["EffectItems"] if each["TypeId"] == 46)
        self.assertEqual(effect, 2)

    def test_vip_brings_generals_to_monsters_sooner(self) -> None:
        state = read_user(self.server)
        for level, minutes in (0, 10), (4, 8):
            state["GameData"]["VipData"] = {
                "VipLevel": level, "ActiveState": {
                    "StartTime": state["GameData"]["NormalizationTime"],
                    "EndTime": state["GameData"]["NormalizationTime"] + 86_400_000
                }
            }
            replace_user(self.server, state)
            self.client.refresh()
            way = self.client.act("SendGeneralToMonster",
                                  {"GeneralId": 3, "MonsterId": 1})["Value"]["StateMovingForward"]
            self.assertEqual((way["ArrivalTime"] - way["DepartureTime"]) / 60_000, minutes)

    def test_monsters_fall_by_the_blows_of_generals(self) -> None:
        self.client.act("SendGeneralToMonster", {"GeneralId": 3, "MonsterId": 1})
        self.advance("11m")
        monster, = self.state()["MonstersData"]["Monsters"]
        general = next(each for each in self.state()["GeneralsData"]["GeneralCollection"] if each["Id"] == 3)
        self.assertLess(monster["HpLeft"], 120)
        times = [datetime.fromisoformat(general[name]) for name in ("DeadFrom", "DeadUntil")]
        self.assertEqual(times[1] - times[0], timedelta(hours=8))  # The general has two stars.
        self.assertEqual(self.state()["GeneralsData"]["LastUsedGeneralsByUsageType"], {"1": 3})
        tired = self.state()["MonstersData"]["EnergyPoints"]
        self.advance("8h")
        self.assertGreater(self.state()["MonstersData"]["EnergyPoints"], tired)
        self.client.act("RefillEnergy")
        self.client.act("SendGeneralToMonster", {"GeneralId": 3, "MonsterId": 1})
        self.advance("11m")
        # The general is still returning from the dead monster, so both exist.
        self.assertEqual(len(self.state()["MonstersData"]["Monsters"]), 2)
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
        self.server.control("POST", "attack", {"UserId": 1002, "LocationId": 2010, "Minutes": 600})
        setting = next(each for each in WORLD["SignInParameters"]
                       if each.startswith("alliance_help_resources_help_limit:"))
        most = float(setting.partition(":")[2])  # the client's limit for each resource
        for kind, wish in ((2, {}), (3, {"ResourcesRequested": resources(Money=most)}), (5, {"AttackEntityId": -2004})):
            self.client.act("AllianceHelp.AddRequest",
                            {"TypeId": kind, "Important": 1, "Description": "", "DurationIndex": 0, **wish})
        self.advance("5m")
        planned = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"]
        self.assertEqual([attack["TargetSectorId"] for attack in planned], [-2010, -2004])
        self.advance("35m")
        state = self.state()
        brought = [each["Body"]["Resources"]["Money"] for each in state["MessageData"]["Messages"]
                   if each["Body"]["TypeId"] == "ResourcesArrived"][-2:]
        self.assertEqual(sum(brought), most)
        self.assertEqual([unit["OwnerUserId"] for unit in state["WorldData"]["Units"]], [1002, 1004])
        self.assertEqual([(each["TypeId"], each["ResponsesCount"])
                          for each in state["AllianceData"]["AllianceHelpData"]["Requests"]], [(2, 2), (5, 2)])

    def test_allies_send_limited_help_each_day(self) -> None:
        """The player asks twice on one day and once on the next, and withdraws each request."""
        credits = resources(Money=90_000.0)
        everything = credits | {"Uranium": 90_000.0, "Titanite": 90_000.0}
        for kind, wish, expected in ((2, {}, [2, 0, 2]), (3, {"ResourcesRequested": credits}, [2, 2, 2]),
                                     (3, {"ResourcesRequested": everything}, [2, 0, 2])):
            with self.subTest(kind=kind, wish=wish):
                server = ServerHere()
                game, client = server.game, Player(server)
                client.sign_in()
                midnight, answers = (game.now // DAY_MS + 1) * DAY_MS, []
                for hour in 1, 2, 25:
                    game.clock.set(midnight + hour * HOUR_MS)
                    client.act("AllianceHelp.AddRequest",
                               {"TypeId": kind, "Important": 1, "Description": "", "DurationIndex": 0, **wish})
                    game.clock.set(game.now + HOUR_MS // 2)
                    bring_up_to_date(game)
                    request, = game.data.AllianceData.AllianceHelpData.Requests
                    answers.append(request.ResponsesCount)
                    client.call("AllianceHelp.RemoveAllianceRequest", {
                        "AllianceId": 501, "KnownAllianceRevision": 0, "Value": {"RequestId": request.Id}})
                self.assertEqual(answers, expected)
                texts = [message["m"] for message in game.state.Chat["a.501"]]
                self.assertEqual(texts.count(NO_HELP_LEFT), expected.count(0))

    def test_a_larger_city_lets_more_members_help(self) -> None:
        helpers = []
        for city_level in 1, 2, 4:
            server = ServerHere()
            game, client = server.game, Player(server)
            client.sign_in()
            game.state.City.Level = city_level
            members = game.alliance.AllianceData.MembershipData.Members
            for user_id in range(2001, 2011):
                members.append(AllianceMember(UserId=user_id, RankId=AllianceMemberRankId.Recruit))
            building = max((each for each in game.data.Sector.SectorScene.SceneObjects if in_progress(each)),
                           key=lambda each: each.ConstructionInfo.ConstructionFinishTime)
            work = building.ConstructionInfo
            work.ConstructionFinishTime = finish = game.now + DAY_MS
            client.act("AllianceHelp.AddRequest",
                       {"TypeId": 1, "Important": 1, "Description": "", "UpgradableObjectId": building.Id})
            game.clock.set(game.now + DAY_MS // 24)
            bring_up_to_date(game)
            level = next(game.configuration.building_level(each) for each in game.data.Sector.SectorScene.SceneObjects
                         if each.TypeId == ObjectTypeId.BuildingIdConsulate)
            helpers.append((finish - work.ConstructionFinishTime) / level.AllianceHelpMaxConstructionBoostSeconds / 1000)
        self.assertGreater(helpers[0], 0)
        self.assertEqual([number - helpers[0] for number in helpers], [0, 1, 3])

    def last_fight_with_a_monster(self) -> dict[str, Any]:
        return next(each["Body"]["BattleResult"]["MonsterResult"]
                    for each in reversed(self.client.whole_state()["MessageData"]["Messages"])
                    if "MonsterResult" in each["Body"].get("BattleResult", {}))

    def test_the_report_about_a_monster_keeps_the_skills_of_the_general(self) -> None:
        def improve() -> None:
            self.client.act("BlackMarket.BuyItem", {"TypeId": 17003, "Count": 1, "Activate": 0})
            self.client.act("ImproveGeneralSkill", {"GeneralId": 3, "ItemId": 17003})
        improve()
        self.client.act("SendGeneralToMonster", {"GeneralId": 3, "MonsterId": 1})
        self.advance("9h")
        report = self.last_fight_with_a_monster()
        improve()
        self.assertEqual(self.last_fight_with_a_monster(), report)

    def test_an_item_lets_generals_learn_double(self) -> None:
        gained = []
        for _ in range(2):
            self.client.act("SendGeneralToMonster", {"GeneralId": 3, "MonsterId": 1})
            self.advance("11m")
            fight = self.last_fight_with_a_monster()
            gained.append(fight["Reward"]["ExperienceGained"] / (fight["MonsterHpInitial"] - fight["MonsterHpLeft"]))
            self.client.act("BlackMarket.BuyItem", {"TypeId": 17008, "Activate": 0, "Count": 1})
            self.advance("8h")
            self.client.act("EffectManager.ActivateEffectItem", {"TypeId": 17008, "TargetUserId": 1001})
        self.assertAlmostEqual(gained[1], 2 * gained[0])

    def test_quests_of_the_day_come_again(self) -> None:
        def is_open() -> bool:
            return any(each["QuestId"] == 22 for each in self.client.whole_state()["QuestData"]["OpenedStates"])

        self.client.act("CloseQuest", {"QuestId": 22})
        self.assertFalse(is_open())
        self.client.act("RefreshDailyQuests")
        self.assertTrue(is_open())

    def test_each_evening_brings_a_new_daily_quest_of_the_alliance(self) -> None:
        def quests(state_id: int) -> list[int]:
            return [each["QuestId"] for each in self.client.whole_state()["QuestData"]["OpenedStates"]
                    if each["QuestId"] in (23, 25, 28) and each.get("StateId", 0) == state_id]

        for _ in range(8):
            self.client.act("RefreshDailyQuests")
            for finished in quests(9):
                self.client.act("CloseQuest", {"QuestId": finished})
            self.client.act("StartQuest", {"QuestId": quests(0)[0]})
            self.advance("1d")
            self.client.act("TryCompleteQuest", {"Code": 0, "Param": 0})

    def test_beginners_get_no_new_quests_of_the_day_by_an_item(self) -> None:
        self.client.act("BlackMarket.BuyItem", {"TypeId": 10002, "Activate": 0, "Count": 1})
        self.client.act("CloseQuest", {"QuestId": 22})
        state = read_user(self.server)
        del state["GameData"]["QuestData"]["DailyData"]
        replace_user(self.server, state)
        with self.assertRaises(Fault):
            self.client.act("BlackMarket.ActivateItem", {"TypeId": 10002, "Count": 1, "ActivateAll": 0})

    def test_an_item_for_new_quests_is_used_only_when_there_are_any(self) -> None:
        self.client.act("BlackMarket.BuyItem", {"TypeId": 10002, "Activate": 0, "Count": 1})
        with self.assertRaises(Fault):
            self.client.act("BlackMarket.ActivateItem", {"TypeId": 10002, "Count": 1, "ActivateAll": 0})
        self.client.act("CloseQuest", {"QuestId": 22})
        self.client.act("BlackMarket.ActivateItem", {"TypeId": 10002, "Count": 1, "ActivateAll": 0})

    def test_a_vip_level_brings_another_quest_of_the_day(self) -> None:
        def offered() -> int:
            self.client.act("RefreshDailyQuests")
            return len({each["QuestId"]
                        for each in self.client.whole_state()["QuestData"]["OpenedStates"]} & {20, 21, 22, 24})

        self.assertEqual(offered(), 3)
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        state["GameData"]["VipData"] = {
            "VipPoints": 1500, "VipLevel": 4, "ActiveState": {"StartTime": now, "EndTime": now + 3_600_000}
        }
        replace_user(self.server, state)
        self.client.refresh()
        self.assertEqual(offered(), 4)

    def test_a_quest_that_takes_too_long_brings_nothing(self) -> None:
        self.advance("49h")
        self.client.act("TryCompleteQuest", {"Code": 0, "Param": 0})
        before = self.held("Uranium")
        self.client.act("CloseQuest", {"QuestId": 9})
        self.assertEqual(self.held("Uranium"), before)

    def test_a_mission_of_the_alliance_pays_with_each_step(self) -> None:
        def missions() -> list[dict[str, Any]]:
            return self.client.call("GetAlliance", 501)["AllianceData"]["MissionData"]["Missions"]

        self.client.act("Buy", {"SceneObject": {"Id": 0, "TypeId": 1, "TroopsInfo": {"Count": 100}}, "BuyInstantly": 1})
        self.advance("11m")
        self.assertEqual(missions()[0]["ValueByUser"]["1001"], 1500)
        self.assertEqual(missions()[0]["LastCompletedStep"], 2)
        self.assertEqual(self.boxes()["2600"]["Count"], 2)
        self.assertEqual(
            self.client.call("GetAlliance", 501)["AllianceData"]["AllianceCityData"]["Resources"],
            {"Cash": 3600, "TechPoints": 150})
        before = self.held("GoldMoney")
        self.client.act("BlackMarket.ActivateItem", {"TypeId": 2600, "ActivateAll": 0, "Count": 1})
        self.assertEqual(self.held("GoldMoney") - before, 20)
        self.advance("25h")
        self.assertEqual([mission["MissionState"] for mission in missions()], [9, 5])

        def result() -> str:
            return self.state()["AllianceData"]["AllianceMissions"][0]["State"]

        is_new = result()
        self.advance("13h")  # The client shows the next mission only after the player has seen the result, or now.
        self.client.refresh()
        self.assertEqual((is_new, result()), (9, 10))

    def test_the_player_gets_chests_from_one_mission_at_a_time(self) -> None:
        game = ServerHere().game
        chest_type = 2600
        before = owned_count(game, chest_type)
        for alliance, wait, chests in (501, 0, 1), (502, 0, 1), (504, 48, 2):
            with self.subTest(alliance):
                game.clock.set(game.now + wait * HOUR_MS)
                bring_up_to_date(game)
                if game.data.AllianceData.AllianceId != alliance:
                    end_membership(game)
                    join(game, alliance, AllianceMemberRankId.Recruit)
                game.data.AllianceData.TroopsTrainedPowerPoints += 1500  # 100 Troopers
                game.clock.set(game.now + HOUR_MS // 4)
                bring_up_to_date(game)
                self.assertEqual(owned_count(game, chest_type) - before, chests)

    def test_prizes_bring_only_as_many_outpost_slots_as_can_be_used(self) -> None:
        game = ServerHere().game
        slot = BlackMarketItemId.AdditionalExternalSlot
        for _ in range(2):
            give_prize(game, UserPrize(BlackMarketItems={slot: 1}))
        self.assertEqual(owned_count(game, slot), 1)

    def test_two_gems_make_a_better_one(self) -> None:
        self.client.act("UpgradeGem", {"GemIds": [1, 2]})
        levels = [gem["ConstructionInfo"]["Level"] for gem in self.state()["GemData"]["Gems"]
                  if gem["TypeId"] == "Ruby"]
        self.assertEqual(sorted(levels), [2, 3])

    def test_gems_of_the_best_kind_stay_as_they_are(self) -> None:
        state = read_user(self.server)
        gem = state["GameData"]["GemData"]["Gems"][0]
        state["GameData"]["GemData"]["Gems"] = [
            gem | {"Id": number, "TypeId": kind, "ConstructionInfo": gem["ConstructionInfo"] | {"Level": 3}}
            for number, kind in ((20, 3002), (21, 3002), (22, 3001), (23, 3001))
        ]
        lab = next(each for each in state["GameData"]["Sector"]["SectorScene"]["SceneObjects"] if each["TypeId"] == 151)
        lab["ConstructionInfo"]["Level"] = 4
        replace_user(self.server, state)
        self.client.refresh()
        self.client.act("UpgradeAllGems")
        gems = [(gem["TypeId"], gem["ConstructionInfo"]["Level"]) for gem in self.state()["GemData"]["Gems"]]
        self.assertEqual(gems, [("Sapphire", 3), ("Sapphire", 3), ("Ruby", 4)])

    def test_each_level_brings_one_skill_point(self) -> None:
        """The points of earlier levels are added when the player gets the first skill data."""
        def rise() -> int:
            self.server.control("POST", "give", {"GoldMoney": 100_000, "BlackCrystals": 1000})
            self.client.act("BlackMarket.BuyExperience", self.state()["Account"]["Level"] + 1)
            return self.state().get("SkillData", {}).get("SkillPoints", 0)

        self.assertEqual(rise(), 0)
        self.client.act("BlackMarket.BuySkillPoints", 1)
        held = self.state()["SkillData"]["SkillPoints"]
        self.assertEqual(rise(), held + 1)
        # If the player has already reached the offered level, the purchase is refused.
        with self.assertRaises(Fault):
            self.client.act("BlackMarket.BuyExperience", self.state()["Account"]["Level"])

    def test_chests_and_scrolls_tell_what_was_in_them(self) -> None:
        self.client.act("BlackMarket.BuyItem", {"TypeId": 401, "Count": 2, "Activate": 0})
        gems = self.client.act("BlackMarket.ActivateItem",
                               {"TypeId": 401, "Count": 2, "ActivateAll": 0})["Value"]["ChestActivationResult"]["Gems"]
        self.assertEqual(len(gems), 6)
        self.assertEqual([gem["Id"] for gem in self.state()["GemData"]["Gems"][-6:]], [gem["Id"] for gem in gems])
        self.client.act("BlackMarket.BuyItem", {"TypeId": 17000, "Count": 1, "Activate": 0})
        general = self.client.act(
            "BlackMarket.ActivateItem",
            {"TypeId": 17000, "Count": 1, "ActivateAll": 0})["Value"]["GeneralScrollActivationResult"]["GeneralInfo"]
        self.assertEqual(self.state()["GeneralsData"]["GeneralCollection"][-1]["Id"], general["Id"])

    def test_each_find_is_something_new(self) -> None:
        """A new piece of equipment differs from those that the player already has."""
        self.client.act("BlackMarket.BuyItem", {"TypeId": 9001, "Count": 1, "Activate": 0})
        held = self.state()["InventoryData"]["InventoryItemsById"]
        sealed = [int(number) for number, item in held.items()
                  if item["InventoryItemInfo"].get("Sealed") and item["InventoryItemInfo"]["SlotId"] < 21]  # in storage
        for number in sealed:
            self.client.act("UnsealInventoryItem", {"InventoryItemId": number})
        held = self.state()["InventoryData"]["InventoryItemsById"]
        # Item 501 is the cap that the hero wears.
        self.assertEqual(len({501, *(held[str(number)]["TypeId"] for number in sealed)}), 3)

    def test_defence_technologies_are_learned_at_once(self) -> None:
        answer = self.client.act("BuyTech", {"TypeId": 25002, "Level": 2})["Value"]
        self.assertEqual((answer["Price"]["GoldMoney"], answer["TechSceneObject"]["ConstructionInfo"]["Level"]),
                         (70, 2))
        self.assertEqual(self.client.act("BuyTech", {"TypeId": 25002, "Level": 2})["Value"]["Price"]["GoldMoney"], 0)

    def test_some_technologies_need_a_drawing(self) -> None:
        sieving, drawing = 1112, 1212

        def research() -> None:
            self.client.act(
                "Buy", {
                    "SceneObject": {
                        "Id": -1, "TypeId": sieving, "ConstructionInfo": {"Level": 0, "IsDestruction": 0},
                        "TechnologyInfo": {}
                    }, "BuyInstantly": 0
                })

        for part in range(3):
            with self.assertRaises(Fault):
                research()
            self.client.act("BlackMarket.Buy", {"TypeId": drawing, "Number": part})
        self.advance("1d")  # The researcher is busy until then.
        for parts in [0, 0, 0], [1, 1, 1], [0, 0, 0]:  # Cancelling the research returns the parts of the drawing.
            if any(parts):
                begun = next(each for each in self.state()["TechnologyCenter"]["ResearchedTechnologies"]
                             if each["TypeId"] == sieving)
                self.client.act("CancelBuy", {"ObjectId": begun["Id"], "TypeId": sieving})
            else:
                research()
            held = next(each for each in self.state()["DrawingArchive"]["Drawings"] if each["TypeId"] == drawing)
            self.assertEqual(held["DrawingInfo"]["DrawingParts"], parts)
        before = self.state()
        self.advance("1d")
        self.client.refresh(IsForceRefresh=1)
        after = self.state()
        self.assertEqual(after["Account"]["Experience"] - before["Account"]["Experience"], 30)
        self.assertEqual(after["WisdomSkillsData"]["WisdomPoints"] - before["WisdomSkillsData"]["WisdomPoints"], 30)

    def test_a_conversion_takes_its_time(self) -> None:
        self.server.control("POST", "give", {"Titanite": 1_000_000})  # more than fits into the stores
        self.client.act("StartConversionJob", {"TypeId": 2, "ScaleFactor": 1})
        with self.assertRaises(Fault):
            self.client.act("StartConversionJob", {"TypeId": 2, "ScaleFactor": 1})
        before = self.held("Biochips")
        self.advance("59m")
        self.client.refresh()
        self.assertEqual(self.held("Biochips"), before)
        self.advance("2m")
        self.client.refresh()
        self.assertEqual(self.held("Biochips"), before + 12)

    def test_each_day_of_loyalty_pays_once(self) -> None:
        answer = self.client.act("LoyalityProgramManager.GiveLoyalityProgramPrize", {"Days": [1, 2]})["Value"]
        self.assertEqual((answer["Resources"]["Money"], answer["UserBoughtItems"]), (1000, {"303": 1}))
        with self.assertRaises(Fault):
            self.client.act("LoyalityProgramManager.GiveLoyalityProgramPrize", {"Days": [1]})

    def test_an_active_alliance_pays_once_a_day(self) -> None:
        def closed() -> dict[str, Any]:
            history = self.client.call("GetAlliance", 501)["AllianceData"]["ActivityData"]["Histories"]
            return [day for day in history if day["Closed"]][-1]

        first = closed()
        self.client.act("AllianceActivityManager.GiveBonus", {"BonusFromDay": first})
        with self.assertRaises(Fault):
            self.client.act("AllianceActivityManager.GiveBonus", {"BonusFromDay": first})
        self.advance("1d")
        self.client.refresh()
        self.assertEqual(closed()["Date"], first["Date"] + DAY_MS)
        self.client.act("AllianceActivityManager.GiveBonus", {"BonusFromDay": closed()})

    def test_an_alliance_tells_its_territory(self) -> None:
        own, other = (self.client.call(method, alliance)["AllianceData"]["TowerData"]
                      for method, alliance in (("GetAlliance", 501), ("VisitAlliance", 502)))
        self.assertEqual((own["OccupiedTowerIds"], own["OccupiedTerritoryPure"], other.get("OccupiedTerritoryPure", 0)),
                         ([2005, 2006], 12315, 0))

    def test_the_ranking_shows_the_same_influence_as_the_alliance(self) -> None:
        top = self.client.call("Rating.GetTop", {
            "RatingType": 14, "RatingPeriod": 0, "EntityId": 0, "Points": 0, "Move": 0, "Count": 10,
            "WithStartPosition": 1
        })["TopItems"]
        points = {row["EntityId"]: row["Points"] for row in top}
        for alliance in (501, 502):
            self.assertEqual(self.client.call("VisitAlliance", alliance)["RatingValue"], points[alliance])

    def test_who_leaves_may_join_another_alliance(self) -> None:
        def achievement_level() -> int | None:
            """Returns the level of the alliance's achievement that makes the player's troops stronger."""
            return self.state()["StatsData"]["AllianceAchievementsExtended"][0].get("ActiveLevel")

        self.assertEqual(achievement_level(), 1)
        self.client.call("LeaveAlliance", 501)
        self.client.call("Alliance.AddRequest", {"AllianceId": 502})
        self.advance("2m")
        self.client.refresh()
        self.assertEqual(self.state()["AllianceData"]["AllianceId"], 502)
        self.assertEqual(achievement_level(), None)
        members = self.client.call("GetAlliance", 502)["AllianceData"]["MembershipData"]["Members"]
        self.assertEqual([member["UserId"] for member in members], [1003, 1006, 1010, 1001])
        # The new alliance also has missions and active days, because its other members keep playing.
        self.advance("9d")
        self.client.refresh()
        alliance = self.client.call("GetAlliance", 502)["AllianceData"]
        self.assertGreater(len(alliance["MissionData"]["Missions"]), 1)
        self.assertGreater(alliance["ActivityData"]["Histories"][-2]["ActivityPercent"], 0)
        others = [
            member["LastVisitDate"] for member in alliance["MembershipData"]["Members"] if member["UserId"] != 1001
        ]
        self.assertGreater(min(others), alliance["ActivityData"]["Histories"][-3]["Date"])
        # The new alliance has its own city. After the return, the old alliance's city hasn't changed.
        self.assertEqual(
            self.client.call("GetAllianceCity", {"AllianceId": 502, "KnownRevision": 0})["Id"],
            alliance["AllianceCityData"]["AllianceCityId"])
        self.client.call("LeaveAlliance", 502)
        self.client.call("Alliance.AddRequest", {"AllianceId": 501})
        self.advance("2m")
        self.client.refresh()
        city = self.client.call("GetAllianceCity", {"AllianceId": 501, "KnownRevision": 0})["GameData"]
        self.assertEqual(
            (city["Name"],
             city["AllianceCityData"]["TechnologyData"]["Technologies"][0]["ConstructionObjInfo"]["Level"]),
            ("Northgate", 1))
        self.assertEqual(achievement_level(), 1)
        yesterday = self.client.call("GetAlliance", 501)["AllianceData"]["ActivityData"]["Histories"][-2]
        with self.assertRaisesRegex(Fault, "already been claimed"):
            self.client.act("AllianceActivityManager.GiveBonus", {"BonusFromDay": yesterday})

    def test_a_member_who_asks_another_alliance_is_invited_and_told(self) -> None:
        self.client.call("Alliance.AddRequest", {"AllianceId": 502})
        self.advance("2m")
        self.client.refresh()
        state = self.state()
        own, letter = state["AllianceData"], state["MessageData"]["Messages"][-1]["Body"]
        self.assertEqual((own["AllianceId"], own["Invitations"][0]["AllianceId"]), (501, 502))
        self.assertEqual((letter["TypeId"], letter["UserIdFrom"]), ("AllianceInvited", 1003))

    def test_a_leader_lets_in_whom_there_is_room_for_and_is_followed_by_full_members(self) -> None:
        self.client.call("LeaveAlliance", 501)
        own = self.client.act(
            "CreateAlliance",
            {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})["Value"]["AllianceId"]

        def ask(method: str, sent: Any) -> Any:
            return self.client.call(method, {"AllianceId": own, "KnownAllianceRevision": 0, "Value": sent})

        members = self.client.call("GetAlliance", own)["AllianceData"]["MembershipData"]
        trainee = {"UserId": 1003, "RankId": 90}
        change_alliance(
            self.server, {
                "MembershipData": {
                    **members, "Members": [*members["Members"], trainee], "MembersLimit": 1, "RequestsReceived": [{"UserId": 1006}]
                }
            })
        with self.assertRaises(Fault):
            ask("Alliance.AcceptRequest", 1006)
        change_alliance(
            self.server, {
                "MembershipData": {
                    **members, "Members": [*members["Members"], trainee], "MembersLimit": 2, "RequestsReceived": [{"UserId": 1006}]
                }
            })
        ask("Alliance.AcceptRequest", 1006)
        with self.assertRaises(Fault):
            ask("Alliance.ChangeRank", {"UserId": 1003, "RankId": 10})
        ask("Alliance.ChangeRank", {"UserId": 1006, "RankId": 10})

    def test_an_alliance_has_the_place_that_the_ratings_tell(self) -> None:
        self.client.call("LeaveAlliance", 501)
        own = self.client.act(
            "CreateAlliance",
            {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})["Value"]["AllianceId"]
        top = self.client.call("Rating.GetTop", {
            "RatingType": 14, "RatingPeriod": 0, "EntityId": 0, "Points": 0, "Move": 0, "Count": 10,
            "WithStartPosition": 1
        })["AdditionalItems"]
        self.assertEqual(
            {
                each["EntityId"]: self.client.call("VisitAlliance", each["EntityId"]).get("RatingLevelPos", 0)
                for each in top
            }, {each["EntityId"]: place for place, each in enumerate(top)})
        self.assertIn(own, [each["EntityId"] for each in top])

    def test_nobody_helps_whom_the_leader_has_excluded(self) -> None:
        self.client.call("LeaveAlliance", 501)
        own = self.client.act(
            "CreateAlliance",
            {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})["Value"]["AllianceId"]
        members = self.client.call("GetAlliance", own)["AllianceData"]["MembershipData"]
        change_alliance(
            self.server, {
                "MembershipData": {
                    **members, "Members": [
                        *members["Members"], {"UserId": 1003, "RankId": 80}, {"UserId": 1006, "RankId": 80}
                    ]
                }, "HelpData": {
                    "NextRequestId": 3, "Requests": [{"Id": 1, "UserId": 1003, "TypeId": 2},
                                                     {"Id": 2, "UserId": 1006, "TypeId": 2}]
                }
            })
        self.server.control("POST", "attack", {"UserId": 1003, "LocationId": 2004, "Minutes": 60})
        self.client.call("Alliance.RemoveFromAlliance", {"AllianceId": own, "KnownAllianceRevision": 0, "Value": 1003})
        alliance = self.client.call("GetAlliance", own)
        self.assertEqual([each["UserId"] for each in alliance["AllianceData"]["HelpData"]["Requests"]], [1006])
        self.assertEqual(self.client.call("GetAllianceCooperativeAttackData", {}).get("Attacks", []), [])

    def test_an_alliance_that_its_leader_leaves_is_gone_a_day_later(self) -> None:
        self.client.call("LeaveAlliance", 501)
        self.client.act("CreateAlliance", {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})
        self.client.refresh()
        own = self.state()["AllianceData"]["AllianceId"]
        self.client.call("LeaveAlliance", own)
        self.advance("23h")
        self.client.refresh()
        self.assertEqual(self.state()["AllianceData"]["AllianceId"], own)
        self.advance("2h")
        self.client.refresh()
        self.assertNotIn("AllianceId", self.state()["AllianceData"])
        self.assertEqual(self.server.control("POST", "refusals"), [])  # No event has failed.
        found = self.client.call("Rating.FindAlliances",
                                 {"Name": "", "IndexFrom": 0, "MaxCount": 10, "WithShortNames": 0})["AllianceNotes"]
        self.assertNotIn(own, [note["Id"] for note in found])
        # The player's next alliance gets an id of its own, even if the player was in another one in between.
        self.client.call("Alliance.JoinAcademy", {"AllianceId": 502})
        self.client.call("LeaveAlliance", 502)
        self.server.control("POST", "give", {"GoldMoney": 1000})
        self.client.refresh(IsForceRefresh=1)
        self.client.act("CreateAlliance", {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})
        self.assertGreater(self.state()["AllianceData"]["AllianceId"], own)

    def test_a_new_member_gets_no_chests_for_earlier_steps_of_a_mission(self) -> None:
        """The player leaves the alliance twice. During the first absence, a mission ends. During the second one, the
        other members reach a step of the next mission."""
        before = self.boxes()["2600"]["Count"]
        for away, expected in ("3d", [(9, 1), (5, 0)]), ("46h", [(9, 1), (5, 1)]):
            with self.subTest(away):
                self.client.call("LeaveAlliance", 501)
                self.advance(away)
                self.client.call("Alliance.AddRequest", {"AllianceId": 501})
                self.advance("61s")
                self.client.refresh()
                self.assertEqual(self.boxes()["2600"]["Count"], before)
                missions = self.client.call("GetAlliance", 501)["AllianceData"]["MissionData"]["Missions"]
                self.assertEqual([(mission["MissionState"], mission["LastCompletedStep"]) for mission in missions],
                                 expected)

    def test_a_dissolved_alliance_builds_no_more(self) -> None:
        game = ServerHere().game
        game.data.AllianceData.RankId = AllianceMemberRankId.Leader
        data, city = game.alliance.AllianceData, game.state.City
        city.UpgradeStartTime, city.UpgradeFinishTime = game.now, game.now + 2 * DAY_MS
        data.DeletionInProgress, data.DeletionTime = True, game.now + DAY_MS
        game.clock.set(game.now + 3 * DAY_MS)
        bring_up_to_date(game)
        self.assertIsNone(game.data.AllianceData.AllianceId)
        self.assertEqual(game.failed, set())

    def test_special_quests_and_achievements_of_the_alliance_pay(self) -> None:
        state = read_user(self.server)
        next(each for each in state["GameData"]["QuestData"]["OpenedStates"]
             if each["QuestId"] == 30)["Completions"][0]["Periodic"]["CurrentPoints"] = 20
        replace_user(self.server, state)
        self.client.refresh(IsForceRefresh=1)
        with self.assertRaises(Fault):  # A finished quest needs no item.
            self.client.act("PeriodicQuestManager.ActivateItem", {"ItemId": 20100, "QuestId": 30})
        self.client.act("PeriodicQuestManager.ActivateItem", {"ItemId": 20100, "QuestId": 33})
        states = {state["QuestId"]: state["StateId"] for state in self.client.state["QuestData"]["OpenedStates"]}
        self.assertEqual((states[30], states[33]), (9, 9))
        before = self.client.state["TroopsData"]["Troops"]["CountByType"]["1"]
        for gained in (20, 20):  # The reward can be claimed only once.
            self.client.act("AllianceAchievement.ApplyBonus", 2)
            self.assertEqual(self.client.state["TroopsData"]["Troops"]["CountByType"]["1"], before + gained)

    def test_what_members_win_raises_the_alliances_achievement(self) -> None:
        change_alliance(self.server, {"AchievementData": {"Achievements": [{"TypeId": 2, "Value": 480, "Level": 1}]}})
        before = self.client.call("GetAlliance", 501)
        self.advance("25h")
        alliance = self.client.call("GetAlliance", 501)
        # The next level brings 45 more points, and 5% instead of 2% of the territory.
        gained = 45 + round(alliance["AllianceData"]["TowerData"]["OccupiedTerritoryPure"] * 0.05) - round(
            before["AllianceData"]["TowerData"]["OccupiedTerritoryPure"] * 0.02)
        self.assertEqual(alliance["RatingValue"] - before["RatingValue"], gained)
        self.assertEqual(self.client.call("GetAllianceNotes", [501])[0]["CompletedAchievementLevels"], [0, 2])
        reached = alliance["AllianceData"]["AchievementData"]["Achievements"][0]
        # The members' actions depend on the exact time, so the number can differ slightly.
        self.assertAlmostEqual(reached["Value"], 505, delta=2)
        self.assertEqual(reached["Level"], 2)
        self.client.refresh()
        before = self.client.state["TroopsData"]["Troops"]["CountByType"]["1"]
        self.client.act("AllianceAchievement.ApplyBonus", 2)
        # Both levels have brought a bonus. The player gets the one of the lower level first.
        self.assertEqual(self.client.state["TroopsData"]["Troops"]["CountByType"]["1"], before + 20)

    def test_a_friend_follows_the_link_and_brings_prizes(self) -> None:
        self.server.stop()
        self.server = self.start("--seed", "3", "--beginner")  # Neither the player nor the friend has an alliance.
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        for _ in range(2):  # Sharing the link twice doesn't bring two friends at once.
            self.client.call("LogAppLinkSent", {"a": 0})
        self.advance("4h")
        self.client.refresh()
        self.assertEqual([each["TypeId"] for each in self.client.state["StatsData"]["Achievements"]], [29])
        gold = self.held("GoldMoney")
        self.client.act("ReadAchievement", {"TypeId": 29, "Level": 1})
        self.assertEqual(self.held("GoldMoney"), gold + 50)
        self.advance("3d")
        self.client.refresh()
        self.assertEqual([each["TypeId"] for each in self.client.state["StatsData"]["Achievements"]], [29, 30])
        self.assertEqual(len(self.client.state["InvitationData"]["ReachedLevelInvitations"]), 1)
        self.assertEqual(self.server.control("POST", "refusals"), [])


class WorldTest(unittest.TestCase):
    def test_points_count_for_the_alliance_after_the_trial(self) -> None:
        """The client uses the same rule: the trial must have ended in the first half of the tournament. Points for
        towers always count."""
        game = ServerHere().game
        now, own = game.now, game.data.AllianceData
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

    def test_a_single_deed_does_not_decide_a_tournament(self) -> None:
        """Work counts for at most a day, which is 144 points, and a battle for at most 500 points. The client doesn't
        know these limits, so it soon gets the correct points."""
        server = ServerHere()
        game, client = server.game, Player(server)
        client.sign_in()
        building = SceneObject(TypeId=ObjectTypeId.BuildingIdResearchCenter,
                               ConstructionInfo=ConstructionObjInfo(Level=10))
        for quest, count, expected in (
                (41, lambda: count_work(game, building, Deed.Buildings), 144),
                (40, lambda: count_won_raid(game, RaidLocation(Level=20), BattleResult()), 500)):
            with self.subTest(quest):
                state = game.world.next_quest(quest, game.now)
                game.data.QuestData.OpenedStates = [state]
                client.refresh()
                count()
                client.refresh()
                sent = client.refresh()["UserGameData"]["QuestData"]["OpenedStates"][0]
                self.assertEqual(sent["Completions"][0]["Tournament"]["OverallPoints"], expected)

    def test_points_in_a_war_stay_with_a_player_who_leaves_the_alliance(self) -> None:
        game = ServerHere().game
        state = next(each for each in game.data.QuestData.OpenedStates if each.RoundData)
        alliance_id, standing = game.data.AllianceData.AllianceId, state.Completions[0].Tournament
        own_points, alliance_points = [standing.OverallPoints], [round_points(game, state, alliance_id)]
        for present_alliance_id in alliance_id, None, alliance_id:
            game.data.AllianceData.AllianceId = present_alliance_id
            add_score(game, Deed.Buildings, 100)
            own_points.append(standing.OverallPoints)
            alliance_points.append(round_points(game, state, alliance_id))
        gained = own_points[1] - own_points[0]
        self.assertGreater(gained, 0)
        self.assertEqual([points - own_points[0] for points in own_points], [0, gained, 2 * gained, 3 * gained])
        self.assertEqual([points - alliance_points[0] for points in alliance_points], [0, gained, gained, 2 * gained])

    def test_earlier_days_count_for_an_exchange_that_they_made_possible(self) -> None:
        """The limit is 100,000 in seven days."""
        game = ServerHere().game
        for days, balance in (({7: 60_000, 1: -90_000}, -90_000), ({8: 9, 7: 60_000, 1: -150_000}, -90_000),
                              ({7: 10_000, 1: -150_000}, -100_000), ({1: 150_000}, 100_000)):
            with self.subTest(days):
                game.data.WorldData.ResourcesFlow = [UserResourceFlow(UserId=1003, DailyResourceFlows=[
                    DailyResourceFlow(Date=(game.now // DAY_MS - days_ago) * DAY_MS, Resources=float(amount))
                    for days_ago, amount in days.items()])]
                self.assertEqual(received_balance(game, 1003), balance)

    def test_an_alliance_can_get_only_as_many_debuffs_as_it_has_won(self) -> None:
        target = alliance_note(ServerHere().game, 502)
        target.ActiveTacticsBonuses = [TacticsEffectsBonuses(TournamentPrototypeId=200003, MaxDebuffsNumber=2)]
        use_up_protection(target, 200003, 2)
        with self.assertRaises(Refusal):
            use_up_protection(target, 200003, 1)

    def test_a_cancelled_building_for_which_the_alliance_was_asked_keeps_its_id(self) -> None:
        game = ServerHere().game
        game.data.AllianceData.AllianceHelpData = UserAllianceHelpData(Requests=[], LastRequestedObjectsLevels=[
            AllianceHelpUpgradableObjectInfo(ObjectId=8000, KindId=0, Level=0)])
        new = SceneObject(TypeId=ObjectTypeId.BuildingIdBank)
        add_new_object(game, game.configuration.types[new.TypeId], new)
        self.assertEqual(new.Id, 8001)

    def test_an_alliance_without_a_city_has_no_tournament_for_flags(self) -> None:
        game = ServerHere().game
        self.assertIn(42, possible_tournaments(game, set()))
        game.alliance.AllianceData.AllianceCityData.AllianceCityId = None
        self.assertNotIn(42, possible_tournaments(game, set()))

    def test_promoted_generals_are_better(self) -> None:
        power = World(f"{FOLDER}/world.json").configuration.data.GeneralsData.Power
        for group, rarities in power.items():
            for rarity, ranks in rarities.items():
                levels = [level for _, rank in sorted(ranks.items()) for _, level in sorted(rank.items())]
                for former, level in zip(levels, levels[1:]):
                    for skill, value in enumerate(level.SkillPowers):
                        self.assertGreater(value, former.SkillPowers[skill], (group, rarity, skill))

    def test_mines_keep_what_they_bring_in_a_day(self) -> None:
        """Otherwise a higher level would bring less to players who collect once a day. By then, the player can build
        the factories, which show that there is something to collect."""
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
        game = ServerHere().game
        deposit = location_note(game, -2020)
        for number in range(1, 80):
            deposit.OccupationStartTime, deposit.MineInfo.Resources = game.now, 100_000.0
            unit = Unit(UnitId=1, TargetUserId=-2020, TroopsPayload=TroopsPayload(Troops=troops_of({1: number})))
            most = possible_load(game, deposit, unit)
            load_from_deposit(game, deposit, unit, full_at(game, deposit, unit))
            self.assertEqual(sum(amounts(unit.TroopsPayload.Resources)), most)

    def test_allies_always_find_somebody_to_attack_together(self) -> None:
        """The player needs such an attack for a quest, even if the alliance already holds all towers."""
        game, _ = open_game(World(f"{FOLDER}/beginner.json"), Clock(), None, False)
        join(game, 501, AllianceMemberRankId.Recruit)
        game.data.QuestData.OpenedStates.append(game.world.next_quest(59, game.now))
        for holder in (501, 502):
            game.state.JointAttacks = []
            for note in game.locations:
                if note.TowerInfo:
                    note.OccupantAllianceId = holder
            bring_up_to_date(game)
            attack, = alliance_attacks(game)
            target = location_note(game, attack.TargetSectorId)
            self.assertEqual((target.CityInfo or target.OccupantAllianceId and target).data.get("i"),
                             502 if holder == 501 else target.Id)

    def test_the_alliance_goes_on_while_the_player_is_away(self) -> None:
        """The city learns a technology, and the missions follow each other."""
        game = ServerHere().game
        start, technology = game.now, game.state.City.TechnologyData.Technologies[0]
        technology.ConstructionObjInfo = ConstructionObjInfo(Level=1, ConstructionFinishTime=start + DAY_MS)
        game.clock.set(start + 5 * DAY_MS)
        bring_up_to_date(game, is_away=True)
        self.assertEqual(technology.ConstructionObjInfo, ConstructionObjInfo(Level=2))
        missions = game.alliance.AllianceData.MissionData.Missions
        self.assertEqual([mission.DateFrom for mission in missions][1:], [mission.DateTo for mission in missions][:-1])
        self.assertGreater(missions[-1].DateTo, game.now)

    def test_news_after_an_absence_has_the_time_at_which_it_happened(self) -> None:
        game = ServerHere().game
        game.clock.set(game.now + 30 * DAY_MS)
        bring_up_to_date(game, is_away=True)
        announce(game, News.MinesFound, game.now - 8 * DAY_MS)  # before the last weekly rating
        chat = refresh_chat(game, ChatRefreshRequest(SessionId=0, RoomIds=["n"]))
        messages = chat.RoomUpdates[0].Messages
        times = [message.Time for message in messages]
        self.assertGreaterEqual(len(times), 6)  # four weekly ratings and new settlements
        self.assertEqual(times, sorted(set(times)))
        # The call above has added one of these messages. The other one is about settlements. Deposits get none.
        types = [message.AdministrativeMessage.Type for message in messages]
        self.assertEqual(types.count(News.MinesFound), 2)
        known = ChatRefreshRequest(SessionId=chat.SessionId, KnownMessageId=chat.KnownMessageId, RoomIds=["n"])
        self.assertEqual(len(refresh_chat(game, known).RoomUpdates), 0)

    def test_members_are_promoted_after_one_four_and_eight_weeks(self) -> None:
        ranks = AllianceMemberRankId
        for has_others, expected in (
                (True, [ranks.Defender, ranks.Procurator, ranks.Deputy]), (False, [ranks.Recruit] * 3)):
            with self.subTest(has_others=has_others):
                game = ServerHere().game
                if has_others:
                    play(game, 1)
                membership = game.data.AllianceData
                membership.JoinDate, joined = game.now, game.now
                found = []
                for days in 8, 29, 57:
                    game.clock.set(joined + days * DAY_MS)
                    bring_up_to_date(game)
                    found.append(membership.RankId)
                self.assertEqual(found, expected)

    def test_whoever_has_built_everything_is_asked_for_no_more_buildings(self) -> None:
        game = ServerHere().game
        scene, researched = game.data.Sector.SectorScene, game.data.TechnologyCenter
        scene.SceneObjects, researched.ResearchedTechnologies = [], []
        for kind in game.configuration.types.values():
            things = [SceneObject(Id=100 * kind.Id + number, TypeId=kind.Id, ConstructionInfo=ConstructionObjInfo(
                Level=len(kind.SaleableInfo.LevelInfos))) for number in range(kind.SaleableInfo.Limit or 1)
            ] if kind.SaleableInfo else []
            if kind.BuildingInfo:
                scene.SceneObjects = [*scene.SceneObjects, *things]
            elif kind.TechnologyInfo:
                researched.ResearchedTechnologies = [*researched.ResearchedTechnologies, *things]
        for is_everything_built in (True, False):
            if not is_everything_built:
                scene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdQuarters).ConstructionInfo.Level -= 2
            with self.subTest(is_everything_built=is_everything_built):
                pack = open_pack(game, game.world["SpecialQuests"][2], 0, game.now)
                self.assertEqual([quest.QuestStaticData.NeedCollectPoints for quest in pack.PeriodicQuestsData],
                                 [] if is_everything_built else [2])
                self.assertEqual(41 in possible_tournaments(game, set()), not is_everything_built)

    def test_a_city_needs_victories_over_other_cities_for_its_next_level(self) -> None:
        server = ServerHere()
        game, client = server.game, Player(server)
        client.sign_in()
        city, city_data = game.state.City, game.alliance.AllianceData.AllianceCityData
        city.Level = city.HighestLevel = 3
        city_data.Resources.Cash = 60000
        city_data.PermittedUserIds = [game.user.Id]
        city_data.EnemyDowngrades = {1: 5}  # The five cities of level 1 were too small.
        for location in game.locations:
            if location.TowerInfo:
                location.OccupantAllianceId, location.TowerInfo.Level = game.alliance.AllianceId, 3

        def upgrade() -> None:
            client.call("UpgradeCity", {"AllianceId": game.alliance.AllianceId, "KnownAllianceRevision": 0})

        with self.assertRaisesRegex(Fault, "City lacks requirements"):
            upgrade()
        city_data.Resources.Cash = 59900
        gold = game.data.Account.Resources.GoldMoney
        with self.assertRaisesRegex(Fault, "City lacks requirements"):
            client.act("BuyCash", {"UpgradeCity": 1})
        self.assertEqual((city.UpgradeFinishTime, city_data.Resources.Cash, game.data.Account.Resources.GoldMoney),
                         (None, 59900, gold))
        client.act("BuyCash", {"UpgradeCity": 0})  # The alliance can keep the cash for later.
        lower_city_level(game, location_note(game, -2010), game.now, is_won=True)
        upgrade()
        self.assertEqual(city_data.Resources.Cash, 0)
        game.clock.set(game.now + 2 * DAY_MS)
        bring_up_to_date(game)
        self.assertEqual(city.Level, 4)

    def test_eight_members_reach_the_last_reward_of_the_tournament_about_towers(self) -> None:
        game = ServerHere().game
        while len(game.alliance.AllianceData.MembershipData.Members) < 8:
            newcomer = add_newcomer(game, "Newcomers", level=7, avatar=1, time=game.now - 28 * DAY_MS)
            add_member(game, game.alliance, newcomer.Id)
        begin_tournament(game, game.world.next_quest(49, game.now))
        game.clock.set(game.now + 2 * DAY_MS)
        bring_up_to_date(game)
        points = game.data.QuestData.OpenedStates.find(QuestId=49).Completions[0].Tournament.AllianceOverallPoints
        scale, = game.world.quest(49).TournamentAlliancePointsBonuses
        self.assertGreaterEqual(points, max(step for step, _ in scale.Items.items()))

    def test_players_compete_in_the_league_with_enough_or_the_most_rivals(self) -> None:
        """Each row has the levels of the others and the expected league. Each league spans ten levels."""
        game = ServerHere().game
        game.data.Account.Level = 41
        for levels, league in (([25, 25, 25, 45, 45], 3), ([25, 25, 25, 45, 45, 45], 5), ([5, 35, 35, 45, 55, 55], 4),
                               ([5, 25], 3), ([55], 5)):
            with self.subTest(levels):
                game.state.UserNotes = [UserNote(Id=2000 + number, Level=level).data
                                        for number, level in enumerate(levels)]
                state = game.world.next_quest(40, game.now)
                begin_tournament(game, state)
                self.assertEqual(state.Completions[0].Tournament.UserLeague, league)

    def test_an_alliance_with_a_required_level_gets_new_members(self) -> None:
        game = ServerHere().game
        end_membership(game)
        join(game, 505, AllianceMemberRankId.Recruit)
        for _ in range(2):  # A new player joins first the game, and then the alliance.
            ask_to_join(game, Random(0), game.now)
        self.assertEqual(len(game.alliance.AllianceData.MembershipData.Members), 3)

    def test_each_alliance_has_an_enemy_city_to_lower(self) -> None:
        """The city of the player's former alliance grows until the player attacks it."""
        game = ServerHere().game
        game.state.City.UpgradeStartTime, game.state.City.UpgradeFinishTime = game.now, game.now + DAY_MS
        end_membership(game)
        join(game, 502, AllianceMemberRankId.Recruit)
        northgate, levels = location_note(game, -2011), []
        for hours in 23, 2:
            game.clock.set(game.now + hours * HOUR_MS)
            bring_up_to_date(game)
            levels.append(northgate.CityInfo.Level)
        self.assertEqual(levels, [2, 3])
        end_membership(game)
        join(game, 501, AllianceMemberRankId.Recruit)
        bring_up_to_date(game)
        self.assertEqual(game.state.City.Level, 3)  # The upgrade from before doesn't raise it again.
        end_membership(game)
        join(game, 502, AllianceMemberRankId.Recruit)
        lower_city_level(game, northgate, game.now, True)
        self.assertEqual(dict(game.alliance.AllianceData.AllianceCityData.EnemyDowngrades.items()), {2: 1})

    def test_a_quest_that_has_opened_early_does_not_come_again(self) -> None:
        """In the story, quest 45 follows quest 44, and quest 58 follows quest 45."""
        game = ServerHere().game
        for opened_early, expected in (([], 45), ([45], 58), ([45, 58], None)):
            game.state.QuestsOpenedEarly = opened_early
            following = next_in_story(game, 44)
            self.assertEqual(following and following.QuestId, expected, opened_early)

    def test_achievements_hide_no_quest_that_guides_the_player(self) -> None:
        """The client shows the open quest with the lowest weight. An achievement can take weeks."""
        world = World(f"{FOLDER}/beginner.json")
        guiding = [world.quest(each["QuestId"]) for each in world["NextQuests"].values()]
        achievements = [quest for quest in world.quests() if any(
            quest.PrototypeId == ACHIEVEMENTS + level.PrototypeId
            for kind in world.configuration.data.QuestData.StatsQuestTypes for level in kind.Levels)]
        self.assertLess(max(quest.Weight for quest in guiding), min(quest.Weight for quest in achievements))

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
