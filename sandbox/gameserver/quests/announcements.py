"""Announcements of tournaments."""

from __future__ import annotations

from ..alliance.wars import opponent_in_round, possible_opponents
from ..game import Game
from ..records.quests import (
    CompetitorAllianceTeaserData, EventAllianceFilter, EventDateFilter, GlobalEvent, GlobalEventCategoryId,
    GlobalEventQuestData, GlobalEventStateId, GlobalEventTeaserData, TournamentTeaserData)
from .tournaments import is_for_flags, next_tournaments


def announced_events(game: Game) -> list[dict]:
    """Returns the tournaments of alliances that begin soon."""
    now = game.now
    return [game.translated(announcement_of(game, quest_id, time).data) for quest_id, time in next_tournaments(game)
            if time is not None and time > now]


def announcement_of(game: Game, quest_id: int, time: int) -> GlobalEvent:
    """Returns the announcement of a tournament that begins at this time, as the client shows it. For an alliance war,
    the announcement names the first opponent."""
    quest = game.world.quest(quest_id)
    # In the world file, each tournament is followed by itself with new dates. So next_quest() returns the state of the
    # coming run of this tournament, which is announced here.
    state = game.world.next_quest(quest_id, time)
    event = GlobalEvent(Id=quest_id, StateId=GlobalEventStateId.Active, CategoryId=GlobalEventCategoryId.Quest,
                        DateFilter=EventDateFilter(DateFrom=time, DateTo=state.TimeDeadline),
                        GlobalEventQuestData=GlobalEventQuestData(Quest=quest, UpcomingEventName=quest.Name))
    if is_for_flags(quest):
        event.AllianceFilter = EventAllianceFilter(MinAllianceCityLevel=1)
    if state.RoundData:
        league, others = possible_opponents(game, game.alliance.AllianceId)
        event.TeaserData = GlobalEventTeaserData(Round=state.RoundData, Tournament=TournamentTeaserData(
            AllianceLeague=league, CompetitorData=CompetitorAllianceTeaserData(
                CompetitorGroup=1, CompetitorAllianceId=opponent_in_round(others, 1))))
    return event
