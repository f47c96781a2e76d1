"""The requirements of purchases besides the price."""

from __future__ import annotations

from ..configuration import level_of
from ..errors import OBJECT_CANNOT_BE_BOUGHT, OBJECTS_DATA_MISMATCH, Refusal
from ..game import Game
from ..quests.deeds import has_achieved
from ..records.configuration import SceneObjectType
from ..records.enums import RequiredType, SceneLayer
from ..records.player import SceneObject
from ..sector.bonuses import in_progress
from ..sector.economy import is_broken
from ..sector.experience import FUNCTIONAL


def refuse(why: str) -> None:
    raise Refusal(OBJECT_CANNOT_BE_BOUGHT, f"Buy validation failed (error {why})")


def check_purchase(game: Game, kind: SceneObjectType, thing: SceneObject, instantly: bool,
                   owned_of_type: int) -> None:
    """Refuses the next level of a building or technology if the player can't have it yet. `owned_of_type` is the number
    of buildings of this type that the player has. With `instantly`, all workers and researchers can be busy."""
    level = level_of(thing)
    next_level = game.configuration.saleable_level(kind.Id, level + 1)
    if next_level is None:
        refuse("MaximumLevelReached")
    if in_progress(thing) or is_broken(thing):
        raise Refusal(OBJECTS_DATA_MISMATCH, "Invalid object data")
    if next_level.RequiredUserLevel > game.data.Account.Level:
        refuse("LowUserLevel")
    is_new_building = kind.BuildingInfo and thing.Id < 0  # Its id is negative until the server chooses one.
    if is_new_building:
        if kind.SaleableInfo.Limit is not None and owned_of_type >= kind.SaleableInfo.Limit:
            refuse("ObjectsLimitReached")
        check_slot(game, thing)
    check_requirements(game, kind, level)
    if not instantly and queue_is_full(game, kind):
        refuse("ObjectsOfSameGroupInProgress")


def check_slot(game: Game, thing: SceneObject) -> None:
    """Refuses a new building if the player doesn't have its slot, or if the slot holds another building. All slots in
    the city of the future belong to the player as soon as it is open."""
    slot = thing.GraphicsInfo.SlotId
    is_in_future_city = any(each.Id == slot and each.Layer == SceneLayer.Future
                            for each in game.configuration.data.SlotData.Slots)
    has_slot = game.data.FutureCityData if is_in_future_city else slot in game.data.Sector.Slots
    if not has_slot:
        raise Refusal(OBJECTS_DATA_MISMATCH, "The player has no such slot")
    if any(building.GraphicsInfo.SlotId == slot
           for building in game.data.Sector.SectorScene.SceneObjects):
        raise Refusal(OBJECTS_DATA_MISMATCH, "The slot is taken")


def check_requirements(game: Game, kind: SceneObjectType, level: int) -> None:
    """Refuses the next level of a building or technology, or new troops, if the player lacks something that they
    require: kits, achievements, drawings, buildings or technologies."""
    required = game.configuration.saleable_level(kind.Id, level + 1).RequiredObjects
    # If the first level has no requirements of its own, the requirements of the whole type apply.
    if not required and level == 0:
        required = kind.SaleableInfo.RequiredObjects
    for kit, count in kits_for(game, kind, level + 1):
        if game.data.BlackMarketData.CountByBlackMarketPackType.get(kit, 0) < count:
            refuse("RequiredObjectsMissing")
    for wanted in required:
        if wanted.RequiredType == RequiredType.Achievement and not has_achieved(game, wanted.TypeId):
            refuse("RequiredObjectsMissing")
        if wanted.RequiredType != RequiredType.SceneObject:
            continue
        if is_drawing(game, wanted.TypeId):
            if not is_collected(game, wanted.TypeId):
                refuse("RequiredObjectsMissing")
            continue
        owned = [thing for thing in (*game.data.Sector.SectorScene.SceneObjects,
                                     *game.data.TechnologyCenter.ResearchedTechnologies)
                 if thing.TypeId == wanted.TypeId and level_of(thing) >= wanted.Level]
        if len(owned) < wanted.Count:
            refuse("RequiredObjectsMissing")


def is_drawing(game: Game, type_id: int) -> bool:
    kind = game.configuration.types.get(type_id)
    return kind is not None and kind.DrawingInfo is not None


def is_collected(game: Game, drawing: int) -> bool:
    """Returns true if the player has all parts of a drawing."""
    archived = game.data.DrawingArchive.Drawings.find(TypeId=drawing) if game.data.DrawingArchive else None
    return archived is not None and all(archived.DrawingInfo.DrawingParts.raw)


def use_drawing(game: Game, kind: SceneObjectType, count: int = 1) -> None:
    """Takes the parts of the drawing for the first level of a technology. With a count of -1, gives the parts back."""
    for wanted in kind.SaleableInfo.RequiredObjects if kind.TechnologyInfo else ():
        if wanted.RequiredType == RequiredType.SceneObject and is_drawing(game, wanted.TypeId):
            drawing = game.data.DrawingArchive.Drawings.find(TypeId=wanted.TypeId).DrawingInfo
            drawing.DrawingParts = [held - count for held in drawing.DrawingParts]


def kits_for(game: Game, kind: SceneObjectType, level: int) -> list[tuple[int, int]]:
    return [(wanted.TypeId, wanted.Count)
            for wanted in game.configuration.saleable_level(kind.Id, level).RequiredObjects
            if wanted.RequiredType == RequiredType.BlackMarketPackItem]


def queue_is_full(game: Game, kind: SceneObjectType) -> bool:
    """Returns true if the player has no free worker for such a building, or no free researcher for such a technology.
    Only the groups of buildings in FUNCTIONAL need a worker. Defences and decorations need none."""
    construction = game.data.ConstructionData
    if kind.TechnologyInfo:
        busy = sum(map(in_progress, game.data.TechnologyCenter.ResearchedTechnologies))
        return busy >= (construction.RegularResearchersCount
                        + len(construction.AdditionalResearchersExpireDateTimes))
    if kind.BuildingInfo.GroupId not in FUNCTIONAL:
        return False
    types = game.configuration.types
    if is_for_future_city(kind):  # Only upgraded workers can build in the city of the future.
        busy = sum(in_progress(building) and is_for_future_city(types[building.TypeId])
                   for building in game.data.Sector.SectorScene.SceneObjects)
        # As in the client, one building can be under construction in this city even if the player has no upgraded
        # worker.
        return busy > 0 and busy >= construction.UpgradedConstructionWorkersCount
    busy = sum(in_progress(building) and not is_broken(building)
               and types[building.TypeId].BuildingInfo.GroupId in FUNCTIONAL
               for building in game.data.Sector.SectorScene.SceneObjects)
    return busy >= (construction.ConstructionWorkersCount
                    + len(construction.AdditionalWorkersExpireDateTimes))


def is_for_future_city(kind: SceneObjectType) -> bool:
    return bool(kind.GraphicsInfo and kind.GraphicsInfo.Layer == SceneLayer.Future)
