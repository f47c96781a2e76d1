"""Requests about towers and other locations that the player or the alliance holds."""

from __future__ import annotations

from math import hypot
from typing import Any, Iterable

from ..alliance.towers import (
    add_antigen, allies_at, as_owners_see, finish_fortification, fortifications, raise_tower_level, slots_of_level,
    tower_of, tower_slots, troops_that_attack)
from ..army.armies import Counts, add_to, counts_of, take_from, troops_level, troops_of, unit_staying_at
from ..army.journeys import split_off, start_return
from ..army.marches import new_unit
from ..army.strength import ATTACK
from ..configuration import amounts, no_resources, resources_of
from ..errors import INVALID_OFFER, LOW_MEMBER_RANK, OBJECT_NOT_FOUND, SLOT_IS_BOUGHT, UNIT_NOT_FOUND, UNKNOWN, Refusal
from ..fields import Double, Flag, Int, Long, Part, Record
from ..game import Game
from ..market.item_boxes import item_type, take_items
from ..market.prices import in_gold, round_half_up
from ..notes import location_note, target_id
from ..records.answers import MutateTroopsOutput, PriceOutput, SendAntigenOutput
from ..records.belongings import GeneralsSquad
from ..records.cities import (
    AntigenMutation, AntigenTransfer, Location, LocationGameData, LocationTowerData, LocationWorldData,
    ResourceTransfer, TowerFortification, TowerFortificationLevelInfo)
from ..records.common import Resources
from ..records.enums import AllianceMemberRankId, MarchOrderId
from ..records.envelope import ContributeResourcesInput, LocationIdsInput
from ..records.player import TroopsPayload, Unit
from ..records.social import LocationNote
from ..sector.economy import GOLD, MONEY, TITANITE, URANIUM, add_amounts, charge_player
from ..times import MINUTE_MS, SECOND_MS
from .generals import find_general
from .mines import mine_data
from .registry import action, query

LONGEST_HISTORY = 30  # the number of contributions that are kept
# To finish an upgrade at once, the player pays gold for each remaining minute and for each missing unit of a resource.
GOLD_PER_MINUTE, GOLD_PER_MATERIAL = 5, 0.0018
# The members of an alliance collect resources for the next level of a tower, or one of them buys the level for gold.
# Each collected resource lowers the price in gold. If upgrades take no time ("towers_delay_upgrade_enabled" is off),
# the price never falls below this value.
LEAST_AT_ONCE = 5000.0
ATTACKING_GENERALS = ATTACK.generals  # the types of generals who only attack


class ContributeFortificationInput(Record):
    always = ("TowerId", "FortificationTypeId", "StartUpgrade")
    needed = ("Resources",)

    TowerId = Long("t")
    Resources = Part("r", "Resources")
    FortificationTypeId = Int("f")
    StartUpgrade = Flag("s")


class BoostTowerInput(Record):
    always = ("TowerId", "BoostId")

    TowerId = Long("t")
    FortificationTypeId = Int("f", optional=True)
    BoostId = Int("r")


class TowerSlotInput(Record):
    always = ("TowerId", "SlotId")

    TowerId = Long("i")
    SlotId = Int("s")


class MutationInput(Record):
    always = ("TowerId",)
    needed = ("Troops",)

    TowerId = Long("l")
    Troops = Part("t", "Troops")


class AntigenInput(Record):
    always = ("SourceTowerId", "DestinationTowerId", "Antigen")

    SourceTowerId = Long("s")
    DestinationTowerId = Long("d")
    Antigen = Double("a")


class ReturnFromTowerInput(Record):
    always = ("TowerId", "SlotId", "ReturnAll")

    TowerId = Long("i")
    SlotId = Int("s")
    TroopsPayload = Part("t", "TroopsPayload")
    ReturnAll = Flag("r")


class TowerIdInput(Record):
    always = ("TowerId",)

    TowerId = Long("t")


def require_tower(game: Game, tower_id: int) -> tuple[LocationNote, LocationTowerData]:
    """Returns the note and the data of a tower. Refuses the request if the player's alliance doesn't hold it."""
    note = location_note(game, target_id(tower_id))
    own_alliance_id = game.data.AllianceData.AllianceId
    if not note or not note.TowerInfo or own_alliance_id is None or note.OccupantAllianceId != own_alliance_id:
        raise Refusal(INVALID_OFFER, "There is no such tower")
    return note, tower_of(game, note)


