"""Missions of the player's alliance: for two days all members do the same, and each step that they reach together pays
every member."""

from __future__ import annotations

from .game import Game
from .item_boxes import item_type, receive
from .records.alliance import AllianceAchievementData, AllianceMission, AllianceMissionData, AllianceMissionForUser
from .times import DAY_MS, SECOND_MS

RUNNING, OVER = 5, 9
LENGTH_MS, PAUSE_MS = 2 * DAY_MS, 600 * SECOND_MS
# So many reach the last step.
MEMBERS_FOR_ALL = 5
# What members are counted for, and where the alliance notes how much of that it has counted.
COUNTERS = {1: ("TroopsTrainedPowerPoints", "TroopsTrainedByUser"),
            2: ("RaidLocationsCompleted", "RaidLocationsCompletedByUser"), 3: ("ResourcesRobbed", "ResourcesRobbedByUser")}


def go_on(game: Game) -> None:
    """Members are counted when somebody looks at the alliance."""
    alliance, now = game.alliance, game.data.NormalizationTime
    data = alliance.AllianceData
    held = data.MissionData if game.data.AllianceData.AllianceId == alliance.AllianceId else None
    if not held or not held.Missions:
        return
    mission = held.Missions[-1]
    passed = now - (held.MissionNormalizationTime or mission.DateFrom)
    if passed < PAUSE_MS:
        return
    held.MissionNormalizationTime, steps = now, steps_of(game, mission)
    add(mission, game.user.Id, uncounted(game, mission.StatsType))
    for member in data.MembershipData.Members:
        if member.UserId != game.user.Id:
            add(mission, member.UserId, steps[-1] * passed // (LENGTH_MS * MEMBERS_FOR_ALL))
    for step in range(mission.LastCompletedStep + 1, len(steps) + 1):
        if mission.Value >= steps[step - 1]:
            reach(game, mission, step, now)
    if now >= mission.DateTo:
        mission.MissionState = OVER
        own_view(game, alliance.AllianceId, mission.Id).State = OVER
        begin(game, held, now)
        game.raise_revision()
    data.Revision += 1


def steps_of(game: Game, mission: AllianceMission) -> list[int]:
    groups = game.configuration.data.AllianceData.MissionGroups
    return groups.get(mission.GroupId).MissionStepsByStatsType.get(mission.StatsType).raw


def uncounted(game: Game, kind: int) -> float:
    """What the player has done since the last time."""
    name, counted = COUNTERS[kind]
    done = getattr(game.data.AllianceData, name)
    data = game.alliance.AllianceData
    if data.AchievementData is None:
        data.AchievementData = AllianceAchievementData(AchievementLevelsEnabled=True, Achievements=[])
    held = getattr(data.AchievementData, counted)
    before = held.get(game.user.Id, 0)
    held[game.user.Id] = done
    return max(done - before, 0)


def add(mission: AllianceMission, user_id: int, amount: float) -> None:
    mission.Value += amount
    mission.ValueByUser[user_id] = mission.ValueByUser.get(user_id, 0) + amount


def reach(game: Game, mission: AllianceMission, step: int, now: int) -> None:
    mission.LastCompletedStep = step
    own_view(game, game.data.AllianceData.AllianceId, mission.Id).LastCompletedStep = step
    mission.StepsCompleteTimes[step] = now
    items = game.configuration.data.AllianceData.MissionItemIdByStep
    receive(game, item_type(game, items[min(step, len(items)) - 1]))
    game.raise_revision()


def own_view(game: Game, alliance_id: int, mission_id: int) -> AllianceMissionForUser:
    """What the player has seen of it."""
    seen = game.data.AllianceData.AllianceMissions
    held = seen.find(AllianceId=alliance_id, MissionId=mission_id)
    if held is None:
        held = AllianceMissionForUser(AllianceId=alliance_id, MissionId=mission_id, State=RUNNING, LastCompletedStep=0)
        seen.append(held)
    return held


def begin(game: Game, held: AllianceMissionData, now: int) -> None:
    """The next one counts something else."""
    kinds = sorted(kind for kind, _ in
                   game.configuration.data.AllianceData.MissionGroups.get(0).MissionStepsByStatsType.items())
    former = list(held.Missions)[-2:]
    kind = kinds[(kinds.index(former[-1].StatsType) + 1) % len(kinds)] if former else kinds[0]
    uncounted(game, kind)  # only what is done from now on
    held.Missions = [*former, AllianceMission(
        Id=held.CurrentMisssionId, MissionState=RUNNING, StatsType=kind, GroupId=0, DateFrom=now, DateTo=now + LENGTH_MS,
        Value=0, ValueByUser={}, LastCompletedStep=0)]
    held.CurrentMisssionId += 1
