"""Offers that give a prize each day."""

from __future__ import annotations

import json

from tests.client import Fault
from tests.test_server import SignedInTestCase

FREE_PACK, PACK_FOR_MONEY, TEN_MINUTES = 1, 2, "303"
FOUR_HOURS, GIFT = "316", "24100"
DAY_MS = 86_400_000
CANCELLED = 1
TRAINING, INFANTRY = 6, 0  # a boost, and what for
CHANGE_OF_PLAN, CANCEL, REFUND = 2, 3, 4
TRIGGERED, OUT_OF_WORKERS = 1, 5
SUPPORT, CHOICE = 270_000, 270_011
PACKAGE, PACK_OF_DAYS = 2, 5


class BankTest(SignedInTestCase):
    def take(self, offer_id: int) -> dict:
        return self.client.act("PromotionOffer.TakeRetentionPackPrize", {"p": offer_id})["o"]["u"]

    def held(self) -> int:
        return self.boxes()[TEN_MINUTES]["Count"]

    def test_a_free_pack_gives_a_prize_each_day(self) -> None:
        with self.assertRaisesRegex(Fault, "no prize today"):
            self.take(FREE_PACK)
        with self.assertRaisesRegex(Fault, "costs something"):
            self.client.act("PromotionOffer.TakeFreeOffer", {"p": PACK_FOR_MONEY})
        self.client.act("PromotionOffer.TakeFreeOffer", {"p": FREE_PACK})
        before = self.held()
        self.assertEqual(self.take(FREE_PACK), {"b": {TEN_MINUTES: 3}})
        self.assertEqual(self.held(), before + 3)
        with self.assertRaisesRegex(Fault, "no prize today"):
            self.take(FREE_PACK)

    def test_a_prize_of_the_day_has_two_parts(self) -> None:
        self.client.act("PromotionOffer.TakeFreeOffer", {"p": FREE_PACK})
        state = self.server.control("GET", "state.wire")
        offer = next(each for each in state["g"]["po"]["e"] if each["i"] == FREE_PACK)
        offer["l"][0]["s"] = {"b": {FOUR_HOURS: 2}}
        self.server.control("POST", "state.wire", state)
        self.client.refresh()
        before = self.held()
        self.take(FREE_PACK)
        self.assertEqual((self.held() - before, self.boxes()[FOUR_HOURS]["Count"]), (3, 2))

    def billing(self, step: str, sent: dict) -> dict:
        _, body = self.server.request("POST", f"/billing/{step}", {}, json.dumps(sent).encode())
        return json.loads(body)

    def buy(self, product_id: str, price_id: int, **game: object) -> None:
        order = self.billing("Start", {"pd": {"p": price_id}, "gd": game})["txId"]
        for _ in range(2):  # the store may tell of it twice
            self.billing("Process", {"p": product_id, "t": order})
        self.client.refresh()

    def test_what_is_paid_for_arrives_once(self) -> None:
        def held() -> tuple[float, int]:
            state = self.state()
            return state["Account"]["Resources"]["GoldMoney"], state["TroopsData"]["Troops"]["CountByType"]["InfantryUnit3"]

        gold, furies = held()
        self.buy("gold.100", 1)
        self.assertEqual(held(), (gold + 100, furies))
        self.buy("gold.600", 2, ot=2)
        self.assertEqual(held(), (gold + 750, furies + 40))
        self.buy("topazes.300", 5)
        self.assertEqual(self.state()["Account"]["Resources"]["Topazes"], 330)
        self.assertEqual(len(self.state()["StatsData"]["Deposits"]), 3)

    def play_among_others(self) -> None:
        self.server.stop()
        self.server = self.start("--seed", "1")
        self.client = type(self.client)(self.server)
        self.client.sign_in()

    def test_payments_under_a_blue_light_earn_chests(self) -> None:
        def light() -> dict:
            held = self.client.refresh(j=1)["g"]["bl"]
            return held["d"][str(held["l"])]

        self.play_among_others()
        self.buy("gold.600", 2)
        self.assertEqual((light()["pc"], light()["pr"], light()["ob"]), (50, 150, [12000, 12001]))
        for chest in (12000, 12001):
            self.client.act("bluelight.removebonus", {"i": light()["i"], "bi": chest})
            self.client.act("BlackMarket.ActivateItem", {"i": chest, "l": 0, "c": 1})
        self.assertEqual(light()["ob"], [])
        self.server.control("POST", "clock", {"Advance": "3d"})
        self.assertEqual(light()["bs"], 2)
        self.buy("gold.600", 2)
        self.assertEqual(light()["pc"], 50)
        self.server.control("POST", "clock", {"Advance": "4d"})
        self.assertEqual((light()["bs"], light().get("pc", 0)), (1, 0))

    def test_who_has_paid_much_is_invited_to_a_chat_of_his_own(self) -> None:
        self.play_among_others()
        self.buy("gold.600", 2)
        self.assertFalse([each for each in self.client.refresh(j=1)["g"]["qd"]["q"] if each["l"] == SUPPORT])
        self.buy("gold.1300", 3)
        self.client.act("StartQuest", {"i": SUPPORT})
        with self.assertRaisesRegex(Fault, "Invalid code"):
            self.client.act("VipSupport.ConfirmCode", {"c": 1})
        self.client.act("VipSupport.ConfirmCode", {"c": 4711})
        self.client.act("CloseQuest", {"i": SUPPORT})
        self.assertEqual(self.client.refresh(j=1)["g"]["vs"]["j"], 1)

        def asks() -> str:
            chat = self.client.act("AutoRefresh", chat={"s": 0, "i": 0, "r": ["v.1001"]})["chat"]
            return chat["r"][0]["d"]["display_vip_rating"]

        self.server.control("POST", "clock", {"Advance": "25h"})
        self.client.refresh()
        self.client.act("CloseQuest", {"i": CHOICE, "b": [2]})
        self.assertGreaterEqual(self.boxes()["306"]["Count"], 5)
        for expected in ("true", "false"):
            self.client.call("ChatSendMessage", {"r": "v.1001", "m": "Where is my gold?"})
            self.assertEqual(asks(), expected)
            self.client.act("VipSupport.SetRating", {"r": 5, "m": "", "d": 1, "a": 1})

    def test_who_lacks_workers_is_offered_one(self) -> None:
        """But not the whole time."""
        self.play_among_others()

        def offers() -> list[int]:
            self.client.call("NotifyAboutClientEvent", {"l": [{"u": 1001, "e": OUT_OF_WORKERS, "w": 0}]})
            return [each["i"] for each in self.client.refresh(j=1)["g"]["po"]["e"] if each["t"] == TRIGGERED]

        first = offers()
        self.assertEqual((len(first), offers()), (1, first))
        self.buy("gold.100", 1, ot=TRIGGERED)
        self.assertEqual(self.boxes()["7000"]["Count"], 1)
        self.server.control("POST", "clock", {"Advance": "4d"})
        self.assertNotEqual(offers(), first)

    def test_the_bank_has_something_else_after_a_while(self) -> None:
        """A pack that the player has taken stays until its last prize."""
        self.play_among_others()

        def offers() -> dict[int, int]:
            return {each["t"]: each["i"] for each in self.client.refresh(j=1)["g"]["po"]["e"]}

        first = offers()
        self.client.act("PromotionOffer.TakeFreeOffer", {"p": FREE_PACK})
        self.server.control("POST", "clock", {"Advance": "5d1h"})
        self.client.refresh()
        later = offers()
        self.assertEqual(later[PACK_OF_DAYS], first[PACK_OF_DAYS])
        self.assertNotEqual(later[PACKAGE], first[PACKAGE])

    def test_who_pays_as_a_package_ends_gets_what_was_in_it(self) -> None:
        self.play_among_others()
        order = self.billing("Start", {"pd": {"p": 2}, "gd": {"ot": PACKAGE}})["txId"]
        package = next(each for each in self.client.state["po"]["e"] if each["t"] == PACKAGE)
        self.server.control("POST", "clock", {"Advance": "5d1h"})
        self.assertNotIn(package["i"], [each["i"] for each in self.client.refresh(j=1)["g"]["po"]["e"]])
        before = self.client.state["td"]["r"]["t"]["3"]
        self.billing("Process", {"p": "gold.600", "t": order})
        self.assertEqual(self.client.refresh(j=1)["g"]["td"]["r"]["t"]["3"], before + 40)

    def test_who_pays_as_a_pack_of_daily_rewards_ends_can_claim_them(self) -> None:
        def pack() -> dict:
            return next(each for each in self.client.refresh(j=1)["g"]["po"]["e"] if each["t"] == PACK_OF_DAYS)

        def gold() -> float:
            return self.state()["Account"]["Resources"]["GoldMoney"]

        self.play_among_others()
        while pack().get("z") != 1:  # not for sale
            self.server.control("POST", "clock", {"Advance": "7d1h"})
        ordered = pack()["i"]
        first, second = (self.billing("Start", {"pd": {"p": 1}, "gd": {"ot": PACK_OF_DAYS}})["txId"] for _ in range(2))
        self.server.control("POST", "clock", {"Advance": "7d1h"})
        self.assertNotEqual(pack()["i"], ordered)
        self.billing("Process", {"p": "gold.100", "t": first})
        before = gold()
        self.take(ordered)
        self.server.control("POST", "clock", {"Advance": "1d"})
        self.client.refresh()
        self.take(ordered)
        self.assertEqual(gold(), before + 50)
        self.billing("Process", {"p": "gold.100", "t": second})  # The pack was bought once. The second payment brings gold.
        self.assertEqual(gold(), before + 150)

    def test_each_period_of_a_subscription_brings_its_prize(self) -> None:
        def held() -> tuple[int, int]:
            items = self.boxes()
            return tuple(items.get(each, {}).get("Count", 0) for each in (FOUR_HOURS, GIFT))

        order = self.billing("StartSubscription", {"sb": 1})
        for _ in range(2):
            self.billing("ProcessSubscription", {"p": order["data"], "t": order["txId"]})
        self.client.refresh()
        self.assertEqual(held(), (3, 0))
        end = self.server.control("GET", "state.wire")["g"]["t"] + 90 * DAY_MS
        self.billing("ProcessSubscription", {"p": "gold.quarter", "t": order["txId"], "ed": end})
        self.client.refresh()
        self.assertEqual(held(), (8, 1))
        own = self.server.control("GET", "state.wire")["g"]
        self.assertAlmostEqual((own["su"]["s"]["e"] - own["t"]) / DAY_MS, 90 + 30 * 4.99 / (23.99 / 3), 1)
        self.client.act("BlackMarket.ActivateItem", {"i": int(GIFT), "l": 0, "c": 1})

        state = self.server.control("GET", "state.wire")
        now = state["g"]["t"]
        boxes = state["g"]["bm"]["bmi"]  # with some of his own
        boxes[FOUR_HOURS]["c"], boxes[GIFT] = 8 + 2, {"c": 1}
        fallen = {"t": -1, "d": now, "e": now + 40 * DAY_MS, "o": 0, "p": 1, "l": {"t": {"1": 5}}}
        state["g"]["rsd"] = {"r": [fallen, {**fallen, "e": now + DAY_MS, "l": {"t": {"3": 5}}}]}  # too late for some
        furies = state["g"]["td"]["r"]["t"]["3"]
        self.server.control("POST", "state.wire", state)
        self.server.control("POST", "clock", {"Advance": "30d1m"})
        self.client.refresh()
        self.assertEqual(held(), (8 + 2, 1 + 1))
        self.assertFalse(self.state()["ResurrectionData"].get("ResurrectionKits"))
        self.assertEqual(self.state()["TroopsData"]["Troops"]["CountByType"]["InfantryUnit3"], furies)

        self.server.control("POST", "clock", {"Advance": "61d"})  # it is renewed
        self.client.refresh()
        self.assertEqual(held(), (8 + 2, 1 + 1))

        def tell(what: int) -> dict:
            self.billing("ProcessSubscription", {"p": "gold.quarter", "t": order["txId"], "o": what})
            self.client.refresh()
            return self.state()["SubscriptionData"]["CurrentSubscription"]

        self.assertEqual(tell(CANCEL)["SuspensionReason"], CANCELLED)
        self.assertNotIn("SuspensionReason", tell(CHANGE_OF_PLAN))  # he lets it go on after all
        self.assertTrue(tell(CANCEL)["IsActive"])
        self.server.control("POST", "clock", {"Advance": "90d"})
        self.client.refresh()
        self.assertEqual(held(), (2, 1))
        self.assertFalse(self.state()["SubscriptionData"]["CurrentSubscription"].get("IsActive"))

        for used in range(3):  # who gets his money back isn't given again what he has used
            order = self.billing("StartSubscription", {"sb": 1})
            self.billing("ProcessSubscription", {"p": "silver.month", "t": order["txId"], "o": 1})
            self.client.refresh()
            self.assertEqual(held(), (5 - used, 1))
            self.client.act("Buy", {"o": {"i": -1, "t": 1, "ti": {"c": 1}}, "n": 0})
            self.client.act("BuyBoost", {"t": TRAINING, "i": INFANTRY, "r": -1, "a": 0, "b": int(FOUR_HOURS), "c": 1})
            self.assertFalse(tell(REFUND).get("IsActive"))
            self.assertEqual(held(), (2, 1))