@query("GetOwnLocations", LocationIdsInput)
def get_own_locations(game: Game, sent: LocationIdsInput) -> dict[str, Any]:
    """Returns what only the owners know about these mines and towers, such as the troops that stay there."""

    def data_of(note: LocationNote) -> LocationGameData:
        """Returns the data of one location with the troops that stay there."""
        garrison = [unit_staying_at(game, target_id(note.Id)), allies_at(game, note) if note.TowerInfo else None]
        data = LocationGameData(
            Revision=note.Revision, MapPos=note.MapPos, Name=note.Name, OccupantUserId=note.OccupantUserId,
            OccupationStartTime=note.OccupationStartTime,
            WorldData=LocationWorldData(Units=[unit for unit in garrison if unit is not None]))
        if note.TowerInfo:
            data.OccupantAllianceId, data.TowerData = note.OccupantAllianceId, as_owners_see(game, note)
        elif note.MineInfo:
            data.MineData = mine_data(game, note)
        return data

    # "l" is the short name of the list of locations in the answer.
    return {"l": [Location(Id=note.Id, GameData=data_of(note)).data
                  for note in game.locations if note.Id in sent.LocationIds]}


def accepted_resources(upgraded: LocationTowerData | TowerFortification, price: list[float],
                       offered: list[float]) -> list[float]:
    """Returns the part of the offered resources that the price still needs."""
    return [min(offer, max(cost - have, 0.0)) for offer, cost, have in zip(offered, price, amounts(upgraded.Resources))]


def collect_resources(game: Game, upgraded: LocationTowerData | TowerFortification, taken: list[float]) -> None:
    upgraded.Resources = resources_of(add_amounts(amounts(upgraded.Resources), taken))
    add_to_contribution_history(game, upgraded, taken)


def is_price_complete(upgraded: LocationTowerData | TowerFortification, price: list[float]) -> bool:
    return all(have >= cost for have, cost in zip(amounts(upgraded.Resources), price))


def add_to_contribution_history(game: Game, upgraded: LocationTowerData | TowerFortification,
                                taken: list[float]) -> None:
    transfer = ResourceTransfer(UserId=game.user.Id, Date=game.now, Resources=resources_of(taken))
    upgraded.ResourceTransferHistory = [transfer, *upgraded.ResourceTransferHistory][:LONGEST_HISTORY]


def price_without_gold(price: Resources) -> list[float]:
    """Returns the price without gold. Gold would finish the upgrade at once."""
    cost = amounts(price)
    return [cost[kind] if kind in (MONEY, URANIUM, TITANITE) else 0.0 for kind in range(len(cost))]


