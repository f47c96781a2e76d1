"""Repeated events. A gift and a free offer come each week. The others last two days and return after eight days:
cheaper skins, scrolls of generals in raids, and a good general for players who use many scrolls."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..market.promotions import replace_offer
from ..records.common import LocalizedText
from ..records.quests import (
    EventDateFilter, GlobalEvent, GlobalEventCategoryId, GlobalEventGeneralsData, GlobalEventQuestData,
    GlobalEventStateId, GlobalEventStaticDiscountData, QuestState)
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS, WEEK_MS, event_start

FIRST_LEVEL = 5  # the level of the player at which the events begin
LENGTH_MS = 2 * DAY_MS  # how long most events last
# The repeated events. Each number is the day on which the event first begins. For example, GIFT begins one day after
# the player has reached the level for events.
GIFT, CHEAPER_SKINS, SCROLLS_IN_A_ROW, OFFER, SCROLLS_IN_RAIDS = 1, 2, 3, 4, 5
SCROLLS_QUEST = 411  # the id of the quest that counts the scrolls during SCROLLS_IN_A_ROW
FREE_OFFER = 7  # the type of the promotion offer that OFFER brings
SKINS = 6  # the type of goods that CHEAPER_SKINS is for
PERCENTS = 25  # the discount on skins during CHEAPER_SKINS
SCROLL_FOR_RARITY_2_TO_4 = 1  # the client's number for scrolls that bring generals of the rarities 2 to 4


@background_event_source
def first_week_of_events(game: Game) -> Iterator[TimedEvent]:
    """Yields the time at which the repeated events begin for the player, who needs a certain level. Without other
    players there are no events."""
    if game.has_other_players and game.data.Account.Level >= FIRST_LEVEL and "since" not in game.state.Events:
        yield game.now, begin_first_week


def begin_first_week(game: Game, now: int) -> None:
    game.state.Events["since"] = now


def next_begin(game: Game, day: int) -> int | None:
    """Returns the start of an event that is running or comes next, or None if there are no events."""
    since = game.state.Events.get("since")
    if since is None or not game.has_other_players:
        return None
    first = since + day * DAY_MS
    if day in (GIFT, OFFER):  # Each gift or offer stays until the next one replaces it, so that nobody misses it.
        return event_start(first, WEEK_MS, game.now, WEEK_MS)
    return event_start(first, LENGTH_MS, game.now)


def is_event_running(game: Game, day: int) -> bool:
    begin = next_begin(game, day)
    return begin is not None and begin <= game.now


@background_event_source
def weekly_presents(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which the player gets the gift, the quest and the offer of the repeated events. They replace
    the former ones."""
    for day, give in ((GIFT, bring_gift), (SCROLLS_IN_A_ROW, count_scrolls), (OFFER, make_offer)):
        begin = next_begin(game, day)
        if begin is not None and game.state.Events.get(str(day)) != begin:
            yield begin, give


def bring_gift(game: Game, now: int) -> None:
    game.state.Events[str(GIFT)] = now
    open_anew(game, QuestState.parse(game.world["GiftOfTheWeek"], now))


def count_scrolls(game: Game, now: int) -> None:
    game.state.Events[str(SCROLLS_IN_A_ROW)] = now
    open_anew(game, QuestState.parse(game.world["ScrollsOfTheWeek"], now))


def open_anew(game: Game, state: QuestState) -> None:
    states = game.data.QuestData.OpenedStates
    former = states.find(QuestId=state.QuestId)
    if former is not None:
        states.remove(former)
    states.append(state)
    game.refresh_client()


def brings_best_general(game: Game, scroll: int) -> bool:
    """Counts a used scroll for the event about scrolls. During this event, a general of the highest rarity is certain
    after a fixed number of scrolls. Returns true if this scroll brings such a general. Then the count starts again."""
    state = game.data.QuestData.OpenedStates.find(QuestId=SCROLLS_QUEST)
    counter = state.Completions[0].GuaranteedReward if state and is_event_running(game, SCROLLS_IN_A_ROW) else None
    if counter is None or counter.ItemToActivate != scroll:
        return False
    counter.ActivationsInRow = (counter.ActivationsInRow + 1) % counter.ActivationsToGetGuaranteedDrop
    return counter.ActivationsInRow == 0


def make_offer(game: Game, now: int) -> None:
    game.state.Events[str(OFFER)] = now
    if game.data.PromotionOfferData is not None:
        replace_offer(game, FREE_OFFER, days=7, content=game.world["OfferOfTheWeek"], now=now)


def skin_discount(game: Game) -> int:
    """Returns the discount on skins in percent."""
    return PERCENTS if is_event_running(game, CHEAPER_SKINS) else 0


def event_parameters(game: Game) -> list[str]:
    """Returns the parameters of the sign-in that tell the client when scrolls are found in raids."""
    begin = next_begin(game, SCROLLS_IN_RAIDS)
    return [] if begin is None else [f"generals_raid_reward_start_time:{begin}",
                                     f"generals_raid_reward_finish_time:{begin + LENGTH_MS}"]


def scrolls_event(game: Game) -> list[dict]:
    """Returns the running event about scrolls in the form for the client. The list is empty while the event isn't
    running. Scrolls are items that bring generals."""
    begin = next_begin(game, SCROLLS_IN_A_ROW)
    if begin is None or not is_event_running(game, SCROLLS_IN_A_ROW):
        return []
    event = GlobalEvent(
        Id=3, StateId=GlobalEventStateId.Active, CategoryId=GlobalEventCategoryId.GeneralsEvent,
        DateFilter=EventDateFilter(DateFrom=begin, DateTo=begin + LENGTH_MS),
        GlobalEventQuestData=GlobalEventQuestData(Quest=game.world.quest(SCROLLS_QUEST)),
        GlobalEventGeneralsData=GlobalEventGeneralsData(TemplateId=SCROLL_FOR_RARITY_2_TO_4))
    return [game.translated(event.data)]


def skin_event(game: Game) -> list[dict]:
    """Returns the running or next event in which skins for the base are cheaper, in the form for the client. The list
    is empty if there are no events."""
    begin = next_begin(game, CHEAPER_SKINS)
    if begin is None:
        return []
    event = GlobalEvent(
        Id=1000, StateId=GlobalEventStateId.Active, CategoryId=GlobalEventCategoryId.StaticDiscount,
        DateFilter=EventDateFilter(DateFrom=begin, DateTo=begin + LENGTH_MS),
        GlobalEventStaticDiscountData=GlobalEventStaticDiscountData(
            TypeIds=[SKINS], DiscountValue=PERCENTS,
            ActiveEventText=LocalizedText(Value="Base skins are on sale"),
            UpcomingEventText=LocalizedText(Value="Coming soon: base skins on sale")))
    return [game.translated(event.data)]
