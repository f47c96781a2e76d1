"""Generals: who leads, who grows on the others, and who has to recover."""

from __future__ import annotations

from math import floor
from typing import Any

from ..configuration import amounts, level_of, resources_of
from ..economy import TOPAZES, add, charge
from ..errors import (
    CANNOT_USE_ITEM, GENERAL_IS_ACTIVE, GENERAL_IS_DEAD, GENERAL_NEEDS_MAX_LEVEL, GENERAL_NOT_FOUND,
    GENERAL_OF_MAX_LEVEL, GENERAL_OF_MAX_RANK, INVALID_GENERAL, OBJECT_NOT_FOUND, WRONG_VICTIM_RANK, Refusal)
from ..game import Game
from ..heroes import add_experience, max_level, rules
from ..item_boxes import item_type, take
from ..marches import MINUTE_MS, settings, way
from ..records.common import Resources
from ..records.enums import ObjectTypeId
from ..records.heroes import (
    ActivateGeneralInput, AwakenGeneralInput, FeedGeneralInput, GeneralsByUserInput, ImproveGeneralSkillInput, ReviveGeneralInput,
    RevivalInput, SendGeneralToMonsterInput)
from ..records.player import TroopsPayload, Unit
from ..times import SECOND_MS, TICKS_PER_MS
from .registry import action, query

MONSTER, ATTACK_MONSTER = 2, 11
SIX_STARS = 6
LEAST_REVIVAL_PRICE = 10.0


def owned(game: Game) -> dict[str, Any]:
    if not game.data.GeneralsData or not game.data.GeneralsData.get("g"):
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    return game.data.GeneralsData


def find(game: Game, general_id: int) -> dict[str, Any]:
    for general in owned(game)["g"]:
        if general["i"] == general_id:
            return general
    raise Refusal(GENERAL_NOT_FOUND, "General not found")


def at_home(game: Game, general_id: int) -> dict[str, Any]:
    """The general, whom the headquarters can look after."""
    center = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdGeneralHeadquarters)
    if center is None or not level_of(center):
        raise Refusal(OBJECT_NOT_FOUND, "Need to build general headquarters")
    general = find(game, general_id)
    for unit in game.data.WorldData.Units:
        if unit.TroopsPayload and general_id in (unit.TroopsPayload.GeneralsSquad or {}).get("g", []):
            raise Refusal(GENERAL_NOT_FOUND, "General is away")
    return general


def alive(general: dict[str, Any]) -> dict[str, Any]:
    if "d" in general:
        raise Refusal(GENERAL_IS_DEAD, "General is dead")
    return general


def idle(game: Game, general: dict[str, Any]) -> dict[str, Any]:
    if general["i"] in owned(game).get("a", []):
        raise Refusal(GENERAL_IS_ACTIVE, "General is active")
    return general


@action("ActivateGeneral", ActivateGeneralInput)
def activate(game: Game, sent: ActivateGeneralInput) -> None:
    generals = owned(game)
    leaving = sent.GeneralToDeactivate
    if leaving is not None and leaving not in generals["a"]:
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    if sent.GeneralToActivate is not None:
        general = alive(at_home(game, sent.GeneralToActivate))
        if any(find(game, each)["t"] == general["t"] for each in generals["a"] if each != leaving):
            raise Refusal(INVALID_GENERAL, "Generals of the same types cannot be activated!")
        generals["a"].append(general["i"])
    if leaving is not None:
        generals["a"].remove(leaving)


@action("BuyNextSlots")
def buy_slots(game: Game) -> None:
    generals, known = game.data.GeneralsData, rules(game)
    if not generals:
        raise Refusal(GENERAL_NOT_FOUND, "The player has no generals")
    bought = generals.get("c", 0)
    if bought >= len(known["j"]):
        raise Refusal(CANNOT_USE_ITEM, "All slots bought")
    charge(game, amounts(Resources(known["j"][bought])))
    generals["c"] = bought + 1
    generals["s"] = generals.get("s", 0) + known["k"]


def chosen_victims(game: Game, sent: FeedGeneralInput) -> list[dict[str, Any]]:
    ids = sent.Victims.raw
    if not ids or len(set(ids)) < len(ids) or len(ids) > rules(game)["v"]:
        raise Refusal(INVALID_GENERAL, "Invalid parameters")
    if sent.PredatorId in ids:
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    return [idle(game, at_home(game, general_id)) for general_id in ids]


def use_up(game: Game, victims: list[dict[str, Any]]) -> None:
    generals = owned(game)
    generals["g"] = [general for general in generals["g"] if general not in victims]


@action("FeedGeneral", FeedGeneralInput)
def feed(game: Game, sent: FeedGeneralInput) -> None:
    victims, predator = chosen_victims(game, sent), alive(at_home(game, sent.PredatorId))
    if predator["l"] == max_level(game, predator):
        raise Refusal(GENERAL_OF_MAX_LEVEL, "General is already of max level")
    ranks = [rules(game)["p"][str(victim["k"])] for victim in victims]
    price = [0.0] * 9
    for rank in ranks:
        price = add(price, amounts(Resources(rank.get("r", {}))))
    charge(game, price)
    use_up(game, victims)
    add_experience(game, predator, sum(rank["e"] for rank in ranks))


