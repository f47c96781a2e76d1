"""Effects, gems, generals, the inventory, skills and wisdom, for a state that has
them."""

from __future__ import annotations

from typing import Any

from ..errors import CANNOT_USE_ITEM, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..item_boxes import item_type, take
from ..marches import MINUTE_MS, way
from ..records.heroes import (
    ActivateEffectItemInput, ActivateGemInput, ActivateGeneralInput,
    ImproveSkillInput, InventoryItemInput, MoveInventoryItemInput,
    PowderInventoryItemOutput, ReorderInventoryInput, RevivalInput, SendGeneralToMonsterInput,
    SwapInventoryItemsInput, UnsealInventoryItemOutput,
    UpgradeInventoryItemOutput, WisdomSkillInput)
from ..records.player import EffectData, TroopsPayload, Unit
from ..times import HOUR_MS, SECOND_MS, TICKS_PER_MS
from .registry import action

ACTIVE = 100
FROM_ITEM, FROM_TEMPORARY_SKIN = 1, 4
MONSTER = 2
ATTACK_MONSTER = 11
TO_MONSTER_MS = 10 * MINUTE_MS
HIT_ENERGY = 5
UPGRADE_DUST = 25.0
POWDER_DUST = 10.0
FOUND_TYPE = 501


@action("EffectManager.ActivateEffectItem", ActivateEffectItemInput)
def activate_effect(game: Game, sent: ActivateEffectItemInput) -> dict[str, Any]:
    """Nobody but the player is there to have effects."""
    info = item_type(game, sent.TypeId).EffectData
    if not info or sent.TargetUserId != game.user.Id:
        raise Refusal(CANNOT_USE_ITEM, "Item has no effects to apply.")
    effect = find_effect(game, sent.ProlongEffectId) if sent.ProlongEffectId is not None else None
    take(game, sent.TypeId, 1)
    if effect is None:
        return start_effect(game, info, info["d"], FROM_ITEM, sent.TypeId)
    effect["a"]["d"] += int(info["d"] * SECOND_MS)
    return effect


def find_effect(game: Game, effect_id: int) -> dict[str, Any]:
    for effect in game.data.EffectData.EffectItems if game.data.EffectData else ():
        if effect["a"]["i"] == effect_id:
            return effect
    raise Refusal(OBJECT_NOT_FOUND, "There is no such effect")


def start_effect(game: Game, info: dict[str, Any], seconds: float, source: int,
                 type_id: int = 0) -> dict[str, Any]:
    if game.data.EffectData is None:
        game.data.EffectData = EffectData(NextObjectId=1)
    data, length = game.data.EffectData, int(seconds * SECOND_MS)
    effect = {"o": game.user.Id, "z": game.user.Id, "t": info["e"], "s": source, "a": {
        "s": ACTIVE, "i": data.NextObjectId, "d": game.data.NormalizationTime + length,
        "v": info.get("p"), "c": type_id, "l": length * TICKS_PER_MS}}
    data.NextObjectId += 1
    data.EffectItems.append(effect)
    return effect


def owned(part: dict[str, Any] | None) -> dict[str, Any]:
    if not part:
        raise Refusal(OBJECT_NOT_FOUND, "The player has none of these")
    return part


def find(items: list[dict[str, Any]], item_id: int) -> dict[str, Any]:
    for item in items:
        if item["i"] == item_id:
            return item
    raise Refusal(OBJECT_NOT_FOUND, "There is no such object")


@action("ActivateGem", ActivateGemInput)
def activate_gem(game: Game, sent: ActivateGemInput) -> None:
    gems = owned(game.data.GemData)
    gem = find(gems["g"], sent.GemId)
    gem["ge"] = {"s": sent.SlotId}
    gems["g"].remove(gem)
    gems["a"].append(gem)


@action("ActivateGeneral", ActivateGeneralInput)
def activate_general(game: Game, sent: ActivateGeneralInput) -> None:
    generals = owned(game.data.GeneralsData)
    if sent.GeneralToActivate is not None:
        generals["a"].append(find(generals["g"], sent.GeneralToActivate)["i"])
    if sent.GeneralToDeactivate is not None:
        if sent.GeneralToDeactivate not in generals["a"]:
            raise Refusal(OBJECT_NOT_FOUND, "This general isn't active")
        generals["a"].remove(sent.GeneralToDeactivate)


@action("BoostGeneralRevival", RevivalInput)
def revive_sooner(game: Game, sent: RevivalInput) -> None:
    """The client may know of a death that didn't happen here."""
    general = find(owned(game.data.GeneralsData)["g"], sent.GeneralId)
    item = item_type(game, sent.ItemId).GeneralReviveBoostData
    if not item:
        raise Refusal(CANNOT_USE_ITEM, "Item doesn't revive generals.")
    take(game, sent.ItemId, sent.Count or 1)
    if "d" in general:
        general["d"] -= int(item["d"] * SECOND_MS * (sent.Count or 1))
        if general["d"] <= game.data.NormalizationTime:
            del general["d"], general["f"]


