"""Troops that fell in battle and can be brought back, and troops in the hospital."""

from __future__ import annotations

from ..configuration import amounts
from ..errors import WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..heroes.powers import Wisdom, wisdom_bonus
from ..market.prices import in_gold, round_half_up, round_up, troops_price
from ..records.configuration import SceneObjectType
from ..records.enums import TroopsGroupId
from ..records.player import ConstructionObjInfo, ResurrectionKit, TroopsHealing
from ..sector.bonuses import ticks_of
from ..sector.economy import GOLD, add_amounts
from ..times import TICKS_PER_MS
from .armies import (
    HEALABLE_LOSSES, MASSACRE_LOSSES, PAID_LOSSES, Counts, counts_of, counts_without, future_percents, is_future_troop,
    total_counts, troops_of)

# Pass this to loss_records() and similar functions in place of a type of losses, such as PAID_LOSSES. It selects all
# lost troops that the insurance of a subscription covers.
INSURED_LOSSES = -1


def resurrection_prices(game: Game) -> dict[int, float]:
    """Returns the price in gold to bring back one soldier of each type."""
    return {kind.Id: amounts(kind.SaleableInfo.LevelInfos[0].InstantPrice)[GOLD]
            for kind in game.configuration.types.values() if kind.TroopsInfo and kind.SaleableInfo}


def resurrection_cost(game: Game, troops: Counts, losses: int) -> float:
    """Returns the price in gold to bring back these troops."""
    prices, cheaper = resurrection_prices(game), 1 - future_percents(game) / 100
    if losses in (PAID_LOSSES, MASSACRE_LOSSES):
        prices = {kind: each * cheaper if is_future_troop(game, kind) else each for kind, each in prices.items()}
    return max(round_half_up(sum(prices.get(kind, 0.0) * number for kind, number in troops.items())), 1.0)


def healing_cost(game: Game, troops: Counts, at_once: bool) -> list[float]:
    """Returns the price to heal these troops. With `at_once`, the price is in gold. It is a percentage of the price to
    buy the troops back, but at least 1 for each type. Without `at_once`, it is a percentage of the resources for
    training new troops."""
    if at_once:
        part = float(game.setting("hospital_HealingInstantPricePercents:") or 0) / 100
        gold_by_type = resurrection_prices(game)
        prices = [max(round_half_up(gold_by_type.get(kind, 0.0) * part * number), 1.0)
                  for kind, number in troops.items()]
        return in_gold(sum(prices))
    part = float(game.setting("hospital_HealingPricePercents:") or 0) / 100
    cost = in_gold(0.0)
    for kind, number in troops.items():
        cost = add_amounts(cost, troops_price(game, game.configuration.types[kind], number, instantly=False))
    return [round_up(amount * part) for amount in cost]


def loss_records(game: Game, losses: int) -> list[ResurrectionKit]:
    """Returns the records of lost troops of the type `losses`, such as PAID_LOSSES. Those that expire first come first.
    INSURED_LOSSES selects all troops that the insurance of a subscription covers. These are troops that other players
    have killed, except those that can be healed or that fell in a massacre."""
    data = game.data.HospitalData
    kits = data.ResurrectionKits if data else ()
    if losses == INSURED_LOSSES:
        # The event `expired_losses` removes expired records, but only after all other events. The end of a
        # subscription's period happens before it, and spends the rest of the insurance. It mustn't bring back expired
        # troops, so leave them out.
        chosen = [kit for kit in kits if kit.IsPvP and kit.LossesType not in (HEALABLE_LOSSES, MASSACRE_LOSSES)
                  and kit.ExpirationDate > game.now]
    else:
        chosen = [kit for kit in kits if kit.LossesType == losses]
    return sorted(chosen, key=lambda kit: kit.ExpirationDate)


def troops_lost(game: Game, losses: int) -> Counts:
    """Returns the number of lost troops of this kind by type."""
    return total_counts(*(counts_of(kit.Losses) for kit in loss_records(game, losses)))


def check_losses(game: Game, troops: Counts, losses: int) -> None:
    """Refuses the request if fewer troops were lost."""
    lost = troops_lost(game, losses)
    if not troops or any(number < 1 or lost.get(kind, 0) < number for kind, number in troops.items()):
        raise Refusal(WRONG_TROOPS_COUNT, "Wrong troops count passed")


def take_losses(game: Game, troops: Counts, losses: int) -> None:
    """Removes troops from the records of losses, because the player gets them back or gives them up. Troops that would
    expire first are taken first."""
    check_losses(game, troops, losses)
    for kit in loss_records(game, losses):
        recorded = counts_of(kit.Losses)
        taken = {kind: min(number, recorded[kind]) for kind, number in troops.items() if kind in recorded}
        kit.Losses = troops_of(counts_without(recorded, taken))
        troops = counts_without(troops, taken)
        if not kit.Losses.CountByType:
            game.data.HospitalData.ResurrectionKits.remove(kit)


def healing_time(game: Game, troops: Counts) -> int:
    """Returns how long it takes to heal these troops, in milliseconds."""
    ticks = 0
    for type_id, number in troops.items():
        kind = game.configuration.types[type_id]
        ticks_for_one = ticks_of(game, kind, kind.SaleableInfo.LevelInfos[0].ConstructionSeconds)
        ticks += int(healing_percents(game, kind) * ticks_for_one * number / 100)
    return int(ticks / (1 + wisdom_bonus(game, Wisdom.HealingSpeed) / 100)) // TICKS_PER_MS


def heal_next(game: Game) -> TroopsHealing | None:
    """Starts to heal the first troops in the queue, unless others are being healed. Returns the troops, or None if
    nothing starts."""
    queue = game.data.TroopsData.HealingTroops
    if not len(queue) or any(each.ConstructionInfo is not None for each in queue):
        return None
    now = game.now
    queue[0].ConstructionInfo = ConstructionObjInfo(
        ConstructionStartTime=now, ConstructionFinishTime=now + healing_time(game, counts_of(queue[0].Troops)))
    return queue[0]


def healing_percents(game: Game, kind: SceneObjectType) -> float:
    """Returns the percentage of the training time that healing takes."""
    is_infantry = kind.TroopsInfo.GroupId in (TroopsGroupId.Infantry, TroopsGroupId.Infantry2)
    name = "hospital_HealingTimePercents" + ("Infantry:" if is_infantry else ":")
    return float(game.setting(name) or 0)
