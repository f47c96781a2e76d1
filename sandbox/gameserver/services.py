"""The side services: client logs, payments, texts of offers and web pages."""

from __future__ import annotations

import secrets
from typing import Any, Callable
from urllib.parse import unquote

from .errors import UNKNOWN, Refusal
from .fields import Record
from .game import Game
from .languages import texts_of
from .market.purchases import deliver_purchase, note_order, sold_product
from .market.subscriptions import subscribe, unsubscribe
from .records.billing import (
    CheckSubscriptionOutput, OfferText, OfferTextsOutput, PurchaseInfo, PurchasesInput, StartPaymentDto,
    StartPaymentResponseDto, StartSubscriptionInput, StartSubscriptionOutput, StorePurchase, ValidationOutput)
from .records.player import BillingTransactionInfo, UserBillingData
from .simulation import normalize
from .wire import from_json, to_json

KEPT_LOGS = 100

SENT_TO_GAME_SERVER = 1
INVALID_SIGNATURE = 2
DUPLICATE = 4
INVALID_PRODUCT = 5
PAYMENT_SYSTEM = 13

# The types of the notifications about a subscription that the development store sends.
CHANGE_OF_PLAN, CANCEL, REFUND = 2, 3, 4

NO_FORUM = "This game server runs only for you, so there is no forum."
# The texts of the web pages for the account. The key is the number of what the player wants to do there.
PAGES = {
    "0": "No account on this game server is linked to an e-mail address yet, so there is no password to reset.",
    "1": "This game server runs only for you. Nobody else can log in here, so you don't need to change your password.",
    "2": "This game server runs only for you and can't send e-mails, so you don't need to change your e-mail address.",
    "5": NO_FORUM,
    "6": NO_FORUM,
}
NEW_PASSWORD = ("This game server runs only for you and can't send e-mails. Log in with your e-mail address and any new "
                "password. It will replace the old one.")


class SideServices:
    """The side services. They keep the client's logs, because tests ask for them."""

    def __init__(self, game: Game) -> None:
        self._game = game
        self.logs: list[Any] = []

    def log(self, method: str, body: bytes) -> str:
        if method != "SendLogs":
            raise Refusal(UNKNOWN, f"The log service has no method {method}")
        self.logs = [*self.logs, from_json(body.decode())][-KEPT_LOGS:]
        return "{}"

    def offer_texts(self, path: str) -> str:
        """Returns the texts of offers. An example of `path`: "de_DE/[1,2]"."""
        locale, _, ids = unquote(path).partition("/")
        texts, language = self._game.world["OfferTexts"], locale[:2].lower()
        known = [(number, texts[str(number)]) for number in from_json(ids) if str(number) in texts]
        return to_json(OfferTextsOutput(Texts=[
            OfferText(Id=number, Text=text.get(language, text["en"])) for number, text in known]).data)

    @staticmethod
    def page(path: str) -> str:
        """Returns a web page that explains what this server can't do. An example of `path`: "1/de-DE"."""
        action, _, locale = path.partition("/")
        english = PAGES.get(action, NEW_PASSWORD)
        text = texts_of(locale).get(english, english)
        return f"<!DOCTYPE html><meta charset='utf-8'><title>Vantrel</title><p>{text}</p>"

    def billing(self, step: str, body: bytes) -> str:
        """Answers a request about a payment or a subscription."""
        sent = from_json(body.decode())
        answers: dict[str, Callable[[], Record]] = {
            "Start": lambda: StartPaymentResponseDto(TransactionId=self._start(StartPaymentDto(sent))),
            "Process": lambda: ValidationOutput(Results=map(self._validate, purchases(sent))),
            "CheckSubscription": lambda: CheckSubscriptionOutput(CanStart=True),
            "StartSubscription": lambda: self._start_subscription(StartSubscriptionInput(sent)),
            "ProcessSubscription": lambda: ValidationOutput(Results=map(self._subscribe, purchases(sent))),
        }
        if step not in answers:
            raise Refusal(UNKNOWN, f"The billing service has no step {step}")
        return to_json(answers[step]().data)

    def _start(self, sent: StartPaymentDto) -> str:
        transaction = transaction_id()
        with self._game.lock:
            note_order(self._game, transaction, sent)
        return transaction

    def _start_subscription(self, sent: StartSubscriptionInput) -> StartSubscriptionOutput:
        plan = self._game.world.subscriptions()[sent.SubscriptionId]
        return StartSubscriptionOutput(
            ProductId=plan.BundleId, PaymentSystem=PAYMENT_SYSTEM, TransactionId=transaction_id())

    def _validate(self, purchase: StorePurchase) -> PurchaseInfo:
        """Gives the player what a receipt is for. Each receipt counts once."""
        order = purchase.OrderId or purchase.TransactionId
        if purchase.PurchaseData is not None and not purchase.PurchaseDataSignature:
            return PurchaseInfo(OrderId=order, PurchaseResult=INVALID_SIGNATURE)
        with self._game.lock:
            if self._game.data.BillingData is None:
                self._game.data.BillingData = UserBillingData()
            closed = self._game.data.BillingData.ClosedTransactions
            if closed.find(ClientTransactionId=order):
                return PurchaseInfo(OrderId=order, PurchaseResult=DUPLICATE)
            deliver_purchase(self._game, purchase)
            closed.append(BillingTransactionInfo(ClientTransactionId=order, Date=self._game.clock.now()))
            self._game.refresh_client()
        return PurchaseInfo(OrderId=order, PurchaseResult=SENT_TO_GAME_SERVER)

    def _subscribe(self, purchase: StorePurchase) -> PurchaseInfo:
        """Starts, changes or cancels a subscription. The store reports it again at each start of the client."""
        product_id, transaction = sold_product(purchase)
        plan = next((each for each in self._game.world.subscriptions().values() if each.BundleId == product_id), None)
        order = purchase.OrderId or transaction
        if plan is None:
            return PurchaseInfo(OrderId=order, PurchaseResult=INVALID_PRODUCT)
        with self._game.lock:
            normalize(self._game)
            if purchase.Notification in (CANCEL, REFUND):
                unsubscribe(self._game, purchase.Notification == REFUND)
            else:
                subscribe(self._game, plan, transaction, purchase.ExpirationDate,
                          purchase.Notification == CHANGE_OF_PLAN)
            self._game.refresh_client()
        return PurchaseInfo(OrderId=order, PurchaseResult=SENT_TO_GAME_SERVER)


def purchases(sent: dict[str, Any]) -> list[StorePurchase]:
    listed = PurchasesInput(sent).Purchases
    return [StorePurchase(each) for each in (listed if isinstance(listed, list) else [sent])]


def transaction_id() -> str:
    digits = secrets.token_hex(16)
    return "-".join((digits[:8], digits[8:12], digits[12:16], digits[16:20], digits[20:]))
