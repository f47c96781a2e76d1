"""Subscriptions, which bring items and bonuses in each period."""

from __future__ import annotations

from typing import Iterator

from ..army.armies import add_to
from ..army.lost_troops import INSURED_LOSSES, resurrection_prices, take_losses, troops_lost
from ..game import Game
from ..quests.rewards import give_prize
from ..records.configuration import UserPrize
from ..records.login import SubscriptionDto
from ..records.market import Subscription, UserSubscriptionData
from ..records.settings import SubscriptionSettings
from ..timed_events import TimedEvent, event_source
from ..times import DAY_MS
from .item_boxes import record_lent_items, take_back_lent_items

CANCELLED, WAITING_FOR_EXTENSION, REFUNDED = 1, 2, 3  # reasons why a subscription isn't renewed
MONTH_DAYS = 30
FROM_SUBSCRIPTION = 128  # the source of effects from a subscription


def current_subscription(game: Game) -> Subscription | None:
    subscription_data = game.data.SubscriptionData
    return subscription_data and subscription_data.CurrentSubscription


def period_length(game: Game) -> int:
    days = game.settings("sub:", SubscriptionSettings).PeriodInDays
    return int((days or MONTH_DAYS) * DAY_MS)


def monthly_price(plan: SubscriptionDto) -> float:
    return plan.Amounts[0].Amount / plan.PeriodInMonths


def time_for_unused_days(game: Game, former: Subscription, plan: SubscriptionDto) -> int:
    """Returns how much longer a new plan lasts because it replaces another one, whose unused days the player has paid.
    If the new plan is cheaper, the player gets more days for the same money."""
    former_plan = game.world.subscriptions().get(former.SubscriptionId)
    if former_plan is None:  # The former plan isn't sold any more.
        return 0
    remaining_time = former.ExpirationDate - game.now
    return int(remaining_time * monthly_price(former_plan) / monthly_price(plan))


def subscribe(game: Game, plan: SubscriptionDto, transaction: str | None, until: int | None,
              resumes: bool = False) -> None:
    """Starts a subscription. If another plan is active, the new one replaces it at once, and lasts longer in return for
    the unused days. If the same plan is already active, it stays as it is. With `resumes`, the player's cancellation of
    this plan is taken back. `until` is the end of the paid time, or None for the usual length."""
    subscription = current_subscription(game)
    now = game.now
    additional_time = 0
    if subscription and subscription.IsActive:
        if subscription.SubscriptionId == plan.Id:
            if resumes:
                subscription.SuspensionReason = None
            return
        additional_time = time_for_unused_days(game, subscription, plan)
        game.state.UsedUnpaid = used_items(game, subscription)
        take_back_lent_items(game)
    # The player could change the plan, or subscribe again after a refund, to get everything a second time in the same
    # period. So the new subscription leaves out what the player has already used: the items in `UsedUnpaid` and the
    # insurance in `InsuranceUsed`. In all other cases, the player gets everything.
    continues_period = (subscription is not None and subscription.BonusesExpirationTime > now
                        and (subscription.IsActive or subscription.SuspensionReason == REFUNDED))
    if not continues_period:
        game.state.UsedUnpaid = None
    game.data.SubscriptionData = UserSubscriptionData(CurrentSubscription=Subscription(
        SubscriptionId=plan.Id, IsActive=True, SubscriptionType=plan.Type, BuyDate=now,
        ExpirationDate=(until or now + plan.PeriodInMonths * period_length(game)) + additional_time,
        TransactionId=transaction, InsuranceLimit=plan.Prize.InsuranceAmount,
        InsuranceUsed=subscription.InsuranceUsed if continues_period else 0.0,
        # If this replaces a subscription of the same period, the next items come on the date of that subscription.
        BonusesExpirationTime=subscription.BonusesExpirationTime if continues_period else now + period_length(game)))
    give_prize_of(game, plan)
    game.save_deed()


def unsubscribe(game: Game, at_once: bool) -> None:
    """Cancels the subscription. It usually ends after the paid time. With `at_once`, the player gets the money back,
    and the subscription ends now. The server then records which items the player has used, so that a later subscription
    doesn't give them again."""
    subscription = current_subscription(game)
    if subscription is None or not subscription.IsActive:
        return
    subscription.SuspensionReason = REFUNDED if at_once else CANCELLED
    if at_once:
        subscription.RefundTime = game.now
        game.state.UsedUnpaid = used_items(game, subscription)
        end_subscription(game, subscription)


