"""Generals: how they grow, and how they fight monsters."""

from __future__ import annotations

from typing import Any

from .configuration import amounts
from .economy import give
from .game import Game
from .mailbox import add_message
from .map_pattern import free_place
from .marches import go_home, home
from .records.common import Resources
from .records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId
from .records.player import Message, MessageBody, Unit
from .times import HOUR_MS

REVIVAL_MS = HOUR_MS
BLOW, BLOW_PER_RANK, BLOW_PER_LEVEL = 30, 25, 5


def rules(game: Game) -> dict[str, Any]:
    return game.configuration.data.GeneralsData or {}


def levels_of(game: Game, general: dict[str, Any]) -> dict[str, Any]:
    """By level, each with the experience that leads to the next one."""
    found = rules(game)
    group = found["l"][str(general["t"])]
    return found["r"][str(group)][str(general["r"])][str(general["k"])]


def max_level(game: Game, general: dict[str, Any]) -> int:
    return sum(bool(general.get("a")) or not level.get("w") for level in levels_of(game, general).values())


def add_experience(game: Game, general: dict[str, Any], experience: float) -> None:
    most, levels = max_level(game, general), levels_of(game, general)
    general["x"] = general.get("x", 0) + experience
    while general["l"] < most:
        needed = levels[str(general["l"])]["e"]
        if general["x"] < needed:
            return
        general["x"] -= needed
        general["l"] += 1
    general["x"] = 0
    if game.has_feature("topazes_on_grl_lvlup"):
        give(game, amounts(Resources(rules(game)["p"][str(general["k"])].get("l", {}))))


def regain_energy(game: Game, start: int, end: int) -> None:
    """For attacks on monsters."""
    held, found = game.data.MonstersData, game.configuration.data.MonsterData
    if held and found and held["e"] < found["e"]:
        held["e"] = min(held["e"] + found["m"] * ((end - start) / HOUR_MS), float(found["e"]))


def fight_monster(game: Game, unit: Unit, time: int) -> None:
    """The general strikes once. A monster that bears it strikes back, and he needs an hour to recover."""
    held, chosen = game.data.MonstersData, unit.TroopsPayload.GeneralsSquad["g"][0]
    monster = next((each for each in held["m"] if each["i"] == unit.TargetUserId and each["h"] > 0), None)
    general = next((each for each in game.data.GeneralsData["g"] if each["i"] == chosen), None)
    go_home(unit, time)
    if monster is None or general is None:
        return
    before, level = monster["h"], game.configuration.data.MonsterData["l"][monster["l"] - 1]
    snapshot = dict(general)
    monster["h"] = max(before - BLOW - BLOW_PER_RANK * general["k"] - BLOW_PER_LEVEL * general["l"], 0)
    is_dead, gained = monster["h"] == 0, level["e"] * (before - monster["h"]) / level["h"]
    add_experience(game, general, gained)
    if is_dead:
        replace(game, monster)
    else:
        general.update({"o": time, "f": time, "d": time + REVIVAL_MS})
    result = {"g": snapshot, "c": 0, "m": monster["i"], "t": monster["t"], "l": monster["l"], "h": before,
              "s": monster["h"], "d": {"e": gained, "p": 0}}
    report = {"t": time, "s": monster["i"], "h": int(MapObjectTypeId.GeneralMonster), "a": game.user.Id, "d": 0,
              "o": int(MarchOrderId.GeneralMonsterAttack), "w": int(is_dead), "mr": result}
    add_message(game, Message(Body=MessageBody(TypeId=MessageTypeId.BattleResult, Time=time, BattleResult=report)))


def replace(game: Game, monster: dict[str, Any]) -> None:
    """A stronger one comes for each that is killed."""
    held, levels = game.data.MonstersData, game.configuration.data.MonsterData["l"]
    held["h"] = max(held.get("h", 0), monster["l"])
    held["m"] = [each for each in held["m"] if each is not monster]
    held["l"] = held.get("l", 0) + 1
    level, (x, y) = min(monster["l"] + 1, len(levels)), free_place(game, home(game), raid=True)
    held["m"].append({"i": held["l"], "l": level, "h": levels[level - 1]["h"], "p": {"x": x, "y": y},
                      "t": 1 + held["l"] % len(game.configuration.data.MonsterData["v"])})
