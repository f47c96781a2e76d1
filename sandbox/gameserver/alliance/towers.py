"""The data of towers that only their owners know."""

from __future__ import annotations

from typing import Iterator

from ..army.armies import (
    Counts, copy_of_troops, counts_of, counts_without, troops_of, troops_of_kind, unit_staying_at)
from ..army.marches import go_home, travel_time
from ..fields import Items
from ..game import Game
from ..mail.mailbox import notify_player
from ..notes import target_id
from ..players.others import location_guards
from ..records.cities import (
    LocationTowerData, TowerFortification, TowerFortificationData, TowerUnitSlot, TowerUnitSlotInfo)
from ..records.common import Resources
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId, TroopsKindId
from ..records.player import TroopsPayload, Unit
from ..records.social import LocationNote
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS

FIRST_ANTIGEN = 120.5  # the antigen that each tower has at the start
GUARDS = 10_000_000  # Unit ids of guards are this number plus the id of their location.


def make_towers(game: Game) -> None:
    """Creates the missing records of towers. Such a record contains what only the owners of the tower know."""
    towers = game.state.Towers
    for location in game.locations:
        if not location.TowerInfo:
            continue
        if str(location.Id) not in towers:
            towers[str(location.Id)] = LocationTowerData(
                Level=location.TowerInfo.Level, Antigen=FIRST_ANTIGEN, Resources=Resources()).data
        if tower_of(game, location).FortificationData is None:
            tower_of(game, location).FortificationData = TowerFortificationData()
        # Antigen is a resource that a tower collects from battles nearby. Older versions of the server saved it outside
        # the tower's record.
        if gathered := game.state.Antigen.pop(str(location.Id), 0):
            add_antigen(game, tower_of(game, location), gathered)


def tower_of(game: Game, location: LocationNote) -> LocationTowerData:
    """Returns the data of a tower that only its owners know."""
    return LocationTowerData(game.state.Towers[str(location.Id)])


def as_owners_see(game: Game, location: LocationNote) -> LocationTowerData:
    """Returns a copy of a tower's data that also has the present defenders."""
    tower = LocationTowerData(dict(tower_of(game, location).data))
    if slots := tower_slots(game, location):
        tower.UnitSlots = slots
    return tower


def end_upgrades(location: LocationNote, tower: LocationTowerData, now: int) -> None:
    """Ends the upgrades of a tower and its fortifications whose time is over."""
    if tower.UpgradeFinishTime is not None and tower.UpgradeFinishTime <= now:
        raise_tower_level(location, tower)
    for each in fortifications(tower):
        if each.FinishUpgradeTime is not None and each.FinishUpgradeTime <= now:
            finish_fortification(each)
            location.Revision += 1


@background_event_source
def tower_upgrades(game: Game) -> Iterator[TimedEvent]:
    """Yields the times at which upgrades of towers end. The upgrades end even if nobody looks at the tower, because the
    map shows its level and territory."""
    for location in game.locations:
        if not location.TowerInfo:
            continue
        tower = tower_of(game, location)
        for finish_time in (tower.UpgradeFinishTime, *(each.FinishUpgradeTime for each in fortifications(tower))):
            yield finish_time, lambda game, now, location=location, tower=tower: end_upgrades(location, tower, now)


def add_antigen(game: Game, tower: LocationTowerData, amount: float) -> None:
    """Adds antigen to a tower, up to the limit of its level."""
    limit = game.configuration.data.TowerData.AntigenLimitByLevel[tower.Level - 1]
    tower.Antigen = max(min(tower.Antigen + amount, limit), tower.Antigen)


