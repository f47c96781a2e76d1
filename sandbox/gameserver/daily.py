"""Quests of the day. What the player has done comes again some hours later, or with an item."""

from __future__ import annotations

from .game import Game
from .records.market import BlackMarketItem
from .records.quests import QuestCategoryId, QuestState
from .times import DAY_MS


def renew(game: Game, kind: int | None = None) -> None:
    states, now = game.data.QuestData.OpenedStates, game.data.NormalizationTime
    opened = {state["l"] for state in states.raw}
    for quest in game.world.quests():
        if quest["c"] != QuestCategoryId.Daily or quest["l"] in opened or kind not in (None, quest["dk"]):
            continue
        rareness = quest["dr"]
        states.append(QuestState.parse({
            "QuestId": quest["l"], "PrototypeId": quest["i"], "StateId": 0, "TimeOpened": "now",
            "Completions": [{"Daily": {"DurationMinutes": 30 * rareness}}],
            "Bonuses": {"Resources": {"Money": 400 * rareness}, "Experience": 10 * rareness}}, now))


def refresh(game: Game, now: int) -> None:
    held = game.data.QuestData.DailyData
    held = held.data if held else {}
    is_same_day = held.get("r", 0) // DAY_MS == now // DAY_MS
    game.data.QuestData.DailyData = {"f": held.get("f", now), "r": now, "n": held.get("n", 0) + 1 if is_same_day else 1,
                                     "z": held.get("z", 0) if is_same_day else 0}
    renew(game)


def use_item(game: Game, item: BlackMarketItem, count: int) -> None:
    """The item is for one kind of them."""
    renew(game, item.ResetDaily.DailyQuestKind)
    held = game.data.QuestData.DailyData
    if held:
        game.data.QuestData.DailyData = held.data | {"z": held.data.get("z", 0) + count}
    game.raise_revision()
