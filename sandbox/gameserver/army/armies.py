"""Numbers of troops by type: their strength, their losses in a battle, and what happens to the losses."""

from __future__ import annotations

from math import floor

from ..configuration import level_of
from ..errors import WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..heroes.powers import Wisdom, vip_bonus, wisdom_bonus
from ..records.configuration import TroopsLevelInfo
from ..records.enums import MarchOrderId, ObjectTypeId, TargetObjectTypeId, TroopsGroupId, TroopsKindId
from ..records.player import ResurrectionKit, Troops, Unit, UserHospitalData
from ..sector.bonuses import building_levels
from ..times import DAY_MS
from ..world import IN_PROGRESS

Counts = dict[int, int]

# The types of lost troops: those that the player can buy back for gold, those that the hospital can heal, and those
# that fell in a massacre.
PAID_LOSSES, HEALABLE_LOSSES, MASSACRE_LOSSES = 0, 1, 2
MASSACRE = 200_007  # the tournament in which alliances fight at towers
# The defence value of a scout that counts as its power. The client uses the fourth value for this, so the server must
# use it too.
SCOUT_POWER_INDEX = 3


def counts_of(troops: Troops | None) -> Counts:
    return dict(troops.CountByType.items()) if troops is not None else {}


def troops_of(counts: Counts) -> Troops:
    return Troops(CountByType={kind: number for kind, number in counts.items() if number > 0})


def copy_of_troops(troops: Troops | None) -> Troops:
    """Returns a copy of the troops as they are now, for a report."""
    return troops_of(counts_of(troops))


def add_to(troops: Troops, counts: Counts) -> None:
    for kind, number in counts.items():
        troops.CountByType[kind] = troops.CountByType.get(kind, 0) + number


def require_troops(troops: Troops | None, wanted: Counts) -> None:
    """Refuses the request if there are fewer troops than wanted."""
    available = counts_of(troops)
    if any(number < 1 or available.get(kind, 0) < number for kind, number in wanted.items()):
        raise Refusal(WRONG_TROOPS_COUNT, "There are fewer troops")


def take_from(troops: Troops, wanted: Counts) -> None:
    """Removes troops from an army. Refuses the request if the army has too few of them."""
    require_troops(troops, wanted)
    for kind, number in wanted.items():
        remaining = troops.CountByType.get(kind) - number
        if remaining:
            troops.CountByType[kind] = remaining
        else:
            del troops.CountByType[kind]


def total_counts(*parts: Counts) -> Counts:
    """Returns the sum of several numbers of troops."""
    total: Counts = {}
    for part in parts:
        for kind, number in part.items():
            total[kind] = total.get(kind, 0) + number
    return total


def counts_without(counts: Counts, gone: Counts) -> Counts:
    """Returns the troops that are left when some are gone."""
    return {kind: number - gone.get(kind, 0) for kind, number in counts.items() if number > gone.get(kind, 0)}


def bunker_unit(game: Game) -> Unit | None:
    """Returns the player's unit in the bunker, or None."""
    me = game.user.Id
    return next((unit for unit in game.data.WorldData.Units
                 if unit.OwnerUserId == me and unit.TargetUserId == me and unit.StateInTargetSector is not None
                 and unit.TroopsPayload is not None and unit.TroopsPayload.Order == MarchOrderId.Bunker), None)


def guests_at_base(game: Game) -> list[Unit]:
    """Returns the units of other players that stay at the player's base."""
    me = game.user.Id
    return [unit for unit in game.data.WorldData.Units
            if unit.OwnerUserId != me and unit.TargetUserId == me and unit.StateInTargetSector is not None]


def unit_staying_at(game: Game, target: int, attack: int | None = None, slot: int | None = None,
                    owner: int | None = None) -> Unit | None:
    """Returns the unit of a player that stays at a target, or None. `attack` is the joint attack that the unit waits
    for, and `slot` the place of a building on the map. Without an owner, finds the player's own unit."""
    return next((unit for unit in game.data.WorldData.Units
                 if unit.OwnerUserId == (owner or game.user.Id) and unit.TargetUserId == target
                 and unit.StateInTargetSector is not None and unit.TroopsPayload is not None
                 and unit.CooperativeAttackId == attack and unit.TargetExternalSlotId == slot), None)


def occupies(game: Game, target: int) -> bool:
    """Returns true if the player's troops occupy a base. The player can rob this base without using up one of the day's
    robberies."""
    stationed = unit_staying_at(game, target)
    return stationed is not None and stationed.TroopsPayload.Order == MarchOrderId.Occupation


