"""Effects of items on the player."""

from __future__ import annotations

from ..bonuses import update_bonuses
from ..errors import CANNOT_USE_ITEM, OBJECT_NOT_FOUND, Refusal
from ..game import Game
from ..item_boxes import item_type, take
from ..powers import Effect, is_running
from ..records.heroes import ActivateEffectItemInput
from ..records.market import EffectInfo
from ..records.player import EffectData, EffectItem, EffectItemState
from ..times import SECOND_MS, TICKS_PER_MS
from .registry import action

ACTIVE = 100
FROM_ITEM, FROM_DRAGON, FROM_TEMPORARY_SKIN = 1, 2, 4
# Items give only one of each, as their players are told.
ALTERNATIVES = ((Effect.Attack, Effect.AttackAndDefence), (Effect.Defence, Effect.AttackAndDefence),
                (Effect.Shield, Effect.CoverFromScouts))

# Players are asked before they lose what is left of these.
ALWAYS_ANEW = (Effect.BunkerPower,)


@action("EffectManager.ActivateEffectItem", ActivateEffectItemInput)
def activate_effect(game: Game, sent: ActivateEffectItemInput) -> EffectItem:
    """Nobody but the player is there to have effects."""
    info = item_type(game, sent.TypeId).EffectData
    if info is None or sent.TargetUserId != game.user.Id:
        raise Refusal(CANNOT_USE_ITEM, "Item has no effects to apply.")
    effect = find_effect(game, sent.ProlongEffectId) if sent.ProlongEffectId is not None else None
    take(game, sent.TypeId, 1)
    if effect is None:
        end_alternatives(game, info.TypeId)
        effect = start_effect(game, info, info.TimeSeconds, FROM_ITEM, sent.TypeId)
    else:
        effect.ActiveState.Until += int(info.TimeSeconds * SECOND_MS)
    update_bonuses(game, game.data.NormalizationTime)
    return effect


def end_alternatives(game: Game, kind: int) -> None:
    held = game.data.EffectData.EffectItems if game.data.EffectData else ()
    for effect in held:
        if effect.Source == FROM_ITEM and effect.TypeId != kind and effect.ActiveState \
                and any(kind in pair and effect.TypeId in pair for pair in ALTERNATIVES):
            held.remove(effect)
            game.raise_revision()  # the answer doesn't tell of it


@action("EffectManager.RemoveFinishedStates")
def forget_finished_effects(game: Game) -> None:
    """The player knows that they are over."""
    if game.data.EffectData:
        game.data.EffectData.EffectItems = [each for each in game.data.EffectData.EffectItems if each.ActiveState]


def find_effect(game: Game, effect_id: int) -> EffectItem:
    for effect in game.data.EffectData.EffectItems if game.data.EffectData else ():
        if effect.ActiveState and effect.ActiveState.Id == effect_id:
            return effect
    raise Refusal(OBJECT_NOT_FOUND, "There is no such effect")


def start_effect(game: Game, info: EffectInfo, seconds: float, source: int, item_id: int = 0) -> EffectItem:
    """It takes the place of one of its kind that has ended. When as many run as may, it takes that of the last one, and
    what was left of the same item is added."""
    if game.data.EffectData is None:
        game.data.EffectData = EffectData(NextObjectId=1)
    data, now = game.data.EffectData, game.data.NormalizationTime
    alike = [each for each in data.EffectItems
             if each.TypeId == info.TypeId and each.Source == source and each.TargetUserId == game.user.Id]
    active = [each for each in alike if is_running(game, each)]
    side_by_side = info.ParallelUsage or 1
    if len(active) >= side_by_side:
        effect = active[side_by_side - 1]
    elif ended := next((each for each in alike if not is_running(game, each)), None):
        effect = ended
    else:
        effect = EffectItem(OwnerUserId=game.user.Id, TargetUserId=game.user.Id, TypeId=info.TypeId, Source=source)
        data.EffectItems.append(effect)
    effect.FinishedState = None
    goes_on = is_running(game, effect) and effect.ActiveState.BlackMarketItemTypeId == item_id \
        and info.TypeId not in ALWAYS_ANEW
    start = effect.ActiveState.Until if goes_on else now
    end = start + int(seconds * SECOND_MS)
    effect.ActiveState = EffectItemState(
        StateOrderId=ACTIVE, Id=data.NextObjectId, Until=end, Power=info.Power, BlackMarketItemTypeId=item_id,
        LifeTime=(end - now) * TICKS_PER_MS)
    data.NextObjectId += 1
    return effect
