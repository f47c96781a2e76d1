"""Daily quests. After some hours, new ones replace those that the player has finished or not started. An item brings
new quests sooner. One further quest comes each day."""

from __future__ import annotations

from typing import AbstractSet

from ..errors import CANNOT_USE_ITEM, Refusal
from ..game import Game
from ..heroes.powers import vip_bonus
from ..records.market import BlackMarketItem
from ..records.quests import Quest, QuestCategoryId, QuestState, UserQuestDataDaily

NEW = 0  # the state of a quest that the player hasn't started
OF_VIP = 3  # the kind of daily quests for VIP players


def quests_to_offer(game: Game, replaced_ids: AbstractSet[int]) -> list[Quest]:
    """Returns the daily quests that the player gets next. For each kind of daily quest, there is a limit for the number
    of open ones. `replaced_ids` are the quests that are being replaced. They are offered again only if there are not
    enough others."""
    quests = [quest for quest in game.world.quests() if quest.CategoryId == QuestCategoryId.Daily]
    opened = {state.QuestId for state in game.data.QuestData.OpenedStates}
    extra_count = int(vip_bonus(game, "DailyQuestCountBonus"))
    limits = game.configuration.data.DailyQuestData.RefreshLimitByKind
    chosen = []
    for kind, usual_limit in limits.items():
        of_kind = [quest for quest in quests if quest.DailyQuestKind == kind]
        not_open = sorted((quest for quest in of_kind if quest.Id not in opened),
                          key=lambda quest: quest.Id in replaced_ids)
        # A VIP level allows `extra_count` more quests of each kind, except for the kind that is only for VIP players.
        limit = usual_limit if kind == OF_VIP else usual_limit + extra_count
        open_count = len(of_kind) - len(not_open)
        chosen += not_open[:max(limit - open_count, 0)]
    return chosen


def add_daily_quests(game: Game, kind: int | None = None, replaced_ids: AbstractSet[int] = frozenset()) -> bool:
    """Adds new daily quests of one kind, or of all kinds if `kind` is None. Rarer quests take longer and bring more.
    Returns true if any quest was added. `replaced_ids` are the quests that are being replaced."""
    states, now = game.data.QuestData.OpenedStates, game.now
    before = len(states)
    for quest in quests_to_offer(game, replaced_ids):
        if kind not in (None, quest.DailyQuestKind):
            continue
        rareness = quest.DailyQuestRareness
        states.append(QuestState.parse({
            "QuestId": quest.Id, "PrototypeId": quest.PrototypeId, "StateId": NEW, "TimeOpened": "now",
            "Completions": [{"Daily": {"DurationMinutes": 30 * rareness}}],
            "Bonuses": {
                "Resources": {"Money": 100 * rareness, "Uranium": 200 * rareness}, "Experience": 10 * rareness,
                # Jade is a resource for the dragon's abilities. Only daily quests bring it.
                "DragonResources": {"Jade": 2 * rareness, "Ruby": rareness - 1, "Opal": rareness // 4}}}, now))
    return len(states) > before


def replace_daily_quests(game: Game, now: int) -> None:
    """Removes the daily quests that the player hasn't started, and adds new ones. Quests in progress stay."""
    daily_data = game.data.QuestData.DailyData or UserQuestDataDaily(FirstRefreshTime=now)
    game.data.QuestData.DailyData = UserQuestDataDaily(
        FirstRefreshTime=daily_data.FirstRefreshTime, LastRefreshTime=now,
        RefreshesNumber=daily_data.RefreshesNumber + 1,
        UsedBlackMarketItemResetDailyCount=daily_data.UsedBlackMarketItemResetDailyCount)
    states = game.data.QuestData.OpenedStates
    not_started = [state for state in states
                   if state.StateId == NEW and state.Completions and state.Completions[0].Daily]
    for state in not_started:
        states.remove(state)
    add_daily_quests(game, replaced_ids={state.QuestId for state in not_started})


def use_item(game: Game, item: BlackMarketItem, count: int) -> None:
    """Uses an item that adds new daily quests of one kind until the player has the highest possible number. So several
    copies bring no more than one. Refuses the request if the player has that many already."""
    daily_data = game.data.QuestData.DailyData
    if daily_data is None:
        raise Refusal(CANNOT_USE_ITEM, "There are no quests of the day yet")
    if not add_daily_quests(game, item.ResetDaily.DailyQuestKind):
        raise Refusal(CANNOT_USE_ITEM, "There are as many quests as there can be")
    daily_data.UsedBlackMarketItemResetDailyCount += count
    game.refresh_client()


def open_for_today(game: Game) -> None:
    """Opens the quest of the day, unless the player still has an earlier one."""
    states = game.data.QuestData.OpenedStates
    state = game.world.quest_of_each_day(game.now)
    if state is not None and states.find(QuestId=state.QuestId) is None:
        states.append(state)
        game.refresh_client()
