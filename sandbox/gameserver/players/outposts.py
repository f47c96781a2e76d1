"""The buildings of other players on the map."""

from __future__ import annotations

from typing import Iterator

from ..army.armies import Counts
from ..game import Game
from ..heroes.powers import Effect, effect_bonus
from ..map.external_buildings import external_building_levels
from ..notes import user_note
from ..records.enums import ObjectTypeId
from ..records.social import ExternalSlotNote, UserNote
from ..timed_events import TimedEvent, background_event_source
from ..times import HOUR_MS

REPAIR_MS = 8 * HOUR_MS  # the time after which an owner has repaired a building
# The player gets no screws for destroying a building if its owner's level is too low. Each pair has a highest level of
# the player, and by how many levels the owner may be lower. For example, players of the levels 20 to 35 get screws if
# the owner is at most 10 levels lower. From level 60 on, the owner may be 20 levels lower.
ALLOWED_DIFFERENCES = ((19, 19), (35, 10), (36, 11), (37, 12), (38, 13), (39, 14), (55, 15), (56, 16), (57, 17),
                       (58, 18), (59, 19))


def outpost(game: Game, owner_id: int, slot_id: int) -> ExternalSlotNote | None:
    owner = user_note(game, owner_id)
    return owner.ExternalSlots.find(SlotId=slot_id) if owner else None


def outpost_guards(place: ExternalSlotNote) -> Counts:
    level = place.BuildingInfo.Level
    return {int(ObjectTypeId.InfantryUnit1): 12 * level, int(ObjectTypeId.InfantryUnit3): 3 * level}


def screws_for_destruction(game: Game, owner: UserNote, place: ExternalSlotNote) -> int:
    """Returns the number of screws that the player gets for destroying a building."""
    level, building = game.data.Account.Level, place.BuildingInfo
    if owner.Level < level - next((lower for most, lower in ALLOWED_DIFFERENCES if level <= most), 20):
        return 0
    prize = external_building_levels(game, building.BuildingTypeId)[building.Level - 1].ScrewsForDestruction
    return int(prize * (1 + effect_bonus(game, Effect.ScrewsFromOthers) / 100))


def set_broken(owner: UserNote, place: ExternalSlotNote, is_broken: bool) -> None:
    place.BuildingInfo.IsBroken = is_broken
    owner.Revision += 1


def break_outpost(game: Game, owner: UserNote, place: ExternalSlotNote, time: int) -> None:
    """Breaks another player's building. Its owner repairs it after some time."""
    set_broken(owner, place, is_broken=True)
    game.state.Repairs.append([time + REPAIR_MS, owner.Id, place.SlotId])


@background_event_source
def outpost_repairs(game: Game) -> Iterator[TimedEvent]:
    for repair in game.state.Repairs:
        yield repair[0], lambda game, now, repair=repair: finish_repair(game, repair)


def finish_repair(game: Game, repair: list[int]) -> None:
    game.state.Repairs.remove(repair)
    _, owner_id, slot_id = repair
    if place := outpost(game, owner_id, slot_id):
        set_broken(user_note(game, owner_id), place, is_broken=False)
