"""Who has paid much is invited to a chat of his own with somebody who helps."""

from __future__ import annotations

from .chat_rooms import add_message
from .game import Game
from .records.quests import QuestState

INVITATION, CODE = 270_000, 4711
FOR_DOLLARS = 10.0
AGENT, AGENT_ID = "Ms. Adler", 1
ANSWER = "I've noted it, {0}, and look after it. What else can I do for you?"
THANKS = "Thank you. I'm here whenever you need me."


def room_of(game: Game) -> str:
    return f"v.{game.user.Id}"


def count_payment(game: Game, dollars: float) -> None:
    """With nobody else around there is nobody who helps."""
    game.state["paid"] = game.state.get("paid", 0.0) + dollars
    quests = game.data.QuestData.OpenedStates
    if (game.state["paid"] >= FOR_DOLLARS and "neighbours" in game.state and game.data.VipSupportData is None
            and quests.find(QuestId=INVITATION) is None):
        quests.append(QuestState(
            QuestId=INVITATION, PrototypeId=INVITATION, StateId=0, TimeOpened=game.data.NormalizationTime))
        game.raise_revision()


def answer(game: Game) -> None:
    """Then the player may judge it, but once is enough."""
    game.state.setdefault("asksForRating", True)
    add_message(game, room_of(game), 0, AGENT, ANSWER.format(game.data.Sector.Name))


def be_judged(game: Game) -> None:
    game.state["asksForRating"] = False
    add_message(game, room_of(game), 0, AGENT, THANKS)


def room_data(game: Game) -> dict[str, str]:
    """It comes with each message there."""
    asks = "true" if game.state.get("asksForRating") else "false"
    return {"agent_name": AGENT, "vip_rating_agent_id": str(AGENT_ID), "vip_rating_dialog_id": "1",
            "display_vip_rating": asks}
