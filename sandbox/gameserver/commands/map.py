"""The world map, block by block."""

from __future__ import annotations

from typing import Any
from zlib import crc32

from ..game import Game
from ..records.envelope import MapBlocksInput, MapRefreshInput, MapTrackingBlock, TowerPositionInput
from .registry import query

BLOCK_SIZE = 20
TOWERS_BLOCK_SIZE = 2000
MAP_SIZE = {"x": -999, "y": -999, "v": 999, "u": 999}


def notes_in(game: Game, blocks: set[tuple[int, int]], size: int = BLOCK_SIZE) -> dict[str, Any]:
    def inside(note: dict) -> bool:
        pos = note.get("m")
        return bool(pos) and (pos["x"] // size, pos["y"] // size) in blocks

    return {"n": [note for note in game.state["userNotes"] if inside(note)],
            "l": [note for note in game.state["locationNotes"] if inside(note)]}


@query("GetMap", MapBlocksInput)
def get_map(game: Game, sent: MapBlocksInput) -> dict[str, Any]:
    return notes_in(game, {(block.X, block.Y) for block in sent.Blocks})


@query("GetMapSize")
def get_map_size(game: Game) -> dict[str, Any]:
    return {"m": MAP_SIZE}


@query("GetTowersMap", MapBlocksInput)
def get_towers_map(game: Game, sent: MapBlocksInput) -> dict[str, Any]:
    blocks = {(block.X, block.Y) for block in sent.Blocks}
    return {"l": notes_in(game, blocks, TOWERS_BLOCK_SIZE)["l"]}


@query("GetTowersMapSize")
def get_towers_map_size(game: Game) -> dict[str, Any]:
    return {"m": MAP_SIZE}


@query("GetLocationPosition", TowerPositionInput)
def get_location_position(game: Game, sent: TowerPositionInput) -> dict[str, Any] | None:
    """Here a tower's number is its id."""
    places = [note["m"] for note in game.state["locationNotes"] if note["i"] == sent.TowerNumber]
    return places[0] if places else None


@query("GetMapBlocks", MapRefreshInput)
def refresh_map(game: Game, sent: MapRefreshInput) -> dict[str, Any]:
    """The blocks that aren't as the client knows them. Nobody marches here."""
    changed: dict[tuple[int, int], MapTrackingBlock] = {}
    for known in sent.TrackedBlocks:
        place = (known.Id >> 16, (known.Id & 0xFFFF ^ 0x8000) - 0x8000)
        state = crc32(repr(notes_in(game, {place})).encode())
        if known.MapHash != state:
            changed[place] = MapTrackingBlock(Id=known.Id, MapHash=state, UnitsHash=1)
    return notes_in(game, set(changed)) | {"b": [block.data for block in changed.values()]}
