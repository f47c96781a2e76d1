"""The skills of the hero, and the player's wisdom."""

from __future__ import annotations

from typing import Callable, TypeVar

from ..army.robberies import most_robberies, set_next_robbery
from ..configuration import amounts, level_of, resources_of
from ..errors import (
    CANNOT_USE_ITEM, NOT_ENOUGH_SKILL_POINTS, OBJECT_TYPE_NOT_FOUND, REQUIRED_SKILL_MISSING, SKILL_IN_PROGRESS,
    SKILL_NOT_FOUND, SKILL_OF_MAX_LEVEL, WISDOM_TOO_LOW, WRONG_SKILL_POINTS, Refusal)
from ..fields import Record
from ..game import Game
from ..map.deposits import keep_mined_amounts
from ..market.item_boxes import take_items
from ..market.prices import round_half_up
from ..records.heroes import (
    DiscardPointsByItemOutput, DiscardPointsInput, DiscardPointsOutput, ImproveSkillInput, ImproveSkillOutput,
    SkillType, UserWisdomSkill, UserWisdomSkillsData, WisdomSkillInput)
from ..records.market import UserBmiData
from ..records.player import ConstructionObjInfo, Skill, UserSkillData
from ..sector.bonuses import in_progress, update_bonuses
from ..sector.economy import charge_player
from ..times import SECOND_MS, whole_second
from .registry import action

Answer = TypeVar("Answer", bound=Record)
DISCARDING_ITEM = 1500  # the item that gives spent skill points back
LAST_FREE_LEVEL = 2  # the last level of wisdom that needs no skill of the level below


def skill_data(game: Game) -> UserSkillData:
    if game.data.SkillData is None:
        raise Refusal(SKILL_NOT_FOUND, "The player has no skills")
    return game.data.SkillData


def skill_type(game: Game, type_id: int) -> SkillType:
    rules = game.configuration.data.SkillData
    kind = rules.SkillTypes.find(Id=type_id) if rules else None
    if kind is None:
        raise Refusal(OBJECT_TYPE_NOT_FOUND, "Invalid skill type")
    return kind


@action("ImproveSkill", ImproveSkillInput)
def improve_skill(game: Game, sent: ImproveSkillInput) -> ImproveSkillOutput:
    """Starts to improve a skill, which costs a skill point. Only one skill can be improved at a time. The first level
    can require other skills."""
    skills, kind = skill_data(game), skill_type(game, sent.SkillTypeId)
    levels = kind.LevelInfos
    if skills.SkillPoints < 1:
        raise Refusal(NOT_ENOUGH_SKILL_POINTS, "Not enough skill points to improve skill")
    if any(map(in_progress, skills.Skills)):
        raise Refusal(SKILL_IN_PROGRESS, "Skill improvement already in progress")
    skill = skills.Skills.find(TypeId=sent.SkillTypeId)
    level = level_of(skill) if skill else 0
    if level >= len(levels):
        raise Refusal(SKILL_OF_MAX_LEVEL, "Skill maximum level reached")
    learned = {each.TypeId: level_of(each) for each in skills.Skills}
    if level == 0 and any(learned.get(each.SkillTypeId, 0) < each.RequiredLevel for each in kind.RequiredSkills):
        raise Refusal(REQUIRED_SKILL_MISSING, "Required skill missing")
    if skill is None:
        skill = Skill(TypeId=sent.SkillTypeId, ConstructionInfo=ConstructionObjInfo(Level=0))
        skills.Skills.append(skill)
    skills.SkillPoints -= 1
    work = skill.ConstructionInfo
    work.ConstructionStartTime = game.now
    work.ConstructionFinishTime = whole_second(
        work.ConstructionStartTime + levels[level].ImprovementSeconds * SECOND_MS)
    return ImproveSkillOutput(Skill=skill)


def discard_skill_points(game: Game, sent: DiscardPointsInput, pay: Callable[[int], Answer]) -> Answer:
    """Takes points back from skills, so that the player can distribute them again. `pay` is a function that charges the
    player for this and returns the answer. It gets the number of times that the player has done this before, because
    the price depends on it."""
    skills, chosen = skill_data(game), sent.PointsBySkillTypeId.items()
    for type_id, points in chosen:
        skill = skills.Skills.find(TypeId=type_id)
        if skill is None or in_progress(skill) or not 1 <= points <= level_of(skill):
            raise Refusal(WRONG_SKILL_POINTS, "Wrong points amount to discard passed")
    if not chosen:
        raise Refusal(WRONG_SKILL_POINTS, "Empty discard list sent")
    answer, robberies_before = pay(skills.PointDiscardsCount), most_robberies(game)
    for type_id, points in chosen:
        skills.Skills.find(TypeId=type_id).ConstructionInfo.Level -= points
        skills.SkillPoints += points
    skills.PointDiscardsCount += 1
    update_bonuses(game, game.now)
    if most_robberies(game) < robberies_before:
        # The player can make fewer robberies a day now. Used robberies come back one by one up to this limit. If the
        # player already has as many, no robbery comes back any more, so the time for the next one must be removed.
        set_next_robbery(game)
    return answer


