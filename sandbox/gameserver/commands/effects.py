"""Effects of items on the player."""

from __future__ import annotations

from ..alliance.joint_attacks import replace_bonuses
from ..errors import CANNOT_USE_ITEM, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..heroes.powers import Effect, running_effects, start_effect
from ..map.deposits import keep_mined_amounts
from ..market.item_boxes import item_type, take_items
from ..records.heroes import ActivateEffectItemInput
from ..records.player import EffectItem
from ..sector.bonuses import update_bonuses
from ..times import SECOND_MS
from .registry import action

FROM_ITEM, FROM_DRAGON, FROM_TEMPORARY_SKIN = 1, 2, 4  # sources of effects
# Pairs of effects that can't run at the same time if they come from items. Starting one ends the other.
ALTERNATIVES = ((Effect.Attack, Effect.AttackAndDefence), (Effect.Defence, Effect.AttackAndDefence),
                (Effect.Shield, Effect.CoverFromScouts))


@action("EffectManager.ActivateEffectItem", ActivateEffectItemInput)
def activate_effect(game: Game, sent: ActivateEffectItemInput) -> EffectItem:
    """Uses an item that starts an effect for the player. If the request names a running effect, the item makes this
    effect last longer instead. The server refuses effects on other players."""
    info = item_type(game, sent.TypeId).EffectData
    if info is None or sent.TargetUserId != game.user.Id:
        raise Refusal(CANNOT_USE_ITEM, "Item has no effects to apply.")
    effect = find_effect(game, sent.ProlongEffectId) if sent.ProlongEffectId is not None else None
    take_items(game, sent.TypeId, 1)
    # True if an effect of the same item is already running. Check this before the new effect starts, because the new
    # one would count, too. replace_bonuses() needs the result.
    was_active_before = any(each.ActiveState.BlackMarketItemTypeId == sent.TypeId
                            for each in running_effects(game, info.TypeId))
    if effect is None:
        end_alternative_effects(game, info.TypeId)
        with keep_mined_amounts(game):
            effect = start_effect(game, info, info.TimeSeconds, FROM_ITEM, sent.TypeId)
    else:
        effect.ActiveState.Until += int(info.TimeSeconds * SECOND_MS)
    if info.TypeId == Effect.JointAttacks:  # This effect strengthens the player's planned joint attacks.
        replace_bonuses(game, effect, was_active_before)
    update_bonuses(game, game.now)
    return effect


def end_alternative_effects(game: Game, kind: int) -> None:
    """Ends the effects of items that can't run together with an effect of this type."""
    alternatives = {other for pair in ALTERNATIVES if kind in pair for other in pair if other != kind}
    effects = game.data.EffectData.EffectItems if game.data.EffectData else []
    for effect in list(effects):
        if effect.Source == FROM_ITEM and effect.TypeId in alternatives and effect.ActiveState:
            effects.remove(effect)
            game.refresh_client()  # The answer doesn't tell the client that this effect has ended.


@action("EffectManager.RemoveFinishedStates")
def forget_finished_effects(game: Game) -> None:
    """Removes the effects that have ended, because the client has shown the player that they are over."""
    if game.data.EffectData:
        game.data.EffectData.EffectItems = [each for each in game.data.EffectData.EffectItems if each.ActiveState]


def find_effect(game: Game, effect_id: int) -> EffectItem:
    for effect in game.data.EffectData.EffectItems if game.data.EffectData else ():
        if effect.ActiveState and effect.ActiveState.Id == effect_id:
            return effect
    raise Refusal(OBJECT_NOT_FOUND, "There is no such effect")
