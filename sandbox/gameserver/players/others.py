"""The troops and resources of the other players, raiders and guards. They depend on the levels of their owners."""

from __future__ import annotations

from ..army.armies import Counts, counts_of, total_counts
from ..configuration import no_resources
from ..game import Game
from ..heroes.powers import Effect
from ..notes import target_id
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
    """Returns the troops in another player's base."""
    return {int(TROOPER): 3 * note.Level, int(FURY): note.Level, int(BUGGY): note.Level // 3}


def general(note: UserNote) -> UserGeneralInfo:
    """Returns the general who guards another player's base and leads the armies. The general has the player's id."""
    return UserGeneralInfo(Id=note.Id, TypeId=GUARD, Rarity=1, Rank=1, Level=1, Element=note.Id % 3 + 1)


def equipment(game: Game, note: UserNote) -> UserInventoryData:
    """Returns the equipment of another player's hero. It gets better with the player's level."""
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
            ConstructionInfo=ConstructionObjInfo(Level=min(note.Level // LEVELS_FOR_A_BETTER_ITEM,
                                                           len(info.LevelInfos) - 1)),
            InventoryItemInfo=InventoryItemObjInfo(SlotId=slot.Id, BaseAttackBonus=info.MaxBaseAttackBonus or 0.0,
                                                   BaseDefenseBonus=info.MaxBaseDefenseBonus or 0.0))
    return UserInventoryData(InventoryItemsById=worn,
                             InventorySlotsById={slot.Id: UserInventorySlot(Id=slot.Id) for slot in slots})


def shield_against(note: UserNote, order: int, time: int) -> LightEffectItem | None:
    """Returns the effect that protects another player's base from this order, or None."""
    kinds = (Effect.Shield,) + (Effect.CoverFromScouts,) * (order == MarchOrderId.Intelligence)
    return next((effect for effect in note.EffectItems if effect.TypeId in kinds and effect.Until > time), None)


def location_guards(note: LocationNote) -> Counts:
    """Returns the guards of a location. Free mines have none, and free towers have few."""
    place = note.TowerInfo or note.CityInfo
    if place is not None:
        share = place.Level / (2 if note.OccupantAllianceId is None else 1)
        return {int(TROOPER): int(30 * share), int(BUGGY): int(5 * share)}
    return {int(TROOPER): 40, int(FURY): 10} if note.OccupantUserId else {}


def unreplaced(game: Game, target: int) -> Counts:
    """Returns the troops that fell at this target and haven't been replaced yet."""
    fallen = game.state.Fallen.get(str(target))
    if fallen is None:
        return {}
    share = max(1 - (game.now - fallen["t"]) / RECOVERY_MS, 0.0)
    return {int(kind): int(number * share) for kind, number in fallen["c"].items()}


def defenders(game: Game, note: UserNote | LocationNote) -> Counts:
    """Returns the troops that defend a base or a location now."""
    full, gone = (base_troops(note), unreplaced(game, note.Id)) if isinstance(note, UserNote) else (
        location_guards(note), unreplaced(game, target_id(note.Id)))
    remaining_troops = {kind: number - gone.get(kind, 0) for kind, number in full.items()}
    return {kind: number for kind, number in remaining_troops.items() if number > 0}


def note_losses(game: Game, report: BattleResult, is_taken: bool = False) -> None:
    """Records the losses of the defenders, because they need time to replace them. If the place was taken, it has new
    guards."""
    target, lost = report.SectorUserId, counts_of(report.OpponentTroopsLosses)
    counts = total_counts(unreplaced(game, target), lost)
    noted = game.state.Fallen
    noted.pop(str(target), None)
    if counts and not is_taken:
        noted[str(target)] = {
            "c": {str(int(kind)): number for kind, number in counts.items()}, "t": game.now}


def defence_bonus_of(note: UserNote | LocationNote) -> float:
    """Returns the bonus in percent that the buildings of a base, a tower or a city give its defenders."""
    if isinstance(note, UserNote):
        return float(note.Level)
    place = note.TowerInfo or note.CityInfo
    return 10.0 * place.Level if place else 0.0


def raid_troops(level: int, number: int) -> Counts:
    """Returns the troops of a raid location. `number` is its strength from 1 to 3. Each level needs a larger army than
    the one before."""
    counts = {int(TROOPER): (level * level + level + 2) * (number + 1) // 2, int(FURY): (level - 1) * number,
              int(BUGGY): (level - 2) * number}
    return {kind: count for kind, count in counts.items() if count > 0}


def resources_of_player(game: Game, note: UserNote) -> list[float]:
    """Returns the resources of another player. It takes a day to replace robbed resources."""
    robbed = game.state.Robbed.get(str(note.Id))
    full = note.Level * STOCK_PER_LEVEL
    missing = 0.0
    if robbed is not None:
        passed = (game.now - robbed["t"]) / DAY_MS
        missing = max(robbed["a"] - full * passed, 0.0)
    amounts = no_resources()
    for kind in LOOT:
        amounts[kind] = full - missing
    return amounts


def within_reach(goods: list[float]) -> list[float]:
    """Returns the resources that robbers can take. The rest is in the bunker."""
    return [float(int(amount / 2)) for amount in goods]


def rob_player(game: Game, note: UserNote, room: float, wanted: int | None = None) -> list[float]:
    """Takes resources from another player, and returns them. Robbers take as much of the wanted resource as
    possible."""
    first = MINED.get(wanted)
    there = resources_of_player(game, note)
    open_to_all = within_reach(there)[MONEY]
    loot = no_resources()
    if first in LOOT:
        loot[first] = float(int(min(open_to_all, room)))
    others = [kind for kind in LOOT if kind != first]
    each = float(int(min(open_to_all, (room - sum(loot)) / len(others))))
    for kind in others:
        loot[kind] = each
    missing = note.Level * STOCK_PER_LEVEL - there[MONEY]
    game.state.Robbed[str(note.Id)] = {"a": missing + sum(loot) / len(LOOT), "t": game.now}
    return loot
