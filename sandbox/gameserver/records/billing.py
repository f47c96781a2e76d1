"""The records that the stores and the billing service exchange."""

from ..fields import Date, Field, Flag, Int, List, Part, Record, String


class StartPaymentDto(Record):
    PaymentData = Part("pd", "PaymentDataDto")
    GameData = Part("gd", "GameDataDto")


class PaymentDataDto(Record):
    PriceId = Int("p", optional=True)


class GameDataDto(Record):
    OfferTypeId = Int("ot", optional=True)


class StartPaymentResponseDto(Record):
    TransactionId = String("txId")


class PurchasesInput(Record):
    """The purchases of a store. Other stores send a list, but the development store sends its only purchase as the
    request itself, with the product in this member."""

    Purchases = Field("p")


class StorePurchase(Record):
    """A purchase. One store adds a receipt with its signature, another one the payload that this server gave the
    client."""

    PurchaseData = String("d")
    PurchaseDataSignature = String("s")
    OrderId = String("orderId")
    ProductId = String("p")
    TransactionId = String("t")
    DeveloperPayload = String("dp")
    ExpirationDate = Date("ed")
    Notification = Int("o", optional=True)


class Receipt(Record):
    ProductId = String("productId")
    DeveloperPayload = String("developerPayload")


class PurchasePayload(Record):
    TransactionId = String("t")


class PurchaseInfo(Record):
    OrderId = String("i")
    PurchaseResult = Int("r")


class ValidationOutput(Record):
    Results = List("p", "PurchaseInfo")


class CheckSubscriptionOutput(Record):
    CanStart = Flag("s")


class StartSubscriptionInput(Record):
    SubscriptionId = Int("sb")


class StartSubscriptionOutput(Record):
    ProductId = String("data")
    PaymentSystem = Int("paymentSystem")
    TransactionId = String("txId")


class OfferTextsOutput(Record):
    Texts = List("l", "OfferText")


class OfferText(Record):
    Id = Int("i")
    Text = String("t")
