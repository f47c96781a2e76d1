"""Turning resources into others."""

from __future__ import annotations

from typing import Any, Iterator

from ..configuration import amounts, resources_of
from ..economy import charge, give
from ..errors import BAD_SCALE_FACTOR, CONVERSION_IN_PROGRESS, CONVERSION_NOT_FOUND, Refusal
from ..game import Game
from ..records.common import Resources
from ..records.envelope import ConversionInput, ConversionOutput
from ..times import HOUR_MS
from ..works import Work, source
from .registry import action


@action("StartConversionJob", ConversionInput)
def convert(game: Game, sent: ConversionInput) -> ConversionOutput:
    """Some are done at once, as many times as the player wants."""
    kind = game.configuration.data.ResourcesConversionData.ConversionJobTypes.find(Id=sent.TypeId)
    if kind is None:
        raise Refusal(CONVERSION_NOT_FOUND, "Conversion type not found")
    if kind.DurationHours:
        held = jobs(game)
        if any(job["r"] == kind.OutResourceTypeId for job in held):
            raise Refusal(CONVERSION_IN_PROGRESS, "Another job is already in progress")
        charge(game, amounts(kind.InResources))
        data, now = game.data.ResourcesConversionData, game.data.NormalizationTime
        job = {"i": data["i"], "t": kind.Id, "s": now, "f": now + int(kind.DurationHours * HOUR_MS),
               "c": kind.InResources.data, "o": kind.OutResources.data, "r": kind.OutResourceTypeId}
        data["i"] += 1
        held.append(job)
        return ConversionOutput(Price=kind.InResources, Job=job)
    if sent.ScaleFactor < 1:
        raise Refusal(BAD_SCALE_FACTOR, "Invalid scale factor for instant job")
    cost = [amount * sent.ScaleFactor for amount in amounts(kind.InResources)]
    charge(game, cost)
    give(game, [amount * sent.ScaleFactor for amount in amounts(kind.OutResources)])
    return ConversionOutput(Price=resources_of(cost))


def jobs(game: Game) -> list[dict[str, Any]]:
    if not game.data.ResourcesConversionData:
        game.data.ResourcesConversionData = {"i": 0, "a": 0.0, "j": []}
    return game.data.ResourcesConversionData.setdefault("j", [])


@source
def conversions(game: Game) -> Iterator[Work]:
    running = (game.data.ResourcesConversionData or {}).get("j") or []
    return ((job["f"], lambda game, now, job=job: finish(game, running, job)) for job in running)


def finish(game: Game, running: list[dict[str, Any]], job: dict[str, Any]) -> None:
    running.remove(job)
    give(game, amounts(Resources(job["o"])))
