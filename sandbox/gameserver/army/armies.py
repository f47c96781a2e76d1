"""Troops by numbers: how strong they are, what falls in a fight, and what becomes of it."""

from __future__ import annotations

from math import floor

from ..configuration import level_of
from ..errors import WRONG_TROOPS_COUNT, Refusal
from ..game import Game
from ..heroes.powers import Wisdom, vip, wisdom
from ..records.configuration import TroopsLevelInfo
from ..records.enums import MarchOrderId, ObjectTypeId, TargetObjectTypeId, TroopsGroupId, TroopsKindId
from ..records.player import ResurrectionKit, Troops, Unit, UserResurrectionData
from ..sector.bonuses import building_levels
from ..times import DAY_MS

Counts = dict[int, int]

PAID_LOSSES, FREE_LOSSES, MASSACRE_LOSSES = 0, 1, 2
MASSACRE, RUNS = 200_007, 5  # the tournament for which alliances fight at towers


def counts_of(troops: Troops | None) -> Counts:
    return dict(troops.CountByType.items()) if troops is not None else {}


def troops_of(counts: Counts) -> Troops:
    return Troops(CountByType={kind: number for kind, number in counts.items() if number > 0})


def noted(troops: Troops | None) -> Troops:
    """As they are now, whoever joins them or leaves later."""
    return troops_of(counts_of(troops))


def add_to(troops: Troops, counts: Counts) -> None:
    for kind, number in counts.items():
        troops.CountByType[kind] = troops.CountByType.get(kind, 0) + number


def check_there(troops: Troops | None, wanted: Counts) -> None:
    held = counts_of(troops)
    if any(number < 1 or held.get(kind, 0) < number for kind, number in wanted.items()):
        raise Refusal(WRONG_TROOPS_COUNT, "There are fewer troops")


def take_from(troops: Troops, wanted: Counts) -> None:
    check_there(troops, wanted)
    for kind, number in wanted.items():
        left = troops.CountByType.get(kind) - number
        if left:
            troops.CountByType[kind] = left
        else:
            del troops.CountByType[kind]


def total_counts(*parts: Counts) -> Counts:
    total: Counts = {}
    for part in parts:
        for kind, number in part.items():
            total[kind] = total.get(kind, 0) + number
    return total


def without(counts: Counts, gone: Counts) -> Counts:
    return {kind: number - gone.get(kind, 0) for kind, number in counts.items() if number > gone.get(kind, 0)}


def bunker_unit(game: Game) -> Unit | None:
    me = game.user.Id
    return next((unit for unit in game.data.WorldData.Units
                 if unit.OwnerUserId == me and unit.TargetUserId == me and unit.StateInTargetSector is not None
                 and unit.TroopsPayload is not None and unit.TroopsPayload.Order == MarchOrderId.Bunker), None)


def stay_at(game: Game, target: int, attack: int | None = None, slot: int | None = None,
            owner: int | None = None) -> Unit | None:
    """Troops that stay there, wait for that joint attack, or are at that place outside: without an owner the player's.
    """
    return next((unit for unit in game.data.WorldData.Units
                 if unit.OwnerUserId == (owner or game.user.Id) and unit.TargetUserId == target
                 and unit.StateInTargetSector is not None and unit.TroopsPayload is not None
                 and unit.CooperativeAttackId == attack and unit.TargetExternalSlotId == slot), None)


def occupies(game: Game, target: int) -> bool:
    """Who does gets his share there without a robbery of the day."""
    stayed = stay_at(game, target)
    return stayed is not None and stayed.TroopsPayload.Order == MarchOrderId.Occupation


def troops_level(game: Game, kind: int) -> TroopsLevelInfo:
    return game.configuration.types[kind].TroopsInfo.LevelInfos[0]


def attack_power(game: Game, counts: Counts) -> float:
    return sum(number * troops_level(game, kind).BattleParameters.Attack for kind, number in counts.items())


def defence_power(game: Game, counts: Counts) -> float:
    """Against attackers of all groups alike."""
    total = 0.0
    for kind, number in counts.items():
        defences = [each.Defense for each in troops_level(game, kind).BattleParameters.Defense]
        total += number * sum(defences) / len(defences)
    return total


def upkeep(game: Game, counts: Counts) -> float:
    """An hour's, without whatever lowers it."""
    return -sum(number * troops_level(game, kind).Resources.Money for kind, number in counts.items())


def turrets(game: Game) -> Counts:
    """Who mans those of the player that aren't broken."""
    return total_counts(*({level.TroopsTypeId: 1} for building, level in building_levels(game)
                          if level.TroopsTypeId is not None and not building.BuildingInfo.Broken))


def capacity(game: Game, counts: Counts) -> float:
    return sum(number * troops_level(game, kind).ResourcesCapacity for kind, number in counts.items())


def own_capacity(game: Game, counts: Counts) -> float:
    """With what helps the player's troops to carry more."""
    return capacity(game, counts) * (1 + load_bonus(game) / 100)


def load_bonus(game: Game) -> float:
    return vip(game, "CapacityBonus") + wisdom(game, Wisdom.Load)


