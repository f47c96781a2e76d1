"""The player's achievements and their prizes."""

from __future__ import annotations

from typing import Any, Iterator

from ..army.armies import add_to, counts_of
from ..configuration import amounts
from ..errors import OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..players.friends import share_link
from ..quests.deeds import ACHIEVEMENTS, IN_PROGRESS, has_achieved
from ..quests.rewards import add_skill_points
from ..records.envelope import AchievementInput
from ..records.quests import QuestCompletion, QuestCompletionByStats, QuestState
from ..sector.economy import GOLD, add_resources
from ..timed_events import TimedEvent, background_event_source
from .registry import query, refreshing_action

FIRST_LEVEL = 4  # the level of the player at which the achievements begin


@refreshing_action("ReadAchievement", AchievementInput)
def read_achievement(game: Game, sent: AchievementInput) -> None:
    """Marks an achievement as read. If its prize is still waiting, the player gets it."""
    achievement = game.data.StatsData.Achievements.find(TypeId=sent.TypeId, Level=sent.Level)
    if achievement is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such achievement")
    achievement.IsRead = True
    if achievement.IsPrizeAvailable:
        achievement.IsPrizeAvailable = False
        prize = amounts(achievement.Resources)
        prize[GOLD] += achievement.GoldMoneyPrize
        add_resources(game, prize)
        add_to(game.data.TroopsData.Troops, counts_of(achievement.Troops))
        if achievement.SkillPoints:
            add_skill_points(game, achievement.SkillPoints)


@query("LogAppLinkSent", dict)
def report_shared_link(game: Game, sent: dict[str, Any]) -> None:
    share_link(game)


@background_event_source
def statue_achievements(game: Game) -> Iterator[TimedEvent]:
    """An achievement has several levels, and each level is a quest. Each completed quest lets the player buy a statue.
    Yields events that open these quests, once the player has reached FIRST_LEVEL. For each achievement (`kind`), only
    the quest for the next level is open."""
    if game.data.Account.Level < FIRST_LEVEL:
        return
    for kind in game.configuration.data.QuestData.StatsQuestTypes:
        quest_ids = [ACHIEVEMENTS + level.PrototypeId for level in kind.Levels]
        next_index = next((index for index, each in enumerate(quest_ids) if not has_achieved(game, each)), None)
        if next_index is None:  # The player has reached all levels.
            continue
        if game.data.QuestData.OpenedStates.find(PrototypeId=quest_ids[next_index]) is not None:
            continue  # The quest is already open.
        condition = QuestCompletionByStats(
            StatsTypeId=kind.StatsId, ValueRequired=kind.Levels[next_index].RequiredValue, Level=next_index + 1,
            MaxLevel=len(kind.Levels))
        yield game.now, lambda game, now, quest_id=quest_ids[next_index], condition=condition: open_quest(
            game, now, quest_id, condition)


def open_quest(game: Game, now: int, prototype: int, wanted: QuestCompletionByStats) -> None:
    quest = next(quest for quest in game.world.quests() if quest.PrototypeId == prototype)
    game.data.QuestData.OpenedStates.append(QuestState(
        QuestId=quest.Id, PrototypeId=prototype, StateId=IN_PROGRESS, TimeOpened=now,
        Completions=[QuestCompletion(ByStats=wanted)]))
    game.refresh_client()