def troops_level(game: Game, kind: int) -> TroopsLevelInfo:
    return game.configuration.types[kind].TroopsInfo.LevelInfos[0]


def attack_power(game: Game, counts: Counts) -> float:
    return sum(number * troops_level(game, kind).BattleParameters.Attack for kind, number in counts.items())


def defence_power(game: Game, counts: Counts) -> float:
    """Returns the defence of these troops against attackers of all groups in equal numbers."""
    total = 0.0
    for kind, number in counts.items():
        defences = [each.Defence for each in troops_level(game, kind).BattleParameters.Defence]
        total += number * sum(defences) / len(defences)
    return total


def upkeep(game: Game, counts: Counts) -> float:
    """Returns the money that these troops cost in an hour, without bonuses."""
    return -sum(number * troops_level(game, kind).Resources.Money for kind, number in counts.items())


def turret_troops(game: Game) -> Counts:
    """Returns the troops in the player's turrets that aren't broken."""
    return total_counts(*({level.TroopsTypeId: 1} for building, level in building_levels(game)
                          if level.TroopsTypeId is not None and not building.BuildingInfo.Broken))


def capacity(game: Game, counts: Counts) -> float:
    return sum(number * troops_level(game, kind).ResourcesCapacity for kind, number in counts.items())


def own_capacity(game: Game, counts: Counts) -> float:
    """Returns how many resources the player's troops can carry, with bonuses."""
    return capacity(game, counts) * (1 + load_bonus(game) / 100)


def load_bonus(game: Game) -> float:
    return vip_bonus(game, "CapacityBonus") + wisdom_bonus(game, Wisdom.Load)


def losses_in_battle(counts: Counts, power: float, against: float) -> Counts:
    """Returns the losses of one side in a battle. The stronger side keeps at least one of each type."""
    share = lost_share(power, against)
    lost = {kind: min(floor(number * share + 0.5), number - (share < 1)) for kind, number in counts.items()}
    return {kind: number for kind, number in lost.items() if number > 0}


def lost_share(power: float, against: float) -> float:
    """Returns which part of its troops one side loses in a battle, from 0 to 1. The weaker side loses all troops. The
    stronger side loses fewer the stronger it is."""
    return 1.0 if power <= against else (against / power) ** 1.5


def troops_of_kind(game: Game, counts: Counts, wanted: TroopsKindId) -> Counts:
    return {kind: number for kind, number in counts.items()
            if game.configuration.types[kind].TroopsInfo.KindId == wanted}


def power_by_kind(game: Game, counts: Counts) -> float:
    """Returns the power of troops as the client measures it for the room in the bunker and the hospital. For attackers
    this is their attack, for defenders their defence, and for scouts the fourth of their defence values."""
    power_of_scouts = sum(number * troops_level(game, kind).BattleParameters.Defence[SCOUT_POWER_INDEX].Defence
                          for kind, number in troops_of_kind(game, counts, TroopsKindId.Recon).items())
    return (attack_power(game, troops_of_kind(game, counts, TroopsKindId.Attacking))
            + defence_power(game, troops_of_kind(game, counts, TroopsKindId.Defensive)) + power_of_scouts)


def limited_by_beds(game: Game, wounded: Counts) -> Counts:
    """Returns how many of the wounded troops the hospital still has room for. The power of troops decides how much room
    they need. If there isn't enough room, the hospital takes the same percentage of the wounded of each type."""
    in_hospital = total_counts(*(counts_of(kit.Losses) for kit in game.data.HospitalData.ResurrectionKits
                                 if kit.LossesType == HEALABLE_LOSSES))
    room = sum(level.FreeLossesPowerLimit or 0 for _, level in building_levels(game))
    free_room = room * (1 + wisdom_bonus(game, Wisdom.HospitalRoom) / 100) - power_by_kind(game, in_hospital)
    needed_room = power_by_kind(game, wounded)
    share = min(max(free_room, 0) / needed_room, 1) if needed_room else 1
    return {kind: int(number * share) for kind, number in wounded.items()}


def is_future_troop(game: Game, kind: int) -> bool:
    group = game.configuration.types[kind].TroopsInfo.GroupId
    return TroopsGroupId.FutureInfantry <= group <= TroopsGroupId.FutureAerospace


