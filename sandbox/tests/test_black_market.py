"""Tests buying and using items from the black market."""

from __future__ import annotations

from typing import Any

from gameserver.commands.sector import change_character
from gameserver.records.player import BmiBox
from tests.client import Fault
from tests.player import read_user, replace_user
from tests.test_random_requests import ServerHere
from tests.test_server import SignedInTestCase

TITANITE_BOOST, TEN_MINUTES, HOUR_THAT_EXPIRES, RENAMING, CREDITS, WORKER, HERO, SHIELD, BUNKER, PLACE = (
    204, 303, 315, 900, 2090, 7000, 902, 11100, 22101, 11780)
INSTANT_BUILDING, LEADER, VIP_POINTS = 0, 92, 606
HOUR_MS = 3_600_000


class BlackMarketTest(SignedInTestCase):
    def held(self, type_id: int) -> dict[str, Any] | None:
        return self.boxes().get(str(type_id))

    def buy(self, type_id: int, count: int = 1, activate: int = 0) -> dict[str, Any]:
        bought = {"TypeId": type_id, "Activate": activate, "Count": count}
        return self.client.act("BlackMarket.BuyItem", bought)["Value"]

    def use(self, type_id: int, count: int = 1) -> dict[str, Any]:
        used = {"TypeId": type_id, "ActivateAll": 0, "Count": count}
        return self.client.act("BlackMarket.ActivateItem", used)["Value"]

    def test_troops_who_lead_others_have_a_limit_of_their_own(self) -> None:
        self.client.act("BlackMarket.Buy", {"TypeId": LEADER, "Number": 1})
        self.client.act("BlackMarket.Buy", {"TypeId": LEADER, "Number": 1})
        bought = self.state()["BlackMarketData"]
        self.assertEqual((bought["StrategyTroopsPurchasesCount"], bought.get("TroopsPurchasesCount", 0)), (2, 0))
        with self.assertRaisesRegex(Fault, "2202: "):
            self.client.act("BlackMarket.Buy", {"TypeId": LEADER, "Number": 1})
        self.server.control("POST", "clock", {"Advance": "24h"})
        self.client.refresh()
        self.client.act("BlackMarket.Buy", {"TypeId": LEADER, "Number": 1})

    def test_items_are_bought_and_used(self) -> None:
        before = self.state()["Account"]["Resources"]
        self.assertEqual(self.buy(CREDITS, 3)["Price"]["GoldMoney"], 15)
        self.assertEqual(self.held(CREDITS), {"Count": 3})
        self.assertEqual(self.use(CREDITS, 2), {"Count": 2})
        after = self.state()["Account"]["Resources"]
        self.assertEqual(after["Money"] - before["Money"], 2000)
        self.assertEqual(before["GoldMoney"] - after["GoldMoney"], 15)
        with self.assertRaisesRegex(Fault, "2124: "):
            self.buy(VIP_POINTS, 6)
        with self.assertRaisesRegex(Fault, "2122: "):
            self.use(CREDITS, 2)

    def test_effects_of_one_kind_add_up_but_for_those_that_begin_anew(self) -> None:
        for number, (item, longer) in enumerate({SHIELD: 8 * HOUR_MS, BUNKER: 0}.items(), 1):
            self.buy(item, 2)
            first, second = (self.client.act("EffectManager.ActivateEffectItem",
                                             {"TypeId": item, "TargetUserId": int(self.client.user[2:])})["Value"]
                             for _ in range(2))
            self.assertEqual(second["ActiveState"]["Until"] - first["ActiveState"]["Until"], longer)
            self.assertEqual(len(self.state()["EffectData"]["EffectItems"]), number)

    def test_two_places_are_lent_side_by_side_whatever_has_ended(self) -> None:
        def lend() -> list[bool]:
            self.buy(PLACE)
            self.client.act("EffectManager.ActivateEffectItem",
                            {"TypeId": PLACE, "TargetUserId": int(self.client.user[2:])})
            return ["ActiveState" in effect for effect in self.state()["EffectData"]["EffectItems"]]

        self.server.control("POST", "give", {"GoldMoney": 1000})
        lend()
        self.server.control("POST", "clock", {"Advance": "20d"})
        self.assertEqual(lend(), [True, True])
        self.server.control("POST", "clock", {"Advance": "11d"})
        self.assertEqual(["ActiveState" in effect for effect in self.state()["EffectData"]["EffectItems"]], [False, True])
        self.assertEqual(lend(), [True, True])

    def test_an_effect_takes_the_place_of_its_alternatives(self) -> None:
        def running(*items: int) -> list[int]:
            state = read_user(self.server)
            state["GameData"]["BlackMarketData"]["BoxesItems"].update({str(item): {"Count": 1} for item in items})
            replace_user(self.server, state)
            for item in items:
                self.client.act("EffectManager.ActivateEffectItem",
                                {"TypeId": item, "TargetUserId": int(self.client.user[2:])})
            return [effect["TypeId"] for effect in self.state()["EffectData"]["EffectItems"]]

        attack, defence, both, cover = 5010, 11511, 11616, 11110
        self.assertEqual(running(attack, defence, SHIELD), [8, 9, 1])
        self.assertEqual(running(both, cover), [14, 2])
        self.assertEqual(running(attack), [2, 8])

    def test_artillery_is_trained_faster_with_an_item(self) -> None:
        def speed(kind: str) -> float:
            return self.state()["ConstructionData"]["TroopsAcceleration"].get(kind, 0.0)

        mortar, tank, boost = speed("ArtilleryUnit1"), speed("ArmouredUnit3"), 11750
        self.buy(boost)
        self.client.act("EffectManager.ActivateEffectItem",
                        {"TypeId": boost, "TargetUserId": int(self.client.user[2:])})
        self.assertEqual((speed("ArtilleryUnit1") - mortar, speed("ArmouredUnit3") - tank), (25, 0))

    def test_chests_of_the_clan(self) -> None:
        stone, golden = 18000, 18003
        later = self.client.state["BlackMarketData"]["BoxesItems"][str(stone)]["ExpiryDates"][1]
        answer = self.client.act("GachaChest.Open",
                                 {"BmiData": {"TypeId": stone, "ExpiryDate": later}, "OpenAll": 0})["Value"]
        self.assertEqual([chest["GachaChestId"] for chest in answer["GachaChestActivationResult"]["OpenedChests"]],
                         [stone])
        self.assertEqual(self.held(stone)["Count"], 1)  # The other chest expires sooner.
        self.advance("25h")
        answer = self.client.act("GachaChest.OpenExpiredItems")["Value"]
        self.assertEqual([chest["Id"] for chest in answer["ExpiredGcItems"]], [1, 2, 4])
        self.client.act("GachaChest.Remove", {"ChestId": 2, "RemoveAll": 0})
        with self.assertRaisesRegex(Fault, "16000: "):
            self.client.act("GachaChest.Remove", {"ChestId": 2, "RemoveAll": 0})
        self.assertEqual([chest["Id"] for chest in self.state()["ClanPurchaseData"]["ExpiredGachaChests"]], [1, 4])
        answer = self.client.act("GachaChest.Open", {"OpenAll": 1})["Value"]
        self.assertEqual([chest["GachaChestId"] for chest in answer["GachaChestActivationResult"]["OpenedChests"]],
                         [golden])
        self.assertIsNone(self.held(golden))

    def test_a_refused_use_costs_nothing(self) -> None:
        self.buy(WORKER, activate=1)
        self.buy(WORKER, activate=1)
        before = self.state()["Account"]
        with self.assertRaisesRegex(Fault, "2123: "):
            self.buy(WORKER, activate=1)
        self.assertEqual(self.state()["Account"], before)

    def test_a_boost_is_prolonged_and_ends(self) -> None:
        first = self.buy(TITANITE_BOOST, activate=1)["ActivateResult"]["MiningBoostActivationResult"]["Until"]
        self.assertEqual(
            self.buy(TITANITE_BOOST, activate=1)["ActivateResult"]["MiningBoostActivationResult"]["Until"],
            first + 24 * HOUR_MS)
        self.assertEqual(len(self.state()["ConstructionData"]["ResourceMiningBoosts"]), 1)
        self.advance("48h")
        self.assertEqual(self.state()["ConstructionData"]["ResourceMiningBoosts"], [])

    def test_items_shorten_a_construction(self) -> None:
        building = max(self.client.state["Sector"]["SectorScene"]["SceneObjects"],
                       key=lambda item: item["ConstructionInfo"].get("ConstructionFinishTime", 0))
        boost = {
            "TypeId": INSTANT_BUILDING, "ObjectId": building["Id"],
            "RequestedObjectLevel": building["ConstructionInfo"]["Level"] + 1, "ResourceBoostPercentage": -1,
            "AutoRenewal": 0, "BlackMarketItemId": TEN_MINUTES, "ItemCount": 1
        }
        self.client.act("BuyBoost", boost)
        self.assertEqual(self.held(TEN_MINUTES), {"Count": 3})
        wire = read_user(self.server)["GameData"]["Sector"]["SectorScene"]["SceneObjects"]
        work = next(item for item in wire if item["Id"] == building["Id"])["ConstructionInfo"]
        self.assertEqual(work["ConstructionFinishTime"],
                         building["ConstructionInfo"]["ConstructionFinishTime"] - HOUR_MS // 6)

    def test_copies_expire(self) -> None:
        self.advance("23h")
        with self.assertRaisesRegex(Fault, "2122: "):
            self.use(HOUR_THAT_EXPIRES, 2)
        removed = self.client.act("BlackMarket.RemoveAllExpiredItems")["Value"]["RemovedItems"]
        self.assertEqual([item["TypeId"] for item in removed], [HOUR_THAT_EXPIRES])
        self.assertEqual(self.held(HOUR_THAT_EXPIRES)["Count"], 1)

    def test_another_hero_brings_a_fitting_portrait(self) -> None:
        self.buy(HERO, 2)
        for hero, portrait in ((2, "2"), (1, "1")):
            self.client.act("SetRaceAndGenderEx", {"CharacterId": hero, "ChangeAvatarIfDeleted": 0})
            self.assertEqual(self.state()["Sector"]["Avatar"], portrait)

    def test_a_portrait_for_the_new_hero_comes_before_those_for_all(self) -> None:
        game = ServerHere().game
        game.configuration.data.AvatarInfosData[0].CharacterIds = None
        game.data.Sector.Avatar = "2"  # for hero 2
        game.data.BlackMarketData.BoxesItems[HERO] = BmiBox(Count=1)
        change_character(game, 1, replaces_deleted_avatar=False)
        self.assertEqual(game.data.Sector.Avatar, "5")

    def test_a_new_name_costs_an_item(self) -> None:
        rename = {"Name": "Fort Item", "BuyBlackMarketItem": 0}
        self.client.act("SetSectorNameForItem", rename)
        self.assertEqual(self.state()["Sector"]["Name"], "Fort Item")
        with self.assertRaisesRegex(Fault, "418: "):
            self.client.act("SetSectorNameForItem", rename)
        self.client.act("SetSectorNameForItem", {**rename, "BuyBlackMarketItem": 1})
