"""Missions of the player's alliance. A mission asks all members to do the same for two days. Each step that they reach
together rewards every member. Their progress also counts for the alliance's achievements."""

from __future__ import annotations

from random import Random
from typing import Iterator

from ..game import LONGEST_AWAY_MS, Game
from ..mail.chat_rooms import News, announce
from ..market.item_boxes import add_items, item_type
from ..notes import alliance_note
from ..records.alliance import (
    Alliance, AllianceAchievement, AllianceAchievementData, AllianceMission, AllianceMissionData,
    AllianceMissionForUser)
from ..records.cities import MissionBonusObtainItem
from ..records.enums import MessageTypeId
from ..records.player import AllianceAchievementUserInfo, AllianceAchievementUserLevelInfo
from ..timed_events import TimedEvent, event_source
from ..times import DAY_MS, HOUR_MS, MINUTE_MS
from .money import win_resources
from .news import send_alliance_news

RUNNING, OVER, SEEN = 5, 9, 10  # states of a mission; SEEN means that the player has seen the result
RESULT_SHOWN_MS = 12 * HOUR_MS  # After this time, the result of a mission counts as seen.
LENGTH_MS = 2 * DAY_MS  # the duration of a mission
PAUSE_MS = 10 * MINUTE_MS  # the time between two updates of the progress
# The server simulates the progress of the other members. If this many average members are in the alliance during the
# whole mission, their progress is enough for its last step.
MEMBERS_FOR_LAST_STEP = 5
# The fields that count the player's progress for each type of mission. For example, missions of type 2 ask for won
# raids. The first field has all raids that the player has ever won. The second field has those that missions have
# already counted. The difference is new progress.
COUNTERS = {1: ("TroopsTrainedPowerPoints", "TroopsTrainedByUser"),
            2: ("RaidLocationsCompleted", "RaidLocationsCompletedByUser"),
            3: ("ResourcesRobbed", "ResourcesRobbedByUser")}
RAIDS = 2
RAIDERS = 2  # the achievement that counts raid locations
BONUS_EARNED = 2  # the state of an achievement's bonus that the player can take


@event_source
def missions(game: Game) -> Iterator[TimedEvent]:
    """Yields the next update of the progress of the alliance's mission if it is due. An update is due some minutes
    after the last one, and at the end of the mission."""
    alliance = game.alliance
    mission_data = alliance.AllianceData.MissionData
    is_member = game.data.AllianceData.AllianceId == alliance.AllianceId
    if is_member and mission_data and mission_data.Missions:
        mission = mission_data.Missions[-1]
        # `game.target` is the present time. If the mission has ended before it, update the mission as of its end.
        time = min(game.target, mission.DateTo)
        if time == mission.DateTo or time - last_update(mission_data) >= PAUSE_MS:
            yield time, update_mission


def last_update(mission_data: AllianceMissionData) -> int:
    return mission_data.MissionNormalizationTime or mission_data.Missions[-1].DateFrom


def update_mission(game: Game, now: int, is_joining: bool = False) -> None:
    """Adds what all members have done since the last update to the alliance's mission. When the alliance reaches a step
    of the mission, the player gets a chest. When the time of the mission is over, the next mission begins. If
    `is_joining` is true, the player has just joined the alliance, and gets no chests for steps that the other members
    have reached."""
    alliance = game.alliance
    data = alliance.AllianceData
    mission_data = data.MissionData
    mission = mission_data.Missions[-1]
    # After a long absence of the player, the other members act only in the last part of the absence, because it would
    # take too long to compute more. So they have made progress only since then.
    since = max(last_update(mission_data), game.target - LONGEST_AWAY_MS)
    mission_data.MissionNormalizationTime = now
    count_progress(game, mission, since, now)
    steps = steps_of(game, mission)
    for step in range(mission.LastCompletedStep + 1, len(steps) + 1):
        if mission.Value >= steps[step - 1]:
            reward_step(game, mission, step, now, is_joining)
    if now >= mission.DateTo:
        mission.MissionState = OVER
        mission_progress_of(game, alliance.AllianceId, mission.Id).State = OVER
        begin_mission(game, mission_data, now)
        game.refresh_client()
    hide_old_results(game, mission_data, now)
    data.Revision += 1


def hide_old_results(game: Game, mission_data: AllianceMissionData, now: int) -> None:
    """Marks the results of missions as seen some hours after their end. The client doesn't show the running mission
    before the player has seen the result of the last one."""
    for mission in mission_data.Missions:
        if mission.DateTo + RESULT_SHOWN_MS <= now:
            progress = mission_progress_of(game, game.alliance.AllianceId, mission.Id)
            if progress.State != SEEN:
                progress.State = SEEN
                game.refresh_client()


