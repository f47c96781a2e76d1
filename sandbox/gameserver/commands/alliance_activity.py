"""The share of members who play each day, the bonus for it, and what the player has seen of the alliance's missions."""

from __future__ import annotations

from typing import Iterator

from ..alliance.alliances import own_alliance, record_activities
from ..alliance.missions import mission_progress_of
from ..errors import OBJECT_NOT_FOUND, UNKNOWN, Refusal
from ..game import Game
from ..quests.rewards import give_prize
from ..records.alliance import (
    AllianceActivityDayHistory, GiveAllianceActivityBonusInput, UserAllianceActivityData, UserAllianceMissionStateInput)
from ..timed_events import TimedEvent, event_source
from ..times import DAY_MS
from .registry import action, query

DAYS_KEPT = 30  # the number of days in the history of the activity


@event_source
def activity_days(game: Game) -> Iterator[TimedEvent]:
    """Yields the time at which the alliance begins to count its active members for a new day."""
    if game.data.AllianceData.AllianceId is None:
        return
    activity = own_alliance(game).AllianceData.ActivityData
    if activity and activity.Histories:
        yield activity.Histories[-1].Date + DAY_MS, begin_activity_day


def begin_activity_day(game: Game, now: int) -> None:
    """Closes yesterday's entry in the history of the members' activity, and adds one for the new day. This happens at
    midnight."""
    record_activities(game, now)
    alliance = own_alliance(game).AllianceData
    history = list(alliance.ActivityData.Histories)
    size = len(alliance.MembershipData.Members)
    # The history has no entry for the new day yet, so its last entry is yesterday's.
    history[-1].Closed = True
    history[-1].AllianceSize = size
    history.append(AllianceActivityDayHistory(Date=history[-1].Date + DAY_MS, AllianceSize=size))
    alliance.ActivityData.Histories = history[-DAYS_KEPT:]
    alliance.Revision += 1


@action("AllianceActivityManager.GiveBonus", GiveAllianceActivityBonusInput)
def give_activity_bonus(game: Game, sent: GiveAllianceActivityBonusInput) -> None:
    """Gives the player the best bonus that the alliance has earned yesterday, because many members were active. Each
    member can get this bonus once, and only today."""
    activity = own_alliance(game).AllianceData.ActivityData
    day = sent.BonusFromDay
    yesterday = game.now // DAY_MS * DAY_MS - DAY_MS
    if not day or day.Date != yesterday or not activity or day not in activity.Histories:
        raise Refusal(OBJECT_NOT_FOUND, "No active awards found.")
    last_rewarded_day = (game.data.AllianceData.ActivityData or UserAllianceActivityData()).LastActivatedBonusFromDay
    if last_rewarded_day and last_rewarded_day.Date >= yesterday:
        raise Refusal(UNKNOWN, "Reward has already been claimed.")
    earned = [bonus for bonus in game.configuration.data.AllianceActivity.BonusInfos
              if bonus.RequiredActivityPercent <= day.ActivityPercent
              and bonus.RequiredAllianceSize <= day.AllianceSize]
    if not earned:
        raise Refusal(OBJECT_NOT_FOUND, "No active awards found.")
    best = max(earned, key=lambda bonus: (bonus.RequiredActivityPercent, bonus.RequiredAllianceSize))
    give_prize(game, best.Prize)
    game.data.AllianceData.ActivityData = UserAllianceActivityData(LastActivatedBonusFromDay=day)


@query("AllianceMission.SetUserAllianceMissionState", UserAllianceMissionStateInput)
def record_mission_state(game: Game, sent: UserAllianceMissionStateInput) -> None:
    mission_progress_of(game, sent.AllianceId, sent.MissionId).State = sent.State
    game.save_soon()
