"""Places on the map that the player or his alliance holds."""

from __future__ import annotations

from math import hypot
from typing import Any

from ..armies import add_to, counts_of, stay_at, take_from, troops_of
from ..configuration import amounts, resources_of
from ..economy import GOLD, MONEY, TITANITE, URANIUM, add, charge
from ..errors import INVALID_OFFER, OBJECT_NOT_FOUND, SLOT_IS_BOUGHT, UNIT_NOT_FOUND, UNKNOWN, Refusal
from ..fields import Double, Flag, Int, Long, Part, Record
from ..game import Game
from ..item_boxes import item_type, take
from ..journeys import set_out, split_off
from ..marches import change_note, go_home, location_note
from ..records.common import Resources
from ..records.envelope import ContributeResourcesInput, LocationIdsInput
from ..records.enums import MarchOrderId
from ..records.player import TroopsPayload
from ..times import SECOND_MS
from .mines import mine_data
from .notes import chosen
from .registry import action, query
from .units import new_unit

LONGEST_HISTORY = 30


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


def tower_of(game: Game, note: dict[str, Any]) -> dict[str, Any]:
    """What only its owners know of a tower."""
    towers = game.state.setdefault("towers", {})
    tower = towers.setdefault(str(note["i"]), {"l": note["t"]["l"], "a": 120.5, "r": {}})
    # Upgrades end when somebody looks.
    now = game.data.NormalizationTime
    if tower.get("uf", now + 1) <= now:
        raise_level(note, tower)
    for each in fortifications(tower):
        if each.get("f", now + 1) <= now:
            finish(each)
    if game.has_feature("defender_limit_enabled"):
        tower["s"] = places(game, tower, stay_at(game, -note["i"]) is not None)
    return tower


def places_of_level(game: Game, tower: dict[str, Any]) -> list[dict[str, Any]]:
    levels = game.configuration.data.TowerData.get("ts") or []
    return levels[tower["l"] - 1] if tower["l"] <= len(levels) else []


def places(game: Game, tower: dict[str, Any], is_defended: bool) -> list[dict[str, Any]]:
    """For defenders. The player has the first, if any; what was paid for stays."""
    bought = {each["i"] for each in tower.get("s", []) if each.get("b")}
    made = [{"i": each["i"], "b": int("p" not in each or each["i"] in bought)} for each in places_of_level(game, tower)]
    if made and is_defended:
        made[0]["uid"] = game.user.Id
    return made


def held_tower(game: Game, tower_id: int | None) -> tuple[dict[str, Any], dict[str, Any]]:
    """Of the player's alliance: what all see of it, and what its owners know."""
    note = location_note(game, -(tower_id or 0))
    own = game.data.AllianceData.AllianceId
    if note is None or "t" not in note or own is None or note.get("c") != own:
        raise Refusal(INVALID_OFFER, "There is no such tower")
    return note, tower_of(game, note)


def fortifications(tower: dict[str, Any]) -> list[dict[str, Any]]:
    return tower.setdefault("f", {}).setdefault("t", [])


def raise_level(note: dict[str, Any], tower: dict[str, Any]) -> None:
    tower["l"] += 1
    tower["r"] = {}
    for time in ("us", "uf"):
        tower.pop(time, None)
    change_note(note, t=note["t"] | {"l": tower["l"]})


def finish(fortification: dict[str, Any]) -> None:
    fortification["l"] += 1
    fortification["r"] = {}
    for time in ("s", "f"):
        fortification.pop(time, None)


@query("GetOwnLocations", LocationIdsInput)
def get_own_locations(game: Game, sent: LocationIdsInput) -> dict[str, Any]:
    def data_of(note: dict[str, Any]) -> dict[str, Any]:
        data = {"r": note.get("v", 0), "m": note.get("m"), "n": note.get("a"), "o": note.get("o"), "d": note.get("d")}
        stayed = stay_at(game, -note["i"])
        data["wd"] = {"u": [] if stayed is None else [stayed.data]}
        if "t" in note:
            data |= {"c": note.get("c"), "td": tower_of(game, note)}
        elif "n" in note:
            data["md"] = mine_data(game, note)
        return {name: value for name, value in data.items() if value is not None}

    notes = chosen(game.state["locationNotes"], sent.LocationIds.raw)
    return {"l": [{"i": note["i"], "g": data_of(note)} for note in notes]}


def fill(held: dict[str, Any], price: list[float], offered: list[float]) -> list[float]:
    """Takes of the offer what the price still asks for."""
    given = amounts(Resources(held.get("r") or {}))
    taken = [min(offer, max(cost - have, 0.0)) for offer, cost, have in zip(offered, price, given)]
    held["r"] = resources_of(add(given, taken)).data
    return taken


def is_full(held: dict[str, Any], price: list[float]) -> bool:
    return all(have >= cost for have, cost in zip(amounts(Resources(held.get("r") or {})), price))