def count_progress(game: Game, mission: AllianceMission, since: int, now: int) -> None:
    """Adds what all members have done between `since` and `now` to the alliance's mission. Also adds their won raids to
    the alliance's achievement for raids."""
    last_step = steps_of(game, mission)[-1]
    done_by_player = {kind: record_own_progress(game, kind) for kind in COUNTERS}
    add_progress(mission, game.user.Id, done_by_player[mission.StatsType])
    members = game.alliance.AllianceData.MembershipData.Members
    others = [member.UserId for member in members if member.UserId != game.user.Id]
    for user_id in others:
        diligence = Random(f"{mission.Id}/{user_id}").uniform(0.2, 1.8)  # The average is 1.
        add_progress(mission, user_id, done_by_another(int(last_step * diligence), since, now))
    # The alliance has an achievement for won raids. It counts raids even if the present mission is about something
    # else.
    raids_per_member = done_by_another(steps_for(game, RAIDS, mission.GroupId)[-1], since, now)
    count_raids(game, int(done_by_player[RAIDS]) + raids_per_member * len(others))


def steps_of(game: Game, mission: AllianceMission) -> list[int]:
    return steps_for(game, mission.StatsType, mission.GroupId)


def steps_for(game: Game, kind: int, group: int) -> list[int]:
    """Returns the values that reach the steps of a mission."""
    return game.configuration.data.AllianceData.MissionGroups.get(group).MissionStepsByStatsType.get(kind).raw