def finishing_price(game: Game, upgraded: LocationTowerData | TowerFortification, finish: int | None, seconds: float,
                    price: Resources) -> list[float]:
    """Returns the price in gold to finish an upgrade now. It falls every minute during the upgrade. Before that, the
    missing resources also cost gold."""
    if finish is not None:
        return in_gold(max(round_half_up((finish - game.clock.now()) / MINUTE_MS * GOLD_PER_MINUTE), 0.0))
    missing = sum(amounts(price)) - sum(amounts(upgraded.Resources))
    return in_gold(round_half_up(seconds // 60 * GOLD_PER_MINUTE + max(missing, 0.0) * GOLD_PER_MATERIAL))


def price_of_offer(price: list[float], offered_gold: float) -> list[float]:
    """Returns what the player pays to finish an upgrade at once. `price` falls to 0 in the last seconds of the upgrade.
    If the player offers gold then, this still costs 1 gold. Otherwise the client would think that the offer was
    refused."""
    return in_gold(max(price[GOLD], min(offered_gold, 1.0)))


def tower_price(game: Game, tower: LocationTowerData) -> list[float]:
    """Returns the price in gold for the next level of the tower."""
    rules = game.configuration.data.TowerData
    price = rules.UpgradePrice[tower.Level - 1]
    if game.has_feature("towers_delay_upgrade_enabled"):
        return finishing_price(game, tower, tower.UpgradeFinishTime, rules.UpgradeSeconds[tower.Level - 1], price)
    given = sum(amounts(tower.Resources)) / sum(price_without_gold(price))
    return in_gold(max(round_half_up(price.GoldMoney * (1 - given)), LEAST_AT_ONCE))


def count_towards_daily_limit(game: Game) -> None:
    game.data.AllianceData.TowerUpdatesToday += 1


def check_offer(offered: list[float]) -> None:
    """Refuses the resources unless they are only gold, or equal amounts of money, uranium and titanite."""
    same = no_resources()
    same[MONEY] = same[URANIUM] = same[TITANITE] = offered[MONEY]
    if min(offered) < 0 or (offered != same and sum(offered) != offered[GOLD]):
        raise Refusal(INVALID_OFFER, "Wrong resources")


def buy_tower_level(game: Game, note: LocationNote, tower: LocationTowerData, offered_gold: float) -> Resources:
    """Raises the level of a tower at once, even during an upgrade, if the player offers enough gold. Returns the price
    that the player has paid, or no resources if the offer is too low."""
    price = price_of_offer(tower_price(game, tower), offered_gold)
    if offered_gold < price[GOLD]:
        return Resources()
    charge_player(game, price)
    add_to_contribution_history(game, tower, price)
    raise_tower_level(note, tower)
    return resources_of(price)


@action("ContributeResources", ContributeResourcesInput)
def contribute_to_tower(game: Game, sent: ContributeResourcesInput) -> Resources:
    """Pays for the next level of a tower, and returns the resources that the tower has taken. With gold, the player
    buys the level at once. Other resources are collected until the price is complete, and then the upgrade can start.
    During an upgrade, the tower takes none of them. Each player can offer resources only a few times a day, but gold
    any number of times. The client counts an offer before it knows what the tower takes. So the server also counts
    offers of which the tower takes nothing."""
    note, tower = require_tower(game, sent.TowerId)
    offered, rules = amounts(sent.Resources), game.configuration.data.TowerData
    check_offer(offered)
    if tower.Level > len(rules.UpgradePrice):
        raise Refusal(INVALID_OFFER, "The tower is as high as it gets")
    if offered[GOLD] > 0:
        return buy_tower_level(game, note, tower, offered[GOLD])
    if tower.UpgradeFinishTime is not None:
        count_towards_daily_limit(game)
        # The tower takes no resources during an upgrade. An empty offer asks for the end of the upgrade, which costs
        # nothing in the last seconds.
        return Resources() if any(offered) else buy_tower_level(game, note, tower, offered_gold=0.0)
    price = price_without_gold(rules.UpgradePrice[tower.Level - 1])
    taken = accepted_resources(tower, price, offered)
    charge_player(game, taken)
    collect_resources(game, tower, taken)
    count_towards_daily_limit(game)
    if sent.StartUpgrade and is_price_complete(tower, price):
        if game.has_feature("towers_delay_upgrade_enabled"):  # Otherwise the upgrade takes no time.
            tower.UpgradeStartTime = game.now
            tower.UpgradeFinishTime = tower.UpgradeStartTime + rules.UpgradeSeconds[tower.Level - 1] * SECOND_MS
            tower.Resources = Resources()
        else:
            raise_tower_level(note, tower)
    return resources_of(taken)


def next_fortification(game: Game, tower: LocationTowerData,
                       kind: int) -> tuple[TowerFortification, TowerFortificationLevelInfo]:
    """Returns a tower's fortification of this type, and the price and requirements of its next level. Refuses the
    request if there is no higher level, or if the levels of the tower or its other fortifications are too low."""
    fortification = fortifications(tower).find(TypeId=kind)
    if fortification is None:
        fortification = TowerFortification(TypeId=kind, Level=0, Resources=Resources())
    levels = game.configuration.data.TowerData.FortificationLevelInfos.get(kind)
    if levels is None or fortification.Level >= len(levels):
        raise Refusal(INVALID_OFFER, "There is no higher level")
    next_level = levels[fortification.Level]
    levels_now = {each.TypeId: each.Level for each in fortifications(tower)}
    if tower.Level < next_level.RequiredTowerLevel or any(
            levels_now.get(other, 0) < required for other, required in next_level.RequiredLevelFortifications.items()):
        raise Refusal(INVALID_OFFER, "The tower isn't ready for it")
    return fortification, next_level


def add_if_new(tower: LocationTowerData, fortification: TowerFortification) -> None:
    """Adds a fortification to the tower's list when it gets its first contribution."""
    if fortifications(tower).find(TypeId=fortification.TypeId) is None:
        fortifications(tower).append(fortification)


def finish_for_gold(game: Game, tower: LocationTowerData, fortification: TowerFortification,
                    next_level: TowerFortificationLevelInfo, offered_gold: float) -> Resources:
    """Finishes the next level of a fortification at once, if the player offers enough gold. Returns the price that the
    player has paid, or no resources if the offer is too low. The client counts all offers for a fortification towards
    the player's daily limit, even offers of gold. So the server does the same."""
    price = price_of_offer(
        finishing_price(game, fortification, fortification.FinishUpgradeTime, next_level.ConstructionSeconds,
                        next_level.Price), offered_gold)
    is_enough = offered_gold >= price[GOLD]
    paid = price if is_enough else no_resources()
    charge_player(game, paid)
    count_towards_daily_limit(game)
    add_if_new(tower, fortification)
    if is_enough:
        add_to_contribution_history(game, fortification, paid)
        finish_fortification(fortification)
    return resources_of(paid)


@action("ContributeFortificationResources", ContributeFortificationInput)
def contribute_fortification(game: Game, sent: ContributeFortificationInput) -> Resources:
    """Pays for the next level of a tower's fortification, and returns the resources that the tower has taken. With
    gold, the player buys the level at once. Other resources are collected until the price is complete, and then the
    upgrade can start. During the upgrade, the tower takes none of them. Only one fortification of a tower can be
    upgraded at a time. The client counts each offer towards the player's daily limit, before it knows what the tower
    takes. So the server also counts offers of which the tower takes nothing."""
    _, tower = require_tower(game, sent.TowerId)
    fortification, next_level = next_fortification(game, tower, sent.FortificationTypeId)
    offered = amounts(sent.Resources)
    check_offer(offered)
    is_running = fortification.FinishUpgradeTime is not None
    # An empty offer asks for the end of a running upgrade, which costs nothing in the last seconds.
    if offered[GOLD] > 0 or (is_running and not any(offered)):
        return finish_for_gold(game, tower, fortification, next_level, offered[GOLD])
    price = price_without_gold(next_level.Price)
    taken = no_resources() if is_running else accepted_resources(fortification, price, offered)
    charge_player(game, taken)
    count_towards_daily_limit(game)
    add_if_new(tower, fortification)
    if any(taken):
        collect_resources(game, fortification, taken)
    is_any_running = any(each.FinishUpgradeTime is not None for each in fortifications(tower))
    if sent.StartUpgrade and not is_any_running and is_price_complete(fortification, price):
        fortification.StartUpgradeTime = game.now
        upgrade_ms = int(next_level.ConstructionSeconds * SECOND_MS)
        fortification.FinishUpgradeTime = fortification.StartUpgradeTime + upgrade_ms
        fortification.Resources = Resources()
    return resources_of(taken)


@action("TowerManager.BoostUpgrade", BoostTowerInput)
def boost_upgrade(game: Game, sent: BoostTowerInput) -> None:
    """Shortens the upgrade of a tower, or of the fortification that the request names. This uses up an item. Some items
    save a part of the remaining time, and others a number of seconds. The start moves together with the end, so that
    the length of the upgrade stays the same."""
    _, tower = require_tower(game, sent.TowerId)
    boost = item_type(game, sent.BoostId).BoostTowerUpgradeData
    # `start` and `end` are the names of the fields with the start and the end of the upgrade. These names differ
    # between towers and fortifications.
    upgraded = tower
    start, end = "UpgradeStartTime", "UpgradeFinishTime"
    if sent.FortificationTypeId is not None:
        upgraded = fortifications(tower).find(TypeId=sent.FortificationTypeId)
        start, end = "StartUpgradeTime", "FinishUpgradeTime"
    if boost is None or upgraded is None or getattr(upgraded, end) is None:
        raise Refusal(UNKNOWN, "Nothing is built there that this item would hurry")
    take_items(game, sent.BoostId, 1)
    remaining_time = getattr(upgraded, end) - game.now
    saved_time = int(boost.BoostValue * (remaining_time if boost.IsFactor else SECOND_MS))
    for time in (start, end):
        setattr(upgraded, time, getattr(upgraded, time) - saved_time)


@action("BuyTowerUnitSlot", TowerSlotInput)
def buy_tower_slot(game: Game, sent: TowerSlotInput) -> PriceOutput:
    """Buys a slot in a tower. Each slot has room for the troops of one member of the alliance."""
    note, tower = require_tower(game, sent.TowerId)
    # The configuration has the price of the slot. The tower's own list says whether the slot is already bought.
    slot_for_sale = next((each for each in slots_of_level(game, tower)
                          if each.Id == sent.SlotId and each.Price is not None), None)
    slots = tower_slots(game, note)
    slot = next((each for each in slots if each.SlotId == sent.SlotId), None)
    if slot_for_sale is None or slot is None:
        raise Refusal(OBJECT_NOT_FOUND, "Requested slot not found")
    if slot.Bought:
        raise Refusal(SLOT_IS_BOUGHT, "Slot is already bought")
    charge_player(game, amounts(slot_for_sale.Price))
    slot.Bought = True
    tower.UnitSlots = slots
    return PriceOutput(Price=slot_for_sale.Price)


def mutant_of(game: Game, tower: LocationTowerData, kind: int) -> int | None:
    """Returns the mutant into which a tower of this level can change a type of troops, or None."""
    mutant = game.configuration.data.TroopsMap.ToMutant.get(kind)
    if mutant is None:
        return None
    group = game.configuration.types[kind].TroopsInfo.GroupId
    needed = game.configuration.data.TowerData.MutationRequiredLevel.get(group, 0)
    return mutant if troops_level(game, kind).Antigen < 0 and 1 < tower.Level >= needed else None


@query("MutateTroops", MutationInput)
def mutate_troops(game: Game, sent: MutationInput) -> MutateTroopsOutput:
    """Changes some of the player's troops in a tower into mutants, which are stronger. This uses up antigen of the
    tower."""
    _, tower = require_tower(game, sent.TowerId)
    own_unit = unit_staying_at(game, target_id(sent.TowerId))
    wanted = counts_of(sent.Troops)
    mutants = {kind: mutant_of(game, tower, kind) for kind in wanted}
    if own_unit is None or not wanted or None in mutants.values():
        raise Refusal(UNIT_NOT_FOUND, "Nobody there can be changed")
    # The `Antigen` of a type of troops is how much one soldier changes the antigen of the tower. A mutation uses up
    # antigen, so this number is negative, and `spent` is positive.
    spent = -sum(number * troops_level(game, kind).Antigen for kind, number in wanted.items())
    if spent > tower.Antigen:
        raise Refusal(INVALID_OFFER, "Not enough antigen")
    take_from(own_unit.TroopsPayload.Troops, wanted)
    add_to(own_unit.TroopsPayload.Troops, {mutants[kind]: number for kind, number in wanted.items()})
    tower.Antigen -= spent
    mutation = AntigenMutation(UserId=game.user.Id, Date=game.now, AntigenSpent=spent)
    tower.AntigenMutationHistory.append(mutation)
    game.refresh_client()
    game.save_deed()
    return MutateTroopsOutput(AntigenUsed=spent, ChangedTroops=own_unit.TroopsPayload.Troops, Mutation=mutation)


@query("SendAntigen", AntigenInput)
def send_antigen(game: Game, sent: AntigenInput) -> SendAntigenOutput:
    """Moves antigen from one tower of the alliance to another. A part of it is lost. More is lost over longer
    distances, and if the other tower has a higher level. Over very long distances, nothing arrives."""
    source_note, source = require_tower(game, sent.SourceTowerId)
    target_note, target = require_tower(game, sent.DestinationTowerId)
    if not 0 < sent.Antigen <= source.Antigen or source_note.Id == target_note.Id:
        raise Refusal(INVALID_OFFER, "Not enough antigen")
    rules = game.configuration.data.TowerData
    start = source_note.MapPos
    end = target_note.MapPos
    distance_step = int(hypot(end.X - start.X, end.Y - start.Y) / rules.AntigenTransferDistanceStep)
    lost_part = 1.0  # Nothing arrives over longer distances.
    if distance_step < len(rules.AntigenTransferPenaltyForDistanceSteps):
        lost_for_levels = rules.AntigenTransferPenaltyPerTowerLevel * max(target.Level - source.Level, 0)
        lost_part = min(rules.AntigenTransferPenaltyForDistanceSteps[distance_step] + lost_for_levels, 1.0)
    source.Antigen -= sent.Antigen
    add_antigen(game, target, sent.Antigen * (1 - lost_part))
    transfer = AntigenTransfer(UserId=game.user.Id, Date=game.now, AntigenSent=sent.Antigen,
                               SourceTowerId=sent.SourceTowerId, TargetTowerId=sent.DestinationTowerId)
    for tower in (source, target):
        tower.AntigenTransferHistory.append(transfer)
    game.save_deed()
    return SendAntigenOutput(Transfer=transfer)


def send_tower_troops_home(game: Game, own_unit: Unit, counts: Counts, generals: GeneralsSquad | None) -> None:
    """Sends some of the player's troops home from a tower."""
    troops = TroopsPayload(Order=MarchOrderId.Return, RobResources=False, GeneralsSquad=generals,
                           Troops=troops_of(counts))
    split_off(game, own_unit, troops)
    start_return(game, new_unit(game, game.user.Id, own_unit.TargetUserId, TroopsPayload=troops),
                 game.now)


def require_return_permission(game: Game, permitted_members: Iterable[int]) -> None:
    """Refuses the request unless the player is the leader of the alliance or one of the members that the leader has
    permitted to send troops home."""
    if game.data.AllianceData.RankId != AllianceMemberRankId.Leader and game.user.Id not in permitted_members:
        raise Refusal(LOW_MEMBER_RANK, "The player has no permission to send others home")


@query("ReturnTowerAttackingUnits", TowerIdInput)
def return_attackers(game: Game, sent: TowerIdInput) -> None:
    """Sends attackers home from a tower: the troops and generals that can only attack, and so don't help to defend it.
    On this server, at most two members have troops in a tower: the player and one ally."""
    note, _ = require_tower(game, sent.TowerId)
    rights = game.alliance.AllianceData.TowerData
    require_return_permission(game, rights.MembersPermittedToReturnTowerTroops if rights else ())
    # The ally's troops aren't saved. allies_at() computes them whenever they are needed. So store when they were sent
    # home: for a day from now on, allies_at() leaves out the troops that can only attack.
    game.state.AttackersSentHome[str(note.Id)] = game.now
    note.Revision += 1
    game.save_deed()
    own_unit = unit_staying_at(game, target_id(sent.TowerId))
    if own_unit is None:
        return
    counts = troops_that_attack(game, counts_of(own_unit.TroopsPayload.Troops))
    # The generals of a unit can't be separated. If at least one of them only attacks, they all leave. If none does,
    # they all stay.
    generals = own_unit.TroopsPayload.GeneralsSquad
    if generals and not any(find_general(game, each).TypeId in ATTACKING_GENERALS for each in generals.GeneralIds):
        generals = None
    if counts or generals:
        send_tower_troops_home(game, own_unit, counts, generals)


@query("ReturnUnitFromTowerSlot", ReturnFromTowerInput)
def return_from_tower(game: Game, sent: ReturnFromTowerInput) -> None:
    """Sends troops home from a slot of a tower. The player can choose some of their own troops. If the slot belongs to
    another member, all troops in it leave."""
    note, _ = require_tower(game, sent.TowerId)
    slot = next((each for each in tower_slots(game, note) if each.SlotId == sent.SlotId), None)
    own_unit = unit_staying_at(game, target_id(sent.TowerId))
    belongs_to_another = slot is not None and slot.UserId not in (None, game.user.Id)
    if belongs_to_another:
        rights = game.alliance.AllianceData.TowerData
        require_return_permission(game, rights.MemberPermittedToReturnTroopsFromSlots if rights else ())
        # The other member's troops aren't saved. allies_at() computes them whenever they are needed. So store when they
        # were sent home: for a day from now on, allies_at() returns no troops.
        game.state.SentHome[str(note.Id)] = game.now
        note.Revision += 1
        game.save_deed()
        return
    if own_unit is None or slot is None or slot.UserId is None:
        raise Refusal(UNIT_NOT_FOUND, "Unit not found")
    leaving = own_unit.TroopsPayload if sent.ReturnAll or sent.TroopsPayload is None else sent.TroopsPayload
    send_tower_troops_home(game, own_unit, counts_of(leaving.Troops), leaving.GeneralsSquad)
