"""Tests the player's marches and battles. The strength of an enemy depends on the enemy's level."""

from __future__ import annotations

from copy import deepcopy
from json import dump
from tempfile import NamedTemporaryFile
from typing import Any, Callable

from gameserver.alliance.alliances import add_member
from gameserver.alliance.towers import tower_of
from gameserver.army.armies import bunker_unit, counts_of, troops_of
from gameserver.army.homecoming import take_in_trained
from gameserver.army.marches import moving_state, new_unit
from gameserver.mail.mailbox import notify_player
from gameserver.map.raids import add_location
from gameserver.notes import location_note, user_note
from gameserver.quests.tournaments import begin_tournament
from gameserver.records.enums import MessageTypeId, ObjectTypeId, TroopsGroupId
from gameserver.records.player import TroopsPayload
from gameserver.simulation import bring_up_to_date
from tests.client import FOLDER, WORLD, Fault
from tests.player import Player, change_alliance, read_user, replace_user, resources
from tests.test_random_requests import ServerHere
from tests.test_server import SignedInTestCase

TROOPER, SCOUT, FURY, GUN, TRUCK = "1", "2", "3", "9", "92"
PLAYER, RAID = 0, 1
ATTACK, ROBBERY, OCCUPATION, INTELLIGENCE, REINFORCEMENT, MISSILE_STRIKE, BUNKER, RETURN = 1, 2, 3, 4, 5, 6, 7, 9
MARKET_TOWN = {"X": 122, "Y": 83}
ENEMY, ALLY, MINE, TOWER, DEPOSIT, CITY, OWN_CITY = 1003, 1002, -2001, -2004, -2020, -2010, -2011
ROCK, PAPER, SCISSORS = 1, 2, 3
RAID_NEXT_DOOR, VERY_STRONG = 3, 4
RAIDERS, ABANDONED_BASE, REFUGEES, FIRST_INFESTATION, TRAVELLERS = 1, 2, 9, 500, 501
TOO_LATE, MINE_IS_CLOSED = 1402, 1603
CHIP_QUARRY, DEEP_QUARRY = -2007, -2008
DAY = 86_400_000
HOSPITAL, SENATE = 152, 100
SHIELD, COVER, FAKE_ARMY, ONE_JOINT_ATTACK, ALL_JOINT_ATTACKS = 11100, 11110, 11710, 16001, 16003
LARGER_BUNKER, BATTLE_EXPERIENCE, FASTER_MINING = 22101, 11704, 11730
FIGHTER, RESCUE_DRONES, CYBER_DOG_TRAINING, SALVAGE_CREWS = "10004", 1259, 1059, 1101
MORE_RAIDS, MORE_INFESTATIONS = 10020, 21019
PLACE_FOR_A_MONTH, WATCHTOWER, STABLES, CAMOUFLAGE = 11780, 5, 7, 11
ALL_TROOPS = {"1": 120, "3": 40, "5": 12}
SNOW_CAMOUFLAGE = 5102


