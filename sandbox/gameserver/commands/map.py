"""The world map, which the client loads in blocks."""

from __future__ import annotations

from typing import Any, Iterable
from zlib import crc32

from ..game import Game
from ..map.pattern import free_position_in_block, taken_positions
from ..players.passers_by import on_their_way
from ..records.envelope import MapBlocksInput, MapRefreshInput, MapTrackingBlock, TowerPositionInput
from .registry import query

Block = tuple[int, int]  # the column and the row

BLOCK_SIZE = 20
TOWERS_BLOCK_SIZE = 2000
MAP_SIZE = {"x": -999, "y": -999, "v": 999, "u": 999}


def blocks_of(notes: list[dict], size: int) -> dict[Block, list[dict]]:
    """Returns notes in wire form by their blocks. It doesn't create records, because there are hundreds of notes in
    each request."""
    found: dict[Block, list[dict]] = {}
    for note in notes:
        if pos := note.get("m"):
            found.setdefault((pos["x"] // size, pos["y"] // size), []).append(note)
    return found


def notes_in(game: Game, blocks: Iterable[Block]) -> dict[Block, dict[str, list[dict]]]:
    """Returns the players ("n") and the locations ("l") in each block. Each block also has a free position to which the
    player can move. The client shows it as an empty base, so it is returned as one of the players."""
    players, places = (blocks_of(notes, BLOCK_SIZE) for notes in (game.state.UserNotes, game.state.LocationNotes))
    taken = taken_positions(game)
    found = {}
    for block in blocks:
        free_position = free_position_in_block(game, block, BLOCK_SIZE, taken)
        found[block] = {"n": players.get(block, []) + ([free_position.data] if free_position else []),
                        "l": places.get(block, [])}
    return found


def joined_blocks(blocks: Iterable[dict[str, list[dict]]]) -> dict[str, list[dict]]:
    return {kind: [note for notes in blocks for note in notes[kind]] for kind in ("n", "l")}


@query("GetMap", MapBlocksInput)
def get_map(game: Game, sent: MapBlocksInput) -> dict[str, Any]:
    return joined_blocks(notes_in(game, {(block.X, block.Y) for block in sent.Blocks}).values())


@query("GetMapSize")
def get_map_size(game: Game) -> dict[str, Any]:
    return {"m": MAP_SIZE}


@query("GetTowersMap", MapBlocksInput)
def get_towers_map(game: Game, sent: MapBlocksInput) -> dict[str, Any]:
    found = blocks_of(game.state.LocationNotes, TOWERS_BLOCK_SIZE)
    return {"l": [note for block in {(block.X, block.Y) for block in sent.Blocks} for note in found.get(block, [])]}


@query("GetTowersMapSize")
def get_towers_map_size(game: Game) -> dict[str, Any]:
    return {"m": MAP_SIZE}


@query("GetLocationPosition", TowerPositionInput)
def get_location_position(game: Game, sent: TowerPositionInput) -> dict[str, Any] | None:
    """Returns the position of a tower. On this server, the number of a tower is its id."""
    places = [location["m"] for location in game.state.LocationNotes
              if location["i"] == sent.TowerNumber and location.get("t")]
    return places[0] if places else None


@query("GetMapBlocks", MapRefreshInput)
def refresh_map(game: Game, sent: MapRefreshInput) -> dict[str, Any]:
    """Returns those blocks of the map that have changed since the client last asked, and all marches on the map. The
    client stores a hash of each block. If the hash of the present content is another one, the block has changed."""
    tracked_blocks = {block_with_id(each.Id): each for each in sent.TrackedBlocks}
    changed, blocks = [], []
    for block, notes in notes_in(game, tracked_blocks).items():
        present_hash = crc32(repr(notes).encode())
        if tracked_blocks[block].MapHash != present_hash:
            changed.append(notes)
            # `UnitsHash` is a hash of the marches in this block. With it, a server could leave out unchanged marches.
            # This server always sends all marches, so the hash can be constant.
            blocks.append(MapTrackingBlock(Id=tracked_blocks[block].Id, MapHash=present_hash, UnitsHash=1).data)
    marches = [march.data for march in on_their_way(game)]
    return joined_blocks(changed) | {"b": blocks, "u": marches}


def block_with_id(block_id: int) -> Block:
    """Returns the column and the row of a block. Its id has the column in the upper bits and the row in the lower 16
    bits. The column and the row can be negative."""
    row = (block_id & 0xFFFF ^ 0x8000) - 0x8000
    return block_id >> 16, row
