"""Offers that give a prize each day."""

from __future__ import annotations

import json

from .client import Fault
from .test_server import SignedInTestCase

FREE_PACK, PACK_FOR_MONEY, TEN_MINUTES = 1, 2, "303"


class BankTest(SignedInTestCase):
    def take(self, offer_id: int) -> dict:
        return self.client.act("PromotionOffer.TakeRetentionPackPrize", {"p": offer_id})["o"]["u"]

    def held(self) -> int:
        return self.state()["BlackMarketData"]["BoxesItems"][TEN_MINUTES]["Count"]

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

    def buy(self, product_id: str, price_id: int, **game: object) -> None:
        def billing(step: str, sent: dict) -> dict:
            _, body = self.server.request("POST", f"/billing/{step}", {}, json.dumps(sent).encode())
            return json.loads(body)

        order = billing("Start", {"pd": {"p": price_id}, "gd": game})["txId"]
        for _ in range(2):  # the store may tell of it twice
            billing("Process", {"p": product_id, "t": order})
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