def fallen(counts: Counts, power: float, against: float) -> Counts:
    """All of the weaker side; of the stronger one the fewer the stronger it is."""
    share = 1.0 if power <= against else (against / power) ** 1.5
    lost = {kind: floor(number * share + 0.5) for kind, number in counts.items()}
    return {kind: number for kind, number in lost.items() if number > 0}


def power_by_kind(game: Game, counts: Counts) -> float:
    """In what each of them is good for, as the client measures the room in the hospital."""
    kinds = {kind: game.configuration.types[kind].TroopsInfo.KindId for kind in counts}
    attackers, defenders = ({kind: number for kind, number in counts.items() if kinds[kind] == wanted}
                            for wanted in (TroopsKindId.Attacking, TroopsKindId.Defensive))
    scouts = sum(number * troops_level(game, kind).BattleParameters.Defense[-1].Defense
                 for kind, number in counts.items() if kinds[kind] == TroopsKindId.Recon)
    return attack_power(game, attackers) + defence_power(game, defenders) + scouts


def with_beds(game: Game, wounded: Counts) -> Counts:
    """As many as the hospital has room for beside those who are there."""
    there = total_counts(*(counts_of(kit.Losses) for kit in game.data.ResurrectionData.ResurrectionKits
                           if kit.LossesType == FREE_LOSSES))
    room = sum(level.FreeLossesPowerLimit or 0 for _, level in building_levels(game))
    left = room * (1 + wisdom(game, Wisdom.HospitalRoom) / 100) - power_by_kind(game, there)
    needed = power_by_kind(game, wounded)
    share = min(max(left, 0) / needed, 1) if needed else 1
    return {kind: int(number * share) for kind, number in wounded.items()}


def is_future_troop(game: Game, kind: int) -> bool:
    group = game.configuration.types[kind].TroopsInfo.GroupId
    return TroopsGroupId.FutureInfantry <= group <= TroopsGroupId.FutureAerospace


def future_percents(game: Game) -> float:
    """Of the lost troops of the future, how many can be bought back, and how much cheaper."""
    return float(game.setting("future_losses_resurrection_percents:") or 0)


def is_massacre(game: Game) -> bool:
    state = game.data.QuestData.OpenedStates.find(PrototypeId=MASSACRE)
    return state is not None and state.StateId == RUNS and state.TimeDeadline > game.data.NormalizationTime


def after_massacre(game: Game, lost: Counts) -> Counts:
    """Most of them come back for nothing when it is over. Gives the others."""
    now, percents = game.data.NormalizationTime, float(game.setting("massacre_losses_main_percents:") or 0)
    saved = {kind: int(number * percents / 100) for kind, number in lost.items()}
    if any(saved.values()):
        deadline = game.data.QuestData.OpenedStates.find(PrototypeId=MASSACRE).TimeDeadline
        days = float(game.setting("massacre_losses_days_limit:") or 0)
        game.data.ResurrectionData.ResurrectionKits.append(ResurrectionKit(
            LossesLocation=int(TargetObjectTypeId.Tower), LossesDate=now, ExpirationDate=deadline + int(days * DAY_MS),
            Losses=troops_of(saved), LossesType=MASSACRE_LOSSES, IsPvP=True))
    return without(lost, saved)


def wounded_of(lost: Counts, percents: float) -> Counts:
    """That share of all together, rounded: of each kind by itself nobody is left of a few."""
    parts = {kind: number * percents / 100 for kind, number in lost.items()}
    saved = {kind: int(part) for kind, part in parts.items()}
    more = floor(sum(parts.values()) + 0.5) - sum(saved.values())
    for kind in sorted(parts, key=lambda each: saved[each] - parts[each])[:more]:
        saved[kind] += 1
    return saved


def to_hospital(game: Game, lost: Counts, place: TargetObjectTypeId, attacking: bool, against_player: bool) -> None:
    """A share by the level of the hospital can be healed, another one be bought back."""
    rules, now = game.configuration.data.ResurrectionData, game.data.NormalizationTime
    hospital = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdHospital)
    level = game.configuration.building_level(hospital) if hospital is not None and level_of(hospital) else None
    free = 0.0 if level is None else (level.FreeLossesResurrectionPercentAttack if attacking
                                      else level.FreeLossesResurrectionPercentDefence)
    if game.data.ResurrectionData is None:
        game.data.ResurrectionData = UserResurrectionData(ResurrectionKits=[])
    if place == TargetObjectTypeId.Tower and is_massacre(game):
        lost = after_massacre(game, lost)
    bought_back = {kind: rules.LossesResurrectionPercents for kind in lost}
    bought_back.update((kind, future_percents(game)) for kind in lost if is_future_troop(game, kind))
    paid = {kind: int(number * bought_back[kind] / 100) for kind, number in lost.items()}
    for losses, saved in ((FREE_LOSSES, with_beds(game, wounded_of(lost, free))), (PAID_LOSSES, paid)):
        if any(saved.values()):
            game.data.ResurrectionData.ResurrectionKits.append(ResurrectionKit(
                LossesLocation=int(place), LossesDate=now,
                ExpirationDate=now + int(rules.TroopsResurrectionDaysLimit * DAY_MS), Losses=troops_of(saved),
                LossesType=losses, IsPvP=against_player))