@action("DiscardPoints", DiscardPointsInput)
def discard_for_gold(game: Game, sent: DiscardPointsInput) -> DiscardPointsOutput:
    """Takes points back from skills for gold. The price rises each time."""

    def pay(times_before: int) -> DiscardPointsOutput:
        prices = game.configuration.data.SkillData.PointsDiscardPriceByAttempt
        cost = amounts(prices[min(times_before, len(prices) - 1)])
        charge_player(game, cost)
        return DiscardPointsOutput(Price=resources_of(cost))

    return discard_skill_points(game, sent, pay)


@action("DiscardPointsByItem", DiscardPointsInput)
def discard_for_item(game: Game, sent: DiscardPointsInput) -> DiscardPointsByItemOutput:
    """Takes points back from skills. The first time is free. After that, each time uses up an item."""
    def pay(times_before: int) -> DiscardPointsByItemOutput:
        if times_before == 0:
            return DiscardPointsByItemOutput()
        take_items(game, DISCARDING_ITEM, 1)
        return DiscardPointsByItemOutput(RemovedItem=UserBmiData(TypeId=DISCARDING_ITEM))

    return discard_skill_points(game, sent, pay)


def wisdom_level(game: Game, skill_id: int) -> int:
    """Returns the level of a wisdom skill. Each level has several skills, and one of them can be active."""
    rules = game.configuration.data.WisdomSkillsData
    for level, info in rules.WisdomSkillTree.items() if rules else ():
        if info.Skills.find(Id=skill_id):
            return level
    raise Refusal(SKILL_NOT_FOUND, "Requested skill not found")


def require_learnable(game: Game, skill_id: int) -> tuple[UserWisdomSkillsData, int]:
    """Returns the record of the player's wisdom skills, and the level of the skill `skill_id`. Refuses the request if
    this skill is already active. From level 3 on, also refuses it if the player has no active skill of the level
    below."""
    wisdom_data, level = game.data.WisdomSkillsData, wisdom_level(game, skill_id)
    if not wisdom_data:
        raise Refusal(SKILL_NOT_FOUND, "The player has no wisdom")
    active_ids = [skill.Id for skill in wisdom_data.ActiveWisdomSkills]
    if skill_id in active_ids:
        raise Refusal(CANNOT_USE_ITEM, "Skill is already activated")
    if level > LAST_FREE_LEVEL and level - 1 not in [wisdom_level(game, each) for each in active_ids]:
        raise Refusal(WISDOM_TOO_LOW, "Must select any previous wisdom level skill")
    return wisdom_data, level


@action("ActivateWisdomSkill", WisdomSkillInput)
def activate_wisdom(game: Game, sent: WisdomSkillInput) -> None:
    wisdom_data, level = require_learnable(game, sent.SkillId)
    if max(wisdom_data.CurrentWisdomLevel, 1) < level:
        raise Refusal(WISDOM_TOO_LOW, "Wisdom level is less than required for requested skill")
    others = [skill for skill in wisdom_data.ActiveWisdomSkills if wisdom_level(game, skill.Id) != level]
    with keep_mined_amounts(game):
        wisdom_data.ActiveWisdomSkills = [*others, UserWisdomSkill(Id=sent.SkillId)]
    update_bonuses(game, game.now)


@action("BuyWisdomSkill", WisdomSkillInput)
def buy_wisdom(game: Game, sent: WisdomSkillInput) -> None:
    """Buys a wisdom skill. On each level that the player has reached, one skill is free, see activate_wisdom(). So only
    two kinds of skills are for sale. The first are skills of levels that the player hasn't reached, from level 3 on.
    They also raise the player to their level. The second are additional skills of a level that already has an active
    one, but only with the feature "ws_sell2abl_enabled"."""
    wisdom_data, level = require_learnable(game, sent.SkillId)
    is_second_of_level = game.has_feature("ws_sell2abl_enabled") and level in [
        wisdom_level(game, skill.Id) for skill in wisdom_data.ActiveWisdomSkills]
    is_for_sale = is_second_of_level or level > max(wisdom_data.CurrentWisdomLevel, LAST_FREE_LEVEL)
    if not is_for_sale:
        raise Refusal(CANNOT_USE_ITEM, "Skill is already available")
    price = game.configuration.data.WisdomSkillsData.WisdomSkillTree.get(level).Price
    if price is None:
        raise Refusal(CANNOT_USE_ITEM, "This skill is not for sale")
    discount = float(game.setting("ws_discount:") or 0)
    charge_player(game, [round_half_up(amount * (100 - discount) / 100) for amount in amounts(price)])
    wisdom_data.CurrentWisdomLevel = max(wisdom_data.CurrentWisdomLevel, level)
    with keep_mined_amounts(game):
        wisdom_data.ActiveWisdomSkills.append(UserWisdomSkill(Id=sent.SkillId))
    update_bonuses(game, game.now)
