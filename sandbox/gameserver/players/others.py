"""What the other players, the raiders and the guards of places have: it follows from their levels."""

from __future__ import annotations

from ..army.armies import Counts, counts_of, total_counts
from ..game import Game
from ..heroes.powers import Effect
from ..records.battles import BattleResult, LightEffectItem
from ..records.belongings import UserGeneralInfo, UserInventoryData, UserInventorySlot
from ..records.enums import MarchOrderId, ObjectTypeId
from ..records.player import ConstructionObjInfo, InventoryItemObjInfo, SceneObject
from ..records.social import LocationNote, UserNote
from ..sector.economy import MINED, MONEY, TITANITE, URANIUM
from ..times import DAY_MS, HOUR_MS

TROOPER, FURY, BUGGY = ObjectTypeId.InfantryUnit1, ObjectTypeId.InfantryUnit3, ObjectTypeId.ArmoredUnit1
GUARD = 2001
LOOT = (MONEY, URANIUM, TITANITE)
STOCK_PER_LEVEL = 400.0
RECOVERY_MS = 8 * HOUR_MS
LEVELS_FOR_A_SLOT, LEVELS_FOR_A_BETTER_ITEM = 8, 12


def base_troops(note: UserNote) -> Counts:
    """Of a player, at home."""
    return {int(TROOPER): 3 * note.Level, int(FURY): note.Level, int(BUGGY): note.Level // 3}


def general(note: UserNote) -> UserGeneralInfo:
    """Who guards a player's base, and leads his armies. Nobody has another general with this id."""
    return UserGeneralInfo(Id=note.Id, TypeId=GUARD, Rarity=1, Rank=1, Level=1, Element=note.Id % 3 + 1)


def equipment(game: Game, note: UserNote) -> UserInventoryData:
    """What the player's hero wears: the higher his level the better it is, and the more of it he has."""
    slots = [slot for slot in game.configuration.data.InventoryData.InventorySlots if len(slot.InventoryItemGroups)]
    worn = {}
    for slot in slots[:1 + note.Level // LEVELS_FOR_A_SLOT]:
        fitting = [kind for kind in game.configuration.types.values()
                   if kind.InventoryItemInfo and kind.InventoryItemInfo.Group in slot.InventoryItemGroups]
        if not fitting:
            continue
        kind = fitting[note.Id % len(fitting)]
        info = kind.InventoryItemInfo
        worn[slot.Id] = SceneObject(
            Id=slot.Id, TypeId=kind.Id,
            ConstructionInfo=ConstructionObjInfo(Level=min(note.Level // LEVELS_FOR_A_BETTER_ITEM, len(info.LevelInfos) - 1)),
            InventoryItemInfo=InventoryItemObjInfo(SlotId=slot.Id, BaseAttackBonus=info.MaxBaseAttackBonus or 0.0,
                                                   BaseDefenseBonus=info.MaxBaseDefenseBonus or 0.0))
    return UserInventoryData(InventoryItemsById=worn, InventorySlotsById={slot.Id: UserInventorySlot(Id=slot.Id) for slot in slots})


def shield_against(note: UserNote, order: int, time: int) -> LightEffectItem | None:
    """Of a player, against whoever comes."""
    kinds = (Effect.Shield,) + (Effect.CoverFromScouts,) * (order == MarchOrderId.Intelligence)
    return next((effect for effect in note.EffectItems if effect.TypeId in kinds and effect.Until > time), None)


def location_guards(note: LocationNote) -> Counts:
    """Of a mine that a player holds, or of a tower or city; nobody is at a free mine, and few at a free tower."""
    place = note.TowerInfo or note.CityInfo
    if place is not None:
        share = place.Level / (2 if note.OccupantAllianceId is None else 1)
        return {int(TROOPER): int(30 * share), int(BUGGY): int(5 * share)}
    return {int(TROOPER): 40, int(FURY): 10} if note.OccupantUserId else {}


def unreplaced(game: Game, target: int) -> Counts:
    """Of those who fell there, who hasn't been replaced yet."""
    fallen = game.state.Fallen.get(str(target))
    if fallen is None:
        return {}
    share = max(1 - (game.data.NormalizationTime - fallen["t"]) / RECOVERY_MS, 0.0)
    return {int(kind): int(number * share) for kind, number in fallen["c"].items()}


def defenders(game: Game, note: UserNote | LocationNote) -> Counts:
    """Those who are there now."""
    full, gone = (base_troops(note), unreplaced(game, note.Id)) if isinstance(note, UserNote) else (
        location_guards(note), unreplaced(game, -note.Id))
    left = {kind: number - gone.get(kind, 0) for kind, number in full.items()}
    return {kind: number for kind, number in left.items() if number > 0}


def note_losses(game: Game, report: BattleResult, is_taken: bool = False) -> None:
    """Whoever takes a place has other guards there."""
    target, lost = report.SectorUserId, counts_of(report.OpponentTroopsLosses)
    counts, noted = total_counts(unreplaced(game, target), lost), game.state.Fallen
    noted.pop(str(target), None)
    if counts and not is_taken:
        noted[str(target)] = {
            "c": {str(int(kind)): number for kind, number in counts.items()}, "t": game.data.NormalizationTime}


def defence_bonus_of(note: UserNote | LocationNote) -> float:
    """By how many percent the buildings of a player, a tower or a city help whoever defends them."""
    if isinstance(note, UserNote):
        return float(note.Level)
    place = note.TowerInfo or note.CityInfo
    return 10.0 * place.Level if place else 0.0


def raid_troops(level: int, number: int) -> Counts:
    """Of a place to raid: `number` tells how many of them came there, from 1 to 3. A beginner's guards beat those of the
    first level, and each level takes a larger army than the one before."""
    counts = {int(TROOPER): (level * level + level + 2) * (number + 1) // 2, int(FURY): (level - 1) * number,
              int(BUGGY): (level - 2) * number}
    return {kind: count for kind, count in counts.items() if count > 0}


def stock(game: Game, note: UserNote) -> list[float]:
    """What a player has that can be carried off. He makes good in a day what was robbed."""
    robbed = game.state.Robbed.get(str(note.Id))
    full = note.Level * STOCK_PER_LEVEL
    missing = 0.0
    if robbed is not None:
        passed = (game.data.NormalizationTime - robbed["t"]) / DAY_MS
        missing = max(robbed["a"] - full * passed, 0.0)
    amounts = [0.0] * 9
    for kind in LOOT:
        amounts[kind] = full - missing
    return amounts


def within_reach(goods: list[float]) -> list[float]:
    """What robbers find: the rest is in the bunker."""
    return [float(int(amount / 2)) for amount in goods]


def rob(game: Game, note: UserNote, room: float, wanted: int | None = None) -> list[float]:
    """As much of each kind as lies open, and as the robbers can carry; of the wanted one all that they can."""
    first = MINED.get(wanted)
    there = stock(game, note)
    open_to_all = within_reach(there)[MONEY]
    loot = [0.0] * 9
    if first in LOOT:
        loot[first] = float(int(min(open_to_all, room)))
    others = [kind for kind in LOOT if kind != first]
    each = float(int(min(open_to_all, (room - sum(loot)) / len(others))))
    for kind in others:
        loot[kind] = each
    missing = note.Level * STOCK_PER_LEVEL - there[MONEY]
    game.state.Robbed[str(note.Id)] = {"a": missing + sum(loot) / len(LOOT), "t": game.data.NormalizationTime}
    return loot
