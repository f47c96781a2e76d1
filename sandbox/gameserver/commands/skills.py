"""The hero's skills, and the player's wisdom."""

from __future__ import annotations

from math import floor
from typing import Any

from ..bonuses import in_progress, update_bonuses
from ..configuration import amounts, level_of, resources_of
from ..economy import charge
from ..errors import (
    CANNOT_USE_ITEM, NOT_ENOUGH_SKILL_POINTS, OBJECT_TYPE_NOT_FOUND, SKILL_IN_PROGRESS, SKILL_NOT_FOUND,
    SKILL_OF_MAX_LEVEL, WISDOM_TOO_LOW, WRONG_SKILL_POINTS, Refusal)
from ..game import Game
from ..item_boxes import take
from ..records.common import Resources
from ..records.heroes import DiscardPointsInput, ImproveSkillInput, WisdomSkillInput
from ..records.market import UserBmiData
from ..records.player import ConstructionObjInfo, Skill, UserSkillData
from ..times import SECOND_MS, whole_second
from .registry import action

FORGETTING = 1500
LAST_FREE_LEVEL = 2


def owned(game: Game) -> UserSkillData:
    if game.data.SkillData is None:
        raise Refusal(SKILL_NOT_FOUND, "The player has no skills")
    return game.data.SkillData


def levels(game: Game, type_id: int) -> list[dict[str, Any]]:
    for kind in (game.configuration.data.SkillData or {}).get("s", []):
        if kind["i"] == type_id:
            return kind["l"]
    raise Refusal(OBJECT_TYPE_NOT_FOUND, "Invalid skill type")


@action("ImproveSkill", ImproveSkillInput)
def improve(game: Game, sent: ImproveSkillInput) -> dict[str, Any]:
    skills, rules = owned(game), levels(game, sent.SkillTypeId)
    if skills.SkillPoints < 1:
        raise Refusal(NOT_ENOUGH_SKILL_POINTS, "Not enough skill points to improve skill")
    if any(map(in_progress, skills.Skills)):
        raise Refusal(SKILL_IN_PROGRESS, "Skill improvement already in progress")
    skill = skills.Skills.find(TypeId=sent.SkillTypeId)
    level = level_of(skill) if skill else 0
    if level >= len(rules):
        raise Refusal(SKILL_OF_MAX_LEVEL, "Skill maximum level reached")
    if skill is None:
        skill = Skill(TypeId=sent.SkillTypeId, ConstructionInfo=ConstructionObjInfo(Level=0))
        skills.Skills.append(skill)
    skills.SkillPoints -= 1
    work = skill.ConstructionInfo
    work.ConstructionStartTime = game.data.NormalizationTime
    work.ConstructionFinishTime = whole_second(work.ConstructionStartTime + int(rules[level]["t"] * SECOND_MS))
    return {"s": skill.data}


def forget(game: Game, sent: DiscardPointsInput, pay: Any) -> Any:
    """Points go back from the skills to where they came from, once they are paid for."""
    skills, chosen = owned(game), sent.PointsBySkillTypeId.items()
    for type_id, points in chosen:
        skill = skills.Skills.find(TypeId=type_id)
        if skill is None or in_progress(skill) or not 1 <= points <= level_of(skill):
            raise Refusal(WRONG_SKILL_POINTS, "Wrong points amount to discard passed")
    if not chosen:
        raise Refusal(WRONG_SKILL_POINTS, "Empty discard list sent")
    paid = pay(skills.PointDiscardsCount)
    for type_id, points in chosen:
        skills.Skills.find(TypeId=type_id).ConstructionInfo.Level -= points
        skills.SkillPoints += points
    skills.PointDiscardsCount += 1
    update_bonuses(game, game.data.NormalizationTime)
    return paid


@action("DiscardPoints", DiscardPointsInput)
def forget_for_gold(game: Game, sent: DiscardPointsInput) -> dict[str, Any]:
    def pay(times: int) -> dict[str, Any]:
        prices = game.configuration.data.SkillData["d"]
        cost = amounts(Resources(prices[min(times, len(prices) - 1)]))
        charge(game, cost)
        return {"p": resources_of(cost).data}

    return forget(game, sent, pay)


@action("DiscardPointsByItem", DiscardPointsInput)
def forget_for_item(game: Game, sent: DiscardPointsInput) -> dict[str, Any]:
    """The first time is free."""
    def pay(times: int) -> dict[str, Any]:
        if times == 0:
            return {}
        take(game, FORGETTING, 1)
        return {"ri": UserBmiData(TypeId=FORGETTING).data}

    return forget(game, sent, pay)


def wisdom_level(game: Game, skill_id: int) -> int:
    """That the skill belongs to. Each level has several, of which one can be active."""
    for level, info in (game.configuration.data.WisdomSkillsData or {"t": {}})["t"].items():
        if any(skill["i"] == skill_id for skill in info["w"]):
            return int(level)
    raise Refusal(SKILL_NOT_FOUND, "Requested skill not found")


def learnable(game: Game, skill_id: int) -> tuple[dict[str, Any], int]:
    own, level = game.data.WisdomSkillsData, wisdom_level(game, skill_id)
    if not own:
        raise Refusal(SKILL_NOT_FOUND, "The player has no wisdom")
    active = [skill["i"] for skill in own.get("s", [])]
    if skill_id in active:
        raise Refusal(CANNOT_USE_ITEM, "Skill is already activated")
    if level > LAST_FREE_LEVEL and level - 1 not in [wisdom_level(game, each) for each in active]:
        raise Refusal(WISDOM_TOO_LOW, "Must select any previous wisdom level skill")
    return own, level


@action("ActivateWisdomSkill", WisdomSkillInput)
def activate_wisdom(game: Game, sent: WisdomSkillInput) -> None:
    own, level = learnable(game, sent.SkillId)
    if own.get("l", 1) < level:
        raise Refusal(WISDOM_TOO_LOW, "Wisdom level is less than required for requested skill")
    own["s"] = [skill for skill in own.get("s", []) if wisdom_level(game, skill["i"]) != level]
    own["s"].append({"i": sent.SkillId})
    update_bonuses(game, game.data.NormalizationTime)


@action("BuyWisdomSkill", WisdomSkillInput)
def buy_wisdom(game: Game, sent: WisdomSkillInput) -> None:
    """Before the player is wise enough, or beside the one that he has of the level."""
    own, level = learnable(game, sent.SkillId)
    beside = game.has_feature("ws_sell2abl_enabled") and level in [
        wisdom_level(game, skill["i"]) for skill in own.get("s", [])]
    if not beside and level <= max(own.get("l", 1), LAST_FREE_LEVEL):
        raise Refusal(CANNOT_USE_ITEM, "Skill is already available")
    price = game.configuration.data.WisdomSkillsData["t"][str(level)].get("r")
    if price is None:
        raise Refusal(CANNOT_USE_ITEM, "This skill is not for sale")
    discount = float(game.setting("ws_discount:") or 0)
    charge(game, [float(floor(amount * (100 - discount) / 100 + 0.5)) for amount in amounts(Resources(price))])
    own["l"] = max(own.get("l", 1), level)
    own["s"] = [*own.get("s", []), {"i": sent.SkillId}]
    update_bonuses(game, game.data.NormalizationTime)