def used_items(game: Game, subscription: Subscription) -> dict[str, int]:
    """Returns the items of this period that the player has used. Former subscriptions of the same period count too."""
    plan = game.world.subscriptions().get(subscription.SubscriptionId)
    items = plan.Prize.UserPrize.BlackMarketItems if plan else {}
    received = {str(type_id): count for type_id, count in items.items()}
    used_before, lent_items = game.state.UsedUnpaid, game.state.Lent
    return {type_id: max(received.get(type_id, 0), used_before.get(type_id, 0)) - lent_items.get(type_id, 0)
            for type_id in {**received, **used_before}}


def give_prize_of(game: Game, plan: SubscriptionDto) -> None:
    """Gives the player the items of a subscription for one period. If the player has used some of them in a former
    subscription of the same period, they are left out. The items are only lent: unused ones are taken back at the end
    of the period."""
    prize = UserPrize(dict(plan.Prize.UserPrize.data))
    used_counts = game.state.UsedUnpaid
    remaining_counts = {type_id: max(count - used_counts.get(str(type_id), 0), 0)
                        for type_id, count in prize.BlackMarketItems.items()}
    prize.BlackMarketItems = {type_id: count for type_id, count in remaining_counts.items() if count}
    give_prize(game, prize)
    record_lent_items(game, remaining_counts)


@event_source
def subscription_periods(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which a period of the subscription ends, and at which the subscription is renewed or ends.
    Each period brings the player new items."""
    subscription = current_subscription(game)
    # The insurance lasts until the end of the period, even if the subscription has ended before. At that time,
    # end_period() uses the insurance to bring back killed troops, and sets `InsuranceLimit` to 0. After that, an
    # inactive subscription has no more events.
    if subscription is None or not subscription.IsActive and not subscription.InsuranceLimit:
        return
    yield subscription.BonusesExpirationTime, lambda game, now: end_period(game, subscription, now)
    if not subscription.IsActive:
        return
    plan = game.world.subscriptions().get(subscription.SubscriptionId)
    if plan is None or subscription.SuspensionReason is not None:
        yield subscription.ExpirationDate, lambda game, now: end_subscription(game, subscription)
    else:  # The store renews a subscription a day before it would end.
        yield subscription.ExpirationDate - DAY_MS, lambda game, now: renew_subscription(game, subscription, plan)


def renew_subscription(game: Game, subscription: Subscription, plan: SubscriptionDto) -> None:
    """Starts the next period. This happens a little early, because the client would otherwise take the subscription for
    expired."""
    subscription.ExpirationDate += plan.PeriodInMonths * period_length(game)
    game.refresh_client()


def end_subscription(game: Game, subscription: Subscription) -> None:
    """Ends a subscription: takes back the lent items, and ends the effects of the subscription. A subscription ends
    because the player has cancelled it, or because its plan isn't sold any more."""
    subscription.IsActive = False
    if subscription.SuspensionReason is None:  # The player hasn't cancelled it, so the plan isn't sold any more.
        subscription.SuspensionReason = WAITING_FOR_EXTENSION
    take_back_lent_items(game)
    if game.data.EffectData:
        game.data.EffectData.EffectItems = [
            each for each in game.data.EffectData.EffectItems if each.Source != FROM_SUBSCRIPTION]
    game.refresh_client()


def end_period(game: Game, subscription: Subscription, time: int) -> None:
    """Ends a period of the subscription. Uses what is left of this period's insurance to bring killed troops back. If
    the subscription is still active, the next period begins with new items and a full insurance. Otherwise the
    insurance ends, too."""
    take_back_lent_items(game)
    game.state.UsedUnpaid = None
    spend_insurance(game, subscription)
    if subscription.IsActive:
        if plan := game.world.subscriptions().get(subscription.SubscriptionId):
            give_prize_of(game, plan)
        subscription.InsuranceUsed = 0.0
        subscription.BonusesExpirationTime = time + period_length(game)
    else:
        subscription.InsuranceLimit = 0.0
    game.refresh_client()


def spend_insurance(game: Game, subscription: Subscription) -> None:
    """Uses what is left of the insurance to bring back troops that other players have killed. Troops that lead others
    (those with `SupportParameters`) come first, and then the most expensive ones."""
    prices, types = resurrection_prices(game), game.configuration.types
    insured = {kind: number for kind, number in troops_lost(game, INSURED_LOSSES).items() if prices.get(kind)}
    for kind in sorted(insured, key=lambda kind: (types[kind].TroopsInfo.SupportParameters is None, -prices[kind])):
        number = min(int((subscription.InsuranceLimit - subscription.InsuranceUsed) / prices[kind]), insured[kind])
        if number > 0:
            subscription.InsuranceUsed += number * prices[kind]
            take_losses(game, {kind: number}, INSURED_LOSSES)
            add_to(game.data.TroopsData.Troops, {kind: number})
