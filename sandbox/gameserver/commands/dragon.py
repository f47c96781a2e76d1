"""The dragon: his monster, what he learns, and what he does for a while. Only what he brings at once
has an effect on the rest of the game."""

from __future__ import annotations

import json
from typing import Any

from ..configuration import amounts
from ..economy import charge, give
from ..errors import (
    CANNOT_BUY_HITS, NOT_ENOUGH_RESOURCES, NOTHING_TO_CANCEL, OBJECT_NOT_FOUND,
    OBJECT_TYPE_NOT_FOUND, Refusal)
from ..game import Game
from ..prices import gold
from ..records.common import Resources
from ..records.heroes import (
    AbilityInput, ImproveAbilityInput, RenameDragonInput, SaveAbilitiesInput)
from ..times import DAY_MS, HOUR_MS, SECOND_MS
from .alliance_help import forget_work
from .registry import action

GEMS = ("j", "r", "o")
TROOPS_AT_ONCE, MONEY_AT_ONCE, TITANITE_AT_ONCE, URANIUM_AT_ONCE = 16, 17, 18, 19
RESOURCE_OF = {MONEY_AT_ONCE: "m", TITANITE_AT_ONCE: "t", URANIUM_AT_ONCE: "u"}
HITS = ((20, 6), (0, 0), (40, 14), (20, 6), (20, 6))
USUAL = {"u": 6, "t": 3, "a": 1, "n": 100, "x": 0.75, "l": 50, "w": 300}


def setting(game: Game, name: str) -> float:
    return json.loads(game.setting("ds:") or "{}").get(name, USUAL[name])


def owned(game: Game) -> dict[str, Any]:
    if not game.data.DragonData:
        raise Refusal(OBJECT_NOT_FOUND, "The player has no dragon")
    return game.data.DragonData


def level_info(game: Game, type_id: int, level: int) -> dict[str, Any]:
    kinds = (game.configuration.data.DragonAbilitiesData or {}).get("s", [])
    levels = next((kind["l"] for kind in kinds if kind["i"] == type_id), [])
    if not 1 <= level <= len(levels):
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "There is no such level of an ability")
    return levels[level - 1]


def learned(dragon: dict[str, Any], type_id: int) -> dict[str, Any] | None:
    return next((each for each in dragon["a"] if each["t"] == type_id), None)


def pay(game: Game, dragon: dict[str, Any], price: dict[str, Any]) -> None:
    """Takes gems, points and resources, or refuses before anything has changed."""
    gems, points = price.get("d", {}), price.get("p", 0)
    if dragon.get("p", 0) < points or any(dragon["d"].get(gem, 0) < gems.get(gem, 0) for gem in GEMS):
        raise Refusal(NOT_ENOUGH_RESOURCES, "The dragon has too little")
    charge(game, amounts(Resources(price.get("r", {}))))
    dragon["p"] = dragon.get("p", 0) - points
    for gem in gems:
        dragon["d"][gem] = dragon["d"].get(gem, 0) - gems[gem]


@action("Dragon.ImproveAbility", ImproveAbilityInput)
def improve(game: Game, sent: ImproveAbilityInput) -> dict[str, Any]:
    dragon = owned(game)
    found = learned(dragon, sent.AbilityTypeId)
    info = level_info(game, sent.AbilityTypeId, (found["c"].get("l", 0) if found else 0) + 1)
    pay(game, dragon, info.get("i", {}))
    if found is None:
        found = {"t": sent.AbilityTypeId, "c": {"l": 0}}
        dragon["a"].append(found)
    now = game.data.NormalizationTime
    length = 0 if sent.Instant else int(info.get("s", 0) * SECOND_MS)
    found["c"] |= {"s": now, "f": now + length}
    return {"s": found}


@action("Dragon.CancelImproveAbility", AbilityInput)
def cancel(game: Game, sent: AbilityInput) -> dict[str, Any]:
    dragon = owned(game)
    found = learned(dragon, sent.AbilityTypeId)
    if found is None or "s" not in found["c"]:
        raise Refusal(NOTHING_TO_CANCEL, "Nothing is researched")
    price = level_info(game, sent.AbilityTypeId, found["c"].get("l", 0) + 1).get("i", {})
    del found["c"]["s"], found["c"]["f"]
    if not found["c"].get("l"):
        dragon["a"].remove(found)
    forget_work(game, sent.AbilityTypeId, sent.AbilityTypeId)
    dragon["p"] = dragon.get("p", 0) + price.get("p", 0)
    for gem, amount in price.get("d", {}).items():
        dragon["d"][gem] = dragon["d"].get(gem, 0) + amount
    give(game, amounts(Resources(price.get("r", {}))))
    return {"c": 0, "o": price}


