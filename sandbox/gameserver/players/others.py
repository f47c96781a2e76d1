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
from ..times import DAY_MS

TROOPER, FURY = ObjectTypeId.InfantryUnit1, ObjectTypeId.InfantryUnit3
BUGGY, ELEPHANT = ObjectTypeId.ArmouredUnit1, ObjectTypeId.ArmouredUnit4
GUARD = 2001  # the type of general who guards the bases of other players
LOOT = (MONEY, URANIUM, TITANITE)  # the resources that can be robbed
STOCK_PER_LEVEL = 400.0  # the amount of each resource that a player has for each level
ORDINARY_LEVEL = 14  # Above this level, others have more troops and resources.
# The number of Elephants in another player's base grows with extra_levels(), but only up to this number of levels.
# Otherwise, the player's largest army couldn't beat strong players any more.
MOST_EXTRA_LEVELS = 20
RECOVERY_MS = 2 * DAY_MS  # the time in which fallen troops are replaced
# The hero of another player wears items, which depend on that player's level. After every LEVELS_FOR_A_SLOT levels, the
# hero wears one more item. After every LEVELS_FOR_A_BETTER_ITEM levels, the items rise by one level.
LEVELS_FOR_A_SLOT, LEVELS_FOR_A_BETTER_ITEM = 8, 12


def extra_levels(game: Game, note: UserNote) -> int:
    """Compares the levels of the player and of another player. Returns how far the lower one is above ORDINARY_LEVEL,
    or 0 if it isn't above. Other players become stronger with this number, so that they stay a match for the player."""
    return max(min(note.Level, game.data.Account.Level) - ORDINARY_LEVEL, 0)


def base_troops(game: Game, note: UserNote) -> Counts:
    """Returns the troops in another player's base."""
    counts = {int(TROOPER): 3 * note.Level, int(FURY): note.Level, int(BUGGY): note.Level // 3,
              int(ELEPHANT): min(extra_levels(game, note), MOST_EXTRA_LEVELS) ** 3 // 10}
    return {kind: number for kind, number in counts.items() if number > 0}


def general(note: UserNote) -> UserGeneralInfo:
    """Returns the general who guards another player's base and leads the armies. The general has the player's id."""
    return UserGeneralInfo(Id=note.Id, TypeId=GUARD, Rarity=1, Rank=1, Level=1, Element=note.Id % 3 + 1)


def equipment(game: Game, note: UserNote) -> UserInventoryData:
    """Returns the equipment of another player's hero. The player's level decides how many slots are filled, and how
    good the items are. The player's id decides which items they are."""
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
                                                   BaseDefenceBonus=info.MaxBaseDefenceBonus or 0.0))
    return UserInventoryData(InventoryItemsById=worn,
                             InventorySlotsById={slot.Id: UserInventorySlot(Id=slot.Id) for slot in slots})


def shield_against(note: UserNote, order: int, time: int) -> LightEffectItem | None:
    """Returns the effect that protects another player's base from this order, or None."""
    kinds = (Effect.Shield, Effect.CoverFromScouts) if order == MarchOrderId.Intelligence else (Effect.Shield,)
    return next((effect for effect in note.EffectItems if effect.TypeId in kinds and effect.Until > time), None)


def location_guards(game: Game, note: LocationNote) -> Counts:
    """Returns the guards of a location. Free mines have none, and free towers have few. Towers and cities have more if
    the player's level is above ORDINARY_LEVEL."""
    place = note.TowerInfo or note.CityInfo
    if place is not None:
        share = place.Level / (2 if note.OccupantAllianceId is None else 1)
        share *= 1 + max(game.data.Account.Level - ORDINARY_LEVEL, 0) / 8
        return {int(TROOPER): int(30 * share), int(BUGGY): int(5 * share)}
    return {int(TROOPER): 40, int(FURY): 10} if note.OccupantUserId else {}


def missing_defenders(game: Game, target: int) -> Counts:
    """Returns the troops that fell at this target and haven't been replaced yet."""
    fallen = game.state.Fallen.get(str(target))
    if fallen is None:
        return {}
    share = max(1 - (game.now - fallen["t"]) / RECOVERY_MS, 0.0)
    return {int(kind): int(number * share) for kind, number in fallen["c"].items()}


