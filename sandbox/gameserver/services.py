"""The side services: client logs, payments, texts of offers and web pages."""

from __future__ import annotations

import secrets
from typing import Any, Callable
from urllib.parse import unquote

from .errors import UNKNOWN, Refusal
from .fields import Record
from .game import Game
from .languages import texts_of
from .market.purchases import deliver_purchase, record_order, sold_product
from .market.subscriptions import subscribe, unsubscribe
from .records.billing import (
    CheckSubscriptionOutput, OfferText, OfferTextsOutput, PurchaseInfo, PurchasesInput, StartPaymentDto,
    StartPaymentResponseDto, StartSubscriptionInput, StartSubscriptionOutput, StorePurchase, ValidationOutput)
from .records.player import BillingTransactionInfo, UserBillingData
from .simulation import bring_up_to_date
from .wire import from_json, to_json

KEPT_LOGS = 100

# The server tells the client the result of a purchase by one of these codes.
SENT_TO_GAME_SERVER = 1
INVALID_SIGNATURE = 2
DUPLICATE = 4
INVALID_PRODUCT = 5
PAYMENT_SYSTEM = 13  # the type of the app store that the client simulates

# On a machine without an app store, the client simulates one. The app store reports changes of a subscription, and
# these are the types of its reports.
CHANGE_OF_PLAN, CANCEL, REFUND = 2, 3, 4

NO_FORUM = "This game server runs only for you, so there is no forum."
# The texts of the web pages about the account. The key is the type of the page.
PAGES = {
    "0": "No account on this game server is linked to an email address yet, so there is no password to reset.",
    "1": "This game server runs only for you. Nobody else can log in here, so you don't need to change your password.",
    "2": "This game server runs only for you and can't send emails, so you don't need to change your email address.",
    "5": NO_FORUM,
    "6": NO_FORUM,
}
NEW_PASSWORD = ("This game server runs only for you and can't send emails. Log in with your email address and any new "
                "password. It will replace the old one.")


class SideServices:
    """The side services. They keep the client's logs, because tests ask for them."""

    def __init__(self, game: Game) -> None:
        self._game = game
        self.logs: list[Any] = []

    def log(self, method: str, body: bytes) -> str:
        """Keeps the logs that the client sends, because tests read them."""
        if method != "SendLogs":
            raise Refusal(UNKNOWN, f"The log service has no method {method}")
        self.logs = [*self.logs, from_json(body.decode())][-KEPT_LOGS:]
        return "{}"

    def offer_texts(self, path: str) -> str:
        """Returns the texts of offers in a language, or in English if there is no translation. An example of `path`:
        "de_DE/[1,2]", where 1 and 2 are the ids of offers."""
        locale, _, ids = unquote(path).partition("/")
        texts, translations = self._game.world["OfferTexts"], texts_of(locale)
        known_offers = [(offer_id, texts[str(offer_id)]) for offer_id in from_json(ids) if str(offer_id) in texts]
        return to_json(OfferTextsOutput(Texts=[
            OfferText(Id=offer_id, Text=translations.get(text, text)) for offer_id, text in known_offers]).data)

    @staticmethod
    def page(path: str) -> str:
        """Returns a web page that explains why the player can't or needn't do something on this server. An example of
        `path`: "1/de-DE", where 1 is a key of PAGES."""
        action, _, locale = path.partition("/")
        english = PAGES.get(action, NEW_PASSWORD)
        text = texts_of(locale).get(english, english)
        return f"<!DOCTYPE html><meta charset='utf-8'><title>Vantrel</title><p>{text}</p>"

    def billing(self, step: str, body: bytes) -> str:
        """Answers a request about a payment or a subscription. `step` names what the client wants, such as "Start"
        before a payment and "Process" after it."""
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
            record_order(self._game, transaction, sent)
        return transaction

    def _start_subscription(self, sent: StartSubscriptionInput) -> StartSubscriptionOutput:
        plan = self._game.world.subscriptions()[sent.SubscriptionId]
        return StartSubscriptionOutput(
            ProductId=plan.BundleId, PaymentSystem=PAYMENT_SYSTEM, TransactionId=transaction_id())

    def _validate(self, purchase: StorePurchase) -> PurchaseInfo:
        """Gives the player what they have paid for, and returns the result. Each purchase counts only once, even if the
        client sends its receipt again."""
        order_id = purchase.OrderId or purchase.TransactionId
        if purchase.PurchaseData is not None and not purchase.PurchaseDataSignature:
            return PurchaseInfo(OrderId=order_id, PurchaseResult=INVALID_SIGNATURE)
        with self._game.lock:
            if self._game.data.BillingData is None:
                self._game.data.BillingData = UserBillingData()
            closed_transactions = self._game.data.BillingData.ClosedTransactions
            if closed_transactions.find(ClientTransactionId=order_id):
                return PurchaseInfo(OrderId=order_id, PurchaseResult=DUPLICATE)
            deliver_purchase(self._game, purchase)
            closed_transactions.append(
                BillingTransactionInfo(ClientTransactionId=order_id, Date=self._game.clock.now()))
            self._game.refresh_client()
            self._game.save_deed()
        return PurchaseInfo(OrderId=order_id, PurchaseResult=SENT_TO_GAME_SERVER)

    def _subscribe(self, purchase: StorePurchase) -> PurchaseInfo:
        """Starts, changes or cancels a subscription, and returns the result. The app store also reports an active
        subscription at each start of the client. This changes nothing, because subscribe() ignores a plan that is
        already active."""
        product_id, transaction = sold_product(purchase)
        plan = next((each for each in self._game.world.subscriptions().values() if each.BundleId == product_id), None)
        order_id = purchase.OrderId or transaction
        if plan is None:
            return PurchaseInfo(OrderId=order_id, PurchaseResult=INVALID_PRODUCT)
        with self._game.lock:
            bring_up_to_date(self._game)
            if purchase.Notification in (CANCEL, REFUND):
                unsubscribe(self._game, at_once=purchase.Notification == REFUND)
            else:
                # If the player takes back the cancellation of a subscription, the app store reports a change of plan,
                # although the plan stays the same.
                subscribe(self._game, plan, transaction, purchase.ExpirationDate,
                          resumes=purchase.Notification == CHANGE_OF_PLAN)
            self._game.refresh_client()
        return PurchaseInfo(OrderId=order_id, PurchaseResult=SENT_TO_GAME_SERVER)


def purchases(sent: dict[str, Any]) -> list[StorePurchase]:
    """Returns the purchases in a request, which contains either a list or a single one."""
    listed = PurchasesInput(sent).Purchases
    return [StorePurchase(each) for each in (listed if isinstance(listed, list) else [sent])]


def transaction_id() -> str:
    digits = secrets.token_hex(16)
    return "-".join((digits[:8], digits[8:12], digits[12:16], digits[16:20], digits[20:]))
