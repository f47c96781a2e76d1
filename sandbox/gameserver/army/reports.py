"""Battle reports."""

from __future__ import annotations

from copy import deepcopy
from typing import Iterable

from ..game import Game
from ..mail.mailbox import add_mail
from ..notes import location_note, user_note
from ..players.glory import count_battle
from ..quests.deeds import count_destroyed_troops
from ..records.battles import BattleResult, SpecialAbilityBattleInfo
from ..records.belongings import UserGeneralInfo, UserVantrelDataGeneral
from ..records.enums import MapObjectTypeId, MarchOrderId, MessageTypeId, ObjectTypeId
from ..records.player import Message, MessageBody, MessageInventoryItemData, Troops
from .abilities import Ability
from .armies import troops_of

PHASE_TROOPER, ORBITAL_FIGHTER = 10001, 10004  # types of troops of the future


def has_attacked_own_side(game: Game, report: BattleResult) -> bool:
    """Returns true if the player has attacked another member of the alliance, or a place on the map that belongs to the
    player, to another member or to the alliance."""
    if report.AttackerUserId != game.user.Id or report.RaidResult:
        return False
    location = location_note(game, report.SectorUserId)
    owner_id = location.OccupantUserId if location else report.SectorUserId
    owner = user_note(game, owner_id)
    alliance_ids = {location and location.OccupantAllianceId, owner and owner.AllianceId} - {None}
    return owner_id == game.user.Id or game.data.AllianceData.AllianceId in alliance_ids


def send_report(game: Game, report: BattleResult, found_items: Iterable[MessageInventoryItemData] = ()) -> int:
    """Counts the battle for ratings and tournaments, unless the player has attacked their own side. Puts the report
    into the player's mail, and returns the id of the message."""
    if not has_attacked_own_side(game, report):
        count_battle(game, report)
        count_destroyed_troops(game, report)
    body = MessageBody(TypeId=MessageTypeId.BattleResult, Time=report.Time, BattleResult=report)
    if found_items:
        body.InventoryItems = found_items
    return add_mail(game, Message(Body=body))


def in_report(generals: Iterable[UserGeneralInfo]) -> list[UserVantrelDataGeneral]:
    """Returns copies of generals for a report, because generals change later."""
    return [UserVantrelDataGeneral(deepcopy({name: value for name, value in general.data.items()
                                             if name in UserVantrelDataGeneral.by_wire})) for general in generals]


def lesson(game: Game) -> BattleResult:
    """Returns the report of an invented battle, which a quest shows to explain the abilities of troops of the future.
    One of the two abilities worked."""
    army, enemy = troops_of({PHASE_TROOPER: 30, ORBITAL_FIGHTER: 10}), troops_of({int(ObjectTypeId.InfantryUnit1): 200})
    abilities = [
        SpecialAbilityBattleInfo(SpecialAbilityTypeId=Ability.SuddenAttack, AbilityActive=True, AbilityPower=0.4,
                                 Probability=0.85, AffectedTroopsTypeIds=[PHASE_TROOPER]),
        SpecialAbilityBattleInfo(SpecialAbilityTypeId=Ability.WeakerWalls, AbilityActive=False, AbilityPower=0.25,
                                 Probability=0.35, AffectedTroopsTypeIds=[ORBITAL_FIGHTER])]
    return BattleResult(
        Time=game.now, SectorUserId=0, SectorTypeId=MapObjectTypeId.UserOrLocation, AttackerUserId=game.user.Id,
        DefenderUserId=0, AttackerWon=True, AttackerTroopsOrder=MarchOrderId.Attack, TroopsInitial=army,
        TroopsLosses=Troops(),
        OpponentTroopsInitial=enemy, OpponentTroopsLosses=enemy, OwnSpecialAbilities=abilities)