def defenders(game: Game, note: UserNote | LocationNote) -> Counts:
    """Returns the troops that defend a base or a location now."""
    full, gone = (base_troops(game, note), missing_defenders(game, note.Id)) if isinstance(note, UserNote) else (
        location_guards(game, note), missing_defenders(game, target_id(note.Id)))
    remaining_troops = {kind: number - gone.get(kind, 0) for kind, number in full.items()}
    return {kind: number for kind, number in remaining_troops.items() if number > 0}


def record_fallen_defenders(game: Game, report: BattleResult, is_taken: bool = False) -> None:
    """Records the defenders of a place who have fallen in a battle, because it takes two days to replace them.
    `report` names the place and the losses. If the attackers have taken the place, its new holder has a complete
    garrison there, so the losses are forgotten."""
    target, fallen = report.SectorUserId, counts_of(report.OpponentTroopsLosses)
    missing = total_counts(missing_defenders(game, target), fallen)
    fallen_by_target = game.state.Fallen
    fallen_by_target.pop(str(target), None)
    if missing and not is_taken:
        # "c" is the number of missing troops by type. They are replaced little by little, within RECOVERY_MS after the
        # time "t".
        fallen_by_target[str(target)] = {
            "c": {str(int(kind)): number for kind, number in missing.items()}, "t": game.now}


def defence_bonus_of(note: UserNote | LocationNote) -> float:
    """Returns the bonus in percent that the buildings of a base, a tower or a city give its defenders."""
    if isinstance(note, UserNote):
        return float(note.Level)
    place = note.TowerInfo or note.CityInfo
    return 10.0 * place.Level if place else 0.0


def raid_troops(level: int, number: int) -> Counts:
    """Returns the troops of a raid location. `number` is its strength from 1 to 3. Each level needs a larger army than
    the one before."""
    counts = {int(TROOPER): level * (level + 1) * (number + 1) // 2, int(FURY): (level - 1) * number,
              int(BUGGY): (level - 2) * number}
    return {kind: count for kind, count in counts.items() if count > 0}


def full_stock(game: Game, note: UserNote) -> float:
    """Returns how much of each resource another player has if nobody has robbed that player."""
    return note.Level * STOCK_PER_LEVEL + 100 * extra_levels(game, note) ** 2


def resources_of_player(game: Game, note: UserNote) -> list[float]:
    """Returns the resources that another player has now. It takes a day to replace robbed resources."""
    robbed = game.state.Robbed.get(str(note.Id))
    full = full_stock(game, note)
    missing = 0.0
    if robbed is not None:
        # "t" is the time of the last robbery. "a" is how much of each resource was missing then.
        days = (game.now - robbed["t"]) / DAY_MS
        missing = max(robbed["a"] - full * days, 0.0)
    resources = no_resources()
    for kind in LOOT:
        resources[kind] = full - missing
    return resources


def resources_outside_bunker(goods: list[float]) -> list[float]:
    """Returns the resources that robbers can take. The other half is in the bunker."""
    return [float(int(amount / 2)) for amount in goods]


def rob_player(game: Game, note: UserNote, room: float, wanted: int | None = None) -> list[float]:
    """Takes resources from another player, and returns them. `room` is how much the robbers can carry. `wanted` is the
    type of resource that they prefer. They take as much of it as possible, and then equal amounts of the others.
    Resources in the bunker are safe from robbers."""
    wanted_kind = MINED.get(wanted)
    stock = resources_of_player(game, note)
    # `Robbed` has only one number for each player, which stands for the missing money, uranium and titanite alike. So
    # another player always has equal amounts of the three, and `most_of_each` holds for all of them.
    most_of_each = resources_outside_bunker(stock)[MONEY]
    loot = no_resources()
    if wanted_kind in LOOT:
        loot[wanted_kind] = float(int(min(most_of_each, room)))
    others = [kind for kind in LOOT if kind != wanted_kind]
    amount = float(int(min(most_of_each, (room - sum(loot)) / len(others))))
    for kind in others:
        loot[kind] = amount
    missing = full_stock(game, note) - stock[MONEY]
    game.state.Robbed[str(note.Id)] = {"a": missing + sum(loot) / len(LOOT), "t": game.now}
    return loot