def open_a_tower(game: Game, time: int) -> None:
    """Takes a tower from the player's alliance if it holds all towers. Otherwise nobody could attack a tower. Takes the
    lowest one, and if possible one without troops of the player. Towers where the alliance has bought slots for
    defenders stay."""
    own_alliance_id = game.data.AllianceData.AllianceId
    towers = [note for note in game.locations if note.TowerInfo]
    candidates = [tower for tower in towers if not tower_of(game, tower).UnitSlots]
    if not candidates or any(tower.OccupantAllianceId != own_alliance_id for tower in towers):
        return
    tower = min(candidates, key=lambda each: (unit_staying_at(game, target_id(each.Id)) is not None,
                                              each.TowerInfo.Level))
    if garrison := unit_staying_at(game, target_id(tower.Id)):
        troops = garrison.TroopsPayload.Troops
        # Another member sends the message, because the player's own messages count as read.
        members = game.alliance.AllianceData.MembershipData.Members
        sender_id = next((each.UserId for each in members if each.UserId != game.user.Id), game.user.Id)
        notify_player(game, MessageTypeId.TroopsSentBack, time, UserIdFrom=sender_id, Troops=copy_of_troops(troops))
        go_home(garrison, time, travel_time(game, counts_of(troops), garrison.TargetUserId, MarchOrderId.Return))
    tower.OccupantAllianceId = None
    tower.Revision += 1


def slots_of_level(game: Game, tower: LocationTowerData) -> list[TowerUnitSlotInfo]:
    """Returns the slots for defenders that a tower of this level has."""
    levels = game.configuration.data.TowerData.TowerUnitSlotsByLevel
    return list(levels[tower.Level - 1]) if tower.Level <= len(levels) else []


def allies_at(game: Game, location: LocationNote) -> Unit | None:
    """Another member of the player's alliance helps to guard its towers and its city. Returns this member's troops at a
    location, or None if there are none. Their number depends only on the location and the player's level, so it isn't
    saved. The player can send these troops home: either all of them, or only those that are no help in a defence
    (troops_that_attack()). A day later, the troops are back."""
    now, key = game.now, str(location.Id)
    own_alliance_id = game.data.AllianceData.AllianceId
    all_sent_home_at = game.state.SentHome.get(key, 0)
    # All these troops belong to the same member: the first ally in the list of players.
    owner = next((each for each in game.players if each.AllianceId == own_alliance_id and each.Id != game.user.Id),
                 None)
    if own_alliance_id is None or owner is None or now < all_sent_home_at + DAY_MS:
        return None
    troops = location_guards(game, location)
    if now < game.state.AttackersSentHome.get(key, 0) + DAY_MS:
        troops = counts_without(troops, troops_that_attack(game, troops))
    return Unit(UnitId=GUARDS + location.Id, OwnerUserId=owner.Id, TargetUserId=target_id(location.Id),
                TargetTypeId=MapObjectTypeId.UserOrLocation,
                StateInTargetSector={}, TroopsPayload=TroopsPayload(
                    Order=MarchOrderId.Reinforcement, RobResources=False, Troops=troops_of(troops)))


def troops_that_attack(game: Game, troops: Counts) -> Counts:
    """Returns the troops that only attack. They are no help in the defence of a tower."""
    return troops_of_kind(game, troops, TroopsKindId.Attacking)


def tower_slots(game: Game, location: LocationNote) -> list[TowerUnitSlot]:
    """Returns the slots for the defenders of a tower. The first slot is for the player's troops, and the second one for
    the troops of another member. Slots without a price needn't be bought. The list is empty if the game doesn't limit
    the number of defenders."""
    if not game.has_feature("defender_limit_enabled"):
        return []
    tower, ally = tower_of(game, location), allies_at(game, location)
    bought_ids = {slot.SlotId for slot in tower.UnitSlots if slot.Bought}
    slots = [TowerUnitSlot(SlotId=each.Id, Bought=each.Price is None or each.Id in bought_ids)
             for each in slots_of_level(game, tower)]
    if slots and unit_staying_at(game, target_id(location.Id)) is not None:
        slots[0].UserId = game.user.Id
    if len(slots) > 1 and ally is not None:
        slots[1].UserId = ally.OwnerUserId
    return slots


def fortifications(tower: LocationTowerData) -> Items:
    return tower.FortificationData.Fortifications


def raise_tower_level(location: LocationNote, tower: LocationTowerData) -> None:
    tower.Level += 1
    tower.Resources = Resources()
    tower.UpgradeStartTime = tower.UpgradeFinishTime = None
    location.TowerInfo.Level = tower.Level
    location.Revision += 1


def finish_fortification(fortification: TowerFortification) -> None:
    fortification.Level += 1
    fortification.Resources = Resources()
    fortification.StartUpgradeTime = fortification.FinishUpgradeTime = None