class ArmiesTest(SignedInTestCase):
    def send(self, target: int, order: int, troops: dict[str, int], kind: int = PLAYER, **more: Any) -> dict[str, Any]:
        return self.client.act(
            "SendUnit", {
                "OwnerUserId": 1001, "TargetUserId": target, "TargetTypeId": kind, "IsFromUserContacts": 0,
                "TroopsPayload": {"Order": order, "RobResources": 0, "Troops": {"CountByType": troops}}, **more
            })["Value"]

    def have(self, troops: dict[str, int], *items: int) -> None:
        """Gives the player these troops instead of the army at home, and one of each item."""
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"] = troops
        state["GameData"]["BlackMarketData"]["BoxesItems"].update({str(item): {"Count": 1} for item in items})
        replace_user(self.server, state)
        self.client.refresh()

    def home(self) -> dict[str, int]:
        return self.client.whole_state()["TroopsData"]["Troops"]["CountByType"]

    def units(self) -> list[dict[str, Any]]:
        return self.client.whole_state()["WorldData"]["Units"]

    def reports(self) -> list[dict[str, Any]]:
        messages = self.client.whole_state()["MessageData"]["Messages"]
        return [message["Body"]["BattleResult"] for message in messages if "BattleResult" in message["Body"]]

    def test_a_raid_location_is_won_and_closes(self) -> None:
        state = read_user(self.server)
        state["GameData"]["RaidData"]["NextLocationId"] = 1001  # the id of the player, which no location may have
        replace_user(self.server, state)
        money = self.state()["Account"]["Resources"]["Money"]
        self.send(3, ATTACK, ALL_TROOPS, RAID)
        self.advance("10s")
        report = self.reports()[-1]
        self.assertEqual((report["AttackerWon"], report["SectorUserId"]), (1, 3))
        lost = report["TroopsLosses"]["CountByType"][TROOPER]
        raids = self.state()["RaidData"]
        self.assertEqual((raids["MaxWonLevel"], [each["Closed"] for each in raids["Locations"] if each["Id"] == 3]),
                         (3, [True]))
        self.assertNotIn(1001, [each["Id"] for each in raids["Locations"]])
        # New locations are harder.
        self.assertEqual(max(each["Level"] for each in raids["Locations"]), 4)

        self.advance("10s")
        self.assertEqual(self.units(), [])
        self.assertGreaterEqual(self.home()[TROOPER], 120 - lost)
        self.assertGreater(self.state()["Account"]["Resources"]["Money"], money)
        kits = self.state()["HospitalData"]["ResurrectionKits"]
        self.assertEqual([kit["Losses"]["CountByType"]["InfantryUnit1"] for kit in kits], [lost // 2])
        found = max(int(item_id) for item_id in self.state()["InventoryData"]["InventoryItemsById"])
        self.client.act("UnsealInventoryItem", {"InventoryItemId": found})

    def test_garrisons_are_compared_with_those_who_may_fight_them(self) -> None:
        """A player without troops of the future would lose against any infestation."""
        self.send(3, ATTACK, ALL_TROOPS, RAID)
        self.advance("20s")
        self.client.act("FutureCity.Open", None)
        strengths = {False: set(), True: set()}
        for location in self.state()["RaidData"]["Locations"]:
            if not location.get("Closed"):
                strengths[location["TypeId"] >= FIRST_INFESTATION].add(location["Strength"])
        self.assertEqual(strengths[True], {VERY_STRONG})
        self.assertNotIn(VERY_STRONG, strengths[False])

    def test_a_garrison_is_compared_with_the_whole_army(self) -> None:
        """The enemies don't seem to become stronger when the player sends troops, not even if only scouts stay."""
        def strengths() -> list[int]:
            return [each["Strength"] for each in self.state()["RaidData"]["Locations"]]

        self.have({TROOPER: 120, SCOUT: 15})
        before = strengths()
        self.send(MINE, OCCUPATION, {TROOPER: 120})
        self.assertEqual(strengths(), before)
        # Missiles are no part of the army, so the enemies don't seem to become weaker during a missile strike.
        self.send(ENEMY, MISSILE_STRIKE, {"9900": 2})
        self.assertEqual(strengths(), before)

    def test_a_raid_location_shows_what_the_whole_army_would_lose(self) -> None:
        """The strength 1 means up to 10% of the troops, 2 up to 30%, 3 more than this, and 4 all of them."""
        shown, expected = [], []
        for number in (10, 20, 30, 40, 60, 60, 70, 80):
            self.have({TROOPER: number})
            location = next(each for each in self.state()["RaidData"]["Locations"] if not each.get("Closed"))
            self.send(location["Id"], ATTACK, {TROOPER: number}, RAID)
            self.advance("2h")  # The survivors are back.
            lost = self.reports()[-1]["TroopsLosses"]["CountByType"].get(TROOPER, 0) / number
            shown.append(location["Strength"])
            expected.append(1 + (lost > 0.1) + (lost > 0.3) + (lost == 1))
        self.assertEqual(shown, expected)
        self.assertEqual(set(shown), {1, 2, 3, 4})

    def test_a_beginner_is_safe_from_new_enemies_only(self) -> None:
        server = ServerHere()
        game, self.client = server.game, Player(server)
        self.client.sign_in()
        beginner = user_note(game, ENEMY)
        beginner.Level, beginner.RegistrationTime = 5, game.now
        first_new_id = game.data.MessageData.NextMessageId
        for _ in range(2):
            self.send(ENEMY, ATTACK, {TROOPER: 10})
            game.clock.set(game.now + DAY // 2)
            bring_up_to_date(game)
        outcomes = [message.Body.TypeId for message in game.data.MessageData.Messages
                    if message.Header.Id >= first_new_id and message.Body.BattleResult]
        self.assertEqual(outcomes, [MessageTypeId.UserUnderNoviceProtection, MessageTypeId.BattleResult])

    def test_a_find_without_room_in_the_store_waits_for_eight_days(self) -> None:
        self.client.act("MoveInventoryItemFromActiveSlot",
                        {"InventoryItemId": 1, "TargetInventorySlotId": 14})  # the last free slot
        self.send(3, ATTACK, ALL_TROOPS, RAID)
        self.advance("20s")
        places = {number: item["InventoryItemInfo"]["SlotId"]
                  for number, item in self.state()["InventoryData"]["InventoryItemsById"].items()}
        found = max(places, key=int)
        self.assertEqual(places[found], 22)  # An expired item was in this slot.
        self.assertNotIn("6", places)

        def mail() -> tuple[list[Any], int]:
            """Returns the items in the player's reports, and the number of messages about the full storage."""
            bodies = [message["Body"] for message in self.client.whole_state()["MessageData"]["Messages"]]
            return ([body["InventoryItems"] for body in bodies if "InventoryItems" in body],
                    sum("storage is full" in body.get("Text", "") for body in bodies))

        self.assertEqual(mail(), ([[{"Rareness": 2, "Tier": 1058}]], 1))
        self.advance("191h")
        self.assert_refused(
            2122, lambda: self.client.act("MoveInventoryItemToStorageSlot",
                                          {"InventoryItemId": int(found), "TargetInventorySlotId": 11}))
        self.advance("1h")
        self.assert_refused(
            1, lambda: self.client.act("MoveInventoryItemToStorageSlot",
                                       {"InventoryItemId": int(found), "TargetInventorySlotId": 11}))
        self.have(ALL_TROOPS)
        self.send(6, ATTACK, ALL_TROOPS, RAID)
        self.advance("1h")
        items, letters = mail()
        self.assertEqual((len(items), letters), (2, 1))  # The player hasn't read the first message yet.

    def test_nobody_makes_up_what_his_troops_bring_or_who_goes(self) -> None:
        gold, troops = self.state()["Account"]["Resources"]["GoldMoney"], {"Order": OCCUPATION, "RobResources": 0}
        for squad in ([], [77], [3, 3]):
            with self.subTest(squad), self.assertRaises(Fault):
                self.client.act(
                    "SendUnit", {
                        "OwnerUserId": 1001, "TargetUserId": MINE, "TargetTypeId": PLAYER, "IsFromUserContacts": 0,
                        "TroopsPayload": troops | {"GeneralsSquad": {"GeneralIds": squad}}
                    })
        with self.assertRaises(Fault):
            self.send(1, 11, {TROOPER: 1}, 2)  # This march attacks a monster without a general.
        self.client.act(
            "SendUnit", {
                "OwnerUserId": 1001, "TargetUserId": MINE, "TargetTypeId": PLAYER, "IsFromUserContacts": 0,
                "TroopsPayload": troops | {
                    "Troops": {"CountByType": {TROOPER: 5}}, "Resources": resources(GoldMoney=9000.0),
                    "SupportTroops": [{"OwnerUserId": 1001, "Troops": {"CountByType": {TROOPER: 500}}}]
                }
            })
        self.client.act("CancelUnit", {"UnitId": self.units()[-1]["UnitId"]})
        self.advance("1m")
        self.assertEqual(self.state()["Account"]["Resources"]["GoldMoney"], gold)
        self.assertLess(self.home()[TROOPER], 500)

    def test_a_march_that_cannot_end_does_not_end_the_game(self) -> None:
        self.send(MINE, OCCUPATION, {TROOPER: 5})
        state = read_user(self.server)
        state["GameData"]["WorldData"]["Units"][-1] |= {"TargetTypeId": 2, "TargetUserId": 1
                                                        }  # Only generals can fight monsters.
        replace_user(self.server, state)
        self.advance("1d")
        self.client.refresh()
        self.assertIn("normalize", str(self.server.control("POST", "refusals")))

    def test_troops_learn_from_those_they_beat(self) -> None:
        def learned() -> float:
            return self.state()["TroopsData"].get("BattleExperienceByTroopsTierId", {}).get("1", 0.0)

        def fight(location: int) -> float:
            """Wins at this raid location, and returns the experience that each trooper got for one defeated enemy per
            soldier."""
            before = learned()
            self.send(location, ATTACK, ALL_TROOPS, RAID)
            self.advance("1h")
            report = self.reports()[-1]
            rank = next(rank for rank in report["AttackerTroopsTiersInfosByUser"]["1001"] if rank["TierId"] == 1)
            self.assertGreater(rank["Experience"], 0)
            self.assertEqual((rank["ExperienceTierTotalBefore"], rank["ExperienceTierTotalAfter"],
                              [each["TypeId"] for each in rank["TroopsExperience"]]), (before, learned(), [1]))
            fallen = sum(report["OpponentTroopsLosses"]["CountByType"].values())
            return rank["Experience"] / ALL_TROOPS[TROOPER] / (fallen / sum(ALL_TROOPS.values()))

        usual = fight(3)
        self.have(ALL_TROOPS, BATTLE_EXPERIENCE)
        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": BATTLE_EXPERIENCE, "TargetUserId": 1001})
        self.assertAlmostEqual(fight(1) - usual, 0.5)

    def test_a_tier_of_troops_rises_only_for_enough_level_up_points(self) -> None:
        def upgrade(points: int | None) -> None:
            state = read_user(self.server)
            state["GameData"]["TroopsData"].pop("TiersLevelInfo", None)
            state["GameData"]["Account"].pop("LevelUpPoints", None)
            if points is not None:
                state["GameData"]["Account"]["LevelUpPoints"] = points
            replace_user(self.server, state)
            self.client.refresh()
            self.client.act("Troops.UpgradeTroopsTier", {"TierId": 1})

        self.assert_refused(10402, lambda: upgrade(0))
        self.assertEqual(self.state()["Account"]["LevelUpPoints"], 0)
        for points in (1, None):  # If the server hasn't counted the points yet, the player has those of all levels.
            upgrade(points)
        self.assertGreater(self.state()["Account"]["LevelUpPoints"], 0)

    def test_troops_guard_a_building_outside(self) -> None:
        def staying() -> list[dict[str, int]]:
            return [
                unit["TroopsPayload"]["Troops"]["CountByType"] for unit in self.units()
                if "StateInTargetSector" in unit and unit.get("TargetExternalSlotId") == 1
            ]

        home = self.home()[FURY]
        for number in (20, 10):
            self.send(1001, REINFORCEMENT, {FURY: number}, TargetExternalSlotId=1)
            self.advance("61s")
        self.assertEqual(staying(), [{FURY: 30}])
        self.send(1001, RETURN, {FURY: 25}, TargetExternalSlotId=1)
        self.assertEqual((self.home()[FURY], staying()), (home - 30, [{FURY: 5}]))
        self.advance("61s")
        self.assertEqual(self.home()[FURY], home - 5)
        self.client.act("HideExternalBuilding", {"Id": 1})
        self.advance("61s")
        self.assertEqual((self.home()[FURY], self.units()), (home, []))

    def test_what_was_made_at_a_lent_place_waits_until_the_building_stands_again(self) -> None:
        self.server.control("POST", "give", {"GoldMoney": 1000})
        self.client.act("BlackMarket.BuyItem", {"TypeId": PLACE_FOR_A_MONTH, "Count": 1, "Activate": 0})
        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": PLACE_FOR_A_MONTH, "TargetUserId": 1001})
        with self.assertRaises(Fault):
            self.client.act("ConstructExternalBuilding", {"TypeId": WATCHTOWER, "MapPos": MARKET_TOWN})
        for kind, x in (WATCHTOWER, 117), (STABLES, 123):
            self.client.act("ConstructExternalBuilding", {"TypeId": kind, "MapPos": {"X": x, "Y": 79}})
            self.advance("61m")
        self.advance("30d")
        works, *_, stables = self.state()["ExternalSlotsData"]["BuildingsData"]["Buildings"]
        self.assertNotIn("SlotId", works)
        self.client.act("HideExternalBuilding", {"Id": stables["Id"]})
        self.client.act("DeployExternalBuilding", {"BuildingId": works["Id"], "MapPos": {"X": 125, "Y": 79}})
        self.advance("10m")
        self.client.act("CollectPrizes", {"Id": works["Id"]})

    def test_a_construction_outside_goes_on_when_the_other_one_is_interrupted(self) -> None:
        self.server.control("POST", "give", {"GoldMoney": 1000})
        self.client.act("BlackMarket.BuyItem", {"TypeId": PLACE_FOR_A_MONTH, "Count": 1, "Activate": 0})
        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": PLACE_FOR_A_MONTH, "TargetUserId": 1001})
        self.client.act("ConstructExternalBuilding", {"TypeId": STABLES, "MapPos": {"X": 123, "Y": 79}})
        for case in ("destroyed", "stored"):
            state = read_user(self.server)
            now = state["GameData"]["NormalizationTime"]
            works, *_, stables = state["GameData"]["ExternalSlotsData"]["BuildingsData"]["Buildings"]
            works["ConstructionInfo"]["Level"], works["ConstructionLeftTime"] = 1, 30 * 60 * 10_000_000  # ticks
            stables["IsBroken"], stables["ConstructionInfo"] = 0, {
                **works["ConstructionInfo"], "ConstructionStartTime": now, "ConstructionFinishTime": now + DAY}
            replace_user(self.server, state)
            self.client.refresh()
            if case == "destroyed":
                self.invade(2000, SlotId=stables["SlotId"])
            else:
                self.client.act("HideExternalBuilding", {"Id": stables["Id"]})
                self.advance("31m")
            with self.subTest(case):
                works = self.state()["ExternalSlotsData"]["BuildingsData"]["Buildings"][0]
                self.assertEqual(works["ConstructionInfo"]["Level"], 2)

    def test_a_building_outside_of_another_player_is_destroyed_until_he_repairs_it(self) -> None:
        def screws() -> float:
            return self.state()["ExternalSlotsData"]["BuildingsData"]["Screws"]

        def is_broken() -> int:
            notes = self.client.call("UserNoteManager.GetNotes", {"UserIds": [ENEMY]})["u"]
            return next(note for note in notes if note["i"] == ENEMY)["es"][0]["b"]["b"]

        state = read_user(self.server)
        state["GameData"]["QuestData"]["OpenedStates"].append({
            "QuestId": 39, "PrototypeId": 300015, "StateId": 5,
            "Completions": [{"Periodic": {"QuestData": {"PrototypeId": 300015, "NeedCollectPoints": 100}}}]
        })
        replace_user(self.server, state)
        before = screws()
        for wins in (True, False):  # The second attack finds nothing to destroy.
            self.send(ENEMY, ATTACK, {TROOPER: 40, FURY: 20}, TargetExternalSlotId=1)
            self.advance("2h")
            self.assertEqual((screws(), is_broken(), self.units()), (before + 15, 1, []), wins)
        self.assertEqual([
            report["ExternalSlotResult"]["ScrewsForDestruction"]
            for report in self.reports() if "ExternalSlotResult" in report
        ], [15])
        self.assertEqual(
            self.client.state["QuestData"]["OpenedStates"][-1]["Completions"][0]["Periodic"]["CurrentPoints"], 15)
        self.advance("8h")
        self.assertEqual(is_broken(), 0)

    def invade(self, troopers: int, **place: int) -> dict[str, Any]:
        """Sends an enemy with these troops. Returns the report of the battle."""
        self.server.control("POST", "invade", {"UserId": ENEMY, "Troops": {TROOPER: troopers}, **place})
        if "SlotId" in place:  # A general leads these troops, and the player can request the general's data.
            found, = self.client.call("GetGeneralParameters_User", {"GeneralIdsByUser": {ENEMY: [ENEMY]}})["Generals"]
            self.assertEqual((found["i"]["o"], found["r"][0]["i"]), (ENEMY, ENEMY))
        self.advance("2h" if "SlotId" in place else "1s")
        return self.reports()[-1]

    def test_a_garrison_holds_a_building_outside_until_too_many_come(self) -> None:
        self.send(1001, REINFORCEMENT, {FURY: 30}, TargetExternalSlotId=1)
        self.advance("61s")
        for troopers, wins in (10, 0), (2000, 1), (1, 1):
            with self.subTest(troopers):
                report = self.invade(troopers, SlotId=1)
                works = self.state()["ExternalSlotsData"]["BuildingsData"]["Buildings"][0]
                stays = [unit for unit in self.units() if unit["OwnerUserId"] == 1001]
                self.assertEqual(
                    (report["AttackerWon"], report["ExternalSlotResult"]["SlotId"], works["IsBroken"], len(stays)),
                    (wins, 1, bool(wins), 1 - wins))
                self.assertEqual(report["FriendlyTroopsLosses"], report["TroopsLosses"])
                if wins:
                    self.client.act("ReviveExternalBuilding", {"Id": 1})
                    self.advance("1d")
        self.client.act("CollectPrizes", {"Id": 1})

    def test_a_mine_is_held_or_lost(self) -> None:
        for mine in MINE, DEPOSIT:
            self.send(mine, OCCUPATION, {FURY: 15})
            self.advance("15m")
            for troopers, wins in (10, 0), (2000, 1):
                with self.subTest(mine=mine, troopers=troopers):
                    report = self.invade(troopers, LocationId=-mine)
                    self.assertEqual((report["AttackerWon"], report["SectorUserId"], len(self.units())),
                                     (wins, mine, 1 - wins))
                    note = self.client.call("GetOwnLocations", {"LocationIds": [-mine]})["l"][0]["g"]
                    self.assertEqual(note["o"], ENEMY if wins else 1001)

    def test_an_alliance_city_keeps_its_level_even_if_its_guards_lose(self) -> None:
        self.send(OWN_CITY, REINFORCEMENT, {FURY: 40})
        self.advance("2h")
        level = self.client.call("GetLocationNotes", {"LocationIds": [-OWN_CITY]})[0]["CityInfo"]["Level"]
        # Without the troops of an ally, 150 attackers would win.
        for troopers, wins in (10, 0), (150, 0), (5000, 1):
            report = self.invade(troopers, LocationId=-OWN_CITY)
            self.assertEqual((report["AttackerWon"], report["AttackerTroopsOrder"], report["AllianceCityInfo"]["NewLevel"],
                              len(self.units())), (wins, ATTACK, level, 1 - wins))
        note = self.client.call("GetLocationNotes", {"LocationIds": [-OWN_CITY]})[0]
        self.assertEqual((note["OccupantAllianceId"], note["CityInfo"]["Level"]), (501, level))

    def test_a_tower_is_held_the_better_the_more_it_is_fortified(self) -> None:
        self.send(-2005, REINFORCEMENT, {TROOPER: 40})
        self.advance("1h")
        state = read_user(self.server)
        state["GameData"]["WorldData"]["Units"][-1]["TroopsPayload"]["Troops"]["CountByType"] = {TROOPER: 9000}
        replace_user(self.server, state)
        self.server.control("POST", "give", {"GoldMoney": 1000})
        before = self.invade(9000, LocationId=2005)
        self.client.act(
            "ContributeFortificationResources",
            {"TowerId": 2005, "FortificationTypeId": 0, "Resources": resources(GoldMoney=400), "StartUpgrade": 0})
        after = self.invade(9000 - before["TroopsLosses"]["CountByType"][TROOPER], LocationId=2005)
        shares = [
            report["TroopsLosses"]["CountByType"][TROOPER] / report["TroopsInitial"]["CountByType"][TROOPER]
            for report in (before, after)
        ]
        self.assertLess(shares[1], shares[0] * 0.95)
        self.assertEqual(self.invade(90_000, LocationId=2005)["AttackerTroopsOrder"], OCCUPATION)
        self.assertEqual(self.units(), [])
        with self.assertRaises(Fault):
            self.client.act("BuyTowerUnitSlot", {"TowerId": 2005, "SlotId": 11})

    def test_reports_about_a_tower_name_the_alliance_that_held_it(self) -> None:
        self.send(-2005, REINFORCEMENT, {TROOPER: 10})
        self.advance("1h")
        self.assertEqual(self.invade(90_000, LocationId=2005)["DefenderAllianceId"], 501)
        for order, troops in (INTELLIGENCE, {SCOUT: 2}), (ATTACK, {TROOPER: 30, FURY: 5}):
            self.send(-2005, order, troops)
            self.advance("1h")
            self.assertEqual(self.reports()[-1]["DefenderAllianceId"], 502)

    def test_drones_save_some_of_the_troops_at_a_tower_even_if_it_is_lost(self) -> None:
        self.with_future({FIGHTER: 10}, {RESCUE_DRONES: 3})
        self.send(-2005, REINFORCEMENT, {FIGHTER: 10})
        self.advance("1h")
        report = self.invade(90_000, LocationId=2005)
        self.assertEqual((report["AttackerWon"], report["TroopsLosses"]["CountByType"],
                          report["OwnSpecialAbilities"][0]["AbilityActive"]), (1, {FIGHTER: 7}, 1))
        self.advance("1h")
        self.assertEqual((self.home()[FIGHTER], self.units()), (3, []))

    def test_a_member_with_the_permission_sends_attackers_home_from_a_tower(self) -> None:
        home = self.home()
        self.send(-2005, REINFORCEMENT, {TROOPER: 10, FURY: 5})
        self.advance("1h")
        with self.assertRaisesRegex(Fault, "permission"):
            self.client.call("ReturnTowerAttackingUnits", {"TowerId": 2005})
        change_alliance(self.server, {"TowerData": {"MembersPermittedToReturnTowerTroops": [1001]}})
        self.client.call("ReturnTowerAttackingUnits", {"TowerId": 2005})
        ally, = [
            unit for unit in self.client.call("GetOwnLocations", {"LocationIds": [2005]})["l"][0]["g"]["wd"]["u"]
            if unit["o"] != self.units()[0]["OwnerUserId"]
        ]
        self.assertEqual(list(ally["pt"]["t"]["t"]), [TROOPER])
        self.assertEqual(
            [unit["TroopsPayload"]["Troops"]["CountByType"]
             for unit in self.units() if "StateInTargetSector" in unit], [{TROOPER: 10}])
        self.advance("1h")
        self.assertEqual(self.home()[FURY], home[FURY])

    def test_members_with_the_permission_send_others_home_from_a_tower(self) -> None:
        self.server.stop()
        self.server = self.client.server = self.start("--feature", "defender_limit_enabled")
        self.client.sign_in()

        def others() -> list[int]:
            slots = self.client.call("GetOwnLocations", {"LocationIds": [2005]})["l"][0]["g"]["td"]["s"]
            return [slot["i"] for slot in slots if slot.get("uid") not in (None, 1001)]

        def send_home() -> None:
            self.client.call("ReturnUnitFromTowerSlot", {"TowerId": 2005, "SlotId": slot, "ReturnAll": 1})

        slot, = others()
        with self.assertRaisesRegex(Fault, "permission"):
            send_home()
        change_alliance(self.server, {"TowerData": {"MemberPermittedToReturnTroopsFromSlots": [1001]}})
        send_home()
        self.assertEqual(others(), [])

    def test_towers_make_mutants_with_what_battles_brought(self) -> None:
        def antigen(tower: int) -> float:
            return self.client.call("GetOwnLocations", {"LocationIds": [tower]})["l"][0]["g"]["td"]["a"]

        before = antigen(2005) + antigen(2006)
        self.send(ENEMY, ATTACK, {TROOPER: 60, FURY: 30})
        self.send(-2006, REINFORCEMENT, {TROOPER: 30, FURY: 5})
        self.advance("1h")
        gained = self.reports()[-1]["AntigenGained"]
        self.assertGreater(gained, 0)
        self.assertEqual(antigen(2005) + antigen(2006), before + gained)

        held = antigen(2006)
        changed = self.client.call("MutateTroops", {"TowerId": 2006, "Troops": {"CountByType": {TROOPER: 20, FURY: 2}}})
        self.assertEqual((changed["AntigenUsed"], changed["ChangedTroops"]["CountByType"]),
                         (24, {TROOPER: 10, FURY: 3, "64": 20, "66": 2}))
        self.assertEqual(antigen(2006), held - 24)
        for tower, troops in ((2006, {"64": 1}), (2006, {TROOPER: 11}), (2005, {TROOPER: 1})):
            with self.subTest(troops), self.assertRaises(Fault):
                self.client.call("MutateTroops", {"TowerId": tower, "Troops": {"CountByType": troops}})

    def test_too_few_are_lost(self) -> None:
        self.send(3, ATTACK, {TROOPER: 20}, RAID)
        self.advance("1m")
        self.assertEqual([self.reports()[-1]["AttackerWon"], self.units()], [0, []])
        self.assertEqual(self.state()["RaidData"]["MaxWonLevel"], 2)

    def test_a_story_goes_on_when_its_step_is_done(self) -> None:
        self.send(4, ATTACK, ALL_TROOPS, RAID)
        self.advance("20m")
        self.assertNotIn("StoryData", self.state()["RaidData"])
        home = self.home()
        self.send(5, REINFORCEMENT, {kind: home[kind] for kind in ALL_TROOPS}, RAID)
        self.advance("20m")
        data = self.state()
        self.assertEqual(data["RaidData"]["StoryData"], {"StoryInfoById": {"1": {"CompletedStep": 1}}})
        quest = next(each for each in data["QuestData"]["OpenedStates"]
                     if "StoryId" in (each["Completions"][0].get("RaidLocation") or {}))
        self.assertEqual(quest["StateId"], 9)
        self.assertIn({"StoryId": 1, "StepId": 2}, [each.get("StoryInfo") for each in data["RaidData"]["Locations"]])

    def test_players_are_rated_by_their_battles(self) -> None:
        def rating() -> dict:
            return self.client.call("Rating.GetUserRatingsWithPosition", 1001)

        def best() -> int:
            return self.client.call(
                "Rating.GetTop", {
                    "RatingType": 1, "RatingPeriod": 0, "EntityId": 0, "Points": 0, "Move": 0, "Count": 1,
                    "WithStartPosition": 1
                })["TopItems"][0]["Points"]

        before, record = rating(), best()
        self.assertEqual((before["AttackerRating"]["ThisWeekPoints"], before["AttackerRating"]["ThisWeekPlace"]),
                         (0, -1))
        self.send(ENEMY, ROBBERY, ALL_TROOPS)
        self.advance("20m")
        after, report = rating(), self.reports()[-1]
        fallen = sum(report["OpponentTroopsLosses"]["CountByType"].values())
        self.assertEqual((report["RatingPointsAttacker"], report["RatingPointsRobber"]),
                         (after["AttackerRating"]["ThisWeekPoints"], after["RobberRating"]["ThisWeekPoints"]))
        self.assertEqual(after["AttackerRating"]["ThisWeekPoints"], fallen)
        self.assertEqual(after["AttackerRating"]["AllTimePoints"], before["AttackerRating"]["AllTimePoints"] + fallen)
        self.assertGreater(after["RobberRating"]["ThisWeekPoints"], 0)
        self.assertGreaterEqual(after["AttackerRating"]["ThisWeekPlace"], 0)
        self.assertEqual(after["RaidsRating"], before["RaidsRating"])
        self.advance("7d")
        self.assertGreaterEqual(rating()["AttackerRating"]["LastWeekPoints"], fallen)
        self.assertGreater(best(), record)  # Other players fight too.

    def test_tournaments_count_fallen_enemies_by_their_strength(self) -> None:
        def points() -> int:
            tournament = next(each for each in self.state()["QuestData"]["OpenedStates"] if each["QuestId"] == 40)
            return tournament["Completions"][0]["Tournament"]["GatheredUserPoints"][0]["Value"]

        before = points()
        self.send(ENEMY, ATTACK, ALL_TROOPS)
        self.advance("20m")
        fallen = self.reports()[-1]["OpponentTroopsLosses"]["CountByType"]
        # A fury is three times as strong as a trooper.
        self.assertGreaterEqual(points(), before + fallen[TROOPER] + 3 * fallen[FURY])

    def test_attacks_on_allies_earn_no_points(self) -> None:
        self.client.act("BlackMarket.Buy", {"TypeId": 9902, "Number": 2})
        for order, troops in ((MISSILE_STRIKE, {"9902": 1}), (ATTACK, {TROOPER: 50})):
            for target, has_points in ((ENEMY, True), (ALLY, False)):
                with self.subTest(order=order, target=target):
                    self.send(target, order, troops)
                    self.advance("1h")
                    report = self.reports()[-1]
                    self.assertEqual(report["SectorUserId"], target)
                    self.assertGreater(sum(report["OpponentTroopsLosses"]["CountByType"].values()), 0)
                    self.assertEqual(("RatingPointsAttacker" in report, "StatisticsByTournament" in report),
                                     (has_points, has_points))

    def test_robberies_bring_loot_and_are_counted(self) -> None:
        called_back = self.send(ENEMY, ROBBERY, ALL_TROOPS)
        self.client.act("CancelUnit", {"UnitId": called_back["UnitId"]})
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], 10)
        self.advance("1m")
        self.send(ENEMY, ROBBERY, ALL_TROOPS)
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], 9)
        self.advance("20m")
        report = self.reports()[-1]
        self.assertEqual(report["AttackerWon"], 1)
        self.assertGreater(report["RobberyResult"]["Resources"]["Uranium"], 0)
        self.advance("3h")
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], 10)
        for _ in range(11):
            self.send(ENEMY, ROBBERY, {TROOPER: 1})
            self.advance("10m")
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], 0)

    def test_effects_allow_more_robberies_and_bring_more_loot(self) -> None:
        def rob() -> float:
            self.send(ENEMY, ROBBERY, ALL_TROOPS)
            self.advance("20m")
            return self.reports()[-1]["RobberyResult"]["Resources"]["Uranium"]

        usual = rob()
        self.server.stop()
        self.server = self.start()
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        state = read_user(self.server)
        begun = {
            "StateOrderId": 100, "Until": state["GameData"]["NormalizationTime"] + 86400_000,
            "BlackMarketItemTypeId": 0, "LifeTime": 0
        }
        state["GameData"]["EffectData"] = {
            "EffectItems": [{
                "OwnerUserId": 1001, "TargetUserId": 1001, "TypeId": 39,
                "ActiveState": {**begun, "Id": 1, "Power": 1.5, "UsageLeft": 1, "UsageTotal": 1}
            }, {
                "OwnerUserId": 1001, "TargetUserId": 1001, "TypeId": 74,
                "ActiveState": {**begun, "Id": 2, "Power": 1, "UsageLeft": 1, "UsageTotal": 1}
            }], "NextObjectId": 3
        }
        replace_user(self.server, state)
        before = self.state()["WorldData"]["RobberyCounter"]
        # A recalled robbery must not use up the effects.
        self.client.act("CancelUnit",
                        {"UnitId": self.send(ENEMY, ROBBERY, ALL_TROOPS)["UnitId"]})
        self.advance("1m")
        self.assertAlmostEqual(rob() / usual, 1.5, 2)
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], before)
        self.send(ENEMY, ROBBERY, {TROOPER: 1})
        self.assertLess(self.state()["WorldData"]["RobberyCounter"], before)

    def test_generals_for_robberies_bring_more_of_some_loot(self) -> None:
        state = read_user(self.server)
        state["GameData"]["GeneralsData"]["GeneralCollection"][0].update(
            {"TypeId": 15000, "Rarity": 5, "Rank": 6, "Level": 3})
        replace_user(self.server, state)
        self.client.refresh()
        self.client.act(
            "SendUnit", {
                "OwnerUserId": 1001, "TargetUserId": ENEMY, "TargetTypeId": 0, "IsFromUserContacts": 0,
                "TroopsPayload": {
                    "Order": ROBBERY, "RobResources": 0, "Troops": {"CountByType": ALL_TROOPS},
                    "GeneralsSquad": {"GeneralIds": [1]}
                }
            })
        self.advance("20m")
        loot = self.reports()[-1]["RobberyResult"]["Resources"]
        self.assertAlmostEqual(loot["Money"] / loot["Uranium"], 1.43, 2)
        self.assertAlmostEqual(loot["Titanite"] / loot["Uranium"], 1.32, 2)

    def test_a_look_brings_troops_until_its_end(self) -> None:
        state = read_user(self.server)
        items = self.server.control("GET", "configuration.wire")["bk"]["i"]
        skin, = (item["ts"] for item in items if item["i"] == SNOW_CAMOUFLAGE)
        state["GameData"]["CitySkinsData"]["TemporarySectorSkinData"]["SkinBoxes"] = {"12": {"Count": 1, "Skin": skin}}
        replace_user(self.server, state)
        self.client.refresh()
        self.client.act("TemporarySkinManager.ActivateTempSkin", {"SkinTemplateId": 12})
        self.advance("11h")  # The troops in training are ready now.
        troopers = self.home()[TROOPER]
        self.advance("2h")
        self.assertEqual(self.home()[TROOPER], troopers + 25)
        self.advance("10d")
        self.assertEqual(self.home()[TROOPER], troopers + 14 * 25)

    def test_robbers_fill_their_trucks_with_what_the_player_has_chosen(self) -> None:
        titanite = 2
        order = {
            "OwnerUserId": 1001, "TargetUserId": ENEMY, "TargetTypeId": PLAYER, "IsFromUserContacts": 0,
            "TroopsPayload": {
                "Order": ROBBERY, "RobResources": 0, "Troops": {"CountByType": ALL_TROOPS},
                "PrioritizedRobberyResourceType": titanite
            }
        }
        with self.assertRaises(Fault):
            self.client.act("SendUnit", order)
        state = read_user(self.server)
        state["GameData"]["BlackMarketData"]["BoxesItems"]["24100"] = {"Count": 1}
        replace_user(self.server, state)
        self.client.act("BlackMarket.ActivateItem", {"TypeId": 24100, "ActivateAll": 0, "Count": 1})
        self.client.act("SendUnit", order)
        self.advance("20m")
        loot = self.reports()[-1]["RobberyResult"]["Resources"]
        self.assertGreater(loot["Titanite"], max(loot["Money"], loot["Uranium"]))

    def test_the_notes_on_a_player_tell_how_battles_ended_and_what_he_has(self) -> None:
        self.client.act("UserContactManager.AddOrMoveContact", {"UserId": ENEMY, "GroupId": 1})
        self.send(ENEMY, INTELLIGENCE, {"2": 1})
        self.advance("20m")
        note = self.state()["KnownUsersData"]["ContactData"]["Contacts"][-1]
        self.assertEqual([note["ResourcesInteractionTypeId"], note["InteractionTypeId"]], [4, 4])
        self.assertGreater(note["Resources"]["Uranium"], 0)
        self.send(ENEMY, ROBBERY, ALL_TROOPS)
        self.advance("20m")
        note, report = self.state()["KnownUsersData"]["ContactData"]["Contacts"][-1], self.reports()[-1]
        self.assertEqual(
            [note["ResourcesInteractionTypeId"], sum(note["Resources"].values())],
            [2, sum(report["RobberyResult"]["Resources"].values())])
        self.assertIn(sum(report["OpponentTroopsLosses"]["CountByType"].values()), note["OpponentUserLosses"])
        self.send_goods(ENEMY, 1)  # A caravan isn't a battle, so it has no winner.
        for method in "RemoveContact", "AddOrMoveContact":
            self.client.act(f"UserContactManager.{method}", {"UserId": ENEMY, "GroupId": 1})
        note = self.state()["KnownUsersData"]["ContactData"]["Contacts"][-1]
        self.assertEqual([note["InteractionTypeId"], note["UserWon"][0]], [7, None])

    def test_robbers_take_no_more_than_they_may(self) -> None:
        past_midnight = read_user(self.server)["GameData"]["NormalizationTime"] % DAY
        self.advance(f"{DAY - past_midnight}ms")  # starts a new day, so that the whole test takes place on one day
        start = read_user(self.server)
        now = start["GameData"]["NormalizationTime"]
        midnight = now // DAY * DAY
        cases = {
            "none left today": ({"RobberyCounter": 0, "NextAvailableRobberyDate": now + DAY}, 0),
            "all of a day": ({"ResourcesRobbed": 99_990, "LastResourcesRobbedDate": now}, 9),
            "all of a week from one player": ({
                "ResourcesFlow": [{
                    "UserId": ENEMY, "DailyResourceFlows": [{"Date": midnight - 7 * DAY, "Resources": 100_000},
                                                            {"Date": midnight - 6 * DAY, "Resources": 99_990}]
                }]
            }, 9)
        }
        for name, (before, loot) in cases.items():
            with self.subTest(name):
                state = deepcopy(start)
                state["GameData"]["WorldData"] |= before
                replace_user(self.server, state)
                self.send(ENEMY, ROBBERY, ALL_TROOPS)
                self.advance("20m")
                report = self.reports()[-1]
                self.assertEqual([report["AttackerWon"],
                                  sum(report["RobberyResult"].get("Resources", {}).values())], [1, loot])

    def test_vip_brings_more_robberies_while_it_lasts(self) -> None:
        state = read_user(self.server)
        state["GameData"]["VipData"] = {"VipLevel": 4, "VipPoints": 1500}
        state["GameData"]["BlackMarketData"]["BoxesItems"]["502"] = {"Count": 1}  # an item for a day of VIP
        replace_user(self.server, state)
        self.client.refresh()
        self.client.act("BlackMarket.ActivateItem", {"TypeId": 502, "ActivateAll": 0, "Count": 1})

        def left() -> int:
            return self.state()["WorldData"]["RobberyCounter"]

        self.advance("23h")
        self.assertEqual(left(), 12)
        self.advance("2h")
        self.send(ENEMY, ROBBERY, {TROOPER: 1})
        self.assertEqual(left(), 11)
        self.advance("1d")
        self.assertEqual(left(), 11)

    def test_missiles_hit_and_are_counted(self) -> None:
        with self.assertRaises(Fault):
            self.send(1003, 6, {TROOPER: 1})
        self.send(1003, 6, {9900: 1})
        self.assertEqual(self.state()["TroopsData"]["MissileStorage"]["CountByType"], {"9900": 1})
        self.advance("4m")
        self.assertEqual(self.state()["WorldData"]["Units"], [])
        self.assertEqual(self.state()["WorldData"]["MissileStrikesCounter"], 4)
        self.assertGreater(sum(self.reports()[-1]["OpponentTroopsLosses"]["CountByType"].values()), 0)
        self.client.act("BlackMarket.Buy", {"TypeId": 9902, "Number": 1})
        self.send(ALLY, 6, {9902: 1})
        self.advance("4m")
        self.assertEqual([report.get("HiddenMissileAttack") for report in self.reports()[-2:]], [0, 1])
        self.advance("10h")
        self.assertEqual(self.state()["WorldData"]["MissileStrikesCounter"], 5)

    def test_a_report_of_reinforcements_stays_as_it_was(self) -> None:
        for number in (5, 7):
            self.send(ALLY, REINFORCEMENT, {TROOPER: number})
            self.advance("1h")
        bodies = [message["Body"] for message in self.client.whole_state()["MessageData"]["Messages"]]
        self.assertEqual([body["Troops"]["CountByType"][TROOPER] for body in bodies if body.get("Troops")][-2:], [5, 7])

    def test_reports_of_reinforcements_dont_bury_an_unread_one_of_an_attack(self) -> None:
        game = ServerHere().game
        first_new_id = game.data.MessageData.NextMessageId
        for kind in (MessageTypeId.ReinforcementArrived, MessageTypeId.BattleResult, MessageTypeId.ReinforcementArrived):
            notify_player(game, kind, game.now, UserIdFrom=ALLY)
        self.assertEqual([message.Body.TypeId for message in game.data.MessageData.Messages
                          if message.Header.Id >= first_new_id and not message.Header.IsRead],
                         [MessageTypeId.BattleResult])

    def test_who_has_fallen_is_replaced_in_time(self) -> None:
        met = []
        for pause in ("1h", "3d", "1h"):
            self.send(ENEMY, ROBBERY, {TROOPER: 30})
            self.advance(pause)
            met.append(sum(self.reports()[-1]["OpponentTroopsInitial"]["CountByType"].values()))
        self.assertLess(met[1], met[0])
        self.assertEqual(met[2], met[0])

    def with_future(self, troops: dict[str, int], technologies: dict[int, int]) -> None:
        """Gives the player these troops of the future, and technologies with these levels."""
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"] |= troops
        state["GameData"]["TechnologyCenter"]["ResearchedTechnologies"] += [{
            "Id": 900 + number, "TypeId": kind, "ConstructionInfo": {"Level": level, "IsDestruction": 0},
            "TechnologyInfo": {}
        } for number, (kind, level) in enumerate(technologies.items())]
        replace_user(self.server, state)

    def test_troops_of_the_future_have_abilities(self) -> None:
        usual = self.send(ENEMY, ATTACK, {TROOPER: 1})["StateMovingForward"]
        self.with_future({"10001": 100, "10002": 400, "10003": 250}, {1230: 3, 1239: 3, 1248: 3})
        # An ability always works if all troops of the march have it, and never if none has it.
        unit = self.send(ENEMY, ROBBERY, {"10002": 100})
        self.assertEqual(unit["SpecialAbilities"], [{
            "SpecialAbilityTypeId": 3, "AbilityActive": 1, "AbilityPower": 28, "Probability": 1,
            "AffectedTroopsTypeIds": [10002]
        }])
        fast = unit["StateMovingForward"]
        self.assertLess(fast["ArrivalTime"] - fast["DepartureTime"],
                        (usual["ArrivalTime"] - usual["DepartureTime"]) / 3)
        hidden = self.send(ENEMY, ATTACK, {"10001": 100})["StateMovingForward"]
        self.assertAlmostEqual(
            (hidden["UnveilTime"] - hidden["DepartureTime"]) / (hidden["ArrivalTime"] - hidden["DepartureTime"]), 0.8,
            places=2)
        self.assertNotIn("SpecialAbilities", self.send(3, ATTACK, {TROOPER: 10}, RAID))
        self.client.act("ScheduleCooperativeAttack",
                        {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {"10002": 10}}})
        self.advance("30m")
        self.advance("1s")
        together = next(unit for unit in self.units() if unit["TargetUserId"] == TOWER)
        self.assertEqual([(each["SpecialAbilityTypeId"], each["AbilityActive"])
                          for each in together["SpecialAbilities"]], [(3, 1)])

        # Troops that can find the enemy's bunker rob more.
        loot = []
        for troops in ("10002", "10003"):
            self.advance("1d")
            self.send(ENEMY, ROBBERY, {troops: 250})
            self.advance("3h")
            loot.append(self.reports()[-1]["RobberyResult"]["Resources"]["Uranium"])
        self.assertEqual(loot[1] - loot[0], 1000)

    def test_a_mine_is_held_and_yields(self) -> None:
        self.send(MINE, OCCUPATION, {TROOPER: 50})
        self.advance("10m")
        self.assertIn("StateInTargetSector", self.units()[0])
        mine = self.client.call("GetOwnLocations", {"LocationIds": [2001]})["l"][0]["g"]
        self.assertEqual((mine["o"], mine["md"]["t"]), (1001, 1))
        with self.assertRaises(Fault):
            self.client.call("CollectMineResources", {"LocationId": 2001})
        self.advance("6h")
        # The mine produces a thirtieth of its 150,000 per day.
        self.assertAlmostEqual(self.client.call("CollectMineResources", {"LocationId": 2001}), 1250, delta=50)

        # Some troops return first, and the others follow.
        self.send(MINE, RETURN, {TROOPER: 20})
        self.advance("1s")
        self.assertEqual([("StateMovingBack" in unit, unit["TroopsPayload"]["Troops"]["CountByType"])
                          for unit in self.units()], [(False, {TROOPER: 30}), (True, {TROOPER: 20})])
        staying = self.units()[0]
        self.client.act("ReturnAllUnits", {"UnitIds": [staying["UnitId"]]})
        self.advance("10m")
        self.assertEqual(self.units(), [])
        former = self.client.call("GetLocationNotes", {"LocationIds": [2001]})[0]
        self.assertNotIn("OccupantUserId", former)

        # When the mine's time is over, a new one appears elsewhere.
        self.send(MINE, OCCUPATION, {TROOPER: 5})
        self.advance("28d")
        self.advance("10m")
        found = self.client.call("GetLocationNotes", {"LocationIds": [2001]})[0]
        self.assertEqual((self.units(), "OccupantUserId" in found), ([], False))
        self.assertNotEqual(found["MapPos"], former["MapPos"])
        told = [message["Body"] for message in self.client.state["MessageData"]["Messages"]][-2:]
        self.assertEqual([each["TypeId"] for each in told], [30, 22])
        self.assertEqual(max(told[0]["Resources"].values()), 5000)

    def test_a_player_who_never_defends_always_has_a_raid(self) -> None:
        game = ServerHere().game
        game.data.QuestData.OpenedStates = []  # Quests can open further raid locations.
        for to_defend, to_attack in ((REFUGEES, (RAIDERS, ABANDONED_BASE)), (TRAVELLERS, (FIRST_INFESTATION,))):
            with self.subTest(to_defend):
                game.data.RaidData.Locations = []
                for _ in range(3):
                    add_location(game, to_defend, level=1, strength=1, step_info=None)
                bring_up_to_date(game)
                self.assertEqual([location.TypeId in to_attack for location in game.data.RaidData.Locations],
                                 [False, False, False, True])

    def test_items_find_more_raids(self) -> None:
        def places() -> int:
            return len([each for each in self.state()["RaidData"]["Locations"] if "StoryInfo" not in each])

        def use(item: int) -> None:
            self.client.act("BlackMarket.ActivateItem", {"TypeId": item, "ActivateAll": 0, "Count": 1})

        state = read_user(self.server)
        state["GameData"]["BlackMarketData"]["BoxesItems"] |= {
            str(MORE_RAIDS): {"Count": 4}, str(MORE_INFESTATIONS): {"Count": 2}}
        replace_user(self.server, state)
        before = places()
        for number in (1, 2):
            use(MORE_INFESTATIONS)
            self.assertEqual(places(), before + 4 * number)
        before = places()
        for _ in range(3):
            use(MORE_RAIDS)
        self.assertEqual(places(), before + 15)
        with self.assertRaises(Fault):
            use(MORE_RAIDS)
        self.advance("1d")
        self.assertEqual(self.state()["RaidData"]["TodayBonusRefreshesCount"], 0)
        with self.assertRaises(Fault):  # Too many raid locations are open.
            use(MORE_RAIDS)

    def test_flags_are_won_from_another_city(self) -> None:
        def flags(city: int) -> list[int]:
            return [
                flag["OwnerCityId"] for flag in self.client.call("GetLocationNotes", {"LocationIds": [city]})[0]
                ["CityInfo"]["TournamentFlags"]
            ]

        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"][FURY] = 350
        replace_user(self.server, state)
        self.send(-2010, ATTACK, {FURY: 350})
        self.advance("1h")
        self.assertEqual(self.reports()[-1]["AllianceCityFlagResult"]["FlagsSnatched"][0]["OwnerAllianceId"], 502)
        self.assertEqual((flags(2011), flags(2010)), ([2011, 2010], []))
        self.return_flag()
        self.assertEqual((flags(2011), flags(2010)), ([2011], [2010]))
        self.advance("4d")  # The tournament is over, so nobody can take flags.
        self.send(-2010, ATTACK, {FURY: 250})
        self.advance("1h")
        self.assertEqual((self.reports()[-1]["AttackerWon"], self.reports()[-1].get("AllianceCityFlagResult")),
                         (1, None))
        self.assertEqual((flags(2011), flags(2010)), ([2011], [2010]))

    def return_flag(self) -> None:
        self.client.call(
            "Tournament.ReturnAllianceFlagToOwner",
            {"AllianceId": 501, "Value": {"TournamentId": 200003, "FlagOwnerCityId": 2010, "OwnCityId": 2011}})

    def test_a_city_falls_by_a_level_and_not_at_once_again(self) -> None:
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"][FURY] = 3000
        replace_user(self.server, state)
        for falls in (True, False):
            self.send(-2010, ATTACK, {FURY: 350})
            self.advance("1h")
            told = self.reports()[-1]["AllianceCityInfo"]
            self.assertEqual((bool(told.get("Downgraded")), told["NewLevel"]), (falls, 2))
        self.assertEqual(self.client.call("GetLocationNotes", {"LocationIds": [2010]})[0]["CityInfo"]["Level"], 2)
        # The player's own city needs such victories for its next level.
        self.assertEqual(
            self.client.call("GetAlliance", 501)["AllianceData"]["AllianceCityData"]["EnemyDowngrades"], {"2": 1})
        self.advance("1d")  # The enemy's city grows again.
        self.assertEqual(self.client.call("GetLocationNotes", {"LocationIds": [2010]})[0]["CityInfo"]["Level"], 3)

    def test_a_tournament_counts_deeds_and_ends(self) -> None:
        def standing() -> dict[str, Any]:
            return next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"]
                        if each["QuestId"] == 40)

        before = standing()["Completions"][0]["Tournament"]["OverallPoints"]
        self.send(3, ATTACK, ALL_TROOPS, RAID)
        self.advance("1m")
        self.assertGreater(standing()["Completions"][0]["Tournament"]["OverallPoints"], before)
        self.advance("3d")
        self.assertEqual(standing()["StateId"], 9)
        self.client.act("CloseQuest", {"QuestId": 40})
        self.assertEqual(standing()["StateId"], 5)

    def test_a_tournament_pays_the_highest_step_that_was_reached(self) -> None:
        state = read_user(self.server)
        standing = next(each for each in state["GameData"]["QuestData"]["OpenedStates"]
                        if each["QuestId"] == 40)["Completions"][0]["Tournament"]
        standing["GatheredUserPoints"], standing["OverallPoints"] = [{"StatsType": 1, "Value": 12_000.0}], 12_000
        replace_user(self.server, state)
        self.advance("3d")
        before = self.state()["Account"]["Resources"]["Money"]
        self.client.act("CloseQuest", {"QuestId": 40})
        self.assertEqual(self.state()["Account"]["Resources"]["Money"] - before, 2 * 20_000)

    def test_a_tournament_starts_again_although_nobody_collects_its_reward(self) -> None:
        def tournament() -> int:
            quests = self.client.whole_state()["QuestData"]["OpenedStates"]
            return next(each["StateId"] for each in quests if each["QuestId"] == 40)

        self.advance("3d")
        gold = self.state()["Account"]["Resources"]["GoldMoney"]
        self.assertEqual(tournament(), 9)
        self.advance("2d")
        self.assertEqual(tournament(), 5)
        self.assertGreater(self.state()["Account"]["Resources"]["GoldMoney"], gold)

    def test_most_of_those_who_fall_in_a_massacre_come_back(self) -> None:
        def revive(number: int) -> float:
            """Returns the price in gold."""
            answer = self.client.act("BuyResurrectionType",
                                     {"Troops": {"CountByType": {TROOPER: number}}, "UseDiscount": 0, "LossesType": 2})
            return answer["Value"].get("Price", {}).get("GoldMoney", 0)

        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        state["GameData"]["QuestData"]["OpenedStates"].append({
            "QuestId": 49, "PrototypeId": 200007, "StateId": 5, "TimeOpened": now, "TimeDeadline": now + 2 * DAY,
            "Completions": [{
                "Tournament": {
                    "AllianceId": 501, "AllianceLeague": 1, "TournamentStartDate": now,
                    "TournamentEndDate": now + 2 * DAY
                }
            }]
        })
        replace_user(self.server, state)
        self.send(TOWER, ATTACK, {TROOPER: 20})
        self.advance("1h")
        report = self.reports()[-1]
        kits = {kit["LossesType"]: kit["Losses"]["CountByType"]["InfantryUnit1"]
                for kit in self.state()["HospitalData"]["ResurrectionKits"]}
        self.assertEqual((report["TroopsLosses"]["CountByType"], kits), ({TROOPER: 20}, {2: 14, 0: 3}))
        self.assertIn(200007, [each["PrototypeId"] for each in report["StatisticsByTournament"]])
        self.send(CITY, ATTACK, {TROOPER: 20})  # cities don't belong to the massacre
        self.advance("1h")
        self.assertEqual([kit["Losses"]["CountByType"]["InfantryUnit1"]
                          for kit in self.state()["HospitalData"]["ResurrectionKits"] if kit["LossesType"] == 2], [14])
        self.assertGreater(revive(4), 0)
        self.advance("2d")
        self.assertEqual(revive(10), 0)

    def test_a_tournament_about_towers_has_one_to_attack(self) -> None:
        """If the alliance holds all towers, it loses the lowest one, where the player's own troops can be."""
        for is_guarded in (False, True):
            with self.subTest(is_guarded=is_guarded):
                server = ServerHere()
                game, self.client = server.game, Player(server)
                self.client.sign_in()
                towers = [note for note in game.locations if note.TowerInfo]
                for tower in towers:
                    tower.OccupantAllianceId = 501
                    if is_guarded:
                        self.send(-tower.Id, REINFORCEMENT, {TROOPER: 5})
                game.clock.set(game.now + DAY)
                bring_up_to_date(game)
                first_new_id = game.data.MessageData.NextMessageId
                begin_tournament(game, game.world.next_quest(49, game.now - 2 * DAY))  # over before the player returned
                self.assertNotIn(None, [note.OccupantAllianceId for note in towers])
                begin_tournament(game, game.world.next_quest(49, game.now))
                self.assertEqual([note.Id for note in towers if note.OccupantAllianceId is None], [2005])
                sent_back = [message.Body.UserIdFrom for message in game.data.MessageData.Messages
                             if message.Header.Id >= first_new_id]
                coming_home = [unit.TargetUserId for unit in game.data.WorldData.Units if unit.StateMovingBack]
                self.assertEqual((sent_back, coming_home), ([1002], [-2005]) if is_guarded else ([], []))

    def test_what_a_week_brings(self) -> None:
        """The player gets a gift, and letters about finished tournaments and the alliance's city."""
        self.server.stop()
        self.server = self.start("--seed", "3")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        state = read_user(self.server)
        standing = next(each for each in state["GameData"]["QuestData"]["OpenedStates"]
                        if each["QuestId"] == 40)["Completions"][0]["Tournament"]
        standing["GatheredUserPoints"], standing["OverallPoints"] = [{"StatsType": 1, "Value": 12_000.0}], 12_000
        war = next(each for each in state["GameData"]["QuestData"]["OpenedStates"] if each["QuestId"] == 43)
        war["RoundData"]["c"] = 5  # the last round
        replace_user(self.server, state)
        self.advance("1d")
        self.client.act("CloseQuest", {"QuestId": 48})  # This quest is the gift.
        self.advance("6d")
        told = [
            message["Body"] for message in self.client.whole_state()["MessageData"]["Messages"]
            if message["Body"].get("UserIdFrom") == 0
        ]
        ended = {
            each["TournamentInfo"]["TitleInfo"]["Name"]: each["TournamentInfo"].get("UserMessageSubType")
            or each["TournamentInfo"]["AllianceMessageSubType"] for each in told if "TournamentInfo" in each
        }
        self.assertEqual(ended["Hunters of the Wasteland"], 1)
        self.assertIn("Flags over the Ruins", ended)
        self.assertIn("The alliance war is over. Your alliance won 1 of 5 rounds. After two days, unclaimed rewards are "
                      "added automatically. Resources go to “My items”.", [each.get("Text") for each in told])
        self.assertTrue({171, 172, 190}.intersection(each["TypeId"] for each in told))
        levels = {note["Id"]: note["Level"] for note in self.client.call("GetAlliance", 501)["UserNotes"]}
        self.assertEqual((levels[1002], levels[1004]), (25, 10))  # The one below the player's level has gained a level.

    def test_flags_bring_effects_and_return(self) -> None:
        def flags() -> dict[int, list[int]]:
            notes = self.client.call("GetLocationNotes", {"LocationIds": [2011, 2010]})
            return {
                note["Id"]: [flag["OwnerCityId"] for flag in note["CityInfo"].get("TournamentFlags", [])]
                for note in notes
            }

        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"][FURY] = 350
        replace_user(self.server, state)
        self.send(-2010, ATTACK, {FURY: 350})
        self.advance("4d")
        held = next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"] if each["QuestId"] == 42)
        self.assertEqual((held["StateId"], held["Completions"][0]["Tournament"]["AllianceOverallPoints"],
                          held["Completions"][0]["Tournament"].get("AllianceRatingPosition", 0)), (9, 24, 0))
        won = self.client.call("GetAlliance", 501)["AllianceData"]["TacticsData"]["EffectsBonuses"]
        self.assertEqual(
            [(each["TournamentPrototypeId"], each["BuffsCount"], each["DebuffsCount"], each["MaxDebuffsNumber"])
             for each in won], [(200003, 4, 2, 2)])
        self.assertEqual(flags(), {2011: [2011, 2010], 2010: []})
        with self.assertRaises(Fault):  # The ranking is final.
            self.return_flag()
        self.client.act("CloseQuest", {"QuestId": 42})
        # The alliances now apply their effects, so the flags stay.
        found = self.client.call("FindAllianceInTournamentByName",
                                 {"Name": "", "TournamentPrototypeId": 200003})["AllianceIdToLeague"]
        self.assertIn("502", found)
        self.assertEqual(flags(), {2011: [2011, 2010], 2010: []})
        announced = self.client.call("GetUpcomingGlobalEvents", None)["g"]
        self.assertIn(42, [event["i"] for event in announced])
        self.advance("13h")
        self.assertEqual(flags(), {2011: [2011], 2010: [2010]})

    def test_who_has_changed_the_alliance_fights_for_the_flags_of_the_new_one(self) -> None:
        self.client.call("LeaveAlliance", 501)
        self.client.call("Alliance.JoinAcademy", {"AllianceId": 502})
        held = next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"] if each["QuestId"] == 42)
        self.assertEqual(held["Completions"][0]["Tournament"]["AllianceId"], 502)

    def test_whoever_comes_back_to_an_alliance_finds_its_effects_as_they_are(self) -> None:
        def tactics() -> dict[str, Any]:
            return self.client.call("GetAlliance", 501)["AllianceData"]["TacticsData"]

        # This allows the player to apply effects.
        change_alliance(self.server, {"PermissionData": {"PermissionByRank": {"80": 32}}})
        self.client.call(
            "Alliance.ApplyEffects", {
                "AllianceId": 501, "KnownAllianceRevision": 0,
                "Value": {"AllianceId": 501, "TournamentPrototypeId": 200003, "EffectTypesIds": [1]}
            })
        used = tactics()
        for away in ("1s", "4d"):  # During the long absence, the alliance fights for the flags.
            self.client.call("LeaveAlliance", 501)
            self.advance(away)
            self.client.call("Alliance.AddRequest", {"AllianceId": 501})
            self.advance("61s")
            self.client.refresh()
            if away == "1s":
                self.assertEqual(tactics(), used)
        self.assertNotEqual(tactics()["EffectsBonuses"], used["EffectsBonuses"])

    def test_whoever_joins_an_alliance_learns_of_its_tournaments_in_time(self) -> None:
        def flags() -> list[int]:
            return [
                each["StateId"] for each in self.client.whole_state()["QuestData"]["OpenedStates"]
                if each["QuestId"] == 42
            ]

        self.advance("4d")
        self.client.refresh(IsForceRefresh=1)
        self.client.act("CloseQuest", {"QuestId": 42})
        self.client.call("LeaveAlliance", 501)
        self.advance("6d")
        self.client.call("Alliance.JoinAcademy", {"AllianceId": 502})
        self.assertEqual(flags(), [])
        self.advance("13h")
        self.assertEqual(flags(), [5])

    def test_a_tournament_in_which_the_alliance_has_no_points_changes_nothing(self) -> None:
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        state["GameData"]["QuestData"]["OpenedStates"].append({
            "QuestId": 401, "PrototypeId": 200005, "StateId": 5, "TimeOpened": now, "TimeDeadline": now + 2 * DAY,
            "Completions": [{
                "Tournament": {"AllianceId": 501, "AllianceLeague": 1, "TournamentStartDate": now + DAY,
                               "TournamentEndDate": now + 2 * DAY}
            }]
        })
        replace_user(self.server, state)
        self.client.refresh()
        self.assertNotIn("UserGameData", self.client.refresh())

    def test_who_has_changed_the_alliance_in_time_gets_the_award_of_the_new_one(self) -> None:
        """The award depends on all points of the new alliance at the end. They include the player's own points."""
        for passed, is_paid in (("1h", True), ("30h", False)):
            with self.subTest(passed):
                self.server.stop()
                self.server = self.start()
                self.client = type(self.client)(self.server)
                self.client.sign_in()
                state = read_user(self.server)
                now = state["GameData"]["NormalizationTime"]
                state["GameData"]["QuestData"]["OpenedStates"].append({
                    "QuestId": 401, "PrototypeId": 200005, "StateId": 5, "TimeOpened": now,
                    "TimeDeadline": now + 2 * DAY, "Completions": [{
                        "Tournament": {
                            "AllianceId": 501, "AllianceLeague": 1, "TournamentStartDate": now,
                            "TournamentEndDate": now + 2 * DAY, "GatheredUserPoints": [{"StatsType": 1,
                                                                                        "Value": 900.0}],
                            "OverallPoints": 900, "AllianceUserPoints": 900.0
                        }
                    }]
                })
                replace_user(self.server, state)
                self.advance(passed)
                self.client.call("LeaveAlliance", 501)
                self.client.call("Alliance.JoinAcademy", {"AllianceId": 502})
                self.client.refresh(IsForceRefresh=1)
                self.advance("2d")
                tournament = next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"]
                                  if each["QuestId"] == 401)
                standing = tournament["Completions"][0]["Tournament"]
                rows = self.client.call("Rating.GetNextPageAlliancesInTournamentRating",
                                        {"PrototypeId": 200005, "League": 1, "Count": 9, "Direction": 1})["TopItems"]
                self.assertEqual((standing["AllianceId"], standing["AllianceOverallPoints"]),
                                 (502, next(row["Points"] for row in rows if row["EntityId"] == 502)))
                before = self.state()["Account"]["Resources"]["Money"]
                self.client.act("CloseQuest", {"QuestId": 401})
                self.assertEqual(self.state()["Account"]["Resources"]["Money"] > before, is_paid)

    def war(self, state_id: int = 5) -> dict[str, Any]:
        """Returns the newest round in this state. 5 is a running round, and 9 a finished one whose reward waits."""
        rounds = [
            each for each in self.client.whole_state()["QuestData"]["OpenedStates"]
            if "RoundData" in each and each["StateId"] == state_id
        ]
        return max(rounds, key=lambda each: each["TimeOpened"])

    def gather_in_war(self, points: float) -> None:
        state = read_user(self.server)
        war = next(each for each in state["GameData"]["QuestData"]["OpenedStates"]
                   if "RoundData" in each and each["StateId"] == 5)
        war["Completions"][0]["Tournament"]["GatheredUserPoints"] = [{"StatsType": 1, "Value": points}]
        replace_user(self.server, state)

    def close_round(self) -> int:
        """Claims the reward of the finished round. Returns the gold in it."""
        gold = self.state()["Account"]["Resources"]["GoldMoney"]
        self.client.act("CloseQuest", {"QuestId": self.war(9)["QuestId"]})
        return self.state()["Account"]["Resources"]["GoldMoney"] - gold

    def test_each_round_of_a_war_is_won_by_who_has_done_more(self) -> None:
        self.gather_in_war(5000.0)
        for number, results in ((2, [2, 2]), (3, [2, 2, 3])):
            self.assertEqual(self.war()["RoundData"]["c"], number)
            self.advance("25h")
            ended = self.war(9)
            standing = ended["Completions"][0]["Tournament"]
            self.assertEqual(
                standing.get("AllianceOverallPoints", 0) > standing["CompetitorAllianceData"].get(
                    "CompetitorAllianceOverallPoints", 0), results[-1] == 2)
            self.assertEqual(
                self.client.call("GetCvCTournamentTableRecord",
                                 {"PrototypeId": ended["PrototypeId"], "AllianceId": 501})["Record"]["VictoryStatuses"],
                results)
            self.assertEqual(self.close_round(), 20 * (results[-1] == 2))
        self.assertEqual((self.war()["RoundData"]["c"], self.war()["Completions"][0]["Tournament"]["VictoryPoints"]),
                         (4, 2))
        won = self.client.call("GetAlliance", 501)["AllianceData"]["AllianceCityData"]["ResourcesHistory"]["Items"]
        self.assertEqual([each["Resources"] for each in won if "QuestBonusObtain" in each],
                         [{"Cash": 500, "TechPoints": 25}])

    def test_the_last_round_of_a_war_brings_what_the_place_is_worth(self) -> None:
        for number in range(2, 6):
            self.assertEqual(self.war()["RoundData"]["c"], number)
            self.gather_in_war(50_000.0)
            self.advance("25h")
            league = self.client.call(
                "Rating.GetCvCSummary",
                {"AddCurrentRound": 1, "PrototypeId": self.war(9)["PrototypeId"], "League": 1, "Count": 50})
            gold = self.close_round()
        self.assertEqual(gold, 20 + 50)
        self.assertEqual((league["Items"][0]["EntityId"], len(league["Items"])), (501, 3))
        results = {each["AllianceId"]: each["VictoryStatuses"] for each in league["Records"]}
        self.assertEqual(results[501], [2] * 5)
        self.assertEqual([results[502][1], results[502][3], results[504][0], results[504][2]], [1] * 4)
        self.advance("13h")  # The best alliance moves to the next league.
        standing = self.war()["Completions"][0]["Tournament"]
        self.assertEqual(
            (standing["AllianceLeague"], standing["CompetitorAllianceData"]["CompetitorAllianceId"] in (505, 506, 507)),
            (2, True))

    def test_a_war_goes_on_while_rewards_wait(self) -> None:
        """The next war begins too, and each round keeps its own results. The server closes the rounds that ended more
        than two days ago."""
        self.gather_in_war(50_000.0)
        rounds = []
        for _ in range(5):
            rounds.append(self.war()["RoundData"]["c"])
            self.advance("25h")
            if rounds[-1] == 5:
                self.advance("13h")  # The next war is only announced at first.
        self.assertEqual(rounds, [2, 3, 4, 5, 1])
        self.client.refresh(IsForceRefresh=1)
        ended = {
            each["RoundData"]["c"]: each["PrototypeId"] for each in self.client.state["QuestData"]["OpenedStates"]
            if "RoundData" in each and each["StateId"] == 9
        }
        results = {
            number: self.client.call("GetCvCTournamentTableRecord",
                                     {"PrototypeId": kind, "AllianceId": 501})["Record"]["VictoryStatuses"]
            for number, kind in ended.items()
        }
        self.assertEqual({number: len(each) for number, each in results.items()}, {1: 1, 5: 5})
        self.assertEqual(results[5][:2], [2, 2])

    def test_the_next_war_begins_when_it_was_announced(self) -> None:
        """Between the announcement and the start of the war, the player claims the reward of an earlier round. This
        makes the quest of the earlier round free."""
        while self.war()["RoundData"]["c"] != 5:
            self.advance("25h")
        self.advance("25h")  # The last round ends, and the next war is announced.
        self.advance("6h")
        self.close_round()
        self.advance("7h")
        self.assertEqual(self.war()["RoundData"]["c"], 1)

    def test_with_another_alliance_another_war_begins(self) -> None:
        self.client.call("LeaveAlliance", 501)
        self.client.call("Alliance.AddRequest", {"AllianceId": 504})
        self.advance("25h")
        war = self.war()
        self.assertEqual((war["RoundData"]["c"], war["Completions"][0]["Tournament"]["AllianceId"],
                          war["Completions"][0]["Tournament"].get("VictoryPoints", 0)), (1, 504, 0))
        self.assertNotEqual(war["Completions"][0]["Tournament"]["CompetitorAllianceData"]["CompetitorAllianceId"], 504)

    def test_who_changes_to_the_enemy_takes_no_points_along(self) -> None:
        self.gather_in_war(5000.0)
        self.client.call("LeaveAlliance", 501)
        self.client.call("Alliance.AddRequest", {"AllianceId": 502})
        self.advance("25h")
        standing = self.war(9)["Completions"][0]["Tournament"]
        self.assertEqual((standing["AllianceId"], standing["CompetitorAllianceData"]["CompetitorAllianceId"]),
                         (501, 502))
        self.assertGreater(standing["AllianceOverallPoints"],
                           standing["CompetitorAllianceData"].get("CompetitorAllianceOverallPoints", 0))

    def test_special_quests_count_for_the_one_about_their_own_day(self) -> None:
        def done() -> int:
            pack = next(each for each in self.client.whole_state()["QuestData"]["OpenedStates"]
                        if each["QuestId"] == 33)
            return pack["Completions"][0]["Periodic"].get("CurrentPoints", 0)

        state = read_user(self.server)
        for quest in state["GameData"]["QuestData"]["OpenedStates"]:
            if quest["QuestId"] in (31, 32):
                quest["StateId"] = quest["Completions"][0]["StateId"] = 9
        replace_user(self.server, state)
        self.client.act("CloseQuest", {"QuestId": 32})  # This is a quest of the week.
        self.assertEqual(done(), 0)
        self.client.act("CloseQuest", {"QuestId": 31})
        self.assertEqual(done(), 1)

    def test_a_deposit_is_emptied(self) -> None:
        state = read_user(self.server)
        state["GameData"]["VipData"] = {
            "VipLevel": 4, "ActiveState": {"EndTime": state["GameData"]["NormalizationTime"] + 30 * 24 * 3_600_000}
        }
        state["GameData"]["QuestData"]["OpenedStates"] = [{
            "QuestId": 209, "PrototypeId": 1088, "StateId": 5,
            "Completions": [{"DynamicMine": {"ActionType": 1, "Level": 1, "MinutesToDefend": 20}}]
        }]
        replace_user(self.server, state)
        before = self.client.call("GetLocationNotes", {"LocationIds": [2020]})[0]
        self.send(DEPOSIT, OCCUPATION, {TROOPER: 60})
        self.advance("10m")
        self.client.refresh()
        self.assertEqual(
            list(self.client.state["QuestData"]["OpenedStates"][0]["Completions"][0]["DynamicMine"]
                 ["DefendingStartTimeByLocationId"]), ["2020"])
        self.advance("10m")
        self.send(DEPOSIT, REINFORCEMENT, {TROOPER: 40})
        self.advance("20m")
        self.assertEqual([unit["TroopsPayload"]["Troops"]["CountByType"] for unit in self.units()], [{TROOPER: 100}])
        self.assertEqual(self.client.state["QuestData"]["OpenedStates"][0]["StateId"], 9)
        note = self.client.call("GetLocationNotes", {"LocationIds": [2020]})[0]
        self.assertEqual((note["OccupantUserId"], "FreeFrom" in note["MineInfo"]), (1001, False))
        with self.assertRaises(Fault):
            self.client.call("CollectMineResources", {"LocationId": 2020})

        # Troops that leave take their share of the collected resources.
        for _ in range(2):
            self.send(DEPOSIT, RETURN, {TROOPER: 50})
            self.advance("2s")
        first, second = (unit["TroopsPayload"]["Resources"] for unit in self.units())
        self.assertEqual(first.keys(), second.keys())
        for kind, amount in first.items():
            self.assertAlmostEqual(amount, second[kind], delta=5)
        self.advance("1h")
        rest = self.client.call("GetLocationNotes", {"LocationIds": [2020]})[0]

        # The troops return when they can't carry more. The deposit isn't empty yet.
        self.send(DEPOSIT, OCCUPATION, {TROOPER: 100})
        self.advance("2d")
        self.assertEqual(self.units(), [])
        note = self.client.call("GetLocationNotes", {"LocationIds": [2020]})[0]
        self.assertNotIn("OccupantUserId", note)
        self.assertEqual(rest["MineInfo"]["Resources"] - note["MineInfo"]["Resources"],
                         2750)  # 25 per soldier, and 10% more for VIP
        self.assertEqual(note["MapPos"], before["MapPos"])
        # After some days, a new deposit appears elsewhere.
        self.advance("4d")
        note = self.client.call("GetLocationNotes", {"LocationIds": [2020]})[0]
        self.assertEqual(note["MineInfo"]["Resources"], before["MineInfo"]["Resources"])
        self.assertNotEqual(note["MapPos"], before["MapPos"])

    def research_salvage_crews(self, minutes: int) -> None:
        """Starts research for faster mining that takes this many minutes. The player has no other technologies."""
        state = read_user(self.server)
        data = state["GameData"]
        work = {"Level": 0, "IsDestruction": 0, "ConstructionStartTime": data["NormalizationTime"],
                "ConstructionFinishTime": data["NormalizationTime"] + minutes * 60_000}
        data["TechnologyCenter"]["ResearchedTechnologies"] = [
            {"Id": 305, "TypeId": SALVAGE_CREWS, "ConstructionInfo": work, "TechnologyInfo": {}}]
        replace_user(self.server, state)

    def test_faster_mining_counts_while_it_is_active(self) -> None:
        """The troops mine 100 credits an hour. Wisdom raises this by 10%, and an effect by 25% for a day. The research
        then makes them 15 times as fast."""
        self.have({TROOPER: 300})
        state = read_user(self.server)
        state["GameData"]["WisdomSkillsData"] = {"CurrentWisdomLevel": 9, "ActiveWisdomSkills": [{"Id": 15}]}
        replace_user(self.server, state)
        self.research_salvage_crews(minutes=44 * 60)
        self.send(DEPOSIT, OCCUPATION, {TROOPER: 300})
        self.advance("10h")
        self.client.act("ActivateWisdomSkill", {"SkillId": 18})
        self.activate(FASTER_MINING)
        self.advance("35h")
        self.send(DEPOSIT, RETURN, {TROOPER: 300})
        self.assertAlmostEqual(self.units()[0]["TroopsPayload"]["Resources"]["Money"],
                               10 * 100 + 24 * 100 * 1.1 * 1.25 + 10 * 100 * 1.1 + 1500 * 1.1, delta=30)

    def test_troops_dont_follow_a_deposit_that_has_moved(self) -> None:
        place = self.client.call("GetLocationNotes", {"LocationIds": [2020]})[0]["MapPos"]
        former_place = place | {"X": place["X"] + 1}
        self.assert_refused(1511, lambda: self.send(DEPOSIT, OCCUPATION, {TROOPER: 10}, KnownTargetMapPos=former_place))
        self.send(DEPOSIT, OCCUPATION, {TROOPER: 10}, KnownTargetMapPos=place)

    def test_a_deposit_was_held_for_as_long_as_anybody_was_there(self) -> None:
        """This also holds if the player looks only after the troops have left, or recalls some of them earlier. It also
        holds if research makes the troops faster meanwhile."""
        for steps in ("5h",), ("15m", "12m"):
            state = read_user(self.server)
            state["GameData"]["QuestData"]["OpenedStates"] = [{
                "QuestId": 209, "PrototypeId": 1088, "StateId": 5,
                "Completions": [{"DynamicMine": {"ActionType": 1, "Level": 1, "MinutesToDefend": 20}}]
            }]
            replace_user(self.server, state)
            self.research_salvage_crews(minutes=15)
            self.send(DEPOSIT, OCCUPATION, {TROOPER: 60})
            self.advance("1m")
            for number, step in enumerate(steps):
                if number:
                    self.send(DEPOSIT, RETURN, {TROOPER: 20})
                self.advance(step)
            self.client.refresh(IsForceRefresh=1)
            self.assertIn((209, 9), [(quest["QuestId"], quest["StateId"])
                                     for quest in self.client.state["QuestData"]["OpenedStates"]], steps)
            self.assertEqual(len(self.units()) > 0, len(steps) > 1)

    def test_a_deposit_that_was_left_is_held_no_longer(self) -> None:
        """This also holds if the player returns only after midnight."""
        state = read_user(self.server)
        state["GameData"]["QuestData"]["OpenedStates"] = [{
            "QuestId": 209, "PrototypeId": 1088, "StateId": 5,
            "Completions": [{"DynamicMine": {"ActionType": 1, "Level": 1, "MinutesToDefend": 600}}]
        }]
        replace_user(self.server, state)
        self.send(DEPOSIT, OCCUPATION, {TROOPER: 60})
        self.advance("10m")
        self.client.refresh()
        self.advance("14h")
        self.client.refresh(IsForceRefresh=1)
        self.assertEqual(self.units(), [])
        self.assertIn((209, 5), [(quest["QuestId"], quest["StateId"])
                                 for quest in self.client.state["QuestData"]["OpenedStates"]])

    def test_skills_bring_more_deposits_and_robberies(self) -> None:
        self.send(DEPOSIT, OCCUPATION, {TROOPER: 20})
        with self.assertRaisesRegex(Fault, "9007: "):
            self.send(DEPOSIT - 1, OCCUPATION, {TROOPER: 20})
        state = read_user(self.server)
        state["GameData"]["SkillData"] = {
            "SkillPoints": 0, "PointDiscardsCount": 1,
            "Skills": [{"TypeId": skill, "ConstructionInfo": {"Level": level, "IsDestruction": 0}}
                       for skill, level in ((5, 2), (6, 1))]
        }
        replace_user(self.server, state)
        self.client.refresh(IsForceRefresh=1)
        self.send(DEPOSIT - 1, OCCUPATION, {TROOPER: 20})
        self.send(ENEMY, ROBBERY, {TROOPER: 1})
        self.advance("2d")
        self.client.refresh(IsForceRefresh=1)
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], 10 + 2)
        self.client.act("DiscardPoints", {"PointsBySkillTypeId": {"5": 2}})
        self.send(ENEMY, ROBBERY, {TROOPER: 1})
        self.assertEqual(self.state()["WorldData"]["RobberyCounter"], 10 + 1)

    def test_some_mines_are_for_players_of_some_levels(self) -> None:
        for level, mine, code in (7, DEEP_QUARRY, 1607), (8, DEEP_QUARRY, None), (20, CHIP_QUARRY, None), (
                21, CHIP_QUARRY, 1608):
            state = read_user(self.server)
            state["GameData"]["Account"]["Level"] = level
            replace_user(self.server, state)
            self.client.refresh()
            with self.subTest(level=level):
                if code:
                    self.assert_refused(code, lambda: self.send(mine, ATTACK, {TROOPER: 1}))
                else:
                    self.send(mine, ATTACK, {TROOPER: 1})

    def test_a_mine_that_is_over_stays_until_its_last_troops_are_home(self) -> None:
        """During this time, the mine can't be occupied."""
        self.have({TROOPER: 1500})

        def place(mine: int) -> dict[str, int]:
            return self.client.call("GetLocationNotes", {"LocationIds": [-mine]})[0]["MapPos"]

        # The deposit is empty after some hours. The mine closes on its 30th day.
        for mine, troopers, wait in (DEPOSIT, 1500, "8h"), (MINE, 20, "663h"):
            with self.subTest(mine):
                before = place(mine)
                self.send(mine, OCCUPATION, {TROOPER: troopers})
                self.advance(wait)
                while "StateMovingBack" not in self.units()[0]:
                    self.advance("1m")
                self.assertEqual(place(mine), before)
                self.assert_refused(MINE_IS_CLOSED, lambda: self.send(mine, OCCUPATION, {TROOPER: 1}))
                self.advance("15m")
                self.assertEqual(self.units(), [])
                self.assertNotEqual(place(mine), before)

    def test_the_bunker_hides_troops(self) -> None:
        before = self.home()[TROOPER]
        self.send(1001, BUNKER, {TROOPER: 30})
        self.send(1001, BUNKER, {TROOPER: 10})
        self.advance("1m")
        hidden = self.units()
        self.assertEqual([(unit["UnitId"] < 0, unit["TroopsPayload"]["Troops"]["CountByType"]) for unit in hidden],
                         [(True, {TROOPER: 40})])
        self.send(1001, RETURN, {TROOPER: 15})
        # Troops from the bunker can join other troops.
        unit = self.send(ENEMY, ATTACK, {TROOPER: 5}, BunkerTroops={"CountByType": {TROOPER: 25}})
        self.assertEqual(unit["TroopsPayload"]["Troops"]["CountByType"], {TROOPER: 30})
        self.advance("1m")
        self.assertEqual([unit["TargetUserId"] for unit in self.units()], [ENEMY])
        self.assertGreaterEqual(self.home()[TROOPER], before - 30)

    def assert_refused(self, code: int, action: Callable[[], object]) -> None:
        with self.assertRaises(Fault) as refused:
            action()
        self.assertEqual(refused.exception.code, code)

    def test_so_many_march_at_once(self) -> None:
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"]["2"] = 100
        replace_user(self.server, state)
        self.client.refresh()
        for limit, code, target, order, kind in ((7, 1509, ENEMY, ATTACK, PLAYER), (5, 1510, ENEMY, INTELLIGENCE, PLAYER),
                                                 (5, 1509, 3, ATTACK, RAID)):
            with self.subTest(order=order, kind=kind):
                for _ in range(limit):
                    self.send(target, order, {"2": 1}, kind)
                self.assert_refused(code, lambda: self.send(target, order, {"2": 1}, kind))

    def test_armies_are_as_large_as_the_player_has_learned(self) -> None:
        self.have({TROOPER: 20000})
        for target, most in ((ENEMY, 6000), (TOWER, 190)):
            with self.subTest(target):
                self.assert_refused(1104, lambda: self.send(target, ATTACK, {TROOPER: most + 1}))
                self.send(target, ATTACK, {TROOPER: most})
        for most in (6001, 5999):
            share = {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {TROOPER: most}}}
            if most > 6000:
                self.assert_refused(1104, lambda: self.client.act("ScheduleCooperativeAttack", share))
        attack = self.client.act("ScheduleCooperativeAttack", share)["Value"]["CreatedAttackId"]
        self.assert_refused(1104, lambda: self.send(1001, REINFORCEMENT, {TROOPER: 2}, CooperativeAttackId=attack))
        self.send(1001, REINFORCEMENT, {TROOPER: 1}, CooperativeAttackId=attack)

    def test_the_bunker_gets_full_and_holds_less_again(self) -> None:
        self.have({TROOPER: 900, FURY: 500}, LARGER_BUNKER)
        self.assert_refused(1104, lambda: self.send(1001, BUNKER, {TROOPER: 101}))
        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": LARGER_BUNKER, "TargetUserId": 1001})
        self.send(1001, BUNKER, {TROOPER: 25, FURY: 50})
        self.advance("1m")
        self.assert_refused(1104, lambda: self.send(1001, BUNKER, {TROOPER: 3}))
        self.advance("7d")
        self.assertEqual([unit["TroopsPayload"]["Troops"]["CountByType"] for unit in self.units()], [{FURY: 33}])

    def test_a_part_of_the_trained_troops_goes_to_the_bunker(self) -> None:
        for limit, hidden in ((None, 10), (100_000, 10), (0, 0)):  # None is a bunker without a limit
            with self.subTest(limit=limit):
                game = ServerHere().game
                bunker = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdBunker)
                game.configuration.building_level(bunker).MaxHideTroopsPower = limit
                game.data.ConstructionData.TroopsMoveToBunkerPercentage = {TroopsGroupId.Infantry: 25.0}
                trooper, at_home = ObjectTypeId.InfantryUnit1, game.data.TroopsData.Troops
                before = counts_of(at_home)[trooper]
                take_in_trained(game, trooper, 40)
                unit = bunker_unit(game)
                self.assertEqual(counts_of(unit.TroopsPayload.Troops)[trooper] if unit else 0, hidden)
                self.assertEqual(counts_of(at_home)[trooper] - before, 40 - hidden)

    def test_who_leads_others_leaves_the_bunker_last(self) -> None:
        self.have({TRUCK: 3, GUN: 10}, LARGER_BUNKER)
        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": LARGER_BUNKER, "TargetUserId": 1001})
        self.send(1001, BUNKER, {TRUCK: 3, GUN: 10})
        self.advance("8d")
        self.assertEqual([unit["TroopsPayload"]["Troops"]["CountByType"] for unit in self.units()],
                         [{TRUCK: 3, GUN: 4}])

    def test_troops_hide_by_themselves(self) -> None:
        """Trained, returning and recalled troops hide if the bunker has room. Bought troops never hide."""
        state = read_user(self.server)
        state["GameData"]["BlackMarketData"]["BoxesItems"]["11001"] = {"Count": 1}
        replace_user(self.server, state)
        self.client.refresh()
        at_home = self.home()[TROOPER]

        def hidden() -> dict[str, int]:
            return next((unit["TroopsPayload"]["Troops"]["CountByType"]
                         for unit in self.units() if unit["TroopsPayload"]["Order"] == BUNKER), {})

        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": 11001, "TargetUserId": 1001})
        unit = self.send(RAID_NEXT_DOOR, ATTACK, {TROOPER: 30}, RAID)
        self.client.act("CancelUnit", {"UnitId": unit["UnitId"]})
        self.assertEqual((self.home()[TROOPER], hidden()), (at_home - 30, {TROOPER: 30}))
        self.client.act("Buy", {"SceneObject": {"Id": -1, "TypeId": 1, "TroopsInfo": {"Count": 2}}, "BuyInstantly": 0})
        self.advance("1h")
        self.assertGreaterEqual(hidden()[TROOPER], 32)
        self.assertEqual(self.home()[TROOPER], at_home - 30)
        self.client.act("CancelUnit", {"UnitId": self.send(RAID_NEXT_DOOR, ATTACK, {TROOPER: 90}, RAID)["UnitId"]})
        self.assertLess(hidden()[TROOPER], 100)

    def test_what_defends_the_base_breaks_and_is_repaired(self) -> None:
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"] = {}
        replace_user(self.server, state)
        self.server.control("POST", "invade", {"UserId": ENEMY, "Troops": {TROOPER: 5000}})
        self.advance("3h")

        def broken() -> list[int]:
            return [each["Id"] for each in self.state()["Sector"]["SectorScene"]["SceneObjects"]
                    if each.get("BuildingInfo", {}).get("Broken")]

        self.assertEqual(len(broken()), 3)
        self.assertIn("LastSectorRobberyDate", self.state()["WorldData"])
        self.client.refresh()
        self.client.act("RepairBuilding", {"BuildingId": broken()[0]})
        self.advance("2m")
        self.assertEqual(len(broken()), 2)

    def test_the_hospital_takes_only_so_many(self) -> None:
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        state["GameData"]["HospitalData"] = {
            "ResurrectionKits": [{
                "ExpirationDate": now + 86_400_000, "LossesDate": now, "Losses": {"CountByType": {TROOPER: 9000}},
                "LossesLocation": 1, "LossesType": 1
            }]
        }
        replace_user(self.server, state)
        self.client.refresh()

        def heal(number: int) -> object:
            return self.client.act("StartHealing", {"Troops": {"CountByType": {TROOPER: number}}, "Instant": 0})

        self.assert_refused(2402, lambda: heal(5000))
        for _ in range(3):
            heal(1)
        self.assert_refused(2402, lambda: heal(1))

    def test_the_base_moves_to_a_free_place_of_the_map(self) -> None:
        home = self.state()["MapPos"]
        blocks = [{"X": home["X"] // 20 + step, "Y": home["Y"] // 20} for step in (0, 1)]
        free = [note["m"] for note in self.client.call("GetMap", {"Blocks": blocks})["n"] if note.get("ms") == 3]
        self.assertEqual(len(free), 2)
        self.client.act("BlackMarket.BuyItem", {"TypeId": 1700, "Activate": 0, "Count": 1})
        self.client.act("Teleport", {"TargetUserId": 0, "IsRandom": 0, "KnownTargetMapPos": free[1]})
        self.assertEqual(self.state()["MapPos"], {"X": free[1]["x"], "Y": free[1]["y"]})
        self.assertNotIn(free[1], [note["m"] for note in self.client.call("GetMap", {"Blocks": blocks})["n"]])

    def test_marches_are_called_back(self) -> None:
        unit = self.send(ALLY, REINFORCEMENT, {TROOPER: 30})
        self.advance("30s")
        self.client.act("CancelUnit", {"UnitId": unit["UnitId"]})
        back = self.units()[0]["StateMovingBack"]
        self.assertEqual(back["ArrivalTime"] - back["DepartureTime"], 30_000)
        self.advance("30s")
        self.assertEqual(self.units(), [])
        helped = next(each["Id"] for each in self.state()["RaidData"]["Locations"]
                      if each["TypeId"] == REFUGEES and not each.get("Closed"))
        sent = self.state()["StatsData"].get("ReinforcementTroopsSent")
        self.client.act("CancelUnit", {"UnitId": self.send(helped, REINFORCEMENT, {TROOPER: 30}, RAID)["UnitId"]})
        self.assertEqual(self.state()["StatsData"].get("ReinforcementTroopsSent"), sent)
        late = self.send(ENEMY, ATTACK, {TROOPER: 30})
        self.advance("1m")
        with self.assertRaises(Fault) as refused:
            self.client.act("CancelUnit", {"UnitId": late["UnitId"]})
        self.assertEqual(refused.exception.code, TOO_LATE)

    def send_goods(self, target: int, money: float) -> dict[str, Any]:
        return self.client.act(
            "SendUnit", {
                "OwnerUserId": 1001, "TargetUserId": target, "TargetTypeId": 0, "IsFromUserContacts": 0,
                "TradingPayload": {"NumberOfCaravans": 0, "CaravanSpeed": 0, "Resources": resources(Money=money)}
            })["Value"]

    def test_players_exchange_only_so_much(self) -> None:
        state = read_user(self.server)
        state["GameData"]["WorldData"]["ResourcesFlow"] = [{
            "UserId": ENEMY, "ResourceCaravansSentToday": 0,
            "DailyResourceFlows": [{"Resources": -99_000, "Date": state["GameData"]["NormalizationTime"] // DAY * DAY}]
        }]
        replace_user(self.server, state)
        self.assert_refused(901, lambda: self.send_goods(ENEMY, 1001))
        self.client.act("CancelUnit", {"UnitId": self.send_goods(ENEMY, 1000)["UnitId"]})
        self.client.refresh()
        known = self.client.state
        self.send_goods(ENEMY, 1000)
        # The client announces the caravan only if the answer doesn't contain the player's whole state.
        self.assertIs(self.client.state, known)
        self.assertIn("UserGameData", self.client.refresh())
        for _ in range(5):
            self.send_goods(ALLY, 1)
            self.advance("30m")
        self.assert_refused(903, lambda: self.send_goods(ALLY, 1))
        world = self.state()["WorldData"]
        self.assertEqual((world["ResourceCaravansSentToday"], [flow["DailyResourceFlows"][-1]["Resources"]
                                                               for flow in world["ResourcesFlow"]]), (6, [-5, -100_000]))
        self.advance("1d")
        self.send_goods(ALLY, 1)

    def test_a_caravan_that_is_called_back_keeps_its_goods(self) -> None:
        def money() -> float:
            return self.state()["Account"]["Resources"]["Money"]

        before = money()
        unit = self.send_goods(ALLY, 700)
        self.assertEqual(money(), before - 700)
        self.client.act("CancelUnit", {"UnitId": unit["UnitId"]})
        self.assertEqual(money(), before)

    def test_allies_see_the_help_that_has_come(self) -> None:
        needy = 1004
        self.send(ALLY, REINFORCEMENT, {TROOPER: 30})
        self.send(ENEMY, ROBBERY, {TROOPER: 30})
        self.send_goods(needy, 700)
        self.advance("30m")
        self.client.refresh()
        asked = {
            request["TypeId"]: request
            for request in self.client.call("GetAlliance", 501)["AllianceData"]["HelpData"]["Requests"]
        }
        self.assertEqual([kind for kind, request in asked.items() if 1001 in request.get("RespondedUserIds", [])],
                         [2, 4])
        self.assertEqual(asked[3]["ResourcesInfo"]["ResourcesConfirmed"]["Money"], 700)  # The request is for 3,000.
        arrived, = [message["Body"] for message in self.client.whole_state()["MessageData"]["Messages"]
                    if message["Body"].get("UserIdTo") == needy]
        self.assertEqual((arrived["UserIdFrom"], arrived["Resources"]["Money"]), (1001, 700))

    def test_marches_home_are_hurried(self) -> None:
        self.send(ALLY, REINFORCEMENT, {TROOPER: 30})
        self.advance("30m")
        staying = self.units()[0]
        self.client.act("ReturnAllUnits", {"UnitIds": [staying["UnitId"]]})
        gold = self.state()["Account"]["Resources"]["GoldMoney"]
        # The rest of the way takes six minutes. A minute costs 1 gold, and the price is rounded up to steps of 5.
        self.client.act("UnitReturnInstantly", {"UnitId": staying["UnitId"], "TargetUserId": ALLY})
        self.assertEqual([self.units(), self.state()["Account"]["Resources"]["GoldMoney"]], [[], gold - 10])

    def test_a_joint_attack_leaves_and_takes_the_tower(self) -> None:
        self.client.act("ScheduleCooperativeAttack",
                        {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": ALL_TROOPS}})
        self.server.control("POST", "attack", {"UserId": ALLY, "LocationId": 2004, "Minutes": 600})
        self.advance("30m")
        self.assertIn("StateInTargetSector", self.units()[0])
        self.advance("1s")
        self.assertEqual([(unit["TargetUserId"], "StateMovingForward" in unit) for unit in self.units()],
                         [(TOWER, True)])
        self.advance("1h")
        self.assertEqual(self.units(), [])
        self.assertEqual(self.client.call("GetLocationNotes", {"LocationIds": [2004]})[0]["OccupantAllianceId"], 501)
        self.assertEqual(self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"],
                         [])  # The tower now belongs to the alliance.

    def test_the_player_joins_an_attack_of_the_alliance(self) -> None:
        self.server.stop()
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        attacks: list[dict[str, Any]] = []
        while not attacks:
            self.advance("10m")
            self.client.refresh()
            attacks = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"]
        planned = attacks[0]
        self.client.act(
            "JoinCooperativeAttack", {
                "InitiatorUserId": planned["InitiatorUserId"], "CooperativeAttackId": planned["AttackId"],
                "Troops": {"CountByType": {TROOPER: 50}}
            })
        self.advance("2h")
        report = next(each for each in reversed(self.reports()) if each["SectorUserId"] == planned["TargetSectorId"])
        self.assertEqual(report["TroopsInitial"]["CountByType"], {TROOPER: 50})
        self.assertEqual([each["i"] for each in report["Supporters"]], [planned["InitiatorUserId"]])
        self.assertEqual(report["FriendlyTroopsInitial"]["CountByType"][TROOPER],
                         50 + report["Supporters"][0]["t"]["t"][TROOPER])

    def activate(self, item: int) -> None:
        self.have(self.home(), item)
        self.client.act("EffectManager.ActivateEffectItem", {"TypeId": item, "TargetUserId": 1001})

    def test_shields_hold_others_off(self) -> None:
        self.activate(FAKE_ARMY)
        beaten = self.visit(INTELLIGENCE, {"2": 5})
        self.assertEqual((beaten["AttackerWon"], beaten["TroopsInitial"]["CountByType"],
                          beaten["OpponentTroopsLosses"]["CountByType"], "IntelligenceResult" in beaten),
                         (0, {"2": 15}, {"2": 5}, False))
        seen = self.visit(INTELLIGENCE, {"2": 25})
        self.assertEqual((seen["IntelligenceResult"]["Troops"]["CountByType"][FURY],
                          seen["DefenderEffectsByUserId"]["1001"][0]["TypeId"]), (80, 15))
        for item, order, troops in ((COVER, INTELLIGENCE, {"2": 5}), (SHIELD, ROBBERY, {TROOPER: 900})):
            self.activate(item)
            report = self.visit(order, troops)
            self.assertEqual((report["AttackerWon"], report["TroopsLosses"], "IntelligenceResult"
                              in report, "RobberyResult" in report), (0, {}, False, False))

    def test_research_helps_to_catch_scouts(self) -> None:
        """The visitors are a little stronger than the scouts at home, unless the player has the research."""
        self.have({SCOUT: 100})
        for level, wins in (0, 1), (5, 0):
            state = read_user(self.server)
            learned = state["GameData"]["TechnologyCenter"]["ResearchedTechnologies"]
            learned[:] = [each for each in learned if each["TypeId"] != CYBER_DOG_TRAINING]
            learned.append({"Id": 990, "TypeId": CYBER_DOG_TRAINING, "ConstructionInfo": {"Level": level, "IsDestruction": 0}})
            replace_user(self.server, state)
            self.assertEqual(self.visit(INTELLIGENCE, {SCOUT: 107})["AttackerWon"], wins)

    def test_others_have_shields_too(self) -> None:
        self.send(1010, ATTACK, ALL_TROOPS)
        self.advance("30m")
        report = self.reports()[-1]
        self.assertEqual(
            (report["AttackerWon"], report["TroopsLosses"], report["DefenderEffectsByUserId"]["1010"][0]["TypeId"]),
            (0, {}, 1))
        self.advance("1h")
        self.assertEqual(self.home()[FURY], ALL_TROOPS[FURY])
        self.send(1010, MISSILE_STRIKE, {"9900": 1})
        self.advance("4m")
        report = self.reports()[-1]
        self.assertEqual((report["AttackerWon"], report["OpponentTroopsLosses"],
                          report["DefenderEffectsByUserId"]["1010"][0]["TypeId"], self.units()), (0, {}, 1, []))

    def test_whoever_attacks_loses_his_shield(self) -> None:
        for item, order, troops, left in ((SHIELD, INTELLIGENCE, {"2": 1}, 1), (None, ROBBERY, {"2": 1}, 0),
                                          (SHIELD, MISSILE_STRIKE, {"9900": 1}, 0), (COVER, INTELLIGENCE, {"2": 1}, 0)):
            if item:
                self.activate(item)
            self.send(ENEMY, order, troops)
            self.assertEqual(len(self.state()["EffectData"]["EffectItems"]), left)

    def test_scouts_tell_who_is_at_a_place(self) -> None:
        for place, there in ((TOWER, 35), (-2003, 50), (DEPOSIT, 0)):
            self.send(place, INTELLIGENCE, {"2": 2})
            self.advance("1h")
            report = self.reports()[-1]
            self.assertEqual((report["SectorUserId"], report["AttackerWon"],
                              sum(report["IntelligenceResult"]["Troops"]["CountByType"].values())), (place, 1, there))
        self.assertEqual(self.home()["2"], 15)
        self.send(-2010, INTELLIGENCE, {"2": 2})
        self.advance("1h")
        self.assertEqual(self.reports()[-1]["AllianceCityInfo"]["NewLevel"], 3)

    def test_a_joint_attack_grows(self) -> None:
        def begin() -> int:
            made = self.client.act(
                "ScheduleCooperativeAttack",
                {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {FURY: 20}}})["Value"]
            self.client.act(
                "SendUnit", {
                    "OwnerUserId": 1001, "TargetUserId": 1001, "TargetTypeId": PLAYER, "IsFromUserContacts": 0,
                    "CooperativeAttackId": made["CreatedAttackId"], "TroopsPayload": {
                        "Order": REINFORCEMENT, "RobResources": 0, "Troops": {"CountByType": {FURY: 5}},
                        "GeneralsSquad": {"GeneralIds": [3]}
                    }
                })
            return made["CreatedAttackId"]

        self.client.act("CancelCooperativeAttack", {"InitiatorUserId": 1001, "CooperativeAttackId": begin()})
        self.advance("1s")
        self.assertEqual((self.units(), self.home()[FURY]), ([], 40))
        self.activate(ALL_JOINT_ATTACKS)
        attack = begin()
        self.assertEqual(self.state()["WorldData"]["CooperativeAttackData"]["Attacks"][0]["BuffUsed"], ALL_JOINT_ATTACKS)
        self.advance("2m")
        waiting, = self.units()
        self.assertEqual((waiting["TroopsPayload"]["Troops"]["CountByType"],
                          waiting["TroopsPayload"]["GeneralsSquad"]["GeneralIds"]), ({FURY: 25}, [3]))
        with self.assertRaises(Fault):  # The attack can't start without its leader.
            self.client.act("ExcludeUserFromAttack",
                            {"InitiatorUserId": 1001, "CooperativeAttackId": attack, "SupporterId": 1001})
        self.advance("27m30s")
        self.send(1001, REINFORCEMENT, {FURY: 5}, CooperativeAttackId=attack)
        self.advance("31s")
        self.assertEqual(([unit["TargetUserId"] for unit in self.units()], self.home()[FURY]), ([TOWER], 15))

    def test_slower_troops_delay_a_joint_attack(self) -> None:
        def length() -> int:
            return self.client.call("GetAllianceCooperativeAttackData",
                                    {"a": 501, "r": 0})["Attacks"][0]["MovingToTargetTime"]

        made = self.client.act(
            "ScheduleCooperativeAttack",
            {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {"5": 1}}})["Value"]
        alone = length()
        self.send(1001, REINFORCEMENT, {FURY: 5}, CooperativeAttackId=made["CreatedAttackId"])
        self.assertEqual(length(), 2 * alone)

        # The march from the new position takes longer.
        replace_user(self.server, self.with_item(1700))
        self.client.act("SectorTeleportationManagerV2.Teleport", {"IsRandom": 0, "TargetPos": {"X": 170, "Y": 80}})
        shown = length()
        self.assertGreater(shown, 2 * alone)
        self.advance("31m")
        self.assertEqual(self.units()[0]["StateMovingForward"]["OriginalTravelTime"], shown)

    def test_more_troops_follow_to_the_attack_of_an_ally(self) -> None:
        self.send(ALLY, REINFORCEMENT, {FURY: 5})
        self.server.control("POST", "attack", {"UserId": ALLY, "LocationId": 2004, "Minutes": 60})
        attack = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]
        self.assertEqual(attack["MaxConsumption"], 21000)  # The limit depends on the ally's research.
        self.server.control("POST", "give", {"GoldMoney": 1000})
        self.client.act("BlackMarket.BuyItem", {"TypeId": 16000, "Activate": 0, "Count": 1})
        joined = self.client.act(
            "JoinCooperativeAttack", {
                "InitiatorUserId": ALLY, "CooperativeAttackId": attack["AttackId"], "OpenSlotId": -1,
                "Troops": {"CountByType": {TROOPER: 20}}, "Generals": {"GeneralIds": [3]}
            })["Value"]
        self.assertEqual(joined["OpenSlotItem"], 16000)
        attack = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]
        self.send(ALLY, REINFORCEMENT, {TROOPER: 10}, CooperativeAttackId=attack["AttackId"])
        slots = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]["Slots"]
        held = slots[1]["TroopsInfo"]
        self.assertEqual((len([slot
                               for slot in slots if "OpenerId" in slot]), held["MoneyConsumption"], held["Element"]),
                         (6, -30, 2))
        self.assertEqual(held["ArrivalTime"], self.units()[-1]["StateMovingForward"]["ArrivalTime"])
        self.client.act("BlackMarket.BuyItem", {"TypeId": 701, "Activate": 0, "Count": 2})
        for unit in self.units()[-2:]:
            self.client.act("UnitManager.ApplyMovementBoost", {"UnitId": unit["UnitId"], "BoostId": 701})
        slots = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]["Slots"]
        self.assertEqual(slots[1]["TroopsInfo"]["ArrivalTime"],
                         max(unit["StateMovingForward"]["ArrivalTime"] for unit in self.units()[-2:]))
        self.advance("20m")
        self.assertEqual([unit["TroopsPayload"]["Troops"]["CountByType"] for unit in self.units()],
                         [{FURY: 5}, {TROOPER: 30}])
        self.advance("41m")
        self.assertEqual(self.units()[-1]["StateMovingForward"]["OriginalTravelTime"], attack["MovingToTargetTime"])

    def test_whoever_is_called_back_frees_his_place_in_a_joint_attack(self) -> None:
        self.server.control("POST", "attack", {"UserId": ALLY, "LocationId": 2004, "Minutes": 60})
        planned = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]

        def place() -> tuple[int | None, int | None, int]:
            slot = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]["Slots"][1]
            return slot.get("UserId"), slot.get("TroopsInfo",
                                                {}).get("MoneyConsumption"), self.state()["StatsData"].get(
                                                    "ReinforcementTroopsSent", 0)

        joined = self.client.act("JoinCooperativeAttack", {
            "InitiatorUserId": ALLY, "CooperativeAttackId": planned["AttackId"],
            "Troops": {"CountByType": {TROOPER: 20}}
        })["Value"]["JoinedUnit"]
        second = self.send(ALLY, REINFORCEMENT, {TROOPER: 10}, CooperativeAttackId=planned["AttackId"])
        self.assertEqual(place(), (1001, -30, 30))
        self.client.act("CancelUnit", {"UnitId": joined["UnitId"]})
        self.assertEqual(place(), (1001, -10, 10))
        third = self.send(ALLY, REINFORCEMENT, {TROOPER: 5}, CooperativeAttackId=planned["AttackId"])
        self.assertEqual(place(), (1001, -15, 15))  # the recalled troops are still on their way home
        for unit in (second, third):
            self.client.act("CancelUnit", {"UnitId": unit["UnitId"]})
        self.assertEqual(place(), (None, None, 0))

        def own() -> dict[str, Any]:
            return self.state()["WorldData"]["CooperativeAttackData"]["Attacks"][0]["Slots"][0]

        attack = self.client.act(
            "ScheduleCooperativeAttack",
            {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {FURY: 20}}
             })["Value"]["CreatedAttackId"]
        before = own()
        unit = self.send(1001, REINFORCEMENT, {FURY: 5}, CooperativeAttackId=attack)
        self.client.act("CancelUnit", {"UnitId": unit["UnitId"]})
        self.assertEqual(own(), before)

    def test_a_joint_attack_without_the_players_troops_is_cancelled(self) -> None:
        """The troops of other members leave the player's base, and late troops of the player return."""
        before = self.home()[FURY]
        attack = self.client.act(
            "ScheduleCooperativeAttack",
            {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {FURY: 20}}
             })["Value"]["CreatedAttackId"]
        self.advance("29m30s")
        self.send(1001, REINFORCEMENT, {FURY: 5}, CooperativeAttackId=attack)
        state = read_user(self.server)
        units = state["GameData"]["WorldData"]["Units"]
        units[0]["OwnerUserId"] = ALLY  # The player's own waiting troops have fallen.
        replace_user(self.server, state)
        self.advance("31s")
        self.assertEqual((self.units(), self.home()[FURY]), ([], before - 20))
        self.assertEqual(self.state()["WorldData"]["CooperativeAttackData"]["Attacks"], [])

    def test_a_friend_who_falls_frees_his_place_in_a_joint_attack(self) -> None:
        self.have({FURY: 20})
        attack = self.client.act(
            "ScheduleCooperativeAttack",
            {"TargetSectorId": TOWER, "ScheduledMinutes": 240, "Troops": {"CountByType": {FURY: 20}}
             })["Value"]["CreatedAttackId"]
        state = read_user(self.server)
        waiting, slots = state["GameData"]["WorldData"]["Units"][0], state["GameData"]["WorldData"][
            "CooperativeAttackData"]["Attacks"][0]["Slots"]
        state["GameData"]["WorldData"]["Units"].append({**waiting, "UnitId": -900, "OwnerUserId": ALLY})
        slots[1].update(UserId=ALLY, TroopsInfo=slots[0]["TroopsInfo"])
        replace_user(self.server, state)
        self.server.control("POST", "invade", {"UserId": ENEMY, "Troops": {TROOPER: 5000}})
        self.advance("3h")
        planned = self.state()["WorldData"]["CooperativeAttackData"]["Attacks"][0]
        self.assertEqual((planned["Id"], [slot.get("UserId") for slot in planned["Slots"][:2]]), (attack, [1001, None]))

    def test_an_ally_leads_a_joint_attack_with_a_general(self) -> None:
        self.client.act("ScheduleCooperativeAttack",
                        {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {FURY: 20}}})
        state = read_user(self.server)
        units = state["GameData"]["WorldData"]["Units"]
        payload = {**units[0]["TroopsPayload"], "GeneralsSquad": {"GeneralIds": [ALLY]}}
        units.append({**units[0], "UnitId": -900, "OwnerUserId": ALLY, "TroopsPayload": payload})
        replace_user(self.server, state)
        self.advance("31m")
        found, = self.client.call("GetGeneralParameters_User", {"GeneralIdsByUser": {ALLY: [ALLY]}})["Generals"]
        self.assertEqual((found["i"]["o"], found["s"][str(ALLY)][0]["i"]), (1001, ALLY))

    def test_a_bonus_for_all_joint_attacks_works_in_those_that_are_planned(self) -> None:
        def bonuses() -> list[tuple[int | None, bool]]:
            return [(each.get("BuffUsed"), "BuffExpirationTime" in each)
                    for each in self.state()["WorldData"]["CooperativeAttackData"]["Attacks"]]

        for _ in range(2):
            planned = self.client.act(
                "ScheduleCooperativeAttack",
                {"TargetSectorId": TOWER, "ScheduledMinutes": 240, "Troops": {"CountByType": {FURY: 5}}})["Value"]
        self.activate(ALL_JOINT_ATTACKS)
        self.assertEqual(bonuses(), [(ALL_JOINT_ATTACKS, True)] * 2)
        self.client.act("BlackMarket.BuyItem", {"TypeId": ONE_JOINT_ATTACK, "Activate": 0, "Count": 1})
        self.client.act("ApplyCooperativeAttackBonus",
                        {"InitiatorId": 1001, "AttackId": planned["CreatedAttackId"], "ItemId": ONE_JOINT_ATTACK})
        self.assertEqual(bonuses(), [(ALL_JOINT_ATTACKS, True), (ONE_JOINT_ATTACK, False)])
        state = read_user(self.server)
        # The bonus ends before the attack starts.
        state["GameData"]["WorldData"]["CooperativeAttackData"]["Attacks"][0][
            "BuffExpirationTime"] = state["GameData"]["NormalizationTime"] + 3_600_000
        replace_user(self.server, state)
        self.advance("4h")
        self.advance("1s")
        self.assertEqual({each["CooperativeAttackId"]: each.get("UsedBlackMarketItems") for each in self.units()},
                         {planned["CreatedAttackId"] - 1: None, planned["CreatedAttackId"]: [ONE_JOINT_ATTACK]})

    def test_whoever_leaves_the_alliance_leaves_its_joint_attacks(self) -> None:
        self.client.act("ScheduleCooperativeAttack",
                        {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {FURY: 20}}})
        self.server.control("POST", "attack", {"UserId": ALLY, "LocationId": 2004, "Minutes": 60})
        planned = next(attack
                       for attack in self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"]
                       if attack["InitiatorUserId"] == ALLY)
        self.client.act("JoinCooperativeAttack", {
            "InitiatorUserId": ALLY, "CooperativeAttackId": planned["AttackId"], "Troops": {"CountByType": {FURY: 20}}
        })
        self.advance("20m")
        self.client.call("LeaveAlliance", 501)
        self.advance("9m")
        self.assertEqual((self.units(), self.home()[FURY]), ([], 40))

    def test_attacks_between_the_player_and_new_allies_turn_back(self) -> None:
        self.client.call("LeaveAlliance", 501)
        stranger, robber = 1008, 1010
        for target, order, troops in ((ENEMY, ROBBERY, {TROOPER: 20}), (ENEMY, INTELLIGENCE, {SCOUT: 2}),
                                      (-2003, ATTACK, {TROOPER: 20}), (ENEMY, REINFORCEMENT, {TROOPER: 5}),
                                      (stranger, ROBBERY, {TROOPER: 20})):
            self.send(target, order, troops)
        for user_id in robber, stranger:
            self.server.control("POST", "invade", {"UserId": user_id, "Troops": {TROOPER: 30}})
        self.advance("20s")
        self.client.call("Alliance.JoinAcademy", {"AllianceId": 502})
        going_on = [(unit["OwnerUserId"], unit["TargetUserId"], unit["TroopsPayload"]["Order"])
                    for unit in self.units() if "StateMovingForward" in unit]
        self.assertCountEqual(
            going_on, [(1001, ENEMY, REINFORCEMENT), (1001, stranger, ROBBERY), (stranger, 1001, ROBBERY)])
        state = self.client.whole_state()
        sent_back = [message["Body"] for message in state["MessageData"]["Messages"] if message["Body"]["TypeId"] == 22]
        self.assertEqual([body["UserIdFrom"] for body in sent_back[-3:]], [ENEMY] * 3)
        self.assertEqual(state["WorldData"]["RobberyCounter"], 9)  # Only one robbery continues.
        self.advance("20s")
        self.assertEqual(len(self.units()), len(going_on))  # The other marches are home again.

    def test_attacks_on_a_new_member_turn_back(self) -> None:
        """The player has attacked an old ally on purpose, so this attack continues."""
        game, newcomer = ServerHere().game, 1009
        location_note(game, MINE).OccupantUserId = newcomer
        for target in newcomer, MINE, ALLY:
            new_unit(game, game.user.Id, target, StateMovingForward=moving_state(game.now, DAY),
                     TroopsPayload=TroopsPayload(Order=ATTACK, Troops=troops_of({1: 5})))
        add_member(game, game.alliance, newcomer)
        self.assertEqual([unit.TargetUserId for unit in game.data.WorldData.Units if unit.StateMovingForward], [ALLY])

    def test_whom_the_leader_excludes_leaves_his_joint_attack_and_base(self) -> None:
        attack = self.client.act(
            "ScheduleCooperativeAttack",
            {"TargetSectorId": TOWER, "ScheduledMinutes": 30, "Troops": {"CountByType": {FURY: 20}}
             })["Value"]["CreatedAttackId"]
        self.send(ALLY, REINFORCEMENT, {FURY: 5})
        self.advance("20m")
        self.send(ALLY, REINFORCEMENT, {FURY: 3})
        self.advance("30s")
        state = read_user(self.server)
        world = state["GameData"]["WorldData"]
        state["GameData"]["AllianceData"]["RankId"] = 10
        world["CooperativeAttackData"]["Attacks"][0]["Slots"][1] = {
            "OpenerId": 1001, "UserId": ALLY, "TroopsInfo": {"MoneyConsumption": -10}
        }
        guests = {
            "OwnerUserId": ALLY, "TargetUserId": 1001, "TargetTypeId": 0, "StateInTargetSector": {},
            "TroopsPayload": {"Order": REINFORCEMENT, "RobResources": 0, "Troops": {"CountByType": {FURY: 10}}}
        }
        world["Units"] += [{"UnitId": 900, "CooperativeAttackId": attack, **guests}, {"UnitId": 901, **guests}]
        replace_user(self.server, state)
        members = self.client.call("GetAlliance", 501)["AllianceData"]["MembershipData"]
        remaining = [{"UserId": 1001, "RankId": 10}, {"UserId": ALLY, "RankId": 80}]
        change_alliance(self.server, {"MembershipData": {**members, "Members": remaining}})
        self.client.call("Alliance.RemoveFromAlliance", {"AllianceId": 501, "KnownAllianceRevision": 0, "Value": ALLY})
        planned = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]
        self.assertEqual([slot.get("UserId") for slot in planned["Slots"][:2]], [1001, None])
        self.assertEqual([(unit["OwnerUserId"], unit["TargetUserId"], "StateMovingBack" in unit)
                          for unit in self.units()], [(1001, 1001, False), (1001, ALLY, True), (1001, ALLY, True),
                                                      (ALLY, 1001, True)])

    def kinds(self) -> list[int]:
        return [message["Body"]["TypeId"] for message in self.client.whole_state()["MessageData"]["Messages"]]

    def test_the_player_reads_what_becomes_of_his_troops_in_joint_attacks(self) -> None:
        ready, late, sent_home = 404, 406, 500
        self.send(ALLY, REINFORCEMENT, {FURY: 5})
        self.advance("1h")
        for minutes, pause, told in ((1, "3m", late), (60, "20m", ready)):
            self.server.control("POST", "attack", {"UserId": ALLY, "LocationId": 2004, "Minutes": minutes})
            planned = self.client.call("GetAllianceCooperativeAttackData", {"a": 501, "r": 0})["Attacks"][0]
            self.client.act(
                "JoinCooperativeAttack", {
                    "InitiatorUserId": ALLY, "CooperativeAttackId": planned["AttackId"],
                    "Troops": {"CountByType": {TROOPER: 20}}
                })
            self.advance(pause)
            self.assertEqual(self.kinds()[-1], told)
        self.client.call("LeaveAlliance", 501)
        self.assertEqual(self.kinds()[-1], sent_home)
        self.advance("1h")
        self.assertEqual((self.units(), self.home()[FURY]), ([], 40))

    def test_troops_turn_back_before_a_newcomer(self) -> None:
        world = deepcopy(WORLD)
        world["Configuration"] = f"{FOLDER}/{world['Configuration']}"
        newcomer = next(note for note in world["Start"]["UserNotes"] if note["Id"] == ENEMY)
        newcomer |= {"Level": 5, "RegistrationTime": "now-1d"}
        world["SignInParameters"].insert(0, 'us:{"n":1,"y":1,"r":100000}')
        with NamedTemporaryFile("w", suffix=".json") as file:
            dump(world, file)
            file.flush()
            self.server.stop()
            self.server = self.start("--world", file.name)
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        self.send(ENEMY, ROBBERY, {FURY: 5})
        self.advance("1d")
        self.assertIn(220, self.kinds())
        self.assertEqual(self.home()[FURY], 40)

    def test_troops_guard_the_mine_of_a_friend(self) -> None:
        state = read_user(self.server)
        state["GameData"]["KnownUsersData"].setdefault("FriendUserIds", []).append(ENEMY)
        replace_user(self.server, state)
        self.send(-2003, REINFORCEMENT, {FURY: 20})
        self.advance("1h")
        self.assertEqual([("StateInTargetSector" in unit, unit["TargetUserId"]) for unit in self.units()],
                         [(True, -2003)])
        self.send(-2003, RETURN, {FURY: 20})
        self.advance("1h")
        self.assertEqual((self.units(), self.home()[FURY]), ([], 40))

    def test_lost_troops_are_bought_back(self) -> None:
        self.send(3, ATTACK, {TROOPER: 20}, RAID)
        self.advance("1m")
        before = self.home()[TROOPER]
        self.client.act("BuyResurrectionType",
                        {"Troops": {"CountByType": {TROOPER: 10}}, "UseDiscount": 0, "LossesType": 0})
        self.assertEqual(self.home()[TROOPER], before + 10)
        with self.assertRaises(Fault):
            self.client.act("BuyResurrectionType",
                            {"Troops": {"CountByType": {TROOPER: 1}}, "UseDiscount": 0, "LossesType": 0})

    def test_the_hospital_heals_as_many_as_it_has_beds_for(self) -> None:
        def wounded(fallen: dict[int, int]) -> int:
            state = read_user(self.server)
            state["GameData"].pop("HospitalData", None)
            state["GameData"]["TroopsData"]["Troops"]["CountByType"] = fallen
            buildings = state["GameData"]["Sector"]["SectorScene"]["SceneObjects"]
            if not any(each["TypeId"] == HOSPITAL for each in buildings):
                buildings.append({
                    **buildings[0], "Id": 900, "TypeId": HOSPITAL, "ConstructionInfo": {"Level": 1, "IsDestruction": 0}})
            replace_user(self.server, state)
            self.visit(ROBBERY, {FURY: 100_000})
            return sum(
                sum(kit["Losses"]["CountByType"].values())
                for kit in self.client.whole_state()["HospitalData"]["ResurrectionKits"] if kit["LossesType"] == 1)

        self.assertEqual([wounded({FURY: number}) for number in (100, 10_000)], [15, 5000 // 30])
        self.assertEqual(wounded({FURY: 6, TROOPER: 6}), 2)

    def test_losses_of_a_massacre_come_back_for_nothing(self) -> None:
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        state["GameData"]["HospitalData"] = {
            "ResurrectionKits": [{
                "LossesLocation": -1, "LossesDate": now, "ExpirationDate": now + 3600_000, "LossesType": 2, "IsPvP": 0,
                "Losses": {"CountByType": {TROOPER: 5}}
            }]
        }
        replace_user(self.server, state)
        before = self.home()[TROOPER]
        self.client.act("BuyResurrectionType",
                        {"Troops": {"CountByType": {TROOPER: 5}}, "UseDiscount": 0, "LossesType": 2})
        self.assertEqual(self.home()[TROOPER], before + 5)

    def test_an_insurance_pays_for_what_others_have_killed(self) -> None:
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        kit = {"LossesLocation": -1, "LossesDate": now, "ExpirationDate": now + 3600_000, "LossesType": 0}
        state["GameData"]["HospitalData"] = {
            "ResurrectionKits": [{**kit, "IsPvP": 1, "Losses": {"CountByType": {TROOPER: 5}}},
                                 {**kit, "IsPvP": 0, "Losses": {"CountByType": {TROOPER: 5}}}]
        }
        state["GameData"]["SubscriptionData"] = {
            "CurrentSubscription": {
                "SubscriptionId": 1, "IsActive": 1, "InsuranceLimit": 1000, "ExpirationDate": now + 3600_000,
                "BonusesExpirationTime": now + 3600_000
            }
        }
        replace_user(self.server, state)
        before, gold = self.home()[TROOPER], self.state()["Account"]["Resources"]["GoldMoney"]
        wanted = {"Troops": {"CountByType": {TROOPER: 5}}, "UseDiscount": 0, "LossesType": 0, "UseInsurance": 1}
        price = self.client.act("BuyResurrectionType", wanted)["Value"]["Price"]["GoldMoney"]
        self.assertEqual(self.home()[TROOPER], before + 5)
        self.assertEqual(self.state()["Account"]["Resources"]["GoldMoney"], gold)
        state = read_user(self.server)
        self.assertEqual(state["GameData"]["SubscriptionData"]["CurrentSubscription"]["InsuranceUsed"], price)
        with self.assertRaises(Fault):
            self.client.act("BuyResurrectionType", wanted)

    def test_an_insurance_still_pays_after_the_player_has_given_up_wounded_troops(self) -> None:
        self.server.control("POST", "clock", {"Rate": 0})
        self.client.refresh()
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        kit = {"LossesLocation": -1, "LossesDate": now, "ExpirationDate": now + DAY}
        state["GameData"]["HospitalData"] = {
            "ResurrectionKits": [{**kit, "LossesType": losses, "IsPvP": is_pvp, "Losses": {"CountByType": {kind: 5}}}
                                 for losses, is_pvp, kind in ((0, 1, TROOPER), (0, 0, FURY), (1, 0, GUN))]
        }
        replace_user(self.server, state)
        self.client.act("RemoveHealing", {"TroopsTypes": [int(GUN)]})
        kits = self.client.whole_state()["HospitalData"]["ResurrectionKits"]
        self.assertEqual([(kit["IsPvP"], kit["Losses"]["CountByType"]) for kit in kits],
                         [(1, {TROOPER: 5}), (0, {FURY: 5, GUN: 5})])

    def test_the_base_moves_to_random_places_around_the_first_one(self) -> None:
        state = self.with_item(1701)
        state["GameData"]["BlackMarketData"]["BoxesItems"]["1701"]["Count"] = 30
        replace_user(self.server, state)
        for _ in range(30):
            before = self.state()["MapPos"]
            self.client.act("Teleport", {"TargetUserId": 0, "IsRandom": 1})
            place = self.state()["MapPos"]
            self.assertNotEqual(place, before)
            self.assertEqual((place["X"] + place["Y"]) % 2, 0)
        self.assertLess(abs(place["X"] - 120) + abs(place["Y"] - 80), 200)

    def test_raids_monsters_and_free_mines_move_with_the_base(self) -> None:
        self.send(MINE, OCCUPATION, ALL_TROOPS)
        self.advance("2h")
        replace_user(self.server, self.with_item(1700))
        self.server.control("POST", "clock", {"Rate": 0})
        self.send(RAID_NEXT_DOOR, ATTACK, {SCOUT: 1}, RAID)
        self.client.act("SectorTeleportationManagerV2.Teleport", {"IsRandom": 0, "TargetPos": {"X": 700, "Y": 600}})
        state = self.state()
        mines = {-note["Id"]: note["MapPos"]
                 for note in self.client.call("GetLocationNotes", {"LocationIds": [*range(2000, 2030)]})
                 if "MineInfo" in note}
        raids = {each["Id"]: each["MapPos"] for each in state["RaidData"]["Locations"] if not each.get("Closed")}
        # The player's own settlement and the raid to which troops march stay where they are.
        self.assertLess(max(mines.pop(MINE)["X"], raids.pop(RAID_NEXT_DOOR)["X"]), 200)
        monsters = [each["Position"] for each in state["MonstersData"]["Monsters"]]
        for place in (*mines.values(), *raids.values(), *monsters):
            self.assertLess(abs(place["X"] - 700) + abs(place["Y"] - 600), 30)

    def test_the_base_rests_between_moves(self) -> None:
        self.server.stop()
        self.server = self.start("--feature", 'st:{"e":true,"n":2}')
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        replace_user(self.server, self.with_item(1701))
        self.client.act("Teleport", {"TargetUserId": 0, "IsRandom": 1})
        replace_user(self.server, self.with_item(1701))
        self.advance("2d")
        with self.assertRaisesRegex(Fault, "delay period"):
            self.client.act("Teleport", {"TargetUserId": 0, "IsRandom": 1})
        self.advance("1s")
        self.client.act("Teleport", {"TargetUserId": 0, "IsRandom": 1})

    def with_item(self, type_id: int) -> dict[str, Any]:
        state = read_user(self.server)
        state["GameData"]["BlackMarketData"]["BoxesItems"][str(type_id)] = {"Count": 1}
        return state

    def test_towers_are_fortified(self) -> None:
        self.server.control("POST", "give", {"Money": 9000, "Uranium": 9000, "Titanite": 9000})
        offer = resources(Money=6000, Uranium=6000, Titanite=6000)
        taken = self.client.act(
            "ContributeFortificationResources",
            {"TowerId": 2006, "FortificationTypeId": 0, "Resources": offer, "StartUpgrade": 1})["Value"]
        self.assertEqual((taken["Money"], taken["Uranium"], taken["Titanite"]), (5000, 5000, 5000))

        def fortification() -> dict[str, Any]:
            return self.client.call("GetOwnLocations", {"LocationIds": [2006]})["l"][0]["g"]["td"]["f"]["t"][0]

        # In the last seconds, the player can finish the upgrade for nothing.
        running = fortification()
        self.advance(f"{(running['f'] - running['s']) // 1000 - 4}s")
        self.assertEqual(fortification()["l"], 0)
        self.client.act("ContributeFortificationResources",
                        {"TowerId": 2006, "FortificationTypeId": 0, "Resources": resources(), "StartUpgrade": 0})
        self.assertEqual(fortification()["l"], 1)

        # Without such an offer, the upgrade ends when its time is over.
        self.server.control("POST", "give", {"Money": 9000, "Uranium": 9000, "Titanite": 9000})
        offer = resources(Money=8000, Uranium=8000, Titanite=8000)
        self.client.act("ContributeFortificationResources",
                        {"TowerId": 2006, "FortificationTypeId": 1, "Resources": offer, "StartUpgrade": 1})
        self.advance("2h")
        tower = self.client.call("GetOwnLocations", {"LocationIds": [2006]})["l"][0]["g"]["td"]
        self.assertEqual([each["l"] for each in tower["f"]["t"]], [1, 1])

    def test_the_last_seconds_of_an_upgrade_cost_one_gold(self) -> None:
        """If the tower took none, the client would think that the offer was refused."""
        server = ServerHere()
        game, client = server.game, Player(server)
        client.sign_in()
        tower = tower_of(game, location_note(game, -2006))
        level, tower.UpgradeStartTime, tower.UpgradeFinishTime = tower.Level, game.now, game.now + 4000
        taken = client.act("ContributeResources",
                           {"TowerId": 2006, "Resources": resources(GoldMoney=2), "StartUpgrade": 0})["Value"]
        self.assertEqual((taken["GoldMoney"], tower.Level), (1, level + 1))

    def test_the_alliance_has_a_city(self) -> None:
        def ask(method: str, value: Any = None) -> Any:
            return self.client.call(
                method, {"AllianceId": 501, "KnownAllianceRevision": 0} | ({} if value is None else {"Value": value}))

        state = read_user(self.server)
        state["GameData"]["AllianceData"]["RankId"] = 10
        replace_user(self.server, state)
        # The alliance has lost its city.
        change_alliance(self.server,
                        {"AllianceCityData": {"Resources": {"Cash": 0, "TechPoints": 0}}})
        with self.assertRaises(Fault):
            ask("CreateCity", {"Pos": {"X": 120, "Y": 80}})
        ask("CreateCity", {"Pos": {"X": 124, "Y": 80}})
        self.client.act("BuyCash", {"UpgradeCity": 1})
        city = self.client.call("GetAllianceCity", {"AllianceId": 501, "KnownRevision": 0})
        self.assertEqual(city["GameData"]["AllianceCityData"]["Level"], 1)
        self.advance("8h")
        city = self.client.call("GetAllianceCity", {"AllianceId": 501, "KnownRevision": 0})
        self.assertEqual((city["GameData"]["MapPos"], city["GameData"]["AllianceCityData"]["Level"]),
                         ({"X": 124, "Y": 80}, 2))


    def visit(self, order: int, troops: dict[str, int]) -> dict[str, Any]:
        """Sends a unit of another player to the base. Returns the report."""
        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        state["GameData"]["WorldData"]["Units"].append({
            "UnitId": 900, "OwnerUserId": ENEMY, "TargetUserId": 1001, "TargetTypeId": 0,
            "TroopsPayload": {"Order": order, "RobResources": 0,
                              "Troops": {"CountByType": troops}}, "StateMovingForward": {
                                  "DepartureTime": now, "ArrivalTime": now + 1000, "OriginalTravelTime": 10_000_000,
                                  "Cancelling": 0, "HideInBunker": 0
                              }
        })
        replace_user(self.server, state)
        self.advance("2s")
        return self.reports()[-1]

    def test_a_watchtower_outside_and_a_look_for_a_while_defend_the_base(self) -> None:
        lost = []
        for help_from in "nobody", "tower", "look":
            state = read_user(self.server)
            state["GameData"]["TroopsData"]["Troops"]["CountByType"] = {TROOPER: 2000}
            if help_from == "tower":
                state["GameData"]["ExternalSlotsData"]["BuildingsData"]["Buildings"][1].update(
                    {"TypeId": 5, "IsBroken": 0})
            replace_user(self.server, state)
            if help_from == "look":
                self.client.refresh()
                self.client.act("TemporarySkinManager.ActivateTempSkin", {"SkinTemplateId": CAMOUFLAGE})
            lost.append(sum(self.visit(ROBBERY, {TROOPER: 2000})["TroopsLosses"]["CountByType"].values()))
        self.assertEqual(lost, sorted(set(lost), reverse=True))

    def test_a_general_fights_better_against_the_element_that_his_own_beats(self) -> None:
        self.send(ENEMY, INTELLIGENCE, {"2": 1})
        self.advance("1h")
        self.assertEqual(self.reports()[-1]["IntelligenceResult"]["ElementsPresence"], {"p": 1})
        lost = []
        for element in (ROCK, SCISSORS):
            state = read_user(self.server)
            state["GameData"]["TroopsData"]["Troops"]["CountByType"] = {FURY: 150}
            next(each for each in state["GameData"]["GeneralsData"]["GeneralCollection"]
                 if each["Id"] == 4).update({"Element": element, "Level": 3})
            replace_user(self.server, state)
            self.client.refresh()
            self.client.act(
                "SendUnit", {
                    "OwnerUserId": 1001, "TargetUserId": ENEMY, "TargetTypeId": 0, "IsFromUserContacts": 0,
                    "TroopsPayload": {
                        "Order": ATTACK, "RobResources": 0, "Troops": {"CountByType": {FURY: 150}},
                        "GeneralsSquad": {"GeneralIds": [4]}
                    }
                })
            self.advance("5h")
            report = self.reports()[-1]
            self.assertEqual((report["AttackerElement"], report["DefenderElement"],
                              [each["Id"] for each in report["GeneralsInitial"]]), (element, PAPER, [4]))
            lost.append(report["TroopsLosses"]["CountByType"][FURY])
        self.assertGreater(*lost)

    def test_troops_of_the_future_are_hard_to_see_and_to_hit(self) -> None:
        self.with_future({"10003": 500, "10002": 500}, {1249: 3, 1240: 3})
        seen = self.visit(INTELLIGENCE, {"2": 25})["IntelligenceResult"]["Troops"]["CountByType"]
        worked = self.reports()[-1]["OwnSpecialAbilities"][0]["AbilityActive"]
        self.assertEqual((seen[TROOPER], "10003" in seen), (120, not worked))
        report = self.visit(MISSILE_STRIKE, {"9900": 100})
        share = {
            kind: report["TroopsLosses"]["CountByType"][kind] / number
            for kind, number in report["TroopsInitial"]["CountByType"].items()
        }
        self.assertAlmostEqual(share["10002"],
                               share[TROOPER] * (0.2 if report["OwnSpecialAbilities"][0]["AbilityActive"] else 1),
                               places=1)


class NeighboursTest(SignedInTestCase):
    def setUp(self) -> None:
        super().setUp()
        self.server.stop()

    def live(self, seed: int) -> dict[str, Any]:
        """Plays for two days with active neighbours. Returns the state."""
        self.server = self.start("--seed", str(seed), "--time", "2026-03-01T12:00:00Z")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        for _ in range(48):
            self.advance("1h")
            self.client.refresh()
        return self.state()

    def test_others_play_too_and_the_same_seed_gives_the_same_game(self) -> None:
        state = self.live(3)
        kinds = {message["Body"]["TypeId"] for message in state["MessageData"]["Messages"]}
        self.assertLessEqual({"BattleResult", "ReinforcementArrived", "ResourcesArrived", "UserMessage"}, kinds)
        caravans = [message["Body"]["UserIdFrom"] for message in state["MessageData"]["Messages"]
                    if message["Body"]["TypeId"] == "ResourcesArrived"]
        # One caravan per day is allowed, and one had already left.
        self.assertLessEqual(max(map(caravans.count, caravans)), 3)
        self.assertEqual(state, self.live(3))
        self.assertNotEqual(state, self.live(4))

    def test_friends_take_their_troops_home_again(self) -> None:
        """The troops stay at least until the next day, even if the player has asked for them."""
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()

        def guests() -> set[int]:
            return {
                unit["UnitId"] for unit in self.client.whole_state()["WorldData"]["Units"]
                if unit["OwnerUserId"] != 1001 and "StateInTargetSector" in unit
            }

        self.client.act("AllianceHelp.AddRequest", {"TypeId": 2, "Important": 1, "Description": "", "DurationIndex": 0})
        while not (first := guests()):
            self.advance("1h")
        self.advance("20h")
        self.assertLessEqual(first, guests())
        self.advance("8d")
        self.assertEqual(first & guests(), set())

    def test_the_senate_lets_more_friends_defend_the_base(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        self.advance("7d")  # Meanwhile, others join the alliance.
        most = []
        for level in 0, 5:
            state = read_user(self.server)
            buildings = state["GameData"]["Sector"]["SectorScene"]["SceneObjects"]
            buildings.append({**buildings[0], "Id": 990, "TypeId": SENATE,
                              "ConstructionInfo": {"Level": level, "IsDestruction": 0}})
            state["GameData"]["WorldData"]["Units"] = []
            replace_user(self.server, state)
            helpers = []
            for _ in range(8):
                self.advance("6h")
                units = self.client.whole_state()["WorldData"]["Units"]
                helpers.append(len({unit["OwnerUserId"] for unit in units if "StateInTargetSector" in unit}))
            most.append(max(helpers))
        self.assertEqual(most[0], 2)
        self.assertIn(most[1], range(3, 8))

    def test_purchases_in_the_alliance_bring_chests_to_a_player_without_allies_of_their_own(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        state = read_user(self.server)
        state["GameData"]["ClanData"]["Members"] = []
        replace_user(self.server, state)

        def chests() -> int:
            return sum(self.boxes().get(chest, {"Count": 0})["Count"] for chest in ("18000", "18003"))

        before = chests()
        self.advance("2d")
        self.assertGreater(chests(), before)
        boxes = self.client.whole_state()["BlackMarketData"]["BoxesItems"]
        date, chest = max((date, chest) for chest in ("18000", "18003") if chest in boxes
                          for date in boxes[chest]["ExpiryDates"])
        for _ in range(8):
            self.advance("1d")
        self.client.act("GachaChest.Open", {"BmiData": {"TypeId": int(chest), "ExpiryDate": date}, "OpenAll": 0})
        self.client.call("LeaveAlliance", 501)
        self.server.control("POST", "give", {"GoldMoney": 1000})
        self.client.refresh(IsForceRefresh=1)
        self.client.act("CreateAlliance", {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})
        before = chests()
        self.advance("2d")
        self.assertEqual(chests(), before)  # The new alliance has no other members.

    def test_the_player_always_finds_a_free_deposit(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        for _ in range(14):
            self.advance("1d")
            deposits = self.client.call("GetLocationNotes", {"LocationIds": [2020, 2021]})
            self.assertIn(None, [deposit.get("OccupantUserId") for deposit in deposits])

    def test_the_player_gets_a_letter_when_the_flag_is_lost(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        self.advance("3d")
        letters = [message["Body"].get("Text", "") for message in self.client.whole_state()["MessageData"]["Messages"]]
        self.assertEqual(sum("captured our alliance's flag" in text for text in letters), 1)

    def test_the_chat_answers(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()

        def say(in_alliance: str, in_region: str) -> list[str]:
            """Writes a message into each room, and returns the answers."""
            self.client.call("ChatSendMessage", {"RoomId": "a.501", "Message": in_alliance})
            self.client.call("ChatSendMessage", {"RoomId": "m.2", "Message": in_region})
            self.advance("1m")
            rooms = self.client.act("AutoRefresh",
                                    ChatRefresh={"SessionId": 0, "KnownMessageId": 0,
                                                 "RoomIds": ["a.501", "m.2"]})["ChatRefresh"]["RoomUpdates"]
            self.assertNotIn(rooms[0]["Messages"][-1]["UserId"], (1001, ENEMY))
            return [room["Messages"][-1]["Text"] for room in rooms]

        answers = [answer for _ in range(6) for answer in say("Who helps me?", "Uranium for titanite?")]
        self.assertFalse([text for text, following in zip(answers, answers[1:]) if text == following])
        for answer in say("hello everyone", "Hi!"):
            self.assertRegex(answer, "^(Hello|Hi|Hey|Good to see you), ")

    def test_players_reply_to_messages(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        for text in "Can you help me?", "", "Thanks!":
            self.client.act("Messages.Send", {"Body": {"TypeId": 10, "UserIdTo": ENEMY, "Text": text}})
        before = self.state()["MessageData"]["NextMessageId"]
        self.advance("1m")
        new = [message["Body"] for message in self.state()["MessageData"]["Messages"] if message["Header"]["Id"] >= before]
        self.assertEqual([(body["TypeId"], body["UserIdFrom"], body["Text"]) for body in new],
                         [("UserMessage", ENEMY, "You're welcome, Fort Reyes!")])

    def test_who_is_banned_from_a_room_says_nothing_there(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        banned = {"1002": {"UserId": 1002, "BannedUntil": 4102444800000}}
        change_alliance(self.server, {"ChatData": {"Rooms": {"-1": {"BannedMembers": banned}}}})
        speakers = set()
        for _ in range(12):
            self.client.call("ChatSendMessage", {"RoomId": "a.501", "Message": "Who helps me?"})
            self.advance("1m")
            answer = self.client.act("AutoRefresh",
                                     ChatRefresh={"SessionId": 0, "KnownMessageId": 0, "RoomIds": ["a.501"]})
            speakers.add(answer["ChatRefresh"]["RoomUpdates"][0]["Messages"][-1]["UserId"])
        self.assertIn(1004, speakers)
        self.assertNotIn(1002, speakers)

    def test_the_leader_builds_what_the_player_pays_for(self) -> None:
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()

        def level() -> int:
            return self.client.call(
                "GetAllianceCity",
                {"AllianceId": 501, "KnownRevision": 0
                 })["GameData"]["AllianceCityData"]["TechnologyData"]["Technologies"][0]["ConstructionObjInfo"]["Level"]

        before = level()
        self.client.act("BuyTechPoints", {"TypeId": 7, "UpgradeTechnology": 0})
        self.advance("1d")
        self.assertGreater(level(), before)

    def test_newcomers_ask_to_join_the_players_own_alliance(self) -> None:
        self.server = self.start("--seed", "3", "--beginner")
        self.client = type(self.client)(self.server)
        self.client.sign_in()
        self.server.control("POST", "give", {"GoldMoney": 1000})
        self.client.refresh(IsForceRefresh=1)
        alliance = self.client.act(
            "CreateAlliance",
            {"Name": "Iron Fist", "ShortName": "IF", "Flag": "bg:1,img:1,col:1"})["Value"]["AllianceId"]
        for _ in range(4):
            self.advance("1d")
            for request in self.client.call("GetAlliance",
                                            alliance)["AllianceData"]["MembershipData"].get("RequestsReceived", []):
                self.client.call("Alliance.AcceptRequest",
                                 {"AllianceId": alliance, "KnownAllianceRevision": 0, "Value": request["UserId"]})
        self.assertGreater(len(self.client.call("GetAlliance", alliance)["AllianceData"]["MembershipData"]["Members"]),
                           2)
