"""The configuration of the game: types, levels and rules."""

from __future__ import annotations

from hashlib import md5

from .languages import texts_of, translated_copy
from .records.common import Resources
from .records.configuration import (
    BuildingLevelInfo, SaleableLevelInfo, SceneObjectType, StaticData, TechnologyLevelInfo)
from .records.player import SceneObject, TroopsOrder
from .wire import from_json, to_json


class Configuration:
    def __init__(self, data: StaticData) -> None:
        self.data = data
        self.types: dict[int, SceneObjectType] = {kind.Id: kind for kind in data.SceneObjectTypes}
        self.json = to_json(data.data)
        self.hash = md5(self.json.encode()).hexdigest()

    def in_language(self, locale: str) -> Configuration:
        """Returns the configuration in the player's language."""
        texts = texts_of(locale)
        return Configuration(StaticData(translated_copy(from_json(self.json), texts))) if texts else self

    def saleable_level(self, type_id: int, level: int) -> SaleableLevelInfo | None:
        kind = self.types.get(type_id)
        return level_info(kind and kind.SaleableInfo, level)

    def building_level(self, building: SceneObject) -> BuildingLevelInfo | None:
        kind = self.types.get(building.TypeId)
        return level_info(kind and kind.BuildingInfo, level_of(building))

    def technology_level(self, technology: SceneObject) -> TechnologyLevelInfo | None:
        kind = self.types.get(technology.TypeId)
        return level_info(kind and kind.TechnologyInfo, level_of(technology))


def level_of(thing: SceneObject | TroopsOrder) -> int:
    info = thing.ConstructionInfo
    return info.Level if info else 0


def level_info(info, level: int):
    """Returns the record of a level, which is counted from 1, or None if there is no such level."""
    if info is None or not 1 <= level <= len(info.LevelInfos):
        return None
    return info.LevelInfos[level - 1]


AMOUNTS = tuple(Resources.fields[name].wire for name in Resources.fields)


def no_resources() -> list[float]:
    """Returns an amount of 0 for each resource."""
    return [0.0] * len(AMOUNTS)


def amounts(resources: Resources | None) -> list[float]:
    """Returns the nine amounts of a record of resources in their order. Missing amounts are 0."""
    if resources is None:
        return no_resources()
    return [resources.data.get(wire) or 0.0 for wire in AMOUNTS]


def resources_of(values: list[float]) -> Resources:
    return Resources(dict(zip(AMOUNTS, values)))
