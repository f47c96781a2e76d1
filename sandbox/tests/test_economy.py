"""Tests production, work and purchases. The expected numbers were calculated by hand from the files of the world."""

from __future__ import annotations

from typing import Any

from gameserver.records.enums import BoostTypeId
from tests.client import Fault
from tests.player import read_user, replace_user, resources
from tests.test_server import SignedInTestCase

BARRACKS, QUARTERS, SENATE, TRADE_GATE, TROOPER = 112, 113, 100, 124, 1
BUILDING_KITS, TEN_MINUTES = 2700, 303
NOT_ENOUGH_RESOURCES, CANNOT_BE_BOUGHT, INVALID_DATA = 5, 101, 3


def place(slot: int) -> dict[str, int]:
    return {"X": 0, "Y": 0, "IsMirrored": 0, "IsHidden": 0, "SlotId": slot, "ShowCompleted": 0, "Layer": 0}


def built(level: int) -> dict[str, Any]:
    """Returns the construction info of a finished building with this level."""
    return {"Level": level, "IsDestruction": False}


class EconomyTest(SignedInTestCase):
    def resources(self) -> dict[str, float]:
        return self.state()["Account"]["Resources"]

    def building(self, type_name: str) -> dict[str, Any]:
        scene = self.state()["Sector"]["SectorScene"]
        return next(item for item in scene["SceneObjects"] if item["TypeId"] == type_name)

    def buy(self, scene_object: dict[str, Any], instantly: int = 0) -> dict[str, Any]:
        return self.client.act("Buy", {"SceneObject": scene_object, "BuyInstantly": instantly})["Value"]

    def upgrade(self, type_id: int, type_name: str, instantly: int = 0) -> dict[str, Any]:
        held = self.building(type_name)
        return self.buy(
            {
                "Id": held["Id"], "TypeId": type_id, "BuildingInfo": {"Broken": 0}, "GraphicsInfo": place(
                    held["GraphicsInfo"]["SlotId"]),
                "ConstructionInfo": {"Level": held["ConstructionInfo"]["Level"], "IsDestruction": 0}
            }, instantly)

    def test_the_academy_has_the_points_of_the_levels_before(self) -> None:
        self.advance("1h")  # A builder is free then.
        academy, free = 144, 15
        self.buy({"Id": -1, "TypeId": academy, "BuildingInfo": {"Broken": 0}, "GraphicsInfo": place(free)})
        self.assertNotIn("SkillData", self.state())
        self.advance("1h")
        self.assertGreater(self.state()["SkillData"]["SkillPoints"], 5)

    def test_a_building_without_figures_is_finished_too(self) -> None:
        self.advance("1h")
        lair, free = 1000, 15
        self.buy({"Id": -1, "TypeId": lair, "BuildingInfo": {"Broken": 0}, "GraphicsInfo": place(free)})
        self.advance("1h")
        self.assertEqual(self.server.control("POST", "refusals"), [])
        self.assertEqual(self.building("BuildingIdDragon")["ConstructionInfo"], built(1))

    def test_mines_bring_the_same_to_who_plays_on_past_midnight(self) -> None:
        def hourly() -> float:
            self.server.control("POST", "give", {"Uranium": -5000})  # This makes room in the storage.
            before = self.resources()["Uranium"]
            self.advance("1h")
            self.client.refresh()
            return self.resources()["Uranium"] - before

        first = hourly()
        for _ in range(5):
            self.advance("1d")
            self.client.act("DailyReward.TrackNewDay")
        self.assertAlmostEqual(hourly(), first, delta=first / 10)

    def test_time_finishes_work_and_brings_resources(self) -> None:
        self.restart("--without", "local_storage")
        self.advance("1h")
        state = self.state()
        self.assertEqual(self.building("BuildingIdWarehouse")["ConstructionInfo"], built(6))
        self.assertEqual(state["TroopsData"]["Troops"]["CountByType"]["InfantryUnit1"], 140)
        self.assertEqual(state["TroopsData"]["TroopsFactory"]["Orders"], [])
        # A finished building gives 10 points. An upgrade or a further level of research gives 15.
        self.assertEqual(state["Account"]["Experience"], 1130 + 10 + 15 + 15)

        before = self.resources()
        self.advance("1h")
        gained = {name: round(amount - before[name], 6) for name, amount in self.resources().items()
                  if amount != before[name]}
        # Uranium: mines of the levels 6, 5, 4 and 1, and the research. Titanite: mines of the
        # levels 6, 5 and 4, a tenth more from the complex. Money: houses of the levels 6, 5 and 5
        # and the research, less the upkeep of barracks and troops.
        self.assertEqual(gained, {"Uranium": 570 + 480 + 390 + 120 + 100,
                                  "Titanite": round((570 + 480 + 390) * 1.1, 6),
                                  "Money": 650 + 550 + 550 + 100 - 50 - 219})

    def test_another_state_takes_the_place_of_the_game(self) -> None:
        saved = self.server.control("GET", "state.wire")
        self.advance("1h")
        later = self.resources()
        self.server.control("POST", "clock", {"Time": "now-1h"})
        self.server.control("POST", "state.wire", saved)
        changed = self.server.control("POST", "compare/state", saved)
        self.assertEqual([line.partition(" ")[0] for line in changed], [])
        self.advance("1h")
        self.assertEqual(self.resources(), later)

    def test_neglected_mines_and_full_stores(self) -> None:
        self.restart("--without", "resources_incoming_limit_disabled")
        self.advance("60d")
        self.advance("1s")  # The stores lose the part of a tournament's reward that doesn't fit.
        limits = {"Uranium": 71_000 + 500, "Titanite": 71_000 + 500, "Money": 50_000 + 500}
        held = self.resources()
        self.assertEqual({name: held[name] for name in limits}, limits)

    def test_an_upgrade_costs_and_takes_its_time(self) -> None:
        self.advance("1h")
        before = self.resources()
        output = self.upgrade(BARRACKS, "BuildingIdBarracks")
        self.assertEqual((output["Price"]["Titanite"], output["Price"]["Uranium"]), (3800, 2600))
        # The upgrade takes 2 hours. The command centre of level 5 speeds it up by a quarter.
        self.assertEqual(output["FinishTime"] - output["Time"], 5_760_000)
        self.assertEqual(self.resources()["Titanite"], before["Titanite"] - 3800)
        with self.assertRaises(Fault) as raised:
            self.upgrade(BARRACKS, "BuildingIdBarracks")
        self.assertEqual(raised.exception.code, INVALID_DATA)
        self.advance("96m")
        self.assertEqual(self.building("BuildingIdBarracks")["ConstructionInfo"], built(6))

    def test_some_levels_take_kits(self) -> None:
        self.advance("1h")
        with self.assertRaises(Fault):
            self.upgrade(TRADE_GATE, "BuildingIdTradeGate")
        self.client.act("BlackMarket.BuyItem", {"TypeId": BUILDING_KITS, "Activate": 0, "Count": 1})
        self.upgrade(TRADE_GATE, "BuildingIdTradeGate")
        self.assertEqual(self.state()["BlackMarketData"]["CountByBlackMarketPackType"], {"0": 2})
        held = self.building("BuildingIdTradeGate")
        self.client.act("CancelBuy", {"ObjectId": held["Id"], "TypeId": TRADE_GATE})
        self.assertEqual(self.state()["BlackMarketData"]["CountByBlackMarketPackType"], {"0": 5})

    def test_workers_and_money_bound_what_is_bought(self) -> None:
        """At the start, both builders are busy. Work that is finished for gold needs no builder."""
        self.upgrade(QUARTERS, "BuildingIdQuarters", instantly=1)
        self.assertEqual(self.building("BuildingIdQuarters")["ConstructionInfo"], built(4))
        with self.assertRaisesRegex(Fault, "ObjectsOfSameGroupInProgress"):
            self.buy({"Id": -1, "TypeId": SENATE, "GraphicsInfo": place(18), "BuildingInfo": {"Broken": 0}})
        with self.assertRaises(Fault) as raised:
            self.buy({"Id": -1, "TypeId": TROOPER, "TroopsInfo": {"Count": 10_000}})
        self.assertEqual(raised.exception.code, NOT_ENOUGH_RESOURCES)

    def test_training_goes_in_orders_and_can_be_finished_with_gold(self) -> None:
        """20 troopers are in training. Of 150 more, 80 fill this order up to 100, and the others get a new order."""
        self.buy({"Id": -1, "TypeId": TROOPER, "TroopsInfo": {"Count": 150}})
        orders = self.state()["TroopsData"]["TroopsFactory"]["Orders"]
        self.assertEqual([order["PendingCount"] for order in orders], [100, 70])
        self.client.act("BuyBoost", {"TypeId": 6, "ObjectId": 0, "ResourceBoostPercentage": -1, "AutoRenewal": 0})
        troops = self.state()["TroopsData"]
        self.assertEqual(troops["TroopsFactory"]["Orders"], [])
        self.assertEqual(troops["Troops"]["CountByType"]["InfantryUnit1"], 120 + 170)

    def test_speed_ups_count_the_first_fast_troops(self) -> None:
        """A beginner's first trooper is trained within a second. If trained troops wait for the player, this ends when
        the trooper is ready."""
        self.restart("--feature", "claimed_troops_orders_2_enabled")
        state = read_user(self.server)
        state["GameData"]["ConstructionData"]["BuildTrooperFaster"] = 1
        replace_user(self.server, state)
        self.client.refresh()
        self.client.act("BuyBoost", {"TypeId": BoostTypeId.InstantTroopsQueue, "ObjectId": 0, "AutoRenewal": 0,
                                     "ResourceBoostPercentage": -1, "BlackMarketItemId": TEN_MINUTES, "ItemCount": 1})
        self.assertFalse(self.state()["ConstructionData"].get("BuildTrooperFaster"))

    def test_a_speed_up_for_a_waiting_order_saves_only_its_own_time(self) -> None:
        """The order waits until the player claims the troopers of the first one. Each Fury takes 40 seconds."""
        self.restart("--feature", "claimed_troops_orders_2_enabled")
        self.advance("1h")
        fury = 3
        self.buy({"Id": -1, "TypeId": fury, "TroopsInfo": {"Count": 20}})
        self.client.act("BuyBoost", {"TypeId": BoostTypeId.InstantTroopsQueue, "ObjectId": 0, "AutoRenewal": 0,
                                     "ResourceBoostPercentage": -1, "BlackMarketItemId": TEN_MINUTES, "ItemCount": 1})
        orders = self.state()["TroopsData"]["TroopsFactory"]["Orders"]
        self.assertEqual([order["PendingCount"] for order in orders], [0, 20 - 14])

    def test_whoever_boosts_nothing_is_refused(self) -> None:
        for kind in BoostTypeId:
            with self.subTest(kind), self.assertRaises(Fault):
                self.client.act("BuyBoost", {"TypeId": kind, "ResourceBoostPercentage": -1, "AutoRenewal": 0})

    def restart(self, *arguments: str) -> None:
        self.server = self.client.server = self.start(*arguments)
        self.client.sign_in()

    def test_buildings_keep_a_share_until_it_is_collected(self) -> None:
        self.restart("--feature", "local_storage:0.5;10")
        self.advance("1h")
        mine = self.building("BuildingIdUraniumMine")
        self.assertAlmostEqual(mine["BuildingInfo"]["LocalStorage"]["Uranium"], 570 / 2, delta=0.1)
        before = self.resources()["Uranium"]
        self.client.refresh(ClickedResourceBuildingIds=[{
            "ClickId": 1, "BuildingId": mine["Id"], "CollectedResources": resources(Uranium=200)
        }])
        self.client.refresh(ClickedResourceBuildingIds=[{
            "ClickId": 2, "BuildingId": mine["Id"], "CollectedResources": resources(Uranium=200)
        }])
        left = self.building("BuildingIdUraniumMine")["BuildingInfo"]["LocalStorage"]["Uranium"]
        self.assertEqual(left, 0)
        self.assertAlmostEqual(self.resources()["Uranium"] - before, 570 / 2, delta=0.1)

    def test_troops_leave_when_the_money_is_gone(self) -> None:
        """The player has no money left. Without one trooper's upkeep, the income is sufficient again."""
        self.restart("--without", "allow_troops_starvation")
        self.server.control("POST", "give", {"Money": -self.resources()["Money"]})
        self.advance("1h")
        self.assertEqual(self.state()["TroopsData"]["Troops"]["CountByType"]["InfantryUnit1"], 139)

    def test_a_letter_explains_why_the_credits_have_run_out(self) -> None:
        state = read_user(self.server)
        state["GameData"]["TroopsData"]["Troops"]["CountByType"][str(TROOPER)] = 5000
        state["GameData"]["Account"]["Resources"]["Money"] = 0
        replace_user(self.server, state)
        for _ in range(2):
            self.advance("1d")
            self.client.sign_in()
        texts = [message["Body"].get("Text", "") for message in self.client.whole_state()["MessageData"]["Messages"]]
        self.assertEqual(sum("upkeep is higher than your income" in text for text in texts), 1)

    def test_boxes_are_opened_once(self) -> None:
        before = self.resources()["Money"]
        opened = {"LastBoxId": 1, "UserId": int(self.client.user[2:]), "Box": resources(Money=1)}
        self.client.refresh(OpenedBoxes=[opened])
        self.client.refresh(OpenedBoxes=[opened])
        state = self.state()
        boxes = state["TreasureData"]
        left = {kind: number for kind, number in boxes["UserBoxesQuantity"].items() if number}
        self.assertEqual(left, {"Money": 1, "Titanite": 1, "Uranium": 1})
        self.assertAlmostEqual(self.resources()["Money"] - before, boxes["BoxesValues"]["Money"], delta=1)
        self.assertEqual(state["StatsData"]["TreasuresCollected"]["Money"], 1)

    def test_what_was_in_a_box_pays_for_what_is_asked_with_it(self) -> None:
        self.server.control("POST", "give", {"Titanite": -self.resources()["Titanite"]})
        opened = {"LastBoxId": 1, "UserId": int(self.client.user[2:]), "Box": resources(Titanite=1)}
        with self.assertRaises(Fault):
            self.client.act(
                "Buy",
                {"SceneObject": {"Id": -1, "TypeId": TROOPER, "TroopsInfo": {"Count": 10_000}}, "BuyInstantly": 0},
                OpenedBoxes=[opened])
        self.assertEqual(self.state()["TreasureData"]["UserBoxesQuantity"]["Titanite"], 1)
        self.assertLess(self.resources()["Titanite"], 1)
        self.client.act("Buy",
                        {"SceneObject": {"Id": -1, "TypeId": TROOPER, "TroopsInfo": {"Count": 1}}, "BuyInstantly": 0},
                        OpenedBoxes=[opened])
        self.assertFalse(self.state()["TreasureData"]["UserBoxesQuantity"].get("Titanite"))