@action("Dragon.SaveAbilities", SaveAbilitiesInput)
def choose(game: Game, sent: SaveAbilitiesInput) -> None:
    dragon = owned(game)
    if any(not (learned(dragon, type_id) or {"c": {}})["c"].get("l") for type_id in sent.AbilitiesIds):
        raise Refusal(OBJECT_NOT_FOUND, "The dragon hasn't learned that")
    dragon["q"] = {str(type_id): type_id for type_id in sent.AbilitiesIds}


@action("Dragon.ActivateAbilities")
def activate(game: Game) -> dict[str, Any]:
    dragon = owned(game)
    price: dict[str, float] = {}
    resources: dict[str, float] = {}
    troops: dict[str, int] = {}
    levels = {}
    for type_id in dragon.get("q", {}):
        level = learned(dragon, int(type_id))["c"]["l"]
        levels[type_id] = level
        info = level_info(game, int(type_id), level)
        for gem, amount in info.get("a", {}).items():
            price[gem] = price.get(gem, 0) + amount
        effect = next(kind["e"] for kind in game.configuration.data.DragonAbilitiesData["s"]
                      if kind["i"] == int(type_id))
        bonus = info.get("b", {})
        if effect in RESOURCE_OF:
            resources[RESOURCE_OF[effect]] = bonus["v"]
        elif effect == TROOPS_AT_ONCE:
            troops |= bonus["t"]["t"]
    pay(game, dragon, {"d": price})
    dragon["q"] = levels
    now, period = game.data.NormalizationTime, int(setting(game, "a") * HOUR_MS)
    is_another_day = "t" in dragon and (dragon["t"] - period) // DAY_MS != now // DAY_MS
    dragon["c"] = 1 if is_another_day else dragon.get("c", 0) + 1
    dragon["t"] = now + period
    give(game, amounts(Resources(resources)))
    home = game.data.TroopsData.Troops.CountByType
    for kind, count in troops.items():
        home[int(kind)] = home.get(int(kind), 0) + count
    return {"s": [], "t": {"t": troops}, "r": resources}


@action("RenameDragon", RenameDragonInput)
def rename(game: Game, sent: RenameDragonInput) -> None:
    dragon = owned(game)
    if dragon.get("l", 0) > 0:
        charge(game, gold(setting(game, "l")))
    dragon |= {"n": sent.Name, "l": dragon.get("l", 0) + 1}


@action("Dragon.BuyHits")
def buy_hits(game: Game) -> None:
    dragon = owned(game)
    if dragon.get("h", 0) > 0:
        raise Refusal(CANNOT_BUY_HITS, "There are hits left")
    charge(game, gold(setting(game, "w")))
    dragon["h"] = int(setting(game, "u"))
    dragon.pop("j", None)


@action("Dragon.RefreshMonster")
def refresh_monster(game: Game) -> dict[str, Any]:
    dragon, now = owned(game), game.data.NormalizationTime
    if dragon.get("h", 0) < 1:
        dragon.setdefault("j", now + int(setting(game, "t") * HOUR_MS))
        if dragon["j"] <= now:
            del dragon["j"]
            dragon["h"] = int(setting(game, "u"))
    if dragon.get("e", now) // DAY_MS != now // DAY_MS:
        dragon["f"] = 0
    answer = {"m": dragon["w"], "j": dragon.get("j")}
    if all(hit.get("u") for hit in dragon["o"]):
        dragon["p"] = dragon.get("p", 0) + dragon["g"] * setting(game, "x")
        dragon |= {"g": setting(game, "n"), "e": now, "f": dragon.get("f", 0) + 1, "w": dragon["w"] % 3 + 1,
                   "o": [{"d": damage, "p": points} for damage, points in HITS]}
        answer |= {"m": dragon["w"], "s": dragon["o"]}
    return answer
