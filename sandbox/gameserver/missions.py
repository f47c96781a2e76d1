"""Missions of the player's alliance: for two days all members do the same, and each step that they reach together pays
every member who took part."""

from __future__ import annotations

from typing import Any

from .game import Game
from .item_boxes import item_type, receive
from .times import DAY_MS, SECOND_MS

RUNNING, OVER = 5, 9
LENGTH_MS, PAUSE_MS = 2 * DAY_MS, 600 * SECOND_MS
# So many reach the last step.
MEMBERS_FOR_ALL = 5
# What members are counted for, and where the alliance notes how much of that it has counted.
COUNTERS = {1: ("TroopsTrainedPowerPoints", "tu"), 2: ("RaidLocationsCompleted", "lu"), 3: ("ResourcesRobbed", "ru")}


def go_on(game: Game) -> None:
    """Members are counted when somebody looks at the alliance."""
    alliance, now = game.state["alliance"], game.data.NormalizationTime
    held = alliance["d"].get("k") if game.data.AllianceData.AllianceId == alliance["i"] else None
    if not held or not held["m"]:
        return
    mission, passed = held["m"][-1], now - held.get("t", held["m"][-1]["f"])
    if passed < PAUSE_MS:
        return
    held["t"], steps = now, steps_of(game, mission)
    add(mission, game.user.Id, uncounted(game, mission["s"]))
    for member in alliance["d"]["m"]["m"]:
        if member["u"] != game.user.Id:
            add(mission, member["u"], steps[-1] * passed // (LENGTH_MS * MEMBERS_FOR_ALL))
    for step in range(mission.get("l", 0) + 1, len(steps) + 1):
        if mission["v"] >= steps[step - 1]:
            reach(game, mission, step, now)
    if now >= mission["t"]:
        mission["a"] = OVER
        own_view(game, alliance["i"], mission["i"])["s"] = OVER
        begin(game, held, now)
        game.raise_revision()
    alliance["d"]["r"] += 1


def steps_of(game: Game, mission: dict[str, Any]) -> list[int]:
    return game.configuration.data.AllianceData.MissionGroups.raw[str(mission["g"])]["i"][str(mission["s"])]


def uncounted(game: Game, kind: int) -> float:
    """What the player has done since the last time."""
    name, counted = COUNTERS[kind]
    done = getattr(game.data.AllianceData, name)
    held = game.state["alliance"]["d"].setdefault("h", {"l": 1, "a": []}).setdefault(counted, {})
    before = held.get(str(game.user.Id), 0)
    held[str(game.user.Id)] = done
    return max(done - before, 0)


def add(mission: dict[str, Any], user_id: int, amount: float) -> None:
    mission["v"] += amount
    mission["u"][str(user_id)] = mission["u"].get(str(user_id), 0) + amount


def reach(game: Game, mission: dict[str, Any], step: int, now: int) -> None:
    mission["l"] = own_view(game, game.data.AllianceData.AllianceId, mission["i"])["l"] = step
    mission.setdefault("c", {})[str(step)] = now
    items = game.configuration.data.AllianceData.MissionItemIdByStep
    if mission["u"].get(str(game.user.Id)):
        receive(game, item_type(game, items[min(step, len(items)) - 1]))
    game.raise_revision()


def own_view(game: Game, alliance_id: int, mission_id: int) -> dict[str, Any]:
    """What the player has seen of it."""
    own = game.data.AllianceData
    held = next((each for each in own.AllianceMissions.raw
                 if (each["a"], each["m"]) == (alliance_id, mission_id)), None)
    if held is None:
        held = {"a": alliance_id, "m": mission_id, "s": RUNNING, "l": 0}
        own.AllianceMissions.append(held)
    return held


def begin(game: Game, held: dict[str, Any], now: int) -> None:
    """The next one counts something else."""
    kinds = sorted(map(int, game.configuration.data.AllianceData.MissionGroups.raw["0"]["i"]))
    kind = kinds[(kinds.index(held["m"][-1]["s"]) + 1) % len(kinds)] if held["m"] else kinds[0]
    uncounted(game, kind)  # only what is done from now on
    held["m"] = [*held["m"][-2:], {"i": held["c"], "a": RUNNING, "s": kind, "g": 0, "f": now, "t": now + LENGTH_MS,
                                   "v": 0, "u": {}, "l": 0}]
    held["c"] += 1