def future_percents(game: Game) -> float:
    """Returns the percentage of the lost troops of the future that can be bought back. The price falls by the same
    percentage."""
    return float(game.setting("future_losses_resurrection_percents:") or 0)


def is_massacre(game: Game) -> bool:
    """Returns true during the tournament in which alliances fight at towers."""
    state = game.data.QuestData.OpenedStates.find(PrototypeId=MASSACRE)
    return state is not None and state.StateId == IN_PROGRESS and state.TimeDeadline > game.now


def record_massacre_losses(game: Game, lost: Counts) -> Counts:
    """Records most of the troops that fell in a massacre, the tournament in which alliances fight at towers. After the
    tournament, the player gets them back for free. Returns the other losses, which are recorded like those of any other
    battle."""
    now = game.now
    percents = float(game.setting("massacre_losses_main_percents:") or 0)
    saved = {kind: int(number * percents / 100) for kind, number in lost.items()}
    if any(saved.values()):
        deadline = game.data.QuestData.OpenedStates.find(PrototypeId=MASSACRE).TimeDeadline
        days = float(game.setting("massacre_losses_days_limit:") or 0)
        game.data.HospitalData.ResurrectionKits.append(ResurrectionKit(
            LossesLocation=int(TargetObjectTypeId.Tower), LossesDate=now, ExpirationDate=deadline + int(days * DAY_MS),
            Losses=troops_of(saved), LossesType=MASSACRE_LOSSES, IsPvP=True))
    return counts_without(lost, saved)


def share_of_losses(lost: Counts, percents: float) -> Counts:
    """Returns a percentage of the fallen troops of each type. Rounds only the sum over all types, because rounding each
    type down would lose too many. For example, if two types have lost one soldier each, 50 % are one soldier, and not
    none. The types that lose most by rounding down get one more, until the sum is reached."""
    parts = {kind: number * percents / 100 for kind, number in lost.items()}
    saved = {kind: int(part) for kind, part in parts.items()}
    missing = floor(sum(parts.values()) + 0.5) - sum(saved.values())
    for kind in sorted(parts, key=lambda each: saved[each] - parts[each])[:missing]:
        saved[kind] += 1
    return saved


def percent_to_heal(game: Game, attacking: bool) -> float:
    """Returns the percentage of the fallen troops that the hospital can heal. `attacking` is true if they fell in an
    attack of the player, and false if they fell in a defence."""
    hospital = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdHospital)
    level = game.configuration.building_level(hospital) if hospital is not None and level_of(hospital) else None
    if level is None:
        return 0.0
    return level.FreeLossesResurrectionPercentAttack if attacking else level.FreeLossesResurrectionPercentDefence


def record_losses(game: Game, lost: Counts, place: TargetObjectTypeId, attacking: bool, against_player: bool) -> None:
    """Records fallen troops that the player can get back. A percentage of them can be healed in the hospital, as far as
    it has beds. Another percentage can be bought back with gold. Both are percentages of all fallen troops, so healed
    troops don't reduce the number that can be bought back."""
    rules = game.configuration.data.HospitalData
    now = game.now
    healed_percent = percent_to_heal(game, attacking)
    if game.data.HospitalData is None:
        game.data.HospitalData = UserHospitalData(ResurrectionKits=[])
    # In the tournament in which alliances fight at towers, called massacre, most of the fallen troops return for free
    # later. Only the remaining ones can be healed or bought back.
    if place == TargetObjectTypeId.Tower and is_massacre(game):
        lost = record_massacre_losses(game, lost)
    # Only a percentage of the lost troops can be bought back. Troops of the future have another percentage.
    bought_percents = {kind: rules.LossesResurrectionPercents for kind in lost}
    bought_percents.update((kind, future_percents(game)) for kind in lost if is_future_troop(game, kind))
    can_be_bought = {kind: int(number * bought_percents[kind] / 100) for kind, number in lost.items()}
    can_be_healed = limited_by_beds(game, share_of_losses(lost, healed_percent))
    for losses, saved in ((HEALABLE_LOSSES, can_be_healed), (PAID_LOSSES, can_be_bought)):
        if any(saved.values()):
            game.data.HospitalData.ResurrectionKits.append(ResurrectionKit(
                LossesLocation=int(place), LossesDate=now,
                ExpirationDate=now + int(rules.TroopsResurrectionDaysLimit * DAY_MS), Losses=troops_of(saved),
                LossesType=losses, IsPvP=against_player))
