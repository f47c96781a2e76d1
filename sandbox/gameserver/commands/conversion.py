"""Turning resources into others."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..economy import charge, give
from ..errors import BAD_SCALE_FACTOR, CONVERSION_NOT_FOUND, Refusal
from ..game import Game
from ..records.envelope import ConversionInput, ConversionOutput
from .registry import action


@action("StartConversionJob", ConversionInput)
def convert(game: Game, sent: ConversionInput) -> ConversionOutput:
    """This server knows only conversions that are done at once."""
    kind = game.configuration.data.ResourcesConversionData.ConversionJobTypes.find(Id=sent.TypeId)
    if kind is None:
        raise Refusal(CONVERSION_NOT_FOUND, "Conversion type not found")
    if sent.ScaleFactor < 1:
        raise Refusal(BAD_SCALE_FACTOR, "Invalid scale factor for instant job")
    cost = [amount * sent.ScaleFactor for amount in amounts(kind.InResources)]
    charge(game, cost)
    give(game, [amount * sent.ScaleFactor for amount in amounts(kind.OutResources)])
    return ConversionOutput(Price=resources_of(cost))
