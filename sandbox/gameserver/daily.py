"""Quests of the day. What the player has done comes again some hours later, or with an item; one comes each day."""

from __future__ import annotations

from .errors import CANNOT_USE_ITEM, Refusal
from .game import Game
from .powers import vip
from .records.market import BlackMarketItem
from .records.quests import Quest, QuestCategoryId, QuestState, UserQuestDataDaily
from .times import DAY_MS

OF_VIP = 3


def offered(game: Game) -> list[Quest]:
    """So many of each kind. A VIP level brings more of the player's own and of his alliance's."""
    quests = [quest for quest in game.world.quests() if quest.CategoryId == QuestCategoryId.Daily]
    more, limits = int(vip(game, "DailyQuestCountBonus")), game.configuration.data.DailyQuestData.RefreshLimitByKind
    return [quest for kind, number in limits.items()
            for quest in [quest for quest in quests if quest.DailyQuestKind == kind][:number + more * (kind != OF_VIP)]]


def renew(game: Game, kind: int | None = None) -> bool:
    """Tells whether there are any new ones."""
    states, now = game.data.QuestData.OpenedStates, game.data.NormalizationTime
    before, opened = len(states), {state.QuestId for state in states}
    for quest in offered(game):
        if quest.Id in opened or kind not in (None, quest.DailyQuestKind):
            continue
        rareness = quest.DailyQuestRareness
        states.append(QuestState.parse({
            "QuestId": quest.Id, "PrototypeId": quest.PrototypeId, "StateId": 0, "TimeOpened": "now",
            "Completions": [{"Daily": {"DurationMinutes": 30 * rareness}}],
            "Bonuses": {
                "Resources": {"Money": 400 * rareness}, "Experience": 10 * rareness,
                # Nothing else brings any to the dragon.
                "DragonResources": {"Jade": 2 * rareness, "Ruby": rareness - 1, "Opal": rareness // 4}}}, now))
    return len(states) > before


def refresh(game: Game, now: int) -> None:
    held = game.data.QuestData.DailyData or UserQuestDataDaily(FirstRefreshTime=now)
    is_same_day = (held.LastRefreshTime or 0) // DAY_MS == now // DAY_MS
    game.data.QuestData.DailyData = UserQuestDataDaily(
        FirstRefreshTime=held.FirstRefreshTime, LastRefreshTime=now,
        RefreshesNumber=held.RefreshesNumber + 1 if is_same_day else 1,
        UsedBlackMarketItemResetDailyCount=held.UsedBlackMarketItemResetDailyCount if is_same_day else 0)
    renew(game)


def use_item(game: Game, item: BlackMarketItem, count: int) -> None:
    """The item is for one kind of them."""
    held = game.data.QuestData.DailyData
    if held is None:
        raise Refusal(CANNOT_USE_ITEM, "There are no quests of the day yet")
    if not renew(game, item.ResetDaily.DailyQuestKind):
        raise Refusal(CANNOT_USE_ITEM, "There are as many quests as there can be")
    held.UsedBlackMarketItemResetDailyCount += count
    game.raise_revision()


def open_for_today(game: Game) -> None:
    """Unless the player still has that of another day."""
    states, state = game.data.QuestData.OpenedStates, game.world.quest_of_each_day(game.data.NormalizationTime)
    if state is not None and states.find(QuestId=state.QuestId) is None:
        states.append(state)
        game.raise_revision()
