"""Who has paid much is invited to a chat of his own with somebody who helps, and gets a gift now and then."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..quests.deeds import COMPLETED
from ..records.quests import QuestState
from ..timed_events import Work, aside
from ..times import DAY_MS
from .chat_rooms import add_chat_message

INVITATION, CODE = 270_000, 4711
FOR_COMING_BACK, CHOICE = 270_003, 270_011
LONG_AWAY = 7
# In days: from joining to the first choice, from one to the next, and how long each waits.
FIRST_CHOICE, NEXT_CHOICE, CHOICE_LASTS = 1, 14, 3
FOR_DOLLARS = 10.0
AGENT, AGENT_ID = "Ms. Adler", 1
ANSWER = "I've noted it, {0}, and will look into it. Can I help you with anything else?"
THANKS = "Thank you. I'm here whenever you need me."


def room_of(game: Game) -> str:
    return f"v.{game.user.Id}"


def count_payment(game: Game, dollars: float) -> None:
    """With nobody else around there is nobody who helps."""
    game.state.Paid += dollars
    quests = game.data.QuestData.OpenedStates
    if (game.state.Paid >= FOR_DOLLARS and game.state.Neighbours is not None and game.data.VipSupportData is None
            and quests.find(QuestId=INVITATION) is None):
        quests.append(QuestState(
            QuestId=INVITATION, PrototypeId=INVITATION, StateId=0, TimeOpened=game.data.NormalizationTime))
        game.raise_revision()


@aside
def support_gifts(game: Game) -> Iterator[Work]:
    """One of several gifts, for a while."""
    waiting = game.data.QuestData.OpenedStates.find(QuestId=CHOICE)
    if waiting is not None:
        yield waiting.TimeDeadline, lambda game, now: remove_choice(game, waiting)
    elif game.data.VipSupportData is not None and game.state.Neighbours is not None:
        last = game.state.LastChoice
        yield (game.data.VipSupportData.JoinDate + FIRST_CHOICE * DAY_MS if last is None
               else last + NEXT_CHOICE * DAY_MS), let_choose


def let_choose(game: Game, now: int) -> None:
    game.state.LastChoice = now
    game.data.QuestData.OpenedStates.append(QuestState.parse(
        {"QuestId": CHOICE, "PrototypeId": CHOICE, "StateId": COMPLETED, "TimeOpened": "now",
         "TimeDeadline": f"now+{CHOICE_LASTS}d", "SelectableBonuses": [{"Bonuses": game.world["SupportChoices"]}]}, now))
    game.raise_revision()


def remove_choice(game: Game, state: QuestState) -> None:
    game.data.QuestData.OpenedStates.remove(state)
    game.raise_revision()


def welcome_back(game: Game, days_away: int) -> None:
    quests = game.data.QuestData.OpenedStates
    if days_away >= LONG_AWAY and game.data.VipSupportData is not None and quests.find(QuestId=FOR_COMING_BACK) is None:
        quests.append(QuestState(QuestId=FOR_COMING_BACK, PrototypeId=FOR_COMING_BACK, StateId=COMPLETED,
                                 TimeOpened=game.data.NormalizationTime))


def answer_player(game: Game) -> None:
    """Then the player may judge it, but once is enough."""
    if game.state.AsksForRating is None:
        game.state.AsksForRating = True
    add_chat_message(game, room_of(game), -AGENT_ID, AGENT, game.translated(ANSWER).format(game.data.Sector.Name))


def be_judged(game: Game) -> None:
    game.state.AsksForRating = False
    add_chat_message(game, room_of(game), -AGENT_ID, AGENT, game.translated(THANKS))


def room_data(game: Game) -> dict[str, str]:
    """It comes with each message there."""
    asks = "true" if game.state.AsksForRating else "false"
    return {"agent_name": AGENT, "vip_rating_agent_id": str(AGENT_ID), "vip_rating_dialog_id": "1",
            "display_vip_rating": asks}
