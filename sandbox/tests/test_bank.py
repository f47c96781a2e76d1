"""Offers that give a prize each day."""

from __future__ import annotations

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