def done_by_another(last_step: int, since: int, now: int) -> int:
    """Returns how much another member has done in this time. MEMBERS_FOR_LAST_STEP such members reach `last_step`
    together during a mission. The sum doesn't depend on how often this is called."""
    first, last = (last_step * time // (LENGTH_MS * MEMBERS_FOR_LAST_STEP) for time in (since, now))
    return max(last - first, 0)


def record_own_progress(game: Game, kind: int) -> float:
    """Returns how much the player has done since the last call, for missions of the type `kind`. Then stores the
    player's total, so that the next call counts only what is new."""
    total_name, counted_name = COUNTERS[kind]
    total = getattr(game.data.AllianceData, total_name)
    data = game.alliance.AllianceData
    if data.AchievementData is None:
        data.AchievementData = AllianceAchievementData(AchievementLevelsEnabled=True, Achievements=[])
    counted_by_user = getattr(data.AchievementData, counted_name)
    already_counted = counted_by_user.get(game.user.Id, 0)
    counted_by_user[game.user.Id] = total
    return max(total - already_counted, 0)


def skip_former_progress(game: Game) -> None:
    """Skips what the player did before joining, because it doesn't count for this alliance."""
    for kind in COUNTERS:
        record_own_progress(game, kind)


def count_raids(game: Game, number: int) -> None:
    """Adds `number` won raids to the alliance's achievement for raids. If this raises the level of the achievement, the
    player gets a message and can collect a bonus, and the new level is announced to all players."""
    alliance = game.alliance
    kind = game.configuration.data.AllianceData.AchievementTypes.find(TypeId=RAIDERS)
    if kind is None or not number:
        return
    achievement = alliance.AllianceData.AchievementData.Achievements.find(TypeId=RAIDERS)
    if achievement is None:
        achievement = AllianceAchievement(TypeId=RAIDERS, Value=0, Level=0)
        alliance.AllianceData.AchievementData.Achievements.append(achievement)
    achievement.Value += number
    while achievement.Level < len(kind.LevelInfos) and achievement.Value >= kind.LevelInfos[achievement.Level].Value:
        achievement.Level += 1
        show_achievements(game, alliance)
        send_alliance_news(game, alliance.AllianceId, MessageTypeId.AllianceAchievementCompleted, game.now,
                           AllianceAchievementTypeId=RAIDERS, AllianceAchievementLevel=achievement.Level)
        announce(game, News.AchievementReached, AllianceNameA=alliance.Name, AchievementTypeId=RAIDERS,
                 AchievementLevel=achievement.Level)
        earn_raids_bonus(game, achievement.Level)
        game.refresh_client()


def update_achievement_levels(game: Game) -> None:
    """Copies the levels of the alliance's achievements to the player's own records. The levels make the troops of the
    members stronger, so a player without an alliance has none."""
    is_member = game.data.AllianceData.AllianceId is not None
    achievement_data = game.alliance.AllianceData.AchievementData if is_member else None
    levels = {each.TypeId: each.Level for each in achievement_data.Achievements} if achievement_data else {}
    records = game.data.StatsData.AllianceAchievementsExtended
    for type_id in levels:
        if records.find(TypeId=type_id) is None:
            records.append(AllianceAchievementUserInfo(TypeId=type_id, LevelsInfo={}))
    for record in records:
        record.ActiveLevel = levels.get(record.TypeId)


def earn_raids_bonus(game: Game, level: int) -> None:
    """Lets the player collect the bonus for a new level of the alliance's achievement for raids. Each level gives its
    bonus only once, so a player who has reached it in another alliance gets nothing."""
    update_achievement_levels(game)
    alliance_id = game.alliance.AllianceId
    own_achievement = game.data.StatsData.AllianceAchievementsExtended.find(TypeId=RAIDERS)
    if level not in own_achievement.LevelsInfo:
        own_achievement.LevelsInfo[level] = AllianceAchievementUserLevelInfo(
            BonusState=BONUS_EARNED, AppendAllianceId=alliance_id, CompletedAllianceId=alliance_id)


def show_achievements(game: Game, alliance: Alliance) -> None:
    """Copies the levels of the alliance's achievements to the public data of the alliance, which all players can
    see."""
    achievement_data = alliance.AllianceData.AchievementData
    level_by_type = {each.TypeId: each.Level for each in achievement_data.Achievements} if achievement_data else {}
    # The public data has only a list of levels. The first level belongs to the achievement of type 1, and so on.
    levels = [level_by_type.get(type_id, 0) for type_id in range(1, max(level_by_type, default=0) + 1)]
    public_data = alliance_note(game, alliance.AllianceId)
    if public_data is not None and list(public_data.CompletedAchievementLevels) != levels:
        public_data.CompletedAchievementLevels = levels
        public_data.Revision += 1
        game.save_soon()


def add_progress(mission: AllianceMission, user_id: int, amount: float) -> None:
    mission.Value += amount
    mission.ValueByUser[user_id] = mission.ValueByUser.get(user_id, 0) + amount


def reward_step(game: Game, mission: AllianceMission, step: int, now: int, is_joining: bool) -> None:
    """Completes a step of the alliance's mission. The player gets the chest for this step, unless they are just
    joining. The alliance gets the resources for it. The player gets chests from only one mission at a time, even
    after joining another alliance. Otherwise, the player could go from alliance to alliance and get the chests of each
    one by training a few troops."""
    mission.LastCompletedStep = step
    mission_progress_of(game, game.data.AllianceData.AllianceId, mission.Id).LastCompletedStep = step
    mission.StepsCompleteTimes[step - 1] = now
    chests = game.configuration.data.AllianceData.MissionItemIdByStep
    market = game.configuration.data.BlackMarketData
    chest = chests[min(step, len(chests)) - 1]  # Further steps have the last chest.
    is_paid_mission = mission.DateTo == game.state.PaidUntil
    if not is_joining and (is_paid_mission or mission.DateFrom >= game.state.PaidUntil):
        game.state.PaidUntil = mission.DateTo
        add_items(game, item_type(game, chest))
    win_resources(game, market.StaticBonusPacks.get(chest),
                  MissionBonusObtain=MissionBonusObtainItem(MissionStatsType=mission.StatsType))
    game.refresh_client()


def mission_progress_of(game: Game, alliance_id: int, mission_id: int) -> AllianceMissionForUser:
    """Returns the player's own record of an alliance's mission, which has its last completed step and its state.
    Creates it if it doesn't exist."""
    records = game.data.AllianceData.AllianceMissions
    progress = records.find(AllianceId=alliance_id, MissionId=mission_id)
    if progress is None:
        progress = AllianceMissionForUser(AllianceId=alliance_id, MissionId=mission_id, State=RUNNING,
                                          LastCompletedStep=0)
        records.append(progress)
    return progress


def begin_mission(game: Game, mission_data: AllianceMissionData, now: int) -> None:
    """Begins the next mission of an alliance. The types of missions (`kinds`) take turns. The alliance also keeps the
    records of its last two missions."""
    steps_by_kind = game.configuration.data.AllianceData.MissionGroups.get(0).MissionStepsByStatsType
    kinds = sorted(kind for kind, _ in steps_by_kind.items())
    former = list(mission_data.Missions)[-2:]
    next_kind = kinds[0]
    if former:
        next_kind = kinds[(kinds.index(former[-1].StatsType) + 1) % len(kinds)]
    mission_data.Missions = [*former, AllianceMission(
        Id=mission_data.CurrentMissionId, MissionState=RUNNING, StatsType=next_kind, GroupId=0, DateFrom=now,
        DateTo=now + LENGTH_MS, Value=0, ValueByUser={}, LastCompletedStep=0)]
    mission_data.CurrentMissionId += 1
