"""Troops that fell and can still be brought back."""

from __future__ import annotations

from .armies import FREE_LOSSES, MASSACRE_LOSSES, Counts, counts_of, together, troops_of, without
from .configuration import amounts
from .economy import GOLD
from .errors import WRONG_TROOPS_COUNT, Refusal
from .game import Game
from .records.player import ResurrectionKit

INSURED_LOSSES = -1
"""No type of their own: what other players have killed, unless it can be healed or fell in a massacre."""


def resurrection_prices(game: Game) -> dict[int, float]:
    """Gold for one of each type."""
    return {kind.Id: amounts(kind.SaleableInfo.LevelInfos[0].InstantPrice)[GOLD]
            for kind in game.configuration.types.values() if kind.TroopsInfo and kind.SaleableInfo}


def kits(game: Game, losses: int) -> list[ResurrectionKit]:
    data = game.data.ResurrectionData
    held = data.ResurrectionKits if data else ()
    if losses == INSURED_LOSSES:
        chosen = [kit for kit in held if kit.IsPvP and kit.LossesType not in (FREE_LOSSES, MASSACRE_LOSSES)]
    else:
        chosen = [kit for kit in held if kit.LossesType == losses]
    return sorted(chosen, key=lambda kit: kit.ExpirationDate)


def lost(game: Game, losses: int) -> Counts:
    return together(*(counts_of(kit.Losses) for kit in kits(game, losses)))


def check_losses(game: Game, troops: Counts, losses: int) -> None:
    held = lost(game, losses)
    if not troops or any(number < 1 or held.get(kind, 0) < number for kind, number in troops.items()):
        raise Refusal(WRONG_TROOPS_COUNT, "Wrong troops count passed")


def take_losses(game: Game, troops: Counts, losses: int) -> None:
    """Those that would be gone first."""
    check_losses(game, troops, losses)
    for kit in kits(game, losses):
        there = counts_of(kit.Losses)
        taken = {kind: min(number, there[kind]) for kind, number in troops.items() if kind in there}
        kit.Losses = troops_of(without(there, taken))
        troops = without(troops, taken)
        if not kit.Losses.CountByType:
            game.data.ResurrectionData.ResurrectionKits.remove(kit)
