"""Tests offers, payments and subscriptions."""

from __future__ import annotations

import json

from gameserver.errors import BOUGHT_THIS_WEEK
from tests.client import Fault
from tests.player import read_user, replace_user
from tests.test_server import SignedInTestCase

FREE_PACK, PACK_FOR_MONEY, TEN_MINUTES = 1, 2, "303"
FOUR_HOURS, GIFT = "316", "24100"
UNKNOWN = "99999"  # the id of a thing that doesn't exist
DAY_MS = 86_400_000
CANCELLED = 1
TRAINING, INFANTRY = 6, 0  # a boost for the training of infantry
CHANGE_OF_PLAN, CANCEL, REFUND = 2, 3, 4
TRIGGERED, OUT_OF_WORKERS = 1, 5
SUPPORT, CHOICE = 270_000, 270_011
PACKAGE, PACK_OF_DAYS, OFFER_OF_THE_WEEK = 2, 5, 7
GIFT_OF_THE_WEEK = 48


class BankTest(SignedInTestCase):
    def take(self, offer_id: int) -> dict:
        return self.client.act("PromotionOffer.TakeRetentionPackPrize",
                               {"PromotionOfferId": offer_id})["Value"]["GivenPrize"]

    def held(self) -> int:
        return self.boxes()[TEN_MINUTES]["Count"]

    def test_a_free_pack_gives_a_prize_each_day(self) -> None:
        with self.assertRaisesRegex(Fault, "no prize today"):
            self.take(FREE_PACK)
        with self.assertRaisesRegex(Fault, "costs something"):
            self.client.act("PromotionOffer.TakeFreeOffer", {"PromotionOfferId": PACK_FOR_MONEY})
        self.client.act("PromotionOffer.TakeFreeOffer", {"PromotionOfferId": FREE_PACK})
        before = self.held()
        self.assertEqual(self.take(FREE_PACK), {"BlackMarketItems": {TEN_MINUTES: 3}})
        self.assertEqual(self.held(), before + 3)
        with self.assertRaisesRegex(Fault, "no prize today"):
            self.take(FREE_PACK)

    def test_a_prize_of_the_day_has_two_parts(self) -> None:
        """The second part also contains things that the present content lacks. The player gets the others."""
        self.client.act("PromotionOffer.TakeFreeOffer", {"PromotionOfferId": FREE_PACK})
        state = read_user(self.server)
        offer = next(each for each in state["GameData"]["PromotionOfferData"]["PromotionOffers"]
                     if each["OfferId"] == FREE_PACK)
        offer["Prizes"][0]["SecondaryPrize"] = {"Troops": {"CountByType": {UNKNOWN: 5}},
                                              "DrawingParts": [{"TypeId": int(UNKNOWN), "Part": 0}],
                                              "BlackMarketItems": {UNKNOWN: 1, FOUR_HOURS: 2}}
        replace_user(self.server, state)
        self.client.refresh()
        before = self.held()
        self.take(FREE_PACK)
        self.assertEqual((self.held() - before, self.boxes()[FOUR_HOURS]["Count"]), (3, 2))
        self.assertNotIn(UNKNOWN, self.boxes())
        self.assertNotIn(UNKNOWN, read_user(self.server)["GameData"]["TroopsData"]["Troops"]["CountByType"])

    def billing(self, step: str, sent: dict) -> dict:
        _, body = self.server.request("POST", f"/billing/{step}", {}, json.dumps(sent).encode())
        return json.loads(body)

    def buy(self, product_id: str, price_id: int, **game: object) -> None:
        order = self.billing("Start", {"pd": {"p": price_id}, "gd": game})["txId"]
        for _ in range(2):  # The store can report a purchase twice.
            self.billing("Process", {"p": product_id, "t": order})
        self.client.refresh()

    def test_what_is_paid_for_arrives_once(self) -> None:
        def held() -> tuple[float, int]:
            state = self.state()
            return state["Account"]["Resources"]["GoldMoney"], state["TroopsData"]["Troops"]["CountByType"]["InfantryUnit3"]

        gold, furies = held()
        self.buy("gold.10", 1)
        self.assertEqual(held(), (gold + 10, furies))
        self.buy("offer.60", 7, ot=PACKAGE)
        self.assertEqual(held(), (gold + 75, furies + 40))
        self.buy("topazes.300", 5)
        self.assertEqual(self.state()["Account"]["Resources"]["Topazes"], 330)
        self.assertEqual(len(self.state()["StatsData"]["Deposits"]), 3)

    def test_each_product_is_sold_once_a_week(self) -> None:
        self.server = self.client.server = self.start("--time", "2026-03-02T12:00:00Z")  # a Monday
        self.client.sign_in()

        def gold() -> float:
            return self.state()["Account"]["Resources"]["GoldMoney"]

        def is_refused(price_id: int) -> bool:
            order = json.dumps({"pd": {"p": price_id}, "gd": {}})
            status, body = self.server.request("POST", "/billing/Start", {}, order.encode())
            return status == 400 and json.loads(body[1:])["c"] == BOUGHT_THIS_WEEK

        before = gold()
        self.buy("gold.130", 3)
        self.assertTrue(is_refused(3))
        self.assertFalse(is_refused(2))
        self.buy("offer.60", 7, ot=PACKAGE)
        self.assertFalse(is_refused(2), "offers have products of their own")
        self.assertEqual(gold(), before + 130 + 65)
        self.advance("6d")
        self.assertTrue(is_refused(3))
        self.advance("12h")  # The next week begins.
        before = gold()
        self.buy("gold.60", 2)
        self.buy("offer.60", 7, ot=PACKAGE)  # Offers have their own limit.
        self.assertEqual(gold(), before + 2 * 65)

    def play_among_others(self) -> None:
        self.server.stop()
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()

    def test_payments_under_a_blue_light_earn_chests(self) -> None:
        def light() -> dict:
            held = self.client.whole_state()["BluelightData"]
            return held["BluelightByEventIds"][str(held["LastBluelightEventId"])]

        self.play_among_others()
        self.buy("gold.60", 2)
        self.assertEqual((light()["Points"], light()["PointsRequired"], light()["ObtainedBonusIds"]),
                         (50, 150, [12000, 12001]))
        for chest in (12000, 12001):
            self.client.act("bluelight.removebonus", {"Id": light()["EventId"], "BonusId": chest})
            self.client.act("BlackMarket.ActivateItem", {"TypeId": chest, "ActivateAll": 0, "Count": 1})
        self.assertEqual(light()["ObtainedBonusIds"], [])
        self.server.control("POST", "clock", {"Advance": "3d"})
        self.assertEqual(light()["StateId"], 2)
        self.buy("gold.130", 3)
        self.assertEqual(light()["Points"], 50)
        self.server.control("POST", "clock", {"Advance": "4d"})
        self.assertEqual((light()["StateId"], light().get("Points", 0)), (1, 0))

    def test_who_has_paid_much_is_invited_to_a_chat_of_his_own(self) -> None:
        self.play_among_others()
        self.buy("gold.60", 2)
        self.assertFalse(
            [each for each in self.client.whole_state()["QuestData"]["OpenedStates"] if each["QuestId"] == SUPPORT])
        self.buy("gold.130", 3)
        self.client.act("StartQuest", {"QuestId": SUPPORT})
        with self.assertRaisesRegex(Fault, "Invalid code"):
            self.client.act("VipSupport.ConfirmCode", {"Code": 1})
        self.client.act("VipSupport.ConfirmCode", {"Code": 4711})
        self.client.act("CloseQuest", {"QuestId": SUPPORT})
        self.assertEqual(self.client.whole_state()["VipSupportData"]["JoinedProgram"], 1)

        def asks() -> str:
            chat = self.client.act("AutoRefresh",
                                   ChatRefresh={"SessionId": 0, "KnownMessageId": 0,
                                                "RoomIds": ["v.1001"]})["ChatRefresh"]
            return chat["RoomUpdates"][0]["RoomData"]["display_vip_rating"]

        self.server.control("POST", "clock", {"Advance": "14d"})  # The choice opened 13 days ago.
        self.client.refresh()
        self.client.act("CloseQuest", {"QuestId": CHOICE, "SelectableBonusesIds": [2]})
        self.assertGreaterEqual(self.boxes()["306"]["Count"], 5)
        for expected in ("true", "false"):
            self.client.call("ChatSendMessage", {"RoomId": "v.1001", "Message": "Where is my gold?"})
            self.assertEqual(asks(), expected)
            self.client.act("VipSupport.SetRating", {"QualityRating": 5, "Message": "", "DialogId": 1, "AgentId": 1})

    def test_who_lacks_workers_is_offered_one(self) -> None:
        """There is only one offer at a time, and the next one comes some days later."""
        self.play_among_others()

        def offers() -> list[int]:
            self.client.call("NotifyAboutClientEvent",
                             {"Events": [{"UserId": 1001, "EventType": OUT_OF_WORKERS, "WorkersCount": 0}]})
            return [
                each["OfferId"] for each in self.client.whole_state()["PromotionOfferData"]["PromotionOffers"]
                if each["TypeId"] == TRIGGERED
            ]

        first = offers()
        self.assertEqual((len(first), offers()), (1, first))
        self.buy("offer.10", 6, ot=TRIGGERED)
        self.assertEqual(self.boxes()["7000"]["Count"], 1)
        self.server.control("POST", "clock", {"Advance": "4d"})
        self.assertNotEqual(offers(), first)

    def test_the_bank_has_something_else_after_a_while(self) -> None:
        """A pack that the player has taken stays until its last prize."""
        self.play_among_others()

        def offers() -> dict[int, int]:
            return {
                each["TypeId"]: each["OfferId"]
                for each in self.client.whole_state()["PromotionOfferData"]["PromotionOffers"]
            }

        first = offers()
        self.client.act("PromotionOffer.TakeFreeOffer", {"PromotionOfferId": FREE_PACK})
        self.server.control("POST", "clock", {"Advance": "5d1h"})
        self.client.refresh()
        later = offers()
        self.assertEqual(later[PACK_OF_DAYS], first[PACK_OF_DAYS])
        self.assertNotEqual(later[PACKAGE], first[PACKAGE])

    def test_who_comes_once_a_week_gets_each_gift_and_free_offer(self) -> None:
        self.play_among_others()
        for _ in range(3):
            self.server.control("POST", "clock", {"Advance": "7d"})
            self.client.refresh(IsForceRefresh=1)
            self.client.act("CloseQuest", {"QuestId": GIFT_OF_THE_WEEK})
            offer = next(each["OfferId"] for each in self.client.whole_state()["PromotionOfferData"]["PromotionOffers"]
                         if each["TypeId"] == OFFER_OF_THE_WEEK)
            self.client.act("PromotionOffer.TakeFreeOffer", {"PromotionOfferId": offer})

    def test_who_pays_as_a_package_ends_gets_what_was_in_it(self) -> None:
        self.play_among_others()
        order = self.billing("Start", {"pd": {"p": 7}, "gd": {"ot": PACKAGE}})["txId"]
        package = next(each for each in self.client.state["PromotionOfferData"]["PromotionOffers"]
                       if each["TypeId"] == PACKAGE)
        self.server.control("POST", "clock", {"Advance": "5d1h"})
        self.assertNotIn(
            package["OfferId"],
            [each["OfferId"] for each in self.client.whole_state()["PromotionOfferData"]["PromotionOffers"]])
        before = self.client.state["TroopsData"]["Troops"]["CountByType"]["3"]
        self.billing("Process", {"p": "offer.60", "t": order})
        self.assertEqual(self.client.whole_state()["TroopsData"]["Troops"]["CountByType"]["3"], before + 40)

    def test_who_pays_as_a_pack_of_daily_rewards_ends_can_claim_them(self) -> None:
        def pack() -> dict:
            return next(each for each in self.client.whole_state()["PromotionOfferData"]["PromotionOffers"]
                        if each["TypeId"] == PACK_OF_DAYS)

        def gold() -> float:
            return self.state()["Account"]["Resources"]["GoldMoney"]

        self.play_among_others()
        while pack().get("PriceId") != 6:  # Waits for a pack that is for sale.
            self.server.control("POST", "clock", {"Advance": "7d1h"})
        ordered = pack()["OfferId"]
        first, second = (self.billing("Start", {"pd": {"p": 6}, "gd": {"ot": PACK_OF_DAYS}})["txId"] for _ in range(2))
        self.server.control("POST", "clock", {"Advance": "7d1h"})
        self.assertNotEqual(pack()["OfferId"], ordered)
        self.billing("Process", {"p": "offer.10", "t": first})
        before = gold()
        self.take(ordered)
        self.server.control("POST", "clock", {"Advance": "1d"})
        self.client.refresh()
        self.take(ordered)
        self.assertEqual(gold(), before + 10)
        # The player can buy the pack only once. So the second payment brings gold.
        self.billing("Process", {"p": "offer.10", "t": second})
        self.assertEqual(gold(), before + 20)

    def held_from_subscription(self) -> tuple[int, ...]:
        items = self.boxes()
        return tuple(items.get(each, {}).get("Count", 0) for each in (FOUR_HOURS, GIFT))

    def use_boost(self) -> None:
        self.client.act("Buy", {"SceneObject": {"Id": -1, "TypeId": 1, "TroopsInfo": {"Count": 1}}, "BuyInstantly": 0})
        self.client.act("BuyBoost", {"TypeId": TRAINING, "ObjectId": INFANTRY, "ResourceBoostPercentage": -1,
                                     "AutoRenewal": 0, "BlackMarketItemId": int(FOUR_HOURS), "ItemCount": 1})

    def test_another_plan_leaves_out_what_the_player_has_used(self) -> None:
        order = self.billing("StartSubscription", {"sb": 1})
        for plan, brings in (("gold.month", (8, 1)), ("silver.month", (2, 0)), ("platinum.month", (19, 0)),
                             ("gold.month", (7, 0))):
            self.billing("ProcessSubscription", {"p": plan, "t": order["txId"]})
            self.client.refresh()
            self.assertEqual(self.held_from_subscription(), brings, plan)
            if brings == (8, 1):
                self.use_boost()
                self.client.act("BlackMarket.ActivateItem", {"TypeId": int(GIFT), "ActivateAll": 0, "Count": 1})
                self.server.control("POST", "clock", {"Advance": "20d"})
        for what in REFUND, 1:  # The player ends the subscription, and subscribes again.
            self.billing("ProcessSubscription", {"p": "gold.month", "t": order["txId"], "o": what})
        self.server.control("POST", "clock", {"Advance": "10d1m"})  # The period ends as it would have without a change.
        self.client.refresh()
        self.assertEqual(self.held_from_subscription(), (8, 1))

    def test_each_period_of_a_subscription_brings_its_prize(self) -> None:
        held = self.held_from_subscription
        order = self.billing("StartSubscription", {"sb": 1})
        for _ in range(2):
            self.billing("ProcessSubscription", {"p": order["data"], "t": order["txId"]})
        self.client.refresh()
        self.assertEqual(held(), (3, 0))
        end = read_user(self.server)["GameData"]["NormalizationTime"] + 90 * DAY_MS
        self.billing("ProcessSubscription", {"p": "gold.quarter", "t": order["txId"], "ed": end})
        self.client.refresh()
        self.assertEqual(held(), (8, 1))
        own = read_user(self.server)["GameData"]
        self.assertAlmostEqual(
            (own["SubscriptionData"]["CurrentSubscription"]["ExpirationDate"] - own["NormalizationTime"]) / DAY_MS,
            90 + 30 * 4.99 / (23.99 / 3), 1)
        self.client.act("BlackMarket.ActivateItem", {"TypeId": int(GIFT), "ActivateAll": 0, "Count": 1})

        state = read_user(self.server)
        now = state["GameData"]["NormalizationTime"]
        boxes = state["GameData"]["BlackMarketData"]["BoxesItems"]  # The player also has items from elsewhere.
        boxes[FOUR_HOURS]["Count"], boxes[GIFT] = 8 + 2, {"Count": 1}
        fallen = {
            "LossesLocation": -1, "LossesDate": now, "ExpirationDate": now + 40 * DAY_MS, "LossesType": 0, "IsPvP": 1,
            "Losses": {"CountByType": {"1": 5}}
        }
        state["GameData"]["HospitalData"] = {
            "ResurrectionKits": [fallen, {**fallen, "ExpirationDate": now + DAY_MS, "Losses": {"CountByType": {"3": 5}}}]
        }  # Some of the losses expire before the next period.
        furies = state["GameData"]["TroopsData"]["Troops"]["CountByType"]["3"]
        replace_user(self.server, state)
        self.server.control("POST", "clock", {"Advance": "30d1m"})
        self.client.refresh()
        self.assertEqual(held(), (8 + 2, 1 + 1))
        self.assertFalse(self.state()["HospitalData"].get("ResurrectionKits"))
        self.assertEqual(self.state()["TroopsData"]["Troops"]["CountByType"]["InfantryUnit3"], furies)

        self.server.control("POST", "clock", {"Advance": "61d"})  # The subscription is renewed.
        self.client.refresh()
        self.assertEqual(held(), (8 + 2, 1 + 1))

        def tell(what: int) -> dict:
            self.billing("ProcessSubscription", {"p": "gold.quarter", "t": order["txId"], "o": what})
            self.client.refresh()
            return self.state()["SubscriptionData"]["CurrentSubscription"]

        self.assertEqual(tell(CANCEL)["SuspensionReason"], CANCELLED)
        self.assertNotIn("SuspensionReason", tell(CHANGE_OF_PLAN))  # The player continues the subscription.
        self.assertTrue(tell(CANCEL)["IsActive"])
        self.server.control("POST", "clock", {"Advance": "90d"})
        self.client.refresh()
        self.assertEqual(held(), (2, 1))
        self.assertFalse(self.state()["SubscriptionData"]["CurrentSubscription"].get("IsActive"))

        for used in range(3):  # After a refund, a new subscription doesn't bring used items again.
            order = self.billing("StartSubscription", {"sb": 1})
            self.billing("ProcessSubscription", {"p": "silver.month", "t": order["txId"], "o": 1})
            self.client.refresh()
            self.assertEqual(held(), (5 - used, 1))
            self.use_boost()
            self.assertFalse(tell(REFUND).get("IsActive"))
            self.assertEqual(held(), (2, 1))