def remember(game: Game, held: dict[str, Any], taken: list[float]) -> None:
    transfer = {"u": game.user.Id, "d": game.data.NormalizationTime, "r": resources_of(taken).data}
    held["h"] = [transfer, *held.get("h", [])][:LONGEST_HISTORY]


def materials(price: Resources) -> list[float]:
    """Everything but the gold that would finish it at once."""
    cost = amounts(price)
    return [cost[kind] if kind in (MONEY, URANIUM, TITANITE) else 0.0 for kind in range(len(cost))]


def count_contribution(game: Game) -> None:
    game.data.AllianceData.TowerUpdatesToday += 1


def check_offer(offered: list[float]) -> None:
    """Gold alone, or the same of money, uranium and titanite."""
    same = [0.0] * 9
    same[MONEY] = same[URANIUM] = same[TITANITE] = offered[MONEY]
    if min(offered) < 0 or (offered != same and sum(offered) != offered[GOLD]):
        raise Refusal(INVALID_OFFER, "Wrong resources")


@action("ContributeResources", ContributeResourcesInput)
def contribute(game: Game, sent: ContributeResourcesInput) -> Resources:
    """Gold finishes the next level. The rest is taken up to the price, and whoever makes it full may start."""
    note, tower = held_tower(game, sent.TowerId)
    offered, prices = amounts(sent.Resources), game.configuration.data.TowerData["u"]
    check_offer(offered)
    if tower["l"] > len(prices):
        raise Refusal(INVALID_OFFER, "The tower is as high as it gets")
    price = materials(Resources(prices[tower["l"] - 1]))
    if offered[GOLD] > 0:
        charge(game, offered)
        remember(game, tower, offered)
        raise_level(note, tower)
        return sent.Resources
    charge(game, offered)
    taken = [0.0] * 9 if "uf" in tower else fill(tower, price, offered)
    charge(game, [part - offer for part, offer in zip(taken, offered)])
    remember(game, tower, taken)
    count_contribution(game)
    if sent.StartUpgrade and is_full(tower, price):
        if game.has_feature("towers_delay_upgrade_enabled"):
            now = game.data.NormalizationTime
            tower |= {"us": now, "uf": now + game.configuration.data.TowerData["c"][tower["l"] - 1] * SECOND_MS,
                      "r": {}}
        else:
            raise_level(note, tower)
    return resources_of(taken)


def next_fortification(game: Game, tower: dict[str, Any], kind: int) -> tuple[dict[str, Any], dict[str, Any]]:
    """The tower's own of this kind, and what its next level takes."""
    held = next((each for each in fortifications(tower) if each["t"] == kind), None) or {"t": kind, "l": 0, "r": {}}
    levels = game.configuration.data.TowerData.get("tf", {}).get(str(kind), [])
    if held["l"] >= len(levels):
        raise Refusal(INVALID_OFFER, "There is no higher level")
    level, reached = levels[held["l"]], {str(each["t"]): each["l"] for each in fortifications(tower)}
    if tower["l"] < level.get("r", 0) or any(reached.get(other, 0) < least
                                             for other, least in level.get("l", {}).items()):
        raise Refusal(INVALID_OFFER, "The tower isn't ready for it")
    return held, level


@action("ContributeFortificationResources", ContributeFortificationInput)
def contribute_fortification(game: Game, sent: ContributeFortificationInput) -> Resources:
    _, tower = held_tower(game, sent.TowerId)
    held, level = next_fortification(game, tower, sent.FortificationTypeId)
    offered, price = amounts(sent.Resources), materials(Resources(level["t"]))
    check_offer(offered)
    taken = offered
    if offered[GOLD] == 0:
        taken = [0.0] * 9 if "f" in held else fill(dict(held), price, offered)
    charge(game, taken)
    count_contribution(game)
    if held not in fortifications(tower):
        fortifications(tower).append(held)
    if offered[GOLD] > 0:
        finish(held)
    elif "f" not in held:
        fill(held, price, offered)
        if sent.StartUpgrade and is_full(held, price) and not any("f" in each for each in fortifications(tower)):
            now = game.data.NormalizationTime
            held |= {"s": now, "f": now + int(level["u"] * SECOND_MS), "r": {}}
    remember(game, held, taken)
    return resources_of(taken)


@action("TowerManager.BoostUpgrade", BoostTowerInput)
def boost_upgrade(game: Game, sent: BoostTowerInput) -> None:
    _, tower = held_tower(game, sent.TowerId)
    boost = item_type(game, sent.BoostId).BoostTowerUpgradeData
    held, start, end = tower, "us", "uf"
    if sent.FortificationTypeId is not None:
        held = next((each for each in fortifications(tower) if each["t"] == sent.FortificationTypeId), {})
        start, end = "s", "f"
    if boost is None or end not in held:
        raise Refusal(UNKNOWN, "Nothing is built there that this item would hurry")
    take(game, sent.BoostId, 1)
    left = held[end] - game.data.NormalizationTime
    cut = int(boost["v"] * left if boost.get("t") else boost["v"] * SECOND_MS)
    held[start], held[end] = held[start] - cut, held[end] - cut


