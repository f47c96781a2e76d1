"""Mines that the player holds."""

from __future__ import annotations

from ..armies import load_bonus
from ..bonuses import troop_types
from ..deposits import speed
from ..economy import MINED, give
from ..errors import OBJECT_NOT_FOUND, TOO_LATE_TO_CANCEL, Refusal
from ..game import Game
from ..mailbox import add_message
from ..marches import is_deposit, location_note
from ..configuration import resources_of
from ..records.enums import MessageTypeId
from ..records.player import Message, MessageBody
from ..records.social import DynamicMineData, LocationMineData, LocationNote, MineNote
from ..records.units import MineInput
from ..times import DAY_MS, HOUR_MS
from .registry import query


def mine_data(game: Game, note: LocationNote) -> LocationMineData:
    mine = note.MineInfo
    data = LocationMineData(
        TypeId=mine.TypeId, ResourceTotal=mine.ResourceTotal, ResourceTypeId=resource_of(game, mine),
        TimeFound=mine.TimeFound, TimeToLiveDays=mine.TimeToLiveDays,
        CollectedResourceLimit=mine.CollectedResourceLimit, CollectionTimeDelayHours=mine.CollectionTimeDelayHours,
        LastCollectionTime=collections(game).get(str(note.Id)))
    if is_deposit(note):
        data.DynamicMineData = DynamicMineData(
            MineTypeInfoId=1, Resources=mine.Resources, MiningSpeed=speed(game, note), FreeFrom=mine.FreeFrom)
        if bonus := load_bonus(game):
            data.DynamicMineData.CapacityBonusByTroopsTypeId = {kind.Id: bonus for kind in troop_types(game)}
    return data


def resource_of(game: Game, mine: MineNote) -> int:
    return game.configuration.data.MineData.MineTypes.find(TypeId=mine.TypeId).ResourceType


def collections(game: Game) -> dict[str, int]:
    """When the player last took what each of his mines had brought."""
    return game.state.Collected


@query("CollectMineResources", MineInput)
def collect(game: Game, sent: MineInput) -> int:
    """What the mine has brought since the last time, as far as there was room for it."""
    note, now = location_note(game, -sent.LocationId), game.clock.now()
    if not note or not note.MineInfo or is_deposit(note) or note.OccupantUserId != game.user.Id:
        raise Refusal(OBJECT_NOT_FOUND, "The player doesn't hold this mine")
    mine, collected = note.MineInfo, collections(game)
    since = collected.get(str(note.Id), note.OccupationStartTime)
    if now < since + mine.CollectionTimeDelayHours * HOUR_MS:
        raise Refusal(TOO_LATE_TO_CANCEL, "It is too early to collect")
    hours = (min(now, mine.TimeFound + mine.TimeToLiveDays * DAY_MS) - since) / HOUR_MS
    brought = [0.0] * 9
    brought[MINED[resource_of(game, mine)]] = float(int(min(
        max(hours, 0.0) * mine.ResourceTotal / mine.TimeToLiveDays / 24, mine.CollectedResourceLimit)))
    collected[str(note.Id)] = now
    give(game, brought)
    body = MessageBody(TypeId=MessageTypeId.ResourcesArrived, Time=now, UserIdFrom=-note.Id, UserIdTo=game.user.Id,
                       Resources=resources_of(brought))
    add_message(game, Message(Body=body))
    game.raise_revision()
    return int(sum(brought))