@action("RaiseGeneralInRank", FeedGeneralInput)
def raise_in_rank(game: Game, sent: FeedGeneralInput) -> None:
    """Takes as many of his own rank as he has stars."""
    victims, predator = chosen_victims(game, sent), alive(at_home(game, sent.PredatorId))
    if predator["l"] != max_level(game, predator):
        raise Refusal(GENERAL_NEEDS_MAX_LEVEL, "Predator needs to be max level")
    if predator["k"] == SIX_STARS:
        raise Refusal(GENERAL_OF_MAX_RANK, "Upgrate maximum reached")
    if len(victims) < predator["k"]:
        raise Refusal(GENERAL_NOT_FOUND, "General not found")
    if any(alive(victim)["k"] != predator["k"] for victim in victims):
        raise Refusal(WRONG_VICTIM_RANK, "Invalid parameters")
    use_up(game, victims)
    predator.update(k=predator["k"] + 1, l=1, x=0)


@action("AwakenGeneral", AwakenGeneralInput)
def awaken(game: Game, sent: AwakenGeneralInput) -> None:
    victim = idle(game, alive(at_home(game, sent.VictimId)))
    predator = alive(at_home(game, sent.PredatorId))
    if predator.get("a", 0) >= rules(game)["w"]:
        raise Refusal(CANNOT_USE_ITEM, "Max awakening level reached")
    if predator is victim or (predator["t"], predator["r"]) != (victim["t"], victim["r"]):
        raise Refusal(INVALID_GENERAL, "Invalid rareness or type for awakening")
    use_up(game, [victim])
    predator["a"] = predator.get("a", 0) + 1


@action("ImproveGeneralSkill", ImproveGeneralSkillInput)
def improve_skill(game: Game, sent: ImproveGeneralSkillInput) -> dict[str, Any]:
    """The skill that is sharpened least gets better."""
    if not item_type(game, sent.ItemId).GeneralSkillImprovementData:
        raise Refusal(CANNOT_USE_ITEM, "Item type is not correct")
    general, most = alive(at_home(game, sent.GeneralId)), rules(game)["d"]
    held = general.get("s", {})
    skill = min(map(str, rules(game)["g"][str(general["t"])]["s"]), key=lambda each: held.get(each, 0))
    if held.get(skill, 0) >= most:
        raise Refusal(CANNOT_USE_ITEM, "All skills improved")
    take(game, sent.ItemId, 1)
    general["s"] = held | {skill: held.get(skill, 0) + 1}
    return {"s": general["s"]}


def unfreeze(general: dict[str, Any]) -> None:
    for member in ("o", "f", "d"):
        general.pop(member, None)


@action("ReviveGeneral", ReviveGeneralInput)
def revive(game: Game, sent: ReviveGeneralInput) -> dict[str, Any]:
    """The shorter he still has to wait, the cheaper."""
    general = find(game, sent.GeneralId)
    if "d" not in general:
        raise Refusal(INVALID_GENERAL, "General is alive")
    rank = rules(game)["p"][str(general["k"])]
    part = (general["d"] - game.data.NormalizationTime) * TICKS_PER_MS / rank["f"]
    price = [float(floor(amount * part + 0.5)) for amount in amounts(Resources(rank["h"]))]
    price[TOPAZES] = max(price[TOPAZES], LEAST_REVIVAL_PRICE)
    charge(game, price)
    unfreeze(general)
    return {"p": resources_of(price).data}


@action("BoostGeneralRevival", RevivalInput)
def revive_sooner(game: Game, sent: RevivalInput) -> None:
    """The client may know of a death that didn't happen here."""
    general, count = find(game, sent.GeneralId), sent.Count or 1
    item = item_type(game, sent.ItemId).GeneralReviveBoostData
    if not item:
        raise Refusal(CANNOT_USE_ITEM, "Item doesn't revive generals.")
    take(game, sent.ItemId, count)
    if "d" in general:
        shift = int(item["d"] * SECOND_MS * count)
        general["d"] -= shift
        if "f" in general:
            general["f"] -= shift
        if general["d"] <= game.data.NormalizationTime:
            unfreeze(general)


@action("SendGeneralToMonster", SendGeneralToMonsterInput)
def attack_monster(game: Game, sent: SendGeneralToMonsterInput) -> Unit:
    world, monsters = game.data.WorldData, game.data.MonstersData
    if not monsters or not any(monster["i"] == sent.MonsterId for monster in monsters["m"]):
        raise Refusal(OBJECT_NOT_FOUND, "Monster not found")
    cost = (game.configuration.data.MonsterData or {}).get("h", 0)
    if monsters["e"] < cost:
        raise Refusal(CANNOT_USE_ITEM, "Not enough energy to send general")
    general = alive(find(game, sent.GeneralId))
    unit = Unit(UnitId=world.LastUnitId + 1, OwnerUserId=game.user.Id, TargetUserId=sent.MonsterId,
                TargetTypeId=MONSTER, StateMovingForward=way(game.data.NormalizationTime, int(settings(game).get("gm", 0) * MINUTE_MS)),
                TroopsPayload=TroopsPayload(
                    Order=ATTACK_MONSTER, RobResources=False, GeneralsSquad={"g": [general["i"]]}))
    world.LastUnitId = unit.UnitId
    world.Units.append(unit)
    monsters["e"] -= cost
    generals = owned(game)
    generals["a"] = [each for each in generals["a"] if each != general["i"]]
    return unit


@action("RefillEnergy")
def refill_energy(game: Game) -> None:
    """Of the attacks on monsters."""
    found = game.configuration.data.MonsterData
    if not found or not game.data.MonstersData:
        raise Refusal(OBJECT_NOT_FOUND, "The player has no monsters")
    charge(game, amounts(Resources(found.get("x", {}))))
    game.data.MonstersData["e"] = found["e"]


@query("GetGeneralParameters_User", GeneralsByUserInput)
def generals_of_others(game: Game, sent: GeneralsByUserInput) -> dict[str, Any]:
    """The armies of others come without generals here, and the player knows his own."""
    return {"g": []}