@action("SendGeneralToMonster", SendGeneralToMonsterInput)
def attack_monster(game: Game, sent: SendGeneralToMonsterInput) -> Unit:
    world = game.data.WorldData
    monsters = owned(game.data.MonstersData)
    squad = {"g": [find(owned(game.data.GeneralsData)["g"], sent.GeneralId)["i"]]}
    unit = Unit(UnitId=world.LastUnitId + 1, OwnerUserId=game.user.Id, TargetUserId=sent.MonsterId,
                TargetTypeId=MONSTER, StateMovingForward=way(game.data.NormalizationTime, TO_MONSTER_MS),
                TroopsPayload=TroopsPayload(
                    Order=ATTACK_MONSTER, RobResources=False, GeneralsSquad=squad))
    world.LastUnitId = unit.UnitId
    world.Units.append(unit)
    monsters["e"] -= HIT_ENERGY
    return unit


@action("MoveInventoryItemToActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemFromActiveSlot", MoveInventoryItemInput)
@action("MoveInventoryItemToStorageSlot", MoveInventoryItemInput)
def wear(game: Game, sent: MoveInventoryItemInput) -> None:
    inventory_item(game, sent.InventoryItemId)["ri"]["s"] = sent.TargetInventorySlotId


@action("SwapInventoryItems", SwapInventoryItemsInput)
def swap(game: Game, sent: SwapInventoryItemsInput) -> None:
    worn, stored = (inventory_item(game, item_id)["ri"]
                    for item_id in (sent.ActiveItemId, sent.StorageItemId))
    worn["s"], stored["s"] = stored["s"], worn["s"]


@action("PowderInventoryItem", InventoryItemInput)
def powder(game: Game, sent: InventoryItemInput) -> PowderInventoryItemOutput:
    """The item is gone at once here, and the client takes a minute to see it."""
    inventory_item(game, sent.InventoryItemId)
    del game.data.InventoryData["r"][str(sent.InventoryItemId)]
    game.data.InventoryData["d"] += POWDER_DUST
    return PowderInventoryItemOutput(DustAmount=game.data.InventoryData["d"],
                                     FinishTime=game.data.NormalizationTime + 60 * SECOND_MS)


@action("RemoveInventoryItem", InventoryItemInput)
def throw_away(game: Game, sent: InventoryItemInput) -> None:
    inventory_item(game, sent.InventoryItemId)
    del game.data.InventoryData["r"][str(sent.InventoryItemId)]


@action("ReorderInventory", ReorderInventoryInput)
def reorder(game: Game, sent: ReorderInventoryInput) -> None:
    places = [(inventory_item(game, item_id), slot)
              for item_id, slot in sent.InventorySlotByItem.items()]
    for item, slot in places:
        item["ri"]["s"] = slot


@action("UpgradeInventoryItem", InventoryItemInput)
def upgrade(game: Game, sent: InventoryItemInput) -> UpgradeInventoryItemOutput:
    """All cost the same here and take an hour, after which nothing happens."""
    now = game.data.NormalizationTime
    inventory_item(game, sent.InventoryItemId)["c"] |= {"s": now, "f": now + HOUR_MS}
    game.data.InventoryData["d"] -= UPGRADE_DUST
    return UpgradeInventoryItemOutput(DustPrice=UPGRADE_DUST, FinishTime=now + HOUR_MS)


@action("UnsealInventoryItem", InventoryItemInput)
def unseal(game: Game, sent: InventoryItemInput) -> UnsealInventoryItemOutput:
    item = inventory_item(game, sent.InventoryItemId)
    item["t"] = FOUND_TYPE
    item["ri"] |= {"e": 0, "a": 3.0}
    return UnsealInventoryItemOutput(TypeId=FOUND_TYPE, BaseAttackBonus=3.0, BaseDefenseBonus=0.0)


def inventory_item(game: Game, item_id: int) -> dict[str, Any]:
    item = owned(game.data.InventoryData)["r"].get(str(item_id))
    if item is None:
        raise Refusal(OBJECT_NOT_FOUND, "There is no such item")
    return item


def research(game: Game, held: list[dict[str, Any]], type_id: int) -> dict[str, Any]:
    """Takes an hour, after which nothing happens."""
    found = next((each for each in held if each["t"] == type_id), None)
    if found is None:
        found = {"t": type_id, "c": {"l": 0}}
        held.append(found)
    now = game.data.NormalizationTime
    found["c"] |= {"s": now, "f": now + HOUR_MS}
    return {"s": found}


@action("ImproveSkill", ImproveSkillInput)
def improve_skill(game: Game, sent: ImproveSkillInput) -> dict[str, Any]:
    skills = owned(game.data.SkillData)
    skills.SkillPoints -= 1
    return research(game, skills.data["s"], sent.SkillTypeId)


@action("ActivateWisdomSkill", WisdomSkillInput)
def activate_wisdom_skill(game: Game, sent: WisdomSkillInput) -> None:
    """One of each level can be active; those that the configuration lacks are of one level."""
    levels = [{skill["i"] for skill in level["w"]}
              for level in (game.configuration.data.WisdomSkillsData or {"t": {}})["t"].values()]
    same_level = next((ids for ids in levels if sent.SkillId in ids), None)
    data = owned(game.data.WisdomSkillsData)
    data["s"] = [skill for skill in data.get("s", []) if same_level and skill["i"] not in same_level]
    data["s"].append({"i": sent.SkillId})
