"""Records that all the others use."""

from __future__ import annotations

from typing import Any

from ..fields import Double, Int, Record, String

NO_SKIN = -1  # stands for the id of a skin if the base has none


class Resources(Record):
    always = ("GoldMoney", "Money", "Uranium", "Titanite", "Biochips", "BlackCrystals",
              "ConstructionItems", "Topazes", "FuturePlasma")

    GoldMoney = Double("g")
    Money = Double("m")
    Uranium = Double("u")
    Titanite = Double("t")
    Biochips = Double("c")
    BlackCrystals = Double("b")
    ConstructionItems = Double("i")
    Topazes = Double("p")
    FuturePlasma = Double("fp")


class MapPos(Record):
    X = Int("x")
    Y = Int("y")


class LocalizedText(Record):
    """A text. In the world file, it is a plain string and not an object."""

    Value = String("Value")

    @classmethod
    def parse(cls, readable: Any, now: int) -> LocalizedText:
        return cls(Value=cls.fields["Value"].parse(readable, now))

    def describe(self) -> Any:
        return self.Value