@action("BuyTowerUnitSlot", TowerSlotInput)
def buy_slot(game: Game, sent: TowerSlotInput) -> dict[str, Any]:
    """More troops of the alliance can stay there."""
    _, tower = held_tower(game, sent.TowerId)
    offer = next((each for each in places_of_level(game, tower) if each["i"] == sent.SlotId and "p" in each), None)
    slot = next((each for each in tower.get("s", []) if each["i"] == sent.SlotId), None)
    if offer is None or slot is None:
        raise Refusal(OBJECT_NOT_FOUND, "Requested slot not found")
    if slot.get("b"):
        raise Refusal(SLOT_IS_BOUGHT, "Slot is already bought")
    charge(game, amounts(Resources(offer["p"])))
    slot["b"] = 1
    return {"p": offer["p"]}


@query("MutateTroops", MutationInput)
def mutate(game: Game, sent: MutationInput) -> dict[str, Any]:
    """Troops that stay in the tower become stronger ones of their kind, for antigen."""
    _, tower = held_tower(game, sent.TowerId)
    stayed, wanted = stay_at(game, -sent.TowerId), counts_of(sent.Troops)
    mutants = game.configuration.data.TroopsMap
    changed = {kind: mutants.ToMutant.get(kind) for kind in wanted} if mutants is not None else {}
    if stayed is None or not wanted or None in changed.values() or not changed:
        raise Refusal(UNIT_NOT_FOUND, "Nobody there can be changed")
    spent = sum(number * (game.configuration.types[changed[kind]].TroopsInfo.LevelInfos[0].Antigen)
                for kind, number in wanted.items())
    if spent > tower["a"]:
        raise Refusal(INVALID_OFFER, "Not enough antigen")
    take_from(stayed.TroopsPayload.Troops, wanted)
    add_to(stayed.TroopsPayload.Troops, {changed[kind]: number for kind, number in wanted.items()})
    tower["a"] -= spent
    mutation = {"u": game.user.Id, "d": game.data.NormalizationTime, "a": spent}
    tower.setdefault("m", []).append(mutation)
    game.raise_revision()
    return {"a": spent, "t": stayed.TroopsPayload.Troops.data, "m": mutation}


@query("SendAntigen", AntigenInput)
def send_antigen(game: Game, sent: AntigenInput) -> dict[str, Any]:
    """Some of it is lost on the way, the more the farther."""
    source_note, source = held_tower(game, sent.SourceTowerId)
    target_note, target = held_tower(game, sent.DestinationTowerId)
    if not 0 < sent.Antigen <= source["a"] or source is target:
        raise Refusal(INVALID_OFFER, "Not enough antigen")
    rules, start, end = game.configuration.data.TowerData, source_note["m"], target_note["m"]
    step = int(hypot(end["x"] - start["x"], end["y"] - start["y"]) / rules["s"])
    lost = 1.0 if step >= len(rules["w"]) else min(
        rules["w"][step] + rules["z"] * max(target["l"] - source["l"], 0), 1.0)
    source["a"] -= sent.Antigen
    target["a"] += sent.Antigen * (1 - lost)
    transfer = {"u": game.user.Id, "d": game.data.NormalizationTime, "a": sent.Antigen, "s": sent.SourceTowerId,
                "t": sent.DestinationTowerId}
    for tower in (source, target):
        tower.setdefault("t", []).append(transfer)
    game.changed()
    return {"t": transfer}


@query("ReturnTowerAttackingUnits", TowerIdInput)
def return_attackers(game: Game, sent: TowerIdInput) -> None:
    """The player's own, on their way to the tower."""
    now = game.data.NormalizationTime
    for unit in game.data.WorldData.Units:
        if (unit.OwnerUserId == game.user.Id and unit.TargetUserId == -sent.TowerId
                and unit.StateMovingForward is not None):
            go_home(unit, now, now - unit.StateMovingForward.DepartureTime)
    game.raise_revision()


@query("ReturnUnitFromTowerSlot", ReturnFromTowerInput)
def return_from_tower(game: Game, sent: ReturnFromTowerInput) -> None:
    stayed = stay_at(game, -sent.TowerId)
    if stayed is None:
        raise Refusal(UNIT_NOT_FOUND, "Unit not found")
    leaving = stayed.TroopsPayload if sent.ReturnAll or sent.TroopsPayload is None else sent.TroopsPayload
    troops = TroopsPayload(Order=MarchOrderId.Return, RobResources=False, GeneralsSquad=leaving.GeneralsSquad,
                           Troops=troops_of(counts_of(leaving.Troops)))
    split_off(game, stayed, troops)
    set_out(game, new_unit(game, game.user.Id, -sent.TowerId, TargetTypeId=0, TroopsPayload=troops),
            game.data.NormalizationTime)
