"""Effects of items on the player."""

from __future__ import annotations

from typing import Any

from ..bonuses import update_bonuses
from ..errors import CANNOT_USE_ITEM, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..item_boxes import item_type, take
from ..records.heroes import ActivateEffectItemInput
from ..records.player import EffectData
from ..times import SECOND_MS, TICKS_PER_MS
from .registry import action

ACTIVE = 100
FROM_ITEM, FROM_DRAGON, FROM_TEMPORARY_SKIN = 1, 2, 4


@action("EffectManager.ActivateEffectItem", ActivateEffectItemInput)
def activate_effect(game: Game, sent: ActivateEffectItemInput) -> dict[str, Any]:
    """Nobody but the player is there to have effects."""
    info = item_type(game, sent.TypeId).EffectData
    if not info or sent.TargetUserId != game.user.Id:
        raise Refusal(CANNOT_USE_ITEM, "Item has no effects to apply.")
    effect = find_effect(game, sent.ProlongEffectId) if sent.ProlongEffectId is not None else None
    take(game, sent.TypeId, 1)
    if effect is None:
        effect = start_effect(game, info, info["d"], FROM_ITEM, sent.TypeId)
    else:
        effect["a"]["d"] += int(info["d"] * SECOND_MS)
    update_bonuses(game, game.data.NormalizationTime)
    return effect


@action("EffectManager.RemoveFinishedStates")
def forget_finished_effects(game: Game) -> None:
    """The player knows that they are over."""
    if game.data.EffectData:
        game.data.EffectData.EffectItems = [each for each in game.data.EffectData.EffectItems if "a" in each]


def find_effect(game: Game, effect_id: int) -> dict[str, Any]:
    for effect in game.data.EffectData.EffectItems if game.data.EffectData else ():
        if effect.get("a", {}).get("i") == effect_id:
            return effect
    raise Refusal(OBJECT_NOT_FOUND, "There is no such effect")


def start_effect(game: Game, info: dict[str, Any], seconds: float, source: int,
                 type_id: int = 0) -> dict[str, Any]:
    """It takes the place of the last one of its kind. What was left of the same item is added."""
    if game.data.EffectData is None:
        game.data.EffectData = EffectData(NextObjectId=1)
    data, now = game.data.EffectData, game.data.NormalizationTime
    effect = {"o": game.user.Id, "z": game.user.Id, "t": info["e"], "s": source}
    alike = [each for each in data.EffectItems if effect.items() <= each.items()]
    side_by_side = info.get("m") or 1
    if len(alike) < side_by_side:
        data.EffectItems.append(effect)
    else:
        effect = alike[side_by_side - 1]
        effect.pop("f", None)
    running = effect.get("a")
    end = (running["d"] if running and running["c"] == type_id else now) + int(seconds * SECOND_MS)
    effect["a"] = {"s": ACTIVE, "i": data.NextObjectId, "d": end, "v": info.get("p"), "c": type_id,
                   "l": (end - now) * TICKS_PER_MS}
    data.NextObjectId += 1
    return effect
