"""Players who have paid a lot are invited to a support chat, and get gifts there."""

from __future__ import annotations

from typing import Iterator

from ..game import Game
from ..quests.deeds import COMPLETED
from ..records.quests import QuestState
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS
from .chat_rooms import add_chat_message

# The VIP support is a chat for players who have paid. The quest `INVITATION` invites them. Its text shows `CODE`, and
# the player joins the chat by entering this number.
INVITATION, CODE = 270_000, 4711
# `FOR_COMING_BACK` is the quest that gives members of the VIP support a gift if they haven't played for at least
# `LONG_AWAY` days. `CHOICE` is the quest in which members choose one of several gifts.
FOR_COMING_BACK, CHOICE = 270_003, 270_011
LONG_AWAY = 7
# Members of the VIP support can choose a gift from time to time. These are the days from joining to the first choice,
# the days from one choice to the next, and the days that a choice stays open.
FIRST_CHOICE, NEXT_CHOICE, CHOICE_LASTS = 1, 14, 14
FOR_DOLLARS = 10.0  # the amount that players must have paid to be invited
AGENT, AGENT_ID = "Ms. Adler", 1
ANSWER = "I've noted it, {0}, and will look into it. Can I help you with anything else?"
THANKS = "Thank you. I'm here whenever you need me."


def support_room(game: Game) -> str:
    return f"v.{game.user.Id}"


def count_payment(game: Game, dollars: float) -> None:
    """Adds a payment to the sum that the player has paid. A quest invites players who have paid enough to the VIP
    support. In a game without other players there is nobody who could help, so the player isn't invited."""
    game.state.Paid += dollars
    quests = game.data.QuestData.OpenedStates
    may_join = (game.state.Paid >= FOR_DOLLARS and game.has_other_players
                and game.data.VipSupportData is None)
    if may_join and quests.find(QuestId=INVITATION) is None:
        quests.append(QuestState(QuestId=INVITATION, PrototypeId=INVITATION, StateId=0, TimeOpened=game.now))
        game.refresh_client()


@background_event_source
def support_gifts(game: Game) -> Iterator[TimedEvent]:
    """Lets members of the VIP support choose one of several gifts: first a day after they joined, then every two weeks.
    If the player doesn't choose a gift, the next choice replaces the open one."""
    open_choice = game.data.QuestData.OpenedStates.find(QuestId=CHOICE)
    if open_choice is not None:
        yield open_choice.TimeDeadline, lambda game, now: remove_choice(game, open_choice)
    elif game.data.VipSupportData is not None and game.has_other_players:
        last_choice = game.state.LastChoice
        if last_choice is None:
            yield game.data.VipSupportData.JoinDate + FIRST_CHOICE * DAY_MS, offer_choice
        else:
            yield last_choice + NEXT_CHOICE * DAY_MS, offer_choice


def offer_choice(game: Game, now: int) -> None:
    """Opens a quest that is already completed, so the player can take its reward at once. The reward is one of several
    gifts."""
    game.state.LastChoice = now
    game.data.QuestData.OpenedStates.append(QuestState.parse(
        {"QuestId": CHOICE, "PrototypeId": CHOICE, "StateId": COMPLETED, "TimeOpened": "now",
         "TimeDeadline": f"now+{CHOICE_LASTS}d",
         "SelectableBonuses": [{"Bonuses": game.world["SupportChoices"]}]}, now))
    game.refresh_client()


def remove_choice(game: Game, state: QuestState) -> None:
    game.data.QuestData.OpenedStates.remove(state)
    game.refresh_client()


def welcome_back(game: Game, days_away: int) -> None:
    """Gives members of the VIP support a gift when they come back after a week or longer."""
    quests = game.data.QuestData.OpenedStates
    if days_away >= LONG_AWAY and game.data.VipSupportData is not None and quests.find(QuestId=FOR_COMING_BACK) is None:
        quests.append(QuestState(QuestId=FOR_COMING_BACK, PrototypeId=FOR_COMING_BACK, StateId=COMPLETED,
                                 TimeOpened=game.now))


def answer_in_support_chat(game: Game) -> None:
    """Answers the player in the support chat. With the first answer, the client asks the player to rate the support."""
    if game.state.AsksForRating is None:
        game.state.AsksForRating = True
    add_chat_message(game, support_room(game), -AGENT_ID, AGENT, game.translated(ANSWER).format(game.data.Sector.Name))


def record_rating(game: Game) -> None:
    """Thanks the player for rating the support, and doesn't ask for a rating again."""
    game.state.AsksForRating = False
    add_chat_message(game, support_room(game), -AGENT_ID, AGENT, game.translated(THANKS))


def support_room_data(game: Game) -> dict[str, str]:
    """Returns the data that the client expects with each message of the support chat: who answers, and whether the
    player is asked for a rating."""
    asks = "true" if game.state.AsksForRating else "false"
    return {"agent_name": AGENT, "vip_rating_agent_id": str(AGENT_ID), "vip_rating_dialog_id": "1",
            "display_vip_rating": asks}
