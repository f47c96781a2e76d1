"""The services beside the game server: client logs, payments, and what offers are called."""

from __future__ import annotations

import secrets
from typing import Any
from urllib.parse import unquote

from .errors import UNKNOWN, Refusal
from .game import Game
from .languages import texts_of
from .purchases import deliver, note_order, sold
from .records.player import BillingTransactionInfo, UserBillingData
from .simulation import normalize
from .subscriptions import subscribe
from .wire import from_json, to_json

SENT_TO_GAME_SERVER = 1
INVALID_SIGNATURE = 2
DUPLICATE = 4
INVALID_PRODUCT = 5

NO_PASSWORDS = ("This game server plays for you alone and sends no letters, so there is no new password. "
                "Your commander is here all the same: “New game” leads to him.")


class SideServices:
    """Keeps what was uploaded, so that a test can ask for it."""

    def __init__(self, game: Game) -> None:
        self._game = game
        self.logs: list[Any] = []

    def log(self, method: str, body: bytes) -> str:
        if method != "SendLogs":
            raise Refusal(UNKNOWN, f"The log service has no method {method}")
        self.logs.append(from_json(body.decode()))
        return "{}"

    def offer_texts(self, path: str) -> str:
        """`path` is a locale and the ids of the texts, as "de_DE/[1,2]"."""
        locale, _, ids = unquote(path).partition("/")
        texts, language = self._game.world["OfferTexts"], locale[:2].lower()
        known = [(number, texts[str(number)]) for number in from_json(ids) if str(number) in texts]
        return to_json({"l": [{"i": number, "t": text.get(language, text["en"])} for number, text in known]})

    @staticmethod
    def password_page(locale: str) -> str:
        """Where the client leads who has forgotten his."""
        text = texts_of(locale).get(NO_PASSWORDS, NO_PASSWORDS)
        return f"<!DOCTYPE html><meta charset='utf-8'><title>Vantrel</title><p>{text}</p>"

    def billing(self, step: str, body: bytes) -> str:
        sent = from_json(body.decode())
        answers = {
            "Start": lambda: {"txId": self._start(sent)},
            "Process": lambda: {"p": [self._validate(purchase) for purchase in purchases(sent)]},
            "CheckSubscription": lambda: {"s": 1},
            "StartSubscription": lambda: {"txId": transaction_id(), "paymentSystem": 13,
                                          "data": self._game.world.subscriptions()[sent["sb"]].BundleId},
            "ProcessSubscription": lambda: {"p": [self._subscribe(purchase) for purchase in purchases(sent)]},
        }
        if step not in answers:
            raise Refusal(UNKNOWN, f"The billing service has no step {step}")
        return to_json(answers[step]())

    def _start(self, sent: dict[str, Any]) -> str:
        transaction = transaction_id()
        with self._game.lock:
            note_order(self._game, transaction, sent)
        return transaction

    def _validate(self, purchase: dict[str, Any]) -> dict[str, Any]:
        """A receipt counts once: the player gets what he paid for, and his record names the order as closed."""
        order = purchase.get("orderId") or purchase.get("t")
        if "d" in purchase and not purchase.get("s"):
            return {"i": order, "r": INVALID_SIGNATURE}
        with self._game.lock:
            if self._game.data.BillingData is None:
                self._game.data.BillingData = UserBillingData()
            closed = self._game.data.BillingData.ClosedTransactions
            if closed.find(ClientTransactionId=order):
                return {"i": order, "r": DUPLICATE}
            deliver(self._game, purchase)
            closed.append(BillingTransactionInfo(ClientTransactionId=order, Date=self._game.clock.now()))
            self._game.raise_revision()
        return {"i": order, "r": SENT_TO_GAME_SERVER}

    def _subscribe(self, purchase: dict[str, Any]) -> dict[str, Any]:
        """The store tells of it again with each start, and of a change of plan under the same transaction."""
        product_id, transaction = sold(purchase)
        plan = next((each for each in self._game.world.subscriptions().values() if each.BundleId == product_id), None)
        order = purchase.get("orderId") or transaction
        if plan is None:
            return {"i": order, "r": INVALID_PRODUCT}
        with self._game.lock:
            normalize(self._game)
            subscribe(self._game, plan, transaction, purchase.get("ed"))
            self._game.raise_revision()
        return {"i": order, "r": SENT_TO_GAME_SERVER}


def purchases(sent: dict[str, Any]) -> list[dict[str, Any]]:
    """The stores send a list; the development store sends its one purchase as the request."""
    listed = sent.get("p")
    return listed if isinstance(listed, list) else [sent]


def transaction_id() -> str:
    digits = secrets.token_hex(16)
    return "-".join((digits[:8], digits[8:12], digits[12:16], digits[16:20], digits[20:]))
