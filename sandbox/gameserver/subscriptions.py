"""What a subscription brings in each of its periods."""

from __future__ import annotations

from typing import Callable

from .armies import add_to
from .game import Game
from .item_boxes import held_count, take
from .lost_troops import INSURED_LOSSES, lost, resurrection_prices, take_losses
from .records.login import SubscriptionDto
from .records.market import Subscription, UserSubscriptionData
from .rewards import give_prize
from .times import DAY_MS
from .wire import from_json

WAITING_FOR_EXTENSION = 2
MONTH_DAYS = 30


def current_subscription(game: Game) -> Subscription | None:
    held = game.data.SubscriptionData
    return held and held.CurrentSubscription


def period(game: Game) -> int:
    days = from_json(game.setting("sub:") or "{}").get("p")
    return int((days or MONTH_DAYS) * DAY_MS)


def subscribe(game: Game, plan: SubscriptionDto, transaction: str | None, until: int | None) -> None:
    """Takes the place of another plan at once."""
    own, now = current_subscription(game), game.data.NormalizationTime
    if own and own.IsActive:
        if own.SubscriptionId == plan.Id:
            return
        withdraw_prize(game, own)
    game.data.SubscriptionData = UserSubscriptionData(CurrentSubscription=Subscription(
        SubscriptionId=plan.Id, IsActive=True, SubscriptionType=plan.Type, BuyDate=now,
        ExpirationDate=until or now + plan.PeriodInMonths * period(game), TransactionId=transaction,
        InsuranceLimit=plan.Prize.InsuranceAmount, BonusesExpirationTime=now + period(game)))
    give_prize(game, plan.Prize.UserPrize)


def subscription_events(game: Game) -> list[tuple[int, Callable[[Game, int, int], None]]]:
    own = current_subscription(game)
    if own is None or not own.IsActive and not own.InsuranceLimit:
        return []
    period_end = own.BonusesExpirationTime, lambda game, start, time: end_period(game, own, time)
    return [period_end, (own.ExpirationDate, lambda game, *_: expire(game, own))] if own.IsActive else [period_end]


def expire(game: Game, own: Subscription) -> None:
    """Nobody here renews it. What is left of its insurance can be used until the period ends."""
    own.IsActive = False
    own.SuspensionReason = WAITING_FOR_EXTENSION
    withdraw_prize(game, own)
    game.raise_revision()


def end_period(game: Game, own: Subscription, time: int) -> None:
    withdraw_prize(game, own)
    spend_insurance(game, own)
    if own.IsActive:
        give_prize(game, game.world.subscriptions()[own.SubscriptionId].Prize.UserPrize)
        own.InsuranceUsed = 0.0
        own.BonusesExpirationTime = time + period(game)
    else:
        own.InsuranceLimit = 0.0
    game.raise_revision()


def withdraw_prize(game: Game, own: Subscription) -> None:
    """What the player hasn't used of it."""
    for type_id, count in game.world.subscriptions()[own.SubscriptionId].Prize.UserPrize.BlackMarketItems.items():
        if held := held_count(game, type_id):
            take(game, type_id, min(held, count))


def spend_insurance(game: Game, own: Subscription) -> None:
    """What is left brings troops back, those that support others and the dearest first."""
    prices, types = resurrection_prices(game), game.configuration.types
    insured = {kind: number for kind, number in lost(game, INSURED_LOSSES).items() if prices.get(kind)}
    for kind in sorted(insured, key=lambda kind: (types[kind].TroopsInfo.SupportParameters is None, -prices[kind])):
        number = min(int((own.InsuranceLimit - own.InsuranceUsed) / prices[kind]), insured[kind])
        if number > 0:
            own.InsuranceUsed += number * prices[kind]
            take_losses(game, {kind: number}, INSURED_LOSSES)
            add_to(game.data.TroopsData.Troops, {kind: number})
